"""Writes the shooter's levels: one street in six moods, seen along +z from where the player stands, or from a roof.

Everything that shots meet is a mesh collider on the default layer. What takes shadows of figures lies below "Factory",
ambient sounds below "regionAudio". Sun, sky and lamps are the level's; ambient light and fog belong to the map's "giInfo",
whose fog has the colour of the horizon, or gaps between houses would shine.
"""
import math
import random

import effects
import files
from files import has
from geometry import add, dot, euler, mix, mul, turn, unit
from places import Place
from scenery import turned

# Sun and glow: the way to them, and their colour. A low sun stands over the street's end, or houses would keep it from where
# people walk, who then have no shadows. Sky: horizon, middle, zenith. Lamps: how strong the street's own lights are.
MOODS = {
    "street": dict(
        sun=((-0.12, 0.36, 0.83), (1.25, 0.78, 0.42)), sky=((1, 0.66, 0.38), (0.36, 0.42, 0.45), (0.06, 0.14, 0.21)),
        glow=((-0.2, 0.1, 1), (0.5, 0.3, 0.1)), lamps=1.2),
    "rooftops": dict(
        sun=((0.14, 0.34, 0.92), (1.1, 0.56, 0.42)), sky=((1, 0.58, 0.42), (0.5, 0.34, 0.5), (0.12, 0.12, 0.3)),
        glow=((0.4, 0.1, 1), (0.5, 0.24, 0.1)), lamps=1),
    "rain": dict(
        sun=((0.3, 0.8, -0.3), (0.2, 0.26, 0.32)), sky=((0.2, 0.28, 0.34), (0.15, 0.22, 0.28), (0.08, 0.12, 0.17)), lamps=1.7),
    "fog": dict(
        sun=((-0.3, 0.5, 0.8), (0.34, 0.36, 0.36)), sky=((0.56, 0.65, 0.68), (0.5, 0.6, 0.64), (0.34, 0.45, 0.5)), lamps=1.5),
    "fire": dict(
        sun=((-0.12, 0.3, 0.9), (1.3, 0.5, 0.16)), sky=((1, 0.42, 0.12), (0.34, 0.13, 0.1), (0.07, 0.05, 0.07)),
        glow=((-0.12, 0.1, 1), (0.5, 0.2, 0.03)), lamps=1.6),
    "noon": dict(
        sun=((0.35, 0.85, -0.4), (0.98, 0.9, 0.74)), sky=((0.78, 0.88, 0.9), (0.42, 0.66, 0.8), (0.2, 0.45, 0.66)), lamps=0),
}
WARM = (1, 0.6, 0.26)

def house(place, width, floors, wall, trim, shop, lit):
    """One front of a street, drawn towards +z: a shop below, rows of windows above. `lit` are windows with light."""
    height, depth = 3.4 + 2.9 * floors, 7
    place.box(wall, (0, height / 2, -depth / 2), (width, height, depth))
    place.box(trim, (0, 3.3, 0.08), (width, 0.3, 0.3))
    place.box(trim, (0, height, 0), (width + 0.1, 0.4, 0.6), tone=0.08)
    place.box("steel_dark", (0, 1.5, 0.04), (width - 0.5, 2.7, 0.12))
    for i in range(3):  # panes and a door
        x = (i - 1) * (width - 0.8) / 3
        place.box("denim_dark" if i != 1 else "rust_dark", (x, 1.45, 0.1), ((width - 1.6) / 3, 2.3, 0.08))
    if shop:
        for i in range(round(width / 1.5)):
            place.put("awning", 0, (i + 0.5) * 1.5 - width / 2, 3.1, 0.15, (1, 1, 1.4), "canvas", shop)
    columns = round(width / 1.9)
    for floor in range(floors):
        for i in range(columns):
            x, y = (i + 0.5) * width / columns - width / 2, 5.0 + 2.9 * floor
            place.box(trim, (x, y, 0.04), (1.15, 1.75, 0.14))
            number = floor * columns + i
            place.box("lamp" if number in lit else "ink", (x, y, 0.1), (0.9, 1.5, 0.08), tone=0.2 * (number in lit))
            if number in lit:
                pane(place, (x, y, 0.16), 0.45, 0.75, 0.5)
                place.glow((x, y, 0.3), 1.7, strength=0.4, normal=(0, 0, 1))
            elif number % 4 == 1:  # boarded up
                for k in (-0.4, 0.05, 0.5):
                    place.box("wood", (x, y + k, 0.17), (1.2, 0.22, 0.06), (0, 0, 7 if k else -9))
    return place

