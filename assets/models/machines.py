"""Units that are no people: machines, a dog, and what a battle is fought for.

All are skinned, since only skinned models get side colours, shear and fading. A unit is a list of joints (name, parent,
place, rows to draw as in places.py) and clips: seconds, wrap, moves and spins by joint. Moves are keys (second, x, y, z,
pitch, yaw, roll), spins degrees a second about x, y, z. All face +z.
"""
import clips
import events
import files
import places
from files import has

ROOT = "WORLDSHJnt"

def stands(height, rows, joints=(), **more):
    """What doesn't walk rises from the ground and sinks back into it."""
    rise = [(0, 0, -height), (0.35, 0, 0.07), (0.5, 0, 0)]
    sink = [(0, 0), (0.1, 0, 0.04, 0, 2, 0, -2), (0.3, 0, -0.1 * height, 0, -2, 0, 3), (1.1, 0, -0.95 * height, 0, 7, 0, 9)]
    usual = {"idle": (1, "loop", {}), "spawn": (0.6, "clamp", {ROOT: rise}), "death": (1.2, "clamp", {ROOT: sink})}
    return [(ROOT, None, (0, 0, 0), rows), *joints], {**usual, **more}

def cycle(time, phase, keys):
    """Keys of one leg, later by a share of the cycle."""
    return sorted((round((t + phase * time) % time, 3), *values) for t, *values in keys)

def struck_at_once(time, start, moves):
    """Moves of a loop from its blow on: a battle counts it when the clip begins."""
    return {name: cycle(time, 1 - start / time, keys) for name, keys in moves.items()}

# the dog -----------------------------------------------------------------------------------------------------
LEGS = [("legFL", 0.12, 0.24, 0), ("legFR", -0.12, 0.24, 0.12), ("legBL", 0.12, -0.3, 0.5), ("legBR", -0.12, -0.3, 0.62)]

def leg(name, x, z):
    knee, back = (x, 0.3, z - 0.03), 0.05 if z < 0 else 0
    return [
        (name, "chest" if z > 0 else "hips", (x, 0.54, z), [("beam", "wood", (x, 0.58, z), knee, 0.14, 0.17, None, 5, 0, 0.65)]),
        (name + "_low", name, knee, [
            ("beam", "wood_dark", knee, (x, 0.04, z - back), 0.085, None, None, 5),
            ("box", "wood_dark", (x, 0.035, z + 0.03 - back), (0.1, 0.07, 0.15))])]

def gait(time, swing, bend):
    """All four legs: stretched forward, down, and bent on the way back to the front."""
    moves = {}
    for name, _, _, phase in LEGS:
        moves[name] = cycle(time, phase, [(0, 0, 0, 0, -swing), (time / 2, 0, 0, 0, swing)])
        moves[name + "_low"] = cycle(time, phase, [(0, 0, 0, 0, 4), (time / 2, 0, 0, 0, 8), (time * 0.75, 0, 0, 0, bend)])
    return moves

