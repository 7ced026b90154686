"""Weapons and arms for the first-person view, drawn around the grip, muzzle to +z.

Each model is a list of moving pieces; clips move pieces, and "Weapon", which holds them all. The arms are one model for all
weapons, with a set of clips for each ("pistol_reload"): its hands lie where that weapon has its grip, forend and magazine.
"""
import clips
import files
from files import has
from geometry import Mesh, euler, mix, turn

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
        *[("box", "steel_dark", (x, 0.114, 0.17), (0.008, 0.034, 0.022)) for x in (-0.014, 0.014)],
        ("box", "steel_dark", (0, 0.102, 0.17), (0.036, 0.012, 0.03)),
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
        ("box", "ink", (0, 0.08, -0.03), (0.026, 0.006, 0.014)),
        *[("box", "ink", (x, 0.087, -0.03), (0.008, 0.01, 0.014)) for x in (-0.009, 0.009)],
        ("box", "orange", (0, 0.085, 0.165), (0.005, 0.014, 0.01)),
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
        ("box", "steel_dark", (0, 0.112, 0.69), (0.008, 0.05, 0.016), (0, 0, 0), 0.7), ("box", "orange", (0, 0.14, 0.69), (0.007, 0.012, 0.01)),
        ("box", "steel_dark", (0, 0.103, 0.13), (0.044, 0.014, 0.03)),
        *[("box", "steel_dark", (x, 0.124, 0.13), (0.007, 0.042, 0.018)) for x in (-0.018, 0.018)],
        ("box", "wood", (0, 0.026, -0.13), (0.044, 0.07, 0.15), (-8, 0, 0)),
        ("box", "wood", (0, -0.006, -0.27), (0.048, 0.125, 0.2), (-12, 0, 0), 0.92),
        ("box", "rubber", (0, -0.026, -0.378), (0.052, 0.14, 0.03), (-12, 0, 0)),
        ("box", "wood", (0, -0.045, -0.03), (0.038, 0.12, 0.052), (20, 0, 0), 1.08),
        ("rod", "gun", (0, 0.006, 0.1), (0, -0.034, 0.085), 0.01, 4, 1), ("rod", "gun", (0, -0.034, 0.085), (0, -0.034, 0.02), 0.01, 4, 1),
        ("rod", "steel_light", (0, 0.006, 0.05), (0, -0.02, 0.058), 0.011, 4, 0.7),
        *[("rod", "red", (0.037, 0.03, -0.03 + 0.034 * i), (0.037, 0.078, -0.03 + 0.034 * i), 0.024, 6, 1) for i in range(5)],
        *[("rod", "yellow", (0.037, 0.016, -0.03 + 0.034 * i), (0.037, 0.034, -0.03 + 0.034 * i), 0.026, 6, 1) for i in range(5)]],
    "Bolt": [  # the pump
        ("rod", "wood", (0, 0.022, 0.29), (0, 0.022, 0.5), 0.074, 8, 0.96),
        *[("rod", "wood_dark", (0, 0.022, 0.315 + 0.034 * i), (0, 0.022, 0.325 + 0.034 * i), 0.08, 8, 1) for i in range(5)],
        ("box", "steel_light", (-0.029, 0.06, 0.1), (0.006, 0.032, 0.09))],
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
        ("box", "steel_dark", (0, 0.086, 0.12), (0.03, 0.012, 0.016)),
        *[("box", "steel_dark", (x, 0.114, 0.12), (0.007, 0.05, 0.016)) for x in (-0.014, 0.014)],
        ("box", "steel_dark", (0, 0.102, 0.37), (0.008, 0.056, 0.014), (0, 0, 0), 0.7),
        ("box", "orange", (0, 0.133, 0.37), (0.006, 0.01, 0.01)),
        ("box", "steel_dark", (0, 0.006, 0.17), (0.044, 0.05, 0.06)),
        ("box", "olive_dark", (0, -0.045, -0.02), (0.036, 0.12, 0.05), (18, 0, 0), 1.05),
        ("rod", "gun", (0, 0.016, 0.09), (0, -0.03, 0.08), 0.01, 4, 1), ("rod", "gun", (0, -0.03, 0.08), (0, -0.03, 0.02), 0.01, 4, 1),
        ("rod", "steel_light", (0, 0.016, 0.05), (0, -0.018, 0.058), 0.011, 4, 0.7),
        *[("rod", "steel", (0, y, -0.09), (0, end, -0.3), 0.013, 5, 1) for y, end in ((0.056, 0.012), (0.03, -0.09))],
        ("box", "rubber", (0, -0.04, -0.305), (0.034, 0.13, 0.02))],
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
        ("rod", "steel_light", (0, 0.016, 0.05), (0, -0.018, 0.058), 0.011, 4, 0.7)],
    "Bolt": [
        ("rod", "steel_light", (-0.02, 0.066, 0.02), (-0.02, 0.066, 0.14), 0.016, 6, 1),
        ("rod", "steel_light", (-0.022, 0.064, 0.04), (-0.07, 0.04, 0.03), 0.013, 6, 1),
        ("rod", "gun", (-0.066, 0.042, 0.031), (-0.084, 0.032, 0.028), 0.026, 6, 0.8)],
    "Magazine": [
        ("box", "steel_dark", (0, -0.016, 0.142), (0.034, 0.07, 0.08), (-4, 0, 0)),
        ("box", "orange", (0, -0.05, 0.145), (0.037, 0.01, 0.083), (-4, 0, 0))],
}

