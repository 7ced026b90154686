"""What the player earns and pays with."""
import math

from kit.icons.parts import *
from kit.icons.signs import gear

def bolt(colors):
    return [poly("44,3 80,3 62,36 84,36 32,94 42,56 16,56", colors, 4, ink=5), poly("48,9 57,9 36,50 26,50", "#FFFFFF8C")]

@picture
def energy():
    """For the battles of the campaign. Each energy has its own colour."""
    return bolt(["#A8E9FF", "#2E9ACB"])

@picture
def hunt_energy():
    return bolt(["#D6F59A", "#5FA32F"])

@picture
def rival_energy():
    """For battles against other players."""
    return bolt(["#FFB49A", "#C8391C"])

@picture
def card_cost():
    """What a card costs within a battle: the sign at its corner, without the number."""
    return [poly("48,3 88,25 88,71 48,93 8,71 8,25", BLUE, 6, ink=6), poly("18,31 48,14 78,31 78,40 18,40", "#FFFFFF40")]

@picture
def scrap():
    """Resources."""
    h = [(48 + 45 * math.cos(math.radians(a)), 48 + 45 * math.sin(math.radians(a))) for a in range(0, 360, 60)]
    return [
        poly(h, STEEL, 8, ink=5),
        poly("28,14 68,14 84,42 12,42", "#FFFFFF33"),
        oval(25, 25, 46, 46, INK),
        oval(30, 31, 36, 36, ["#39474F", "#5E717B"]),
    ]

@picture
def coin():
    return [
        oval(3, 8, 90, 86, "#8A5A10", ink=5),
        oval(3, 2, 90, 86, ["#FFE07A", "#EBA52B"], ink=5),
        oval(17, 15, 62, 60, "#B87618"),
        oval(17, 18, 62, 57, ["#F2B83A", "#F9CF5A"]),
        poly("48,26 67,42 60,42 60,62 36,62 36,42 29,42", "#9A5F12"),
        poly("16,27 30,14 36,17 20,34", "#FFFFFF8C"),
    ]

@picture
def gem():
    o = rounded("26,8 70,8 94,37 48,92 2,37", 4)
    return [
        poly(o, "#9A55CF", ink=5),
        poly("28,13 48,13 36,37 9,37", "#E7BDFB"),
        poly("48,13 68,13 87,37 60,37", "#C48BEA"),
        poly("48,13 60,37 36,37", "#F7E3FF"),
        poly("9,39 35,39 47,84", "#B36FE0"),
        poly("37,39 59,39 48,84", "#9450C9"),
        poly("61,39 87,39 49,84", "#6C339B"),
    ]

@picture
def cartridges():
    """Money of the shooter."""
    return [cartridge(24, 52, 0.88, -10), cartridge(72, 52, 0.88, 10), cartridge(48, 49, 1.06)]

def stub(face, inner, *sign):
    """A ticket: the part that is torn off, and what it is for."""
    p = (
        rounded("3,24 93,24 93,38", [6, 6, 0])
        + arc(93, 48, 9, 9, 270, 90, 6)
        + rounded("93,72 3,72", 6)
        + arc(3, 48, 9, 9, 90, -90, 6)
    )
    return [
        group(48, 48,
            group(-48, -48,
                poly(p, face, ink=5),
                rect(28, 29, 4, 38, inner),
                *sign,
                rect(12, 30, 12, 5, "#FFFFFF66", 2),
            ),
            rot=-14,
        )
    ]

@picture
def ticket():
    """For raids on battles."""
    return stub(["#FFC56A", "#D06E17"], "#8E440F80", poly(rounded(star_points(61, 48, 15, 7.5), 1), "#FFF3D8", ink=3))

