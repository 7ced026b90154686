"""The skeleton that all people share, and the solver that turns a few controls into its pose.

Clips steer hips, spine, head, feet, hands and weapon; elbows, knees and the weapon's grip follow. So a
foot that stands stays where it is whatever the body does, and hands never leave the rifle.
"""
from geometry import add, cross, dot, euler, hinged, length, mix, mul, qinv, qmul, sub, turn, unit

SPREAD = 40  # degrees by which the arms stand off in the rest pose
SIDES = (("L", 1), ("R", -1))
_CENTRE = [  # name, parent, position
    ("WORLDSHJnt", None, (0, 0, 0)), ("ROOTSHJnt", "WORLDSHJnt", (0, 0.83, 0)), ("spine", "ROOTSHJnt", (0, 0.95, 0)),
    ("chest", "spine", (0, 1.09, 0)), ("neck", "chest", (0, 1.315, -0.01)), ("head", "neck", (0, 1.385, 0)),
    ("jaw", "head", (0, 1.45, 0.04))]
_SIDE = [  # for the left; arms hanging
    ("arm", "chest", (0.22, 1.25, -0.01)), ("fore", "arm", (0.22, 0.99, -0.01)), ("hand", "fore", (0.22, 0.755, -0.01)),
    ("prop", "hand", (0.22, 0.665, -0.01)), ("thigh", "ROOTSHJnt", (0.1, 0.8, 0)), ("shin", "thigh", (0.108, 0.455, 0.012)),
    ("foot", "shin", (0.115, 0.11, -0.015))]
SHOULDER = _SIDE[0][2]
ARM = ("arm", "fore", "hand", "prop")

def spread(point, side=1):
    """Moves a point modelled on the hanging left arm into the rest pose."""
    return add((SHOULDER[0], SHOULDER[1], SHOULDER[2]), turn(euler(0, 0, SPREAD * side), sub(point, SHOULDER)))

JOINTS = list(_CENTRE)
for _letter, _sign in SIDES:
    for _name, _parent, _at in _SIDE:
        _at = spread(_at) if _name in ARM else _at
        _parent = _parent if _parent in ("chest", "ROOTSHJnt") else _parent + _letter
        JOINTS.append((_name + _letter, _parent, (_at[0] * _sign, _at[1], _at[2])))
REST = {name: at for name, _, at in JOINTS}
PARENT = {name: parent for name, parent, _ in JOINTS}
NUMBER = {name: i for i, (name, _, _) in enumerate(JOINTS)}

CONTROLS = {  # how many values each has; all are offsets from the stance
    "hips": 6,  # x y z, pitch yaw roll
    "spine": 3, "head": 3, "jaw": 1,  # pitch yaw roll; jaw opens
    "footL": 5, "footR": 5,  # x y z, pitch (heel up) yaw
    "handL": 3, "handR": 3,  # palm, measured on the upright chest
    "wristL": 3, "wristR": 3,
    "gun": 6,  # grip and direction of what the right hand holds, on the upright chest
    "free": 1,  # 1: the left hand lets go of the weapon
}
TOE, HEEL = (0, -0.11, 0.16), (0, -0.11, -0.07)

def limb(start, target, upper, lower, pole):
    """Two bones from start to target, bending towards the pole: the middle joint, and the end within reach."""
    way = sub(target, start)
    reach = min(max(length(way), abs(upper - lower) + 0.02), (upper + lower) * 0.998)
    way = unit(way)
    a = (upper * upper - lower * lower + reach * reach) / (2 * reach)
    side = unit(sub(pole, mul(way, dot(pole, way))))
    return add(start, add(mul(way, a), mul(side, max(0, upper * upper - a * a) ** 0.5))), add(start, mul(way, reach))

