"""Vectors, rotations, and the mesh that every model is built from.

Axes are those of glTF: x to the figure's left, y up, z forward. Metres and degrees.
"""
import math

def add(a, b): return (a[0] + b[0], a[1] + b[1], a[2] + b[2])
def sub(a, b): return (a[0] - b[0], a[1] - b[1], a[2] - b[2])
def mul(a, s): return (a[0] * s, a[1] * s, a[2] * s)
def dot(a, b): return a[0] * b[0] + a[1] * b[1] + a[2] * b[2]
def cross(a, b): return (a[1] * b[2] - a[2] * b[1], a[2] * b[0] - a[0] * b[2], a[0] * b[1] - a[1] * b[0])
def length(a): return math.sqrt(dot(a, a))
def unit(a): return mul(a, 1 / (length(a) or 1))
def mix(a, b, t): return tuple(x + (y - x) * t for x, y in zip(a, b))

def qmul(a, b):
    ax, ay, az, aw = a
    bx, by, bz, bw = b
    return (aw * bx + ax * bw + ay * bz - az * by, aw * by - ax * bz + ay * bw + az * bx,
            aw * bz + ax * by - ay * bx + az * bw, aw * bw - ax * bx - ay * by - az * bz)

def qinv(q): return (-q[0], -q[1], -q[2], q[3])

def turn(q, v):
    t = mul(cross(q[:3], v), 2)
    return add(add(v, mul(t, q[3])), cross(q[:3], t))

def euler(pitch=0, yaw=0, roll=0):
    """Pitch leans forward, yaw turns left, roll leans right; applied in the order roll, pitch, yaw."""
    p, y, r = (math.radians(a) / 2 for a in (pitch, yaw, roll))
    return qmul(qmul((0, math.sin(y), 0, math.cos(y)), (math.sin(p), 0, 0, math.cos(p))), (0, 0, math.sin(r), math.cos(r)))

def from_axes(x, y, z):
    """The rotation whose matrix has these columns."""
    trace = x[0] + y[1] + z[2]
    if trace > 0:
        s = math.sqrt(trace + 1) * 2
        return ((y[2] - z[1]) / s, (z[0] - x[2]) / s, (x[1] - y[0]) / s, s / 4)
    if x[0] > y[1] and x[0] > z[2]:
        s = math.sqrt(1 + x[0] - y[1] - z[2]) * 2
        return (s / 4, (y[0] + x[1]) / s, (z[0] + x[2]) / s, (y[2] - z[1]) / s)
    if y[1] > z[2]:
        s = math.sqrt(1 + y[1] - x[0] - z[2]) * 2
        return ((y[0] + x[1]) / s, s / 4, (z[1] + y[2]) / s, (z[0] - x[2]) / s)
    s = math.sqrt(1 + z[2] - x[0] - y[1]) * 2
    return ((z[0] + x[2]) / s, (z[1] + y[2]) / s, s / 4, (x[1] - y[0]) / s)

def hinged(direction, hinge):
    """The rotation that lays the y axis along a direction and x as near to the hinge as it can."""
    y = unit(direction)
    x = unit(sub(hinge, mul(y, dot(hinge, y))))
    return from_axes(x, y, cross(x, y))

class Face:
    __slots__ = ("points", "colour", "tone", "bones", "group", "solid", "normal", "shades")

    def __init__(self, points, colour, tone, bones, group, solid):
        self.points, self.colour, self.tone, self.bones, self.group, self.solid = points, colour, tone, bones, group, solid
        n = (0, 0, 0)
        for a, b in zip(points, points[1:] + points[:1]):
            n = add(n, cross(a, b))
        self.normal = unit(n)
        self.shades = [0.62 + tone] * len(points)

