"""All windows as the game shows them, in their frame: "UI/Windows.swf:<Symbol>"; and a hub with the bars that lie over it."""
from kit import *
from drafting.words import symbol_title
from kit.previews import showing
from ui.MainHud import MainScreen
from ui.Template_Modal import HEADER, header, rim

movie = Movie("UI/Windows.swf")

TITLES = {"UI/Popup.swf:MessagePopup": "OPEN THE GATE?", "UI/Popup.swf:NamePopup": "A NEW FACE"}

@movie.symbol
def frame():
    return as_symbol(rim())

def main_tabs(chosen):
    """The lower bar as it looks while this tab is chosen."""
    (bottom,) = MainScreen()["kids"]
    chat, tabs = bottom["kids"]
    items = [showing(item, "active" if item.get("clip") == f"menuitem_{chosen}" else "inactive") for item in tabs["kids"]]
    others = [item for item in items if item.get("clip") != f"menuitem_{chosen}"]
    tabs = tabs | {"kids": others + [item for item in items if item not in others], "//first": f"active{chosen}"}
    return bottom | {"kids": [chat, tabs]}

@movie.symbol
def Hub():
    return symbol(1080, 1920, use("hub", "UI/Global_Hub.swf:HubScreen_CA", 0, 0), use("top", "UI/MainHud_top.swf:HudTop", 0, 0),
                  clip("", 0, 0, main_tabs(1)))

def complete(movies):
    for file, drawn in list(movies.items()):
        for name, item in drawn.symbols.items():
            if any(kid.get("clip") == "bounds" for kid in item["kids"]) and item["at"][2] == 900:
                movie.symbols[name] = in_frame(f"{file}:{name}", item["at"][3])

def in_frame(path, h):
    title = header() | {"at": [90, (1920 - h - HEADER) / 2]}
    next(kid for kid in title["kids"] if "text" in kid)["//say"] = TITLES.get(path) or symbol_title(path)
    top = (1920 - h - HEADER) / 2
    face = masked(rect(4, 0, 893, h, "#fff", 24), use("", "UI/Components_Global_MainBackground.swf:DefaultBackdrop_shared", 0, 0))
    stretched = use("", "frame", 0, 0) | {"at": [0, 0, 900, h]}
    warmth = oval(-100, top + HEADER - 260, 1280, h * 0.9 + 300, ["radial", "#FFB45A59", "#FF9A3C26", "#FF9A3C00"])
    return symbol(1080, 1920, use("", "Hub", 0, 0), vignette(""), warmth,
                  group(90, top + HEADER, face, stretched, use("", path, 0, 0)),
                  title)