OPTICS = [  # what is mounted on the long arm for good
    *[("box", "steel", (0, 0.095, z), (0.022, 0.036, 0.022)) for z in (0.0, 0.16)],
    ("rod", "gun", (0, 0.13, -0.08), (0, 0.13, 0.24), 0.04, 8, 1), ("rod", "gun", (0, 0.13, 0.2), (0, 0.13, 0.31), 0.046, 8, 1.35),
    ("rod", "gun", (0, 0.13, -0.06), (0, 0.13, -0.13), 0.042, 8, 1.2), ("rod", "steel", (0, 0.14, 0.08), (0, 0.166, 0.08), 0.026, 6, 1),
    ("rod", "blue", (0, 0.13, 0.308), (0, 0.13, 0.314), 0.054, 8, 1), ("rod", "blue", (0, 0.13, -0.128), (0, 0.13, -0.134), 0.042, 8, 1)]
RAIL = [("box", "gun", (0, 0.086, 0.05), (0.026, 0.014, 0.2)), *[
    ("box", "steel_dark", (0, 0.096, -0.03 + 0.032 * i), (0.028, 0.008, 0.016)) for i in range(6)]]
REVOLVER = {
    "Body": [
        ("box", "steel", (0, 0.096, 0.045), (0.02, 0.012, 0.13)), ("box", "steel", (0, 0.018, 0.045), (0.024, 0.016, 0.13)),
        ("box", "steel", (0, 0.055, -0.02), (0.036, 0.084, 0.026), (0, 0, 0), 0.8),
        ("box", "steel", (0, 0.056, 0.108), (0.026, 0.086, 0.018)),
        ("rod", "steel_light", (0, 0.074, 0.11), (0, 0.074, 0.29), 0.031, 8, 1),
        ("rod", "ink", (0, 0.074, 0.285), (0, 0.074, 0.292), 0.018, 8, 1),
        ("box", "steel", (0, 0.05, 0.19), (0.016, 0.024, 0.15)), ("box", "steel_dark", (0, 0.093, 0.2), (0.01, 0.01, 0.17)),
        ("box", "orange", (0, 0.105, 0.27), (0.005, 0.016, 0.022)), *[("box", "ink", (x, 0.107, -0.01), (0.007, 0.012, 0.01)) for x in (-0.0085, 0.0085)],
        ("box", "rust", (0, -0.048, -0.012), (0.034, 0.13, 0.05), (16, 0, 0), 0.86),
        ("box", "rust_dark", (0, -0.108, -0.032), (0.038, 0.026, 0.058), (16, 0, 0)),
        *[("box", "lamp", (s * 0.0185, -0.03, -0.006), (0.003, 0.012, 0.012), (16, 0, 0)) for s in (-1, 1)],
        ("rod", "steel", (0, 0.012, 0.105), (0, -0.026, 0.095), 0.009, 4, 1),
        ("rod", "steel", (0, -0.026, 0.096), (0, -0.026, 0.026), 0.009, 4, 1),
        ("rod", "steel_light", (0, 0.014, 0.052), (0, -0.014, 0.06), 0.01, 4, 0.7)],
    "Bolt": [("box", "steel_dark", (0, 0.088, -0.046), (0.01, 0.04, 0.014), (-38, 0, 0), 1.2)],
    "Magazine": [  # the arm on which it swings out, and what pushes the cases out
        ("box", "steel", (0.003, 0.036, 0.0955), (0.018, 0.056, 0.007), (0, 0, 8)),
        ("rod", "steel_light", (0, 0.057, 0.092), (0, 0.057, 0.15), 0.01, 6, 1),
        ("rod", "gun", (0, 0.057, 0.004), (0, 0.057, 0.092), 0.066, 8, 1), ("rod", "yellow", (0, 0.057, -0.002), (0, 0.057, 0.005), 0.056, 8, 1),
        *[("box", "steel_dark", (0.031 * x, 0.057 + 0.031 * y, 0.062), (0.012, 0.012, 0.05), (0, 0, 45)) for x, y in ((1, 0), (-1, 0), (0.6, 0.8), (-0.6, 0.8))]],
}