def pane(place, at, w, h, strength, way=1):
    """A window's own light, which needs no lamp. It looks along z, or against it."""
    a, b, c, d = (add(at, (x * way, y, 0)) for x, y in ((-w, -h), (w, -h), (w, h), (-w, h)))
    place.lights += [(corners, [mul(WARM, strength)] * 3) for corners in ((a, b, c), (a, c, d))]

ROW = [  # width, floors, wall, trim, awning, lit windows
    (9, 2, "rust", "canvas_dark", "red", (3,)), (7.5, 3, "grey_cloth", "steel_light", None, (2, 9)),
    (9, 2, "canvas_dark", "wood", "orange", (6,)), (7.5, 3, "rust_dark", "canvas_dark", "blue", (1, 4)),
    (10, 2, "concrete", "canvas_dark", "yellow", (0, 8)), (9, 3, "rust", "wood", None, (5,))]

def side(name, sign, first, is_lit):
    """A row of houses along one side of the street."""
    z = -6
    for i in range(len(ROW)):
        *row, lit = ROW[(i + first) % len(ROW)]
        yield turned(house(Place(name + str(i)), *row, lit if is_lit else ()).trim(), -90 * sign, sign * 7.5, z + row[0] / 2)
        z += row[0]

def ground(z0, z1):
    """A piece of the street with its pavements, and what shows where slabs are missing."""
    z, deep = (z0 + z1) / 2, z1 - z0
    return [
        ("street", 0, z0, z1, 8), *[("box", "concrete", (s * 5.8, 0.06, z), (3.5, 0.16, deep)) for s in (-1, 1)],
        ("box", "road", (0, -0.12, z), (16, 0.2, deep), (0, 0, 0), None, 1, -0.09)]

POSTS = [(-4.75, 7.5), (4.75, 17), (-4.75, 27), (4.75, 37)]  # of lamps
CLUTTER = [
    ("car", 14, -3.1, 0, 12), ("car", -160, 3, 0, 21, 1, "denim", "denim_dark"), ("car", 75, -1.5, 0, 33),
    ("barrel", 0, 4.6, 0.1, 9), ("barrel", 0, 5.2, 0.1, 9.6, 1, "denim"), ("crate", 20, -5.4, 0.1, 7),
    ("crate", -8, -5.2, 0.1, 18),
    ("crate", 30, -5.3, 0.8, 18, 0.8), ("hedgehog", 20, 1.6, 0, 27), ("hedgehog", 70, -0.6, 0, 26), ("tyres", 0, 5, 0.1, 28),
    ("sandbags", "f", 3.2, 15.5, 2.6, 3), ("fire", 0, -5.2, 0.1, 24),
    *[("street_lamp", 0 if x < 0 else 180, x, 0.14, z, (1.1, 1.25, 1.1)) for x, z in POSTS]]
END = [  # a bus across the street, and the town behind it
    ("box", "orange", (0, 1.75, 47), (11, 2.5, 2.6)), ("box", "canvas", (0, 3.05, 47), (10.8, 0.16, 2.5)),
    *[("box", "ink", (x, 2.2, 45.68), (1.3, 0.9, 0.05)) for x in (-4.5, -2.9, -1.3, 0.3, 1.9, 3.5)],
    *[("beam", "rubber", (x, 0.5, 45.6), (x, 0.5, 48.4), 1, None, None, 10) for x in (-3.6, 3.6)]]
TOWERS = [(-7, 72, 8, 19), (2, 80, 9, 26), (10, 70, 7, 15), (-16, 66, 9, 14), (18, 74, 9, 21)]
BEHIND = [(-2.7, 5, 25), (7.1, 8, 23), (-14, 10, 23), (18, 10, 23), (-22, 8, 17), (25, 9, 12)]  # close the gaps between them
WIRES = [(10, 7.2, 1.1), (19, 8, 1.4), (30, 8, 1.2), (40, 7.6, 1.1)]
FIRES = [(-3, 0.9, 12, 1), (3.1, 1, 21, 1.3), (-1.5, 0.9, 33, 1.4), (6.9, 4.6, 17, 1.3), (-6.9, 4.6, 25, 1.5), (6.9, 7.4, 31, 1.6)]
SOUNDS = {"Wind": ("ambientWind", (0, 6, 20)), "Dead": ("ambientDead", (0, 2, 50)), "Fire": ("ambientFire", (-5.2, 1, 24))}
AIRS = {"rain": {"Rain": ("ambientRain", (0, 8, 12))}, "fire": {"Cars": ("ambientFire", (0, 1, 12))}}

