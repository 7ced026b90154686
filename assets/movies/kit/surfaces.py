"""What things stand on. Steel holds: panels, rows, wells. Canvas speaks: titles and hints. All names are optional."""
from kit.colors import *
from kit.items import *

def shadow(w, h, r=20, strength=1):
    """Soft, below a raised thing of this size; not part of its size, and presses go through."""
    layers = ((-6, 8, 12, 8, 8, "#00000026"), (-2, 10, 4, 3, 4, "#00000033"), (0, 5, 0, 0, 0, "#00000059"))
    return [rect(x, y, w + more_w, h + more_h, color, r + more_r, spill=True, mouse=False)
            | ({"alpha": strength} if strength != 1 else {}) for x, y, more_w, more_h, more_r, color in layers]

def plate(w, h, rim, face, r=20, dark="#18232A"):
    """Steel with a lit upper edge and a dark lower one."""
    return [rect(0, 0, w, h, INK, r), rect(4, 4, w - 8, h - 8, rim, r - 4),
            rect(4, 7, w - 8, h - 11, dark, r - 4), rect(4, 7, w - 8, h - 15, face, r - 4)]

def screw(x, y, size=16):
    return [circle(x, y, size / 2, INK), oval(x - size / 2 + 2, y - size / 2 + 1, size - 4, size - 4, ["#A7B8C0", "#55676F"]),
            rect(x - size / 2 + 4, y - 2, size - 8, 2.5, "#1F2A30", 1, rot=35)]

def panel(x, y, w, h, r=20, name="", screws=False, face=PANEL, rim=STEEL_RIM):
    corners = [(px, py) for px in (24, w - 24) for py in (25, h - 24)] if screws else []
    return clip(name, x, y, shadow(w, h, r), plate(w, h, rim, face, r), [screw(*corner) for corner in corners])

def tall_panel(x, y, w, h, **keys):
    """A panel of a whole screen that grows with it: its edges keep their distance from the screen's."""
    return panel(x, y, w, h, 28, screws=True, **keys) | {"grid": [60, 60, 60, 60], "lay": {"top": y, "bottom": 1920 - y - h}}

def lit_panel(x, y, w, h, r=20, name=""):
    """Ground of what is the player's own, ready or the best offer."""
    return clip(name, x, y, shadow(w, h, r), rect(0, 0, w, h, INK, r), rect(4, 4, w - 8, h - 8, LIT_RIM, r - 4),
                rect(4, 8, w - 8, h - 12, LIT, r - 4))

def well(x, y, w, h, r=14, name=""):
    """Sunken: slots, bars, counters."""
    return clip(name, x, y, rect(0, 3, w, h, "#FFFFFF1F", r, spill=True), rect(0, 0, w, h, INK, r),
                rect(3, 4, w - 6, h - 7, WELL, r - 3))

def field(x, y, w, h, rows=1, name="", **keys):
    """A wide shallow well for rows that belong together, with lines between them."""
    return clip(name, x, y, rect(0, 3, w, h, "#FFFFFF1A", 18, spill=True), rect(0, 0, w, h, INK, 18),
                rect(3, 4, w - 6, h - 7, ["#1A252C", "#202D35"], 15),
                [rect(24, round(h / rows * i), w - 48, 2, "#FFFFFF17") for i in range(1, rows)], **keys)

def row(x, y, w, h=132, odd=True, own=False, name="", **keys):
    """One line of a list; `own`: the player's."""
    face = ["#5A4630", "#43382D"] if own else ["#3B4D58", "#31424C"] if odd else ["#2F3F49", "#293740"]
    return clip(name, x, y, rect(0, 3, w, h, "#00000059", 14, spill=True), rect(0, 0, w, h, INK, 14),
                rect(3, 3, w - 6, h - 6, LAMP if own else "#6B7E88", 11), rect(3, 6, w - 6, h - 9, face, 11), **keys)

def line(x, y, w):
    return rect(x, y, w, 2, "#FFFFFF1F")

def chip(x, y, w, h=52, name=""):
    """A dark round ground for a number over a picture."""
    return clip(name, x, y, rect(0, 0, w, h, INK + "D9", h / 2),
                rect(3, 3, w - 6, h - 6, None, h / 2 - 3, line=["#FFFFFF1F", 2]), size=(w, h))

# ---- canvas

