"""Resources, buildings, activities and people's abilities in the city."""
import math

from kit.icons.parts import *
from kit.icons.rewards import scrap

def face(skin, cap, eyes, mouth):
    """Under a knitted cap; colour and mouth both say how it goes."""
    return [
        oval(8, 12, 80, 82, skin, ink=5),
        *eyes,
        *mouth,
        oval(37, -2, 22, 20, BONE, ink=5),
        poly(arc(48, 44, 43, 36, 180, 360, 16), cap, ink=5),
        poly(arc(46, 40, 32, 25, 190, 262, 8) + arc(46, 40, 25, 19, 262, 190, 8), "#FFFFFF66"),
        rect(2, 30, 92, 18, [blend(cap[0], "#FFFFFF", 0.25), cap[1]], 8, ink=5),
        [rect(x, 35, 3, 8, "#00000040") for x in range(14, 86, 10)],
    ]

@picture
def food():
    return [
        poly("14,14 82,14 82,82 66,93 30,93 14,82", STEEL, 6, ink=5),
        poly("19,32 77,32 77,72 19,72", RED),
        rect(14, 28, 68, 5, INK),
        rect(14, 70, 68, 5, INK),
        oval(34, 37, 29, 28, GOLD),
        poly("48,40 41,34 50,35 55,31 55,38", "#3E7A2A"),
        rect(22, 33, 8, 37, "#FFFFFF59"),
        oval(11, 3, 74, 25, ["#EEF4F5", "#A4B4BB"], ink=5),
        oval(24, 9, 48, 12, "#8A9CA4"),
        oval(26, 11, 44, 10, "#C2D0D5"),
    ]

@picture
def water():
    d = rounded("48,2 66,30 80,56 70,84 48,94 26,84 16,56 30,30", [2, 12, 18, 18, 18, 18, 18, 12])
    return [
        poly(d, ["#9BE4FF", "#2A86C4"], ink=5),
        poly("21,62 34,57 48,63 62,57 75,62 66,80 48,88 30,80", "#1C6CA840"),
        poly("45,14 47,22 36,42 28,58 24,54 32,34", "#FFFFFFBF", 4),
        oval(56, 68, 11, 11, "#FFFFFF66"),
    ]

@picture
def battery():
    """Power as a resource."""
    return [
        rect(16, 6, 20, 18, STEEL, 4, ink=5),
        rect(60, 6, 20, 18, STEEL, 4, ink=5),
        rect(4, 17, 88, 75, IRON, 9, ink=5),
        poly("9,22 87,22 87,40 9,40", ["#FFD257", "#EFA22C"]),
        rect(9, 39, 78, 4, INK),
        rect(20, 28, 14, 5, INK),
        rect(62, 28, 14, 5, INK),
        rect(66.5, 23.5, 5, 14, INK),
        poly("52,45 36,68 47,68 42,88 62,62 50,62 56,45", "#FFE07A", 2, ink=2),
        rect(11, 46, 5, 36, "#FFFFFF33", 2),
    ]

@picture
def timber():
    def plank(x, y, a, c):
        return group(x, y,
            rect(-42, -11, 84, 22, c, 4, ink=5),
            rect(-34, -4, 44, 2.5, "#00000033"),
            rect(-6, 3, 34, 2.5, "#00000033"),
            oval(28, -3, 6, 6, INK),
            rect(-37, -6, 74, 3, "#FFFFFF33"),
            rot=a,
        )

    return [
        plank(48, 78, 0, WOOD),
        plank(48, 58, -4, ["#C08A4E", "#7E5329"]),
        plank(46, 30, -24, ["#F0C588", "#B5803F"]),
    ]

@picture
def happy():
    """Morale."""
    e = [poly(arc(x, 63, 9, 10, 180, 360, 8) + arc(x, 63, 3, 4, 360, 180, 8), INK) for x in (32, 64)]
    return face(
        ["#C4E88C", "#6FAF45"],
        ["#4F8F2C", "#33661B"],
        e,
        [poly(arc(48, 66, 20, 20, 0, 180, 12), INK), poly(arc(48, 67, 14, 7, 0, 180, 8), "#FFF6E0")],
    )

