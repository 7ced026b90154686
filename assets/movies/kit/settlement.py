"""The settlement at dusk, behind its wall, with the horde at both sides. Polygons, ovals and gradients only."""
import random

from kit.colors import *
from kit.items import *
from kit.scenery import band, cloud, crow, light, ruin, sides, stars_above

def shack(x, y, w, h, body, roof="slope", windows=(), ribs=True):
    """(x, y) = lower left corner; lit from the lanterns above."""
    items = [rect(x, y - h, w, h, body)]
    if ribs:
        items += [rect(i, y - h, 3, h, "#0000002E") for i in range(int(x) + 10, int(x + w) - 4, 14)]
    items.append(rect(x, y - h, w, min(h, 22), ["#00000080", "#00000000"]))
    if roof == "slope":
        p = [(x - 12, y - h + 6), (x - 4, y - h - 22), (x + w + 8, y - h - 6), (x + w + 12, y - h + 10)]
    elif roof == "gable":
        p = [(x - 14, y - h + 8), (x + w / 2, y - h - w * 0.3), (x + w + 14, y - h + 8)]
    elif roof == "arch":
        p = arc(x + w / 2, y - h + 4, w / 2 + 8, w * 0.34, 180, 360, 10)
    else:
        p = [(x - 6, y - h + 4), (x - 6, y - h - 10), (x + w + 6, y - h - 10), (x + w + 6, y - h + 4)]
    items.append(poly(p, ["#6B5A50", "#3A3436"]))
    t = p[1:3] if roof != "arch" else p[1:-1]
    if roof == "gable":
        t = p[:3]
    items.append(poly(t + [(a, b + 5) for a, b in reversed(t)], "#FFC98A" + "A6"))
    for wx, wy, ww, wh in windows:
        items += [
            light(x + wx + ww / 2, y - h + wy + wh / 2, ww * 1.9, "#FF9F3C", 0.75),
            rect(x + wx - 3, y - h + wy - 3, ww + 6, wh + 6, "#1C1715"),
            rect(x + wx, y - h + wy, ww, wh, ["#FFF0B0", "#FFB347"]),
            rect(x + wx + ww / 2 - 1.5, y - h + wy, 3, wh, "#3A2415"),
            rect(x + wx, y - h + wy + wh / 2 - 1.5, ww, 3, "#3A2415"),
        ]
    return items

def watchtower(x, y, h, s=1, flip=1, cone=True):
    """X = middle, y = foot."""
    c, items = ("#2B2A2D", [])
    t = -h
    items += [beam(-52, 0, -40, t, 12, c), beam(52, 0, 40, t, 12, c)]
    n = max(1, round(h / 95))
    for i in range(n):
        a, b = (t * i / n, t * (i + 1) / n)
        items += [beam(-50, a, 46, b, 6, "#3A3738"), beam(50, a, -46, b, 6, "#343133"), rect(-50, b - 4, 100, 8, c)]
    items += [rect(-72, t - 8, 144, 14, ["#7A5F45", "#40322A"]), rect(-66, t - 52, 132, 6, "#6B5443")] + [
        rect(-66 + i * 25.2, t - 52, 6, 46, "#4C3C33") for i in range(6)
    ]
    items += [
        poly([(-24, t - 8), (-22, t - 54), (-12, t - 62), (6, t - 62), (14, t - 54), (14, t - 8)], "#16181B", 4),
        oval(-15, t - 88, 24, 27, "#16181B"),
        rect(-18, t - 83, 32, 5, "#16181B"),
        beam(-4, t - 44, 46, t - 58, 6, "#16181B"),
    ]
    items += [
        rect(-62, t - 128, 7, 124, "#4C3C33"),
        rect(55, t - 128, 7, 124, "#4C3C33"),
        poly([(-84, t - 122), (-58, t - 158), (60, t - 158), (84, t - 122)], ["#8A5B45", "#4A332C"]),
        poly([(-60, t - 158), (60, t - 158), (62, t - 153), (-62, t - 153)], "#FFC98ABF"),
    ]
    items += (
        [rect(-66, t - 40, 132, 34, ["#4A4A4C", "#303236"])]
        + [rect(-62 + i * 22, t - 38, 2, 30, "#0000004D") for i in range(6)]
        + [rect(-66, t - 42, 132, 3, "#FFC98A8C")]
    )
    items += [light(0, t - 112, 70, "#FFB84D", 0.8), oval(-7, t - 120, 14, 14, "#FFF0C0")]
    if cone:
        items += [
            light(28, t - 32, 60, "#FFE9B0"),
            poly([(6, t - 44), (28, t - 50), (32, t - 18), (10, t - 20)], "#23272B"),
            oval(22, t - 48, 14, 30, "#FFF8DC", rot=-8),
        ]
    return group(x, y, items, scale=[s * flip, s])

