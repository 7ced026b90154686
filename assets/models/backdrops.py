"""Scenes behind the hub's and the loading screen's windows, and the campaign's map.

Code shows them as they are: a camera without perspective looks along z. So the world is tilted towards it, and light is
painted in, since no lamp of a battle or a city may be needed here.
"""
import math

import buildings
import files
from geometry import dot, euler, unit
from places import Place
from scenery import light, turned

SUN = unit((0.5, 0.75, -0.45))
HAZE = (0.16, 0.23, 0.3), (0.42, 0.4, 0.4), (0.86, 0.55, 0.33)  # of the evening sky: above, between, at the horizon

def painted(place):
    for face in place.faces:
        lit = 0.34 * (dot(face.normal, SUN) - 0.35)
        face.shades = [min(1, max(0.05, shade + lit)) for shade in face.shades]
    return place

def sky(x, low, high, z):
    """Bands of colour, as triangles for Model.glow."""
    middle, triangles = low + (high - low) * 0.4, []
    for (y0, c0), (y1, c1) in (((low, HAZE[2]), (middle, HAZE[1])), ((middle, HAZE[1]), (high, HAZE[0]))):
        triangles += [
            (((-x, y0, z), (x, y0, z), (x, y1, z)), (c0, c0, c1)), (((-x, y0, z), (x, y1, z), (-x, y1, z)), (c0, c1, c1))]
    return triangles

def scene(file, land, houses, things):
    """Houses are (name of a building, x, z, yaw); x runs to the left."""
    whole = Place(file).draw([land, *things]).occlude(0.2, strength=0.5)
    for name, x, z, yaw in houses:
        house = turned(Place(name).draw(buildings.BUILDINGS[name][3]).trim().occlude(0.16, strength=0.6), yaw, x, z)
        whole.faces += house.faces
        whole.lights += house.lights
    model, layer = files.start(file), {"layer": "Background"}
    solid = model.mesh("World", painted(whole), model.material("World", "Standard"))
    lamps = light(model, whole, layer)
    # the far end goes up by sin(tilt) and its middle stands 60 away from the camera
    world = model.node("World", lamps, mesh=solid, rotation=euler(-34), translation=(0, -8, 60), scale=(0.92,) * 3, extras=layer)
    behind = model.glow("Sky", sky(24, 2, 16, 110), model.material("Sky", "Flat"))
    files.save(model, file, [world, model.node("Sky", mesh=behind, extras=layer)], extras=layer)