@picture
def meh():
    """Morale."""
    return face(
        ["#FFE08A", "#E7A433"],
        ["#C9781C", "#8E4F0F"],
        [oval(27, 53, 11, 13, INK), oval(58, 53, 11, 13, INK)],
        [rect(32, 74, 32, 8, INK, 4)],
    )

@picture
def angry():
    """Morale."""
    return face(
        ["#FF9A7C", "#CB4630"],
        ["#A5301F", "#6E1C12"],
        [
            oval(28, 56, 11, 12, INK),
            oval(57, 56, 11, 12, INK),
            poly("22,49 42,57 41,62 20,55", INK),
            poly("74,49 54,57 55,62 76,55", INK),
        ],
        [poly(arc(48, 86, 18, 14, 180, 360, 12) + arc(48, 88, 10, 7, 360, 180, 10), INK)],
    )

@picture
def housing():
    return [
        rect(3, 16, 12, 76, WOOD, 4, ink=5),
        rect(81, 34, 12, 58, WOOD, 4, ink=5),
        rect(8, 58, 80, 22, LEATHER, 3, ink=5),
        rect(12, 46, 72, 20, BONE, 5, ink=5),
        poly("38,40 84,40 88,50 88,68 38,68", CLOTH, 7, ink=5),
        poly("43,45 80,45 82,51 43,51", "#FFFFFF4D"),
        rect(14, 34, 28, 21, ["#FFFFFF", "#D9D2BD"], 8, ink=5),
    ]

@picture
def storage():
    def box(x, y, w, c):
        return group(x, y,
            rect(0, 0, w, 43, c, 4, ink=5),
            rect(w / 2 - 6, 4, 12, 35, "#00000026"),
            rect(5, 5, w - 10, 5, "#FFFFFF59", 2),
            rect(w / 2 - 9, 15, 18, 11, "#FFF1CF", 2),
        )

    return [
        box(2, 50, 46, ["#D8A768", "#94662F"]),
        box(48, 50, 46, ["#5C9DB8", "#2F6580"]),
        box(23, 9, 50, ["#E9BE7C", "#A9763C"]),
    ]

@picture
def medkit():
    """Infirmary, healing; class: support."""
    return [
        rect(30, 6, 36, 24, None, 9, ink=10),
        rect(33, 9, 30, 20, None, 7, line=["#A9B8BF", 5]),
        rect(6, 22, 84, 66, ["#58B39C", "#27705F"], 12, ink=5),
        rect(12, 28, 72, 7, "#FFFFFF59", 3),
        poly("39,38 57,38 57,49 68,49 68,66 57,66 57,77 39,77 39,66 28,66 28,49 39,49", BONE, ink=4),
    ]

@picture
def training():
    k = [rect(-26, -9, 52, 18, STEEL, 3, ink=5)]
    for s in (-1, 1):
        k += [
            rect(s * 46 - 9, -18, 18, 36, SLATE, 5, ink=5),
            rect(s * 29 - 13, -33, 26, 66, ["#F6A94F", "#B9631A"], 7, ink=5),
            rect(s * 29 - 7, -26, 6, 30, "#FFFFFF66", 2),
        ]
    return [group(48, 48, k, rot=-35, scale=1.02)]

@picture
def recycling():
    def a(r0):
        o = arc(0, 0, 46, 46, r0, r0 + 100, 14)
        i = arc(0, 0, 20, 20, r0 + 100, r0, 14)
        t = math.radians(r0 + 100)
        tip = [
            (57 * math.cos(t), 57 * math.sin(t)),
            (38 * math.cos(t + 0.86), 38 * math.sin(t + 0.86)),
            (9 * math.cos(t), 9 * math.sin(t)),
        ]
        return poly(o + tip + i, ["#B5E07C", "#55922F"], ink=5)

    return [group(48, 48, a(200), a(20)), group(34, 34, scrap(), scale=0.29)]

