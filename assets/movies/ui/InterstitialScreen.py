"""Who leads a mode invites into it."""
from kit import *
from kit.settlement import settlement
from kit.speakers import azara, locke, mara

movie = Movie("UI/InterstitialScreen.swf")

MODES = {"shooting": (azara, "shooter", ["#5A2A1E", "#1A1416"]), "combat": (locke, "combat", ["#2A3F57", "#121A22"]),
         "city": (mara, "city", ["#5A4630", "#1B1A18"])}

@movie.symbol
def InterstitialScreen():
    def ground(mode):
        _, sign, colors = MODES[mode]
        return clip(mode, 0, 0, wide(-900, 2820, [colors[0] + "B3", colors[1] + "E6"]),
                    glow(540, 330, 700, 560, "#FFB84D"), icon(sign, 540, 330, 300), size=(1080, 1920))
    def person(mode):
        draw, _, _ = MODES[mode]
        return clip("character_" + mode, 0, 580, glow(540, 420, 1000, 1000, "#FFB84D"),
                    group(130, -90, draw(), scale=0.76), size=(1080, 800), mouse=False)
    content = clip("content", 0, 0, clip("background", 0, 0, one_of([ground(mode) for mode in MODES]), size=(1080, 1920)),
                   one_of([person(mode) for mode in MODES]),
                   wide(1180, 740, ["#0D131700", "#0D1317E6", "#0D1317"]),
                   speech("bubble", 40, 1330, 1000, 250, "The horde is at the wall. Will you take command?"),
                   clip("name_badge", 40, 1290, size=(10, 10)), button("no", 40, 1640, 400, 160, "steel", "LATER", fixed=True),
                   button("yes", 470, 1640, 570, 160, "go", "LET'S GO", glow=True, fixed=True),
                   size=(1080, 1920), lay={"bottom": 0})
    return symbol(1080, 1920, clip("", 0, 0, group(0, 0, settlement(), spill=True), size=(1080, 1920), lay={"bottom": 0}),
                  content, hit=True)
