"""Writes what stands still: buildings, props, the ground of battles and city, markers."""
import math

import buildings
import clips
import effects
import files
import grounds
import machines
import palette
import pictures
import places
from files import has
from geometry import add, euler, qmul, turn
from gltf import halo

def turned(place, yaw=180, x=0, z=0):
    """What was drawn towards +z and +x shall look at the city's camera, or stand somewhere else."""
    q = euler(0, yaw)
    move = lambda p: add(turn(q, p), (x, 0, z))
    for f in place.faces:
        f.points, f.normal = [move(p) for p in f.points], turn(q, f.normal)
    place.lights = [([move(p) for p in corners], tints) for corners, tints in place.lights]
    return place

def light(model, drawn, extras=None):
    """The place's lamp light, added on top."""
    if not drawn.lights:
        return []
    return [model.node("Light", mesh=model.glow("Light", drawn.lights, model.material("Light", "ParticleAdd")), extras=extras)]

def walls(rows):
    """Where nobody can walk, as x, z, width and depth: huts, frames, cars and thick blocks that stand on the ground."""
    for kind, *row in rows:
        if kind in ("hut", "frame") and row[5] < 0.5:
            yield row[1:5]
        elif kind == "car":
            yield row[1], row[3], 1.5, 3.2
        elif kind == "box":
            (x, y, z), (wide, high, deep) = row[1:3]
            if y <= high / 2 and high > 0.6 and min(wide, deep) > 0.9:
                yield x, z, wide, deep

def extent(rows):
    """Of what they draw: x and z of its middle, width, depth, and how high it reaches."""
    points = [point for face in places.Place().draw(rows).faces for point in face.points]
    (left, right), (_, top), (back, front) = [(min(side), max(side)) for side in zip(*points)]
    return (left + right) / 2, (back + front) / 2, right - left, front - back, top

# An exclamation mark over a building where something waits for the player.
NOTICE = [("loft", "red", 8, [(0, 0.5, 0, 0.1, 0.1), (0, 1.35, 0, 0.22, 0.22), (0, 1.5, 0, 0.12, 0.12)]),
          ("loft", "red", 8, [(0, 0, 0, 0.08, 0.08), (0, 0.14, 0, 0.17, 0.17), (0, 0.3, 0, 0.08, 0.08)])]

def building(file, rows, spots, size, cell=0.16, wings=()):
    """Solid mesh, light, named spots, a collider on the root. Wings are leaves of a gate: clip "active" opens them in its
    first half and leaves them open, "shut" closes them."""
    name, model = file.split("/")[-1], files.start(file)
    drawn = turned(places.Place(name).draw(rows).trim().occlude(cell, strength=0.6))
    solid = model.material("Model", "Building")
    leaves = []
    for sign in wings:
        mesh = model.mesh("Wing", turned(places.leaf(sign).trim().occlude(0.1)), solid)
        leaves.append((model.node("Wing%+d" % sign, mesh=mesh, translation=(1.76 * sign, 0, 0)), sign))
    lived_in = light(model, drawn) + list(effects.hearths(model, rows) if name.startswith("house") else ())
    nodes = [model.node("Model", mesh=model.mesh("Model", drawn, solid)), *(node for node, _ in leaves)]
    if poles := buildings.scaffold(rows):  # the game shows either
        scaffold = model.mesh("Scaffold", turned(places.Place(name).draw(poles).trim()), solid)
        nodes += [model.node("LivedIn", lived_in), model.node("Scaffold", mesh=scaffold, extras={"active": False})]
    else:
        nodes += lived_in
    for i, (x, z, wide, deep) in enumerate(walls(rows)):
        nodes.append(model.node(
            "Blocked_%d" % i, translation=(-x, 0, -z), scale=(wide, 1, deep), extras=has("BuildingObstruction")))
    for title, at, radius, *yaw in spots:
        point = has("BuildingPoint", radius=radius) if title.startswith("Point") else None
        sign = model.mesh("Notif", places.Place("Notif").draw(NOTICE), solid) if title == "Notif" else None
        nodes.append(model.node(title, mesh=sign, translation=at, rotation=euler(0, *yaw), extras={"active": False} if sign is not None else point))
    if wings:
        for clip, times, angles in (("active", (0, 0.5, 0.9, 1.3, 2.6), (0, 62, 104, 98, 98)), ("shut", (0, 0.4, 0.6), (98, 20, 0))):
            model.clip(clip, [(node, "rotation", times, [euler(0, a * sign) for a in angles]) for node, sign in leaves], "once")
        model.clip("inactive", [(node, "rotation", (0, 1), [euler()] * 2) for node, _ in leaves], "loop")
    # What the finger touches ends at the roof: beside a mast one sees, and means, what stands behind.
    highest = size[1] * 0.8
    *_, roof = extent([row for row in rows if row[0] != "mast"])
    touched = [(0, 0, size[0], size[2], min(highest, roof))]
    if name.startswith(("hall", "farm", "power", "school")):  # this also holds for their yards, fields and lower wings
        solid = "hut", "vault", "gable", "shed", "tank", "pipe", "rail", "beam"
        parts = [extent([row]) for row in rows if row[0] in solid]
        parts.sort(key=lambda part: -part[4])
        touched = [*((*place, min(highest, top)) for *place, top in parts), (0, 0, size[0], size[2], 0.3)]
    # The root's counts as the building's height, by which the game finds a place for a new one that isn't hidden.
    root, *others = [has("BoxCollider", center=[x, top / 2, -z], size=[wide, top, deep]) for x, z, wide, deep, top in touched]
    nodes += [model.node("Touch_%d" % i, extras=box) for i, box in enumerate(others)]
    files.save(model, file, nodes, extras=root)