def hound():
    joints = [
        (ROOT, None, (0, 0, 0), []),
        ("hips", ROOT, (0, 0.6, -0.2), [("beam", "wood", (0, 0.6, -0.42), (0, 0.6, 0.04), 0.25, 0.27, None, 7, 0, 1.08)]),
        ("chest", "hips", (0, 0.6, 0), [
            ("beam", "wood", (0, 0.6, -0.04), (0, 0.62, 0.36), 0.3, 0.34, None, 7, 0, 0.86),
            ("box", "team", (0, 0.66, 0.12), (0.33, 0.26, 0.17)), ("box", "team_dark", (0, 0.79, 0.12), (0.12, 0.05, 0.12))]),
        ("neck", "chest", (0, 0.68, 0.3), [
            ("beam", "wood", (0, 0.66, 0.26), (0, 0.86, 0.44), 0.2, None, None, 6, 0, 0.85),
            ("beam", "orange", (0, 0.75, 0.34), (0, 0.79, 0.375), 0.22, None, None, 6)]),
        ("head", "neck", (0, 0.86, 0.42), [
            ("box", "wood", (0, 0.91, 0.48), (0.2, 0.18, 0.22), (0, 0, 0), None, 0.85),
            ("box", "wood_dark", (0, 0.87, 0.65), (0.11, 0.1, 0.18), (0, 0, 0), None, 0.8),
            ("box", "ink", (0, 0.9, 0.75), (0.06, 0.045, 0.03)),
            *[
                row for s in (-1, 1)
                for row in (
                    ("box", "wood_dark", (0.08 * s, 1.03, 0.42), (0.06, 0.12, 0.04), (-12, 0, -8 * s), None, 0.5),
                    ("plate", "ink", (0.055 * s, 0.93, 0.593), (0.035, 0.035)))]]),
        ("tail", "hips", (0, 0.66, -0.4),
            [("beam", "wood_dark", (0, 0.64, -0.38), (0, 0.84, -0.62), 0.075, None, None, 5, 0, 0.4)]),
        *[joint for name, x, z, _ in LEGS for joint in leg(name, x, z)]]
    wag = [(0, 0, 0, 0, 0, 0, 24), (0.2, 0, 0, 0, 0, 0, -24)]
    crouch = {name: [(0, 0), (0.18, 0, 0, 0, -26), (0.34, 0, 0, 0, 34), (0.7, 0)] for name in ("legFL", "legFR")}
    return joints, {
        "idle": (
            2.4, "loop",
            {
                "neck": [(0, 0), (0.6, 0, 0, 0, 6, 22), (1.1, 0, 0, 0, 6, 22), (1.6, 0, 0, 0, -6, -18)],
                "chest": [(0, 0), (1.2, 0, -0.01, 0, 1.5)],
                "tail": [(0, 0, 0, 0, 0, 0, 16), (0.6, 0, 0, 0, 0, 0, -16), (1.2, 0, 0, 0, 0, 0, 16), (1.8, 0, 0, 0, 0, 0, -16)],
            }),
        "walk": (0.8, "loop", {**gait(0.8, 22, 40), "neck": [(0, 0, 0, 0, 6), (0.4, 0, 0, 0, 10)]}),
        "run": (
            0.44, "loop",
            {
                **gait(0.44, 44, 78),
                "hips": [(0, 0, 0.05, 0, -9), (0.22, 0, -0.04, 0, 9)],
                "chest": [(0, 0, 0, 0, 10), (0.22, 0, 0, 0, -12)],
                "neck": [(0, 0, 0, 0, 22), (0.22, 0, 0, 0, 30)],
                "tail": [(0, 0, 0, 0, 30), (0.22, 0, 0, 0, 44)],
            }),
        "attack": (
            0.8, "loop",
            struck_at_once(0.8, 0.26, {
                ROOT: [(0, 0), (0.16, 0, -0.03, -0.1), (0.32, 0, 0.1, 0.22, -12), (0.42, 0, 0.06, 0.22, -4), (0.72, 0)],
                **crouch,
                "neck": [
                    (0, 0), (0.16, 0, 0, 0, -24), (0.34, 0, 0, 0, 30), (0.42, 0, 0, 0, 22, 20), (0.5, 0, 0, 0, 22, -20),
                    (0.75, 0)],
            })),
        "victory": (
            0.8, "loop",
            {"neck": [(0, 0, 0, 0, -34), (0.3, 0, 0, 0, -46)], "tail": [*wag, (0.4, *wag[0][1:]), (0.6, *wag[1][1:])]}),
        "death": (
            0.9, "clamp",
            {
                ROOT: [(0, 0), (0.15, 0, 0.06, -0.1, -8), (0.5, 0.3, 0.13, -0.1, 0, 0, 84), (0.6, 0.3, 0.14, -0.1, 0, 0, 90)],
                "neck": [(0, 0), (0.6, 0, 0, 0, 30)],
            }),
        "spawn": (0.5, "clamp", {ROOT: [(0, 0, 0.9, -0.4, 14), (0.28, 0, 0, 0, -6), (0.45, 0)], **crouch}),
        "stun": (
            1.2, "loop",
            {
                "neck": [(0, 0, 0, 0, 24, 0, 20), (0.6, 0, 0, 0, 24, 0, -20)],
                ROOT: [(0, 0, -0.03, 0, 0, 0, 4), (0.6, 0, -0.03, 0, 0, 0, -4)],
            }),
        "knockback": (0.6, "clamp", {ROOT: [(0, 0), (0.12, 0, 0.16, -0.05, -26), (0.3, 0, 0.1, 0, -14), (0.55, 0)]}),
    }