def zombie(x, y, s, v=0, c="#0E1519", rim="#F0A566", flip=1):
    """A shambling figure: the shape in rim light, and once more in the dark, 3 units away from the lamp."""
    arms = [
        [
            (0, -102),
            (46, -100),
            (58, -108),
            (60, -101),
            (68, -100),
            (62, -94),
            (66, -88),
            (56, -88),
            (44, -87),
            (4, -84),
        ],
        [(0, -100), (34, -74), (50, -72), (56, -66), (50, -64), (54, -58), (44, -60), (30, -62), (-4, -80)],
        [(-2, -96), (26, -122), (32, -136), (37, -128), (44, -130), (40, -120), (34, -112), (8, -82)],
    ]

    def body(c):
        items = [
            poly("-17,-46 -22,-90 -8,-108 12,-106 17,-84 13,-46 8,-38 2,-46 -6,-36 -11,-45", c, 3),
            poly(
                "0,-128 4,-139 12,-141 16,-146 21,-141 31,-137 33,-126 39,-118 33,-116 28,-112 34,-109 30,-101 16,-101 4,-110",
                c,
                2.5,
            ),
            poly("4,-112 18,-106 12,-98 -2,-100", c),
        ]
        items += [poly(arms[v % 3], c, 2), poly(arms[(v + 1) % 2], c, 2)]
        items += [
            poly("-16,-54 0,-54 -8,-28 -22,-8 -24,0 -42,1 -40,-5 -30,-10 -22,-30", c, 3),
            poly("-4,-54 14,-54 15,-26 15,-6 30,-3 31,2 4,2 4,-26", c, 3),
        ]
        return items

    return group(x, y,
        oval(-40, -6, 84, 14, "#00000066"),
        group(0, 0, body(rim), alpha=0.85),
        group(-3, 1.5, body(c)),
        oval(17, -135, 20, 20, ["radial", "#FF6A3C99", "#FF6A3C00"]),
        oval(25, -128, 6, 5, "#FF8A55"),
        scale=[s * flip, s],
    )

def lights(x0, y0, x1, y1, sag, n, s=1):
    items, pts = ([], [])
    for i in range(n + 1):
        t = i / n
        pts.append((x0 + (x1 - x0) * t, y0 + (y1 - y0) * t + sag * 4 * t * (1 - t)))
    for a, b in zip(pts, pts[1:]):
        items.append(beam(*a, *b, 2.5, "#1B1D20"))
    for a in pts[1:-1]:
        items += [light(a[0], a[1] + 7, 26 * s, "#FFB84D", 0.9), oval(a[0] - 5 * s, a[1] + 2, 10 * s, 12 * s, "#FFF1C4")]
    return items

# ---- the picture, from back to front