def painted(pieces, colours, **more):
    """The same weapon in other colours, with more on some of its pieces."""
    return {title: [(kind, colours.get(colour, colour), *rest) for kind, colour, *rest in rows + more.get(title, [])]
            for title, rows in pieces.items()}

GREEN = {"wood": "olive", "canvas": "red", "canvas_dark": "rust_dark", "leather": "olive_dark"}
GOLD = {"steel": "yellow", "steel_dark": "wood_dark", "wood": "wood_dark", "canvas": "ink"}

def forearm(wrist, elbow):
    """Glove cuff, sleeve with a turned hem; the elbow is out of sight."""
    between = lambda t: mix(wrist, elbow, t)
    return [
        ("rod", "leather", wrist, between(0.2), 0.08, 8, 1.1), ("rod", "orange", between(0.13), between(0.19), 0.094, 8, 1),
        ("rod", "olive_dark", between(0.2), between(0.28), 0.112, 8, 1.02), ("rod", "olive", between(0.23), between(1.4), 0.1, 8, 1.53)]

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
# the left hand around the right one, for weapons without a forend
CUP = [
    ("box", "leather", (0.042, -0.05, -0.022), (0.03, 0.1, 0.08), (18, 0, -6)),
    ("rod", "leather", (0.044, 0.0, -0.05), (0.036, 0.014, 0.0), 0.032, 5, 0.9),
    ("rod", "skin_b", (0.036, 0.013, -0.002), (0.026, 0.016, 0.05), 0.026, 5, 0.75)]
for _i in range(4):
    _y, _z = -0.02 - 0.025 * _i, 0.03 - 0.009 * _i
    CUP += [
        ("rod", "leather", (0.046, _y, _z - 0.04), (0.04, _y - 0.002, _z + 0.016), 0.029, 5, 0.95),
        ("rod", "skin_b", (0.042, _y - 0.002, _z + 0.014), (-0.014, _y - 0.004, _z + 0.036), 0.025, 5, 0.8)]
HANDS = {
    "Right": FIST + forearm((-0.004, -0.052, -0.062), (-0.1, -0.26, -0.5)),
    "Left": CRADLE + forearm((0.012, -0.014, -0.045), (0.2, -0.25, -0.42)),
    "Cup": CUP + forearm((0.05, -0.075, -0.05), (0.22, -0.28, -0.46)),
}
AWAY = (0, -2, -2)  # where the left hand lies that isn't needed

class Weapon:
    """sight: the line along which one aims; where the left hand rests, and where it takes what is loaded."""

    def __init__(self, pieces, action, muzzle, sight, right, left, load, hand="Left"):
        self.pieces, self.action, self.muzzle, self.sight = pieces, action, muzzle, sight
        self.right, self.left, self.load, self.hand = right, left, load, hand

