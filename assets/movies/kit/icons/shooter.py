"""Shooter missions: kinds of weapons, armor, mods, abilities, signs of the screen."""
import math

from kit.icons.modes import horde
from kit.icons.parts import *
from kit.icons.signs import clock

def leaning(*gun):
    """Weapons of one kind: few chunky parts, all turned alike."""
    return [group(48, 50, group(0, 0, *gun, scale=[1, 1.22]), rot=-34)]

def small_horde():
    return [group(0, 0, horde(), scale=0.8)]

@picture
def sniper():
    """Kind; tab of long range."""
    return leaning(
        rect(-56, -5, 62, 11, STEEL, 3, ink=5),
        poly("14,-8 50,-6 54,20 40,24 14,12", WOOD, 4, ink=5),
        rect(-14, -9, 40, 20, STEEL, 4, ink=5),
        rect(-20, -27, 48, 15, IRON, 4, ink=5),
        rect(-23, -28, 8, 17, "#57C5E0", 2, ink=3),
        rect(4, 8, 13, 18, WOOD, 3, ink=5),
    )

@picture
def rifle():
    """Kind; tab of short range."""
    return leaning(
        rect(-54, -6, 40, 10, STEEL, 3, ink=5),
        poly("20,-10 52,-12 52,18 40,18 22,6", IRON, 4, ink=5),
        poly("-8,6 10,6 4,36 -16,32", STEEL, 4, ink=5),
        poly("16,4 30,4 36,30 21,32", WOOD, 4, ink=5),
        rect(-34, -13, 34, 22, WOOD, 4, ink=5),
        rect(-6, -15, 38, 25, STEEL, 4, ink=5),
    )

@picture
def shotgun():
    """Kind."""
    return leaning(
        rect(-54, -13, 58, 13, STEEL, 3, ink=5),
        rect(-46, -3, 46, 13, IRON, 3, ink=5),
        poly("20,-10 54,0 54,26 40,28 20,12", WOOD, 5, ink=5),
        rect(-4, -14, 32, 27, IRON, 4, ink=5),
        rect(-36, -6, 28, 20, WOOD, 5, ink=5),
    )

@picture
def submachine_gun():
    """Kind."""
    return leaning(
        rect(-44, -9, 32, 15, STEEL, 4, ink=5),
        rect(-10, 6, 17, 38, IRON, 3, ink=5),
        poly("16,4 30,4 36,32 21,34", ["#8FAA63", "#56703A"], 4, ink=5),
        rect(-20, -15, 62, 25, ["#9DB970", "#56703A"], 6, ink=5),
        rect(38, -18, 12, 40, IRON, 4, ink=5),
    )

@picture
def crossbow():
    """Kind."""
    return leaning(
        beam(-22, -42, 18, -2, 6, INK),
        beam(-22, 42, 18, 2, 6, INK),
        beam(-22, -42, 18, -2, 2, "#F4E6C4"),
        beam(-22, 42, 18, 2, 2, "#F4E6C4"),
        rect(-40, -8, 94, 16, WOOD, 5, ink=5),
        poly("-24,-46 -14,-40 -28,0 -14,40 -24,46 -44,20 -44,-20", STEEL, 4, ink=5),
        poly("-58,0 -42,-11 -42,11", GOLD, 2, ink=4),
    )

@picture
def heavy_gun():
    """Kind."""
    return leaning(
        rect(-54, -16, 44, 12, STEEL, 3, ink=5),
        rect(-54, -6, 44, 12, IRON, 3, ink=5),
        poly("24,-12 54,-14 54,18 40,18 24,6", IRON, 4, ink=5),
        rect(-18, -18, 48, 29, BRASS, 5, ink=5),
        oval(-18, 0, 38, 38, IRON, ink=5),
        oval(-6, 12, 14, 14, STEEL, ink=3),
    )

@picture
def pistol():
    """Kind."""
    return leaning(
        poly("10,2 32,-2 44,34 22,40", WOOD, 5, ink=5),
        rect(-46, -18, 54, 17, STEEL, 4, ink=5),
        poly("0,-22 34,-22 42,-4 34,10 0,10", STEEL, 5, ink=5),
        rect(4, -14, 24, 18, IRON, 4, ink=4),
    )