@picture
def hunt_ticket():
    """The same for hunts, with their sight."""
    def sight(thick, color):
        ticks = [beam(61 + x * 7, 48 + y * 7, 61 + x * (14 + thick / 2), 48 + y * (14 + thick / 2), thick, color)
                 for x, y in ((1, 0), (0, 1), (-1, 0), (0, -1))]
        return ticks, ring(61, 48, 10 + thick / 2, thick, 0, 360, color)
    return stub(["#D6F59A", "#5FA32F"], "#2F5A1480", sight(11, INK), sight(5, "#FFF3D8"))

def pile(x, y, count, side, top, middle):
    """Of coins that lie flat."""
    return [[[oval(x, y - i * 11, 44, 26, side, ink=4), oval(x, y - 5 - i * 11, 44, 25, top, ink=4)] for i in range(count)],
            oval(x + 11, y + 1 - (count - 1) * 11, 22, 11, middle)]

COPPER = ["#C9622F", "#7A3412"], ["#FFC09A", "#D97A45"], "#96431C"

@picture
def coins():
    """Heap of coins."""
    return [pile(*place, ["#EBA52B", "#9A6312"], GOLD, "#C98A20") for place in ((26, 44, 3), (2, 64, 2), (48, 66, 2))]

@picture
def war_coins():
    return [pile(*place, *COPPER) for place in ((26, 44, 3), (2, 64, 2), (48, 66, 2))]

@picture
def war_coin_sack():
    """The largest pack of war coins."""
    return [poly("34,24 22,4 36,9 48,2 60,9 74,4 62,24", ["#E6D3A8", "#A88A58"], 4, ink=5),
            poly("34,24 62,24 84,50 88,84 74,93 22,93 8,84 12,50", ["#E6D3A8", "#A88A58"], 12, ink=5),
            poly("34,30 44,30 28,54 24,80 16,76 18,52", "#FFFFFF73"), rect(30, 20, 36, 10, LEATHER, 4, ink=4),
            group(29, 38, war_coin(), scale=0.42), pile(-2, 72, 1, *COPPER), pile(54, 72, 2, *COPPER)]

@picture
def gems():
    """Heap of gems."""
    return [group(22, 0, gem(), scale=0.55), group(-2, 36, gem(), scale=0.57), group(42, 34, gem(), scale=0.6)]

@picture
def gem_chest():
    """The largest pack of gems."""
    return [
        group(25, -5, gem(), scale=0.5),
        group(3, 8, gem(), scale=0.44),
        group(52, 8, gem(), scale=0.44),
        group(0, 9, crate()[1:6], scale=[1, 0.96]),
    ]

@picture
def crate():
    """Supply crate."""
    k = [
        poly("14,26 82,26 92,42 4,42", ["#F0CB8C", "#D3A25C"], 4, ink=5),
        rect(4, 37, 88, 54, ["#C88F4C", "#8E5E2B"], 5, ink=5),
    ]
    k += [
        rect(10, 54, 76, 3, "#5E3B18"),
        rect(10, 71, 76, 3, "#5E3B18"),
        rect(13, 38, 12, 52, STEEL, 0, ink=3),
        rect(71, 38, 12, 52, STEEL, 0, ink=3),
    ]
    return k + [rect(36, 44, 24, 26, GOLD, 5, ink=4), oval(44, 51, 8, 8, INK), rect(46, 55, 4, 9, INK)]

@picture
def gift():
    b = rounded("48,28 40,8 18,1 9,14 20,28", 7)
    return [
        poly(b, GOLD, ink=4),
        poly(mirrored(b), GOLD, ink=4),
        rect(11, 44, 74, 48, CLOTH, 6, ink=5),
        rect(4, 25, 88, 25, RED, 6, ink=5),
        rect(39, 25, 18, 67, GOLD, 1, ink=4),
        rect(11, 31, 24, 5, "#FFFFFF66", 2),
    ]

@picture
def dna():
    """What data call the parts of a card."""
    return tags()

@picture
def parts():
    """Components."""
    return [group(0, 0, gear(), scale=0.68), group(36, 36, scrap(), scale=0.62)]

