"""The ground of battles and of the city, and what blocks the way, as rows of shapes and kits: see places.py.

A battle's cells count from a corner to the right, which is -x here: 0 to -18, and 0 to 30 along z. Players look along
+z, so only what faces -z is seen. Beyond the edges lies what gives the place its character.
"""
import math
import random

LEFT, RIGHT = 2.1, -20.1  # just outside the field
CITY = -18.5, -17.5, 18.5, 18.5  # what its wall encloses

def land(*paths):
    """Earth along the paths, grass elsewhere."""
    return ("ground", -33, -12, 48, 64, paths)

def cabin(x, z, wall, roof):
    return [
        ("hut", wall, x, z, 3, 2.6, 0, 1.9), ("gable", roof, x, z, 3, 2.6, 1.95, 0.9, "x", 0.25, wall),
        ("window", 180, x - 0.6, 1.15, z - 1.35), ("door", 180, x + 0.7, 0.05, z - 1.3, (0.85, 0.9, 1))]

def container(x, z, colour):
    return [("hut", colour, x, z, 2.1, 5, 0, 2.1, 0.3), ("box", colour, (x, 2.15, z), (2.2, 0.1, 5.1), (0, 0, 0), None, 1, 0.06)]

def trees(*places):
    return [("tree" if i % 3 else "tree_bare", 70 * i, x, 0, z, 0.85 + 0.1 * (i % 3)) for i, (x, z) in enumerate(places)]

def ends():
    """Behind each side's hall stands a wall, through which the road leaves. Far behind it the land is coarse: one sees it
    for a moment, while the camera comes in."""
    stretches = [-9 + side * (4.75 + 3.1 * i) for side in (1, -1) for i in range(4)]
    far = ("ground", -33, 51.6, 48, 27, ((-9, 50, -9, 80, 3.4),), 3)
    return [far] + [
        row for z, turn in ((31.6, 0), (-1.6, 180))
        for row in (
            *[(("wall_iron", "wall_rust")[i % 3 == 1], turn, x, 0, z) for i, x in enumerate(stretches)],
            *[("wall_post", 0, x, 0, z) for x in (-6, -12)], ("spikes", turn + 180, -4, 0, z - 1), ("spikes", turn + 180, -14, 0, z - 1))]

def city_wall():
    """Around the ground of `city_grid` (data/make.py), with a gap for the gate."""
    low, front, high = -18.5, -17.5, 18.5
    spread = lambda a, b, n: [a + (b - a) * (i + 0.5) / n for i in range(n)]
    stretches = [(180, x, front) for x in (*spread(low, -2.8, 5), *spread(2.8, high, 5))]
    stretches += [(0, x, high) for x in spread(low, high, 12)]
    stretches += [(turn, x, z) for turn, x in ((90, high), (-90, low)) for z in spread(front, high, 12)]
    posts = [(x, z) for x in (low, high) for z in (front, -8.5, 0.5, 9.5, high)] + [(x, high) for x in (-9.25, 0, 9.25)] + [
        (x, front) for x in (-10.6, 10.6)]
    return [
        *[(("wall_iron", "wall_rust")[i * 5 % 3 == 1], turn, x, 0, z) for i, (turn, x, z) in enumerate(stretches)],
        *[("wall_post", 0, x, 0, z) for x, z in posts],
        *[("spikes", 30 * i, x, 0, z) for i, (x, z) in enumerate(((-6, -20.5), (6.5, -20.8), (-13, -20.3), (13.5, -20.2), (21, -9), (21.2, 6)))]]

