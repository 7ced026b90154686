"""Title art: the settlement's people, seen from behind, one lantern raised against the horde."""
import random

from kit.colors import *
from kit.items import *
from kit.scenery import band, cloud, crow, ruin, sides, stars_above

LAMPLIT = "#FFD99A"  # the edge that the lantern catches

# ---- the horde

def shambler(x, y, size, pose=0, depth=0, flip=1, tilt=0):
    """A zombie from the front, hips at x, y. Depth 0 stands in the light, 1 in the dusk, 2 is a far shape."""
    lit = depth == 0
    skin = [["#A9B878", "#5E6E42"], ["#56684F", "#2F3D37"], ["#5B6463", "#3C4A50"]][depth]
    coat = [
        [["#5E7078", "#2A363D"], ["#7A4A3C", "#38221F"], ["#6E6A4E", "#33322A"]][pose % 3],
        ["#2F3E45", "#1A252B"],
        ["#46545A", "#2E3B42"],
    ][depth]
    outline = {"line": [INK, 5]} if lit else {"line": ["#10191E", 4]} if depth == 1 else {}
    items = []
    arms = [
        "-62,-140 -104,-118 -128,-176 -146,-214 -158,-246 -146,-244 -140,-226 -138,-256 "
        "-128,-254 -126,-230 -118,-252 -109,-248 -112,-222 -100,-232 -96,-224 -106,-196 -92,-152 -56,-104",
        "-58,-146 -92,-120 -104,-60 -100,-10 -110,16 -98,12 -94,26 -86,12 -78,24 -74,8 -66,14 -76,-16 -74,-62 -50,-104",
    ]
    left = arms[pose % 2]
    right = mirrored(arms[(pose + 1 + pose // 2) % 2], 0)
    items += [poly(left, skin, 4, **outline), poly(right, skin, 4, **outline)]
    hem = 330 if lit else 40
    body = [(-62, hem), (-72, -104), (-56, -146), (-18, -160), (18, -160), (56, -146), (72, -104), (62, hem)]
    items += [poly(body, coat, 12, **outline)]
    if lit:
        items += [
            poly([(10, -158), (54, -144), (70, -104), (58, hem - 4), (20, hem - 4)], "#0000004D"),
            poly("-16,-158 20,-158 4,-112", skin),
            poly("-52,-100 -40,-60 -30,-88 -20,-36 -44,-20", "#00000040"),
        ]
    skull = rounded("-30,-168 -42,-204 -36,-246 0,-262 36,-246 42,-204 30,-168 18,-146 -16,-146", 10)
    head = [poly(skull, skin, **outline)]
    if lit:
        head += [
            poly("6,-258 34,-244 39,-204 27,-168 15,-150 8,-190", "#2C3A2080"),
            poly("-34,-214 -30,-246 6,-258 22,-250 10,-236 -8,-242 -20,-230", "#3A3A2E"),
        ]
    head += [oval(-28, -222, 24, 22, "#1C2418"), oval(6, -222, 24, 22, "#1C2418")]
    mouth = ["-16,-180 16,-184 14,-160 -10,-158", "-18,-176 12,-180 18,-166 -12,-164"][pose % 2]
    if depth < 2:
        head += [
            poly(mouth, "#2A1512", 4),
            rect(-8, -179, 6, 6, "#E8E0C0") if lit else None,
            rect(5, -179, 6, 6, "#E8E0C0") if lit else None,
        ]
    head += [
        oval(-34, -229, 36, 36, ["radial", "#FF6A3CB3", "#FF6A3C00"]),
        oval(0, -229, 36, 36, ["radial", "#FF6A3CB3", "#FF6A3C00"]),
        oval(-21, -216, 10, 10, "#FFB08A"),
        oval(13, -216, 10, 10, "#FFB08A"),
    ]
    items.append(group(0, -150, group(0, 150, head), rot=tilt))
    return group(x, y, items, scale=[size * flip, size])

# ---- the people, x, y between their shoulders

def back_of_head(fill):
    return poly("-66,-70 -74,-130 -60,-190 0,-212 60,-190 74,-130 66,-70 36,-34 -36,-34", fill, 22, ink=8)

def from_behind(coat, breadth, skin, worn, head):
    """`skin` None: a hood covers the neck."""
    w = breadth
    outline = [(-60 * w, -20), (60 * w, -20), (132 * w, 24), (160 * w, 130), (166 * w, 620), (-166 * w, 620), (-160 * w, 130),
               (-132 * w, 24)]
    edge = [(-150 * w, 108), (-124 * w, 30), (-58 * w, -11), (-58 * w, 2), (-114 * w, 42), (-138 * w, 112)]
    neck = [
        poly("-38,-60 38,-60 48,6 -48,6", skin, ink=6),
        poly("-70,-26 -40,-12 40,-12 70,-26 84,12 44,34 -44,34 -84,12", coat, 10, ink=6),
        poly("-64,-16 -38,-4 38,-4 60,-14 38,4 -40,4", LAMPLIT + "80"),
    ]
    return [poly(outline, coat, 36, ink=8),
            masked(poly(outline, "#fff", 36), poly([(70 * w, 0), (200, 0), (200, 640), (100 * w, 640), (120 * w, 200)],
                                                   "#00000047"), poly("-4,60 4,60 10,640 -10,640", "#00000038")),
            poly(edge, LAMPLIT + "BF"), poly(mirrored(edge, 0), LAMPLIT + "80"), worn, neck if skin else None, head,]

def guard():
    worn = [
        poly("-110,10 -70,-10 120,460 130,640 80,640", ["#7A4E2B", "#3A2212"], ink=6),
        rect(-40, 330, 150, 130, ["#8C6B42", "#4E371F"], 14, ink=6),
    ]
    head = [
        back_of_head(["#5A3A22", "#2E1B0E"]),
        poly(arc(0, -120, 96, 98, 180, 360, 18), ["#A9BAC2", "#4E606A"], ink=8),
        rect(-112, -132, 224, 30, ["#93A6AE", "#3E4E57"], 14, ink=8),
        poly("-78,-136 -66,-176 -30,-206 6,-213 -26,-190 -50,-160 -58,-136", "#FFF0CCB3"),
    ]
    return from_behind(["#D27A2C", "#5A2F14"], 1.06, "#A9704F", worn, head)

def scout():
    worn = [
        poly("-100,60 100,60 116,420 -116,420", ["#9C7A4C", "#4E371F"], 30, ink=8),
        rect(-130, 22, 260, 84, ["#C4A870", "#6E582F"], 42, ink=8),
        rect(-80, 22, 24, 84, "#4E371F", 0, ink=6),
        rect(56, 22, 24, 84, "#4E371F", 0, ink=6),
        rect(-60, 200, 120, 120, ["#B08C58", "#6A4D2A"], 12, ink=6),
        poly("-112,34 112,34 108,44 -108,44", "#FFF0C466"),
    ]
    head = [
        poly("-92,20 -100,-90 -76,-180 0,-232 76,-180 100,-90 92,20", ["#86B66E", "#2F5230"], 30, ink=8),
        poly("0,-222 6,-222 16,-100 4,16 -4,16 8,-100", "#16301A8C"),
        poly("-92,-90 -68,-174 -4,-220 -30,-186 -60,-150 -76,-90", "#EAF8C8B3"),
        poly("-96,-10 96,-10 88,40 -88,40", ["#D0563C", "#7A2118"], 14, ink=6),
    ]
    return from_behind(["#5F8F50", "#223A24"], 0.94, None, worn, head)

def medic():
    worn = [
        poly("70,-14 112,12 -90,420 -126,420 -130,380", ["#4F9A8A", "#244B44"], ink=6),
        rect(-170, 380, 150, 130, ["#E9DFC8", "#978B6E"], 14, ink=6),
        poly(
            "-106,410 -84,410 -84,434 -60,434 -60,456 -84,456 -84,480 -106,480 -106,456 -130,456 -130,434 -106,434",
            ["#7DBD4A", "#4F8F2C"],
            ink=4,
        ),
    ]
    head = [
        oval(-38, -276, 76, 76, ["#4A3024", "#21140E"], ink=8),
        back_of_head(["#3A251B", "#1C110C"]),
        poly("-73,-150 73,-138 72,-112 -73,-122", ["#F0A04A", "#A85A18"], ink=6),
        poly("-58,-160 -44,-188 -4,-204 -24,-180 -40,-158", "#FFD9A880"),
    ]
    return from_behind(["#CFC4A6", "#625A45"], 0.94, "#8A5C3F", worn, head)

def welder():
    worn = [
        beam(-92, 0, 60, 640, 46, INK),
        beam(-92, 0, 60, 640, 34, "#8A5A32"),
        beam(92, 0, -60, 640, 46, INK),
        beam(92, 0, -60, 640, 34, "#7A4E2B"),
    ]
    head = [
        back_of_head(["#C9622F", "#6E2E14"]),
        rect(-76, -158, 152, 26, ["#5B4030", "#2A1B12"], 4, ink=6),
        rect(-18, -164, 36, 38, STEEL, 6, ink=6),
        poly("-58,-164 -44,-190 -4,-205 -22,-182 -40,-162", "#FFE0B0B3"),
    ]
    return from_behind(["#7B5A40", "#30211A"], 1.18, "#A9704F", worn, head)

def warden():
    worn = poly("-74,-30 74,-30 96,20 0,56 -96,20", ["#E9D9BC", "#8F7C58"], 12, ink=6)
    head = [
        back_of_head(["#C9C2B4", "#6E6858"]),
        poly("-72,-150 -66,-232 -30,-246 0,-236 32,-247 66,-232 72,-150", ["#A07B54", "#4E3622"], 16, ink=8),
        rect(-71, -178, 142, 26, ["#D0563C", "#7A2118"], 0, ink=6),
        poly("-150,-148 -100,-160 100,-160 150,-148 120,-118 -120,-118", ["#A6825A", "#4E3622"], 14, ink=8),
        poly("-136,-146 -96,-153 96,-153 120,-150 96,-146 -96,-144", "#FFF0CCB3"),
        poly("-58,-186 -54,-226 -32,-238 -36,-186", "#FFF0CC80"),
    ]
    return from_behind(["#B23A2A", "#4A1612"], 1.1, "#66412C", worn, head)

def raised(x, y, size=1):
    """The guard's arm; x, y is his right shoulder from behind."""
    items = [
        poly("-70,60 -46,-60 -20,-330 52,-330 62,-60 66,80 0,130", ["#E58E38", "#7A4018"], 24, ink=8),
        poly("-44,-40 -14,-320 4,-320 -16,-60 -34,40", "#FFF0C4A6"),
        poly("8,-110 54,-130 55,-116 8,-96", "#5A2F1480"),
        poly("-30,-180 14,-196 15,-184 -29,-166", "#5A2F1459"),
        poly("20,-240 50,-252 51,-240 20,-226", "#5A2F1473"),
        poly("34,-326 50,-326 62,-60 66,80 40,96", "#3A1C0A59"),
    ]
    items += [rect(-32, -366, 94, 46, ["#C9A06A", "#7A5530"], 10, ink=6)]
    items += [
        poly("-46,-380 -50,-430 -20,-456 48,-456 76,-430 70,-380 40,-358 -20,-358", ["#A9774A", "#5E3B1E"], 18, ink=8)
    ] + [
        poly([(a, -452), (a + 30, -454), (a + 30, -392), (a + 2, -390)], ["#C99660", "#7E5530"], 11, ink=6)
        for a in (-46, -16, 14, 44)
    ]
    return group(x, y, items, scale=size)

def lantern(x, y, size=1):
    """Hangs from x, y."""
    items = [poly(arc(0, 40, 44, 50, 180, 360, 14) + arc(0, 40, 33, 39, 360, 180, 14), STEEL, ink=6)]
    items += [
        poly("-72,96 72,96 94,290 -94,290", ["#FFFDF0", "#FFD06A", "#FF9A2E"], 14, ink=8),
        poly("-28,280 -44,226 0,140 44,226 28,280", "#FFFFFF", 18),
        poly("-14,278 -20,244 0,196 20,244 14,278", "#FFE08A", 10),
        rect(-42, 98, 9, 192, INK),
        rect(33, 98, 9, 192, INK),
        rect(-88, 190, 176, 9, INK),
    ]
    items += [
        poly("-88,102 -46,44 46,44 88,102", STEEL, 12, ink=8),
        poly("-70,92 -38,52 -10,52 -34,92", "#FFFFFF99"),
        rect(-34, 30, 68, 24, STEEL, 8, ink=6),
        rect(-104, 282, 208, 46, STEEL, 13, ink=8),
        rect(-90, 290, 90, 9, "#FFFFFF80", 4),
    ]
    return group(x, y, items, scale=size)

# ---- the picture, from back to front

def evening():
    """Sky, the low sun, dead towers and the horde."""
    chance = random.Random(11)
    items = [
        band(-900, 900, "#060D13", "#0B1620"),  # tall screens show more sky
        band(0, 1300, "#0B1620", "#15303F", "#2F5260", "#7C7468", "#D98F55", "#FFC074"),
        band(1290, 700, "#1C1512"),
        stars_above(chance, 70, -100, 1180, -600, 420, 4),
        oval(-60, 300, 1200, 1200, ["radial", "#FFE0A0B3", "#FFB46A59", "#FF9A5A00"]),
        oval(190, 400, 700, 700, ["#F9B565", "#E8763A", "#C9502F"]),
        oval(190, 400, 700, 700, None, line=["#FFD99A66", 8]),
        masked(oval(196, 406, 688, 688, "#fff"), [
            poly([(120, y), (420, y - h), (700, y - h * 0.4), (980, y), (660, y + h * 0.6), (330, y + h)], "#7A3A30", alpha=0.45)
            for y, h in ((780, 10), (846, 15), (920, 19))]),
        [cloud(*place, "#FFE2BA") for place in ((-160, 470, 720, 26, 0.16), (480, 420, 780, 30, 0.13), (-60, 640, 640, 30, 0.3),
                                                 (470, 700, 760, 34, 0.34), (140, 800, 760, 22, 0.3))],
    ]
    far = ((-380, 130, 420, 40), (-230, 120, 560, -80), (-90, 120, 420, 60), (50, 100, 470, 90), (170, 120, 300, -60),
           (300, 90, 210, 40),
           (690, 100, 230, 0), (790, 96, 380, -90), (900, 110, 500, 80), (1020, 130, 440, -60), (1170, 130, 560, 90),
           (1320, 130, 420, -60))
    near = ((-420, 190, 640, 60), (-210, 180, 760, -190), (-20, 150, 640, 200), (930, 160, 720, -200), (1100, 190, 800, 170),
            (1300, 190, 620, -90))
    items += [ruin(chance, x, 1180, w, h, ["#6E6A6C", "#C48A62"], "#5C5458", broken) for x, w, h, broken in far]
    items.append(band(900, 300, "#FFB46A00", "#FFB46A99"))
    items += [ruin(chance, x, 1250, w, h, ["#26343E", "#5A4C4A"], "#18232B", broken) for x, w, h, broken in near]
    items += [crow(*place) for place in ((300, 420, 1.3), (372, 380, 0.9), (246, 480, 0.8), (760, 400, 1), (830, 450, 1.4),
                                         (700, 350, 0.7))]

    def crowd(count, step, y, size, depth, drift):
        return [shambler(-340 + i * step + chance.uniform(-drift, drift), y + chance.uniform(-10, 14), size,
                         chance.randrange(4), depth, chance.choice((1, -1)), round(chance.uniform(-14, 14), 1))
                for i in range(count)]
    items += [crowd(34, 52, 1100, 0.42, 2, 12), band(980, 170, "#E79A5800", "#E79A5880"), crowd(20, 92, 1190, 0.72, 1, 18),
              band(1060, 220, "#C8743A00", "#C8743A66"), band(1150, 300, "#3A2A2200", "#3A2A22D9", "#2A211E", "#1C1716")]
    items += [shambler(x, 1340 + pose * 7 % 20, 1.16, pose, 0, flip, tilt)
              for x, pose, flip, tilt in ((-250, 1, 1, 8), (-90, 0, -1, -10), (60, 0, 1, 10), (205, 3, -1, -8),
                                          (362, 2, 1, 12), (716, 2, -1, -12), (880, 0, -1, 8), (1030, 1, 1, -10),
                                          (1180, 0, 1, 6), (1340, 1, -1, -6))]
    return items

LIGHT = (540, 640)  # the middle of the lantern's flame

def beams():
    """Rays of the lantern, round its flame."""
    turns = ((8, 9), (42, 7), (96, 10), (140, 8), (176, 10), (214, 7), (250, 10), (290, 8), (328, 10))
    return [poly([(0, 0)] + arc(0, 0, 760, 760, turn, turn + width, 1), ["radial", "#FFF0C866", "#FFF0C81A", "#FFF0C800"])
            for turn, width in turns]

def pole():
    return [
        rect(664, 420, 20, 760, ["#A9774A", "#5E3B1E"], 8, ink=6),
        poly("540,396 676,396 696,416 696,440 668,440 664,424 560,424 554,446 526,446 526,410", STEEL, 8, ink=6),
        rect(658, 470, 32, 44, STEEL, 6, ink=6),
    ]

def people(raises=True):
    """`raises`: the guard holds up the pole with the lantern."""
    others = [group(x, y, who(), scale=size)
              for who, x, y, size in ((welder, 62, 1452, 1.12), (warden, 1020, 1440, 1.12), (scout, 276, 1424, 1.06),
                                                                  (medic, 838, 1424, 1.06))]
    return [others, raised(660, 1390, 1.1) if raises else None, group(540, 1388, guard(), scale=1.2)]

def foot():
    """The dark ground on which buttons and bars stand."""
    return [band(1260, 660, "#0D131700", "#0D131759", "#0D1317D9", "#0D1317", "#0D1317"), sides(-700, 3320)]
