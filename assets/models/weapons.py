"""Weapons and arms for the first-person view, drawn around the grip, muzzle to +z.

Each model is a list of moving pieces; clips move pieces, and "Weapon", which holds them all. Arms are a model
of their own with clips of the same names, so that hands stay on the weapon.
"""
import clips
import files
from files import has
from geometry import Mesh, mix

# rows: ("box", colour, centre, size, angles, taper), ("rod", colour, from, to, thickness, sides, end)
RIFLE = {
    "Body": [
        ("box", "gun", (0, 0.052, 0.09), (0.05, 0.07, 0.36)), ("box", "steel_dark", (0, 0.09, 0.1), (0.036, 0.018, 0.4)),
        *[("box", "gun", (0, 0.102, -0.06 + 0.036 * i), (0.034, 0.01, 0.02)) for i in range(10)],
        ("rod", "steel", (0, 0.056, 0.26), (0, 0.056, 0.54), 0.074, 8, 0.9),
        *[("box", "ink", (s * 0.034, 0.06, 0.31 + 0.052 * i), (0.008, 0.02, 0.034)) for s in (-1, 1) for i in range(4)],
        ("rod", "canvas", (0, 0.056, 0.42), (0, 0.056, 0.475), 0.078, 8, 1),
        ("rod", "canvas_dark", (0, 0.056, 0.45), (0, 0.056, 0.49), 0.08, 8, 0.98),
        ("rod", "gun", (0, 0.056, 0.5), (0, 0.056, 0.74), 0.028, 8, 1),
        ("rod", "steel_dark", (0, 0.056, 0.7), (0, 0.056, 0.8), 0.044, 8, 0.9),
        ("rod", "ink", (0, 0.056, 0.79), (0, 0.056, 0.803), 0.024, 8, 1),
        ("box", "steel_dark", (0, 0.092, 0.6), (0.014, 0.06, 0.03), (0, 0, 0), 0.6),
        ("box", "orange", (0, 0.125, 0.6), (0.006, 0.014, 0.008)),
        *[("box", "steel_dark", (x, 0.114, -0.05), (0.008, 0.034, 0.022)) for x in (-0.014, 0.014)],
        ("box", "steel_dark", (0, 0.102, -0.05), (0.036, 0.012, 0.03)),
        ("box", "wood", (0, 0.034, -0.14), (0.042, 0.068, 0.13), (-4, 0, 0)),
        ("box", "wood", (0, 0.012, -0.27), (0.046, 0.12, 0.2), (-9, 0, 0), 0.92),
        ("box", "rubber", (0, 0.0, -0.378), (0.05, 0.135, 0.03), (-9, 0, 0)),
        ("box", "leather", (0, 0.028, -0.26), (0.052, 0.05, 0.1), (-9, 0, 0)),
        ("box", "wood", (0, -0.045, -0.03), (0.038, 0.12, 0.052), (20, 0, 0), 1.08),
        ("rod", "gun", (0, 0.016, 0.1), (0, -0.03, 0.085), 0.01, 4, 1),
        ("rod", "gun", (0, -0.03, 0.085), (0, -0.03, 0.02), 0.01, 4, 1),
        ("rod", "steel_light", (0, 0.016, 0.05), (0, -0.018, 0.058), 0.011, 4, 0.7),
        ("box", "ink", (-0.026, 0.062, 0.13), (0.004, 0.026, 0.08)),
        *[("box", "canvas", (0.0265, 0.05, 0.12 + 0.014 * i), (0.003, 0.026, 0.005), (0, 0, 8)) for i in range(4)],
        ("box", "canvas", (0.0268, 0.05, 0.141), (0.003, 0.006, 0.062), (24, 0, 0))],
    "Bolt": [
        ("box", "steel_light", (-0.027, 0.063, 0.12), (0.006, 0.022, 0.07)),
        ("rod", "steel_light", (-0.028, 0.063, 0.1), (-0.066, 0.056, 0.094), 0.013, 6, 1),
        ("rod", "gun", (-0.062, 0.057, 0.094), (-0.078, 0.054, 0.092), 0.024, 6, 0.8)],
    "Magazine": [
        ("box", "steel_dark", (0, -0.022, 0.142), (0.034, 0.1, 0.07), (-6, 0, 0)),
        ("box", "steel_dark", (0, -0.1, 0.158), (0.034, 0.085, 0.068), (-17, 0, 0), 1.02),
        ("box", "orange", (0, -0.142, 0.171), (0.037, 0.014, 0.071), (-17, 0, 0))],
}
PISTOL = {
    "Body": [
        ("box", "steel_dark", (0, 0.03, 0.075), (0.028, 0.032, 0.2)),
        ("box", "steel_dark", (0, -0.045, -0.008), (0.03, 0.13, 0.052), (14, 0, 0), 0.96),
        *[("box", "wood", (s * 0.0165, -0.045, -0.01), (0.007, 0.1, 0.042), (14, 0, 0)) for s in (-1, 1)],
        ("rod", "steel_dark", (0, 0.016, 0.105), (0, -0.026, 0.095), 0.009, 4, 1),
        ("rod", "steel_dark", (0, -0.026, 0.096), (0, -0.026, 0.026), 0.009, 4, 1),
        ("rod", "steel_light", (0, 0.014, 0.052), (0, -0.014, 0.06), 0.01, 4, 0.7),
        ("rod", "gun", (0, 0.058, 0.1), (0, 0.058, 0.186), 0.02, 8, 1),
        ("rod", "ink", (0, 0.058, 0.18), (0, 0.058, 0.188), 0.012, 8, 1),
        ("box", "gun", (0, 0.056, -0.042), (0.01, 0.03, 0.014), (-30, 0, 0))],
    "Bolt": [
        ("box", "steel", (0, 0.061, 0.068), (0.031, 0.035, 0.222), (0, 0, 0), 0.94),
        ("box", "ink", (-0.0158, 0.064, 0.09), (0.003, 0.016, 0.045)),
        *[
            ("box", "steel_dark", (s * 0.0155, 0.06, -0.032 + 0.011 * i), (0.003, 0.026, 0.005)) for s in (-1, 1)
            for i in range(4)],
        ("box", "ink", (0, 0.083, -0.03), (0.024, 0.012, 0.014)), ("box", "orange", (0, 0.083, 0.165), (0.006, 0.01, 0.01)),
        ("box", "canvas", (0.016, 0.06, 0.12), (0.002, 0.01, 0.05))],
    "Magazine": [
        ("box", "gun", (0, -0.113, -0.025), (0.034, 0.018, 0.06), (14, 0, 0)),
        ("box", "steel", (0, -0.05, -0.008), (0.02, 0.11, 0.036), (14, 0, 0))],
}
SHOTGUN = {
    "Body": [
        ("box", "gun", (0, 0.045, 0.06), (0.056, 0.088, 0.26)), ("box", "steel_dark", (0, 0.092, 0.06), (0.04, 0.012, 0.24)),
        ("rod", "steel", (0, 0.068, 0.18), (0, 0.068, 0.72), 0.046, 8, 1),
        ("rod", "steel_dark", (0, 0.022, 0.18), (0, 0.022, 0.62), 0.04, 8, 1),
        ("box", "gun", (0, 0.045, 0.6), (0.052, 0.096, 0.03)), ("rod", "ink", (0, 0.068, 0.71), (0, 0.068, 0.723), 0.034, 8, 1),
        ("rod", "orange", (0, 0.094, 0.7), (0, 0.1, 0.7), 0.012, 4, 1),
        ("rod", "wood", (0, 0.022, 0.29), (0, 0.022, 0.5), 0.074, 8, 0.96),
        *[("rod", "wood_dark", (0, 0.022, 0.315 + 0.034 * i), (0, 0.022, 0.325 + 0.034 * i), 0.08, 8, 1) for i in range(5)],
        ("box", "wood", (0, 0.026, -0.13), (0.044, 0.07, 0.15), (-8, 0, 0)),
        ("box", "wood", (0, -0.006, -0.27), (0.048, 0.125, 0.2), (-12, 0, 0), 0.92),
        ("box", "rubber", (0, -0.026, -0.378), (0.052, 0.14, 0.03), (-12, 0, 0)),
        ("box", "wood", (0, -0.045, -0.03), (0.038, 0.12, 0.052), (20, 0, 0), 1.08),
        ("rod", "gun", (0, 0.006, 0.1), (0, -0.034, 0.085), 0.01, 4, 1), ("rod", "gun", (0, -0.034, 0.085), (0, -0.034, 0.02), 0.01, 4, 1),
        ("rod", "steel_light", (0, 0.006, 0.05), (0, -0.02, 0.058), 0.011, 4, 0.7),
        *[("rod", "red", (0.037, 0.03, -0.03 + 0.034 * i), (0.037, 0.078, -0.03 + 0.034 * i), 0.024, 6, 1) for i in range(5)],
        *[("rod", "yellow", (0.037, 0.016, -0.03 + 0.034 * i), (0.037, 0.034, -0.03 + 0.034 * i), 0.026, 6, 1) for i in range(5)]],
    "Bolt": [
        ("box", "steel_light", (-0.029, 0.06, 0.1), (0.006, 0.032, 0.09)),
        ("rod", "steel_light", (-0.03, 0.06, 0.09), (-0.062, 0.056, 0.086), 0.013, 6, 1)],
    "Magazine": [  # a shell on its way into the tube
        ("rod", "red", (0, 0.004, 0.12), (0, 0.004, 0.17), 0.024, 6, 1), ("rod", "yellow", (0, 0.004, 0.105), (0, 0.004, 0.124), 0.026, 6, 1)],
}
PIPE_GUN = {
    "Body": [
        ("rod", "olive", (0, 0.05, -0.09), (0, 0.05, 0.2), 0.068, 8, 1), ("rod", "olive_dark", (0, 0.05, -0.1), (0, 0.05, -0.08), 0.076, 8, 1),
        ("rod", "steel", (0, 0.05, 0.2), (0, 0.05, 0.4), 0.058, 8, 1), ("rod", "gun", (0, 0.05, 0.38), (0, 0.05, 0.46), 0.028, 8, 1),
        ("rod", "ink", (0, 0.05, 0.452), (0, 0.05, 0.463), 0.017, 8, 1),
        *[("box", "ink", (s * 0.027, 0.052, 0.235 + 0.036 * i), (0.006, 0.022, 0.02)) for s in (-1, 1) for i in range(4)],
        ("rod", "red", (0, 0.05, 0.375), (0, 0.05, 0.392), 0.064, 8, 1),
        ("box", "steel_dark", (0, 0.092, -0.06), (0.024, 0.022, 0.016)), ("box", "steel_dark", (0, 0.09, 0.37), (0.008, 0.03, 0.014)),
        ("box", "orange", (0, 0.107, 0.37), (0.006, 0.01, 0.01)),
        ("box", "steel_dark", (0, 0.006, 0.17), (0.044, 0.05, 0.06)),
        ("box", "olive_dark", (0, -0.045, -0.02), (0.036, 0.12, 0.05), (18, 0, 0), 1.05),
        ("rod", "gun", (0, 0.016, 0.09), (0, -0.03, 0.08), 0.01, 4, 1), ("rod", "gun", (0, -0.03, 0.08), (0, -0.03, 0.02), 0.01, 4, 1),
        ("rod", "steel_light", (0, 0.016, 0.05), (0, -0.018, 0.058), 0.011, 4, 0.7),
        *[("rod", "steel", (0, y, -0.09), (0, end, -0.3), 0.013, 5, 1) for y, end in ((0.066, 0.074), (0.034, -0.03))],
        ("box", "rubber", (0, 0.022, -0.305), (0.034, 0.13, 0.02))],
    "Bolt": [
        ("box", "ink", (-0.033, 0.056, 0.09), (0.005, 0.02, 0.1)),
        ("rod", "steel_light", (-0.03, 0.058, 0.11), (-0.064, 0.064, 0.11), 0.014, 6, 1)],
    "Magazine": [
        ("box", "steel_dark", (0, -0.1, 0.17), (0.028, 0.2, 0.042)), ("box", "steel", (0, -0.1, 0.17), (0.031, 0.16, 0.014)),
        ("box", "gun", (0, -0.2, 0.17), (0.034, 0.014, 0.048))],
}
LONG_RIFLE = {
    "Body": [
        ("box", "steel_dark", (0, 0.052, 0.08), (0.046, 0.056, 0.32)), ("rod", "gun", (0, 0.058, 0.22), (0, 0.058, 0.94), 0.032, 8, 0.85),
        ("rod", "steel", (0, 0.058, 0.92), (0, 0.058, 1.02), 0.046, 8, 1), ("rod", "ink", (0, 0.058, 1.01), (0, 0.058, 1.023), 0.022, 8, 1),
        ("box", "wood", (0, 0.026, 0.3), (0.052, 0.056, 0.44), (0, 0, 0), 0.94),
        *[("rod", "canvas", (0, 0.046, z), (0, 0.046, z + 0.034), 0.074, 8, 1) for z in (0.42, 0.47)],
        ("box", "wood", (0, 0.032, -0.13), (0.042, 0.064, 0.14), (-4, 0, 0)),
        ("box", "wood", (0, 0.006, -0.28), (0.046, 0.13, 0.22), (-8, 0, 0), 0.92),
        ("box", "leather", (0, 0.066, -0.26), (0.05, 0.03, 0.14), (-4, 0, 0)),
        ("box", "rubber", (0, -0.008, -0.398), (0.05, 0.145, 0.03), (-8, 0, 0)),
        ("box", "wood", (0, -0.045, -0.03), (0.038, 0.12, 0.052), (20, 0, 0), 1.08),
        ("rod", "gun", (0, 0.016, 0.1), (0, -0.03, 0.085), 0.01, 4, 1), ("rod", "gun", (0, -0.03, 0.085), (0, -0.03, 0.02), 0.01, 4, 1),
        ("rod", "steel_light", (0, 0.016, 0.05), (0, -0.018, 0.058), 0.011, 4, 0.7),
        *[("box", "steel", (0, 0.095, z), (0.022, 0.036, 0.022)) for z in (0.0, 0.16)],
        ("rod", "gun", (0, 0.13, -0.08), (0, 0.13, 0.24), 0.04, 8, 1), ("rod", "gun", (0, 0.13, 0.2), (0, 0.13, 0.31), 0.046, 8, 1.35),
        ("rod", "gun", (0, 0.13, -0.06), (0, 0.13, -0.13), 0.042, 8, 1.2), ("rod", "steel", (0, 0.14, 0.08), (0, 0.166, 0.08), 0.026, 6, 1),
        ("rod", "blue", (0, 0.13, 0.308), (0, 0.13, 0.314), 0.054, 8, 1), ("rod", "blue", (0, 0.13, -0.128), (0, 0.13, -0.134), 0.042, 8, 1)],
    "Bolt": [
        ("rod", "steel_light", (-0.02, 0.066, 0.02), (-0.02, 0.066, 0.14), 0.016, 6, 1),
        ("rod", "steel_light", (-0.022, 0.064, 0.04), (-0.07, 0.04, 0.03), 0.013, 6, 1),
        ("rod", "gun", (-0.066, 0.042, 0.031), (-0.084, 0.032, 0.028), 0.026, 6, 0.8)],
    "Magazine": [
        ("box", "steel_dark", (0, -0.016, 0.142), (0.034, 0.07, 0.08), (-4, 0, 0)),
        ("box", "orange", (0, -0.05, 0.145), (0.037, 0.01, 0.083), (-4, 0, 0))],
}

