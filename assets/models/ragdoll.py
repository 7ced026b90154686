"""The bodies of a figure that has gone limp: on the joints themselves, which physics then moves.

Their names must differ from those of the colliders that shots hit: the head hangs on "neck". One name has "ROOT" in it.
Vectors are in the game's axes, where x runs to the figure's right.
"""
from geometry import mix, mul, sub
from skeleton import PARENT, REST

LIMBS = {  # joint: (mass, radius, end of the limb, body that it hangs on, twist about x, swing to each side)
    "ROOTSHJnt": (14, 0.15, None, None, None, None),
    "chest": (20, 0.19, None, "ROOTSHJnt", (-25, 50), (25, 25)),
    "neck": (5, 0.16, None, "chest", (-35, 40), (35, 30)),
    **{
        part + side: row
        for side in "LR"
        for part, row in {
            "arm": (3, 0.07, "fore" + side, "chest", (-100, 60), (70, 70)),
            "fore": (2, 0.06, "prop" + side, "arm" + side, (-130, 5), (10, 20)),
            "thigh": (9, 0.09, "shin" + side, "ROOTSHJnt", (-100, 30), (25, 30)),
            "shin": (5, 0.07, "foot" + side, "thigh" + side, (-5, 130), (8, 8)),
        }.items()
    },
}
MIDDLES = {"ROOTSHJnt": (0, 0.02, 0), "chest": (0, 0.06, 0), "neck": (0, 0.27, 0)}

def path(joint):
    return path(PARENT[joint]) + "/" + joint if PARENT[joint] else joint

def body(joint, size):
    mass, radius, end, other, twist, swing = LIMBS[joint]
    mass, radius = mass * size ** 3, radius * size
    way = mul(sub(REST[end], REST[joint]), size) if end else (0, 0, 0)
    middle = mul(MIDDLES[joint], size) if joint in MIDDLES else mix((0, 0, 0), way, 0.5)
    shape = {"center": [-middle[0], *middle[1:]], "radius": radius}
    if abs(way[1]) > 4 * abs(way[0]):  # legs run along y, arms stand off
        shape.update(type="CapsuleCollider", height=abs(way[1]) + radius)
    else:
        shape["type"] = "SphereCollider"
    components = [{"type": "RigidBody", "mass": mass}, shape]
    if other:
        tied = {"object": path(other), "type": "RigidBody"}
        components.append({"type": "Joint", "body": tied, "twist": twist, "swing": swing})
    return {"components": components}

def bodies(size):
    return {joint: body(joint, size) for joint in LIMBS}
