"""What shooter missions need beside people, weapons and levels: things to hide behind and to blow up, scopes, the stage for
weapons on cards, and the camera that rides with the last bullet.
"""
import math
import random

import clips
import files
import places
from files import has
from geometry import Mesh
from scenery import light, stage_lights

def links(a, b, sag, count):
    """A chain that hangs from one place to another."""
    def spot(t):
        return tuple(p + (q - p) * t - (sag * 4 * t * (1 - t) if i == 1 else 0) for i, (p, q) in enumerate(zip(a, b)))
    for i in range(count):
        p, q = spot(i / count), spot((i + 1.3) / count)
        yield "beam", "steel" if i % 2 else "steel_dark", p, q, 0.08 if i % 2 else 0.05, 0.05 if i % 2 else 0.08, None, 5

def girdle(y, radius, count):
    """The same round somebody's hips."""
    at = lambda i: (radius * math.sin(2 * math.pi * i / count), y, 0.85 * radius * math.cos(2 * math.pi * i / count))
    for i in range(count):
        yield "beam", "steel" if i % 2 else "steel_dark", at(i), at(i + 1.2), 0.07, 0.07, None, 5

PROPS = {  # name: (radius and height of the capsule that shots hit; three radii behind it soldiers take cover, rows, and the
    # size of a box that shots hit, too)
    "barrel": (
        0.34, 0.95,
        [
            ("barrel", 0, 0, 0, 0, 1, "red"),
            ("loft", "yellow", 10, [(0, 0.365, 0, 0.298, 0.298), (0, 0.52, 0, 0.298, 0.298)], 1.0, (False, False))]),
    "barrel_wreck": (
        0.4, 0.8,
        [
            ("loft", "rust_dark", 9, [(0, 0, 0, 0.31, 0.31), (0.02, 0.2, 0, 0.3, 0.33), (0.06, 0.34, 0.03, 0.36, 0.3)], 1.0,
                (True, True)),
            ("loft", "ink", 9, [(0.06, 0.34, 0.03, 0.3, 0.25), (0.06, 0.35, 0.03, 0.29, 0.24)]),
            *[
                ("box", "rust", (0.06 + 0.34 * math.cos(a), 0.4, 0.03 + 0.29 * math.sin(a)), (0.05, 0.2, 0.16),
                    (0, -math.degrees(a), -20 - 12 * (a % 2)), None, 0.4) for a in (0.2, 1.1, 2.3, 3.6, 4.4, 5.5)],
            ("box", "rust", (0.52, 0.06, 0.2), (0.34, 0.05, 0.44), (12, 30, 8)),
            ("box", "rust_dark", (-0.4, 0.05, -0.36), (0.4, 0.05, 0.26), (-8, 60, 10))]),
    "cover_crates": (
        0.75, 1.5, [("crate", 8, -0.36, 0, 0, 1.1), ("crate", -14, 0.42, 0, 0.05, 1), ("crate", 24, -0.3, 0.76, 0, 0.9)]),
    "cover_sandbags": (
        0.36, 0.76, [("sandbags", "f", 0, 0.1, 1.9, 4), ("sandbags", "f", 0, -0.25, 1.5, 2)], (1.9, 0.74, 0.6)),
    "stake": (  # behind whoever is chained to it
        0.2, 1.3,
        [
            ("box", "concrete", (0, 0.14, -1), (0.62, 0.28, 0.62), (0, 12, 0), None, 0.8),
            ("beam", "rust_dark", (0, 0.2, -1), (0, 1.42, -1), 0.14, None, None, 8),
            ("beam", "rust", (0, 1.12, -1), (0, 1.24, -1), 0.2, None, None, 8),
            *[("box", "yellow" if i % 2 else "ink", (0.155 * i - 0.23, 0.2, -0.685), (0.155, 0.12, 0.02), (0, 12, 0)) for i in range(4)]]),
    "chains": (0.1, 0.3, [*links((0, 1.18, -0.92), (0, 0.76, -0.27), 0.12, 8), *girdle(0.74, 0.27, 12)]),
    "siren": (  # on a cart: what howls and shines draws the dead
        0.7, 1.5,
        [
            ("box", "wood", (0, 0.5, 0), (1.15, 0.1, 0.75), (0, 0, 0), None, 1), ("box", "rust", (0, 0.42, 0), (1.2, 0.08, 0.12)),
            *[("beam", "rubber", (s * 0.6, 0.3, 0), (s * 0.68, 0.3, 0), 0.6, None, None, 10) for s in (-1, 1)],
            *[("beam", "steel", (s * 0.59, 0.3, 0), (s * 0.69, 0.3, 0), 0.16, None, None, 6) for s in (-1, 1)],
            *[("beam", "wood", (s * 0.3, 0.5, 0.3), (s * 0.24, 0.12, 1.15), 0.06) for s in (-1, 1)],
            ("beam", "wood", (-0.27, 0.13, 1.12), (0.27, 0.13, 1.12), 0.05),
            *[("box", "ink", (x, 0.66, 0.18), (0.3, 0.22, 0.2)) for x in (-0.3, 0.06)],
            *[("box", colour, (x, 0.79, 0.18), (0.05, 0.05, 0.05)) for x, colour in ((-0.38, "red"), (-0.22, "steel_light"), (0.14, "red"))],
            ("beam", "red", (-0.38, 0.8, 0.18), (0, 1.15, -0.1), 0.025, None, None, 4),
            ("beam", "steel_dark", (0, 0.5, -0.1), (0, 1.66, -0.1), 0.09, None, None, 6),
            *[
                ("beam", "red", (s * 0.1, 1.3 + 0.03 * s, -0.1), (s * 0.58, 1.36 + 0.03 * s, -0.1), 0.11, None, None, 9, 0, 3.8)
                for s in (-1, 1)],
            ("beam", "canvas", (0, 1.3, -0.14), (0, 1.3, -0.62), 0.11, None, None, 9, 0, 3.8),
            ("loft", "lamp", 8, [(0, 1.66, -0.1, 0.12, 0.12), (0, 1.78, -0.1, 0.12, 0.12), (0, 1.86, -0.1, 0.06, 0.06)], 1.0,
                (True, True), 0.3),
            ("glow", (0, 1.78, -0.3), 1.3, (1, 0.24, 0.1), 0.8, (-0.35, 0.5, -0.8)),
            ("glow", (0, 0.13, 0), 2.8, (1, 0.24, 0.1), 0.4, (0, 1, 0))]),
}
SCOPES = {  # drawn on the rail, looking along z; the eye is behind them
    "red_dot": (
        (0, 0.045, -0.1),
        [
            ("box", "gun", (0, 0.005, 0), (0.034, 0.014, 0.07)), ("box", "steel_dark", (0, 0.016, -0.022), (0.03, 0.014, 0.03)),
            *[
                ("beam", "steel", (0.024 * math.sin(a), 0.045 + 0.024 * math.cos(a), 0.012),
                    (0.024 * math.sin(b), 0.045 + 0.024 * math.cos(b), 0.012), 0.006, 0.02)
                for a, b in ((math.pi * i / 4, math.pi * (i + 1) / 4) for i in range(8))],
            ("box", "orange", (0.017, 0.014, -0.01), (0.008, 0.008, 0.014))]),
    "scope": (
        (0, 0.045, -0.2),
        [
            *[("box", "gun", (0, 0.014, z), (0.03, 0.032, 0.016)) for z in (-0.04, 0.05)],
            ("beam", "steel_dark", (0, 0.045, -0.1), (0, 0.045, 0.1), 0.034, None, None, 10),
            ("beam", "gun", (0, 0.045, 0.08), (0, 0.045, 0.17), 0.05, None, None, 10, 0, 1.1),
            ("beam", "gun", (0, 0.045, -0.14), (0, 0.045, -0.08), 0.046, None, None, 10),
            ("beam", "denim", (0, 0.045, 0.168), (0, 0.045, 0.172), 0.046, None, None, 10),
            ("beam", "steel", (0, 0.06, 0), (0, 0.078, 0), 0.024, None, None, 8),
            ("beam", "steel", (0.015, 0.045, 0), (0.036, 0.045, 0), 0.024, None, None, 8),
            ("beam", "canvas", (0, 0.045, 0.03), (0, 0.045, 0.045), 0.037, None, None, 10)]),
}

