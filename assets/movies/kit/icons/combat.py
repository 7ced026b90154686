"""Card battles: classes and abilities of cards, effects, missions, gear."""
import math

from kit.icons.parts import *

@picture
def melee():
    """Class."""
    k = []
    for a in (-42, 42):
        k += [
            group(48, 44,
                poly("-10,18 -15,-24 -4,-50 13,-36 11,18", STEEL, 3, ink=5),
                poly("-6,12 -9,-24 -3,-40 1,-20 1,12", GLINT),
                rect(-18, 16, 36, 12, BRASS, 4, ink=5),
                rect(-8, 26, 16, 30, LEATHER, 6, ink=5),
                rot=a,
            )
        ]
    return k

@picture
def ranged():
    """Class."""
    k = [oval(8, 8, 80, 80, BLACK_IRON, ink=5), oval(18, 18, 60, 60, None, line=["#F6EDDB", 6])]
    return k + [
        rect(43, 2, 10, 30, RED, 3, ink=4),
        rect(43, 64, 10, 30, RED, 3, ink=4),
        rect(2, 43, 30, 10, RED, 3, ink=4),
        rect(64, 43, 30, 10, RED, 3, ink=4),
        oval(42, 42, 12, 12, "#FF8163"),
    ]

@picture
def heavy():
    """Class."""
    o = rounded("16,8 80,8 86,20 84,78 68,92 28,92 12,78 10,20", 8)
    return (
        [
            poly(o, SLATE, ink=5),
            rect(26, 22, 44, 18, ["#BFE9F7", "#3F7F98"], 5, ink=4),
            poly("30,25 46,25 36,37 30,37", GLINT),
            rect(20, 50, 56, 14, GOLD, 3, ink=4),
        ]
        + [poly([(x, 54), (x + 7, 54), (x + 1, 60), (x - 6, 60)], INK) for x in (32, 47, 62)]
        + [oval(24, 72, 9, 9, "#D6E1E5"), oval(63, 72, 9, 9, "#D6E1E5")]
    )

@picture
def vehicle():
    """Class."""
    k = [
        poly("4,36 42,36 52,14 78,14 92,44 92,70 4,70", ORANGE, 6, ink=5),
        poly("55,21 74,21 83,42 50,42", ["#BFE9F7", "#3F7F98"], 3, ink=4),
        rect(10, 42, 34, 7, GLINT, 2),
        poly("4,60 92,60 92,68 4,68", "#7A3A0C"),
    ]
    for x in (26, 70):
        k += [oval(x - 17, 54, 34, 34, BLACK_IRON, ink=5), oval(x - 7, 64, 14, 14, STEEL)]
    return k

@picture
def flyer():
    """Class."""
    k = [rect(14, 28, 68, 9, IRON, 4, ink=4)]
    for x in (4, 56):
        k += [oval(x, 12, 36, 14, BLUE, ink=4), rect(x + 14, 14, 8, 22, STEEL, 3, ink=3)]
    return k + [
        poly("26,34 70,34 78,52 64,74 32,74 18,52", STEEL, 8, ink=5),
        poly("30,39 50,39 34,56 25,52", GLINT),
        oval(36, 46, 24, 24, INK),
        oval(40, 50, 16, 16, "#FF6A3C"),
        oval(43, 52, 5, 5, "#FFE2A8"),
        rect(44, 76, 8, 14, RED, 2, ink=3),
    ]

@picture
def swarm():
    """Class."""

    def head(x, y, s, c):
        return group(x, y,
            poly("-22,-14 -14,-26 14,-26 22,-14 20,12 10,24 -10,24 -20,12", c, 7, ink=5),
            oval(-14, -7, 11, 13, INK),
            oval(3, -7, 11, 13, INK),
            oval(-10, -3, 4, 4, "#FF8A55"),
            oval(7, -3, 4, 4, "#FF8A55"),
            rect(-8, 11, 16, 5, INK, 1),
            scale=s,
        )

    return [
        head(24, 36, 0.9, ["#A9B878", "#6C7A45"]),
        head(72, 36, 0.9, ["#A9B878", "#6C7A45"]),
        head(48, 60, 1.22, ["#DDE3B8", "#97A36E"]),
    ]

@picture
def siege():
    """Class."""
    return [
        oval(10, 28, 64, 64, ["#5E717B", "#20292E"], ink=5),
        poly(arc(42, 60, 23, 23, 185, 262, 8) + arc(42, 60, 15, 15, 262, 185, 8), GLINT),
        poly("48,20 66,30 58,44 40,34", SLATE, 3, ink=5),
        poly("60,26 66,14 76,12 78,18 70,20 66,30", WOOD, ink=3),
        poly(star_points(80, 16, 17, 7, 7), GOLD, ink=4),
        oval(75, 11, 10, 10, "#FFF6DC"),
    ]