GROUNDS = {
    "BattleArmy/Env/yard": [
        *ends(), land((-9, -14, -9, 54, 3.4), (-15, 9, -3, 9, 1.6), (-15, 21, -3, 21, 1.6)),
        *trees((RIGHT, 6), (RIGHT, 17), (RIGHT - 1, 27)), ("fire", 0, 0.9, 0, 9),
        ("fire", 0, -18.9, 0, 21), ("car", 20, LEFT + 0.4, 0, 18.5), ("crate", 12, RIGHT + 0.6, 0, 11),
        ("crate", 40, RIGHT + 0.3, 0, 12, 0.8), ("barrel", 0, LEFT - 0.4, 0, 8), ("tyres", 0, RIGHT + 0.5, 0, 2),
        ("hedgehog", 20, 1.2, 0, 28)],
    "BattleArmy/Env/street": [
        *ends(), land((-9, -14, -9, 54, 8), (-20, 15, 2, 15, 2)), *cabin(LEFT + 0.4, 6, "rust", "steel"),
        *cabin(RIGHT - 0.4, 10, "steel", "olive"), *cabin(LEFT + 0.4, 16, "wood", "rust"),
        *cabin(RIGHT - 0.4, 20, "olive", "rust"), *cabin(LEFT + 0.4, 26, "steel", "steel_dark"),
        ("car", 4, RIGHT + 0.3, 0, 4, 1, "olive", "olive_dark"), ("fire", 0, 0.9, 0, 12), ("fire", 0, -18.9, 0, 15)],
    "BattleArmy/Env/farm": [
        *ends(), land((-9, -14, -9, 54, 1.6), (-16, 10, -2, 12, 1)),
        *[
            ("crops", x, z, 3, 4, kind, 0.4)
            for x, z, kind in (
                (LEFT, 4, "crop"), (LEFT, 9, "leaf"), (RIGHT, 14, "crop"), (RIGHT, 19, "leaf"), (LEFT, 22, "crop"))],
        *cabin(RIGHT - 0.4, 7, "wood", "rust"), *trees((RIGHT, 2), (RIGHT, 25)),
        ("tank", 0, LEFT, 0, 17.5, 1.2)],
    "BattleArmy/Env/bridge": [
        ("box", "denim_dark", (-9, -5, 30), (90, 0.2, 120)), ("box", "steel_dark", (-9, -0.45, 34), (20, 0.86, 94)),
        *[("box", "concrete", (x, 0, 34), (1.2, 0.14, 94)) for x in (0.1, -18.1)],  # where one walks
        *[("box", "gun", (-9, 0, z), (17, 0.02, 0.12)) for z in range(-10, 80, 6)],
        *[("street_lamp", turn, x, 0, z) for z in range(0, 60, 10) for turn, x in ((180, 0.4), (0, -18.4))],
        *[
            row for x in (0.7, -18.7)
            for row in (
                ("box", "steel_light", (x, 0.75, 34), (0.16, 0.12, 94)), ("box", "rust", (x, 0.35, 34), (0.1, 0.1, 94)),
                *[("beam", "gun", (x, 0, z), (x, 2.6 if z % 8 == 0 else 0.8, z), 0.2) for z in range(-12, 81, 4)],
                *[("beam", "rust", (x, 2.6, z), (x, 0.8, z + 4), 0.12) for z in range(-8, 80, 8)],
                *[("beam", "rust", (x, 2.6, z), (x, 0.8, z - 4), 0.12) for z in range(-8, 81, 8)])]],
    "BattleArmy/Env/depot": [
        *ends(), land((-9, -14, -9, 54, 12)), ("street", -9, -12, 52, 17, False), *container(LEFT, 5, "rust_dark"),
        *container(LEFT, 11, "denim"), *container(RIGHT, 8, "rust"), *container(RIGHT, 14, "olive"),
        *container(LEFT, 20, "steel"), *container(RIGHT, 23, "denim_dark"), ("barrel", 0, LEFT - 0.5, 0, 15),
        ("fire", 0, 0.9, 0, 16), ("crate", 12, RIGHT + 0.3, 0, 18), ("crate", 30, RIGHT + 0.2, 0.7, 18, 0.8)],
    "CitySim/Locations/suburb": [  # a place to search for useful things
        ("ground", -16, -12, 32, 26, ((0, -12, 0, 14, 2.4), (-9, 3, 9, 3, 1)), 1.3), ("street", 0, -12, 14, 4.6),
        *cabin(-6, 4, "wood", "rust"), *cabin(6, 6, "steel", "olive"),
        ("car", 16, 2.9, 0, 3.4), ("car", 200, -0.8, 0, 9, 1, "denim", "denim_dark"), ("crate", 20, -2.6, 0, 1.5),
        ("tyres", 0, 4, 0, -3), ("tree_bare", 0, 8.5, 0, -4), ("tree", 40, -10, 0, 8), ("tree_bare", 80, 10, 0, 11)],
    "CitySim/City/city": [
        # as far as one can see from the city's rim, with the first trees where nobody builds
        (
            "ground", -54, -54, 108, 108, ((0, -54, 0, 4, 1.7), (-9, -3, 9, -3, 1.5), (-6, 8, 6, 8, 1.2), (-4, -7, 4, -7, 2.2)), 2, CITY),
        # the old crossing, round which the city grows: all of it on cells that stay free
        ("street", 0, -54, 4, 3.5), ("street", -3, -9, -1.9, 3.4, True, True), ("street", -3, 1.9, 9, 3.4, True, True),
        *[("street_lamp", turn, x, 0, z) for turn, x, z in ((0, -1.9, -0.9), (180, 1.9, -5), (0, -1.9, -11.5), (90, 8.7, -1.2), (-90, -8.7, -4.8))],
        *trees(
            (-27, 22), (-21, 28), (-13, 26), (-4, 30), (3, 27), (11, 29), (19, 26), (26, 28), (28, 19), (27, 9), (30, -2), (27, -14),
            (-28, 12), (-31, 3), (-27, -8), (-29, -19), (-19, 35), (8, 36), (-36, 24), (36, 12))],
}