def sky():
    chance = random.Random(7)
    far = ((-380, 120, 260, 40), (-240, 110, 350, -80), (-90, 130, 240, 0), (40, 90, 340, 70), (140, 110, 210, -40),
           (700, 100, 240, 0),
           (812, 84, 390, -110), (900, 130, 280, 30), (1040, 110, 350, 60), (1180, 130, 250, -50), (1330, 110, 330, 90))
    near = ((-330, 150, 300, 60), (-60, 124, 430, -150), (74, 96, 250, 60), (900, 90, 300, -60), (985, 140, 490, 170),
            (1210, 150, 380, -90))
    return [
        band(-900, 3120, "#0D1317"),  # hides all below it, which isn't drawn then
        band(-900, 900, "#070E14", "#0F1C27"),  # tall screens show more sky
        band(0, 1130, "#0F1C27", "#18303F", "#2D4A5A", "#5E6A70", "#B98563", "#F0AE66"),
        band(1120, 800, "#141B20"),
        oval(-200, 620, 1480, 900, ["radial", "#FFCB80B3", "#FFB46A59", "#FF9A5A00"]),
        [cloud(*place) for place in ((-160, 520, 620, 22, 0.13), (430, 500, 780, 30, 0.1), (-80, 660, 560, 24, 0.16),
                                     (520, 640, 700, 26, 0.15),
                                     (60, 770, 820, 18, 0.16), (-200, 850, 640, 24, 0.2), (640, 800, 560, 20, 0.2))],
        stars_above(chance, 56, 0, 1080, -500, 560),
        [ruin(chance, x, 1110, w, h, ["#7C6C6C", "#A97F69"], "#66585C", broken) for x, w, h, broken in far],
        band(940, 190, "#E9A86A00", "#E9A86A8C"),
        [ruin(chance, x, 1130, w, h, ["#3F4A54", "#5E5856"], "#2B343C", broken) for x, w, h, broken in near],
        band(1000, 130, "#D98F5A00", "#D98F5A59"),
        [crow(*place) for place in ((246, 600, 1), (300, 570, 0.7), (196, 640, 0.8), (340, 622, 0.6), (874, 566, 0.8),
                                    (930, 600, 1))],
        # the searchlight
        poly("130,866 1090,470 1130,700", [90, "#FFEDB8A6", "#FFE3A340", "#FFE0A000"]),
        poly("130,866 1000,535 1030,640", [90, "#FFF3D08C", "#FFE3A326", "#FFE0A000"]),
    ]

def in_the_sky(still, moving):
    """Moves only on long screens: on others the hub's bars hide it, and each step would be drawn for nobody."""
    long = {"from": 2, "set": {"still": {"show": False}, "moving": {"show": True}}}
    return group(0, 0, clip("still", 0, 0, still), clip("moving", 0, 0, moving, show=False), profiles=[long])

def mast_lamp(lives):
    lamp = [light(559, 552, 46, "#FF5A3C"), oval(553, 545, 13, 13, "#FFB9A0")]
    shining = living(0, 0, 116, lambda t: {"alpha": 1 if t < 0.4 else 0.25}, lamp)
    return in_the_sky(lamp, shining) if lives else lamp

GUSTS = 720  # frames from one to the next

def gust(t):
    """How much of a gust of wind is over: 0 to 1 in the first four seconds. One moves all that hangs and turns, then it rests."""
    return min(1, t * GUSTS / 120)

def wind_wheel(lives):
    blades = [group(0, 0, poly("-5,0 -9,-30 0,-92 6,-30 5,0", ["#C9C2B2", "#6B6F70"]), rot=a) for a in (20, 140, 260)]
    wheel = group(716, 668, blades)
    turning = living(716, 668, GUSTS, lambda t: {"rot": 240 * gust(t) ** 2 * (3 - 2 * gust(t))}, blades)
    return in_the_sky(wheel, turning) if lives else wheel