# machines ----------------------------------------------------------------------------------------------------
def drone():
    rotors = [("rotor%d" % i, x, z) for i, (x, z) in enumerate(((0.42, 0.38), (-0.42, 0.38), (0.42, -0.38), (-0.42, -0.38)))]
    joints = [
        (ROOT, None, (0, 0, 0), []),
        ("body", ROOT, (0, 0.3, 0), [
            ("box", "bone", (0, 0.3, 0), (0.42, 0.19, 0.56), (0, 0, 0), None, 0.8),
            ("box", "team", (0, 0.42, -0.1), (0.26, 0.07, 0.2), (0, 0, 0), None, 0.85),
            ("box", "red", (0, 0.3, 0.29), (0.15, 0.11, 0.04)), ("box", "red", (0, 0.42, 0.12), (0.14, 0.05, 0.14), (0, 45, 0)),
            ("beam", "gun", (0, 0.18, 0), (0, 0.18, 0.46), 0.07, None, None, 6),
            ("box", "orange", (0, 0.19, -0.1), (0.16, 0.12, 0.18)),
            *[
                row for _, x, z in rotors
                for row in (
                    ("beam", "steel_dark", (0, 0.33, 0), (x, 0.4, z), 0.075),
                    ("beam", "gun", (x, 0.34, z), (x, 0.47, z), 0.12, None, None, 6))]]),
        *[
            (name, "body", (x, 0.48, z),
                [("box", "ink", (x, 0.48, z), (0.56, 0.02, 0.07)), ("box", "orange", (x, 0.48, z), (0.1, 0.035, 0.1))])
            for name, x, z in rotors]]
    turns = {name: (0, 1800 * (-1) ** i, 0) for i, (name, _, _) in enumerate(rotors)}
    return joints, {
        "idle": (1.2, "loop", {"body": [(0, 0, -0.03, 0, 2, 0, 3), (0.6, 0, 0.04, 0, 0, 0, -3)]}, turns),
        "hover": (1.6, "loop", {"body": [(0, 0, 0.6, 0, 2, 0, 3), (0.8, 0, 0.7, 0, 0, 0, -3)]}, turns),  # on its card
        "run": (0.6, "loop", {"body": [(0, 0, 0, 0, 16, 0, 2), (0.3, 0, 0.02, 0, 18, 0, -2)]}, turns),
        "attack": (0.6, "loop", {"body": [(0, 0, 0, 0, 12), (0.04, 0, 0.01, -0.07, 4), (0.3, 0, 0, 0, 12)]}, turns),
        "death": (
            1.0, "clamp",
            {
                "body": [
                    (0, 0), (0.15, 0, 0.1, 0, 20, 30, 25), (0.75, 0.2, -1.6, 0.2, 50, 160, 50),
                    (0.85, 0.2, -1.5, 0.2, 40, 170, 30), (0.95, 0.2, -1.6, 0.2, 30, 175, 24)],
            }),
        "spawn": (0.6, "clamp", {"body": [(0, 0, 1.6, 0, 10), (0.5, 0, 0, 0)]}, turns),
    }