def town(is_lit):
    """Towers with dark windows and broken crowns, and the ground that one sees below them from a roof."""
    place, dice = Place("Town"), random.Random(4)
    place.box("road", (1, -0.25, 70), (58, 0.3, 52), tone=-0.09)
    for x, z, wide, high in TOWERS:
        place.box("steel_dark", (x, high / 2, z), (wide, high, 6))
        for i in range(int(wide / 1.5)):
            for j in range(int(high / 2) - 1):
                if dice.random() < 0.14:
                    continue
                at = (x - wide / 2 + 0.9 + i * 1.5, 3 + j * 2, z - 3.03)
                place.plate("ink", at, (0.8, 1.2), (0, 180, 0))
                if is_lit and dice.random() < 0.06:
                    pane(place, add(at, (0, 0, -0.05)), 0.4, 0.6, 0.9, -1)
        for i in range(4):
            rest = dice.uniform(0.4, 3.2)
            place.box("steel_dark", (x - wide / 2 + (i + 0.5) * wide / 4, high + rest / 2, z - 1), (wide / 4, rest, 3))
    for x, wide, high in BEHIND:
        place.box("steel", (x, high / 2, 94), (wide, high, 4))
    return place

def dressing(is_lit):
    """What nobody can touch: wires with bulbs across the street, litter, the ledge of the roof from where one shoots."""
    place, dice = Place("Dressing"), random.Random(4)
    for z, high, sag in WIRES:
        spot = lambda t: (t * 7.3, high - sag * (1 - t * t) + 0.25 * t, z + 1.2 * t)
        for i in range(-12, 12):
            a, b = spot(i / 12), spot((i + 1) / 12)
            place.beam("ink", a, b, 0.035, sides=3)
            if i % 2:
                place.beam("lamp" if is_lit else "canvas", add(a, (0, -0.02, 0)), add(a, (0, -0.17, 0)), 0.12, sides=5, tone=0.32)
                if is_lit:
                    place.glow(add(a, (0, -0.1, -0.08)), 0.4, WARM, 0.75, (0, 0, -1))
    high = lambda x: 0.14 if abs(x) > 4.05 else 0.03
    for _ in range(150):
        x, z, size = dice.uniform(-5.6, 5.6), dice.uniform(2, 40), dice.uniform(0.03, 0.1)
        q, colour = euler(*(dice.uniform(0, 360) for _ in range(3))), dice.choice(("concrete", "rust", "canvas_dark", "steel_dark"))
        a, b, c, d = (
            add((x, high(x) + size * 0.3, z), mul(turn(q, p), size))
            for p in ((1, 0, 0), (-0.6, 0.7, 0), (-0.5, -0.6, 0.5), (0, -0.2, -0.9)))
        for three in ((a, c, b), (a, b, d), (a, d, c), (b, c, d)):
            place.face(list(three), colour)
    for _ in range(16):  # papers
        x, z, q = dice.uniform(-3.6, 3.6), dice.uniform(4.5, 28), euler(0, dice.uniform(0, 360))
        place.face(
            [add((x, 0.045, z), turn(q, p)) for p in ((-0.12, 0, -0.17), (-0.12, 0.02, 0.17), (0.12, 0, 0.17), (0.12, 0.015, -0.17))],
            "canvas")
    place.sandbags("r", -6.5, -7.42, 8, 1, 9.36)
    return place.at()

def air(name, system, **place):
    """Particles that fill the street."""
    look, fields = system
    materials = [{"asset": effects.FOLDER + "Materials/" + look}]
    return lambda model: model.node(name, extras=has("ParticleSystem", materials=materials, **fields), **place)

SMALL = dict(nearest=1.2)  # right before the eye a drop would be a beam of light
DROPS = dict(
    lifetime=[0.8, 1], speed=[15, 17], size=[0.03, 0.05], stretch=0.05, shape="box", color=(0.34, 0.44, 0.52, 1),
    colorOverLife=[[0, 1, 1, 1, 1], [1, 1, 1, 1, 1]])
