"""Draws places: rows of (method of Place or name of a kit, its arguments).

All is drawn with its front to +z and its second visible side to +x, and written turned by 180 degrees: the
city's camera looks from there. Backs stay plain. Kits are drawn once in natural size and put anywhere:
(kit, where, x, y, z, stretch, colours). `where` is a yaw, or "f" or "r" for a thing on the front or the right
wall; there x runs from left to right as seen from outside, and z is the distance from the building's middle.
"""
import math
import random

from geometry import Mesh, add, cross, dot, euler, mix, mul, qmul, sub, turn, unit
from gltf import halo
from kits import KITS, WARM

TO_CAMERA = unit((0.55, 0.65, 0.55))

class Place(Mesh):
    def __init__(self, seed="", to_camera=TO_CAMERA):
        super().__init__()
        self.to_camera = unit(to_camera)
        self.lights, self.dice = [], random.Random(seed)

    def draw(self, rows):
        for name, *arguments in rows:
            self.at()
            if name in KITS:
                self.put(name, *arguments)
            else:
                getattr(self, name)(*arguments)
        return self.at()

    def put(self, kit, where, x, y, z, stretch=1, *colours):
        outer, q = (self.position, self.rotation, self.mirror, self.scale), euler(0, {"f": 0, "r": 90}.get(where, where))
        at = self._place(turn(q, (x, y, z)) if isinstance(where, str) else (x, y, z))
        usual, rows = KITS[kit]
        colours = {str(i + 1): (*colours, *usual[len(colours):])[i] for i in range(len(usual))}
        self.at(at, qmul(self.rotation, q), False, self.scale if stretch == 1 else stretch)
        for method, *row in rows:
            getattr(self, method)(*(colours.get(a, a) if isinstance(a, str) else a for a in row))
        self.at(*outer)

    def glow(self, at, radius, colour=WARM, strength=0.5, normal=None):
        """A soft light that faces the camera, or along `normal`."""
        normal = turn(self.rotation, normal) if normal else self.to_camera
        up = (0, 0, 1) if abs(normal[1]) > 0.95 else unit(sub((0, 1, 0), mul(normal, dot((0, 1, 0), normal))))
        self.lights += halo(self._place(at), radius, mul(colour, strength), normal, up)

    def pool(self, x, z, radius, strength=0.34):
        self.glow((x, 0.13, z), radius, WARM, strength, (0, 1, 0))

    # walls and roofs ---------------------------------------------------------------------------------------
    def sheet(self, colour, a, b, c, d, strips, ridge=0.03, rows=2):
        """Corrugated iron or boards between four corners: below left, right, above right, left."""
        normal = unit(cross(sub(b, a), sub(d, a)))
        spot = lambda i, j: add(mix(mix(a, b, i / strips), mix(d, c, i / strips), j / rows), mul(normal, ridge * (i % 2)))
        for i in range(strips):
            shade = self.dice.uniform(-0.035, 0.035)
            for j in range(rows):
                self.face([spot(i, j), spot(i + 1, j), spot(i + 1, j + 1), spot(i, j + 1)], colour, shade)

    def hut(self, colour, x, z, w, d, y, h, strip=0.24, posts="steel_dark"):
        """Four walls with corner posts; only the two visible ones are corrugated."""
        l, r, f, b = x - w / 2, x + w / 2, z + d / 2, z - d / 2
        corners = [(l, f), (r, f), (r, b), (l, b)]
        for n, ((x0, z0), (x1, z1)) in enumerate(zip(corners, corners[1:] + corners[:1])):
            strips = max(2, round(math.dist((x0, z0), (x1, z1)) / strip)) if n < 2 else 1
            self.sheet(colour, (x0, y, z0), (x1, y, z1), (x1, y + h, z1), (x0, y + h, z0), strips, 0.035 if n < 2 else 0)
        for cx, cz in corners[:3]:
            self.box(posts, (cx, y + h / 2 - 0.05, cz), (0.13, h - 0.1, 0.13))

    def rail(self, colour, x, z, w, d, y, h, posts="steel_dark"):
        """A parapet: like a hut, but one also sees the inside of its back."""
        self.hut(colour, x, z, w, d, y, h, 0.22, posts)
        for part, centre, size in (
            (colour, (0, h / 2, 0.04 - d / 2), (w, h, 0.06)), (colour, (0.04 - w / 2, h / 2, 0), (0.06, h, d)),
            ("steel_light", (0, h, d / 2), (w + 0.1, 0.07, 0.12)), ("steel_light", (w / 2, h, 0), (0.12, 0.07, d + 0.1))):
            self.box(part, add((x, y, z), centre), size)

    def slope(self, colour, corners, trim="steel_light"):
        """One roof surface with its dark underside and the light edge that draws its outline."""
        a, b, c, d = corners
        self.sheet(colour, a, b, c, d, max(4, round(math.dist(a, b) / 0.3)), 0.04)
        self.face([add(p, (0, -0.05, 0)) for p in (b, a, d, c)], "ink")
        for p, q in zip(corners, corners[1:] + corners[:1]):
            self.beam(trim, p, q, 0.09)

    def gable(self, colour, x, z, w, d, y, rise, axis="x", over=0.25, wall="wood"):
        """A pitched roof; its ridge runs along the axis."""
        self.at((x, y, z), euler(0, 90 if axis == "z" else 0))
        w, d = (d, w) if axis == "z" else (w, d)
        drop, r, f = over * rise / (d / 2), w / 2 + over, d / 2 + over
        for s in (1, -1):
            self.slope(colour, ((-r * s, -drop, f * s), (r * s, -drop, f * s), (r * s, rise, 0), (-r * s, rise, 0)))
            self.face([(w / 2 * s, 0, d / 2 * s), (w / 2 * s, 0, -d / 2 * s), (w / 2 * s, rise * 0.97, 0)], wall)

    def shed(self, colour, x, z, w, d, y, rise, over=0.2):
        """A roof that falls towards the front."""
        l, r, f, b = x - w / 2 - over, x + w / 2 + over, z + d / 2 + over, z - d / 2 - over
        self.slope(colour, ((l, y, f), (r, y, f), (r, y + rise, b), (l, y + rise, b)))

    def vault(self, colour, x, z, w, d, y, rise, front="concrete", trim="steel_light", steps=8):
        """A round iron roof whose open end faces the front."""
        arc = [(x - w / 2 * math.cos(math.pi * i / steps), y + rise * math.sin(math.pi * i / steps)) for i in range(steps + 1)]
        f, b, bands = z + d / 2, z - d / 2, max(3, round(d / 0.6))
        for (x0, y0), (x1, y1) in zip(arc, arc[1:]):
            for k in range(bands):
                z0, z1 = b + d * k / bands, b + d * (k + 1) / bands
                self.face([(x0, y0, z0), (x0, y0, z1), (x1, y1, z1), (x1, y1, z0)], colour, 0.04 * (k % 2) - 0.02)
            self.beam(trim, (x0, y0, f), (x1, y1, f), 0.16, 0.2)
        self.face([(px, py, f - 0.04) for px, py in arc[::-1]], front)
        self.face([(px, py, b) for px, py in arc], front)

    def frame(self, colour, x, z, w, d, y, h, thick=0.14, lean=0.0, braces=True):
        """Four legs with crossed braces; `lean` draws them together at the top."""
        spot = lambda s, t, k: (x + s * (w / 2 - lean * k), y + h * k, z + t * (d / 2 - lean * k))
        corners, floors = [(-1, 1), (1, 1), (1, -1), (-1, -1)], max(1, round(h / max(w, d) * 0.8)) if braces else 0
        for (s0, t0), (s1, t1) in zip(corners, corners[1:] + corners[:1]):
            self.beam(colour, spot(s0, t0, 0), spot(s0, t0, 1), thick)
            for k in range(floors):
                low, high = k / floors, (k + 1) / floors
                for p, q, part in (
                    (spot(s0, t0, low), spot(s1, t1, high), 0.5), (spot(s1, t1, low), spot(s0, t0, high), 0.5),
                    (spot(s0, t0, high), spot(s1, t1, high), 0.6)):
                    self.beam(colour, p, q, thick * part)

    def bulbs(self, a, b, count=7, sag=0.35):
        """A string of lamps: the settlement's sign of life."""
        spot = lambda t: add(mix(a, b, t), (0, -sag * 4 * t * (1 - t), 0))
        for i in range(count + 1):
            self.beam("ink", spot(i / (count + 1)), spot((i + 1) / (count + 1)), 0.025, sides=3)
        for i in range(1, count + 1):
            p = add(spot(i / (count + 1)), (0, -0.08, 0))
            self.box("lamp", p, (0.09, 0.12, 0.09), tone=0.32)
            self.glow(add(p, mul(self.to_camera, 0.1)), 0.34, WARM, 0.6)

    def searchlight(self, x, y, z, yaw, reach=5.0):
        self.at((x, y, z), euler(14, yaw))
        self.beam("gun", (0, 0, -0.16), (0, 0, 0.2), 0.3, sides=8, end=1.25)
        self.plate("lamp", (0, 0, 0.215), (0.24, 0.24), tone=0.32)
        self.glow((0, 0, 0.3), 0.7, WARM, 0.7)
        near, far, full, black = self._place((0, 0, 0.22)), self._place((0, 0, reach)), mul(WARM, 0.3), (0, 0, 0)
        for roll in range(0, 360, 60):
            a, b = (self._place(turn(euler(0, 0, roll), p)) for p in ((0, 0.14, 0.22), (0, 0.95, reach)))
            self.lights += [((near, a, b), (full, black, black)), ((near, b, far), (full, black, black))]

    # ground, walls, gardens --------------------------------------------------------------------------------
    def slab(self, w, d, colour="concrete"):
        """The ground that a building claims."""
        n, m = max(2, round(w / 1.3)), max(2, round(d / 1.3))
        for i in range(n):
            for j in range(m):
                size = (w / n - 0.04, 0.08 + self.dice.uniform(-0.015, 0.015), d / m - 0.04)
                self.box(
                    colour, ((i + 0.5) * w / n - w / 2, size[1] / 2, (j + 0.5) * d / m - d / 2), size,
                    tone=self.dice.uniform(-0.07, 0.05), taper=0.985)

    def sandbags(self, side, x, out, length, rows=3, y=0.0):
        q = euler(0, 90 if side == "r" else 0)
        self.at(turn(q, (x, y, out)), q)
        for j in range(rows):
            n = max(1, round(length / 0.5)) - j % 2
            for i in range(n):
                px, py, pz = (i - (n - 1) / 2) * 0.5, 0.19 * j, self.dice.uniform(-0.03, 0.03)
                self.loft(
                    "canvas_dark", 8, [(px, py, pz, 0.24, 0.16), (px, py + 0.1, pz, 0.28, 0.2), (px, py + 0.2, pz, 0.23, 0.14)],
                    boxy=0.55, caps=(False, True), tone=self.dice.uniform(-0.07, 0.05))

    def crops(self, x, z, w, d, kind="crop", high=0.3):
        self.box("wood_dark", (x, 0.16, z), (w, 0.32, d), taper=0.98)
        self.box("earth_dark", (x, 0.315, z), (w - 0.14, 0.05, d - 0.14))
        n, m = max(2, round(w / 0.42)), max(1, round(d / 0.42))
        for i in range(n):
            for j in range(m):
                px, pz, h = x + ((i + 0.5) / n - 0.5) * (w - 0.2), z + ((j + 0.5) / m - 0.5) * (
                    d - 0.2), high * self.dice.uniform(0.8, 1.25)
                self.loft(
                    kind, 5, [(px, 0.32, pz, 0.05, 0.05), (px, 0.34 + h * 0.55, pz, 0.17, 0.17), (px, 0.34 + h, pz, 0.03, 0.03)],
                    phase=self.dice.random(), tone=self.dice.uniform(-0.06, 0.1))
                if kind == "leaf" and (i + j) % 2:
                    self.box("red", (px + 0.1, 0.4 + h * 0.4, pz + 0.1), (0.11, 0.11, 0.11), tone=0.1)

    def fence(self, w, h, colours, beam="rust", concrete=0.0):
        """A stretch of the great wall: odd sheets behind a beam."""
        width = w / len(colours)
        for i, colour in enumerate(colours):
            x, top = (i + 0.5) * width - w / 2, concrete + h * self.dice.uniform(0.93, 1.04)
            self.box(colour, (x, (concrete + top) / 2, 0), (width - 0.01, top - concrete, 0.1), tone=-0.06)
            self.sheet(
                colour, (x - width / 2, concrete, 0.05), (x + width / 2, concrete, 0.05), (x + width / 2, top, 0.05),
                (x - width / 2, top, 0.05), 4, 0.05)
            self.box("steel_light", (x, top, 0.03), (width, 0.06, 0.2))
            self.beam("gun", (x, top, 0), (x, top + 0.34, 0.02), 0.13, end=0.05)
        self.box(beam, (0, concrete + h * 0.52, 0.15), (w, 0.16, 0.12), tone=0.05)
        self.beam("wood_dark", (0, 0, -0.75), (0, h * 0.75, -0.05), 0.14)
        if concrete:
            self.box("concrete", (0, concrete / 2, 0.02), (w, concrete, 0.62), taper=0.97)

    def ground(self, x0, z0, w, d, roads, cell=1.2, yard=None):
        """Faceted land: paths (x, z, x, z, half width), bare soil beside them, growth away from them. A yard (x, z, x, z) is
        trodden all over, and what lies around it is dark."""
        n, m = round(w / cell), round(d / cell)
        loose = lambda i, j: self.dice.uniform(-0.4, 0.4) * cell if 0 < i < n and 0 < j < m else 0

        def on_edge(at, straight, edges):
            """Some corners lie on the yard's edge, so that no triangle reaches across it."""
            return next((edge for edge in edges if abs(edge - straight) <= cell / 2), at)
        dots = {}
        for i in range(n + 1):
            for j in range(m + 1):
                x, z = x0 + w * i / n, z0 + d * j / m
                at = x + loose(i, j), -self.dice.uniform(0.01, 0.05), z + loose(i, j)
                dots[i, j] = (on_edge(at[0], x, yard[::2]), at[1], on_edge(at[2], z, yard[1::2])) if yard else at

        def away(p):
            ways = []
            for ax, az, bx, bz, half in roads:
                t = max(0, min(1, ((p[0] - ax) * (bx - ax) + (p[2] - az) * (bz - az)) / ((bx - ax) ** 2 + (bz - az) ** 2)))
                ways.append(math.dist((p[0], p[2]), (ax + (bx - ax) * t, az + (bz - az) * t)) - half)
            return min(ways)
        for i in range(n):
            for j in range(m):
                a, b, c, e = dots[i, j + 1], dots[i + 1, j + 1], dots[i + 1, j], dots[i, j]
                for three in ((a, b, c), (a, c, e)) if (i + j) % 2 else ((a, b, e), (b, c, e)):
                    middle = mix(mix(three[0], three[1], 0.5), three[2], 0.33)
                    far = away(middle) + self.dice.uniform(-0.25, 0.25)
                    inside = yard and yard[0] < middle[0] < yard[2] and yard[1] < middle[2] < yard[3]
                    growth = "grass" if inside or not yard else "denim_dark"
                    self.face(
                        list(three), "earth" if far < 0 else "earth_dark" if far < (6 if inside else 1.7) else growth,
                        self.dice.uniform(-0.025, 0.025))
                if self.dice.random() < 0.16 and away(a) > 0.4:  # what keeps bare ground from looking unfinished
                    self.put(
                        "tuft" if away(a) > 1.6 else "stone", self.dice.uniform(0, 360), *mix(a, c, self.dice.random()),
                        self.dice.uniform(0.6, 1.3))

    def street(self, x, z0, z1, w, marks=True, across=False):
        """Old asphalt in slabs with worn edges and broken corners, along z, with what is left of its middle line. Across:
        along x, at z = `x`."""
        n = round((z1 - z0) / 1.9)
        slab = lambda corners, *look: self.face([(z, y, x) for x, y, z in reversed(corners)] if across else corners, *look)
        edge = [
            (x + s * w / 2 + self.dice.uniform(-0.22, 0.12) * s, 0.015, z0 + (z1 - z0) * i / n) for i in range(n + 1)
            for s in (-1, 0, 1)]
        for i in range(n):
            for k in (0, 1):
                corners = [edge[i * 3 + k + step] for step in (3, 4, 1, 0)]
                if self.dice.random() < 0.2:
                    broken = self.dice.choice((1, 2) if k else (0, 3)) # at the road's edge
                    ends = [mix(corners[broken], corners[(broken + by) % 4], self.dice.uniform(0.2, 0.45)) for by in (-1, 1)]
                    corners[broken:broken + 1] = ends
                slab(corners, "road", self.dice.uniform(-0.05, 0.02))
            if marks and i % 2 == 0:
                slab(
                    [
                        (x + dx, 0.03, z0 + (z1 - z0) * (i + t) / n)
                        for dx, t in ((-0.07, 0.85), (0.07, 0.85), (0.07, 0.1), (-0.07, 0.1))],
                    "canvas", -0.1)

def leaf(sign):
    """One wing of the gate, drawn around its hinge; it reaches towards `sign` x."""
    wing, x = Place("leaf"), sign * 0.87
    wing.box("steel_dark", (x, 1.25, 0), (1.72, 2.3, 0.12))
    wing.sheet("steel", (x - 0.86, 0.1, 0.07), (x + 0.86, 0.1, 0.07), (x + 0.86, 2.4, 0.07), (x - 0.86, 2.4, 0.07), 7, 0.04)
    for i in range(5):
        wing.box("yellow" if i % 2 else "ink", (x + (i - 2) * 0.344, 1.25, 0.13), (0.344, 0.26, 0.05))
    return wing