def beyond(file):
    """Where a ground goes on for windows broader than a phone: the city's road, and a battle's land, until it is dark. This is
    its left side; the right one is the same, turned round the field's middle."""
    if file.endswith("city"):
        return [("ground", -8, -125, 16, 72, ((0, -125, 0, 4, 1.7),), 2, CITY), ("street", 0, -125, -53, 3.5)]
    dice = random.Random(file)
    out = lambda low, high: -9 + dice.uniform(low, high)
    if file.endswith("bridge"):
        lines = [14 + 5 * i for i in range(6)] + [75]
        ripples = [(out(19, 48), dice.uniform(-20, 50), dice.uniform(0.6, 2)) for _ in range(90)]
        return [
            *[("face", [(a, -4.77, 70), (b, -4.77, 70), (b, -4.77, -40), (a, -4.77, -40)], "denim_dark", 0.05)
              for a, b in zip(lines, lines[1:])],
            *[("face", [(x - r, -4.75, z), (x, -4.75, z + 0.1), (x + r, -4.75, z), (x, -4.75, z - 0.1)], "denim") for x, z, r in ripples]]
    return [
        ("ground", 14, -27, 25, 84, ((-9, -27, -9, 57, 1),), 2), ("ground", 38, -27, 37, 84, ((-9, -27, -9, 57, 1),), 6),
        # the walls' other stretches: with a gap, at which the first ones' shadow may end
        *[(dice.choice(("wall_iron", "wall_iron", "wall_rust")), turn, -4.25 + 3.1 * i, 0, z)
          for z, turn in ((31.6, 0), (-1.6, 180)) for i in range(5, 16)],
        *trees(*[(out(24, 44), z + dice.uniform(0, 5)) for z in (-20, -13, 1, 8, 15, 22, 35, 42, 49)])]

SHADELESS = {  # the light comes from the left: on narrow screens one would see these trees' shadows without them
    "BattleArmy/Env/yard": trees((LEFT, 3), (LEFT, 13), (LEFT + 1, 24)), "BattleArmy/Env/farm": trees((LEFT, 14), (LEFT, 27)),
}
ROADS = {  # on top of a ground, without a sun of their own
    "CitySim/City/wall": city_wall(),
    "BattleArmy/Env/road": [
        ("street", -9, -12, 76, 4.4), ("street", -15.2, -12, 76, 1.5, False), ("street", -2.8, -12, 76, 1.5, False)],
}

def ruin(size, count, metal):
    """A burnt patch with a heap of rubble; the same each time."""
    dice = random.Random(str(size))
    rows = [("loft", "ink", 11, [(0, 0, 0, size * 0.62, size * 0.6), (0, 0.03, 0, size * 0.58, size * 0.56)]),
            ("loft", "concrete", 8, [(0, 0, 0, size * 0.4, size * 0.38), (0.1, 0.35, 0, size * 0.26, size * 0.24), (0, 0.6, 0, 0.2, 0.2)])]
    for i in range(count):
        a, r = dice.uniform(0, 6.28), size * 0.52 * dice.uniform(0.1, 1) ** 0.7
        high = 0.62 * (1 - r / size / 0.6) + 0.08
        tilt = tuple(dice.uniform(-35, 35) for _ in range(3))
        colour = ("concrete", metal, "rust_dark", "wood_dark", "concrete")[i % 5]
        wide = dice.uniform(0.25, 0.62)
        rows.append(("box", colour, (r * math.cos(a), high, r * math.sin(a)), (wide, dice.uniform(0.12, 0.3), wide * 0.7), tilt))
    for x, z in ((-0.2, 0.1), (0.24, -0.16), (0.05, 0.25)):
        rows.append(("beam", "gun", (size * x, 0.2, size * z), (size * x * 1.5, 1.3, size * z * 1.4), 0.09))
    return rows

