"""Writes the shooter's levels: a street at dusk, seen along +z from where the player stands.

Everything that shots meet is a mesh collider on the default layer. What takes shadows of figures lies below "Factory",
ambient sounds below "regionAudio".
"""
import files
from backdrops import sky
from files import has
from geometry import euler
from places import Place
from scenery import turned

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
                place.glow((x, y, 0.3), 1.7, strength=0.4, normal=(0, 0, 1))
            elif number % 4 == 1:  # boarded up
                for k in (-0.4, 0.05, 0.5):
                    place.box("wood", (x, y + k, 0.17), (1.2, 0.22, 0.06), (0, 0, 7 if k else -9))
    return place

ROW = [  # width, floors, wall, trim, awning, lit windows
    (9, 2, "rust", "canvas_dark", "red", (3,)), (7.5, 3, "grey_cloth", "steel_light", None, (2, 9)),
    (9, 2, "canvas_dark", "wood", "orange", (6,)), (7.5, 3, "rust_dark", "canvas_dark", "blue", (1, 4)),
    (10, 2, "concrete", "steel_light", "yellow", (0, 8)), (9, 3, "rust", "wood", None, (5,))]

def side(name, sign, first):
    """A row of houses along one side of the street."""
    whole, z = Place(name), -6
    for i in range(len(ROW)):
        row = ROW[(i + first) % len(ROW)]
        one = house(Place(name + str(i)), *row).trim()
        one = turned(one, -90 * sign, sign * 7.5, z + row[0] / 2)
        whole.faces += one.faces
        whole.lights += one.lights
        z += row[0]
    return whole

STREET = [
    ("street", 0, -8, 60, 8), *[("box", "concrete", (s * 5.8, 0.06, 26), (3.5, 0.16, 68)) for s in (-1, 1)],
    ("box", "road", (0, -0.12, 26), (16, 0.2, 68), (0, 0, 0), None, 1, -0.09)]  # where slabs are missing
CLUTTER = [
    ("car", 14, -3.1, 0, 12), ("car", -160, 3, 0, 21, 1, "denim", "denim_dark"), ("car", 75, -1.5, 0, 33),
    ("barrel", 0, 4.6, 0.1, 9), ("barrel", 0, 5.2, 0.1, 9.6, 1, "denim"), ("crate", 20, -5.4, 0.1, 7),
    ("crate", -8, -5.2, 0.1, 18),
    ("crate", 30, -5.3, 0.8, 18, 0.8), ("hedgehog", 20, 1.6, 0, 27), ("hedgehog", 70, -0.6, 0, 26), ("tyres", 0, 5, 0.1, 28),
    ("sandbags", "f", 3.2, 15.5, 2.6, 3), ("fire", 0, -5.2, 0.1, 24)]
END = [  # a bus across the street, and the town behind it
    ("box", "orange", (0, 1.75, 47), (11, 2.5, 2.6)), ("box", "canvas", (0, 3.05, 47), (10.8, 0.16, 2.5)),
    *[("box", "ink", (x, 2.2, 45.68), (1.3, 0.9, 0.05)) for x in (-4.5, -2.9, -1.3, 0.3, 1.9, 3.5)],
    *[("beam", "rubber", (x, 0.5, 45.6), (x, 0.5, 48.4), 1, None, None, 10) for x in (-3.6, 3.6)],
    *[
        ("box", "steel_dark", (x, high / 2, z), (wide, high, 6))
        for x, z, wide, high in ((-7, 72, 8, 19), (2, 80, 9, 26), (10, 70, 7, 15), (-16, 66, 9, 14), (18, 74, 9, 21))]]
LAMPS = [(-5.2, 1.5, 24), (4.9, 3, 12), (-4.9, 3, 36)]
SOUNDS = {"Wind": ("ambientWind", (0, 6, 20)), "Dead": ("ambientDead", (0, 2, 50)), "Fire": ("fireLoop", (-5.2, 1, 24))}

def street(file):
    model = files.start(file)
    solid = model.material("Street", "Standard")

    def part(name, place, cell, casts=True):
        extras = {"components": [{"type": "MeshRenderer", "castShadows": casts}, {"type": "MeshCollider"}]}
        return model.node(name, mesh=model.mesh(name, place.occlude(cell, strength=0.5), solid), extras=extras)

    left, right = side("HousesLeft", 1, 0), side("HousesRight", -1, 3)
    clutter = Place("Clutter").draw(CLUTTER).trim()
    factory = model.node(
        "Factory", [
            part("Ground", Place(file).draw(STREET), 0.4, False), part("HousesLeft", left, 0.4), part("HousesRight", right, 0.4),
            part("Clutter", clutter, 0.16), part("End", Place("End").draw(END), 0.4)])
    lights = left.lights + right.lights + clutter.lights
    nodes = [
        factory,
        model.node("Glow", mesh=model.glow("Glow", lights, model.material("Glow", "ParticleAdd"))),
        model.node("Sky", mesh=model.glow("Sky", sky(90, -4, 75, 110), model.material("Sky", "Flat")), extras={"layer": 0}),
        model.node("Sun", rotation=euler(38, -152), extras=has(
            "Light", kind="directional", color=[0.86, 0.6, 0.38, 1], shadows=2)),
        *[
            model.node("Lamp_%d" % i, translation=at, extras=has("Light", kind="point", color=[1, 0.62, 0.28, 1], range=8))
            for i, at in enumerate(LAMPS)],
        model.node("regionAudio", [
            model.node(name, translation=at, extras=has("AudioSourceDynamic", data={"eventName": event}))
            for name, (event, at) in SOUNDS.items()])]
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
    is_free = lambda x, z: -7 <= x < 7 and -6 <= z < 45 and not any(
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
    yield street, "Shooter/Levels/street"
    yield walkable, "../nav/street"
