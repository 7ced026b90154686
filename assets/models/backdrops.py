"""Scenes behind the hub's and the loading screen's windows.

Code shows them as they are: a camera without perspective looks along z. So the world is tilted towards it, and light is
painted in, since no lamp of a battle or a city may be needed here. What lies below the node "Still" never moves and stands
behind the rest: the game draws it only once.
"""
import math

import buildings
import clips
import files
import levels
import people
import weapons
from geometry import add, dot, euler, mix, mul, qmul, sub, turn, unit
from gltf import halo
from places import Place
from scenery import light, turned
from views import Eye, Light, develop, paint, shine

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
    still = model.node("Still", [world, model.node("Sky", mesh=behind, extras=layer)], extras=layer)
    files.save(model, file, [still], extras=layer)

# ---- the hunts: a weapon in the light, who leads them behind it, and the street with those who come

EYE = Eye((0, 1.5, 0), (0, 0.96, 4.2), 40)
LAMP = (0.3, 1.685, 4.0)
EVENING = Light(
    sun=((-0.5, 0.34, 0.8), (0.95, 0.6, 0.36)), fill=((0.45, 0.5, -0.8), (0.2, 0.25, 0.32)),
    ambient=((0.34, 0.44, 0.58), (0.28, 0.34, 0.43), (0.18, 0.19, 0.24)), fog=((0.34, 0.4, 0.45), 9, 75),
    lamps=[
        (add(LAMP, (0, -0.06, -0.12)), 1.9, (1.9, 1.42, 0.86)), ((0.1, 1.5, 3.1), 1.9, (1.0, 0.82, 0.62)),
        ((0.35, 1.75, 4.75), 1.3, (1.3, 0.87, 0.45)), *[((x * 0.83, 4, z), 10, mul(levels.WARM, 1.3)) for x, z in levels.POSTS]])
DEAD = [  # who, x, z, where they look, moment of their walk
    ("roamer", 1.7, 15, 190, 0.2), ("brute", 0.5, 21, 180, 0.7), ("digger", 2.6, 24, 176, 0.4), ("runner", -0.2, 27, 182, 0.1),
    ("roamer", 1.3, 30, 180, 0.9), ("runner", -2.3, 19, 176, 0.5)]
LEAN = 24  # of the board on which the weapon lies
ON_BOARD = lambda x, y, z=0.0: add((0, 1.06, 4.2), turn(euler(LEAN), (x, y, z)))

def street():
    """As the hunts have it, with lamps lit."""
    parts = [Place("Ground").draw(levels.ground(-2, 60)), Place("Clutter").draw(levels.CLUTTER).trim(), Place("End").draw(levels.END)]
    for name, sign, first in (("Left", 1, 0), ("Right", -1, 3)):
        parts += levels.side(name, sign, first, True)
    return [part.occlude(0.4, strength=0.5) for part in parts] + [levels.town(True), levels.dressing(True)]

def table():
    """Planks on a cask's height, before them its front, on them a board with canvas."""
    place, q = Place("Table"), (LEAN, 0, 0)
    for i, colour in enumerate(("wood", "wood", "wood_dark")):
        place.box(colour, (0, 0.9, 3.98 + 0.2 * i), (2.6, 0.05, 0.19), (0, 0.5 * i - 0.5, 0), tone=0.04 * (i - 1))
    place.box("wood_dark", (0, 0.83, 3.9), (2.6, 0.1, 0.05))
    place.box("ink", (0, 0.4, 3.96), (2.5, 0.8, 0.02))
    for i in range(4):
        place.box("steel_dark", (0, 0.68 - 0.19 * i, 3.93), (2.5, 0.18, 0.04), tone=-0.05 * (i % 2))
    place.box("wood_dark", ON_BOARD(0, 0, 0.03), (1.68, 0.42, 0.03), q)
    place.box("canvas_dark", ON_BOARD(0, 0), (1.6, 0.36, 0.02), q, tone=0.06)
    for x in (-0.84, 0.84):
        place.box("steel_dark", ON_BOARD(x, 0, 0.01), (0.05, 0.46, 0.07), q)
    for x in (0.34, -0.34):  # what the weapon rests on
        place.box("steel_dark", ON_BOARD(x, -0.055, -0.05), (0.035, 0.03, 0.1), q)
        place.box("orange", ON_BOARD(x, -0.03, -0.1), (0.035, 0.07, 0.02), q)
    return place.occlude(0.05, ground=False, strength=0.5)

def long_arm():
    """Flat on the board, with its muzzle to the left."""
    size, q, faces = 0.95, qmul(euler(-LEAN), euler(0, 90)), []
    for rows in weapons.WEAPONS["marksman"].pieces.values():
        for face in weapons.piece(rows).faces:
            face.points = [add(ON_BOARD(-0.29, 0, -0.06), turn(q, mul(p, size))) for p in face.points]
            face.normal = turn(q, face.normal)
            faces.append(face)
    return faces

def thrown(faces, source, colour=(0.36, 0.28, 0.19)):
    """The shadow of things on the board, as triangles."""
    normal, lies = turn(euler(LEAN), (0, 0, -1)), ON_BOARD(0, 0, -0.0125)
    for face in faces:
        spots = []
        for p in face.points:
            way = sub(p, source)
            spots.append(add(source, mul(way, dot(sub(lies, source), normal) / dot(way, normal))))
        for i in range(1, len(spots) - 1):
            yield [EYE.see(p) for p in (spots[0], spots[i], spots[i + 1])], [develop(colour)] * 3

