"""Scenes in perspective, painted for a camera that has none: each point goes to where an eye would see it, and its colour holds
all light and air. Only a shader for plain colours draws them.
"""
import math

import palette
from geometry import add, cross, dot, length, mix, mul, sub, unit

HALF = 10  # half the height that the camera sees
TOP = 16  # the highest that it sees on very long phones
NEAR = 0.35

class Eye:
    def __init__(self, at, target, fov):
        self.at, self.ahead = at, unit(sub(target, at))
        self.left = unit(cross((0, 1, 0), self.ahead))
        self.up, self.zoom = cross(self.ahead, self.left), HALF / math.tan(math.radians(fov) / 2)

    def far(self, point):
        return dot(sub(point, self.at), self.ahead)

    def see(self, point):
        """Planes stay planes: the depth goes with one over the distance."""
        way = sub(point, self.at)
        far = max(NEAR, dot(way, self.ahead))
        return self.zoom * dot(way, self.left) / far, self.zoom * dot(way, self.up) / far, 90 - 60 * NEAR / far

class Light:
    """Directions are ways to the light. Ambient: from above, the side and below. Lamps: place, reach, colour."""

    def __init__(self, sun, fill, ambient, fog, lamps):
        self.sun, self.fill, self.ambient, self.fog, self.lamps = (unit(sun[0]), sun[1]), (unit(fill[0]), fill[1]), ambient, fog, lamps

    def on(self, point, normal, colour, far):
        above, side, below = self.ambient
        light = mix(side, above if normal[1] > 0 else below, abs(normal[1]))
        for way, strength in (self.sun, self.fill):
            light = add(light, mul(strength, max(0, dot(normal, way))))
        for place, reach, strength in self.lamps:
            way = sub(place, point)
            near = 1 - length(way) / reach
            if near > 0:
                light = add(light, mul(strength, near * near * max(0, 0.25 + 0.75 * dot(normal, unit(way)))))
        return self.air(tuple(c * l for c, l in zip(colour, light)), far)

    def air(self, colour, far):
        haze, start, end = self.fog
        return mix(colour, haze, min(1, max(0, (far - start) / (end - start))))

def develop(colour):
    """Contrast, without burnt lamps."""
    return tuple(min(1, max(0, (c / (1 + max(0, c - 0.8) * 0.55) - 0.42) * 1.1 + 0.42)) for c in colour)

def cut(points):
    """What of a polygon lies before the eye: rows of (distance, whatever else is mixed)."""
    out = []
    for a, b in zip(points, points[1:] + points[:1]):
        if a[0] >= NEAR:
            out.append(a)
        if (a[0] < NEAR) != (b[0] < NEAR):
            t = (NEAR - a[0]) / (b[0] - a[0])
            out.append((NEAR, mix(a[1], b[1], t), a[2] + (b[2] - a[2]) * t))
    return out

def dusk(x):
    """How much of the light is left there, on windows broader than any phone: the eye stays in the middle."""
    return 1 - 0.8 * min(1, max(0, abs(x) - 8) / 18)

def is_seen(corners, wide=26):
    return not any(all(test(p) for p in corners) for test in (
        lambda p: p[0] > wide, lambda p: p[0] < -wide, lambda p: p[1] > TOP, lambda p: p[1] < -HALF))

def paint(eye, light, faces, coarse=1.6):
    """Triangles for Model.glow. Large ones are divided, so that a lamp shows on them."""
    triangles = []

    def put(face, tint, corners, depth=0):
        seen = [eye.see(p) for _, p, _ in corners]
        if not is_seen(seen):
            return
        sides = [math.dist(seen[i][:2], seen[(i + 1) % 3][:2]) for i in range(3)]
        if max(sides) > coarse and depth < 7:
            i = sides.index(max(sides))
            a, b, c = corners[i], corners[(i + 1) % 3], corners[(i + 2) % 3]
            half = tuple((p + q) / 2 for p, q in zip(a[1], b[1]))
            middle = (eye.far(half), half, (a[2] + b[2]) / 2)
            put(face, tint, [a, middle, c], depth + 1)
            put(face, tint, [middle, b, c], depth + 1)
            return
        shaded = [tuple(c / 255 for c in palette.ramp(tint, min(1, max(0.02, shade)))) for _, _, shade in corners]
        triangles.append((seen, [
            mul(develop(light.on(p, face.normal, colour, far)), dusk(spot[0]))
            for (far, p, _), colour, spot in zip(corners, shaded, seen)]))
    for face in faces:
        if dot(face.normal, sub(face.points[0], eye.at)) >= 0:
            continue
        corners = cut([(eye.far(p), p, shade) for p, shade in zip(face.points, face.shades)])
        tint = palette.rgb(palette.COLOURS[face.colour])
        for i in range(1, len(corners) - 1):
            put(face, tint, [corners[0], corners[i], corners[i + 1]])
    return triangles

def shine(eye, light, lights):
    """The lamps' own light, which is added on top."""
    out = []
    for corners, tints in lights:
        far = [eye.far(p) for p in corners]
        seen = [eye.see(p) for p in corners]
        if min(far) > NEAR and is_seen(seen):
            thin = [1 - min(1, max(0, (f - light.fog[1]) / (light.fog[2] - light.fog[1]))) for f in far]
            out.append((seen, [mul(tint[:3], t * dusk(spot[0])) for tint, t, spot in zip(tints, thin, seen)]))
    return out
