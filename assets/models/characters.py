"""Writes people and the dead: for battles, for the city, and as the shooter's targets."""
import clips
import events
import files
import palette
import people
import ragdoll
from files import has
from geometry import Mesh, add, euler, mul, sub, turn
from gltf import halo
from skeleton import JOINTS, NUMBER, REST, SHOULDER, SPREAD

HITS = {  # a target's colliders: joint, place on it, radius, height, roll; the names are keys of "collidersMeta"
    "area": ("ROOTSHJnt", (0, 0.08, 0), 0.6, 2.2, 0),  # is met first, then the others count
    "head": ("head", (0, 0.2, 0.01), 0.19, 0.42, 0),
    "torso": ("chest", (0, 0.05, 0), 0.24, 0.6, 0),
    "armLeft": ("foreL", (0, 0, 0), 0.1, 0.62, SPREAD),
    "armRight": ("foreR", (0, 0, 0), 0.1, 0.62, -SPREAD),
    "legLeft": ("shinL", (0, 0, 0), 0.12, 0.85, 0),
    "legRight": ("shinR", (0, 0, 0), 0.12, 0.85, 0),
}
FIGHTERS = "scout", "guard", "archer", "welder", "medic", "bulwark", "warden", "roamer"  # in card battles
SIZES = {"brute": 1.3, "minigunner": 1.14}  # of targets; the others are as tall as anybody
MEAL = [{"n": "meal", "p": [0, 0, 0.42], "r": [0, 0.7071, 0, 0.7071]}]  # lies across before whoever feeds on it
TAP = {"type": "BoxCollider", "center": [0, 0.9, 0], "size": [0.8, 1.8, 0.8]}  # where the city's people are touched

MUZZLES = {"rifle": 0.66, "long_rifle": 0.92, "minigun": 0.9, "sidearm": 0.26, "sprayer": 0.64}  # from the grip

def gear(model, parts, size):
    """Where a weapon's shots begin, and the shield that stops those of others."""
    below = {"propR": [model.node("muzzle", translation=(0, 0.05 * size, length * size))
                       for part, length in MUZZLES.items() if part in parts]}
    if "wall_shield" in parts:
        larger, tilt = people.SWELL["hand"] * size, euler(0, 0, SPREAD)
        middle = mul(sub((0.2, 0.6, 0.1), add(SHOULDER, people.WRIST)), larger)
        plate = has("BoxCollider", size=[0.66 * larger, 0.08 * larger, 1.16 * larger])
        below["handL"] = [model.node("shield", translation=turn(tilt, middle), rotation=tilt, extras=plate)]
    return below

def colliders(model, parts, size):
    """Nodes by the joint that carries them."""
    below = gear(model, parts, size)
    for title, (joint, at, radius, height, roll) in HITS.items():
        shape = has("CapsuleCollider", radius=radius * size, height=height * size)
        node = model.node(title, translation=mul(at, size), rotation=euler(0, 0, roll) if roll else None, extras=shape)
        below.setdefault(joint, []).append(node)
    below["chest"].append(heart(model))
    return below

def heart(model):
    """Glows through the body while an ability reveals it; off until then."""
    mesh = Mesh()
    for side in (-1, 1):
        mesh.box("red", (0.03 * side, 0.02, 0), (0.075, 0.07, 0.07), (0, 0, 45 * side))
    mesh.box("red", (0, -0.02, 0), (0.075, 0.075, 0.07), (0, 0, 45))
    shape = [{"type": "MeshRenderer", "enabled": False, "castShadows": False}, {"type": "SphereCollider", "radius": 0.09}]
    drawn = model.mesh("Heart", mesh, model.material("Heart", "Glow"))
    return model.node("heart", mesh=drawn, translation=(0.05, 0.06, 0.08), extras={"components": shape})

def take_off(mesh, bones):
    """Two meshes: what moves with these bones alone, and the rest."""
    taken, rest = Mesh(), Mesh()
    for face in mesh.faces:
        (taken if all(bone in bones for bone in face.bones) else rest).faces.append(face)
    return taken, rest

