"""Signs: what a button or a line of text means. Most are bone, so that they read on any steel."""
import math

from kit.icons.parts import *

@picture
def close():
    q = [
        (48 + (x - 48) * 0.7071 - (y - 48) * 0.7071, 48 + (x - 48) * 0.7071 + (y - 48) * 0.7071)
        for x, y in [
            (36, 2),
            (60, 2),
            (60, 36),
            (94, 36),
            (94, 60),
            (60, 60),
            (60, 94),
            (36, 94),
            (36, 60),
            (2, 60),
            (2, 36),
            (36, 36),
        ]
    ]
    return [poly(q, BONE, 3, ink=5)]

@picture
def check():
    return [poly("6,50 22,34 39,51 74,14 91,30 39,84", BONE, 3, ink=5)]

@picture
def plus():
    return [poly("36,10 60,10 60,36 86,36 86,60 60,60 60,86 36,86 36,60 10,60 10,36 36,36", BONE, ink=5)]

@picture
def arrow():
    """Go on."""
    return [poly("6,34 46,34 46,10 92,48 46,86 46,62 6,62", BONE, 3, ink=5)]

@picture
def back():
    """Go back."""
    return [poly("90,34 50,34 50,10 4,48 50,86 50,62 90,62", BONE, 3, ink=5)]

@picture
def previous():
    """The one before."""
    return [poly("62,6 82,24 50,48 82,72 62,90 12,48", BONE, 4, ink=5)]

@picture
def next():
    """The one after."""
    return [poly("34,6 14,24 46,48 14,72 34,90 84,48", BONE, 4, ink=5)]

@picture
def info():
    return [oval(4, 4, 88, 88, BONE, ink=5), oval(40, 19, 16, 16, INK), rect(41, 40, 14, 36, INK, 3)]

@picture
def help():
    return [
        oval(4, 4, 88, 88, BONE, ink=5),
        poly("29,36 31,24 42,18 56,18 67,27 67,41 55,50 55,58 42,58 42,45 53,37 53,31 45,30 42,37", INK, 3),
        oval(41, 64, 15, 15, INK),
    ]

@picture
def gear():
    """Settings."""
    o = []
    for i in range(8):
        a = i * 45
        for d, r in ((-14, 34), (-9, 46), (9, 46), (14, 34)):
            o.append((48 + r * math.cos(math.radians(a + d)), 48 + r * math.sin(math.radians(a + d))))
    return [poly(o, BONE, 3, ink=5), oval(28, 28, 40, 40, INK), oval(33, 34, 30, 30, "#46565F")]

@picture
def chat():
    return [poly("4,12 92,12 92,70 44,70 22,91 24,70 4,70", BONE, 10, ink=5)] + [
        oval(22 + i * 20, 34, 12, 12, "#46565F") for i in range(3)
    ]

@picture
def clock():
    """Time left."""
    return [
        oval(4, 4, 88, 88, BONE, ink=5),
        oval(14, 14, 68, 68, "#2A3942"),
        rect(44, 22, 8, 30, TEXT, 3),
        poly("46,44 70,56 67,62 44,53", "#F59B33"),
    ]

@picture
def lock():
    return [
        poly(
            arc(48, 34, 25, 27, 180, 360)
            + [(73, 52), (60, 52)]
            + arc(48, 35, 12, 14, 360, 180)
            + [(36, 52), (23, 52)],
            "#AAB9C0",
            ink=5,
        ),
        rect(11, 42, 74, 50, ["#E3B04B", "#B57F22"], 10, ink=5),
        rect(18, 48, 60, 7, "#FFFFFF66", 3),
        oval(40, 58, 16, 16, INK),
        poly("45,68 51,68 54,84 42,84", INK),
    ]

@picture
def pause():
    return [rect(16, 10, 25, 76, BONE, 5, ink=5), rect(55, 10, 25, 76, BONE, 5, ink=5)]