class Mesh:
    """Flat polygons. `at` places all that follows; faces of one `smooth` call share their normals."""

    def __init__(self):
        self.faces, self.solids = [], 0
        self.at()

    def at(self, position=(0, 0, 0), rotation=(0, 0, 0, 1), mirror=False, scale=1):
        self.position, self.rotation, self.mirror, self.scale = position, rotation, mirror, scale
        return self

    def _place(self, p):
        p = (p[0] * self.scale[0], p[1] * self.scale[1], p[2] * self.scale[2]) if isinstance(self.scale, tuple) else mul(
            p, self.scale)
        p = add(turn(self.rotation, p), self.position)
        return (-p[0], p[1], p[2]) if self.mirror else p

    def face(self, points, colour, tone=0, bones=None, group=0):
        points = [self._place(p) for p in points]
        bones = list(bones or [None] * len(points))
        if self.mirror:
            points, bones = points[::-1], bones[::-1]
        self.faces.append(Face(points, colour, tone, bones, group, self.solids))

    def loft(self, colour, sides, rings, boxy=1.0, caps=(True, True), tone=0, smooth=False, phase=0.5, ragged=0):
        """A skin over rings (x, y, z, half width, half depth, bones), lowest first. `boxy` below 1 squares
        the outline, `ragged` lets every second corner of the lowest ring hang down."""
        self.solids += 1
        group = self.solids if smooth else 0
        power = lambda c: math.copysign(abs(c) ** boxy, c)
        loops = []
        for n, (x, y, z, rx, rz, *bone) in enumerate(rings):
            loop = []
            for i in range(sides):
                a = 2 * math.pi * (i + phase) / sides
                hang = ragged * (i % 2) if n == 0 else 0
                loop.append((x + rx * power(math.sin(a)), y - hang, z + rz * power(math.cos(a))))
            loops.append((loop, bone[0] if bone else None))
        for (low, b0), (high, b1) in zip(loops, loops[1:]):
            for i in range(sides):
                j = (i + 1) % sides
                self.face([low[i], low[j], high[j], high[i]], colour, tone, [b0, b0, b1, b1], group)
        if caps[0]:
            self.face(loops[0][0][::-1], colour, tone - 0.1, [loops[0][1]] * sides, group)
        if caps[1]:
            self.face(loops[-1][0], colour, tone + 0.04, [loops[-1][1]] * sides, group)

    def box(self, colour, centre, size, angles=(0, 0, 0), bone=None, taper=1.0, tone=0):
        """A box; `taper` scales its top."""
        self.solids += 1
        q, (w, h, d) = euler(*angles), mul(size, 0.5)
        corner = lambda x, y, z: add(centre, turn(q, (x * w * (taper if y > 0 else 1), y * h, z * d * (taper if y > 0 else 1))))
        low = [corner(x, -1, z) for x, z in ((-1, 1), (1, 1), (1, -1), (-1, -1))]
        high = [corner(x, 1, z) for x, z in ((-1, 1), (1, 1), (1, -1), (-1, -1))]
        for i in range(4):
            j = (i + 1) % 4
            self.face([low[i], low[j], high[j], high[i]], colour, tone, [bone] * 4)
        self.face(high, colour, tone + 0.05, [bone] * 4)
        self.face(low[::-1], colour, tone - 0.1, [bone] * 4)

    def beam(self, colour, a, b, thick, deep=None, bone=None, sides=4, tone=0, end=1.0):
        """A bar from a to b, `end` times as thick at b; four sides make a beam, more a pipe."""
        self.solids += 1
        way = sub(b, a)
        q = hinged(way, cross(way, (0, 0, 1) if abs(unit(way)[2]) < 0.9 else (0, 1, 0)))
        k = 0.7071 if sides == 4 else 0.5
        rx, rz = thick * k, (deep or thick) * k
        ring = lambda t, s: [add(mix(a, b, t), turn(q, (rx * s * math.sin(w), 0, rz * s * math.cos(w))))
                             for w in (2 * math.pi * (i + 0.5) / sides for i in range(sides))]
        low, high = ring(0, 1), ring(1, end)
        for i in range(sides):
            j = (i + 1) % sides
            self.face([low[i], low[j], high[j], high[i]], colour, tone, [bone] * 4)
        self.face(high, colour, tone, [bone] * sides)
        self.face(low[::-1], colour, tone, [bone] * sides)

    def plate(self, colour, centre, size, angles=(0, 0, 0), bone=None, tone=0):
        """A single rectangle that faces forward: eyes, badges, posters."""
        q, w, h = euler(*angles), size[0] / 2, size[1] / 2
        self.face(
            [add(centre, turn(q, (x * w, y * h, 0))) for x, y in ((-1, -1), (1, -1), (1, 1), (-1, 1))], colour, tone, [bone] * 4)

    def oval(self, colour, centre, size, angles=(0, 0, 0), bone=None, tone=0):
        """A plate with eight corners."""
        q, corners = euler(*angles), [math.radians(45 * i + 22.5) for i in range(8)]
        self.face(
            [add(centre, turn(q, (math.cos(a) * size[0] / 2, math.sin(a) * size[1] / 2, 0))) for a in corners], colour, tone,
            [bone] * 8)

    def trim(self, margin=0.003):
        """Drop faces that lie wholly inside another solid on the same bone: nobody ever sees them."""
        solids = {}
        for f in self.faces:
            solids.setdefault(f.solid, []).append(f)
        closed = []
        for number, faces in solids.items():
            bones = {b for f in faces for b in f.bones}
            if len(faces) > 5 and len(bones) == 1:
                points = [p for f in faces for p in f.points]
                low, high = ([pick(p[i] for p in points) for i in range(3)] for pick in (min, max))
                closed.append((number, bones, low, high, [(f.normal, dot(f.normal, f.points[0]) - margin) for f in faces]))

        def hidden(f):
            own = set(f.bones)
            return any(number != f.solid and own == bones and all(low[i] < p[i] < high[i] for p in f.points for i in range(3))
                       and all(dot(n, p) < d for n, d in planes for p in f.points) for number, bones, low, high, planes in closed)
        self.faces = [f for f in self.faces if not hidden(f)]
        return self

    def occlude(self, cell, ground=True, strength=0.5):
        """Darken corners that see little sky. The shade picks the row of the palette's colour ramps, so it costs
        nothing when drawn and also works on figures, which have no vertex colours."""
        filled = set()
        key = lambda p: (math.floor(p[0] / cell), math.floor(p[1] / cell), math.floor(p[2] / cell))
        for f in self.faces:
            for i in range(1, len(f.points) - 1):
                a, b, c = f.points[0], f.points[i], f.points[i + 1]
                n = max(1, min(60, math.ceil(max(length(sub(b, a)), length(sub(c, a)), length(sub(c, b))) / cell * 1.3)))
                ab, ac = mul(sub(b, a), 1 / n), mul(sub(c, a), 1 / n)
                filled.update(key(add(a, add(mul(ab, u), mul(ac, v)))) for u in range(n + 1) for v in range(n + 1 - u))
        sphere = [(math.sqrt(1 - y * y) * math.cos(i * 2.4), y, math.sqrt(1 - y * y) * math.sin(i * 2.4))
                  for i, y in ((i, 1 - (i + 0.5) / 14) for i in range(28))]
        steps = [(s, 1 - s / 13) for s in (1, 2, 3.2, 4.6, 6.2, 8.2, 10.5)]
        for f in self.faces:
            rays = [(d, dot(d, f.normal)) for d in sphere if dot(d, f.normal) > 0.15]
            total = sum(w for _, w in rays)
            middle = mul(
                (sum(p[0] for p in f.points), sum(p[1] for p in f.points), sum(p[2] for p in f.points)), 1 / len(f.points))
            for i, p in enumerate(f.points):
                start, hidden = add(mix(p, middle, 0.12), mul(f.normal, cell * 1.2)), 0
                for d, w in rays:
                    for s, near in steps:
                        q = add(start, mul(d, s * cell))
                        if q[1] < 0 and ground or key(q) in filled:
                            hidden += w * near
                            break
                f.shades[i] = 0.68 + f.tone - strength * hidden / total
        return self