def hill(lives):
    """Huts behind the wall, back row first, with mast, wind wheel and water tank."""
    wood, steel, brick, board = (["#5D4A3C", "#33291F"], ["#4D5C63", "#28343B"], ["#7A4A36", "#3D241C"], ["#8C7C5E", "#4A4132"])
    items = [poly("150,1240 250,1000 400,860 560,800 700,850 860,1000 960,1240", ["#3A3533", "#1E2022"], 60)]
    items += (
        [beam(548, 830, 556, 560, 7, "#23272B"), beam(572, 830, 562, 560, 7, "#23272B")]
        + [beam(550, 800 - i * 34, 568, 783 - i * 34, 4, "#2D3237") for i in range(7)]
        + [
            mast_lamp(lives),
            poly("562,640 612,622 618,660 566,652", ["#A9B3B5", "#5E6B70"]),
        ]
    )
    items += (
        [beam(712, 900, 716, 668, 9, "#2A2F33")]
        + [wind_wheel(lives)]
        + [oval(706, 658, 20, 20, "#2A2F33")]
    )
    items += shack(500, 872, 124, 66, steel, "flat", [(16, 18, 24, 24), (78, 18, 24, 24)])
    items += shack(396, 930, 118, 74, brick, "gable",
                   [(44, 26, 26, 28)]) + shack(622, 934, 126, 72, wood, "slope", [(20, 22, 28, 26), (76, 22, 28, 26)])
    items += [
        beam(356, 960, 362, 850, 8, "#23272B"),
        beam(420, 960, 414, 850, 8, "#23272B"),
        beam(358, 930, 418, 870, 5, "#23272B"),
        rect(340, 764, 96, 92, [90, "#8FA0A6", "#5B6C74", "#303C43"], 8),
        poly("334,770 388,736 442,770", ["#A5B2B5", "#56666E"]),
    ] + [rect(340, y, 96, 4, "#0000004D") for y in (786, 812, 838)]
    items += shack(500, 968, 140, 84, board, "arch", [(52, 30, 36, 38)], ribs=False)
    items += shack(292, 1030, 138, 84, steel, "slope",
                   [(22, 26, 30, 30), (84, 26, 30, 30)]) + shack(742, 1028, 140, 88, brick, "gable",
                                                                 [(24, 30, 28, 30), (86, 30, 28, 30)])
    items += shack(430, 1058, 132, 80, wood, "gable",
                   [(50, 26, 32, 32)]) + shack(590, 1060, 142, 82, steel, "flat",
                                               [(18, 22, 28, 30), (58, 22, 28, 30), (98, 22, 28, 30)])
    items += (
        shack(210, 1130, 150, 92, brick, "flat", [(26, 26, 32, 32), (92, 26, 32, 32)])
        + shack(376, 1140, 130, 78, board, "arch", [(46, 28, 38, 36)], ribs=False)
        + shack(690, 1142, 150, 88, wood, "slope", [(26, 26, 32, 32), (94, 26, 32, 32)])
        + shack(850, 1140, 120, 80, steel, "gable", [(44, 26, 30, 30)])
    )
    items += (
        lights(388, 880, 560, 800, 34, 7)
        + lights(560, 800, 760, 900, 40, 8)
        + lights(240, 1010, 470, 950, 44, 9)
        + lights(640, 960, 900, 1010, 46, 10)
    )
    items += [light(540, 1150, 330, "#FFA845", 0.8, 150)]
    items += [watchtower(110, 1230, 330, 1, 1), watchtower(972, 1230, 270, 0.92, -1, False)]
    return items