LONG, SHORT = (0, -0.01, -0.03), (0, -0.01, -0.008)  # where the right hand closes
WEAPONS = {
    "rifle": Weapon(RIFLE, "magazine", (0, 0.056, 0.82), (0, 0.13, 0.02), LONG, (0, 0.012, 0.4), (0, -0.13, 0.165)),
    "carbine": Weapon(painted(RIFLE, GREEN), "magazine", (0, 0.056, 0.82), (0, 0.105, 0.06), LONG, (0, 0.012, 0.4), (0, -0.13, 0.165)),
    "pistol": Weapon(PISTOL, "magazine", (0, 0.058, 0.2), (0, 0.09, 0), SHORT, (0, 0, 0), (-0.03, -0.09, -0.015), "Cup"),
    "revolver": Weapon(REVOLVER, "cylinder", (0, 0.074, 0.3), (0, 0.112, 0), SHORT, (0, 0, 0), (0.02, 0.03, 0.07), "Cup"),
    "shotgun": Weapon(SHOTGUN, "pump", (0, 0.068, 0.74), (0, 0.144, 0.02), LONG, (0, -0.022, 0.4), (0, -0.05, 0.13)),
    "smg": Weapon(PIPE_GUN, "magazine", (0, 0.05, 0.48), (0, 0.137, 0), LONG, (0, 0.008, 0.27), (0, -0.15, 0.17)),
    "hunter": Weapon(painted(LONG_RIFLE, {}, Body=RAIL), "bolt", (0, 0.058, 1.04), (0, 0.096, 0.05), LONG, (0, -0.012, 0.4), (0, -0.07, 0.145)),
    "marksman": Weapon(
        painted(LONG_RIFLE, GOLD, Body=OPTICS), "magazine", (0, 0.058, 1.04), (0, 0.13, -0.14), LONG, (0, -0.012, 0.4), (0, -0.07, 0.145)),
}

def slid(start, back, end, way=0.06):
    """Bolt, slide or pump go back and forth."""
    return [(0, 0, 0, 0)] * (start > 0) + [(start, 0, 0, 0), (back, 0, 0, -way), (end, 0, 0, 0)]

def shown(weapon, keys):
    """The weapon comes up and inwards, where no button hides from the player what his hands do."""
    aside, up, turn = (0.15, 0.1, -12) if weapon.hand == "Left" else (0.1, 0.1, -4)
    return [(0, 0, 0, 0), *[(t, x + aside, y + up, z, pitch, yaw + turn, roll) for t, x, y, z, pitch, yaw, roll in keys], (1.85, 0, 0, 0)]

# name: (seconds, wrap, piece: keys (second, x, y, z, pitch, yaw, roll)). "Hand" is the left one on its way from where it rests,
# "Load" the same hand on its way from where it takes what is loaded.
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
            "Bolt": slid(0, 0.03, 0.08),
        }),
    "ironFire": (
        0.26, "clamp", {"Weapon": [(0, 0, 0, 0), (0.03, 0, 0.004, -0.045, -2), (0.24, 0, 0, 0)], "Bolt": slid(0, 0.03, 0.08)}),
    "chamber": (0.7, "clamp", {"Weapon": [(0, 0, 0, 0), (0.18, 0, 0.01, 0, -4, 4, 10), (0.66, 0, 0, 0)]}),
    "reload": (
        1.9, "clamp",
        {
            "Weapon": [
                (0.25, 0, 0.03, -0.02, -16, 8, 26), (0.42, 0, 0.015, -0.02, -13, 8, 28), (1.0, 0, 0.02, -0.02, -15, 8, 26),
                (1.12, 0, 0.045, -0.02, -18, 8, 24), (1.3, 0, 0, -0.02, -10, 5, 16), (1.38, 0, 0.004, -0.03, -12, 5, 16)],
            "Magazine": [
                (0, 0, 0, 0), (0.34, 0, 0, 0), (0.5, 0, -0.14, -0.01, 10), (0.66, 0.05, -0.5, -0.08, 40),
                (0.8, 0.05, -0.5, -0.08, 0), (1.02, 0, -0.12, 0.0, 6), (1.12, 0, 0, 0)],
            "Load": [
                (0.28, 0, 0, 0), (0.34, 0, 0, 0), (0.5, 0, -0.14, -0.01), (0.66, 0.05, -0.5, -0.08), (0.8, 0.05, -0.5, -0.08),
                (1.02, 0, -0.12, 0), (1.12, 0, 0, 0), (1.2, 0, -0.05, 0), (1.26, 0, 0, 0)],
            "Bolt": slid(1.3, 1.36, 1.42),
        }),
    "ironIn": (0.18, "clamp", {"Weapon": [(0, 0, 0, 0), (0.08, 0, 0.004, 0, -1), (0.17, 0, 0, 0)]}),
}