def forearm(wrist, elbow):
    """Glove cuff, sleeve with a turned hem; the elbow is out of sight."""
    between = lambda t: mix(wrist, elbow, t)
    return [
        ("rod", "leather", wrist, between(0.2), 0.08, 8, 1.1), ("rod", "orange", between(0.13), between(0.19), 0.094, 8, 1),
        ("rod", "olive_dark", between(0.2), between(0.28), 0.112, 8, 1.02), ("rod", "olive", between(0.23), elbow, 0.1, 8, 1.35)]

# the right hand closes around a grip at the origin, the left carries from below (it lies on the +x side)
FIST = [
    ("box", "leather", (-0.028, -0.04, -0.02), (0.03, 0.1, 0.085), (18, 0, 0)),
    ("box", "leather", (0, -0.04, -0.06), (0.075, 0.1, 0.036), (18, 0, 0), 0.9),
    ("rod", "leather", (0.01, 0.0, -0.066), (0.036, 0.012, -0.02), 0.034, 5, 0.9),
    ("rod", "skin_b", (0.035, 0.011, -0.024), (0.034, 0.006, 0.03), 0.028, 5, 0.75)]
for _i in range(4):
    _y, _z = -0.008 - 0.026 * _i, 0.036 - 0.009 * _i
    FIST += [
        ("rod", "leather", (-0.036, _y, _z - 0.05), (-0.034, _y - 0.002, _z + 0.006), 0.029, 5, 0.95),
        ("rod", "leather", (-0.034, _y - 0.002, _z), (0.006, _y - 0.004, _z + 0.014), 0.027, 5, 0.95),
        ("rod", "skin_b", (0.002, _y - 0.004, _z + 0.013), (0.03, _y - 0.005, _z - 0.006), 0.024, 5, 0.8)]