def turret():
    barrels = [
        row for x in (-0.08, 0.08)
        for row in (
            ("beam", "gun", (x, 0.82, 0.12), (x, 0.82, 0.72), 0.08, None, None, 6),
            ("beam", "steel_dark", (x, 0.82, 0.66), (x, 0.82, 0.78), 0.11, None, None, 6))]
    recoil = [(0, 0), (0.04, 0, 0, -0.12), (0.14, 0, 0, 0), (0.18, 0, 0, -0.12), (0.34, 0, 0, 0)]
    return stands(
        1.1,
        [
            ("frame", "gun", 0, 0, 0.8, 0.8, 0, 0.58, 0.09, 0.22, False), ("box", "steel_dark", (0, 0.58, 0), (0.44, 0.09, 0.44)),
            ("sandbags", "f", 0, 0.36, 0.95, 1)],
        [
            ("turret", ROOT, (0, 0.62, 0), [
                ("box", "yellow", (0, 0.84, -0.04), (0.46, 0.36, 0.52), (0, 0, 0), None, 0.86),
                ("box", "ink", (0, 1.02, -0.06), (0.12, 0.05, 0.36)),
                *[("box", "team", (0.32 * s, 0.86, 0.1), (0.08, 0.48, 0.44), (0, -14 * s, 0)) for s in (-1, 1)],
                ("box", "orange", (0, 0.74, -0.34), (0.2, 0.2, 0.16))]),
            ("barrel", "turret", (0, 0.82, 0.1), barrels)],
        attack=(0.8, "loop", {"barrel": recoil}),
        reload=(0.9, "clamp", {"barrel": [(0, 0), (0.2, 0, 0, -0.05, 24), (0.6, 0, 0, -0.05, 24), (0.85, 0)]}))

def warrig():
    wheels = [("wheel%d" % i, x, z) for i, (x, z) in enumerate(((0.47, 0.6), (-0.47, 0.6), (0.47, -0.6), (-0.47, -0.6)))]
    joints = [
        (ROOT, None, (0, 0, 0), []),
        ("body", ROOT, (0, 0.4, 0), [
            ("box", "steel_dark", (0, 0.42, 0), (0.8, 0.26, 1.9)),
            ("box", "rust", (0, 0.64, 0.58), (0.86, 0.24, 0.66), (4, 0, 0), None, 0.94),
            ("box", "ink", (0, 0.9, -0.1), (0.82, 0.34, 0.86), (0, 0, 0), None, 0.84),
            ("box", "team", (0, 1.09, -0.1), (0.78, 0.08, 0.8)), ("box", "rust_dark", (0, 0.62, -0.72), (0.88, 0.3, 0.5)),
            ("barrel", 0, 0.2, 0.74, -0.74, 0.42, "orange"), ("crate", 10, -0.2, 0.74, -0.74, 0.45),
            *[
                row for s in (-1, 1)
                for row in (
                    ("box", "team", (0.47 * s, 0.68, -0.1), (0.07, 0.34, 0.78)),
                    ("beam", "gun", (0.4 * s, 0.7, -0.45), (0.42 * s, 1.35, -0.5), 0.09, None, None, 6),
                    ("box", "lamp", (0.3 * s, 0.68, 0.93), (0.15, 0.12, 0.05)))],
            ("box", "steel_light", (0, 0.4, 1.08), (1.24, 0.46, 0.1), (-20, 0, 0)),
            ("box", "yellow", (0, 0.56, 1.04), (1.26, 0.09, 0.12), (-20, 0, 0)),
            *[
                ("beam", "steel", (x, 0.36, 1.1), (x, 0.34, 1.42), 0.1, None, None, 4, 0, 0.1)
                for x in (-0.5, -0.25, 0, 0.25, 0.5)]]),
        *[
            (name, ROOT, (x, 0.27, z), [
                ("beam", "rubber", (x - 0.1, 0.27, z), (x + 0.1, 0.27, z), 0.54, None, None, 9),
                ("box", "steel_light", (x, 0.27, z), (0.23, 0.2, 0.2)), ("box", "steel", (x, 0.27, z), (0.215, 0.34, 0.1))])
            for name, x, z in wheels]]
    rolls = {name: (480, 0, 0) for name, _, _ in wheels}
    return joints, {
        "idle": (
            0.6, "loop", {"body": [(0, 0, 0, 0, 0, 0, 0.5), (0.15, 0, 0.012), (0.3, 0, 0, 0, 0, 0, -0.5), (0.45, 0, 0.012)]}),
        "run": (
            0.75, "loop",
            {"body": [(0, 0, 0, 0, -2, 0, 1), (0.2, 0, 0.04, 0, 1), (0.4, 0, 0, 0, -2, 0, -1.5), (0.6, 0, 0.03, 0, 1)]}, rolls),
        "attack": (
            0.75, "loop",
            struck_at_once(0.75, 0.18, {
                ROOT: [(0, 0), (0.12, 0, 0, -0.3), (0.24, 0, 0, 0.3), (0.6, 0)],
                "body": [(0, 0), (0.12, 0, 0.02, 0, -6), (0.24, 0, 0.03, 0, 6), (0.6, 0)],
            }), rolls),
        "death": (
            1.0, "clamp",
            {
                ROOT: [
                    (0, 0), (0.2, 0, 0.45, 0, -14, 0, 24), (0.5, 0.1, 0.12, 0, 0, 0, 12), (0.62, 0.1, 0.05, 0, 4, 0, 8),
                    (0.8, 0.1, -0.04, 0, 4, 0, 7)],
            }),
        "spawn": (0.6, "clamp", {ROOT: [(0, 0, 0, -1.6, -4), (0.45, 0, 0, 0.05, 3), (0.58, 0)]}, rolls),
    }