def wall():
    items, x = [], -420
    chance = random.Random(3)
    while x < 1500:
        w = chance.choice([58, 72, 88, 64])
        h = chance.choice([112, 126, 138, 120])
        color = chance.choice([["#55646B", "#262F35"], ["#6B4A3A", "#2C201B"], ["#47545B", "#222B31"], ["#5E5A4C", "#2A2A25"]])
        if not (x > 400 and x + w < 680):
            items += [
                poly([(x + w * 0.2, 1262 - h), (x + w * 0.32, 1262 - h - 26), (x + w * 0.44, 1262 - h)], "#2A3136"),
                poly([(x + w * 0.6, 1262 - h), (x + w * 0.7, 1262 - h - 22), (x + w * 0.8, 1262 - h)], "#2A3136"),
            ]
            items += [
                rect(x, 1262 - h, w + 2, h, color),
                rect(x, 1262 - h, w + 2, 4, "#FFC98A80"),
                rect(x + w - 3, 1262 - h, 5, h, "#00000059"),
            ] + [rect(x + 12 + j * 14, 1262 - h + 10, 3, h - 10, "#00000026") for j in range(int(w // 14) - 1)]
            items += [oval(x + 6, 1262 - h + 12, 6, 6, "#9AA9AF"), oval(x + w - 12, 1262 - h + 12, 6, 6, "#9AA9AF")]
        x += w
    items += [rect(-420, 1204, 820, 12, ["#7D5A42", "#3A2A21"]), rect(680, 1204, 820, 12, ["#7D5A42", "#3A2A21"])]
    return items

def gate():
    items = [
        rect(398, 1090, 34, 176, ["#6A7A82", "#2A353C"]),
        rect(648, 1090, 34, 176, ["#6A7A82", "#2A353C"]),
        rect(398, 1084, 284, 26, ["#7C8D95", "#3A474E"], 4),
        rect(398, 1084, 284, 4, "#FFD9A0B3"),
    ]
    items += [
        rect(432, 1110, 216, 154, ["#FFD98A", "#F08B34"]),
        poly("432,1110 486,1122 486,1252 432,1264", ["#54453A", "#2B2420"]),
        poly("648,1110 594,1122 594,1252 648,1264", ["#54453A", "#2B2420"]),
    ]
    items += [
        poly("432,1170 486,1172 486,1188 432,1190", "#E8A33A"),
        poly("648,1170 594,1172 594,1188 648,1190", "#E8A33A"),
    ]
    items += [
        group(540, 1263,
            poly("-14,-44 -20,-78 -10,-90 10,-90 20,-78 14,-44", "#24170F", 4),
            oval(-11, -116, 22, 26, "#24170F"),
            rect(-17, -108, 34, 5, "#24170F", 2),
            poly("-14,-46 -1,-46 -7,0 -22,0", "#24170F"),
            poly("1,-46 14,-46 22,0 7,0", "#24170F"),
            beam(-18, -80, -30, -42, 7, "#24170F"),
            beam(18, -80, 32, -48, 7, "#24170F"),
            beam(30, -62, 40, -4, 5, "#24170F"),
            beam(-30, -44, -30, -34, 2, "#24170F"),
            light(-30, -24, 40, "#FFE9B0"),
            rect(-36, -34, 12, 18, "#FFF8DC", 3),
        )
    ]
    items += [
        rect(450, 1066, 180, 38, INK, 6),
        rect(454, 1070, 172, 30, ["#E6D3A8", "#C3A874"], 4),
        text("", 454, 1071, 172, 30, "head 28", DARK, say="HAVEN  214"),
    ]
    for gx in (415, 665):
        items += [light(gx, 1076, 92), rect(gx - 9, 1060, 18, 24, "#23272B", 4), rect(gx - 6, 1064, 12, 17, "#FFF3C8", 3)]
    return items

def hedgehog(x, y, size):
    """Crossed beams before the wall."""
    return group(x, y,
        beam(-34, 0, 30, -62, 11, "#161B1F"),
        beam(34, 0, -30, -62, 11, "#1E252A"),
        beam(-6, 4, 6, -70, 10, "#12171A"),
        beam(-30, -60, -26, -64, 11, "#E0904F"),
        beam(26, -60, 32, -64, 11, "#E0904F"),
        scale=size,
    )

def ground(horde):
    """The road, lit out of the gate, with the horde at its sides."""
    items = [
        band(1262, 660, *["#3A3029", "#1C1D1F", "#10161A", "#0D1317", "#0D1317"]),
        oval(-60, 1180, 1200, 330, ["radial", "#FFB45A73", "#FFA04526", "#FFA04500"]),
    ]
    items += [
        poly(
            [(432 - q, 1264), (648 + q, 1264), (760 + q * 4, 1560), (320 - q * 4, 1560)],
            ["#FFB85A40", "#FFA04514", "#FFA04500"],
        )
        for q in (0, 8, 18, 30)
    ]
    items += [
        poly([(x0, 1264), (x0 + 9, 1264), (x1 + 26, 1560), (x1, 1560)], ["#00000059", "#0000001F"])
        for x0, x1 in ((492, 400), (576, 640))
    ]
    items += [
        poly([(x, y), (x + 60, y - 3), (x + 96, y + 4), (x + 40, y + 9)], "#0000004D")
        for x, y in ((90, 1310), (300, 1350), (760, 1330), (930, 1370), (600, 1390), (160, 1400))
    ]
    if not horde:
        return items
    items += [hedgehog(330, 1330, 1), hedgehog(760, 1326, 1), hedgehog(262, 1372, 1.15), hedgehog(828, 1374, 1.2)]
    items += [
        zombie(34, 1344, 1.05, 1),
        zombie(150, 1352, 1, 0),
        zombie(84, 1396, 1.3, 2),
        zombie(1050, 1346, 1.05, 0, flip=-1),
        zombie(930, 1350, 0.98, 1, flip=-1),
        zombie(1000, 1398, 1.3, 0, flip=-1),
    ]
    return items

def settlement(horde=True, lives=False):
    """`lives`: its wind wheel turns, and the mast's lamp shines at intervals."""
    return [sky(), hill(lives), wall(), gate(), ground(horde), sides(-700, 3320)]
