"""Crates and the light that comes out of them, and what is sold: for the store and for all that is won."""
import math
import random

from kit.colors import *
from kit.items import *
from kit.showpieces import burst

# ---- crates

WOODS = {"standard": (WOOD, "stone"), "common": (["#D09A5C", "#7E5028"], "stone"), "rare": (["#C88F4C", "#6E4320"], "info"), "epic": (["#B9743C", "#5E331A"], "gold")}

def planks(points, wood, lines, r=6):
    """A wooden face with seams, lit at its upper edge."""
    (ax, ay), (bx, by), (cx, cy), (dx, dy) = points
    def at(t, u):
        left, right = (ax + (dx - ax) * t, ay + (dy - ay) * t), (bx + (cx - bx) * t, by + (cy - by) * t)
        return left[0] + (right[0] - left[0]) * u, left[1] + (right[1] - left[1]) * u
    seams = [[beam(*at(i / lines, 0.01), *at(i / lines, 0.99), 6, "#0D131780"), beam(*at(i / lines + 0.025, 0.02), *at(i / lines + 0.025, 0.98), 3, "#FFFFFF2E")] for i in range(1, lines)]
    grain = [beam(*at((i + 0.5) / lines, a), *at((i + 0.5) / lines, b), 4, "#3A200E4D") for i, a, b in ((0, 0.2, 0.34), (0, 0.66, 0.75), (1, 0.24, 0.3), (1, 0.6, 0.74), (2, 0.2, 0.38), (2, 0.7, 0.76)) if i < lines]
    return [poly(points, wood, r, ink=8), seams, grain, beam(*at(0.035, 0.02), *at(0.035, 0.98), 6, "#FFFFFF59")]

def strap(points, t, bolts):
    return [poly(points, t.face, 5, ink=7), [[circle(px, py + 2, 10, t.edge), circle(px, py, 7, t.rim)] for px, py in bolts]]

def lock_plate(y, t, broken=False):
    return [rect(-50, y, 100, 100, [t.rim, t.bottom], 16, ink=8), rect(-38, y + 12, 76, 8, "#FFFFFF80", 4), circle(0, y + 46, 15, INK), poly([(-7, y + 52), (7, y + 52), (12, y + 80), (-12, y + 80)], INK)]

def crate_front(kind):
    wood, metal = WOODS[kind]
    t = TONES[metal]
    face_ = planks([(-250, -230), (250, -230), (232, 0), (-232, 0)], wood, 3, 10)
    straps = [strap([(s * 178, -236), (s * 122, -236), (s * 116, 6), (s * 168, 6)], t, [(s * 149, -204), (s * 143, -28)]) for s in (-1, 1)]
    corners = [poly([(s * 238, -66), (s * 180, -4), (s * 236, 6), (s * 246, -2)], t.face, 5, ink=7) for s in (-1, 1)]
    return [face_, straps, corners]

def crate(x, y, kind="epic", size=1.0):
    """Shut; stands on x, y."""
    wood, metal = WOODS[kind]
    t = TONES[metal]
    lid = [poly([(-262, -226), (-248, -336), (-212, -366), (212, -366), (248, -336), (262, -226)], wood, [4, 14, 20, 20, 14, 4], ink=8),
           [beam(-250 + i * 6, -262 - i * 44, 250 - i * 6, -262 - i * 44, 6, "#0D131773") for i in (0, 1)], beam(-204, -350, 204, -350, 7, "#FFFFFF66"),
           [strap([(s * 176, -372), (s * 126, -372), (s * 120, -222), (s * 182, -222)], t, [(s * 150, -342), (s * 151, -250)]) for s in (-1, 1)]]
    return group(x, y, oval(-330, -34, 660, 84, ["radial", "#000000B3", "#00000000"]), crate_front(kind), lid, lock_plate(-262, t), scale=size, spill=True)

