"""Paints models into flat pictures, as the screens are drawn: clear faces, ink around what stands before something else."""
import numpy
from PIL import Image

import palette
from geometry import dot, turn, unit

SUN = unit((-0.45, 0.6, 0.65))
FINE = 3  # dots across one that is kept
INK = numpy.array((13, 19, 23))
STEPS = 200

def ramps(team):
    return {name: numpy.array([palette.ramp(palette.rgb(text), i / STEPS) for i in range(STEPS + 1)])
            for name, text in {**palette.COLOURS, **palette.TEAMS[team]}.items()}

class Canvas:
    """Dots of (x, y) units from its lower left corner, `scale` of them to a unit; what lies nearest is kept."""

    def __init__(self, wide, high, scale):
        self.scale = scale * FINE
        self.shape = round(high * self.scale), round(wide * self.scale)
        self.depth = numpy.full(self.shape, -numpy.inf)
        self.colour = numpy.zeros((*self.shape, 3))

    def spread(self, corners, values):
        """Where a triangle lies, which of the dots there are its own, and the values of its corners (x, y, z) in each."""
        (ax, ay, _), (bx, by, _), (cx, cy, _) = spots = [(x * self.scale, y * self.scale, z) for x, y, z in corners]
        area = (bx - ax) * (cy - ay) - (cx - ax) * (by - ay)
        (left, low), (right, high) = [[int(pick(spot[i] for spot in spots)) for i in (0, 1)] for pick in (min, max)]
        low, left, high, right = max(0, low), max(0, left), min(self.shape[0], high + 1), min(self.shape[1], right + 1)
        if low >= high or left >= right or abs(area) < 1e-6:
            return None
        part = slice(low, high), slice(left, right)
        y, x = numpy.mgrid[part] + 0.5
        b = ((x - ax) * (cy - ay) - (cx - ax) * (y - ay)) / area
        c = ((bx - ax) * (y - ay) - (x - ax) * (by - ay)) / area
        a = 1 - b - c
        mixed = [a * v[0] + b * v[1] + c * v[2] for v in zip(*values)]
        return part, (a >= -1e-9) & (b >= -1e-9) & (c >= -1e-9), mixed

    def triangle(self, corners, shades, ramp):
        found = self.spread(corners, [(corner[2], shade) for corner, shade in zip(corners, shades)])
        if found:
            part, own, (depth, shade) = found
            own &= depth > self.depth[part]
            self.depth[part][own] = depth[own]
            self.colour[part][own] = ramp[(numpy.clip(shade[own], 0.05, 1) * STEPS).astype(int)]

    def light(self, corners, tints):
        """Added to what it falls on."""
        found = self.spread(corners, [(corner[2], *tint) for corner, tint in zip(corners, tints)])
        if found:
            part, own, (depth, *tint) = found
            own &= depth > self.depth[part]
            self.colour[part][own] += 255 * numpy.stack(tint, -1)[own]

    def draw_lines(self, width, step):
        """Where the depth leaps by more than this; `width` dots of the finished picture, half of it for what lies inside."""
        solid = numpy.isfinite(self.depth)
        depth = numpy.where(solid, self.depth, -1e3)
        reach = max(1, round(width * FINE))
        lines = numpy.zeros(self.shape, bool)
        for by in range(1, reach + 1):
            for axis in (0, 1):
                for way in (by, -by):
                    leap = depth - numpy.roll(depth, way, axis)
                    lines |= (leap > 500) | ((leap > step * by) & (by * 2 <= reach))
        self.colour[lines & solid] = INK

    def image(self):
        solid = numpy.isfinite(self.depth)
        pixels = numpy.dstack([numpy.clip(self.colour, 0, 255) * solid[..., None], solid * 255.0])[::-1]
        high, wide = (side // FINE for side in self.shape)
        small = pixels[:high * FINE, :wide * FINE].reshape(high, FINE, wide, FINE, 4).mean((1, 3))
        small[..., :3] /= numpy.maximum(small[..., 3:], 1) / 255  # colours of edges don't fade to black
        return Image.fromarray(numpy.round(numpy.clip(small, 0, 255)).astype(numpy.uint8), "RGBA")

def extent(faces, view, margin=0.03):
    """What they cover after this turn: left, low, width, height."""
    xs, ys = zip(*(turn(view, p)[:2] for face in faces for p in face.points))
    left, low = min(xs) - margin, min(ys) - margin
    return left, low, max(xs) + margin - left, max(ys) + margin - low

def paint(faces, view, area, scale, lights=(), ink=0, step=0.1, team=""):
    """What one sees of such an area along -z after this turn, with so many dots a metre."""
    seen = [(face, [turn(view, p) for p in face.points]) for face in faces if turn(view, face.normal)[2] > 0]
    left, low, wide, high = area
    canvas, colours = Canvas(wide, high, scale), ramps(team)
    move = lambda p: (p[0] - left, p[1] - low, p[2])
    for face, points in seen:
        sun = 0.36 * (dot(turn(view, face.normal), SUN) - 0.45)
        for i in range(1, len(points) - 1):
            which = 0, i, i + 1
            canvas.triangle([move(points[k]) for k in which], [face.shades[k] + sun for k in which], colours[face.colour])
    for corners, tints in lights:
        canvas.light([move(turn(view, p)) for p in corners], [tint[:3] for tint in tints])
    if ink:
        canvas.draw_lines(ink, step)
    return canvas.image()