@picture
def turret():
    """Class."""
    return [
        poly("30,54 66,54 88,92 70,92 60,74 36,74 26,92 8,92", ["#7C8F98", "#465963"], 3, ink=5),
        rect(52, 26, 42, 14, BLACK_IRON, 3, ink=5),
        rect(84, 22, 10, 22, STEEL, 2, ink=4),
        poly("12,14 54,14 64,28 64,54 16,54 8,40", GOLD, 7, ink=5),
        poly("16,19 40,19 28,34 14,34", GLINT),
        oval(38, 28, 16, 16, INK),
        oval(42, 32, 8, 8, "#FF6A3C"),
    ]

@picture
def ability():
    """Class: thrown or called once."""
    return [
        poly("38,6 56,6 56,30 72,46 72,84 64,92 30,92 22,84 22,46 38,30", ["#BCE29A", "#4B8429"], 5, ink=5),
        rect(27, 52, 40, 22, BONE, 2, ink=4),
        poly("46,55 54,63 50,71 42,71 39,64", "#DB5B41"),
        poly("32,46 42,35 46,35 37,48", GLINT),
        poly("36,16 30,2 40,6 46,-4 54,4 64,0 58,16", ORANGE, 4, ink=4),
    ]

@picture
def damage():
    """Ability."""
    return [
        poly(star_points(48, 48, 47, 27, 9), ORANGE, 2, ink=5),
        poly(star_points(48, 48, 27, 16, 9), "#FFF0B4", 1),
        poly("20,26 34,22 38,30 26,36", "#FFFFFF59"),
    ]

@picture
def damage_rate():
    """Ability: damage a second."""
    k = []
    for i, x in enumerate((8, 37, 66)):
        k += [
            poly([(x, 40), (x + 3, 18), (x + 11, 6), (x + 19, 18), (x + 22, 40)], ["#F6A56A", "#B5562A"], 4, ink=5),
            rect(x, 36, 22, 44, GOLD, 2, ink=5),
            rect(x + 5, 42, 4, 30, GLINT, 2),
            rect(x - 2, 76, 26, 12, BRASS, 3, ink=4),
        ]
    return k

@picture
def targets():
    """Ability: what it can hit."""
    return [
        oval(5, 5, 86, 86, RED, ink=5),
        oval(17, 17, 62, 62, BONE),
        oval(28, 28, 40, 40, RED),
        oval(39, 39, 18, 18, BONE),
        poly("18,30 30,16 38,18 22,38", "#FFFFFF59"),
        poly("50,46 78,18 78,8 88,2 88,10 95,10 89,20 80,20 54,50", STEEL, ink=4),
    ]

@picture
def reach():
    """Ability."""
    return [
        poly(arc(14, 82, 78, 78, -90, 0, 14) + arc(14, 82, 60, 60, 0, -90, 14), BLUE, ink=4),
        poly(arc(14, 82, 46, 46, -90, 0, 12) + arc(14, 82, 30, 30, 0, -90, 12), BLUE, ink=4),
        oval(2, 66, 28, 28, BONE, ink=5),
        group(46, 50, poly("-26,-6 6,-6 6,-16 28,0 6,16 6,6 -26,6", BONE, 2, ink=4), rot=-45),
    ]

@picture
def speed():
    """Ability."""
    b = rounded("38,10 66,10 66,48 88,60 92,78 34,78 34,60", 6)
    return (
        [
            poly(b, LEATHER, ink=5),
            rect(34, 74, 58, 14, BLACK_IRON, 3, ink=5),
            rect(42, 10, 22, 12, WOOD, 3, ink=4),
            poly("42,28 50,28 46,52 40,56", GLINT),
        ]
        + [rect(58, y, 12, 4, "#F6EDDB", 1) for y in (34, 43, 52)]
        + [rect(x, y, w, 8, BONE, 4, ink=2) for x, y, w in ((6, 24, 24), (1, 44, 26), (8, 64, 20))]
    )