@picture
def helmet():
    """Armor."""
    return [
        poly("16,50 28,50 26,82 16,78", ["#8A6A48", "#5A4028"], 3, ink=5),
        poly("80,50 68,50 70,82 80,78", ["#8A6A48", "#5A4028"], 3, ink=5),
        poly(arc(48, 52, 42, 44, 180, 360, 16), ["#AFC0C7", "#5B6E77"], ink=5),
        rect(3, 46, 90, 17, SLATE, 7, ink=5),
        poly(arc(48, 52, 33, 35, 200, 255, 6) + arc(48, 52, 22, 28, 250, 205, 6), "#FFFFFF80"),
        rect(38, 10, 20, 36, "#E07C1C", 2),
        poly("24,78 70,78 60,93 34,93", ["#8A6A48", "#5A4028"], 4, ink=4),
        rect(40, 82, 14, 8, GOLD, 2, ink=3),
    ]

@picture
def felt_cap():
    """Armor."""
    return [
        poly(arc(46, 58, 38, 38, 180, 360, 16), ["#93A27A", "#55663F"], ink=5),
        poly(arc(46, 58, 29, 29, 200, 255, 6) + arc(46, 58, 19, 23, 250, 205, 6), "#FFFFFF4D"),
        poly("44,22 48,22 50,56 42,56", "#3D4B2C"),
        oval(39, 14, 14, 10, ["#93A27A", "#55663F"], ink=4),
        rect(5, 52, 82, 16, ["#8A6A48", "#5A4028"], 6, ink=5),
        poly("38,66 88,62 95,74 86,82 48,80", ["#6B7B50", "#3D4B2C"], 5, ink=5),
    ]

@picture
def body_armor():
    """Armor."""
    o = [
        (14, 10),
        (34, 5),
        (38, 22),
        (58, 22),
        (62, 5),
        (82, 10),
        (84, 36),
        (76, 44),
        (80, 90),
        (16, 90),
        (20, 44),
        (12, 36),
    ]
    return [
        poly(o, ["#8FAA63", "#4C6434"], 6, ink=5),
        poly("26,32 70,32 70,56 26,56", ["#C2D0D6", "#74878F"], 4, ink=4),
        poly("30,36 48,36 40,52 30,52", "#FFFFFF73"),
        rect(24, 62, 20, 22, ["#C98B4E", "#84552A"], 4, ink=4),
        rect(52, 62, 20, 22, ["#C98B4E", "#84552A"], 4, ink=4),
        rect(24, 69, 20, 4, INK),
        rect(52, 69, 20, 4, INK),
    ]

@picture
def armor_gloves():
    """Armor."""
    f = [
        poly("20,12 33,12 33,48 20,48", CLOTH, 6, ink=5),
        poly("33,5 47,5 47,48 33,48", CLOTH, 6, ink=5),
        poly("47,7 61,7 61,48 47,48", CLOTH, 6, ink=5),
        poly("61,16 73,16 73,50 61,50", CLOTH, 6, ink=5),
    ]
    return f + [
        poly("70,56 84,36 94,44 78,76 68,76", CLOTH, 6, ink=5),
        poly("19,38 74,38 76,70 66,78 28,78 18,66", CLOTH, 6, ink=5),
        rect(26, 42, 42, 16, STEEL, 5, ink=4),
        rect(22, 74, 50, 18, ["#8A6A48", "#5A4028"], 5, ink=5),
    ]

@picture
def armor_boots():
    """Armor."""
    b = lambda x, y: group(x, y,
        poly("0,0 34,0 34,34 62,46 64,64 0,64", WOOD, 6, ink=5),
        rect(-2, 58, 68, 13, IRON, 4, ink=5),
        rect(-2, -4, 38, 13, TAPE, 4, ink=4),
        rect(20, 16, 14, 4, INK),
        rect(20, 25, 14, 4, INK),
        poly("44,40 62,46 64,58 44,58", STEEL, 3, ink=3),
    )
    return [b(26, 6), b(5, 22)]

@picture
def scope():
    """Mod."""
    return [
        rect(20, 60, 14, 22, IRON, 3, ink=4),
        rect(58, 60, 14, 22, IRON, 3, ink=4),
        rect(12, 78, 70, 12, IRON, 3, ink=4),
        rect(26, 32, 44, 32, IRON, 5, ink=5),
        poly("4,18 32,28 32,68 4,76", IRON, 4, ink=5),
        poly("66,28 90,22 90,72 66,66", IRON, 4, ink=5),
        oval(2, 18, 17, 58, ["#A6F0FA", "#2E8FAE"], ink=4),
        rect(40, 18, 18, 18, STEEL, 4, ink=4),
        rect(34, 38, 30, 6, "#FFFFFF66", 3),
    ]

