"""What stands in the background of large pictures, 1880 wide for broad screens: dead towers, clouds, crows, light."""
from kit.colors import *
from kit.items import *

SIDE = 400  # how far a picture reaches beyond the 1080 units of a narrow screen, to the left and to the right

def light(x, y, radius, color="#FFB84D", strength=1, height=None):
    """A soft light that lies on what is behind it."""
    height = height or radius
    return oval(x - radius, y - height, 2 * radius, 2 * height,
                ["radial", color + "B3", color + "4D", color + "14", color + "00"],
                alpha=strength)

def band(y, h, *colors):
    """Across the whole picture."""
    return rect(-SIDE, y, 1080 + 2 * SIDE, h, list(colors) if len(colors) > 1 else colors[0])

def sides(y, h):
    """Where a picture ends, on windows broader than it."""
    rest = 4 - SIDE - EVERYWHERE[0]
    return [rect(x, y, w, h, fill, spill=True, mouse=False)
            for x, w, fill in ((EVERYWHERE[0], rest, INK), (-SIDE, 300, [90, INK, INK + "00"]),
                               (780 + SIDE, 300, [90, INK + "00", INK]), (1076 + SIDE, rest, INK))]

def cloud(x, y, w, h, strength, color="#FFD9B0"):
    """A thin streak, clear at both ends."""
    outline = [(0, 0), (0.22, -0.5), (0.4, -0.42), (0.55, -1), (0.72, -0.5), (1, 0), (0.8, 0.34), (0.3, 0.3)]
    return poly([(x + px * w, y + py * h) for px, py in outline], [90, color + "00", color, color, color + "00"],
                alpha=strength)

def crow(x, y, size):
    outline = [(0, 0), (-15, -9), (-22, -4), (-13, -4), (0, 5), (12, -7), (22, -8), (14, -12)]
    return poly([(x + px * size, y + py * size) for px, py in outline], "#141C22")

def stars_above(chance, count, left, right, top, bottom, size=3):
    return [oval(chance.uniform(left, right), chance.uniform(top, bottom), size, size, "#DCEBF2",
                 alpha=round(chance.uniform(0.2, 0.75), 2))
            for _ in range(count)]

def ruin(chance, x, base, w, h, color, hole, broken=0):
    """A dead block of flats: the crown broken away to one side, windows burnt out."""
    top = base - h
    steps = max(4, int(w // 18))
    roof = []
    for i in range(steps + 1):
        share = i / steps if broken >= 0 else 1 - i / steps
        roof.append((x + w * i / steps, top + abs(broken) * share ** 1.6 +
                     chance.choice([0, 8, 26, 14, 40]) * (0.4 if broken == 0 else 1)))
    outline = [(x, base), roof[0]]
    for px, py in roof[1:]:
        outline += [(px - chance.uniform(2, 9), outline[-1][1]), (px, py)]
    items = [poly(outline + [(x + w, base)], color)]
    for px, py in roof[1:-1:2]:
        items.append(rect(px - 1, py - chance.uniform(8, 26), 2.5, 30, color[0] if isinstance(color, list) else color))
    for px in range(int(x) + 11, int(x + w) - 14, 22):
        lowest = max(py for rx, py in roof if abs(rx - px - 6) < 30)
        items += [rect(px, y, 12, 15, hole, alpha=round(chance.uniform(0.5, 1), 2))
                  for y in range(int(top) + 40, int(base) - 60, 28) if y > lowest + 16 and chance.random() < 0.8]
    return items