FLAME = [[0, 1, 0.62, 0.2, 0.9], [0.4, 1, 0.36, 0.06, 0.7], [1, 0.5, 0.08, 0.02, 0]]
WEATHER = {
    "rain": [
        air("Rain%d" % i, effects.stream("glow", rate, **DROPS, **SMALL, box=[14, 16, 0.1]), translation=(0, 15, z), rotation=euler(88, 0))
        for i, (z, rate) in enumerate(((7, 420), (23, 260), (39, 260)))],
    "fog": [
        air("Mist", effects.stream(
            "smoke", 2.2, lifetime=[9, 12], speed=[0.15, 0.4], size=[4, 7], shape="box", box=[12, 1, 34], rotation=[0, 360],
            spin=[-6, 6], color=(0.62, 0.7, 0.73, 0.16), colorOverLife=[[0, 1, 1, 1, 0], [0.4, 1, 1, 1, 1], [1, 1, 1, 1, 0]]),
            translation=(0, 1, 22))],
    "fire": [
        *[air("Flames%d" % i, effects.stream(
            "glow", 34, lifetime=[0.45, 0.95], speed=[1.4 * size, 3 * size], size=[0.5 * size, 1.1 * size], angle=10, radius=0.55 * size,
            sizeOverLife=effects.SHRINK, colorOverLife=FLAME), translation=(x, y, z), rotation=euler(-90)) for i, (x, y, z, size) in enumerate(FIRES)],
        air("Embers", effects.stream(
            "glow", 60, lifetime=[2.5, 4.5], speed=[0.6, 1.8], size=[0.04, 0.09], shape="box", box=[13, 40, 0.5],
            color=effects.EMBER, **SMALL), translation=(0, 0.3, 22), rotation=euler(-90))],
    "noon": [
        air("Dust", effects.stream(
            "glow", 12, lifetime=[4, 7], speed=[0.1, 0.3], size=[0.02, 0.04], shape="box", box=[10, 3, 16],
            color=(0.5, 0.48, 0.4, 1), **SMALL), translation=(0, 1.8, 9))],
}

def heaven(horizon, middle, zenith, glow):
    """A dome whose colours change with height, brighter where the sun glows."""
    way, strength = glow or ((0, 0, 1), (0, 0, 0))
    way = unit(way)

    def colour(at):
        up = max(0, at[1])
        base = mix(horizon, middle, up / 0.25) if up < 0.25 else mix(middle, zenith, min(1, (up - 0.25) / 0.5))
        return add(base, mul(strength, max(0, dot(at, way)) ** 8))
    spot = lambda high, i: turn(euler(-high, 15 * i), (0, 0, 1))
    highs = (-90, -12, 0, 5, 10, 15, 24, 36, 55, 90)
    for low, high in zip(highs, highs[1:]):
        for i in range(24):
            a, b, c, d = spot(low, i), spot(low, i + 1), spot(high, i + 1), spot(high, i)
            for three in ((a, b, c), (a, c, d)):
                yield [add(mul(p, 130), (0, 0, 20)) for p in three], [colour(p) for p in three]

def puddles():
    """Wet ground that shines like the sky, as a mesh for blending."""
    dice, triangles = random.Random(3), []
    for _ in range(26):
        x, z, r = dice.uniform(-3.4, 3.4), dice.uniform(3, 34), dice.uniform(0.3, 0.9)
        rim = [
            (x + r * math.cos(a) * k, 0.05, z + 0.8 * r * math.sin(a) * k)
            for a, k in ((math.pi * i / 6, dice.uniform(0.75, 1.1)) for i in range(12))]
        triangles += [(((x, 0.05, z), rim[i], rim[i - 1]), [(0.34, 0.44, 0.53, 0.55)] * 3) for i in range(12)]
    return triangles

