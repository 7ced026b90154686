"""Cards of people, weapons and rewards. Rarity shows three times, so that it reads without colour: in the frame, in the
rivets at its foot (1 to 5), and in light: epic glows, legendary glows and has rays in the picture."""
from kit.colors import *
from kit.items import *
from kit.surfaces import shadow
from kit.symbols import icon

FRAMES = [*RARITIES, "disabled"]

def by_rarity(name, x, y, size, draw, frames=FRAMES, **keys):
    """A clip with a frame for each rarity; `draw(tone, rivets)` gives its items, 0 rivets for "disabled"."""
    kids = []
    for i, label in enumerate(frames):
        tone, count = (list(RARITIES.values())[i], i + 1) if i < len(RARITIES) else (TONES["steel"], 0)
        kids += [item | {"on": label} for item in flat([draw(tone, count)])]
    return clip(name, x, y, kids, size=size, frames=list(frames), **keys)

def rivets(x, y, count, edge):
    start = x - (count - 1) * 9
    return [[circle(start + i * 18, y + 6, 6, edge), oval(start + i * 18 - 4.5, y + 1, 9, 8, "#FFF6DC")] for i in range(count)]

def rays(x, y, reach, step=30, width=11, color="#FFF0B440"):
    return [poly([(x, y)] + arc(x, y, reach, reach, turn, turn + width, 1), color) for turn in range(0, 360, step)]

def frame(w, h, window, tone, count, crest=False):
    """Rim, face and the ground of the picture, whose height `window` is. `crest`: a hero's."""
    light = oval(-w * 0.25, -h * 0.19, w * 1.5, h * 1.38, ["radial", tone.rim + "A6", tone.top + "59", tone.top + "00"],
                 spill=True, mouse=False)
    return [light if count > 3 else None, shadow(w, h, 18),
            rect(0, 0, w, h, INK, 18), rect(4, 4, w - 8, h - 8, tone.side, 14), rect(4, 4, w - 8, h - 14, tone.rim, 14),
            rect(4, 8, w - 8, h - 18, tone.face, 14),
            rect(13, 15, w - 26, window, INK, 9), rect(16, 18, w - 32, window - 6, ["radial", tone.top, tone.side, tone.edge], 6),
            masked(rect(16, 18, w - 32, window - 6, "#fff", 6), rays(w / 2, 15 + window / 2, w)) if count == 5 else None,
            icon("elite", w - 18, 20, 40, spill=True) if crest else None]

def foot_shade(x, y, w, h):
    """Darkens the foot of a picture, so that stars and numbers read on it."""
    return rect(x, y, w, h, ["#00000000", INK + "CC"], 6, mouse=False)

def selected_frame(w, h, r=26):
    """Lamp light round what the player chose."""
    return [rect(-9, -9, w + 18, h + 18, LAMP, r, spill=True),
            rect(-9, -9, w + 18, h + 18, None, r, line=["#FFF0C4", 3], spill=True)]

NOT_OWNED = {"tint": "#5C6168"}  # a card that the player lacks lies in the dark, under a lock

def hexagon(x, y, size, fill, ink=5):
    points = [(px * size / 31, py * size / 31) for px, py in [(0, -31), (27, -16), (27, 16), (0, 31), (-27, 16), (-27, -16)]]
    return [poly([(x + px * 1.02, y + py + 4) for px, py in points], "#00000073"),
            poly([(x + px, y + py) for px, py in points], fill, 4, ink=ink)]

def cost(name, x, y, size=31, field="cost_text", sample="3", **keys):
    """What a card costs to play: the blue hexagon at its upper left corner, its middle at x, y."""
    s = size / 31
    return clip(name, x, y, hexagon(0, 0, size, BLUE),
                poly([(px * s, py * s) for px, py in [(-19, -12), (0, -23), (19, -12), (19, -6), (-19, -6)]], "#FFFFFF40"),
                text(field, -30 * s, -30 * s, 60 * s, 62 * s, f"head {round(42 * s)}", "#FFF", edge="info", sample=sample),
                spill=True, **keys)

def plate_text(name, x, y, w, h, tone, field, sample, font="head 34", **keys):
    """A name on a dark strip at the foot of a card."""
    return clip(name, x, y, rect(0, 0, w, h, tone.side if tone else INK + "A6", 8),
                text(field, 6, 0, w - 12, h, font, edge=tone.edge if tone else INK, sample=sample), size=(w, h), **keys)

def level(name, x, y, w=92, **keys):
    return clip(name, x, y, rect(0, 0, w, 48, INK + "D9", 10),
                text("lvl_text", 10, 1, 34, 46, "head 34", QUIET, "left middle", sample="LV"),
                text("num_text", 44, 1, w - 52, 46, "head 42", "#FFF", "left middle", sample="9"), size=(w, 48), **keys)

def badge(name, x, y, size=50, **keys):
    """A dark round ground for a small icon, its middle at x, y."""
    r = size / 2
    return clip(name, x, y, circle(0, 4, r, "#00000066"), circle(0, 0, r, INK), circle(0, 0, r - 4, ["#4E616B", "#2A3942"]),
                spill=True, **keys)