def lamp(model, extras):
    """Hangs from above and swings a little, its light with it."""
    place, above = Place("Lamp"), add(LAMP, (0, 1.6, 0))
    place.beam("ink", add(LAMP, (0, 0.1, 0)), above, 0.012, sides=4)
    place.beam("steel_dark", add(LAMP, (0, 0.13, 0)), add(LAMP, (0, 0.02, 0)), 0.05, sides=12, end=4.4)
    place.beam("steel", add(LAMP, (0, 0.02, 0)), LAMP, 0.225, sides=12)
    place.beam("lamp", add(LAMP, (0, 0.02, 0)), add(LAMP, (0, -0.025, 0)), 0.09, sides=8, end=0.6, tone=0.32)
    (x0, y0, _), (x, y, _) = EYE.see(above), EYE.see(LAMP)
    near, full, none = 12, (0.36, 0.32, 0.24), (0, 0, 0)  # before all else
    wide, low = (0.42, 4.1), (y - 0.06, y - 4.9)
    a, b, c, d = ((x + s * wide[i] - x0, low[i] - y0, near) for s, i in ((1, 0), (-1, 0), (-1, 1), (1, 1)))
    shines = [((a, b, c), (full, full, none)), ((a, c, d), (full, none, none)), *halo((x - x0, y - 0.1 - y0, near), 1.5, (0.9, 0.66, 0.34), (0, 0, -1), (0, 1, 0))]
    hung = [([sub(p, (x0, y0, 0)) for p in corners], tints) for corners, tints in paint(EYE, EVENING, place.faces, 99)]
    node = model.node("Lamp", [
        model.node("Shade", mesh=model.glow("Shade", hung, model.material("World", "Painted")), extras=extras),
        model.node("Shine", mesh=model.glow("Shine", shines, model.material("Light", "ParticleAdd")), extras=extras)],
        translation=(x0, y0, 0), extras=extras)
    times = [i / 5 for i in range(21)]
    model.clip("swing", [(node, "rotation", times, [euler(0, 0, math.sin(math.pi * t / 2)) for t in times])], "loop", default=True)
    return node

def figure(name, stance, motion, time, place, yaw, leave=()):
    _, shape, parts, slots = people.FIGURES[name]
    mesh = people.build([part for part in parts if part not in leave], slots, shape).trim()
    return clips.posed(mesh.occlude(0.04, ground=False, strength=0.5), stance, motion, time, place, euler(0, yaw))

def bench(file):
    model, layer, parts = files.start(file), {"layer": "Background"}, street()
    triangles, lights = [], []
    for place in parts:
        triangles += paint(EYE, EVENING, place.faces)
        lights += shine(EYE, EVENING, place.lights)
    for name, x, z, yaw, time in DEAD:
        triangles += paint(EYE, EVENING, figure(name, "dead", "shamble", time, (x, 0, z), yaw))
    triangles += paint(EYE, EVENING, figure("sniper", "calm", "idle", 0.4, (-0.1, 0.03, 5.25), 183, ("long_rifle",)))
    triangles += paint(EYE, EVENING, table().faces, 0.8)
    weapon = long_arm()
    triangles += thrown(weapon, (0, 1.75, 2.6))
    triangles += paint(EYE, EVENING, weapon)
    for corners, tints in levels.heaven((0.9, 0.58, 0.38), (0.22, 0.32, 0.39), (0.05, 0.11, 0.17), ((-0.5, 0.34, 0.8), (0.4, 0.2, 0.05))):
        if min(EYE.far(p) for p in corners) > 1:
            triangles.append(([EYE.see(p) for p in corners], [develop(mix(tint, EVENING.fog[0], 0.55)) for tint in tints]))
    solid, most = model.material("World", "Painted"), 20000  # numbers of corners have two bytes
    nodes = [model.node("World%d" % i, mesh=model.glow("World%d" % i, triangles[i:i + most], solid), extras=layer)
             for i in range(0, len(triangles), most)]
    nodes.append(model.node("Light", mesh=model.glow("Light", lights, model.material("Light", "ParticleAdd")), extras=layer))
    files.save(model, file, [model.node("Still", nodes, extras=layer), lamp(model, layer)], extras=layer)

def jobs():
    yield (
        scene, "HubCommon/CA_Hub", ("ground", -14, -6, 28, 32, ((0, -8, 0, 14, 2.2), (-9, 5, 9, 5, 1.3))),
        [
            ("hall_2", 0, 14, 168), ("watchtower_2", 7, 8, 200), ("house_2", -7.4, 9, 150), ("workshop_2", -6.6, 1.8, 150),
            ("house_1", 7.4, 2, 200)],
        [
            ("fire", 0, 2.6, 0, 4.5), ("fire", 0, -2.6, 0, 7), ("crate", 20, 3.4, 0, 6.5), ("barrel", 0, -3.2, 0, 3.2),
            ("tree", 0, -9.5, 0, 15), ("tree", 40, 9, 0, 15)])
    yield bench, "HubCommon/SH_Hub"
    yield (
        scene, "HubCommon/Loading", ("ground", -14, -6, 28, 32, ((0, -8, 0, 26, 2.2),)),
        [("watchtower_2", 3.4, 10, 190), ("house_2", -5.5, 13, 160)],
        [
            ("fire", 0, -2.4, 0, 5), ("tree", 0, 8, 0, 6), ("tree_bare", 20, -8, 0, 6), ("car", 70, 6, 0, 2),
            ("tree", 50, -9, 0, 15)])