def drop_shadow(model):
    """A dark blob below the figure. The game finds it by the names of node and material."""
    blob = model.glow("DropShadow", halo((0, 0.02, 0), 0.45, (1, 1, 1)), model.material("DropShadow", "Flat"), 0.6)
    return [model.node("DropShadow", mesh=blob)]

def figure(file, shader, row, components=(), is_target=False, has_shadow=False, size=1):
    """Root > first joint, and the node that draws. A shooter's target gets colliders and clips that travel."""
    kind, shape, parts, slots = row
    model = files.start(file)
    mesh = people.build(parts + ["stump"] * is_target, slots, shape).trim().occlude(0.04, ground=False, strength=0.55)
    for face in mesh.faces:
        face.points = [mul(p, size) for p in face.points]
    joints = [(name, parent, mul(at, size)) for name, parent, at in JOINTS]
    nodes, skin = model.skeleton(joints, colliders(model, parts, size), ragdoll.bodies(size)) if is_target else model.skeleton(joints)
    renderer = has("GPUSkinRenderer", projAdjust="Shear", projShearFactor=int(shader == "Unit"), localBoneCalculation=is_target)
    material = model.material("N", shader)

    def drawn(name, mesh, children=()):
        return model.node(
            name, children, mesh=model.mesh(name, mesh, material, NUMBER), skin=skin,
            extras={"components": [*renderer["components"], *components]})
    if is_target:  # a shot can take the head off
        head, rest = take_off(mesh, ("head", "jaw"))
        bodies = [drawn("Body", rest), drawn("Head", head)]
    else:
        bodies = [drawn("Body", mesh, drop_shadow(model) if has_shadow else ())]
    made = {}
    moves = target_clips(kind) if is_target else clips.in_battle(kind) if shader == "Unit" else clips.SETS[kind]
    for clip, source in moves.items():
        if source in made:
            model.alias(clip, made[source])
        else:
            wrap = "loop" if clips.MOTIONS[source[1]].get("loop") else "clamp"
            tracks = [
                (node, path, times, [mul(row, size) for row in rows] if path == "translation" else rows)
                for node, path, times, rows in clips.tracks(*source, nodes, is_target)]
            made[source] = model.clip(clip, tracks, wrap)
    model.alias("Idle_01", 0)
    files.save(model, file, [nodes["WORLDSHJnt"], *bodies])

def target_clips(kind):
    """Without a stance of its own, a motion begins in that of "idle"."""
    own = clips.SETS[kind]
    more = {**clips.TARGET, **clips.TARGET_OWN[kind]}
    return {**own, **{clip: of if isinstance(of, tuple) else (own["idle"][0], of) for clip, of in more.items()}}

def target(file, row):
    name = file.split("/")[-1]
    size, moves = SIZES.get(name.replace("target_", ""), 1), {}
    figure(file, "Skinned", row, is_target=True, size=size)
    for clip, (_, motion) in target_clips(row[0]).items():
        left, up, forward = mul(clips.travel(motion), size)
        moves[clip] = {"rMove": [-left, up, forward]}  # the game's x runs to the right
        if motion == "feed":
            moves[clip]["loc"] = MEAL
        if "turn" in clips.MOTIONS[motion]:
            x, y, z, w = euler(0, clips.MOTIONS[motion]["turn"])
            moves[clip]["rRot"] = [x, -y, -z, w]
    heavy = any(who in name for who in ("brute", "minigunner"))
    heard = {"step": "bruteStep" if heavy else "stepAsphalt", "fall": "bodyFall", "land": "bodyFall"}  # voices: shooter.jsn
    if any(gun in row[2] for gun in MUZZLES):
        heard["flash"] = "BattleArmy/FX/" + ("gas" if "sprayer" in row[2] else "muzzle")
    happens = {clip: events.events(events.moments(motion, heard), heard) for clip, (_, motion) in target_clips(row[0]).items()}
    events.save(name, happens, root="WORLDSHJnt", clips=moves)

def fighter(file, row):
    figure(file, "Unit", row)
    name = file.split("/")[-1]
    events.save(name, events.of_people(name, {clip: motion for clip, (_, motion) in clips.in_battle(row[0]).items()}))