def street(file):
    mood = file.split("/")[-1]
    look, model = MOODS[mood], files.start(file)
    is_lit, burns = look["lamps"] > 0, mood == "fire"
    solid, lights = model.material("Street", "Standard", keywords=["DIR_LIGHT_2"]), []

    def part(name, place, cell, casts=True, is_hit=True):
        lights.extend(place.lights if is_lit else ())
        components = [{"type": "MeshRenderer", "castShadows": casts}, *[{"type": "MeshCollider"}] * is_hit]
        place.occlude(cell, strength=0.5)
        return model.node(name, mesh=model.mesh(name, place, solid), extras={"components": components})

    # A thing takes light from two lamps. So the ground is cut where lamps stand: each piece lies between two.
    lamps = [(x, y + 1, z) for x, y, z, _ in FIRES[:3]] if burns else [(x * 0.83, 4, z) for x, z in POSTS]
    edges = [-8, *(z for _, _, z in lamps[1:-1]), 60]
    pieces = [part("Ground%d" % i, Place("Ground%d" % i).draw(ground(*ends)), 0.4, False) for i, ends in enumerate(zip(edges, edges[1:]))]
    things = Place("Clutter").draw(CLUTTER).trim()
    for i, (low, high) in enumerate(zip(edges, edges[1:])):
        some = Place()
        some.faces = [f for f in things.faces if low <= f.points[0][2] < high]
        some.lights = [] if i else things.lights
        pieces.append(part("Clutter%d" % i, some, 0.16))
    is_low = unit(look["sun"][0])[1] < 0.4  # houses in a row before it would only take the shadows from those who walk beside them
    for name, sign, first in (("Left", 1, 0), ("Right", -1, 3)):
        pieces += [part("House%s%d" % (name, i), one, 0.4, not is_low) for i, one in enumerate(side(name, sign, first, is_lit))]
    factory = model.node("Factory", [*pieces, part("End", Place("End").draw(END), 0.4)])
    scenery = [part("Town", town(is_lit), 2, False, False), part("Dressing", dressing(is_lit), 0.3, False, False)]

    way, colour = look["sun"]
    x, y, z = unit(way)
    sun = model.node("Sun", rotation=euler(math.degrees(math.asin(y)), math.degrees(math.atan2(-x, -z))), extras=has(
        "Light", kind="directional", color=[*colour, 1], shadows=2))
    strong = [1.5, 0.62, 0.18] if burns else mul(WARM, look["lamps"])
    nodes = [
        factory, *scenery, sun,
        model.node("Sky", extras={"layer": 0}, mesh=model.glow(
            "Sky", list(heaven(*look["sky"], look.get("glow"))),
            model.material("Sky", "Flat", keywords=["TEST_FOG"], queue=2900))),  # a fog without any range: none
        *[make(model) for make in WEATHER.get(mood, ())],
        model.node("regionAudio", [
            model.node(name, translation=at, extras=has("AudioSourceDynamic", data={"eventName": event}))
            for name, (event, at) in {**SOUNDS, **AIRS.get(mood, {})}.items()])]
    if burns:
        for x, y, z, size in FIRES:
            blaze, middle, reach = Place(), y + 0.7 * size, 3 * size
            blaze.glow((x, middle, z - 0.8), reach, (1, 0.4, 0.09), 0.75, (0, 0, -1))
            low = min(1, (middle - 0.15) / reach)  # only the rim comes down to the ground, which would cut through brighter light
            lights += [([(px, max(py, middle + (py - middle) * low), pz) for px, py, pz in corners], colours) for corners, colours in blaze.lights]
    if lights:
        nodes.append(model.node("Glow", mesh=model.glow("Glow", lights, model.material("Glow", "ParticleAdd"))))
    if is_lit:
        nodes += [
            model.node("Lamp_%d" % i, translation=at, extras=has("Light", kind="point", color=[*strong, 1], range=10))
            for i, at in enumerate(lamps)]
    if mood == "rain":
        nodes.append(model.node("Puddles", mesh=model.glow("Puddles", puddles(), model.material("Puddles", "Flat"))))
    files.save(model, file, nodes)

def height(x):
    return 0.14 if abs(x) > 4 else 0.03  # pavements lie higher

def walkable(file):
    """The ground for path finding: cells of a metre that nothing stands in, as far as one gets from the player's place.
    Neighbours share their corners, which is how paths know of them."""
    things = Place("things").draw(CLUTTER + END)
    solid = []
    for face in things.faces:
        low, high = ([f(p[i] for p in face.points) for i in range(3)] for f in (min, max))
        if low[1] < 1.7 and high[1] > 0.3:
            solid.append((low[0], high[0], low[2], high[2]))
    is_free = lambda x, z: -7 <= x < 7 and -6 <= z < 55 and not any(
        a < x + 0.95 and b > x + 0.05 and c < z + 0.95 and d > z + 0.05 for a, b, c, d in solid)
    cells = [(0, 0)]
    for x, z in cells:
        cells += [at for at in ((x - 1, z), (x + 1, z), (x, z - 1), (x, z + 1)) if is_free(*at) and at not in cells]
    triangles = []
    for x, z in cells:
        a, b, c, d = ((i, height(i), j) for i, j in ((x, z), (x, z + 1), (x + 1, z + 1), (x + 1, z)))
        triangles += [((a, b, c), [(1, 1, 1)] * 3), ((a, c, d), [(1, 1, 1)] * 3)]
    model = files.start(file)
    files.save(model, file, [], mesh=model.glow("Ground", triangles, model.material("Ground", "Flat")))

def jobs():
    for mood in MOODS:
        yield street, "Shooter/Levels/" + mood
    yield walkable, "../nav/street"