@picture
def deploy_time():
    """Ability."""
    return [
        rect(18, 4, 60, 14, BRASS, 4, ink=5),
        rect(18, 78, 60, 14, BRASS, 4, ink=5),
        poly("26,17 70,17 70,28 54,48 70,68 70,79 26,79 26,68 42,48 26,28", ["#DDF3FA", "#8FBCCB"], 4, ink=5),
        poly("34,28 62,28 50,44 46,44", ORANGE),
        poly("48,58 64,74 32,74", ORANGE),
        rect(46, 44, 4, 24, "#D9701A"),
        rect(32, 22, 5, 8, "#FFF"),
    ]

@picture
def radius():
    """Ability: of the blow."""
    return [
        oval(3, 3, 90, 90, ["#F5B36A55", "#E07C1C88"], ink=5),
        oval(8, 8, 80, 80, None, line=["#F59B33", 6]),
        oval(38, 38, 20, 20, RED, ink=4),
        poly("58,42 70,42 70,34 86,48 70,62 70,54 58,54", BONE, ink=4),
    ]

@picture
def stun():
    """Ability."""
    k = [
        poly(arc(48, 62, 42, 22, 0, 360, 24), None, 0, ink=13),
        poly(arc(48, 62, 38.5, 18.5, 0, 360, 24), None, line=["#7FD3F2", 5]),
    ]
    for x, y, s in ((14, 56, 36), (76, 44, 42), (52, 80, 34)):
        k.append(star(x, y, s))
    return k + [poly("46,4 62,4 52,22 64,22 38,52 44,30 32,30", GOLD, 2, ink=4)]

@picture
def critical():
    """Ability."""
    sk = rounded("14,42 22,14 48,5 74,14 82,42 76,60 66,64 64,88 32,88 30,64 20,60", 8)
    return [
        poly(sk, BONE, ink=5),
        oval(25, 36, 20, 21, INK),
        oval(51, 36, 20, 21, INK),
        poly("48,56 53,66 43,66", INK),
        rect(38, 75, 4, 12, INK),
        rect(46, 75, 4, 12, INK),
        rect(54, 75, 4, 12, INK),
        poly("50,0 60,0 54,16 64,18 50,40 54,24 44,22", RED, ink=3),
    ]

@picture
def charge():
    """Ability."""
    k = [
        poly("4,20 30,20 54,48 30,76 4,76 26,48", ["#C2521A", "#8E3A10"], 3, ink=5),
        poly("34,14 58,14 92,48 58,82 34,82 62,48", ORANGE, 3, ink=5),
        poly("42,19 56,19 74,37 66,41", GLINT),
    ]
    return k

@picture
def damage_over_time():
    """Ability."""
    return [
        drop(40, 48, 1.12, ["#BCE29A", "#4B8429"]),
        poly("26,44 38,20 40,26 32,50", GLINT),
        oval(46, 46, 48, 48, BONE, ink=5),
        rect(67, 54, 6, 18, INK, 2),
        poly("68,68 82,76 79,81 67,74", "#DB5B41"),
    ]

@picture
def vehicle_damage():
    """Ability."""
    g = []
    for i in range(8):
        for d, r in ((-14, 30), (-9, 42), (9, 42), (14, 30)):
            g.append((46 + r * math.cos(math.radians(i * 45 + d)), 50 + r * math.sin(math.radians(i * 45 + d))))
    return [
        poly(g, STEEL, 2, ink=5),
        oval(28, 32, 36, 36, INK),
        oval(33, 38, 26, 25, ["#39474F", "#5E717B"]),
        poly("58,0 78,2 62,26 76,30 42,64 52,38 40,34", GOLD, ink=4),
    ]

@picture
def flame():
    """Effect."""
    return [
        poly("50,2 62,24 72,18 88,52 78,82 48,94 18,82 8,54 22,32 32,44", ["#FF9A4A", "#C8391C"], 10, ink=5),
        poly("50,38 64,58 64,78 48,88 32,78 32,62 42,60", ["#FFE98A", "#F59B33"], 8),
    ]

@picture
def poison():
    """Effect."""
    return [
        drop(48, 54, 1.14, ["#C6E88C", "#4F8F2C"]),
        poly("30,54 44,24 46,32 38,58", GLINT),
        oval(32, 52, 13, 14, INK),
        oval(51, 52, 13, 14, INK),
        poly("48,66 52,73 44,73", INK),
        rect(40, 77, 16, 5, INK, 1),
    ]

@picture
def cold():
    """Effect."""
    k = []
    for a in (0, 60, 120):
        k += [
            group(48, 48,
                rect(-5.5, -46, 11, 92, BLUE, 4, ink=4),
                *[
                    poly(
                        [(0, s * 22), (14, s * 36), (9, s * 42), (0, s * 33), (-9, s * 42), (-14, s * 36)],
                        BLUE,
                        ink=3,
                    )
                    for s in (1, -1)
                ],
                rot=a
            )
        ]
    return k + [
        poly(
            [(48 + 15 * math.cos(math.radians(t)), 48 + 15 * math.sin(math.radians(t))) for t in range(0, 360, 60)],
            "#E8F8FF",
            ink=4,
        )
    ]