CRADLE = [
    ("box", "leather", (0.002, -0.006, 0), (0.076, 0.034, 0.1), (0, 8, 0), 1.05),
    ("rod", "leather", (0.036, 0.0, -0.03), (0.05, 0.036, 0.004), 0.034, 5, 0.9),
    ("rod", "skin_b", (0.05, 0.034, 0.002), (0.046, 0.064, 0.024), 0.028, 5, 0.75)]
for _i in range(4):
    _z = -0.036 + 0.026 * _i
    CRADLE += [
        ("rod", "leather", (-0.03, -0.006, _z), (-0.046, 0.03, _z + 0.003), 0.029, 5, 0.95),
        ("rod", "skin_b", (-0.046, 0.028, _z + 0.003), (-0.036, 0.066, _z + 0.004), 0.025, 5, 0.8)]
RIGHT = FIST + forearm((-0.004, -0.052, -0.062), (-0.1, -0.26, -0.5))
LEFT = CRADLE + forearm((0.012, -0.014, -0.045), (0.2, -0.25, -0.42))

WEAPONS = {  # pieces, locators, place of the left hand
    "rifle": (
        RIFLE,
        dict(
            muzzleLocator=(0, 0.056, 0.82), muzzleLight=(0, 0.056, 0.9), scopeLocator=(0, 0.13, 0.02),
            attachLocator=(0, 0.02, 0.4)),
        (0, 0.012, 0.4)),
    "pistol": (
        PISTOL,
        dict(
            muzzleLocator=(0, 0.058, 0.2), muzzleLight=(0, 0.058, 0.26), scopeLocator=(0, 0.09, 0.0),
            attachLocator=(0, 0.01, 0.12)),
        (0.012, -0.1, 0.0)),
    "shotgun": (
        SHOTGUN,
        dict(
            muzzleLocator=(0, 0.068, 0.74), muzzleLight=(0, 0.068, 0.82), scopeLocator=(0, 0.12, 0.02),
            attachLocator=(0, 0.0, 0.4)),
        (0, -0.022, 0.4)),
    "smg": (
        PIPE_GUN,
        dict(
            muzzleLocator=(0, 0.05, 0.48), muzzleLight=(0, 0.05, 0.56), scopeLocator=(0, 0.108, 0.0),
            attachLocator=(0, 0.015, 0.3)),
        (0, 0.008, 0.27)),
    "marksman": (
        LONG_RIFLE,
        dict(
            muzzleLocator=(0, 0.058, 1.04), muzzleLight=(0, 0.058, 1.12), scopeLocator=(0, 0.13, -0.14),
            attachLocator=(0, 0.0, 0.4)),
        (0, -0.012, 0.4)),
}
# name: (seconds, wrap, piece: keys (second, x, y, z, pitch, yaw, roll))
CLIPS = {
    "idle": (3.6, "loop", {"Weapon": [(0, 0, 0, 0), (1.8, 0.001, -0.005, 0, 0.5, 0.3)]}),
    "ironIdle": (3.6, "loop", {"Weapon": [(0, 0, 0, 0), (1.8, 0, -0.001, 0, 0.1)]}),
    "equip": (
        0.55, "clamp", {"Weapon": [(0, 0.04, -0.34, -0.1, 46, 20, 30), (0.3, 0, 0.012, 0.01, -5, -2, -3), (0.52, 0, 0, 0)]}),
    "holster": (0.35, "clamp", {"Weapon": [(0, 0, 0, 0), (0.08, 0, 0.01, 0, -4), (0.34, 0.04, -0.36, -0.1, 50, 20, 24)]}),
    "fire": (
        0.3, "clamp",
        {
            "Weapon": [
                (0, 0, 0, 0), (0.035, 0.002, 0.012, -0.062, -5.5, 0.8, 1.5), (0.11, 0, 0.005, -0.02, -2, 0, -0.8),
                (0.28, 0, 0, 0)],
            "Bolt": [(0, 0, 0, 0), (0.03, 0, 0, -0.06), (0.08, 0, 0, 0)],
        }),
    "ironFire": (
        0.26, "clamp",
        {
            "Weapon": [(0, 0, 0, 0), (0.03, 0, 0.004, -0.045, -2), (0.24, 0, 0, 0)],
            "Bolt": [(0, 0, 0, 0), (0.03, 0, 0, -0.06), (0.08, 0, 0, 0)],
        }),
    "chamber": (
        0.7, "clamp",
        {
            "Weapon": [(0, 0, 0, 0), (0.18, -0.01, 0.01, 0, -6, 6, 20), (0.34, -0.01, 0.0, -0.02, -4, 6, 22), (0.66, 0, 0, 0)],
            "Bolt": [(0, 0, 0, 0), (0.2, 0, 0, 0), (0.33, 0, 0, -0.06), (0.42, 0, 0, -0.06), (0.48, 0, 0, 0)],
        }),
    "reload": (
        1.9, "clamp",
        {
            "Weapon": [
                (0, 0, 0, 0), (0.25, -0.01, 0.03, -0.02, -16, 8, 26), (0.42, -0.01, 0.015, -0.02, -13, 8, 28),
                (1.0, -0.01, 0.02, -0.02, -15, 8, 26), (1.12, -0.01, 0.045, -0.02, -18, 8, 24), (1.4, 0, 0.01, -0.02, -6, 4, 12),
                (1.85, 0, 0, 0)],
            "Magazine": [
                (0, 0, 0, 0), (0.34, 0, 0, 0), (0.5, 0, -0.14, -0.01, 10), (0.66, 0.05, -0.5, -0.08, 40),
                (0.8, 0.05, -0.5, -0.08, 0), (1.02, 0, -0.12, 0.0, 6), (1.12, 0, 0, 0)],
            "Left": [
                (0, 0, 0, 0), (0.3, -0.02, -0.12, -0.22), (0.5, -0.02, -0.26, -0.22), (0.68, 0.05, -0.62, -0.3),
                (0.82, 0.05, -0.6, -0.3), (1.02, -0.02, -0.25, -0.22), (1.14, -0.02, -0.12, -0.22), (1.5, 0, 0, 0)],
        }),
    "ironIn": (0.18, "clamp", {"Weapon": [(0, 0, 0, 0), (0.08, 0, 0.004, 0, -1), (0.17, 0, 0, 0)]}),
}

