"""Weapons as large pictures, 400 x 150 units, muzzle to the left. Other paint makes another weapon of the same drawing."""
from kit.colors import *
from kit.items import *

WEAPONS = {}

def weapon(function):
    WEAPONS[function.__name__] = function
    return function

# Colours that change: of wood, tape and steel.
PAINTS = {
    "green": {WOOD[0]: "#93AE68", WOOD[1]: "#4E6834", TAPE[0]: RED[0], TAPE[1]: RED[1]},
    "ash": {WOOD[0]: "#B9B2A2", WOOD[1]: "#6F695C", STEEL[0]: "#8B9AA2", STEEL[1]: "#4C5A62"},
    "red": {WOOD[0]: "#C8553B", WOOD[1]: "#7C2A1B", TAPE[0]: GOLD[0], TAPE[1]: GOLD[1]},
    "gold": {STEEL[0]: GOLD[0], STEEL[1]: GOLD[1], WOOD[0]: "#5C4636", WOOD[1]: "#33261C"},
}

def painted(drawing, paint):
    if isinstance(drawing, dict):
        return {key: painted(value, paint) if key in ("rect", "oval", "poly", "kids") else value
                for key, value in drawing.items()}
    if isinstance(drawing, (list, tuple)):
        return [painted(part, paint) for part in drawing]
    return paint.get(drawing, drawing) if isinstance(drawing, str) else drawing

def weapon_picture(name, x, y, width, **keys):
    """Its middle stands at x, y; "sniper/green" is a painted one."""
    name, _, paint = name.partition("/")
    drawing = WEAPONS[name]()
    is_short = name in ("pistol", "revolver")
    size = width / 400 * (1.12 if is_short else 1)
    return group(x, y, group(-200, -80 if is_short else -75, painted(drawing, PAINTS[paint]) if paint else drawing),
                 scale=size, **keys)

def trigger_guard(x, y, a, b):
    return poly(arc(x, y, a + 2, b + 2, 0, 180, 10) + arc(x, y, a - 8, b - 8, 180, 0, 10), STEEL, ink=3.5)

@weapon
def sniper():
    """Long range, primary: bolt rifle with scope."""
    k = [
        rect(24, 66, 170, 13, IRON, 3, ink=5),
        rect(4, 61, 34, 23, STEEL, 4, ink=5),
        rect(12, 68, 4, 9, INK),
        rect(21, 68, 4, 9, INK),
    ]
    k += [
        poly("272,62 312,66 336,58 394,62 397,118 380,122 330,98 300,94 268,92", WOOD, 6, ink=5),
        poly("312,70 336,63 388,67 388,73 338,71 312,78", "#FFFFFF4D"),
        rect(384, 62, 13, 58, IRON, 4, ink=4),
    ]
    k += [
        poly("276,84 298,84 308,126 288,130 276,108", WOOD, 5, ink=5),
        poly("112,64 206,62 206,92 190,94 118,84", WOOD, 5, ink=5),
        poly("118,70 200,68 200,73 118,75", "#FFFFFF4D"),
    ]
    k += [
        rect(222, 92, 32, 26, IRON, 4, ink=5),
        rect(200, 60, 84, 33, STEEL, 5, ink=5),
        rect(206, 66, 70, 5, "#FFFFFF80", 2.5),
        rect(234, 74, 30, 10, "#3E4F59", 3),
        poly("262,76 282,84 292,100 283,104 274,92 258,84", IRON, 3, ink=4),
        oval(278, 96, 18, 18, IRON, ink=4),
    ]
    k += [trigger_guard(266, 94, 16, 22)]
    k += [
        rect(188, 46, 12, 18, IRON, 2, ink=4),
        rect(258, 46, 12, 18, IRON, 2, ink=4),
        rect(176, 28, 106, 22, IRON, 6, ink=5),
        poly("146,18 178,26 178,52 146,60", IRON, 4, ink=5),
        poly("280,26 306,20 306,58 280,52", IRON, 4, ink=5),
        rect(142, 20, 9, 38, ["#8FE8F5", "#2E8FAE"], 3, ink=3),
        rect(218, 18, 22, 14, STEEL, 3, ink=4),
        rect(182, 33, 92, 4, "#FFFFFF80", 2),
    ]
    k += [rect(350 + i * 8, 88, 3.5, 15, "#FFF0CE", 1) for i in range(4)] + [beam(346, 100, 380, 91, 3.5, "#FFF0CE")]
    k += [
        oval(208, 78, 7, 7, "#3E4F59"),
        oval(270, 66, 7, 7, "#3E4F59"),
        rect(46, 69, 70, 3, "#FFFFFF40", 1),
        poly("168,84 202,82 202,88 170,90", "#5B371A66"),
        rect(228, 97, 20, 4, "#FFFFFF40", 2),
    ]
    return k + [poly([(x, 62), (x + 11, 62), (x + 7, 95), (x - 4, 95)], TAPE, ink=3) for x in (134, 150)]