@picture
def barrel():
    """Mod."""
    return [
        group(48, 48,
            rect(-46, -11, 92, 22, STEEL, 4, ink=5),
            rect(-40, -6, 78, 5, "#FFFFFF80", 2.5),
            rect(-50, -17, 22, 34, IRON, 5, ink=5),
            rect(20, -17, 28, 34, IRON, 5, ink=5),
            *[rect(25 + i * 8, -9, 3, 18, INK) for i in range(2)],
            rot=-35
        )
    ]

@picture
def muzzle():
    """Mod."""
    return [
        group(48, 48,
            rect(18, -9, 34, 18, STEEL, 3, ink=5),
            rect(-48, -19, 74, 38, BLACK_IRON, 8, ink=5),
            rect(-40, -12, 56, 6, "#FFFFFF59", 3),
            *[rect(-36 + i * 13, 0, 6, 10, INK, 3) for i in range(4)],
            rot=-35
        )
    ]

@picture
def magazine():
    """Mod."""
    return [
        poly("30,22 68,22 70,52 60,92 20,84 32,50", STEEL, 6, ink=5),
        poly("38,30 46,30 46,54 36,78 29,76 39,52", "#FFFFFF73"),
        group(0, 0, poly("36,6 46,2 56,2 66,6 66,22 36,22", GOLD, 4, ink=5)),
        rect(28, 20, 42, 11, IRON, 3, ink=4),
    ]

@picture
def grip():
    """Mod."""
    return [
        rect(12, 10, 72, 20, IRON, 5, ink=5),
        poly("30,26 66,26 74,84 64,92 34,92 26,82", WOOD, 9, ink=5),
        poly("36,34 44,34 40,84 34,80", "#FFFFFF4D"),
    ] + [rect(42, 42 + i * 12, 24, 5, "#5B371A", 2) for i in range(4)]

@picture
def stock():
    """Mod."""
    return [
        rect(4, 26, 34, 18, STEEL, 4, ink=5),
        poly("26,22 84,18 90,24 90,80 74,82 54,52 26,48", WOOD, 7, ink=5),
        poly("34,28 78,25 78,32 34,35", "#FFFFFF4D"),
        rect(80, 16, 14, 68, IRON, 5, ink=5),
    ]

@picture
def plate():
    """Mod of armor."""
    return [
        poly("18,8 78,8 88,26 84,74 48,92 12,74 8,26", STEEL, 8, ink=5),
        poly("20,16 48,16 30,70 18,66 16,28", "#FFFFFF66"),
    ] + [oval(x, y, 10, 10, INK) for x, y in ((22, 20), (64, 20), (22, 62), (64, 62))]

@picture
def lining():
    """Mod of armor."""
    return (
        [poly("10,16 86,16 90,80 6,80", TAPE, 12, ink=5)]
        + [beam(x, 22, x + 26, 74, 4, "#8A7444") for x in (14, 34, 54)]
        + [beam(x + 26, 22, x, 74, 4, "#8A7444") for x in (14, 34, 54)]
    )

@picture
def shot_damage():
    """Ability."""
    p = []
    for i in range(16):
        r = 46 if i % 2 == 0 else 27
        a = math.radians(i * 22.5 - 90)
        p.append((48 + r * math.cos(a), 48 + r * math.sin(a)))
    return [
        poly(p, ["#FFC24A", "#E5701C"], 3, ink=5),
        oval(30, 30, 36, 36, ["#FFF6D0", "#FFD45E"]),
        poly("30,36 44,24 50,24 34,44", "#FFFFFF99"),
    ]

@picture
def critical_chance():
    """Ability."""
    return small_horde() + [
        group(66, 66,
            oval(-27, -27, 54, 54, RED, ink=5),
            rect(-3.5, -22, 7, 44, BONE[0]),
            rect(-22, -3.5, 44, 7, BONE[0]),
            oval(-9, -9, 18, 18, INK),
            oval(-5, -5, 10, 10, BONE[0]),
        )
    ]

@picture
def critical_damage():
    """Ability."""
    return small_horde() + [
        group(66, 66, shot_damage()[0] | {"line": [INK, 9]}, shot_damage()[1], scale=0.62, rot=0) | {"at": [36, 36]}
    ]