def shells(moments):
    """Into the tube from below, one after the other."""
    rows = [(0, 0, -0.3, -0.1)]
    for t in moments:
        rows += [(t - 0.1, 0.02, -0.16, -0.04), (t, 0, 0, 0), (t + 0.03, 0, 0.012, 0.03), (t + 0.06, 0.01, -0.1, -0.02)]
    return rows + [(1.9, 0, -0.3, -0.1)]

def swung(x, y, roll):
    """A piece turned about a hinge that runs along z."""
    back = turn(euler(0, 0, roll), (x, y, 0))
    return (x - back[0], y - back[1], 0, 0, 0, roll)

OPEN = swung(0.006, 0.014, -80)  # the cylinder
SHELLS = shells((0.4, 0.62, 0.84, 1.06))
# What other actions than a magazine do instead: clip -> piece -> keys.
ACTIONS = {
    "magazine": {},
    "bolt": {
        "fire": {"Bolt": []}, "ironFire": {"Bolt": []},
        "chamber": {
            "Weapon": [(0, 0, 0, 0), (0.18, -0.01, 0.01, 0, -5, 6, 16), (0.34, -0.01, 0.0, -0.02, -3, 6, 18), (0.66, 0, 0, 0)],
            "Bolt": [(0, 0, 0, 0), (0.26, 0, 0, 0), (0.33, 0, 0, -0.07), (0.42, 0, 0, -0.07), (0.49, 0, 0, 0)],
            "Right": [
                (0, 0, 0, 0), (0.06, 0, 0, 0), (0.2, -0.05, 0.075, 0.05), (0.26, -0.05, 0.085, 0.05), (0.33, -0.05, 0.085, -0.02),
                (0.42, -0.05, 0.085, -0.02), (0.49, -0.05, 0.085, 0.05), (0.64, 0, 0, 0)],
        },
    },
    "pump": {
        "fire": {"Bolt": []}, "ironFire": {"Bolt": []},
        "chamber": {
            "Weapon": [(0, 0, 0, 0), (0.16, 0, 0.012, 0, -6, 0, 3), (0.33, 0, 0.0, -0.025, -8, 0, 4), (0.44, 0, 0.004, 0.015, -3), (0.66, 0, 0, 0)],
            "Bolt": slid(0.2, 0.31, 0.43, 0.1), "Hand": slid(0.2, 0.31, 0.43, 0.1),
        },
        "reload": {
            "Weapon": [
                (0.26, 0, 0.04, -0.02, -20, 4, 34), (1.12, 0, 0.04, -0.02, -18, 4, 32), (1.28, -0.04, -0.03, -0.01, -8, 0, 8),
                (1.38, -0.04, -0.03, -0.03, -9, 0, 6)],
            "Magazine": SHELLS, "Load": SHELLS[1:-1], "Bolt": slid(1.28, 1.34, 1.43, 0.1),
            "Hand": [(1.26, 0, 0, 0), *slid(1.28, 1.34, 1.43, 0.1)[1:]],
        },
    },
    "cylinder": {
        "fire": {"Bolt": []}, "ironFire": {"Bolt": []},
        "reload": {
            "Weapon": [
                (0.28, -0.03, 0.01, -0.03, -10, 0, -24), (0.46, -0.03, 0.02, -0.03, -46, 0, -22), (0.6, -0.03, 0.02, -0.03, -40, 0, -22),
                (0.72, -0.03, 0.02, -0.02, 12, 0, -26), (0.92, -0.03, 0.02, -0.02, 10, 0, -26), (1.0, -0.04, 0, -0.02, 0, 0, 8)],
            "Magazine": [(0, 0, 0, 0), (0.3, 0, 0, 0), (0.38, *OPEN), (0.9, *OPEN), (0.98, 0, 0, 0)],
            "Load": [
                (0.28, 0, 0, 0), (0.38, 0.04, -0.01, 0), (0.5, 0.05, -0.02, -0.04), (0.6, 0.06, -0.34, -0.1), (0.72, 0.04, 0, -0.06),
                (0.82, 0.04, 0, -0.03), (0.9, 0.04, -0.01, 0), (0.98, 0, 0, 0)],
            "Bolt": [],
        },
    },
}

