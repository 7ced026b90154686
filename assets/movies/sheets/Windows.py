"""All windows as the game shows them, in their frame: "UI/Windows.swf:<Symbol>"; and a hub with the bars that lie over it."""
from kit import *
from ui.Template_Modal import HEADER, header, rim

movie = Movie("UI/Windows.swf")

@movie.symbol
def frame():
    return as_symbol(rim())

@movie.symbol
def Hub():
    return symbol(1080, 1920, use("hub", "UI/Global_Hub.swf:HubScreen_CA", 0, 0), use("top", "UI/MainHud_top.swf:HudTop", 0, 0),
                  use("tabs", "UI/MainHud.swf:MainScreen", 0, 0))

def complete(movies):
    for file, drawn in list(movies.items()):
        for name, item in drawn.symbols.items():
            if any(kid.get("clip") == "bounds" for kid in item["kids"]) and item["at"][2] == 900:
                movie.symbols[name] = in_frame(f"{file}:{name}", item["at"][3])

def in_frame(path, h):
    top = (1920 - h - HEADER) / 2
    face = masked(rect(4, 0, 893, h, "#fff", 24), use("", "UI/Components_Global_MainBackground.swf:DefaultBackdrop_shared", 0, 0))
    stretched = use("", "frame", 0, 0) | {"at": [0, 0, 900, h]}
    return symbol(1080, 1920, rect(0, 0, 1080, 1920, ["#1D2A33", "#121A20"]), vignette(""),
                  group(90, top + HEADER, face, stretched, use("", path, 0, 0)),
                  header() | {"at": [90, top]})