@picture
def research():
    return [
        poly(
            "34,10 62,10 62,38 88,80 82,93 14,93 8,80 34,38",
            ["#E8F4F6", "#A9C3CB"],
            [2, 2, 4, 10, 8, 8, 10, 4],
            ink=5,
        ),
        poly("28,58 40,54 54,60 68,56 82,80 78,88 18,88 14,80", ["#F7B04A", "#D2701B"], 4),
        oval(38, 68, 11, 11, "#FFE6A8"),
        oval(56, 74, 7, 7, "#FFE6A8"),
        oval(52, 63, 6, 6, "#FFE6A8"),
        poly("39,15 45,15 45,40 28,68 24,66 39,40", "#FFFFFFB3"),
        rect(28, 3, 40, 13, LEATHER, 4, ink=5),
    ]

@picture
def backpack():
    """Scavenging."""
    return [
        rect(12, 4, 72, 24, ["#E6C890", "#A5814A"], 12, ink=5),
        rect(30, 6, 7, 20, "#6B4A28"),
        rect(60, 6, 7, 20, "#6B4A28"),
        poly("18,22 78,22 86,82 78,93 18,93 10,82", ["#8AAE62", "#4C6E35"], 10, ink=5),
        poly("18,22 78,22 82,46 48,56 14,46", ["#A5C77A", "#6B8F4A"], 7, ink=5),
        rect(24, 60, 48, 26, ["#7DA058", "#456430"], 6, ink=4),
        rect(42, 48, 12, 20, GOLD, 3, ink=3),
        poly("24,28 44,28 38,36 22,36", "#FFFFFF4D"),
    ]

@picture
def relief():
    """Relief event."""
    k = [poly("6,44 10,44 44,68 40,68", INK), poly("90,44 86,44 52,68 56,68", INK), rect(46, 40, 4, 26, INK)]
    d = arc(48, 46, 45, 42, 180, 360, 18)
    k += [
        poly(d, ORANGE, ink=5),
        poly([(30, 43)] + arc(48, 45, 18, 38, 180, 360, 12) + [(66, 43)], BONE, ink=4),
        poly(arc(48, 42, 40, 36, 195, 245, 6) + arc(48, 42, 33, 29, 245, 195, 6), "#FFFFFF66"),
        rect(26, 62, 44, 32, ["#D8A768", "#8F6234"], 4, ink=5),
        rect(43, 66, 10, 24, "#5E3B18"),
        rect(31, 67, 34, 4, "#FFFFFF40"),
    ]
    return k

@picture
def town_hall():
    return [
        rect(10, 4, 11, 90, WOOD, 4, ink=5),
        poly("19,10 90,10 78,34 90,60 19,60", ["#E06A45", "#A5341F"], 3, ink=5),
        poly("24,15 82,15 79,21 24,21", "#FFFFFF4D"),
        poly("48,20 67,36 60,36 60,51 36,51 36,36 29,36", PAPER, ink=3),
    ]

@picture
def farm():
    return [
        poly("36,34 60,34 62,56 50,93 46,93 34,56", ["#FFA94A", "#D8651B"], 7, ink=5),
        rect(40, 52, 13, 4, "#9E430D", 2),
        rect(46, 65, 11, 4, "#9E430D", 2),
        poly("41,40 46,40 44,66 40,56", "#FFFFFF59"),
        poly("46,38 20,32 8,12 30,10 44,22", GREEN, 8, ink=5),
        poly("50,38 76,32 88,12 66,10 52,22", ["#8CC255", "#447A24"], 8, ink=5),
        poly("48,40 36,20 48,2 60,20", ["#B9E282", "#5D9C34"], 7, ink=5),
    ]

@picture
def rubble():
    """Clear the ground."""
    return [
        beam(76, 10, 44, 66, 16, WOOD, ink=5),
        rect(60, 1, 34, 17, WOOD, 6, rot=30, ink=5),
        poly("2,92 10,74 30,70 40,92", ["#98A7AD", "#5C6C74"], 5, ink=5),
        poly("34,93 42,70 62,62 76,78 80,93", ["#B0BDC2", "#68787F"], 5, ink=5),
        poly("66,93 72,82 86,78 94,93", ["#C8744A", "#8A4426"], 4, ink=5),
        poly("46,73 61,67 66,72 50,78", "#FFFFFF59"),
    ]