# what is placed, thrown and fought for -----------------------------------------------------------------------
def banner():
    side = lambda z, yaw: ("plate", "canvas", (0.32, 2.02, z), (0.24, 0.24), (0, yaw, 45))
    return stands(
        2.4,
        [
            ("sandbags", "f", 0, 0, 0.9, 1), ("sandbags", "r", 0, 0, 0.9, 1, 0.19),
            ("beam", "wood_dark", (0, 0, 0), (0, 2.5, 0), 0.09, None, None, 6),
            ("box", "lamp", (0, 2.54, 0), (0.12, 0.12, 0.12), (0, 45, 0))],
        [
            ("flag", ROOT, (0, 2, 0), [("box", "team", (0.34, 2.02, 0), (0.62, 0.7, 0.04)), side(0.03, 0), side(-0.03, 180)]),
            ("flag_end", "flag", (0.64, 2, 0),
                [
                    ("box", "team", (0.86, 2.02, 0), (0.46, 0.56, 0.035)),
                    ("box", "team_dark", (1.08, 2.02, 0), (0.08, 0.58, 0.04))])],
        idle=(
            1.6, "loop",
            {
                "flag": [(0, 0, 0, 0, 0, 12), (0.8, 0, 0, 0, 0, -12)],
                "flag_end": [(0, 0, 0, 0, 0, -22), (0.4, 0, 0, 0, 0, 18), (0.8, 0, 0, 0, 0, 22), (1.2, 0, 0, 0, 0, -18)],
            }))

def nest():
    claw = lambda x, y, z: [
        ("beam", "rot", (x, y, z), (x * 1.2, y + 0.14, z + s * 0.07), 0.05, None, None, 4, 0, 0.4) for s in (-1, 0, 1)]
    arm = lambda x, z: [("beam", "rot", (x, 0.45, z), (x, 0.98, z), 0.12, None, None, 5, 0, 0.7), *claw(x, 0.96, z)]
    reach = lambda a: [
        (0, 0, 0, 0, a, 0, -a), (0.5, 0, 0.1, 0, -a, 0, a), (1.1, 0, -0.08, 0, a, 0, a), (1.6, 0, 0.06, 0, -a, 0, -a)]
    return stands(
        0.9,
        [
            ("loft", "earth_dark", 9, [(0, 0, 0, 1.02, 1.0), (0, 0.34, 0, 0.82, 0.8), (0, 0.55, 0, 0.56, 0.54)]),
            ("loft", "ink", 9, [(0, 0.52, 0, 0.44, 0.42), (0, 0.57, 0, 0.42, 0.4)]),
            ("box", "wood", (0.66, 0.42, 0.3), (0.7, 0.06, 0.18), (10, 30, -28)),
            ("box", "wood_dark", (-0.6, 0.42, -0.36), (0.8, 0.06, 0.16), (-10, 40, 30)),
            ("box", "concrete", (-0.55, 0.36, 0.5), (0.34, 0.44, 0.12), (-14, 20, 6)),
            ("box", "bone", (0.4, 0.42, 0.62), (0.2, 0.17, 0.19), (10, 20, 0)),
            *[("plate", "ink", (0.4 + x, 0.43, 0.725), (0.05, 0.05)) for x in (-0.04, 0.05)],
            ("beam", "bone", (-0.1, 0.4, 0.72), (0.2, 0.36, 0.78), 0.05),
            ("box", "team", (-0.55, 0.6, 0.5), (0.36, 0.1, 0.14), (-14, 20, 6))],
        [
            ("armA", ROOT, (0.18, 0.45, 0.08), arm(0.18, 0.08)), ("armB", ROOT, (-0.2, 0.45, -0.1), arm(-0.2, -0.1)),
            ("armC", ROOT, (-0.04, 0.45, 0.24), arm(-0.04, 0.24))],
        idle=(2.2, "loop", {"armA": reach(16), "armB": reach(-22), "armC": reach(12)}))