def solve(c, grip):
    """Local rotations of all joints and the place of ROOTSHJnt, from controls; `grip` is the distance of
    the left hand along the weapon, 0 for one-handed things, None for empty hands."""
    hips_q, hips = euler(*c["hips"][3:]), add(REST["ROOTSHJnt"], c["hips"][:3])
    feet = {}
    for letter, sign in SIDES:
        x, y, z, pitch, yaw = c["foot" + letter]
        q, pivot = euler(pitch, yaw), TOE if pitch > 0 else HEEL
        stand = turn(euler(0, yaw), pivot)
        feet[letter] = q, add(add(REST["foot" + letter], (x, y, z)), sub(stand, turn(q, pivot)))
    reach = length(sub(REST["shinL"], REST["thighL"])) + length(sub(REST["footL"], REST["shinL"]))
    for letter, sign in SIDES:  # the body sinks as far as a planted foot needs
        hip = add(hips, turn(hips_q, sub(REST["thigh" + letter], REST["ROOTSHJnt"])))
        ankle = feet[letter][1]
        if c["foot" + letter][1] < 0.02 and length(sub(ankle, hip)) > reach * 0.996:
            flat = (ankle[0] - hip[0]) ** 2 + (ankle[2] - hip[2]) ** 2
            hips = (hips[0], hips[1] - max(0, hip[1] - ankle[1] - max(0, (reach * 0.996) ** 2 - flat) ** 0.5), hips[2])

    world = {"WORLDSHJnt": ((0, 0, 0, 1), (0, 0, 0)), "ROOTSHJnt": (hips_q, hips)}

    def joint(name, rotation):
        q, at = world[PARENT[name]]
        world[name] = rotation, add(at, turn(q, sub(REST[name], REST[PARENT[name]])))

    half = euler(*mul(c["spine"], 0.5))
    joint("spine", qmul(hips_q, half))
    joint("chest", qmul(world["spine"][0], half))
    chest = world["chest"][0]
    joint("neck", qmul(chest, euler(*mul(c["head"], 0.4))))
    joint("head", qmul(world["neck"][0], euler(*mul(c["head"], 0.6))))
    joint("jaw", qmul(world["head"][0], euler(c["jaw"][0])))
    on_chest = lambda p: add(world["chest"][1], turn(chest, sub(p, REST["chest"])))

    for letter, sign in SIDES:
        thigh, shin, foot = ("thigh" + letter, "shin" + letter, "foot" + letter)
        hip = add(hips, turn(hips_q, sub(REST[thigh], REST["ROOTSHJnt"])))
        # a little down, so that a leg kicked back cannot flip
        pole = turn(hips_q, turn(euler(0, c[foot][4] * 0.7), (0.1 * sign, -0.35, 1)))
        bend(joint, thigh, shin, hip, feet[letter][1], REST[foot], pole, (0, 0, 1))
        joint(foot, feet[letter][0])

    weapon = qmul(chest, euler(*c["gun"][3:]))
    for letter, sign in SIDES:
        arm, fore, hand, prop = (part + letter for part in ARM)
        palm = c["hand" + letter]
        if grip is not None and letter == "R":
            palm = c["gun"][:3]
        elif grip:
            held = add(c["gun"][:3], turn(euler(*c["gun"][3:]), (0, 0.0, grip)))
            palm = mix(held, palm, c["free"][0])
        shoulder = add(world["chest"][1], turn(chest, sub(REST[arm], REST["chest"])))
        pole = turn(chest, (0.65 * sign, -0.75, -0.55))
        bend(joint, arm, fore, shoulder, on_chest(palm), REST[prop], pole, (0, 0, -1))
        joint(hand, qmul(world[fore][0], euler(*c["wrist" + letter])))
        joint(prop, weapon if grip is not None and letter == "R" else world[hand][0])
    return {name: qmul(qinv(world[PARENT[name]][0]), world[name][0]) if PARENT[name] else (0, 0, 0, 1) for name in REST}, hips

def bend(joint, upper, lower, start, target, rest_end, pole, rest_pole):
    """Both bones turn about one hinge, square to the limb and its pole, so that neither can twist."""
    a, b = sub(REST[lower], REST[upper]), sub(rest_end, REST[lower])
    middle, end = limb(start, target, length(a), length(b), pole)
    hinge, rest_hinge = cross(sub(target, start), pole), cross(add(a, b), rest_pole)
    joint(upper, qmul(hinged(sub(middle, start), hinge), qinv(hinged(a, rest_hinge))))
    joint(lower, qmul(hinged(sub(end, middle), hinge), qinv(hinged(b, rest_hinge))))