SHOT = 448, 392  # of a building, for lists and windows

def shot(file, rows, team=""):
    """The building as it stands in the city, in the middle of a picture."""
    drawn, view = places.Place(file).draw(rows).trim().occlude(0.16, strength=0.6), qmul(euler(30), euler(0, -45))
    left, low, wide, high = pictures.extent(drawn.faces, view)
    scale = 0.94 * min(SHOT[0] / wide, SHOT[1] / high)
    wider, higher = SHOT[0] / scale - wide, SHOT[1] / scale - high
    area = left - wider / 2, low - higher / 2, wide + wider, high + higher
    files.write(file + ".png", palette.png(pictures.paint(drawn.faces, view, area, scale, drawn.lights, 1.6, team=team)))

def block(file, rows, shader="Building"):
    """One mesh on the root, which is what the game tints; not turned."""
    model = files.start(file)
    drawn = places.Place(file).draw(rows).trim().occlude(0.1, strength=0.6)
    files.save(model, file, light(model, drawn), mesh=model.mesh("Model", drawn, model.material("Model", shader)))

def beyond(model, file, to_camera, solid):
    """Parts of their own, which phones never see and so don't draw. They begin below the land's edge. Without
    shadows there, those in the middle stay sharp: their map needn't reach as far."""
    drawn, is_battle = places.Place(file + "beyond", to_camera).draw(grounds.beyond(file)), file.startswith("BattleArmy")
    for face in drawn.faces:
        dark = [min(1, max(0, (x - 14) / 25)) if is_battle else 0 for x, _, _ in face.points]
        face.shades = [shade * max(0.05, 1 - t * t * (3 - 2 * t)) for t, shade in zip(dark, face.shades)]
        face.points = [(x, y - 0.08, z) for x, y, z in face.points]
    mesh, unshaded = model.mesh("Beyond", drawn, solid), has("MeshRenderer", castShadows=False, receiveShadows=False)
    yield model.node("Beyond+1", mesh=mesh, extras=unshaded)
    if is_battle:
        yield model.node("Beyond-1", mesh=mesh, extras=unshaded, rotation=euler(0, 180), translation=(-18, 0, 30))

def ground(file, rows, is_lit=True):
    """Land, with the one light that a battle needs; not turned, since cells count from a corner."""
    to_camera = (0, 0.8, -0.6) if file.startswith("BattleArmy") else (-0.55, 0.65, -0.55)
    model, land = files.start(file), places.Place(file, to_camera).draw(rows)
    nodes, solid = light(model, land), model.material("Ground", "Terrain")
    if file in grounds.SHADELESS:
        beside = model.mesh("Beside", places.Place(file).draw(grounds.SHADELESS[file]), solid)
        nodes.append(model.node("Beside", mesh=beside, extras=has("MeshRenderer", castShadows=False)))
    if is_lit and not file.endswith("suburb"):
        nodes += beyond(model, file, to_camera, solid)
    if is_lit:
        sun = has("Light", kind="directional", color=[0.7, 0.54, 0.38, 1], shadows=2)
        nodes.append(model.node("Sun", rotation=euler(52, -35), extras=sun))
    files.save(model, file, nodes, mesh=model.mesh("Ground", land, solid))

