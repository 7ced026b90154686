"""Items of the movie format: what all drawing is made of. Places and sizes are in the units of the clip around them."""
import math

from kit.colors import INK, TEXT, TONES

# ---- shapes. `ink` is the width of the outline, which lies inside the shape.

def outlined(item, ink):
    return item | {"line": [INK, ink]} if ink else item

def rect(x, y, w, h, fill, r=0, ink=0, **keys):
    item = {"rect": fill, "at": [x, y, w, h]} | ({"r": r} if r else {}) | ({"mid": True} if "rot" in keys else {})
    return outlined(item, ink) | keys

# Beyond the edges of the longest phone and of the broadest desktop, wherever a screen of 1080 x 1920 lies there.
EVERYWHERE = (-2300, -700, 5680, 3600)

def wide(y, h, fill, r=0, **keys):
    """From one side of the window to the other, also of broad ones."""
    return rect(EVERYWHERE[0], y, EVERYWHERE[2], h, fill, r, **({"spill": True} | keys))

def everywhere(fill, **keys):
    """All of the window. Below one in a single colour nothing is drawn, not even the world."""
    return rect(*EVERYWHERE, fill, **({"spill": True} | keys))

def across(first, step):
    """Where things stand that repeat from one side of the window to the other, one of them at `first`."""
    left, _, w, _ = EVERYWHERE
    return range(first - (first - left) // step * step, left + w, step)

def planks(fill="#00000033"):
    """The gaps between the planks of a wall."""
    return [rect(x, -300, 5, 2700, fill, spill=True) for x in across(-380, 84)]

def screen_ground(*fill):
    """Of a screen that hides all others: what lies below the plain colour isn't even drawn."""
    return [everywhere(fill[1]), everywhere(list(fill))]

def oval(x, y, w, h, fill, ink=0, **keys):
    return outlined({"oval": fill, "at": [x, y, w, h]} | ({"mid": True} if "rot" in keys else {}), ink) | keys

def circle(x, y, radius, fill, ink=0, **keys):
    return oval(x - radius, y - radius, 2 * radius, 2 * radius, fill, ink, **keys)

def poly(points, fill, r=0, ink=0, **keys):
    """`points`: "x,y x,y ..." or a list of pairs; `r` rounds the corners, a list gives each its own radius."""
    points = rounded(points, r) if r else pairs(points)
    return outlined({"poly": fill, "pts": [round(c, 1) for p in points for c in p]}, ink) | keys

def beam(x0, y0, x1, y1, width, fill, ink=0, **keys):
    """A straight bar from one point to another."""
    length = math.dist((x0, y0), (x1, y1))
    nx, ny = -(y1 - y0) / length * width / 2, (x1 - x0) / length * width / 2
    return poly([(x0 + nx, y0 + ny), (x1 + nx, y1 + ny), (x1 - nx, y1 - ny), (x0 - nx, y0 - ny)], fill, ink=ink, **keys)

def ring(x, y, radius, width, start, end, fill, **keys):
    return poly(arc(x, y, radius, radius, start, end, 40) + arc(x, y, radius - width, radius - width, end, start, 40),
                fill, **keys)

def glow(x, y, w, h, color, strength=1):
    """Light round a point; `color` has no transparency of its own."""
    return oval(x - w / 2, y - h / 2, w, h, ["radial", color + "73", color + "2E", color + "00"], alpha=strength)

def thinner(items, factor):
    """The same drawing with finer ink lines, for showing it much larger than it was drawn."""
    out = []
    for item in flat(items):
        if "line" in item:
            item = item | {"line": [item["line"][0], round(item["line"][1] * factor, 1)]}
        out.append(item | {"kids": thinner(item["kids"], factor)} if "kids" in item else item)
    return out

# ---- points

def pairs(points):
    if isinstance(points, str):
        return [tuple(map(float, p.split(","))) for p in points.split()]
    return points

def arc(x, y, rx, ry, start, end, steps=16):
    """Points of an ellipse; degrees run clockwise from the right."""
    turns = [math.radians(start + (end - start) * i / steps) for i in range(steps + 1)]
    return [(x + rx * math.cos(t), y + ry * math.sin(t)) for t in turns]

def rounded(points, r):
    points = pairs(points)
    radii = r if isinstance(r, (list, tuple)) else [r] * len(points)
    out = []
    for i, (corner, radius) in enumerate(zip(points, radii)):
        before, after = points[i - 1], points[(i + 1) % len(points)]
        to_before, to_after = math.dist(corner, before), math.dist(corner, after)
        cut = min(radius, to_before / 2, to_after / 2)
        if cut < 0.5:
            out.append(corner)
            continue
        start, end = [tuple(c + (o - c) * cut / d for c, o in zip(corner, other))
                      for other, d in ((before, to_before), (after, to_after))]
        steps = 2 if cut < 5 else 3 if cut < 10 else 4 if cut < 24 else 6
        for t in (step / steps for step in range(steps + 1)):
            out.append(tuple((1 - t) ** 2 * s + 2 * t * (1 - t) * c + t * t * e for s, c, e in zip(start, corner, end)))
    return out

def turned(points, degrees, x=48, y=48):
    c, s = math.cos(math.radians(degrees)), math.sin(math.radians(degrees))
    return [(x + (px - x) * c - (py - y) * s, y + (px - x) * s + (py - y) * c) for px, py in pairs(points)]

def mirrored(points, width=96):
    return [(width - x, y) for x, y in pairs(points)]

def star_points(x, y, outer, inner, points=5, start=-90):
    turns = [(outer if i % 2 == 0 else inner, math.radians(start + i * 180 / points)) for i in range(2 * points)]
    return [(x + r * math.cos(t), y + r * math.sin(t)) for r, t in turns]

# ---- clips

def flat(items):
    """Items out of any mixture of items, lists and None."""
    for item in items:
        if isinstance(item, (list, tuple)):
            yield from flat(item)
        elif item:
            yield item

def clip(name, x, y, *kids, size=None, **keys):
    return {"clip": name, "at": [round(x, 1), round(y, 1), *(size or ())]} | keys | {"kids": list(flat(kids))}

def shifted(x, y, *items):
    """The same clips, boxes and texts elsewhere, for a symbol whose registration point is not its corner."""
    return [item | {"at": [item["at"][0] + x, item["at"][1] + y, *item["at"][2:]]} for item in flat(items)]

def low(*items):
    """Keep their distance from the screen's lower edge: clips with a size, and texts."""
    return [item | {"lay": {"bottom": 1920 - item["at"][1] - item["at"][3]}} for item in flat(items)]

def group(x, y, *kids, **keys):
    """A clip without a name: code never looks for it."""
    return clip("", x, y, *kids, **keys)

def living(x, y, frames, look, *kids):
    """Moves for ever about x, y. `look(t)` gives the keys at each part t (0 to 1) of so many frames, a multiple of 4: all such
    things take their steps in the same frames, as each frame with a change costs more than what has changed. For small things,
    each with a rhythm of its own."""
    keys = {}
    for at in range(0, frames, 4):
        keys[f"live+{at}"] = keys[f"live+{at + 3}"] = look(at / frames)
    return group(x, y, group(0, 0, *kids, keys=keys), frames=[f"live {frames}*"])

def anchor(name, x, y, w, h, **keys):
    """An empty box into which code puts something."""
    return {"clip": name, "at": [x, y, w, h]} | keys

def only_sample(*items):
    """Stands in for what code adds: seen in previews, not in the game."""
    return [item | {"//sample": True} for item in flat(items)]

def not_in_previews(*items):
    """For what the game seldom shows and would cover the rest."""
    return [item | {"//show": False} for item in flat(items)]

def one_of(*items):
    """Choices of one place, of which code shows one. Previews show the first."""
    first, *others = flat(items)
    return [first, *not_in_previews(others)]

def tap_anywhere(name):
    """Takes all presses that nothing above it takes."""
    return anchor(name, *EVERYWHERE, hit=True, spill=True)

def bounds(w, h, x=0, y=0):
    """By this clip code measures its parent."""
    return anchor("bounds", x, y, w, h)

def collider(w, h, x=0, y=0, **keys):
    return anchor("collider", x, y, w, h, hit=True) | keys

def masked(window, *kids):
    """Kids, seen only inside the shape `window`. What lies outside does not count in the size either."""
    return group(0, 0, group(0, 0, *kids, mask="window", spill=True), window | {"name": "window"})

# ---- text

FACES = {  # of a font's size: capitals stand that much above the middle of their line
    "main": 0,
    "head": 0.1,
}

def text(name, x, y, w, h, font="main 34", color=TEXT, align="center middle", edge=None, sample="", **keys):
    """A text field whose capitals stand in the middle of its box. Code fills it: `sample` shows only in previews, `say`
    stays. `edge`: the tone of the ground on which the letters stand, for those on colour or pictures."""
    face, size = font.split()
    if "middle" in align:
        y = round(y + FACES[face] * float(size), 1)
    item = {"text": name, "at": [x, y, w, h], "font": font, "color": color, "align": align}
    if edge:
        item["edge"] = [TONES[edge].edge if edge in TONES else edge, edge_width(float(size))]
    if sample:
        item["//say"] = sample
    return item | keys

def edge_width(size):
    return 3 if size < 50 else 4 if size < 70 else 5