@picture
def sleep():
    """Resting."""

    def z(x, y, s):
        return group(x, y,
            poly("-4,-5 46,-5 46,17 27,27 46,27 46,47 -6,47 -6,27 14,17 -4,17", INK),
            poly("1,0 41,0 41,14 20,31 41,31 41,42 -1,42 -1,29 20,12 1,12", ["#E8F4F8", "#8FB2C4"]),
            scale=s,
        )

    return [z(8, 44, 1.02), z(56, 14, 0.72)]

@picture
def unpowered():
    plug = [
        rect(-20, -18, 30, 36, ["#E06A45", "#9C3423"], 8, ink=5),
        rect(8, -13, 16, 8, STEEL, 2, ink=4),
        rect(8, 5, 16, 8, STEEL, 2, ink=4),
        rect(-36, -6, 18, 12, "#38474F", 4, ink=5),
        rect(-14, -13, 18, 5, "#FFFFFF59", 2),
    ]
    bolt = rounded("68,2 88,2 80,16 92,16 66,46 72,26 60,26", 2)
    return [
        group(38, 58, plug, rot=-45, scale=1.25),
        poly(bolt, GOLD, ink=4),
        poly("72,62 92,82 82,92 62,72", "#0000"),
    ]

@picture
def arrival():
    """Newcomers at the gate."""
    return [
        rect(34, 4, 56, 88, ["#7A5B38", "#4E361F"], 4, ink=5),
        rect(43, 13, 38, 75, ["#FFE99A", "#F29A36"]),
        poly("43,13 56,20 56,93 43,88", ["#A0764A", "#5F4226"], ink=3),
        poly("2,40 20,40 20,26 46,50 20,74 20,60 2,60", ["#C4E88C", "#5C9C35"], 3, ink=5),
    ]

@picture
def siren():
    """Under attack."""
    return [
        poly("2,24 14,30 10,36 0,32", "#FF8163"),
        poly("94,24 82,30 86,36 96,32", "#FF8163"),
        poly("44,0 52,0 51,12 45,12", "#FF8163"),
        poly(arc(48, 46, 28, 30, 180, 360, 14) + [(76, 74), (20, 74)], ["#FF8163", "#C2301F"], ink=5),
        poly(arc(46, 46, 19, 20, 190, 270, 8) + arc(46, 46, 12, 13, 270, 190, 8) + [(28, 66)], "#FFFFFF80"),
        oval(38, 40, 20, 20, "#FFE2A8"),
        rect(8, 70, 80, 22, IRON, 6, ink=5),
    ]

@picture
def strength():
    """Ability."""
    k = [
        poly("28,62 74,62 70,94 32,94", ["#E08A3A", "#9A5320"], 5, ink=5),
        poly("16,30 84,26 84,56 74,70 30,72 16,58", ["#EBBE98", "#C28A63"], 10, ink=5),
    ]
    k += [rect(18 + i * 16.5, 6 + abs(i - 1.2) * 3, 19, 38, ["#F3CBA8", "#CF9870"], 8, ink=5) for i in range(4)]
    return k + [
        poly("12,46 46,42 54,52 46,60 22,64 12,58", ["#F3CBA8", "#C9916A"], 7, ink=5),
        oval(24, 12, 6, 12, "#FFFFFF66"),
        oval(41, 10, 6, 12, "#FFFFFF66"),
    ]

@picture
def craft():
    """Ability."""
    w = rounded("-9,46 -9,-10 -22,-22 -20,-42 -9,-46 -9,-28 0,-22 9,-28 9,-46 20,-42 22,-22 9,-10 9,46 0,50", 4)
    return [
        group(48, 48,
            rect(-4, -46, 8, 46, STEEL, 1, ink=4),
            rect(-11, 0, 22, 46, ["#F6A94F", "#C2611A"], 8, ink=5),
            rect(-5, 6, 4, 32, "#FFFFFF4D", 2),
            rot=-42,
        ),
        group(48, 48, poly(w, STEEL, ink=5), rect(-4, -6, 4, 46, "#FFFFFF8C", 2), rot=42),
    ]

