"""Who there is: figures made of parts.py, and what villagers wear."""
from geometry import Mesh, add, euler, mul, sub, turn
from parts import PARTS
from skeleton import REST, SHOULDER, SPREAD

SWELL = {"head": 1.1, "jaw": 1.1, "hand": 1.2}  # what must read from far is drawn larger than life
WRIST = (0, -0.495, 0)  # of a hanging arm, from its shoulder
BUILDS = {"fit": (1, 1), "broad": (1.14, 1.14), "slim": (0.9, 0.88), "big": (1.34, 1.3)}  # torso, limbs

BODY = ["sleeves", "hands", "legs", "boots"]
DEAD = ["skull", "torn", "torn_sleeves", "claws", "torn_legs", "feet"]
FIGURES = {  # name: (clip set, build, parts, colours)
    "scout": (
        "soldier", "slim", ["head", "hood", "scarf", "shirt", *BODY, "pack", "rifle"],
        dict(skin="skin_a", hair="hair_brown", top="olive", legs="rag_brown", hat="hat_green", trim="red", pack="team")),
    "guard": (
        "bearer", "fit", ["head", "beard", "helmet", "shirt", "straps", "pads", "sleeves_rolled", *BODY[1:], "bat", "shield"],
        dict(skin="skin_b", hair="hair_brown", top="orange", legs="olive_dark", hat="hat_steel_light", trim="orange", glove="leather", lips="hair_black")),
    "archer": (
        "soldier", "slim", ["head_woman", "mouth_woman", "hair_long", "cap", "coat", "pads", *BODY, "quiver", "crossbow"],
        dict(skin="skin_a", hair="hair_red", top="grey_cloth", legs="rag_brown", hat="hat_leaf_dark", trim="canvas")),
    "welder": (
        "soldier", "broad", ["head", "skullcap", "beard", "goggles", "shirt", "apron", "pads", *BODY, "gas", "torch"],
        dict(skin="skin_a", hair="hair_red", top="grey_cloth", legs="denim_dark", hat="hat_rust", trim="leather", glove="leather")),
    "medic": (
        "soldier", "slim", ["head_woman", "mouth_woman", "hair_bun", "headscarf", "coat", "pads", "medic", *BODY, "shotgun"],
        dict(skin="skin_c", hair="hair_black", top="shirt", legs="olive_dark", hat="hat_orange", trim="orange")),
    "bulwark": (
        "fighter", "big", ["head", "beard", "helmet", "shirt", "vest", "pads", *BODY, "maul"],
        dict(
            skin="skin_d", hair="hair_grey", top="rust_dark", legs="steel_dark", hat="hat_bone", trim="red",
            glove="leather")),
    "warden": (
        "soldier", "fit", ["head", "beard", "hat_wide", "coat", "pads", *BODY, "long_rifle"],
        dict(skin="skin_d", hair="hair_grey", top="rust_dark", legs="rag_brown", hat="hat_canvas_dark", trim="red")),
    "farmer": (
        "villager", "fit", ["head_woman", "mouth_woman", "hair_long", "cap", "shirt", "straps", "sleeves_short", *BODY[1:]],
        dict(skin="skin_b", hair="hair_blond", top="blue", legs="denim", hat="red", trim="canvas", boots="olive_dark")),
    "sniper": (
        "soldier", "slim", ["head_woman", "locks", "hood", "scarf", "coat", *BODY, "long_rifle"],
        dict(skin="skin_c", hair="hair_black", top="team_dark", legs="rag_brown", hat="team", trim="canvas")),
    "roamer": (
        "zombie", "fit", [*DEAD, "hair_patch"], dict(skin="rot", hair="hair_black", top="team_dark", legs="rag_brown")),
    "runner": (
        "zombie", "slim", [*DEAD, "hair_long"], dict(skin="rot_pale", hair="hair_grey", top="rust_dark", legs="denim_dark")),
    "brute": ("zombie", "big", [*DEAD, "belly", "spikes"], dict(skin="rot_dark", hair="hair_black", top="rag_brown", legs="rag")),
    "digger": (
        "zombie", "fit", [*DEAD, "helmet", "vest"],
        dict(
            skin="rot", hair="hair_black", top="rag", legs="steel_dark", hat="yellow", trim="wound", team="rag_brown",
            team_dark="ink")),
}
CROWD = {  # more faces of the commonest dead, for the shooter alone
    "clerk": ("zombie", "fit", [*DEAD, "hair_short", "straps"], dict(
        skin="rot_pale", hair="hair_brown", top="canvas_dark", legs="rag")),
    "cook": ("zombie", "fit", [*DEAD, "hair_bun", "apron"], dict(
        skin="rot", hair="hair_black", top="denim", legs="rag_brown", hat="shirt", trim="shirt")),
    "hood": ("zombie", "slim", [*DEAD, "hood", "pack"], dict(
        skin="rot_dark", hair="hair_black", top="olive_dark", legs="grey_cloth", hat="olive_dark", pack="rag_brown")),
}
MASKED = ["head", "mask", "helmet"]
SOLDIERS = {  # of the hunt: grey cloth, masks, red where they look and at their arm; each has another outline
    "grunt": ("soldier", "fit", [*MASKED, "shirt", "vest", "armband", *BODY, "pack", "rifle"], dict(
        skin="rag", top="grey_cloth", legs="rag", hat="steel_dark", trim="red", team="steel_dark", team_dark="ink", glove="ink", boots="ink",
        pack="rag_brown")),
    "sniper": ("soldier", "slim", ["head", "mask", "hood", "coat", "armband", *BODY, "long_rifle"], dict(
        skin="rag_brown", top="olive_dark", legs="rag", hat="olive_dark", trim="rag_brown", glove="ink", boots="ink")),
    "minigunner": ("soldier", "big", [*MASKED, "shirt", "vest", "pads", "armband", *BODY, "minigun"], dict(
        skin="rag", top="rag_brown", legs="steel_dark", hat="rust_dark", trim="red", team="rust_dark", team_dark="ink", glove="ink", boots="ink")),
    "shield": ("shielded", "broad", ["head", "mask", "helmet", "shirt", "vest", "pads", *BODY, "sidearm", "wall_shield"], dict(
        skin="rag", top="denim_dark", legs="steel_dark", hat="ink", trim="red", team="steel_dark", team_dark="ink", glove="ink", boots="ink")),
    "bayoneter": ("soldier", "slim", ["head", "mask", "beanie", "shirt", "straps", "armband", "sleeves_rolled", *BODY[1:], "neckcloth", "rifle",
                                      "bayonet"], dict(
        skin="skin_b", top="rag", legs="rag_brown", hat="ink", trim="red", glove="ink", boots="ink")),
    "gaschamber": ("soldier", "broad", ["head", "mask", "hood", "coat", *BODY, "tanks", "sprayer"], dict(
        skin="rubber", top="canvas_dark", legs="canvas_dark", hat="canvas_dark", trim="yellow", glove="ink", boots="rubber")),
    "worker": ("villager", "fit", ["head", "hair_short", "beard", "cap", "shirt", "apron", "armband", "sleeves_rolled", *BODY[1:]], dict(
        skin="skin_c", hair="hair_black", top="grey_cloth", legs="rag", hat="rag", trim="rag_brown")),
}
VILLAGERS = {  # what the game dresses
    "male": (
        "villager", "fit", ["head", "hair_short", "beard", "shirt", "apron", "sleeves_rolled", *BODY[1:]],
        dict(skin="skin_a", hair="hair_red", top="grey_cloth", legs="denim_dark", trim="leather")),
    "female": FIGURES["farmer"],
}
TORN = ["torn", "sleeves_short", "hands", "legs", "boots"]
VICTIMS = {  # whom the dead eat in the hunt
    "man": ("villager", "fit", ["head", "hair_short", *TORN], dict(skin="skin_a", hair="hair_brown", top="orange", legs="denim")),
    "woman": ("villager", "fit", ["head_woman", "hair_long", *TORN], dict(skin="skin_c", hair="hair_black", top="blue", legs="rag_brown")),
}
WARDROBE = {  # what the game merges into villagers, one file each: (build, parts, colours); slots are the words before "_"
    **{
        who + n: ("fit", ["head" + face, "mouth" + face, "arms", "hands"], dict(skin="skin_" + n, hair=h, lips=lips))
        for who, face in (("body_", ""), ("woman_", "_woman"))
        for n, h, lips in (
            ("a", "hair_brown", "rust_dark"), ("b", "hair_brown", "rust_dark"), ("c", "hair_black", "hair_black"),
            ("d", "hair_black", "hair_black"))
    },
    **{
        "hair_%s_%s" % (cut, tint): ("fit", ["hair_" + cut], dict(hair="hair_" + tint, hat="orange"))
        for cut, tint in (("short", "brown"), ("short", "grey"), ("bun", "black"), ("long", "blond"), ("long", "red"))
    },
    **{
        "top_%s_%s" % (cut, tint): ("fit", [cut, "sleeves" if cut == "coat" else "sleeves_alone"], dict(top=tint, trim="canvas"))
        for cut, tint in (
            ("shirt", "denim"), ("shirt", "orange"), ("shirt", "olive"), ("coat", "rust"), ("coat", "canvas"), ("coat", "steel"))
    },
    **{"legs_" + tint: ("fit", ["legs", "boots"], dict(legs=tint)) for tint in ("denim", "olive_dark", "rag_brown")},
    **{
        "hat_" + n: ("fit", [part], dict(hat=tint, trim=trim))
        for n, part, tint, trim in (
            ("cap", "cap", "orange", "canvas"), ("wide", "hat_wide", "canvas_dark", "red"),
            ("beanie", "beanie", "steel_dark", "steel"), ("helmet", "helmet", "steel", "orange"))
    },
    **{
        "extra_" + n: ("fit", [n], dict(trim="leather" if n == "apron" else "red"))
        for n in ("apron", "pack", "scarf", "goggles", "medic")
    },
}
STRANGERS = {  # who comes to the settlement for a while: gender (0 male), and what they wear of it
    "trader": (0, "body_d", "hair_short_grey", "top_coat_canvas", "legs_rag_brown", "hat_wide", "extra_pack"),
    "refugee": (1, "woman_a", "hair_long_red", "top_shirt_olive", "legs_denim", "hat_beanie", "extra_scarf"),
}
SLOTS = dict(
    skin="skin_a", hair="hair_brown", top="olive", legs="denim", boots="leather", hat="steel", trim="canvas", pack="canvas_dark",
    glove=None, lips="rust_dark")

