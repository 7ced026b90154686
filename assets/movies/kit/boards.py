"""What comes up from below over the dimmed city, about the selected building."""
from kit.buttons import button, icon_button
from kit.colors import *
from kit.items import *
from kit.notes import upgrade_refusal
from kit.surfaces import canvas, light_cone, panel
from kit.symbols import fades, icon, icon_states

STATS = {"strength": "strength", "craft": "craft", "wits": "wits", "luck": "luck", "NO_STAT": "housing"}

def building_header(sample, sign="housing"):
    """The name hangs over the button that upgrades the building."""
    name = [canvas(-70, -120, 640, 108), text("section_title_text", 40, -118, 460, 104, "head 72", DARK, sample=sample),
            icon_states("bg", -10, -66, 92, STATS | {"NO_STAT": sign}) | {"//first": "NO_STAT"}]
    up = button("title_bar", 290, 190, 500, 116, "go", "UPGRADE", "head 56", over=[name, icon("upgrade", 66, 50, 76, "icon_upgrade")])
    return clip("section_header", 0, 0, up, text("level_icon_text", 290, 312, 500, 52, "main 42", LAMP, sample="Rank 2"),
                icon_button("button_arrow_prev", 64, 76, 104, "previous"), icon_button("button_arrow_next", 912, 76, 104, "next"),
                upgrade_refusal(240, 66), size=(1080, 470))

def low_board(h, *parts):
    """A board of that height with its parts, which keep to the screen's lower edge."""
    top = 1570 - h
    def low(item):
        x, y, w, tall = item["at"]
        return item | {"at": [x, y + top, w, tall], "lay": {"bottom": 1920 - top - y - tall}, "keys": fades("open", "close")}
    board = clip("", 0, 0, panel(20, 40, 1040, h, 28), group(20, 40, light_cone(1040, h)), size=(1080, h + 60))
    return [low(item) for item in (board, *parts)]