def pressed(below, above):
    """Two cars from a scrap press, one on the other. Neither has a side's colour."""
    rows = []
    for y, colour, turned in ((0.23, below, 3), (0.68, above, -6)):
        rows += [
            ("box", colour, (0, y, 0), (0.92, 0.34, 0.92), (0, turned, 0), None, 0.95),
            ("box", "ink", (0, y + 0.02, -0.46), (0.5, 0.15, 0.05), (0, turned, 0)),
            ("box", "steel_light", (0, y - 0.13, -0.47), (0.94, 0.07, 0.07), (0, turned, 0)),
            *[("box", "canvas", (x, y + 0.03, -0.47), (0.15, 0.12, 0.05), (0, turned, 0)) for x in (-0.36, 0.36)],
            *[
                ("beam", "rubber", (x - 0.05, y - 0.1, z), (x + 0.05, y - 0.1, z), 0.26, None, None, 8)
                for x in (-0.45, 0.45) for z in (-0.26, 0.26)]]
    return [
        *rows, ("box", above, (0, 0.88, 0.04), (0.74, 0.1, 0.56), (0, -6, 0), None, 0.9),
        ("plate", "ink", (0, 0.92, -0.27), (0.6, 0.16), (-50, 0, 0)),
        ("beam", "rubber", (0.12, 0.95, 0.1), (0.14, 1.03, 0.1), 0.4, None, None, 9),
        ("beam", "steel", (0.12, 1.0, 0.1), (0.14, 1.05, 0.1), 0.18, None, None, 7)]