def piece(rows, at=(0, 0, 0)):
    mesh = Mesh().at(at)
    for kind, colour, a, b, *rest in rows:
        if kind == "box":
            mesh.box(colour, a, b, rest[0] if rest else (0, 0, 0), taper=rest[1] if len(rest) > 1 else 1.0)
        else:
            mesh.beam(colour, a, b, rest[0], sides=rest[1], end=rest[2])
    return mesh.at().trim(0.0003).occlude(0.012, ground=False, strength=0.5)

def held(file, pieces, locators, moving, **place):
    """Root > locators, and "Weapon" > moving pieces; with a place, they lie below a node that has it."""
    model = files.start(file)
    material = model.material("Weapon", "Skinned")
    nodes = {title: model.node(title, mesh=model.mesh(title, mesh, material)) for title, mesh in pieces.items()}
    nodes["Weapon"] = model.node("Weapon", list(nodes.values()))
    flash = has("Light", enabled=False, kind="point", color=[1, 0.72, 0.36, 1], intensity=2, range=6)
    children = [nodes["Weapon"]]
    for title, at in locators.items():
        children.append(model.node(title, translation=at, extras=flash if title == "muzzleLight" else None))
    for clip, (time, wrap, moves) in CLIPS.items():
        still = [(0, 0)]
        tracks = [clips.keyed(nodes[title], moves.get(title, still), time, wrap == "loop") for title in moving]
        model.clip(clip, sum(tracks, []), wrap)
    files.save(model, file, [model.node("Shown", children, **place)] if place else children)

def weapon(file, pieces, locators):
    held(file, {title: piece(rows) for title, rows in pieces.items()}, locators, ("Weapon", "Bolt", "Magazine"))

def preview(file, pieces, locators):
    """For cards: turns about its middle, and isn't longer than their window is wide."""
    meshes = {title: piece(rows) for title, rows in pieces.items()}
    ends = [point[2] for mesh in meshes.values() for face in mesh.faces for point in face.points]
    size = min(1, 0.88 / (max(ends) - min(ends)))
    place = dict(translation=(0, 0, -size * (min(ends) + max(ends)) / 2), scale=(size, size, size))
    held(file, meshes, locators, ("Weapon", "Bolt", "Magazine"), **place)

def arms(file, left):
    held(file, {"Right": piece(RIGHT, (0, -0.01, -0.03)), "Left": piece(LEFT, left)}, {}, ("Weapon", "Left"))

def jobs():
    for name, (pieces, locators, left) in WEAPONS.items():
        yield weapon, "Shooter/Weapons/" + name, pieces, locators
        yield preview, "Shooter/UI3dView/UI_" + name, pieces, locators
        yield arms, "Shooter/Weapons/arms_" + name, left