def see_through(file, rows):
    """A shape that is lit from above, whatever its colour; code gives it one."""
    model, triangles = files.start(file), []
    for f in places.Place(file).draw(rows).faces:
        shade = 0.75 + 0.25 * f.normal[1]
        tints = [(shade, shade, shade, 0.3)] * 3
        triangles += [((f.points[0], f.points[i], f.points[i + 1]), tints) for i in range(1, len(f.points) - 1)]
    mesh = model.glow("Shape", triangles, model.material("Shape", "Debug/TransparentCube"))
    files.save(model, file, [], mesh=mesh)

def stand(file, things):
    """A floor under evening light with things on it."""
    model = files.start(file)
    drawn = places.Place(file).draw([*grounds.FLOOR, *grounds.boxes(*things)]).trim().occlude(0.2, strength=0.5)
    solid = [{"type": "BoxCollider", "center": list(centre), "size": list(size)}
             for centre, size in [((0, -0.5, 0), (60, 1, 60)), *[thing[1:] for thing in things]]]
    sun = has("Light", kind="directional", color=[0.62, 0.5, 0.38, 1], shadows=2)
    files.save(model, file, [model.node("Sun", rotation=euler(48, 150), extras=sun)],
               mesh=model.mesh("Floor", drawn, model.material("Floor", "Terrain")), extras={"components": solid})

def stage_lights(model, turn=0, height=40, side=150):
    """Of a preview stage that is seen from +z, or from elsewhere after a turn. They reach its layers alone; the game
    reads the second one's direction."""
    reach = ["RenderTarget", "DynRenderTarget"]
    sun = has("Light", kind="directional", color=[0.75, 0.62, 0.48, 1], mask=reach)
    second = has("Light", kind="directional", color=[0.3, 0.45, 0.6, 1], mask=reach)
    return [
        model.node("Light1", rotation=euler(height, side + turn), extras=sun), model.node("Light2", rotation=euler(15, -50 + turn), extras=second)]

def stage_light(file, *sun):
    model = files.start(file)
    files.save(model, file, stage_lights(model, 0, *sun))

def clouds(file):
    """Hide the city until it is there: soft heaps, one beside the other. The game fades their "_TintColor"."""
    model, nodes = files.start(file), []
    soft = model.material("Clouds", "Particle")
    for i in range(40):
        away, size = 3.4 * i ** 0.5, 7 + i % 3
        x, z = away * math.cos(2.4 * i), away * math.sin(2.4 * i)
        shade = 0.62 + 0.07 * (i % 4)
        puff = [
            (corners, [(shade, shade * 1.03, shade * 1.08, tint[0] ** 0.4) for tint in tints])
            for corners, tints in halo((0, 0, 0), size, (1, 1, 1), sides=12)]
        nodes.append(model.node("Cloud_%02d" % i, mesh=model.glow("Cloud", puff, soft), translation=(x, 6 + i % 3, z)))
    files.save(model, file, nodes)

def windmill(file):
    """Scenery that answers a tap: the sails run faster for a while."""
    model = files.start(file)
    tower = turned(places.Place(file).draw(WINDMILL).trim().occlude(0.12, strength=0.6))
    sails = places.Place("sails").draw([
        row for i in range(6)
        for row in (
            ("beam", "steel", (0, 0, 0), (1.3 * math.cos(i * math.pi / 3), 1.3 * math.sin(i * math.pi / 3), 0), 0.05),
            ("box", "canvas" if i % 2 else "rust",
                (0.92 * math.cos(i * math.pi / 3), 0.92 * math.sin(i * math.pi / 3), 0), (0.8, 0.3, 0.03), (12, 0, 60 * i)))])
    solid = model.material("Windmill", "Scenery")
    rotor = model.node("Sails", mesh=model.mesh("Sails", sails, solid), translation=(0, 4.1, -0.5))
    model.clip("turn", clips.keyed(rotor, [(0, 0, 0, 0)], 6, True, (0, 4.1, -0.5), (0, 0, 60)), "loop", default=True)
    effect = has(
        "CityEffect", center=[0, 2.3, 0], extents=[0.8, 2.3, 0.8], particleName="BattleArmy/FX/dust",
        soundName="selectTower", parentAnimSpeed=[[0, 1, 0, 8], [0.6, 5, 0, 0], [2, 4, -2, -2], [4, 1, 0, 0]])
    files.save(model, file, [model.node("Tower", mesh=model.mesh("Tower", tower, solid)), rotor], extras=effect,
               translation=(13, 0, 24.5))  # behind the wall, where nobody builds

