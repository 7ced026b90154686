"""Scenes behind the hub's and the loading screen's windows.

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