def gate():
    """Two cells wide; the wings open towards what stands before it."""
    wing = lambda s: [
        ("box", "steel_dark", (0.37 * s, 0.68, 0), (0.7, 1.16, 0.1)),
        *[("box", "yellow" if i % 2 else "ink", (s * (0.1 + 0.14 * i), 0.74, 0), (0.14, 0.2, 0.13)) for i in range(5)],
        ("box", "steel", (0.37 * s, 1.2, 0), (0.72, 0.08, 0.13)), ("box", "steel", (0.37 * s, 0.2, 0), (0.72, 0.08, 0.13))]
    opened, swing = 100, [(0, 0), (0.35, 0.75), (0.6, 1)]
    moves = lambda keys: {"wing%d" % i: [(t, 0, 0, 0, 0, s * opened * share) for t, share in keys] for i, s in ((0, 1), (1, -1))}
    return stands(
        1.8,
        [
            *[
                row for s in (-1, 1)
                for row in (
                    ("box", "concrete", (0.87 * s, 0.75, 0), (0.26, 1.5, 0.6)),
                    ("box", "team", (0.87 * s, 1.56, 0), (0.3, 0.12, 0.66)),
                    ("box", "lamp", (0.87 * s, 1.7, 0), (0.14, 0.16, 0.14)))]],
        [
            ("wing0", ROOT, (0.74, 0, 0), [shifted(row, 0.74) for row in wing(-1)]),
            ("wing1", ROOT, (-0.74, 0, 0), [shifted(row, -0.74) for row in wing(1)])],
        open=(0.6, "clamp", moves(swing)), close=(0.6, "clamp", moves([(0.6 - t, share) for t, share in reversed(swing)])))

def shifted(row, x):
    return (*row[:2], (row[2][0] + x, *row[2][1:]), *row[3:])

def watchman(y):
    """Stands on a tower, as tall as those who fight below: only head, shoulders and gun are seen."""
    return [
        ("loft", "denim_dark", 7, [(0, y, 0, 0.24, 0.18), (0, y + 0.85, 0, 0.26, 0.2)]),
        ("loft", "team", 8, [
            (0, y + 0.8, 0, 0.27, 0.21), (0, y + 1.3, 0.01, 0.36, 0.25), (0, y + 1.52, 0, 0.34, 0.22), (0, y + 1.62, 0, 0.14, 0.13)]),
        *[
            ("beam", "team_dark", (0.36 * s, y + 1.46, 0), (0.12 * s, y + 1.2, 0.56 - 0.16 * s), 0.17, None, None, 6)
            for s in (-1, 1)],
        ("loft", "skin_b", 8, [(0, y + 1.6, 0.02, 0.15, 0.15), (0, y + 1.82, 0.02, 0.23, 0.24), (0, y + 2.0, 0, 0.22, 0.23)]),
        ("loft", "hat_steel_light", 8, [
            (0, y + 1.9, -0.02, 0.29, 0.31), (0, y + 1.95, -0.02, 0.27, 0.29), (0, y + 2.12, -0.02, 0.24, 0.26),
            (0, y + 2.26, -0.02, 0.12, 0.13)]),
        ("beam", "gun", (0, y + 1.24, 0.2), (0, y + 1.2, 1.45), 0.13, None, None, 6),
        ("box", "steel_dark", (0, y + 1.22, 0.35), (0.16, 0.2, 0.56))]