WINDMILL = [
    ("frame", "wood_dark", 0, 0, 1.4, 1.4, 0, 4, 0.14, 0.45), ("box", "wood", (0, 4.05, 0), (0.6, 0.16, 0.6)),
    ("beam", "gun", (0, 4.1, -0.3), (0, 4.1, 0.5), 0.16, None, None, 7), ("box", "orange", (0, 4.1, -0.7), (0.05, 0.5, 0.7)),
    ("tank", 0, 0.9, 0, 0.5, (0.7, 0.8, 0.7)), ("pipe", 0, 0, 0, 0, (0.7, 3.4, 0.7))]

def marker(file, triangles, darkness=0, material="Marker"):
    """Flat colours without light: (corners, colours)."""
    model = files.start(file)
    mesh = model.glow("Marker", triangles, model.material(material, "Flat"), darkness)
    files.save(model, file, [], mesh=mesh)

def jobs():
    for name, (wide, deep, high, rows) in buildings.BUILDINGS.items():
        front = -deep / 2
        aside = wide / 5
        wall = -max((z + d / 2 for _, z, _, d in walls(rows)), default=0)
        work = min(front, wall - 0.6) + 0.3
        spots = [  # who has nothing to do stands around the first one: before the house, not in it
            ("Point_Middle", (0, 0, min(front - 0.2, wall - 1.2)), 0.8), ("Point_Door", (0, 0, front - 0.3), 0, 180),
            ("Point_Work_0", (aside, 0, work), 0), ("Point_Work_1", (-aside, 0, work), 0),
            ("Notif", (0, high + 0.5, 0), 0)]
        yield building, "CitySim/Units/" + name, rows, spots, (wide, high, deep)
        yield shot, "CitySim/Pictures/" + name, rows
    for name in ("hq", "tower"):  # the player's in battles
        joints, _ = machines.UNITS[name]
        yield shot, "CitySim/Pictures/" + name, [row for *_, drawn in joints for row in drawn], "_blue"
    queue = [("Point_Villager_%d" % i, (0.6 * (i % 2) - 0.3, 0, -1.6 - 0.7 * i), 0) for i in range(6)]
    yield building, "CitySim/Units/gate", buildings.GATE, [*queue, ("Point_Top", (-1.5, 3.14, 0), 0, 180), ("Notif", (0, 4.4, 0), 0)], (6, 3.7, 1.2), 0.16, (1, -1)
    for file, rows in grounds.GROUNDS.items():
        yield ground, file, rows
    for file, rows in grounds.ROADS.items():
        yield ground, file, rows, False
    for file, rows in grounds.BLOCKS.items():
        yield block, file, rows
    for file, rows in grounds.SHAPES.items():
        yield see_through, file, rows
    for file, things in grounds.STANDS.items():
        yield stand, file, things
    yield block, "Tests/CollisionMarker/BoneMarker", grounds.BONE, "Glow"
    yield clouds, "CitySim/City/LoadingClouds"
    yield windmill, "CitySim/City/windmill"
    yield stage_light, "BattleArmy/Env/CardSceneLight"
    yield stage_light, "CitySim/City/City_WorkerSceneLight", 25, 155  # it reaches faces below hats

    white, lamp, joint = (1, 1, 1), (1, 0.78, 0.4), (0.13, 0.13, 0.14)
    square = [
        ((-0.5, 0.01, 0.5), (0.5, 0.01, 0.5), (0.5, 0.01, -0.5)), ((-0.5, 0.01, 0.5), (0.5, 0.01, -0.5), (-0.5, 0.01, -0.5))]
    arrow = [((-0.5, 0, 0), (0.1, 0.4, 0), (0.1, -0.4, 0)), ((0.1, 0.15, 0), (0.5, 0.15, 0), (0.5, -0.15, 0)),
             ((0.1, 0.15, 0), (0.5, -0.15, 0), (0.1, -0.15, 0))]  # the game's x runs the other way
    yield marker, "CitySim/City/Footprint", [(corners, [joint] * 3) for corners in square]  # seen between a building's slabs
    yield marker, "CitySim/City/BuildingArrow", [(corners, [lamp] * 3) for corners in arrow]
    yield marker, "CitySim/City/VillagerHighlight", halo((0, 0.03, 0), 0.8, lamp)
    yield marker, "CitySim/Villagers/DropShadow", halo((0, 0.02, 0), 0.45, white), 0.6, "DropShadow"
