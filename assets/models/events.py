"""What is heard and seen while a clip plays: sounds and effects at the moments when the motion makes them.

`MOMENTS` says what happens in a motion; `HEARD` what that is for a figure. Each model has a file of its own with them, which
the game reads by the model's name.
"""
import clips
import files

MOMENTS = {  # motion: (second, what). "flash" is an effect that the figure's weapon names, at its muzzle
    "shoot": [(0, "attack")],
    "trigger": [(0.12, "flash")],
    "stream": [(0.06, "flash"), (0.21, "flash"), (0.36, "flash"), (0.51, "flash")],
    "strike": [(0.34, "attack")],
    "claw": [(0.4, "attack")],
    "strike_at_once": [(0, "attack")],
    "claw_at_once": [(0, "attack")],
    "fall_back": [(0.05, "death"), (0.78, "fall")],
    "fall_front": [(0.05, "death"), (0.58, "step"), (0.96, "fall")],
    "thrown": [(0.38, "land")],
    "land": [(0, "land")],
    "dig_out": [(0, "dig"), (0.45, "earth"), (0.95, "earth")],
}
EFFECTS = {  # what: the effect, and the bone below which it starts; it stays there
    "fall": ("BattleArmy/FX/thud", "ROOTSHJnt"),
    "land": ("BattleArmy/FX/landing", ""),
    "dig": ("BattleArmy/FX/earth", ""),
    "earth": ("BattleArmy/FX/earth", ""),
    "stomp": ("BattleArmy/FX/landing", ""),
}
DETACHED = 4

EVERYBODY = {"fall": "bodyFall", "dig": "deadDig", "land": "stepSoldier"}
LIVING = {**EVERYBODY, "attack": "shotRifle", "death": "manDeath"}
HEARD = {  # figure: the sound of each moment; "stomp" replaces the steps of whoever shakes the ground
    "roamer": {**EVERYBODY, "attack": "roamerAttack", "death": "roamerDeath"},  # the same throat as in the hunt
    "scout": {**LIVING, "attack": "shotPistol"},
    "guard": {**LIVING, "attack": "meleeSwing"},
    "archer": {**LIVING, "attack": "meleeSlash"},
    "welder": {**LIVING, "attack": "fireBurst"},
    "medic": {**LIVING, "attack": "shotShotgun", "death": "manDeath_f"},
    "bulwark": {**LIVING, "attack": "meleeSwing", "stomp": "bruteStep"},
    "warden": {**LIVING, "attack": "shotSniper"},
    # machines: by clip
    "hound": {"attack": "meleeSlash", "death": "bodyFall"},
    "drone": {"attack": "shotPistol", "death": "towerFall"},
    "turret": {"attack": "shotHeavy", "death": "towerFall"},
    "warrig": {"attack": "gateHit", "death": "towerFall"},
    "tower": {"attack": "shotRifle", "death": "towerFall"},
    "hq": {"death": "towerFall"},
    "wall": {"death": "gateHit"},
    "wallgate": {"death": "gateHit"},
    "barricade": {"death": "gateHit"},
    "nest": {"death": "towerFall"},
}

def moments(motion, heard):
    """In the order of their times. Feet touch the ground when a walk begins and half a cycle later."""
    move, found = clips.MOTIONS[motion], list(MOMENTS.get(motion.removesuffix("_right"), []))
    if "gait" in move:
        foot = "stomp" if "stomp" in heard else "step"
        found += [(0, foot), (move["time"] / 2, foot)]
    return sorted(found)

def events(found, heard):
    out = []
    for second, what in found:
        if what in heard and what != "flash":
            out.append({"type": "sound", "time": round(second, 3), "def": heard[what]})
        if what in EFFECTS or what == "flash" and what in heard:
            effect, bone = EFFECTS.get(what) or (heard[what], "muzzle")
            out.append({"type": "effect", "time": round(second, 3), "def": effect, "path": bone, "flags": DETACHED})
    return out

def of_people(name, motions):
    """By clip; `motions` gives the motion of each."""
    heard = HEARD.get(name, EVERYBODY)
    return {clip: events(moments(motion, heard), heard) for clip, motion in motions.items()}

def of_machine(name, motions):
    return {clip: events([(0, clip)], HEARD.get(name, {})) for clip in motions}

def save(model, found, **more):
    """The file of a model: what happens in its clips, and what else it must know of them."""
    anims = {clip: {"events": happens} for clip, happens in found.items() if happens}
    for clip, fields in more.pop("clips", {}).items():
        anims.setdefault(clip, {}).update(fields)
    files.write("assets/streamingassets/anims/%s.jsn" % model, {**more, "anims": anims}, "content")