def tower():
    floor = 1.72
    return stands(
        4.1,
        [
            ("slab", 1.96, 1.96, "concrete"), ("frame", "wood_dark", 0, 0, 1.66, 1.66, 0, floor - 0.1, 0.19, 0.04),
            ("box", "wood", (0, floor - 0.06, 0), (1.9, 0.12, 1.9)), ("rail", "team", 0, 0, 1.84, 1.84, floor, 0.62, "wood_dark"),
            *[("box", "wood_dark", (x, floor + 0.01, 0), (0.04, 0.02, 1.7)) for x in (-0.45, 0, 0.45)],
            ("ladder", "r", 0.4, 0, 0.84, (0.9, 0.8, 1)), ("sandbags", "f", 0, 0.86, 1.6, 2),
            ("beam", "wood_dark", (0.84, floor, -0.84), (0.84, floor + 1.9, -0.84), 0.09, None, None, 6),
            ("box", "team", (0.5, floor + 1.66, -0.84), (0.66, 0.42, 0.04)),
            ("box", "team_dark", (0.2, floor + 1.66, -0.84), (0.07, 0.44, 0.05))],
        [("gun", ROOT, (0, floor, 0), watchman(floor))],
        attack=(0.8, "loop", {"gun": [(0, 0), (0.05, 0, 0, -0.1, -4), (0.35, 0)]}))

def hall():
    window = (0.85, 0.85, 1)
    return stands(
        3.4,
        [
            ("slab", 3.94, 3.94, "concrete"), ("hut", "steel", 0, -0.35, 3.1, 2.6, 0.08, 1.75),
            ("vault", "team", 0, -0.35, 3.2, 2.7, 1.8, 1.15, "wood"), ("door", "f", -0.42, 0.08, 0.97, (0.8, 0.95, 1), "orange"),
            ("door", "f", 0.42, 0.08, 0.97, (0.8, 0.95, 1), "orange"), ("board", "f", 0, 2.16, 1.08, (0.8, 0.8, 1)),
            ("window", "f", -1.15, 1.15, 0.97, window), ("window", "f", 1.15, 1.15, 0.97, window),
            ("window", "r", -0.3, 1.15, 1.57, window), ("window", "r", 0.9, 1.15, 1.57, window),
            ("mast", 0, -0.9, 2.6, -1.1, (0.8, 0.5, 0.8)), ("pipe", 0, 0.9, 2.3, -1, (0.9, 0.9, 0.9)),
            ("sandbags", "f", -1.3, 1.6, 1.1, 2), ("sandbags", "f", 1.3, 1.6, 1.1, 2), ("crate", 12, 1.75, 0, 0.75, 0.6),
            ("barrel", 0, -1.75, 0, 0.8, 0.8, "denim"), ("banner", "f", -1.75, 1.9, 0.98, (0.6, 0.9, 1), "team"),
            # its owner looks at the back
            ("door", 180, 0, 0.08, -1.69, (0.95, 0.9, 1), "orange"), ("lantern", 180, 0, 1.95, -1.74, 1.2),
            *[("window", 180, x, 1.15, -1.68, window) for x in (-1.05, 1.05)], ("window", 180, 0, 2.36, -1.74, (1.1, 0.7, 1)),
            *[("box", "steel_dark", (x, 0.98, -1.68), (0.1, 1.75, 0.08)) for x in (-1.5, -0.58, 0.58, 1.5)],
            ("box", "team", (0, 1.72, -1.72), (3.1, 0.14, 0.1)), ("crate", 24, 1.2, 0, -1.85, 0.6), ("tyres", 0, -1.2, 0, -1.85, 0.7)])