def campaign(file, landmarks):
    """A road from below to above, with a place for each mission and lit pieces between them."""
    count, pieces = 8, 5  # of road, each in so many straight pieces
    bend = lambda i: (1.8 * math.sin(math.pi * i / 2), -2 + 5.1 * i / count)  # to and fro, above the screen's lower bar
    spots = [bend(i) for i in range(count + 1)]
    curve = [bend(i / pieces) for i in range(count * pieces + 1)]
    paths = [(*a, *b, 0.28) for a, b in zip(curve, curve[1:])]
    scale = 5  # the land is drawn larger, then shrunk
    wide = [tuple(v * scale for v in path) for path in paths]
    trees = [
        ("tree", 50 * i, scale * x, 0, scale * y, 0.55 + 0.1 * (i % 3))
        for i, (x, y) in enumerate(
            ((2.4, -4.4), (-2.5, -3.2), (2.6, -2.3), (-0.9, -2.9), (1.5, -0.2), (-2.6, 0.6), (2.5, 2), (-0.6, 2.5), (-2.3, 4.5),
                (1.2, 4.6), (1.3, 0.2), (2.7, 0.6), (-1.3, -1.1), (-2.5, -2.4), (-2.6, 2), (2.7, 3.1), (2.2, 3.6),
                (-2.6, 3.4), (0.1, -3.3), (2.6, -3.5), (-0.2, 4)))]
    land = Place(file).draw([("ground", -20, -28, 40, 56, wide, 1.5), *trees])
    for name, x, y, yaw in (
        ("house_1", 1.75, -0.15, 165), ("workshop_1", -1.7, -1.45, 195), ("farm_1", -1.65, 1.2, 190), ("house_2", 1.75, 2.45, 170)):
        land.faces += turned(
            Place(name).draw(buildings.BUILDINGS[name][3]).trim().occlude(0.16, strength=0.6), yaw, scale * x, scale * y).faces
    model = files.start(file)
    ground = model.mesh("Land", painted(land), model.material("Land", "Standard"))
    tilt = 72  # shows a little of the houses' walls; the land is as long as seen from straight above
    world = model.node(
        "Land", mesh=ground, rotation=euler(-tilt), translation=(0, 0, 8),
        scale=(1 / scale, 1 / scale, 1 / scale / math.sin(math.radians(tilt))))

    def slots(title, places):
        return model.node(title, [model.node("%s_%d" % (title, i), translation=(x, y, 5)) for i, (x, y) in enumerate(places)])
    locators = model.node(
        "Locators",
        [slots("Missions", spots), slots("Quests", [(x * 0.6, y + 0.5) for x, y in spots[1::2]]), slots("Landmarks", landmarks)])
    glow, lamp = model.material("Road", "Flat"), (1, 0.76, 0.38)

    def lit(x0, y0, x1, y1, _):
        across = unit((y1 - y0, x0 - x1, 0))
        a, b, c, d = (
            (x + across[0] * s * 0.07, y + across[1] * s * 0.07, 6)
            for x, y, s in ((x0, y0, 1), (x1, y1, 1), (x1, y1, -1), (x0, y0, -1)))
        return [((a, b, c), [lamp] * 3), ((a, c, d), [lamp] * 3)]

    road = []
    for i in range(count):
        triangles = [triangle for path in paths[i * pieces:(i + 1) * pieces] for triangle in lit(*path)]
        road.append(model.node("Segment_%02d" % i, mesh=model.glow("Segment", triangles, glow)))
    files.save(model, file, [model.node("Translate", [world, locators, model.node("Road_Bright", road)])])

def jobs():
    yield (
        scene, "HubCommon/CA_Hub", ("ground", -14, -6, 28, 32, ((0, -8, 0, 14, 2.2), (-9, 5, 9, 5, 1.3))),
        [
            ("hall_2", 0, 14, 168), ("watchtower_2", 7, 8, 200), ("house_2", -7.4, 9, 150), ("workshop_2", -6.6, 1.8, 150),
            ("house_1", 7.4, 2, 200)],
        [
            ("fire", 0, 2.6, 0, 4.5), ("fire", 0, -2.6, 0, 7), ("crate", 20, 3.4, 0, 6.5), ("barrel", 0, -3.2, 0, 3.2),
            ("tree", 0, -9.5, 0, 15), ("tree", 40, 9, 0, 15)])
    yield (
        scene, "HubCommon/SH_Hub", ("ground", -14, -6, 28, 32, ((0, -8, 0, 26, 4), (-12, 10, 12, 10, 1.5))),
        [("watchtower_1", 6.5, 13, 190), ("house_1", -7.5, 12, 160), ("workshop_1", 7.6, 3, 200)],
        [
            ("car", 24, -3.2, 0, 4), ("car", -50, 3, 0, 9, 1, "denim", "denim_dark"), ("hedgehog", 10, -1, 0, 9.5, 0.9),
            ("hedgehog", 50, 1.4, 0, 1.5, 0.9), ("fire", 0, -6, 0, 7), ("tree_bare", 0, -8.5, 0, 4), ("tree_bare", 60, 9, 0, 9),
            ("tyres", 0, 5, 0, 6.5)])
    yield (
        scene, "HubCommon/Loading", ("ground", -14, -6, 28, 32, ((0, -8, 0, 26, 2.2),)),
        [("watchtower_2", 3.4, 10, 190), ("house_2", -5.5, 13, 160)],
        [
            ("fire", 0, -2.4, 0, 5), ("tree", 0, 8, 0, 6), ("tree_bare", 20, -8, 0, 6), ("car", 70, 6, 0, 2),
            ("tree", 50, -9, 0, 15)])
    landmarks = [(-1.7, -3.2), (1.7, -1), (-1.6, 1.3), (1.6, 3.5)]
    for name in ("CA_chapter_1", "CA_track1", "SH_track1"):
        yield campaign, "MapCommon/" + name, landmarks