def draw(model, name, rows, cell, shader="Standard"):
    drawn = places.Place(name).draw(rows).trim(0.0003).occlude(cell, ground=cell > 0.05, strength=0.55)
    return model.mesh(name, drawn, model.material(name, shader))

def prop(file, radius, height, rows, box=None):
    """A mesh, and a collider whose name is a key of "collidersMeta"."""
    name, model = file.split("/")[-1], files.start(file)
    shape = has("CapsuleCollider", radius=radius, height=max(height, 2 * radius))
    drawn = places.Place(name).draw(rows)
    solids = [model.node("metal" if "barrel" in file else "solid", translation=(0, height / 2, 0), extras=shape)]
    if box:
        solids.append(model.node("solid", translation=(0, box[1] / 2, 0), extras=has("BoxCollider", size=list(box))))
    files.save(model, file, [model.node("Model", mesh=draw(model, name, rows, 0.1)), *light(model, drawn), *solids])

def scope(file, eye, rows):
    model = files.start(file)
    drawn = draw(model, "Scope", rows, 0.006, "Skinned")
    files.save(model, file, [model.node("Scope", mesh=drawn), model.node("View", translation=eye)])

def slug(file):
    """The last bullet of a mission, seen from beside it; it flies along z. Larger than life, or nobody would see it."""
    model = files.start(file)
    rows = [
        ("beam", "orange", (0, 0, -0.044), (0, 0, -0.036), 0.029, None, None, 12, 0, 1.2),
        ("beam", "orange", (0, 0, -0.036), (0, 0, 0.012), 0.035, None, None, 12),
        ("beam", "rust", (0, 0, 0.012), (0, 0, 0.04), 0.035, None, None, 12, 0, 0.66),
        ("beam", "rust", (0, 0, 0.04), (0, 0, 0.056), 0.023, None, None, 12, 0, 0.25)]
    files.save(model, file, [model.node("Slug", mesh=draw(model, "Slug", rows, 0.006))])