@picture
def skip():
    """Skip a scene."""
    t = [(4, 12), (50, 48), (4, 84)]
    return [poly(t, BONE, 5, ink=5), poly([(x + 42, y) for x, y in t], BONE, 5, ink=5)]

@picture
def sort():
    """Order of a list."""
    return [
        rect(6, 12, 58, 16, BONE, 4, ink=4),
        rect(6, 40, 44, 16, BONE, 4, ink=4),
        rect(6, 68, 30, 16, BONE, 4, ink=4),
        poly("68,22 82,22 82,62 94,62 75,88 56,62 68,62", BONE, 2, ink=4),
    ]

@picture
def search():
    return [
        poly(turned("40,60 56,60 58,104 38,104", -45, 48, 48), WOOD, 5, ink=5),
        oval(4, 4, 64, 64, BONE, ink=5),
        oval(15, 15, 42, 42, ["#9CDDF3", "#3B8FB5"], ink=4),
        poly("22,34 34,21 40,23 26,40", "#FFFFFFB3"),
    ]

@picture
def trash():
    """Demolish, sell."""
    return (
        [poly("14,28 82,28 76,93 20,93", BONE, 7, ink=5)]
        + [rect(x, 40, 7, 42, "#7D7256", 3) for x in (31, 45, 59)]
        + [rect(34, 2, 28, 18, BONE, 6, ink=5), rect(6, 14, 84, 18, BONE, 6, ink=5)]
    )

@picture
def pencil():
    """Change a name."""
    return [
        group(48, 48,
            group(-48, -48,
                poly("36,2 60,2 60,74 48,97 36,74", ["#F9CF5A", "#E0912A"], [6, 6, 0, 2, 0], ink=5),
                rect(36, 2, 24, 17, RED, 6, ink=4),
                rect(46, 20, 5, 52, "#FFFFFF80"),
                poly("39,74 57,74 48,91", "#FFE9C4"),
                poly("45,85 51,85 48,92", INK),
            ),
            rot=40,
        )
    ]

@picture
def go_there():
    """A note leads to its place."""
    return [
        poly("4,34 46,34 46,8 94,48 46,88 46,62 4,62", ["#FFC070", "#DE7518"], 4, ink=5),
        poly("10,39 51,39 51,20 60,28 60,44 10,44", "#FFFFFF66"),
    ]

@picture
def rush():
    """Finish faster."""

    def c(x):
        return poly(
            [(x, 12), (x + 20, 12), (x + 48, 48), (x + 20, 84), (x, 84), (x + 26, 48)],
            ["#FFD27A", "#E5801F"],
            4,
            ink=5,
        )

    return [c(2), c(42), poly("11,17 19,17 26,27 18,27", "#FFFFFF80"), poly("51,17 59,17 66,27 58,27", "#FFFFFF80")]

@picture
def upgrade():
    """Next rank, next level."""
    return [
        poly("48,3 92,46 70,46 70,66 26,66 26,46 4,46", ["#C4E88C", "#5C9C35"], 4, ink=5),
        poly("48,11 52,15 22,42 14,42", "#FFFFFF8C"),
        rect(26, 73, 44, 19, GREEN, 4, ink=5),
    ]

@picture
def promote():
    """The next rarity."""
    return [
        poly("48,4 90,40 90,62 48,30 6,62 6,40", GOLD, 3, ink=5),
        poly("48,38 90,74 90,94 48,64 6,94 6,74", ORANGE, 3, ink=5),
    ]

@picture
def music():
    return [
        poly("28,12 88,2 88,68 76,68 76,30 40,36 40,80 28,80", BONE, 3, ink=5),
        oval(6, 64, 36, 28, BONE, ink=5),
        oval(54, 53, 36, 28, BONE, ink=5),
        rect(37, 66, 2, 10, "#EFE5CD"),
        rect(85, 56, 0, 0, INK),
    ]

