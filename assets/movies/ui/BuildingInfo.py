"""One building at a time: its name and rank, the way to the next one, and who lives there."""
from kit import *

movie = Movie("UI/BuildingInfo.swf")

STATS = {"strength": "strength", "craft": "craft", "wits": "wits", "luck": "luck", "NO_STAT": "housing"}

def section_header():
    """The name hangs over the button that upgrades the building."""
    name = [canvas(-70, -120, 640, 108), text("section_title_text", 40, -118, 460, 104, "head 72", DARK, sample="BUNKHOUSE"),
            icon_states("bg", -10, -66, 92, STATS) | {"//first": "NO_STAT"}]
    up = button("title_bar", 290, 190, 500, 116, "go", "UPGRADE", "head 56", over=[name, icon("upgrade", 66, 50, 76, "icon_upgrade")])
    return clip("section_header", 0, 0, up, text("level_icon_text", 290, 312, 500, 52, "main 42", LAMP, sample="Rank 2"),
                icon_button("button_arrow_prev", 64, 76, 104, "previous"), icon_button("button_arrow_next", 912, 76, 104, "next"),
                upgrade_refusal(240, 66), size=(1080, 470))

def low(item):
    """A part of the board, which keeps to the screen's lower edge."""
    x, y, w, h = item["at"]
    return item | {"at": [x, y + 1110, w, h], "lay": {"bottom": 810 - y - h}, "keys": fades("open", "close")}

@movie.symbol
def BuildingInfo():
    """Comes from below, over the dimmed city."""
    who = clip("subheader", 90, 380, well(0, 0, 900, 92), icon("people", 58, 46, 76),
               text("info_text", 116, 0, 764, 92, "main 42", align="left middle", sample="A roof for 4, of 8 in the whole city"),
               size=(900, 92))
    board = clip("", 0, 0, panel(20, 40, 1040, 460, 28), light_cone(1080, 460), size=(1080, 520))
    return symbol(1080, 1920, clip("vignette", 0, 0, rect(0, 0, 1080, 1920, INK + "66"), size=(1080, 1920), hit=True),
                  low(board), low(section_header()), low(who),
                  low(clip("dialogue", 0, 0, clip("content", 0, 0, size=(1080, 470)), size=(1080, 470))),
                  frames=["open 8", "close 6 close_end@6"])