@picture
def wits():
    """Ability."""
    return [
        poly(arc(48, 38, 36, 35, 140, 400, 20) + [(64, 70), (32, 70)], ["#FFF0A8", "#F0A92E"], ink=5),
        poly("38,42 44,46 48,40 52,46 58,42 53,68 43,68", "#B46A14"),
        poly(arc(46, 36, 27, 26, 180, 260, 8) + arc(46, 36, 19, 18, 260, 180, 8), "#FFFFFFCC"),
        rect(31, 66, 34, 12, STEEL, 4, ink=4),
        poly("33,76 63,76 58,93 38,93", SLATE, 5, ink=4),
    ]

@picture
def luck():
    """Ability."""
    leaf = rounded("0,0 -22,-14 -24,-32 -12,-42 0,-34 12,-42 24,-32 22,-14", [2, 8, 8, 8, 3, 8, 8, 8])
    k = [poly("48,50 56,50 66,86 78,92 62,94 54,84", ["#5C9C35", "#3A6A1E"], 3, ink=4)]
    return k + [
        group(48, 46, poly(leaf, c, ink=5), poly("-3,-30 0,-26 3,-30 0,-8", "#2F5C1A80"), rot=a, scale=1.04)
        for a, c in (
            (135, ["#5C9C35", "#8CC255"]),
            (225, ["#5C9C35", "#8CC255"]),
            (45, ["#A8DE6E", "#5F9E38"]),
            (-45, ["#BDEB86", "#6BAE40"]),
        )
    ]

@picture
def bat():
    """Slot of a villager's weapon."""
    return [
        group(48, 48,
            poly("-8,52 -8,16 -19,-22 -17,-48 17,-48 19,-22 8,16 8,52", ["#E0B070", "#8F6234"], 7, ink=5),
            rect(-11, 22, 22, 28, ["#C2402E", "#7A2118"], 4, ink=4),
            *[
                poly([(s * 14, y - 6), (s * 32, y), (s * 14, y + 6)], "#D6E1E5", ink=3)
                for s, y in ((-1, -34), (1, -28), (-1, -18), (1, -12))
            ],
            rect(-11, -40, 6, 40, "#FFFFFF66", 2),
            rot=40
        )
    ]

@picture
def crowbar():
    """A villager's weapon."""
    neck = arc(12, -20, 28, 28, 180, 360, 12) + arc(12, -20, 8, 8, 360, 180, 8)
    return [
        group(42, 52,
            poly([(-16, 40), *neck, (4, 40)], ["#E05A42", "#8E2A1E"], ink=5),
            poly("20,-22 40,-22 50,8 38,2 27,10", STEEL, 2, ink=5),
            poly("-16,34 4,34 8,58 -20,58", STEEL, 2, ink=5),
            rect(-11, -18, 5, 48, "#FFFFFF66", 2),
            rot=40, scale=0.92
        )
    ]

@picture
def jacket():
    """Slot of a villager's clothing."""
    k = [
        poly("18,6 36,4 48,22 60,4 78,6 80,34 91,46 91,92 5,92 5,46 16,34", ["#C08A56", "#6E4626"], 7, ink=5),
        poly("38,8 48,24 58,8 61,10 50,40 46,40 35,10", CLOTH, ink=3),
        rect(45.5, 38, 5, 50, INK),
        poly("22,10 30,9 26,38 13,48 12,46 21,36", "#FFFFFF59"),
    ]
    for x in (12, 56):
        k += [rect(x, 58, 28, 25, WOOD, 4, ink=4), rect(x, 58, 28, 11, ["#9A6A3C", "#7A4E2A"], 3, ink=3.5)]
    return k + [oval(40, y, 5, 5, "#FFE07A") for y in (46, 62, 78)]