@picture
def sound():
    def w(r):
        return poly(arc(46, 48, r, r, -42, 42, 8) + arc(46, 48, r - 10, r - 10, 42, -42, 8), BONE, ink=3)

    return [
        poly("4,32 24,32 50,8 50,88 24,64 4,64", BONE, 5, ink=5),
        poly("10,38 26,38 44,21 44,30 28,45 10,45", "#FFFFFF"),
        w(29),
        w(47),
    ]

@picture
def bell():
    """Notifications."""
    return [
        oval(36, 70, 24, 24, ["#E9A12E", "#A86A14"], ink=4),
        oval(41, 2, 14, 16, GOLD, ink=4),
        poly("34,14 62,14 74,34 76,60 90,76 6,76 20,60 22,34", GOLD, 9, ink=5),
        poly("32,26 40,20 36,62 27,62", "#FFFFFF80"),
    ]

@picture
def globe():
    """Language."""
    return [
        oval(4, 4, 88, 88, BLUE, ink=5),
        poly("22,20 44,12 56,22 46,34 50,46 36,58 30,46 14,42", GREEN, 5),
        poly("62,40 84,36 86,54 72,76 60,64", GREEN, 5),
        poly("30,72 46,70 52,82 40,86", GREEN, 4),
        poly("16,28 32,12 38,13 20,34", "#FFFFFF73"),
    ]

@picture
def link():
    """Account linked."""

    def r(x, y):
        return [rect(x, y, 50, 34, STEEL, 17, ink=5), rect(x + 12, y + 11, 26, 12, "#2A3942", 6, ink=3)]

    return [group(48, 48, group(-48, -48, r(0, 31), r(46, 31), rect(38, 41, 22, 13, STEEL, 6, ink=3)), rot=-35)]

@picture
def gamepad():
    """Game service."""
    return [
        poly("22,22 74,22 94,72 82,84 64,64 32,64 14,84 2,72", SLATE, 12, ink=5),
        rect(24, 37, 20, 7, BONE[0], 2),
        rect(30.5, 30.5, 7, 20, BONE[0], 2),
        oval(62, 29, 11, 11, "#7DBD4A"),
        oval(70, 40, 11, 11, "#F59B33"),
    ]

@picture
def camera():
    """Live stream."""
    return [
        rect(3, 24, 62, 50, SLATE, 9, ink=5),
        poly("62,44 92,26 92,74 62,56", STEEL, 4, ink=5),
        oval(15, 38, 22, 22, RED, ink=4),
        rect(44, 32, 13, 6, "#FFFFFF80", 2),
    ]

@picture
def terms():
    """Terms of service."""
    return [rect(16, 4, 64, 88, PAPER, 6, ink=5), rect(28, 18, 40, 8, "#C9482F", 3)] + [
        rect(28, 34 + i * 12, w, 6, "#8A7A58", 3) for i, w in enumerate((40, 34, 40, 22))
    ]

@picture
def privacy():
    return [
        poly("48,3 88,14 86,54 48,94 10,54 8,14", BONE, 6, ink=5),
        oval(37, 26, 22, 22, INK),
        poly("44,42 52,42 57,68 39,68", INK),
    ]

@picture
def alert():
    """Danger, something new."""
    return [
        poly("27,3 69,3 60,59 36,59", ["#FF9A6C", "#D23A25"], 6, ink=5),
        poly("35,9 46,9 45,50 41,50", "#FFFFFF66"),
        oval(31, 62, 34, 32, ["#FF9A6C", "#D23A25"], ink=5),
    ]

@picture
def question():
    o = (
        arc(48, 30, 27, 26, 180, 405, 12)
        + [(58, 56), (58, 64), (38, 64), (38, 48), (51, 38)]
        + arc(48, 30, 10, 9, 380, 180, 8)
    )
    return [poly(o, GOLD, 2, ink=5), oval(35, 68, 27, 26, GOLD, ink=5)]