@picture
def focus_cooldown():
    """Ability."""
    return focus() + [group(50, 50, clock(), scale=0.48)]

@picture
def focus_duration():
    """Ability."""
    return focus() + [
        group(50, 44,
            rect(4, 0, 36, 10, GOLD, 3, ink=4),
            rect(4, 42, 36, 10, GOLD, 3, ink=4),
            poly("9,10 35,10 35,16 26,26 35,36 35,42 9,42 9,36 18,26 9,16", BONE, ink=4),
            poly("15,40 29,40 22,30", "#E07C1C"),
        )
    ]

@picture
def recoil():
    """Ability."""
    return [
        group(48, 62,
            rect(-44, -8, 60, 16, STEEL, 4, ink=5),
            rect(4, -14, 34, 28, IRON, 5, ink=5),
            poly("18,8 34,8 40,32 24,34", WOOD, 4, ink=5),
            rot=16,
        ),
        poly("22,42 10,42 30,8 50,42 38,42 38,50 22,50", ["#FFC24A", "#E5701C"], 3, ink=5),
    ]

@picture
def sway():
    """Ability."""
    return [
        oval(21, 21, 54, 54, BONE, ink=5),
        oval(32, 32, 32, 32, INK),
        rect(42, 42, 12, 12, RED, 2),
        poly("0,48 20,27 20,69", ["#FFC24A", "#E5701C"], 3, ink=4),
        poly("96,48 76,27 76,69", ["#FFC24A", "#E5701C"], 3, ink=4),
    ]

@picture
def shell():
    """Ammunition."""
    return [
        group(48, 48,
            rect(-20, -42, 40, 60, RED, 8, ink=5),
            rect(-13, -34, 8, 44, "#FFFFFF59", 4),
            rect(-23, 14, 46, 30, GOLD, 5, ink=5),
            rect(-16, 20, 30, 5, "#FFFFFF80", 2.5),
            rot=18,
        )
    ]

@picture
def bolt():
    """Ammunition."""
    return [
        group(48, 48,
            rect(-8, -30, 16, 66, TAPE, 2, ink=5),
            poly("0,-54 21,-18 0,-27 -21,-18", STEEL, 2, ink=5),
            poly("0,10 21,26 21,52 0,38 -21,52 -21,26", RED, ink=5),
            rot=40,
        )
    ]

@picture
def shoot():
    """Button."""
    return [
        group(50, 47,
            poly("-15,-14 -13,-30 0,-48 13,-30 15,-14", BONE, 3, ink=5),
            rect(-16, -16, 32, 46, BONE, 3, ink=5),
            rect(-9, -10, 6, 34, "#FFFFFF", 3),
            rect(-19, 26, 38, 13, BONE, 3, ink=5),
            rot=42,
        ),
        *[group(50, 47, rect(x, 46, 7, l, BONE[0], 3, ink=0), rot=42) for x, l in ((-15, 10), (-3, 16), (9, 10))],
    ]

@picture
def reload():
    """Button."""
    a = arc(48, 50, 43, 43, -35, 215, 22) + arc(48, 50, 24, 24, 215, -35, 22)
    return [
        poly(a, BONE, ink=5),
        poly("4,40 20,4 47,32", BONE, 3, ink=5),
        group(48, 50, poly("-9,-7 -7,-16 0,-25 7,-16 9,-7", "#E09050", 2), rect(-9, -5, 18, 25, "#F6C84F", 3)),
    ]

@picture
def zoom():
    """Button."""
    return [
        group(36, 36, rect(24, -9, 46, 18, WOOD, 6, ink=5), rect(26, -8, 12, 16, STEEL, 2, ink=4), rot=45),
        oval(2, 2, 70, 70, BONE, ink=5),
        oval(14, 14, 46, 46, ["#8FE8F5", "#2E8FAE"], ink=4),
        rect(25, 33.5, 24, 7, "#FFF", 1),
        rect(33.5, 25, 7, 24, "#FFF", 1),
    ]

@picture
def swap_weapon():
    """Button."""
    return [
        poly("6,30 52,30 52,12 88,38 52,62 52,46 6,46", BONE, 3, ink=5)
        | {"pts": poly("20,14 62,14 62,2 92,24 62,46 62,34 20,34", BONE, 3)["pts"]},
        poly("76,62 34,62 34,50 4,72 34,94 34,82 76,82", BONE, 3, ink=5),
    ]