@picture
def blueprint():
    return [
        poly("12,16 84,16 84,84 12,84", ["#5AB2DB", "#236B90"], 3, ink=5),
        rect(24, 36, 30, 30, None, 0, line=["#D8F2FC", 4]),
        rect(54, 46, 18, 20, None, 0, line=["#D8F2FC", 4]),
        poly("20,38 39,24 58,38 54,41 39,30 24,41", "#D8F2FC"),
        rect(4, 8, 88, 17, ["#A8DDF3", "#3A8FB8"], 8, ink=4),
        rect(4, 75, 88, 17, ["#8ACBE6", "#2A7599"], 8, ink=4),
    ]

@picture
def xp():
    """Experience."""
    return [
        poly("48,2 90,20 90,62 48,94 6,62 6,20", BLUE, 8, ink=5),
        poly("48,8 48,87 85,60 85,23", "#0F3A5040"),
        poly(rounded(star_points(48, 44, 30, 15), 3), GOLD, ink=4),
        poly("48,18 48,44 40,36", "#FFFFFF99"),
    ]

@picture
def team_xp():
    """Experience of the team."""
    return [
        poly("48,3 88,14 86,54 48,94 10,54 8,14", BLUE, 6, ink=5),
        poly("48,10 14,19 16,50 48,80", "#FFFFFF40"),
    ] + [
        poly([(48, y), (74, y + 20), (74, y + 34), (48, y + 16), (22, y + 34), (22, y + 20)], GOLD, 2, ink=4)
        for y in (20, 44)
    ]

@picture
def card_xp():
    """Experience of cards."""
    return [
        poly("48,2 92,34 92,60 48,30 4,60 4,34", GREEN, 3, ink=5),
        poly("48,36 92,68 92,94 48,64 4,94 4,68", ["#7DBD4A", "#335F1E"], 3, ink=5),
        poly("48,8 54,12 10,44 10,38", GLINT),
    ]

@picture
def villager_xp():
    """Experience of a villager."""
    s = rounded("48,3 86,18 86,62 48,94 10,62 10,18", 7)
    return [poly(s, ["#7FD8E6", "#22788F"], ink=5), poly("17,22 48,10 48,16 20,28 20,58 17,54", "#FFFFFF73")] + [
        poly(
            [(24, y + 16), (48, y), (72, y + 16), (72, y + 29), (48, y + 13), (24, y + 29)],
            ["#FFF8E8", "#DCCFAF"],
            ink=3,
        )
        for y in (23, 46)
    ]

def book(cover, spine, *signs):
    return [poly("14,8 78,8 84,16 84,90 14,90", cover, 5, ink=5), rect(10, 8, 16, 82, spine, 4, ink=5),
            rect(28, 78, 54, 8, BONE), *signs]

def sheet(paper, *signs):
    """Rolled at its lower end."""
    return [poly("12,10 84,6 88,74 16,80", paper, 3, ink=5), *signs, rect(8, 72, 84, 18, paper, 9, ink=5),
            oval(78, 76, 9, 10, "#00000059")]

CHEVRONS = [poly([(54, y), (76, y + 18), (76, y + 29), (54, y + 12), (32, y + 29), (32, y + 18)], GOLD, 2, ink=3)
            for y in (22, 42)]

@picture
def card_manual():
    """Card experience as a thing."""
    return book(["#7DBD4A", "#3F7A26"], ["#335F1E", "#274A16"], *CHEVRONS)

@picture
def drill_book():
    """More of it."""
    return book(["#4FA9D3", "#245F85"], ["#1D4C6B", "#153850"], group(54, 44, star(0, 0, 44)))

@picture
def war_plans():
    """Much of it: a map with the way round the horde."""
    return sheet(["#F2E3BC", "#CDB482"], circle(32, 30, 8, "#4C5A3A"), circle(46, 24, 6, "#4C5A3A"),
                 beam(24, 62, 60, 52, 7, "#C23A28"), beam(60, 52, 70, 30, 7, "#C23A28"), poly("60,32 74,16 80,36", "#C23A28"))