def on_side(bone, letter):
    """"hand*|fore*" becomes "handL|foreL"; "head*" stays "head", since there is only one."""
    names = [n[:-1] + letter if n.endswith("*") else n for n in bone.split("|")]
    return "|".join(n if n in REST else n[:-1] for n in names)

def build(parts, slots, shape="fit"):
    """One mesh of several parts in the rest pose."""
    mesh, colours = Mesh(), {**SLOTS, **slots}
    colours["glove"] = colours["glove"] or colours["skin"]
    for part in parts:
        for row in PARTS[part]:
            bone = row[3][0][5] if row[0] == "loft" else row[5] if row[0] == "bar" else row[4]
            for letter in "LR" if "*" in bone else bone[-1] if bone[-1] in "LR" else "L":
                add_row(mesh, row, on_side(bone, letter), letter, colours, *BUILDS[shape])
    return mesh.at()

def add_row(mesh, row, bone, letter, colours, torso, limbs):
    kind, colour, limb, mirror = row[0], colours.get(row[1], row[1]), bone.split("|")[0][:-1], letter == "R"
    swell, pivot = SWELL.get(limb if limb == "hand" else bone, 1), REST[bone.split("|")[0]]
    if bone == "propR":
        mesh.at(REST[bone])
    elif limb in ("arm", "fore", "hand"):  # drawn hanging, rests spread
        q = euler(0, 0, SPREAD)
        pivot = add(SHOULDER, WRIST) if limb == "hand" else SHOULDER
        mesh.at(add(sub(SHOULDER, turn(q, SHOULDER)), turn(q, mul(pivot, 1 - swell))), q, mirror, swell)
    else:
        mesh.at(mul(pivot, 1 - swell), mirror=mirror, scale=swell)
    grow = limbs if limb in ("arm", "fore", "hand", "thigh", "shin", "foot") else 1 if bone in ("head", "jaw", "propR") else torso
    if kind == "loft":
        rings = [(x, y, z, rx * grow, rz * grow, on_side(b, letter)) for x, y, z, rx, rz, b in row[3]]
        mesh.loft(colour, row[2], rings if rings[0][1] < rings[-1][1] else rings[::-1], **row[4])
    elif kind in ("plate", "oval"):
        getattr(mesh, kind)(colour, row[2], row[3], row[5] if len(row) > 5 else (0, 0, 0), bone)
    elif kind == "box":
        centre, size, angles, taper = row[2], row[3], *(row[5:] + ((0, 0, 0), 1)[len(row) - 5:])
        if grow == torso:
            centre = (centre[0] * grow, centre[1], centre[2] * grow)
        mesh.box(colour, centre, size, angles, bone, taper)
    else:
        mesh.beam(colour, row[2], row[3], row[4], bone=bone, sides=row[6], end=row[7])