@weapon
def rifle():
    """Short range, primary: rifle, patched with fence parts."""
    k = [
        rect(8, 62, 96, 13, IRON, 3, ink=5),
        rect(4, 57, 28, 23, STEEL, 4, ink=5),
        poly("52,62 58,34 68,34 74,62", IRON, ink=4),
    ]
    k += [
        rect(290, 60, 72, 14, IRON, 4, ink=5),
        poly("340,52 394,50 394,112 376,114 362,84 340,78", IRON, 5, ink=5),
        rect(386, 52, 10, 60, ["#3B4850", "#232C32"], 4, ink=4),
    ]
    k += [
        poly("204,88 240,88 236,118 222,146 190,138 204,112", STEEL, 5, ink=5),
        poly("214,96 220,96 214,118 204,134 198,132 210,114", "#FFFFFF66"),
        poly("272,86 298,86 312,130 286,134", WOOD, 6, ink=5),
    ]
    k += [trigger_guard(258, 92, 18, 20)]
    k += [rect(94, 52, 104, 34, WOOD, 5, ink=5), rect(100, 58, 90, 5, "#FFFFFF59", 2.5)] + [
        rect(106 + i * 22, 68, 13, 9, "#5B371A", 4) for i in range(4)
    ]
    k += [
        poly("188,46 306,46 312,60 308,92 188,94", STEEL, 5, ink=5),
        rect(196, 52, 104, 5, "#FFFFFF80", 2.5),
        rect(216, 66, 34, 12, "#3E4F59", 3),
        oval(262, 66, 13, 13, "#3E4F59"),
        rect(206, 30, 92, 12, IRON, 3, ink=4),
        rect(232, 14, 40, 22, IRON, 5, ink=5),
        rect(232, 18, 8, 14, ["#FF9A7C", "#D23A25"], 2),
    ]
    return k + [poly("150,50 166,50 162,89 146,89", TAPE, ink=3)]

@weapon
def shotgun():
    """Short range, primary: pump gun."""
    k = [
        rect(6, 50, 190, 18, STEEL, 5, ink=5),
        rect(16, 55, 166, 4, "#FFFFFF80", 2),
        rect(18, 68, 160, 16, IRON, 5, ink=5),
        rect(4, 46, 14, 26, IRON, 4, ink=4),
    ]
    k += [
        poly("284,54 322,60 394,74 396,122 376,126 316,100 286,92", WOOD, 7, ink=5),
        poly("306,64 388,80 388,87 306,71", "#FFFFFF4D"),
        rect(384, 76, 12, 48, IRON, 4, ink=4),
        poly("276,84 300,88 304,118 284,122", WOOD, 6, ink=5),
    ]
    k += [
        trigger_guard(264, 92, 17, 20),
        poly("188,46 284,46 292,56 290,94 188,94", IRON, 6, ink=5),
        rect(196, 52, 84, 5, "#FFFFFF59", 2.5),
    ]
    k += [rect(204 + i * 16, 62, 13, 26, RED, 3, ink=3) for i in range(4)] + [
        rect(204 + i * 16, 78, 13, 10, GOLD, 2, ink=3) for i in range(4)
    ]
    return (
        k
        + [rect(70, 62, 88, 32, WOOD, 7, ink=5), rect(78, 67, 72, 5, "#FFFFFF59", 2.5)]
        + [rect(82 + i * 14, 74, 5, 16, "#5B371A", 2) for i in range(5)]
    )

@weapon
def submachine_gun():
    """Short range, secondary: pipe gun with a long magazine."""
    k = [rect(40, 54, 130, 26, STEEL, 8, ink=5), rect(18, 59, 30, 16, IRON, 3, ink=5)] + [
        rect(56 + i * 20, 62, 12, 10, "#2A363D", 5) for i in range(5)
    ]
    k += [
        beam(300, 62, 388, 56, 11, INK),
        beam(300, 62, 386, 56, 4, "#93A9B3"),
        beam(300, 78, 376, 110, 11, INK),
        beam(300, 78, 376, 110, 4, "#93A9B3"),
        rect(376, 44, 15, 76, IRON, 6, ink=5),
    ]
    k += [
        rect(176, 80, 30, 66, IRON, 4, ink=5),
        rect(182, 88, 5, 50, "#FFFFFF59", 25),
        poly("252,84 278,84 290,130 264,134", ["#8FAA63", "#56703A"], 6, ink=5),
        trigger_guard(238, 90, 16, 20),
    ]
    k += [
        rect(158, 46, 150, 44, ["#8FAA63", "#56703A"], 9, ink=5),
        rect(168, 52, 128, 5, "#FFFFFF59", 2.5),
        rect(196, 64, 52, 12, "#2F4022", 4),
        rect(214, 34, 14, 18, STEEL, 4, ink=4),
        rect(286, 36, 16, 16, IRON, 3, ink=4),
    ]
    return k + [poly("104,51 120,51 116,83 100,83", RED, ink=3)]