def bullet_mark(file, seed):
    """What a shot leaves on a wall or the road, seen along -z: a dark hole in a chipped spot. It lies a little above the surface."""
    dice, model, mark = random.Random(seed), files.start(file), Mesh()
    for colour, tone, radius, above in (("concrete", 0.12, 0.062, 0.01), ("ink", -0.2, 0.026, 0.014)):
        ways = [2 * math.pi * (i + dice.uniform(-0.3, 0.3)) / 7 for i in range(7)]
        mark.face([(radius * far * math.cos(a), radius * far * math.sin(a), above)
                   for a, far in ((a, dice.uniform(0.7, 1.3)) for a in ways)], colour, tone)
    drawn = model.mesh("Mark", mark, model.material("Mark", "Standard"))
    files.save(model, file, [model.node("Mark", mesh=drawn, extras=has("MeshRenderer", castShadows=False))])

def weapon_stage(file):
    """One camera, and lights that reach its layer alone. Weapons lie at the origin, muzzle to +z."""
    model = files.start(file)
    camera = has(
        "Camera", orthographic=True, size=0.55, near=-10, far=10, clear="Color", background=[0, 0, 0, 0], mask=["RenderTarget"])
    files.save(
        model, file,
        [model.node("Camera", translation=(1, 0, 0), rotation=clips.euler(0, -90), extras=camera), *stage_lights(model, 90)])

# where the camera is, seen from the bullet, which flies along z: (second, x, y, z, field of view)
RIDES = {
    "intro": ("clamp", [(0, -0.12, 0.05, -0.55, 50), (0.5, -0.5, 0.1, -0.1, 42), (1.2, -0.42, 0.16, -0.75, 46)]),
    "flight": ("loop", [(0, -0.42, 0.16, -0.75, 46), (1, -0.36, 0.2, -0.85, 52), (2, -0.42, 0.16, -0.75, 46)]),
    "impact": ("clamp", [(0, -0.42, 0.16, -0.75, 46), (0.5, -1.3, 0.5, 0.3, 40), (1.4, -3, 1.3, -2.2, 55)]),
}

def ride_camera(file):
    """The root itself moves and is the camera; it always looks at the bullet."""
    model = files.start(file)
    root = model.node(file.split("/")[-1], extras=has("Camera", fov=46, near=0.02, clear="Color"))
    for name, (wrap, keys) in RIDES.items():
        count = round(keys[-1][0] * 30)
        times = [keys[-1][0] * i / count for i in range(count + 1)]
        spots = [clips.curve(keys, 4, t, 0) for t in times]
        turns = [
            clips.euler(math.degrees(math.atan2(y, math.hypot(x, z))), math.degrees(math.atan2(-x, -z))) for x, y, z, _ in spots]
        tracks = [(root, "translation", times, [spot[:3] for spot in spots]), (root, "rotation", times, turns)]
        model.clip(name, tracks, wrap, fov={"": [[t, view, 0, 0] for t, _, _, _, view in keys]})
    files.write(file + ".glb", model.file(root))

def jobs():
    for name, row in PROPS.items():
        yield prop, "Shooter/Props/" + name, *row
    for name, row in SCOPES.items():
        yield scope, "Shooter/Scopes/" + name, *row
    yield slug, "Shooter/Props/slug"
    for i in (1, 2, 3):
        yield bullet_mark, "Shooter/Props/bullet_mark_%d" % i, i
    yield weapon_stage, "Shooter/UI3dView/scene"
    yield ride_camera, "Shooter/KillCam/Camera"