@picture
def war_diary():
    """The most of it."""
    return book(["#A5452F", "#5E2017"], ["#4B1A12", "#38120C"], rect(62, 8, 9, 82, GOLD, 2, ink=3),
                group(50, 44, star(0, 0, 46)))

@picture
def gun_notes():
    """What a gunsmith wrote down."""
    return book(["#E3A04A", "#96561F"], ["#6E3E16", "#512D10"], rect(46, 38, 18, 30, GOLD, 2, ink=4),
                poly("46,38 48,26 55,18 62,26 64,38", ["#D9DFE1", "#8FA0A8"], 3, ink=4))

@picture
def gun_plan():
    """How a weapon is built."""
    return sheet(["#3F86C6", "#23568C"], [beam(18, y, 82, y - 4, 2, "#FFFFFF40") for y in (24, 42, 60)],
                 poly("24,34 74,28 75,38 52,42 50,54 40,56 41,43 25,45", "#E8F4FF"))

@picture
def master_book():
    """All that there is to know of weapons."""
    return book(["#5A4A7A", "#33284A"], ["#2A213E", "#1E172D"], circle(54, 44, 21, GOLD, ink=4), circle(54, 44, 9, "#33284A"),
                [group(54, 44, rect(-4, -28, 8, 10, GOLD), rot=i * 60) for i in range(6)])

def handbook(*cover):
    return [
        poly("12,12 76,4 88,78 24,92 12,82", BONE, 6, ink=5),
        poly("10,10 74,4 82,70 20,80 10,76", CLOTH, 6, ink=5),
        poly("16,14 24,13 32,74 22,76 16,72", "#00000040"),
        cover,
        poly("30,68 76,62 77,65 30,72", "#FFC76580"),
    ]

@picture
def training_manual():
    """For a villager's next star."""
    return handbook(group(52, 38, star(0, 0, 40)))

def manual_of(ability):
    """The same, for those who are best at this."""
    return lambda: handbook(group(29, 17, PICTURES[ability](), scale=0.46))

for ability in ("strength", "craft", "wits", "luck"):
    PICTURES["manual_" + ability] = manual_of(ability)

@picture
def card_power():
    """Power of a card or deck."""
    k = [
        poly("48,2 90,24 90,72 48,94 6,72 6,24", ["#F5B04A", "#C2621A"], 7, ink=5),
        poly("48,8 84,27 84,34 12,34 12,27", "#FFFFFF40"),
    ]
    k += [poly("26,40 34,32 66,30 72,38 72,58 64,68 62,80 36,80 34,68 24,56", BONE, 5, ink=4)]
    return (
        k
        + [rect(x, 33, 3.5, 18, INK, 1) for x in (42, 51, 60)]
        + [poly("25,50 46,50 50,56 46,61 30,61", BONE, ink=3.5)]
    )

@picture
def gear_power():
    """Strength of gear."""
    return [
        poly("48,4 90,40 72,40 72,50 48,30 24,50 24,40 6,40", ["#FFD98A", "#F09A2C"], 3, ink=5),
        poly("48,42 90,78 72,92 48,70 24,92 6,78", ["#F6A944", "#C9661A"], 3, ink=5),
    ]

@picture
def evolve():
    """The next star."""
    return [star(44, 54, 84), poly("74,4 94,26 83,26 83,46 65,46 65,26 54,26", GREEN, 2, ink=4)]

@picture
def level_up():
    """Can rise a level."""
    return [star(48, 36, 74), poly("48,48 74,72 62,72 62,93 34,93 34,72 22,72", ["#C4E88C", "#5C9C35"], 4, ink=5)]