def moves_of(weapon, clip):
    """Piece -> keys, the hands' included."""
    moves = CLIPS[clip][2] | ACTIONS[weapon.action].get(clip, {})
    if clip == "reload":
        moves["Weapon"] = shown(weapon, moves["Weapon"])
    at = lambda place, keys: [(t, x + place[0], y + place[1], z + place[2], *turn) for t, x, y, z, *turn in keys]
    rest = [(0, *weapon.left)]
    taken, hand = at(weapon.load, moves.get("Load", [])), at(weapon.left, moves.get("Hand", []))
    if taken:  # from where it rests and back, which takes a moment
        rest += [(taken[0][0] - 0.22, *weapon.left), *taken]
        if not hand:
            rest.append((taken[-1][0] + 0.26, *weapon.left))
    rest = hand if hand and not taken else rest + hand
    other = {"Left": "Cup", "Cup": "Left"}[weapon.hand]
    return moves | {"Right": at(weapon.right, moves.get("Right", [(0, 0, 0, 0)])), weapon.hand: rest, other: [(0, *AWAY)]}

def piece(rows):
    mesh = Mesh()
    for kind, colour, a, b, *rest in rows:
        if kind == "box":
            mesh.box(colour, a, b, rest[0] if rest else (0, 0, 0), taper=rest[1] if len(rest) > 1 else 1.0)
        else:
            mesh.beam(colour, a, b, rest[0], sides=rest[1], end=rest[2])
    return mesh.trim(0.0003).occlude(0.012, ground=False, strength=0.5)

def held(file, pieces, moving, clip_sets, locators=None, **place):
    """The root has "Weapon", which has all else; with a place, that lies below a node which has it. clip_sets: what their names
    begin with -> weapon."""
    model = files.start(file)
    material = model.material("Weapon", "Skinned")
    nodes = {title: model.node(title, mesh=model.mesh(title, piece(rows), material)) for title, rows in pieces.items()}
    flash = has("Light", enabled=False, kind="point", color=[1, 0.72, 0.36, 1], intensity=2, range=6)
    places = [model.node(title, translation=at, extras=flash if title == "muzzleLight" else None) for title, at in (locators or {}).items()]
    nodes["Weapon"] = model.node("Weapon", [*nodes.values(), *places])
    for start, weapon in clip_sets.items():
        for clip, (time, wrap, _) in CLIPS.items():
            moves = moves_of(weapon, clip)
            tracks = [clips.keyed(nodes[title], moves.get(title) or [(0, 0)], time, wrap == "loop") for title in ("Weapon", *moving)]
            model.clip(start + clip, sum(tracks, []), wrap)
    files.save(model, file, [model.node("Shown", [nodes["Weapon"]], **place)] if place else [nodes["Weapon"]])

def weapon(file, kind):
    x, y, z = kind.muzzle
    held(file, kind.pieces, ("Bolt", "Magazine"), {"": kind}, dict(muzzleLocator=kind.muzzle, muzzleLight=(x, y, z + 0.08), scopeLocator=kind.sight))

def preview(file, kind):
    """For cards: turns about its middle, and isn't longer than their window is wide."""
    ends = [point[2] for rows in kind.pieces.values() for face in piece(rows).faces for point in face.points]
    size = min(1, 0.88 / (max(ends) - min(ends)))
    place = dict(translation=(0, 0, -size * (min(ends) + max(ends)) / 2), scale=(size, size, size))
    held(file, kind.pieces, ("Bolt", "Magazine"), {"": kind}, **place)

def arms(file):
    held(file, HANDS, tuple(HANDS), {name + "_": kind for name, kind in WEAPONS.items()})

def jobs():
    yield arms, "Shooter/Weapons/arms"
    for name, kind in WEAPONS.items():
        yield weapon, "Shooter/Weapons/" + name, kind
        yield preview, "Shooter/UI3dView/UI_" + name, kind