BLOCKS = {  # one cell each, from the middle of its floor; blocks and ramps are 1 high, a ramp rises towards -z
    "BattleArmy/Env/rubble": [
        ("loft", "concrete", 7, [(0, 0, 0, 0.5, 0.48), (0.03, 0.3, 0, 0.38, 0.36), (0.05, 0.55, 0.02, 0.16, 0.15)]),
        ("box", "concrete", (-0.2, 0.5, 0.1), (0.5, 0.14, 0.36), (28, 20, 34), None, 1, -0.08),
        ("box", "rust", (0.22, 0.35, 0.25), (0.3, 0.26, 0.2), (12, 40, 20)),
        ("box", "concrete", (0.12, 0.66, -0.08), (0.34, 0.3, 0.3), (30, 50, 12)),
        ("beam", "gun", (-0.1, 0.4, -0.1), (-0.3, 1.0, -0.2), 0.04), ("beam", "gun", (0.1, 0.5, 0.1), (0.3, 0.95, 0.3), 0.04)],
    # what is left of a hall and of a tower
    "BattleArmy/Env/ruin_hall": ruin(3.6, 26, "steel"), "BattleArmy/Env/ruin_tower": ruin(1.8, 12, "wood_dark"),
    "BattleArmy/Env/car_wreck": pressed("rust_dark", "canvas_dark"),
    "BattleArmy/Env/car_wreck_blue": pressed("olive_dark", "olive"),
    "BattleArmy/Env/container": [
        ("box", "olive_dark", (0, 0.46, 0), (0.94, 0.92, 0.94)), ("box", "olive", (0, 0.95, 0), (1, 0.08, 1)),
        *[("box", "olive", (x, 0.46, 0), (0.07, 0.9, 0.99)) for x in (-0.46, 0.46)],
        *[("box", "olive_dark", (x, 1.0, 0), (0.08, 0.05, 0.86)) for x in (-0.3, -0.1, 0.1, 0.3)],
        ("box", "ink", (0, 0.46, -0.475), (0.03, 0.84, 0.03)),
        *[("beam", "steel_light", (x, 0.08, -0.5), (x, 0.86, -0.5), 0.04) for x in (-0.26, -0.12, 0.12, 0.26)],
        ("box", "canvas", (-0.28, 0.66, -0.48), (0.2, 0.12, 0.03))],
    "BattleArmy/Env/terrain1": [("box", "earth_dark", (0, 0.46, 0), (1, 0.92, 1)), ("box", "earth", (0, 0.96, 0), (1, 0.08, 1))],
    "BattleArmy/Env/ramp1": [
        ("face", [(-0.5, 0, 0.5), (0.5, 0, 0.5), (0.5, 1, -0.5), (-0.5, 1, -0.5)], "earth"),
        ("face", [(-0.5, 0, 0.5), (-0.5, 1, -0.5), (-0.5, 0, -0.5)], "earth_dark"),
        ("face", [(0.5, 0, 0.5), (0.5, 0, -0.5), (0.5, 1, -0.5)], "earth_dark"),
        ("face", [(0.5, 0, -0.5), (-0.5, 0, -0.5), (-0.5, 1, -0.5), (0.5, 1, -0.5)], "earth_dark")],
    "BattleArmy/Items/scrap": [
        ("gear", 20, 0, 0.34, 0, 0.55), ("box", "steel", (0.12, 0.12, 0.16), (0.4, 0.2, 0.26), (0, 30, 8)),
        ("box", "rust", (-0.18, 0.1, 0.12), (0.26, 0.18, 0.3), (0, -24, 0)),
        ("beam", "steel_light", (-0.3, 0.1, -0.1), (0.3, 0.3, 0.1), 0.08)],
    "BattleArmy/Env/CardScene": [
        ("loft", "steel", 20, [(0, -0.05, 0, 0.6, 0.6), (0, -0.02, 0, 0.58, 0.58)]),
        ("loft", "steel_dark", 20, [(0, -0.03, 0, 0.55, 0.55), (0, 0, 0, 0.54, 0.54)])],
    "CitySim/City/City_WorkerScene": [("loft", "ink", 16, [(0, -0.02, 0, 0.36, 0.3), (0, 0, 0, 0.34, 0.28)])],
    # stands in for every missing model
    "Cube": [
        ("box", "orange", (0, 0.5, 0), (1, 1, 1)), ("box", "ink", (0, 0.5, 0), (1.02, 0.14, 1.02)),
        ("box", "ink", (0, 0.5, 0), (0.14, 1.02, 1.02))],
}

def ball(first=-5, last=5, y=0.0):
    """Rings of a ball of diameter 1, or of a part of it, from -5 (below) to 5 (above)."""
    angles = [math.pi * i / 10 for i in range(first, last + 1)]
    return [(0, y + 0.5 * math.sin(a), 0, 0.5 * math.cos(a), 0.5 * math.cos(a)) for a in angles]

SHAPES = {  # show colliders
    "Tests/CollisionMarker/CollisionMarkerCube": [("box", "orange", (0, 0, 0), (1, 1, 1))],
    "Tests/CollisionMarker/CollisionMarkerSphere": [("loft", "orange", 14, ball())],
    "Tests/CollisionMarker/CollisionMarkerCapsule": [("loft", "orange", 14, ball(last=0, y=-0.5) + ball(first=0, y=0.5))],
}
BONE = [("box", "lamp", (0, 0, 0), (0.035, 0.035, 0.035), (45, 0, 35))]

def boxes(*of):
    return [("box", colour, centre, size) for colour, centre, size in of]

FLOOR = boxes(*[
    ("steel" if (x + z) % 2 else "steel_dark", (x + 0.5, -0.05, z + 0.5), (0.97, 0.1, 0.97))
    for x in range(-6, 6) for z in range(-6, 6)])
STANDS = {  # where models are looked at: metres on the floor, and things to fall over, which bodies bump into
    "Tests/ground": [],
    "Tests/steps": [("concrete", (0, 0.15 * i - 0.075, 2 + 0.4 * i), (3, 0.15 * i + 0.15, 0.4)) for i in range(1, 7)] + [
        ("wood", (2.4, 0.4, 0), (0.8, 0.8, 0.8)), ("rust", (-2.2, 0.3, -0.4), (1.2, 0.6, 0.5))],
}
