"""Boxes, roofs, tanks and poles, seen from above at an angle, as flat shapes. x runs down to the right, y down to the left,
z up; one unit is a cell of the city's ground. The sun has gone down at the left: left sides are warm, right sides dark."""
from kit.colors import *
from kit.items import *

CELL = 44                 # across a cell's edge
FLAT, HIGH = 0.62, 1.11   # how far depth and height are drawn

GLASS = ["#FFF3BE", "#FFAE45"]
FRAME = "#1B1614"

def lit(color):
    return [blend(color, "#FFB36B", 0.2), dim(blend(color, "#C97A4A", 0.16), 0.74)]

def dark(color):
    return [blend(color, "#1B2C3A", 0.5), blend(color, "#0F1A22", 0.68)]

def up(color):
    """Seen from above."""
    return blend(color, "#9DB9C8", 0.18)

def across(color, *shares):
    """Round things shade from left to right."""
    return [90, *(blend(color, other, share) for other, share in shares)]

class Slanted:
    """Draws in the order of the calls: what lies behind comes first."""

    def __init__(self, ink):
        self.ink, self.items = ink, []

    def point(self, x, y, z=0):
        return (x - y) * CELL, (x + y) * FLAT * CELL - z * HIGH * CELL

    def face(self, points, fill, outlined=True, **keys):
        self.items.append(poly([self.point(*p) for p in points], fill, ink=self.ink if outlined else 0, **keys))

    def floor(self, x, y, w, d, z, fill, outlined=True, **keys):
        self.face([(x, y, z), (x + w, y, z), (x + w, y + d, z), (x, y + d, z)], fill, outlined, **keys)

    def left(self, x0, x1, y, z0, z1, fill, outlined=False):
        """On a wall that looks down to the left."""
        self.face([(x0, y, z1), (x1, y, z1), (x1, y, z0), (x0, y, z0)], fill, outlined)

    def right(self, y0, y1, x, z0, z1, fill, outlined=False):
        self.face([(x, y1, z1), (x, y0, z1), (x, y0, z0), (x, y1, z0)], fill, outlined)

    def sketch(self, x, y, z, *items, **keys):
        """Drawn flat, round a point."""
        self.items.append(group(*self.point(x, y, z), *items, **keys))

    def box(self, x, y, w, d, h, color, z=0, ribs=0):
        """`ribs`: how far apart the joints of its boards or sheets are."""
        self.left(x, x + w, y + d, z, z + h, lit(color), True)
        self.right(y, y + d, x + w, z, z + h, dark(color), True)
        if ribs:
            for i in range(1, int(w / ribs)):
                at = x + i * w / int(w / ribs)
                self.left(at - 0.03, at + 0.03, y + d, z, z + h, "#0000002E")
            for i in range(1, int(d / ribs)):
                at = y + i * d / int(d / ribs)
                self.right(at - 0.03, at + 0.03, x + w, z, z + h, "#0000003D")
        self.floor(x, y, w, d, z + h, up(color))

    def window(self, wall, a, b, at, z0, z1):
        """Lit. `wall` is the method of the side that it is in."""
        middle, edge = (a + b) / 2, 0.05
        wall(a - edge, b + edge, at, z0 - edge, z1 + edge, FRAME)
        wall(a, b, at, z0, z1, GLASS)
        wall(middle - 0.025, middle + 0.025, at, z0, z1, "#3A2415")
        wall(a, b, at, (z0 + z1) / 2 - 0.025, (z0 + z1) / 2 + 0.025, "#3A2415")
        self.glow(*((middle, at) if wall == self.left else (at, middle)), (z0 + z1) / 2, 0.95, "#FFB34E", 0.6)

    def gable(self, x, y, w, d, z, rise, color, wall, overhang=0.16):
        """A roof whose ridge runs along x."""
        ridge, top = y + d / 2, z + rise
        start, end = x - overhang, x + w + overhang
        self.face([(start, ridge, top), (end, ridge, top), (end, y - overhang, z - 0.06), (start, y - overhang, z - 0.06)],
                  dim(up(color), 0.8))
        self.face([(x + w, y, z), (x + w, y + d, z), (x + w, ridge, top)], dark(wall))
        foot = y + d + overhang, z - 0.1
        self.face([(start, ridge, top), (end, ridge, top), (end, *foot), (start, *foot)],
                  [blend(color, "#FFC58A", 0.24), blend(color, "#A86A48", 0.12)])
        for i in range(1, int((end - start) / 0.3)):
            at = start + i * 0.3
            self.face([(at, ridge, top), (at + 0.04, ridge, top), (at + 0.04, *foot), (at, *foot)], "#0000002B", False)

    def gable_across(self, x, y, w, d, z, rise, color, wall, overhang=0.16):
        """A roof whose ridge runs along y."""
        ridge, top = x + w / 2, z + rise
        start, end = y - overhang, y + d + overhang
        self.face([(ridge, start, top), (ridge, end, top), (x - overhang, end, z - 0.06), (x - overhang, start, z - 0.06)],
                  blend(color, "#FFC58A", 0.3))
        self.face([(x, y + d, z), (x + w, y + d, z), (ridge, y + d, top)], lit(wall))
        foot = x + w + overhang
        self.face([(ridge, start, top), (ridge, end, top), (foot, end, z - 0.1), (foot, start, z - 0.1)],
                  [blend(color, "#35505E", 0.35), blend(color, "#14222C", 0.5)])
        for i in range(1, int((end - start) / 0.3)):
            at = start + i * 0.3
            self.face([(ridge, at, top), (ridge, at + 0.04, top), (foot, at + 0.04, z - 0.1), (foot, at, z - 0.1)], "#0000002B",
                      False)

    def tank(self, x, y, radius, z, h, color, cone=0, bands=3):
        px, py = self.point(x, y, z)
        rx, tall = radius * CELL * 1.41, h * HIGH * CELL
        ry = rx * FLAT
        shades = across(color, ("#FFC58A", 0.35), (color, 0), ("#12202A", 0.55), ("#0E1820", 0.7))
        self.items.append(poly(arc(px, py, rx, ry, 0, 180, 14) + arc(px, py - tall, rx, ry, 180, 0, 14), shades, ink=self.ink))
        for i in range(bands):
            at = py - tall * (i + 0.6) / bands
            self.items.append(poly(arc(px, at, rx, ry, 0, 180, 12) + arc(px, at - 3, rx, ry, 180, 0, 12), "#0000004D"))
        if cone:
            roof = [(px, py - tall - cone * HIGH * CELL)] + arc(px, py - tall, rx * 1.1, ry * 1.1, -8, 188, 16)
            self.items.append(poly(roof, across(color, ("#FFD2A0", 0.45), ("#8FA9B5", 0.2), ("#12202A", 0.5)), ink=self.ink))
        else:
            self.items.append(oval(px - rx, py - tall - ry, 2 * rx, 2 * ry, up(color), ink=self.ink))

    def pole(self, x, y, z0, z1, width=0.1, color="#5A4636", lean=(0, 0)):
        """`lean`: where its upper end stands."""
        (ax, ay), (bx, by) = self.point(x, y, z0), self.point(x + lean[0], y + lean[1], z1)
        self.items += [beam(ax, ay + self.ink * 0.6, bx, by - self.ink * 0.8, width * CELL + self.ink * 1.7, INK),
                       beam(ax, ay, bx, by, width * CELL, [90, blend(color, "#FFC58A", 0.3), dim(color, 0.6)])]

    def shade(self, x, y, w, d):
        self.floor(x - 0.12, y - 0.12, w + 0.55, d + 0.24, 0, "#05090C40", False)
        self.floor(x, y, w + 0.3, d + 0.12, 0, "#05090C6B", False)

    def glow(self, x, y, z, radius, color="#FFB84D", strength=0.9, flat=1):
        px, py = self.point(x, y, z)
        r = radius * CELL
        self.items.append(oval(px - r, py - r * flat, 2 * r, 2 * r * flat,
                               ["radial", color + "A6", color + "40", color + "12", color + "00"], alpha=strength, spill=True))