@picture
def focus():
    """Button."""
    e = arc(48, 62, 56, 50, 212, 328, 12) + arc(48, 34, 56, 50, 32, 148, 12)
    return [
        poly(e, BONE, 2, ink=5),
        oval(28, 28, 40, 40, BLUE, ink=4),
        oval(39, 39, 18, 18, INK),
        oval(36, 35, 11, 11, "#FFF"),
    ]

@picture
def ear():
    """The horde hears."""
    o = arc(50, 36, 32, 32, 150, 375, 14) + [(78, 56), (66, 70), (60, 86), (44, 92), (30, 82)]
    return [
        poly(o, ["#C9D69A", "#7D8C58"], 5, ink=5),
        poly(
            arc(50, 38, 18, 18, 170, 380, 12)
            + [(62, 54), (54, 66), (48, 62), (58, 48)]
            + arc(50, 38, 10, 10, 380, 170, 10),
            "#3A4326",
        ),
    ]

@picture
def skull_bones():
    """Objective, kills."""
    return [
        group(48, 50, rect(-52, -6, 104, 13, BONE, 5, ink=5), rot=32),
        group(48, 50, rect(-52, -6, 104, 13, BONE, 5, ink=5), rot=-32),
        group(12, 4, horde(), scale=0.75),
    ]

@picture
def stopwatch():
    """A survivor's time."""
    return [rect(40, 0, 16, 14, STEEL, 3, ink=4), group(0, 6, clock(), scale=0.94)]

@picture
def rope():
    """A survivor is tied up."""
    k = [
        poly("40,70 54,66 70,92 52,96", TAPE, 4, ink=5),
        poly("44,66 56,72 38,95 22,90", TAPE, 4, ink=5),
        oval(8, 0, 80, 74, TAPE, ink=5),
        oval(28, 18, 40, 38, INK),
        oval(32, 22, 32, 30, "#2A363D"),
    ]
    for t in range(0, 360, 40):
        c, s = (math.cos(math.radians(t)), math.sin(math.radians(t)))
        k.append(
            beam(
                48 + 23 * c,
                37 + 21 * s,
                48 + 34 * math.cos(math.radians(t + 16)),
                37 + 31 * math.sin(math.radians(t + 16)),
                4,
                "#8A7444",
            )
        )
    return k + [rect(36, 58, 25, 19, RED, 6, ink=4)]

# ---- what parts are made of

@picture
def lens():
    return [circle(48, 48, 40, IRON, 5), circle(48, 48, 31, INK), circle(48, 48, 27, ["#C8F2EC", "#3F9C98"]),
            poly("30,48 48,28 58,28 34,60", "#FFFFFF99", 3), poly("52,66 68,46 72,50 58,70", "#FFFFFF59", 2)]

@picture
def strap():
    ring = [(math.cos(math.radians(a)), math.sin(math.radians(a))) for a in range(0, 360, 15)]
    return [poly([(48 + 36 * x, 50 + 27 * y) for x, y in ring], LEATHER, ink=5),
            poly([(48 + 20 * x, 46 + 13 * y) for x, y in ring], "#18232A", ink=5),
            poly("66,58 92,76 86,88 58,70", LEATHER, 4, ink=5), rect(36, 56, 28, 30, INK, 5),
            rect(40, 60, 20, 22, ["#FFE07A", "#C98A1E"], 3), rect(45, 66, 10, 10, INK, 1)]

@picture
def screws():
    return [group(50, 48, poly("-11,-16 11,-16 11,36 0,50 -11,36", STEEL, 2, ink=5),
                  [beam(-13, 2 + i * 11, 13, -5 + i * 11, 4, INK) for i in range(4)], rect(-26, -38, 52, 24, BRASS, 8, ink=5),
                  rect(-18, -33, 36, 5, "#FFFFFF80", 2), rect(-5, -40, 10, 9, INK, 1), rot=32)]

@picture
def wire():
    copper = ["#F2B27A", "#A8562A"]
    return [circle(48, 50, 40, copper, 5), [circle(48, 50, r, None) | {"line": ["#6E3216", 3]} for r in (32, 26)],
            circle(48, 50, 18, INK), circle(48, 50, 14, "#18232A"), poly("70,74 92,86 88,92 64,82", copper, ink=4),
            poly("20,34 40,18 50,18 26,44", "#FFFFFF59", 3)]