@picture
def heal():
    """Effect."""
    return [
        oval(3, 3, 90, 90, ["#3E6E28", "#274A16"], ink=5),
        poly("36,16 60,16 60,36 80,36 80,60 60,60 60,80 36,80 36,60 16,60 16,36 36,36", GREEN, 4, ink=4),
        poly("40,20 52,20 44,56 40,56", GLINT),
    ]

@picture
def rage():
    """Effect."""
    return [
        poly("18,34 8,4 30,18 48,8 66,18 88,4 78,34 84,62 64,90 32,90 12,62", RED, 7, ink=5),
        poly("20,42 44,54 40,64 26,60", "#FFE486"),
        poly("76,42 52,54 56,64 70,60", "#FFE486"),
        poly("30,74 66,74 60,84 36,84", INK),
        poly("36,74 42,74 39,80", BONE[0]),
        poly("54,74 60,74 57,80", BONE[0]),
    ]

@picture
def guarded():
    """Effect."""
    o = rounded("48,3 88,14 86,54 48,94 10,54 8,14", 6)
    return [
        poly(o, ["#A8E9FF", "#2E9ACB"], ink=5),
        poly("48,14 18,22 20,52 48,80", "#FFFFFF59"),
        poly("44,24 60,24 52,42 64,42 42,70 46,50 34,50", "#FFF8E8", ink=4),
    ]

@picture
def flare():
    """Effect: troops gather here."""
    return [
        group(42, 60,
            rect(-10, -22, 20, 56, RED, 4, ink=5),
            rect(-10, 6, 20, 9, BONE, 0),
            rect(-6, -16, 5, 48, "#FFFFFF4D", 2),
            rot=28,
        ),
        poly(star_points(62, 24, 32, 13, 9), GOLD, ink=4),
        oval(53, 15, 18, 18, "#FFF6DC"),
    ]

@picture
def destroy():
    """Mission: war rigs."""
    return (
        [
            poly("2,40 22,18 58,18 58,40 92,44 94,68 2,68", CLOTH, 5, ink=5),
            rect(24, 24, 14, 13, ["#FFE486", "#F0A92E"], 2, ink=3),
            rect(42, 24, 12, 13, ["#FFE486", "#F0A92E"], 2, ink=3),
            poly("58,30 88,12 92,18 62,40", STEEL, ink=4),
        ]
        + [[poly([(x, 44), (x + 6, 34), (x + 12, 44)], STEEL, ink=3)] for x in (62, 74)]
        + [[oval(x - 15, 56, 30, 30, BLACK_IRON, ink=5), oval(x - 5, 66, 10, 10, STEEL)] for x in (20, 48, 76)]
    )

@picture
def waves():
    """Mission."""

    def z(x, y, q, c):
        return group(x, y,
            poly("-26,60 -24,10 -15,0 -17,-22 -9,-32 11,-32 18,-20 16,0 24,10 26,60", c, 5, ink=5),
            oval(-10, -20, 10, 11, INK),
            oval(4, -20, 10, 11, INK),
            oval(-7, -16, 4, 4, "#FF6A3C"),
            oval(7, -16, 4, 4, "#FF6A3C"),
            rect(-7, -6, 14, 4, INK, 1),
            scale=q,
        )

    return [
        group(0, 0,
            z(20, 38, 0.82, ["#A9B878", "#566238"]),
            z(76, 38, 0.82, ["#A9B878", "#566238"]),
            z(48, 44, 1.08, ["#DDE3B8", "#7E8A56"]),
            mask="m",
        ),
        rect(2, 2, 92, 84, "#fff", 4, name="m"),
        rect(2, 76, 92, 16, ["#DB5B41", "#A83424"], 4, ink=5),
    ]

@picture
def escort():
    """Mission."""
    return [
        man(62, 42, 1, ["#E9DFC8", "#AFA385"], "#B98560", "#20160F"),
        poly("28,36 56,44 55,72 28,93 1,72 0,44", BLUE, 5, ink=5),
        poly("28,43 7,49 8,69 28,84", "#FFFFFF59"),
    ]