@weapon
def crossbow():
    """Long range, secondary: crossbow from a leaf spring."""
    k = [
        poly("286,66 330,62 394,70 396,116 378,120 330,96 288,92", WOOD, 7, ink=5),
        poly("312,69 388,77 388,83 312,75", "#FFFFFF4D"),
        poly("264,84 288,84 298,124 276,128", WOOD, 6, ink=5),
        trigger_guard(250, 90, 17, 20),
    ]
    k += [rect(58, 64, 238, 28, WOOD, 6, ink=5), rect(70, 70, 214, 5, "#FFFFFF4D", 2.5)]
    k += [
        beam(92, 27, 236, 62, 7, INK),
        beam(92, 27, 236, 62, 3, "#F4E6C4"),
        beam(92, 125, 236, 80, 7, INK),
        beam(92, 125, 236, 80, 3, "#F4E6C4"),
    ]
    k += [
        rect(50, 52, 190, 7, TAPE, 2, ink=3),
        poly("20,55 54,42 54,69", STEEL, 2, ink=4),
        poly("216,52 244,40 250,46 240,55 250,64 244,70 216,59", RED, ink=3),
    ]
    k += [
        poly("98,18 110,25 88,49 76,76 88,104 110,126 98,134 66,110 50,76 66,42", STEEL, 5, ink=5),
        poly("95,25 71,48 58,76 64,76 77,50 99,27", "#FFFFFF80"),
        rect(52, 62, 40, 32, IRON, 6, ink=5),
    ]
    return k + [rect(232, 48, 26, 20, IRON, 5, ink=5)]

@weapon
def heavy_gun():
    """Short range, primary: drum gun."""
    k = [
        rect(6, 42, 150, 14, IRON, 4, ink=5),
        rect(6, 56, 150, 14, STEEL, 4, ink=5),
        rect(6, 70, 150, 14, IRON, 4, ink=5),
        rect(26, 36, 16, 54, STEEL, 5, ink=5),
        rect(104, 34, 18, 58, STEEL, 5, ink=5),
    ]
    k += [
        poly("312,56 394,52 396,108 374,112 340,90 312,90", IRON, 6, ink=5),
        poly("286,86 310,86 322,128 298,132", WOOD, 6, ink=5),
        poly("210,44 224,14 290,14 304,44 292,44 284,26 232,26 222,44", IRON, ink=4),
    ]
    k += [poly("146,40 318,40 324,54 320,94 146,94", BRASS, 7, ink=5), rect(156, 46, 150, 5, "#FFFFFF66", 2.5)] + [
        poly([(x, 88), (x + 12, 88), (x + 24, 66), (x + 12, 66)], INK) for x in (252, 276)
    ]
    return k + [
        oval(166, 66, 76, 76, IRON, ink=5),
        oval(180, 80, 48, 48, STEEL, ink=4),
        oval(196, 96, 16, 16, INK),
        poly("176,92 190,76 200,74 182,96", "#FFFFFF66"),
    ]

@weapon
def pistol():
    """Short range, secondary: it loads by itself."""
    k = [
        poly("232,76 290,70 316,134 308,142 262,142 248,120", WOOD, 8, ink=5),
        poly("254,86 264,84 284,132 272,134", "#FFFFFF40"),
        trigger_guard(220, 86, 22, 26),
        rect(98, 58, 190, 24, IRON, 5, ink=5),
    ]
    k += [
        rect(92, 14, 14, 14, IRON, 3, ink=4),
        rect(264, 12, 18, 16, IRON, 3, ink=4),
        poly("286,30 306,22 310,32 296,56 286,56", IRON, 4, ink=4),
        rect(80, 24, 214, 40, STEEL, 5, ink=5),
        rect(88, 30, 196, 5, "#FFFFFF80", 2.5),
        rect(164, 34, 44, 14, BRASS, 3, ink=4),
    ]
    return k + [rect(240 + i * 11, 38, 5, 20, IRON[1], 2) for i in range(4)]

@weapon
def revolver():
    """Short range, secondary, with a cylinder."""
    k = [
        poly("246,74 286,66 318,128 310,142 270,140 258,112", WOOD, 8, ink=5),
        poly("262,82 272,80 292,130 280,132", "#FFFFFF40"),
        trigger_guard(226, 88, 22, 26),
    ]
    k += [
        rect(76, 34, 130, 26, STEEL, 4, ink=5),
        rect(86, 58, 110, 14, IRON, 4, ink=5),
        rect(84, 40, 112, 5, "#FFFFFF80", 2.5),
        rect(82, 24, 16, 14, IRON, 3, ink=4),
        poly("180,28 256,28 288,56 284,84 254,94 190,92", STEEL, 6, ink=5),
        poly("268,20 290,14 296,24 280,48 264,40", IRON, 4, ink=4),
    ]
    return (
        k + [rect(192, 40, 56, 44, IRON, 8, ink=5)] + [rect(200, 47 + i * 12, 40, 5, "#9DB0B9", 2) for i in range(3)]
    )