def canvas(x, y, w, h, tails=True, name=""):
    """A strip of tent cloth with stitches and an eyelet at each end. Letters on it are DARK."""
    ends = []
    if tails:
        left = [(-22, 14), (40, 14), (40, h + 10), (-22, h + 10), (-4, h / 2 + 12)]
        ends = [poly(points, ["#A08A5C", "#7A6740"], ink=4, spill=True) for points in (left, mirrored(left, w))]
    count = int((w - 60) // 22)
    start = (w - count * 22 + 10) / 2
    return clip(name, x, y, ends, rect(0, 4, w, h + 2, "#00000066", 8, spill=True), canvas_cloth(w, h),
                [rect(start + i * 22, top, 12, 3, "#8A744699", 1) for i in range(count) for top in (13, h - 16)],
                [[circle(px, h / 2, 9, "#7A6740"), circle(px, h / 2, 6, DARK)] for px in (24, w - 24)])

def banner(name, x, y, w, h=96, sample="", font="head 72", **keys):
    """A title on canvas."""
    return [canvas(x + 22, y, w - 44, h), text(name, x + 72, y + 2, w - 144, h - 4, font, DARK, sample=sample, **keys)]

def canvas_cloth(w, h, r=8):
    return [rect(0, 0, w, h, INK, r), rect(4, 4, w - 8, h - 8, CANVAS_RIM, r - 3), rect(4, 7, w - 8, h - 11, CANVAS, r - 3)]

def ribbon(x, y, w, h=60, name=""):
    """Heads a part of a list: cloth with a notched end."""
    points = [(0, 0), (w, 0), (w - 26, h / 2), (w, h), (0, h)]
    return clip(name, x, y, poly([(px, py + 5) for px, py in points], "#00000066", spill=True),
                poly(points, CANVAS, [6, 3, 3, 3, 6], ink=4), poly([(5, 5), (w - 12, 5), (w - 15, 9), (5, 9)], CANVAS_RIM))

def bubble(x, y, w, h, tail=0.5, name=""):
    """A hint of cloth whose tail points down, at a share of the width."""
    at = w * tail
    return clip(name, x, y, shadow(w, h, 14), rect(0, 0, w, h, INK, 14),
                poly([(at - 24, h - 4), (at + 24, h - 4), (at, h + 26)], INK, spill=True),
                rect(4, 4, w - 8, h - 8, CANVAS_RIM, 10), rect(4, 7, w - 8, h - 11, CANVAS, 10),
                poly([(at - 17, h - 5), (at + 17, h - 5), (at, h + 18)], CANVAS[1], spill=True))

# ---- light

def lamp(x, y, size=1, cable=372):
    """Hangs over every window; the cable fades out at the top."""
    return group(x, y,
                 rect(-2.5, -28 - cable, 5, cable, [INK + "00", INK + "99", INK] if cable > 99 else INK),
                 poly("-12,-34 12,-34 16,-20 46,4 -46,4 -16,-20", ["#7C8F98", "#35454F"], 4, ink=5),
                 poly("-8,-18 0,-18 -16,-2 -34,-2", "#FFFFFF40"),
                 oval(-26, -6, 52, 22, "#FFF3C8"),
                 oval(-100, -56, 200, 130, ["radial", "#FFE2A0B3", "#FFB84D4D", "#FFB84D00"]), scale=size, spill=True)

def vignette(name, **keys):
    """Darkens the screen behind a window, and far beyond it on wide ones."""
    return clip(name, 0, 0, everywhere("#0A1015CC"), size=(1080, 1920), **keys)

def press_stop():
    """The lowest thing of a whole screen: presses beside its buttons don't reach the screens below."""
    return tap_anywhere("")

def backdrop(name, **keys):
    """Dark ground of a whole screen, also beside it on wide ones. What lies below the plain one isn't drawn."""
    return clip(name, 0, 0, [rect(0, 0, 1080, 1920, fill, lay={"fill": True}, spill=True)
                             for fill in ("#1A252C", ["#24323B", "#1A252C", "#121A20"])], size=(1080, 1920), **keys)

def light_cone(w, h):
    """From the lamp over a window of this size down its face."""
    return poly([(w / 2 - 60, 8), (w / 2 + 60, 8), (w - 90, h), (90, h)], ["#FFD48A2E", "#FFD48A00"])

def window(x, y, w, h, title="header", sample="", name="", cable=900):
    """A whole window with lamp and title, for movies that the game does not put into its frame."""
    warmth = oval(-190, -260, w + 380, h * 0.9 + 300, ["radial", "#FFB45A59", "#FF9A3C26", "#FF9A3C00"], spill=True)
    return clip(name, x, y, warmth, panel(0, 0, w, h, 28, screws=True), light_cone(w, h * 0.72), lamp(w / 2, -64, 1.15, cable),
                canvas(w / 2 - 330, -46, 660, 108),
                text(title, w / 2 - 280, -44, 560, 104, "head 72", DARK, sample=sample), size=(w, h))