@picture
def first_kill():
    """Mission."""
    return [
        drop(40, 52, 1.1, RED),
        poly("24,50 38,22 40,30 32,54", GLINT),
        oval(50, 46, 44, 44, GOLD, ink=5),
        text("", 50, 46, 44, 45, "head 42", "#5A3508", say="1"),
    ]

@picture
def pvp():
    """Mission: another player."""
    return melee() + [
        poly("48,30 66,36 65,56 48,72 31,56 30,36", RED, 4, ink=5),
        poly("48,36 36,40 37,54 48,64", "#FFFFFF4D"),
    ]

@picture
def elite():
    """Mission."""
    return [
        poly("14,46 8,8 30,26 48,2 66,26 88,8 82,46", GOLD, 3, ink=5),
        poly("18,46 78,46 80,62 70,70 68,92 28,92 26,70 16,62", BONE, 6, ink=5),
        oval(28, 50, 16, 17, INK),
        oval(52, 50, 16, 17, INK),
        oval(34, 56, 6, 6, "#FF6A3C"),
        oval(56, 56, 6, 6, "#FF6A3C"),
        rect(40, 80, 4, 10, INK),
        rect(52, 80, 4, 10, INK),
    ]

@picture
def skull():
    """Result: kills."""
    return critical()[:-1]  # without its blow

@picture
def deployed():
    """Result."""
    return [man(40, 46, 1.02, ORANGE), poly("62,42 82,42 82,66 95,66 72,94 49,66 62,66", GREEN, 2, ink=4)]

@picture
def skill_shot():
    """Result."""
    return [
        oval(4, 16, 74, 74, RED, ink=5),
        oval(16, 28, 50, 50, BONE),
        oval(28, 40, 26, 26, RED),
        poly(star_points(70, 24, 25, 10, 8), GOLD, ink=4),
    ]

@picture
def goggles():
    """Gear."""
    return [
        poly("0,42 96,42 96,56 0,56", ["#7B5A40", "#4A3426"], ink=4),
        oval(6, 24, 44, 48, STEEL, ink=5),
        oval(46, 24, 44, 48, STEEL, ink=5),
        oval(15, 33, 26, 30, ["#9FF3E4", "#2A8A86"], ink=3),
        oval(55, 33, 26, 30, ["#9FF3E4", "#2A8A86"], ink=3),
        poly("20,50 30,36 34,38 24,54", GLINT),
        poly("60,50 70,36 74,38 64,54", GLINT),
    ]

@picture
def gloves():
    """Gear."""
    return [
        poly("24,58 8,44 14,32 30,40 30,12 40,8 46,14 56,8 62,14 72,12 78,22 76,64 26,64", WOOD, 6, ink=5),
        rect(22, 60, 58, 30, CLOTH, 5, ink=5),
        rect(44, 16, 4, 24, "#5E3B1E"),
        rect(59, 16, 4, 24, "#5E3B1E"),
        rect(28, 66, 46, 6, "#FFFFFF40", 2),
    ]

@picture
def torch():
    """Gear."""
    return [
        group(48, 52,
            rect(-10, -8, 20, 50, ["#5B707B", "#26343C"], 5, ink=5),
            poly("-8,-8 8,-8 6,-24 -6,-24", BRASS, ink=4),
            rect(6, 4, 14, 10, RED, 3, ink=3),
            poly("-9,-26 -6,-42 0,-56 7,-42 9,-26", BLUE, 5, ink=4),
            poly("-3,-28 0,-44 3,-28", "#FFFFFF"),
            rot=32,
        )
    ]

@picture
def vest():
    """Gear."""
    return [
        poly("16,10 34,6 40,26 56,26 62,6 80,10 88,48 84,90 12,90 8,48", ["#7E949E", "#3E4F59"], 6, ink=5),
        rect(20, 44, 24, 36, STEEL, 4, ink=4),
        rect(52, 44, 24, 36, STEEL, 4, ink=4),
        poly("24,48 38,48 26,64 24,64", GLINT),
        poly("56,48 70,48 58,64 56,64", GLINT),
    ]

@picture
def boot():
    """Gear."""
    return speed()[:5]  # without its wind

@picture
def gas():
    """Gear."""
    return [
        rect(38, 4, 20, 16, STEEL, 3, ink=4),
        rect(26, 16, 44, 76, RED, 18, ink=5),
        rect(26, 44, 44, 20, BONE, 0, ink=4),
        rect(33, 24, 7, 60, "#FFFFFF59", 3),
        poly("48,43.6 51.6,50.9 54.8,49.3 55.3,57.6 51.6,62.3 44.4,62.3 40.7,57.6 43.3,50.9 45.9,53", ORANGE),
    ]
