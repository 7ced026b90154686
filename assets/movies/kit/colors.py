"""The game's colours. A list of two is a gradient from top to bottom."""
from typing import NamedTuple

INK = "#0D1317"      # outlines everything
TEXT = "#F6EDDB"
QUIET = "#A9B8BB"    # less important text on steel
DARK = "#2B2118"     # text on canvas
LAMP = "#FFC765"     # where the player is, what is his
OFF_TEXT = "#87959B"
POOR = "#FF9C86"     # a price that the player can't pay

class Tone(NamedTuple):
    """What a thing made of one colour needs, from its lit upper edge down to the outline of its letters."""
    rim: str
    top: str
    bottom: str
    side: str
    edge: str

    @property
    def face(self):
        return [self.top, self.bottom]

TONES = {
    "go": Tone("#FFD48A", "#F59B33", "#E07C1C", "#8E440F", "#6B300A"),     # the next step, progress
    "yes": Tone("#C6E88C", "#7DBD4A", "#5C9C35", "#335F1E", "#274A16"),    # gain, buy, claim
    "no": Tone("#F7A28A", "#DB5B41", "#BC3F2B", "#731F18", "#591611"),     # loss, danger; never just "cancel"
    "info": Tone("#A3E0F5", "#4DACD2", "#3189AF", "#1A5370", "#133F56"),
    "steel": Tone("#93A9B3", "#5B707B", "#465963", "#26343C", "#1D282E"),  # all other buttons
    "gold": Tone("#FFF0B4", "#F6C84F", "#DB9C28", "#84560F", "#65400A"),
    "gem": Tone("#E9C2FA", "#B273DE", "#8B4DBB", "#4F2774", "#3C1C5A"),
    "stone": Tone("#D3DCDF", "#98A6AC", "#6E7C83", "#3D484E", "#2A3338"),
    "off": Tone("#4A5961", "#3B4850", "#343F46", "#232C32", "#232C32"),
}
RARITIES = {name: TONES[tone] for name, tone in
            (("common", "stone"), ("uncommon", "yes"), ("rare", "info"), ("epic", "gem"), ("legendary", "gold"))}

# ---- surfaces
PANEL = ["#2E3E48", "#25333C"]
RAISED = ["#42545F", "#364751"]
WELL = ["#10181D", "#18232A"]
CANVAS = ["#E6D3A8", "#CDB482"]
LIT = ["#6A4A30", "#3C3029"]     # ground of what is the player's own, or ready
STEEL_RIM = "#7D9099"
CANVAS_RIM = "#FBEFCF"
LIT_RIM = "#FFE3A6"

# ---- materials of icons and pictures
STEEL = ["#D6E1E5", "#7C8F98"]
IRON = ["#71858F", "#3C4B54"]
SLATE = ["#8FA3AC", "#465963"]
BLACK_IRON = ["#46565F", "#20292E"]
BONE = ["#FFF8E8", "#C9BD9F"]
PAPER = ["#FFF6E0", "#DCCAA0"]
WOOD = ["#C99B5E", "#8A5F32"]
LEATHER = ["#B07A42", "#6E4320"]
TAPE = ["#E6D3A8", "#AF9562"]
BRASS = ["#E3B04B", "#A8701E"]
GOLD = ["#FFE07A", "#E09A26"]
ORANGE = ["#FFB65C", "#D9701A"]
RED = ["#F1604A", "#B5321F"]
CLOTH = ["#D0563C", "#8E2F20"]
GREEN = ["#A6DB72", "#4F8F2C"]
BLUE = ["#7FD3F2", "#2A82AA"]
GLINT = "#FFFFFF73"

def channels(color):
    return [int(color[i:i + 2], 16) for i in (1, 3, 5)]

def blend(a, b, share):
    """`share` of `b` in `a`."""
    return "#" + "".join("%02X" % max(0, min(255, round(p + (q - p) * share))) for p, q in zip(channels(a), channels(b)))

def dim(color, factor):
    return "#" + "".join("%02X" % max(0, min(255, round(p * factor))) for p in channels(color))