def open_crate(x, y, kind="epic", size=1.0, broken=True):
    """Burst open: the lid stands behind the light. Back and front, for what stands between them."""
    wood, metal = WOODS[kind]
    t = TONES[metal]
    lid = [planks([(-268, -470), (268, -470), (226, -300), (-226, -300)], [blend(wood[0], "#FFE2A0", 0.25), blend(wood[1], "#F08A2E", 0.35)], 3, 12),
           [strap([(s * 196, -476), (s * 136, -476), (s * 118, -296), (s * 168, -296)], t, [(s * 165, -446), (s * 146, -322)]) for s in (-1, 1)]]
    back = group(x, y, oval(-380, -40, 760, 100, ["radial", "#000000B3", "#00000000"]), lid,
                 poly([(-226, -304), (226, -304), (252, -226), (-252, -226)], ["#FFFDF0", "#FFD98A"], 6, ink=8), scale=size, spill=True)
    front = group(x, y, crate_front(kind), group(14, -150, lock_plate(0, t), rot=13) if broken else lock_plate(-250, t), oval(-330, -330, 660, 200, ["radial", "#FFF6D8D9", "#FFD27A66", "#FFB34E00"], spill=True), scale=size, spill=True)
    return back, front

def warm_rays(x, y, reach, count, floor, color="#FFB04A", strength="8C"):
    """Rays on a wall: they end at the floor."""
    return masked(wide(-700, floor + 700, "#fff"), burst(x, y, reach, count, color, strength, 4.5))

def light_column(x, foot, w, top, spread, color="#FFE9B0"):
    """Out of a box, upwards."""
    return [poly([(x - w / 2 * a, foot), (x + w / 2 * a, foot), (x + spread / 2 * a, top), (x - spread / 2 * a, top)], [color + "00", color + b, color + c])
            for a, b, c in ((1, "2E", "8C"), (0.66, "33", "99"), (0.34, "2E", "A6"))]

def splinters(seed, x, y, count, near, far):
    """Pieces of the lid, thrown to both sides; the nearer to us, the larger."""
    chance = random.Random(seed)
    out = []
    for i in range(count):
        turn = math.radians(-90 + (-1) ** i * (34 + 58 * (i + chance.uniform(0, 1)) / count))
        way = chance.uniform(near, far)
        w, h = chance.uniform(70, 128), chance.uniform(24, 36)
        torn = [(w / 2 - 16, -h / 2), (w / 2 - 4, -h / 4), (w / 2 - 18, 0), (w / 2, h / 4), (w / 2 - 12, h / 2)]
        top = [(-w / 2 + 10, -h / 2), *torn, (-w / 2, h / 2), (-w / 2 + 12, h / 6), (-w / 2 - 4, -h / 6)]
        piece = [poly([(px, py + 9) for px, py in top], "#4A2A12", ink=5), poly(top, ["#E2AE6C", "#9A6232"], ink=5), rect(-w / 2 + 16, -h / 2 + 6, w - 46, 4, "#FFF0C499", 2), rect(-w / 2 + 22, h / 8, w * 0.4, 3, "#5E3B1873", 1),
                 circle(-w / 2 + 26, 0, 5, "#DDE6EA", 2) if i % 3 == 0 else None]
        out.append(group(x + math.cos(turn) * way, y + math.sin(turn) * way, piece, rot=round(chance.uniform(-70, 70)), scale=round(0.5 + 0.75 * (way - near) / (far - near), 2)))
    return out

def new_flag(w=112):
    """Upper left corner at its own origin."""
    t = TONES["no"]
    return [poly([(0, 5), (w, 5), (w - 14, 29), (w, 53), (0, 53)], "#00000059", spill=True),
            poly("2,46 16,46 16,60", t.side, ink=3), poly([(0, 0), (w, 0), (w - 14, 24), (w, 48), (0, 48)], t.face, ink=4),
            poly([(4, 4), (w - 8, 4), (w - 10, 8), (4, 8)], t.rim),
            text("", 10, 0, w - 30, 48, "head 42", edge="no", say="NEW", key="card_new")]

# ---- buying

def picture_head(h, *kids):
    """A painted upper part of a window, as wide as its face, that ends on a steel ledge."""
    return [masked(rect(4, 0, 893, h, "#fff", 24), rect(0, 0, 900, h, ["#2A211C", "#5E4026", "#3A2C22"]), kids),
            rect(4, h - 30, 892, 40, ["#00000000", "#00000073"]), rect(4, h - 4, 892, 22, INK),
            rect(4, h, 892, 12, ["#A9BBC3", "#4E616B"]), rect(4, h + 18, 892, 16, ["#00000059", "#00000000"])]