def victim(file, row):
    """Lies around the origin, head to -z, where the dead eat. It has no colliders, or whoever bends over it had cover."""
    _, shape, parts, slots = row
    name, model = file.split("/")[-1], files.start(file)
    mesh, fall = people.build(parts, slots, shape).trim(), clips.MOTIONS["fall_back"]["time"]
    clips.posed(mesh, "calm", "fall_back", fall, (0, 0, 0.72))
    mesh.oval("wound", (0.1, 0.012, 0), (1.1, 0.8), (-90, 20), tone=-0.25)
    drawn = model.mesh(name, mesh.occlude(0.05, strength=0.5), model.material(name, "Standard"))
    files.save(model, file, [model.node("Model", mesh=drawn)])

def wear(file, shape, parts, slots):
    """A part that the game merges into villagers: the same joints in the same order, no clips."""
    name, model = file.split("/")[-1], files.start(file)
    mesh = people.build(parts, slots, shape).trim().occlude(0.04, ground=False, strength=0.4)
    nodes, skin = model.skeleton(JOINTS)
    drawn = model.mesh(name, mesh, model.material("Villager", "Villager/Base"), NUMBER, {"packskin": True})
    files.save(model, file, [nodes["WORLDSHJnt"], model.node(name + "_mesh", mesh=drawn, skin=skin)])

def dressed(file, gender, parts):
    """Someone whom the game puts together from such parts when he comes; nothing of him is drawn here."""
    base = "CitySim/Villagers/" + ("male", "female")[gender]
    moves = [{"asset": base, "clip": clip} for clip in clips.SETS["villager"]]
    setup = has("VillagerMeshSetup", gender=gender, components=list(parts), animations=moves)
    files.save(files.start(file), file, [], extras=setup)

def held(file, part):
    """What villagers work with: its origin lies on the hand's bone "propR", where it is gripped."""
    model = files.start(file)
    mesh = people.build([part], {}, "fit").trim()
    for face in mesh.faces:
        face.points = [sub(point, REST["propR"]) for point in face.points]
    drawn = model.mesh("Held", mesh.occlude(0.03, ground=False), model.material("Held", "Building"))
    files.save(model, file, [model.node("Held", mesh=drawn)])

def side(file, team):
    """The colours of one side, and the material that its units wear."""
    files.write(file + ".png", palette.png(palette.picture(team)))
    material = {"shader": "Unit", "queue": 2010, "values": {"_MainTex": file}}
    files.write("BattleArmy/Units/Materials/N%s.material" % team.title(), material)

def jobs():
    for team in palette.TEAMS:
        yield side, "palette" + team, team
    for name in FIGHTERS:
        yield fighter, "BattleArmy/Units/" + name, people.FIGURES[name]
    for name, row in people.FIGURES.items():
        if row[0] == "zombie":
            yield figure, "CitySim/Units/zombie_" + name, "Villager/Base", row, [TAP], False, True
            yield target, "Shooter/Targets/target_" + name, row
    for name, row in people.VICTIMS.items():
        yield victim, "Shooter/Props/victim_" + name, row
    for name, row in {**people.CROWD, **people.SOLDIERS}.items():
        yield target, "Shooter/Targets/target_" + name, row
    for name in ("sniper", "warden", "medic"):  # who visits the settlement or guards it
        yield figure, "CitySim/Units/" + name, "Villager/Base", people.FIGURES[name], [TAP], False, True
    yield figure, "CitySim/Units/looter", "Villager/Base", people.SOLDIERS["bayoneter"], [TAP], False, True
    for name, row in people.VILLAGERS.items():
        yield figure, "CitySim/Villagers/" + name, "Villager/Base", row, [TAP]
        yield target, "Shooter/Targets/target_survivor_" + name, row
    for name, (gender, *parts) in people.STRANGERS.items():
        yield dressed, "CitySim/Units/" + name, gender, parts
    for part in ("axe", "bat", "rifle", "torch"):
        yield held, "CitySim/Props/held_" + part, part
    for name, row in people.WARDROBE.items():
        yield wear, "CitySim/Villagers/Parts/" + name, *row