@picture
def war_coin():
    """Money of the card battles: copper, with a blade."""
    return [
        oval(3, 8, 90, 86, "#7A3412", ink=5),
        oval(3, 2, 90, 86, ["#FFC09A", "#C9622F"], ink=5),
        oval(17, 15, 62, 60, "#96431C"),
        oval(17, 18, 62, 57, ["#D97A45", "#F0A374"]),
        poly("48,18 57,32 55,54 41,54 39,32", "#7E3616"),
        poly("32,53 64,53 64,60 53,60 53,74 43,74 43,60 32,60", "#7E3616"),
        poly("16,27 30,14 36,17 20,34", "#FFFFFF8C"),
    ]

@picture
def card_back():
    """A card whose picture is missing."""
    return [
        rect(18, 4, 60, 88, PAPER, 9, ink=5),
        rect(27, 14, 42, 68, ["#4DACD2", "#2A7799"], 5),
        poly(star_points(48, 48, 18, 9), GOLD, 1, ink=4),
    ]

def torn_plan(points):
    return [poly(points, ["#5AB2DB", "#236B90"], 2, ink=5)]

@picture
def blueprint_half():
    return [
        *torn_plan("10,12 86,12 86,42 74,50 66,42 54,54 44,44 32,56 22,46 10,56"),
        rect(24, 24, 48, 6, "#D8F2FC"),
        rect(24, 35, 26, 6, "#D8F2FC"),
        rect(4, 4, 88, 16, ["#A8DDF3", "#3A8FB8"], 8, ink=4),
    ]

@picture
def blueprint_torn():
    return [
        *torn_plan("26,22 70,16 80,30 72,44 80,58 66,76 52,70 38,80 22,66 30,50 18,38"),
        poly("34,44 50,30 64,44 60,48 50,38 38,48", "#D8F2FC"),
        rect(42, 50, 16, 14, None, line=["#D8F2FC", 4]),
    ]

@picture
def victory_points():
    """VP: a sword in a wreath."""
    leaf = [(0, -19), (10, -6), (9, 8), (0, 19), (-9, 8), (-10, -6)]
    out = []
    for side in (-1, 1):
        for i, turn in enumerate((66, 24, -18, -58)):
            a = math.radians(90 - side * (90 - turn))
            points = turned([(px * (1.08 - i * 0.07), py * (1.08 - i * 0.07)) for px, py in leaf], side * (62 - i * 30) + 180, 0, 0)
            out.append(poly([(48 + px + 35 * math.cos(a), 50 + py + 35 * math.sin(a)) for px, py in points], GOLD, 3, ink=4.5))
    return [out, poly("48,4 59,18 57,60 39,60 37,18", STEEL, 2, ink=5), poly("48,11 48,58 42,58 41,20", "#FFFFFF73"),
            rect(28, 56, 40, 13, RED, 5, ink=4.5), rect(41, 67, 14, 24, LEATHER, 4, ink=4.5)]

@picture
def podium():
    """The table of the best."""
    return [rect(4, 54, 32, 36, STEEL, 3, ink=5), rect(60, 64, 32, 26, ["#D68A52", "#8E4F26"], 3, ink=5),
            rect(31, 38, 34, 52, GOLD, 3, ink=5), rect(36, 43, 8, 42, "#FFFFFF59", 2), star(48, 20, 38)]

@picture
def tags():
    """Parts of a card: the two tags that its person wears."""
    beads = [circle(*p, 3.4, ["#E8F0F3", "#8FA3AC"], 1.4) for p in arc(50, 22, 25, 17, 140, 400, 15)]
    def tag(turn, x, y):
        return group(x, y, rect(-18, -6, 36, 54, STEEL, 13, ink=5), circle(0, 4, 4.5, INK), rect(-11, 16, 22, 4, "#4C5E67", 2),
                     rect(-11, 25, 22, 4, "#4C5E67", 2), rect(-11, 34, 14, 4, "#4C5E67", 2), rect(-13, -1, 5, 38, "#FFFFFF8C", 2),
                     rot=turn)
    return [beads, tag(-20, 60, 36), tag(16, 36, 38)]
