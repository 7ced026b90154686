"""What calls out: speech, flags at the corner of an offer, value stickers."""
from kit.colors import *
from kit.items import *
from kit.surfaces import bubble
from kit.symbols import fades

def speech(name, x, y, w, h, sample="", kind="calm", tail=0.3, field="content", font="main 42", align="center middle",
           **keys):
    """What someone says; the tail points up to him, at a share of the width. `kind`: calm, radio, or growl of the dead."""
    at = w * tail
    shape, fill, edge, color = {"calm": (calm, ["#FFF6E0", "#E6D6AE"], None, DARK),
                                "radio": (radio, ["#42545F", "#2C3A43"], None, TEXT),
                                "growl": (growl, ["#8E9C62", "#56643C"], ["#232B16", 4], "#F3F6D0")}[kind]
    points = shape(w, h, at)
    letters = text(field, 48, 20, w - 96, h - 40, font, color, align, lines=True, sample=sample) | ({"edge": edge} if edge else {})
    return clip(name, x, y, poly([(px, py + 10) for px, py in points], "#00000066", spill=True),
                poly(points, fill, ink=6, spill=True), letters,
                size=(w, h), **keys)

def calm(w, h, at):
    return rounded([(0, 0), (at - 44, 0), (at + 14, -56), (at + 36, 0), (w, 0), (w, h), (0, h)], [30, 0, 4, 0, 30, 30, 30])

def radio(w, h, at):
    return [(16, 0), (at - 30, 0), (at + 14, -44), (at + 30, 0), (w - 16, 0), (w, 16), (w, h - 16), (w - 16, h), (16, h),
            (0, h - 16), (0, 16)]

def growl(w, h, at):
    """A torn sheet, its edges up and down in turns."""
    across = [w * i / 11 for i in range(12)]
    upper = [(px, -10 if i % 2 else 8) for i, px in enumerate(across)]
    near = min(range(1, 11), key=lambda i: abs(across[i] - at))
    upper[near:near + 1] = [(at - 30, 4), (at + 14, -52), (at + 32, 6)]
    right = [(w + (10 if i % 2 else -6), h * i / 5) for i in range(1, 5)]
    lower = [(px, h + (12 if i % 2 else -6)) for i, px in enumerate(across)][::-1]
    left = [(-10 if i % 2 else 6, h * i / 5) for i in range(4, 0, -1)]
    return upper + right + lower + left

def flag(name, x, y, w=120, tone="no", sample="-25%", looks=None, **keys):
    """Sticks out at the left of a tile. `looks`: {frame: tone} when code chooses: sale red, featured green, new gold."""
    looks = looks or {"init": tone}
    kids = []
    for look, of in looks.items():
        t = TONES[of]
        kids += [item | {"on": look} for item in (
            poly("2,46 18,46 18,60", t.side, ink=3), poly([(0, 0), (w, 0), (w - 14, 24), (w, 48), (0, 48)], t.face, ink=4),
            poly([(4, 4), (w - 8, 4), (w - 10, 8), (4, 8)], t.rim))]
    return clip(name, x, y, poly([(0, 5), (w, 5), (w - 14, 29), (w, 53), (0, 53)], "#00000059", spill=True), kids,
                text("txt", 12, 0, w - 34, 48, "head 34", edge=next(iter(looks.values())), sample=sample,
                     keys={look: {"edge": [TONES[of].edge, edge_width(34)]} for look, of in looks.items()}), size=(w, 48),
                frames=list(looks), **keys)

def sticker(name, x, y, size=196, sample="5X", about="VALUE", field="valuenum_txt", **keys):
    """How much an offer is worth; its middle stands at x, y."""
    points = rounded(star_points(0, 0, 100, 84, 14), 3)
    return clip(name, x, y, poly([(px, py + 8) for px, py in points], "#00000066"), poly(points, ["#F1604A", "#B2321F"], ink=7),
                oval(-72, -72, 144, 144, None, line=["#FFC0A0", 4]),
                text(field, -78, -46, 156, 72, "head 72", "#FFF3D8", edge="no", sample=sample),
                text("", -70, 20, 140, 36, "head 34", "#FFE0C0", edge="no", say=about, key="store_value"),
                scale=round(size / 200, 2), rot=-8, **keys)

def upgrade_refusal(x, y):
    """Why a building can't be upgraded now, over the button that would do it."""
    return clip("popup_upgrade_unavailable", x, y,
                clip("base", 0, 0, bubble(0, 0, 600, 96),
                     text("txt", 20, 0, 560, 88, "main 34", DARK, sample="Not enough coins"), size=(600, 96),
                     keys=fades("open", "close")), size=(600, 96), frames=["open 5", "close 5 close_end@5"], show=False)