UNITS = {
    "hound": hound(),
    "drone": drone(),
    "turret": turret(),
    "warrig": warrig(),
    "banner": banner(),
    "nest": nest(),
    "wallgate": gate(),
    "tower": tower(),
    "hq": hall(),
    "mine": stands(
        0.3,
        [
            ("loft", "gun", 8, [(0, 0, 0, 0.3, 0.3), (0, 0.1, 0, 0.28, 0.28), (0, 0.17, 0, 0.14, 0.14)]),
            ("loft", "team", 8, [(0, 0.05, 0, 0.31, 0.31), (0, 0.09, 0, 0.305, 0.305)]),
            ("box", "red", (0, 0.2, 0), (0.1, 0.08, 0.1), (0, 0, 0), None, 1, 0.2),
            *[
                ("beam", "steel_light", (x, 0.12, z), (x * 1.3, 0.26, z * 1.3), 0.04)
                for x, z in ((0.17, 0), (-0.17, 0), (0, 0.17), (0, -0.17))]]),
    "wall": stands(
        1.4,
        [
            ("hut", "steel", 0, 0, 0.92, 0.92, 0, 1, 0.16), ("box", "team", (0, 1.04, 0), (1, 0.1, 1)),
            ("sandbags", "f", 0, 0.2, 0.95, 1, 1.09), ("sandbags", "f", 0, -0.2, 0.95, 1, 1.09)]),
    "barricade": stands(
        1.1,
        [
            ("sandbags", "f", 0, 0.1, 0.95, 2), ("spikes", 0, 0, 0, 0, (0.55, 0.8, 0.62)),
            ("box", "team", (0, 0.62, 0.14), (0.98, 0.16, 0.08), (0, 0, 4))]),
    "firebomb": (
        [
            (ROOT, None, (0, 0, 0), [  # a bottle
                ("loft", "green", 8,
                    [(0, -0.24, 0, 0.12, 0.12), (0, 0.04, 0, 0.13, 0.13), (0, 0.16, 0, 0.05, 0.05), (0, 0.28, 0, 0.05, 0.05)]),
                ("box", "canvas", (0, 0.32, 0), (0.08, 0.12, 0.08)),
                ("loft", "orange", 5, [(0, 0.34, 0, 0.09, 0.09), (0, 0.42, 0, 0.1, 0.1), (0.03, 0.62, 0, 0.01, 0.01)], 1,
                    (True, True), 0.3)])],
        {"idle": (2.4, "loop", {ROOT: [(0, 0, 0.55, 0, 0, 0, 8), (1.2, 0, 0.62, 0, 0, 0, 4)]})}),
}

def unit(file, joints, motions):
    model, drawn = files.start(file), places.Place(file)
    for name, _, _, rows in joints:
        first = len(drawn.faces)
        drawn.draw(rows)
        for face in drawn.faces[first:]:
            face.bones = [name] * len(face.points)
    drawn.trim().occlude(0.08, strength=0.55)

    numbers = {name: i for i, (name, *_) in enumerate(joints)}
    nodes, skin = model.skeleton([joint[:3] for joint in joints])
    renderer = has("GPUSkinRenderer", projAdjust="Shear", projShearFactor=1)
    body = model.node("Body", mesh=model.mesh("Body", drawn, model.material("N", "Unit"), numbers), skin=skin, extras=renderer)
    parents = {name: at for name, _, at, _ in joints}
    for clip, (time, wrap, moves, *spins) in motions.items():
        spins = spins[0] if spins else {}
        tracks = []
        for name, parent, at, _ in joints:
            place = tuple(a - b for a, b in zip(at, parents[parent])) if parent else at
            tracks += clips.keyed(nodes[name], moves.get(name, [(0, 0)]), time, wrap == "loop", place, spins.get(name, (0, 0, 0)))
        model.clip(clip, tracks, wrap)
    model.alias("Idle_01", list(motions).index("idle"))
    files.save(model, file, [nodes[ROOT], body])
    name = file.split("/")[-1]
    events.save(name, events.of_machine(name, motions))

def jobs():
    for name, (joints, motions) in UNITS.items():
        yield unit, "BattleArmy/Units/" + name, joints, motions
