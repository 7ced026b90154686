"""The game's modes, quests, clans and people."""
from kit.icons.parts import *

def playing_card(x, y, rot, face, *on_it):
    return group(x, y, rect(-22, -32, 44, 64, "#F3E4C2", 7, ink=5), rect(-14, -24, 28, 48, face, 4), *on_it, rot=rot)

@picture
def city():
    k = [rect(66, 12, 14, 30, "#5B707B", 2, ink=5)]
    k += [
        rect(15, 40, 66, 46, ["#C4A06A", "#8F6D42"], 3, ink=5),
        rect(22, 52, 4, 30, "#6E512F"),
        rect(70, 52, 4, 30, "#6E512F"),
    ]
    k += [
        poly("48,5 94,40 88,52 8,52 2,40", ["#E06A45", "#A83A28"], 4, ink=5),
        poly("48,11 52,11 30,46 13,46 9,41", "#FFFFFF33"),
        poly("60,22 64,25 75,46 69,46", "#7A241B73"),
    ]
    k += [
        rect(36, 56, 24, 32, INK, 3),
        rect(40, 60, 16, 26, ["#FFE99A", "#FFB43E"], 1),
        rect(47, 60, 3, 26, "#7A4A14"),
    ]
    return k

@picture
def combat():
    sk = [
        oval(-11, -16, 22, 20, TEXT),
        rect(-7, -2, 14, 12, TEXT, 3),
        oval(-8, -9, 7, 8, "#8E2418"),
        oval(1, -9, 7, 8, "#8E2418"),
        rect(-4, 5, 2, 5, "#8E2418"),
        rect(2, 5, 2, 5, "#8E2418"),
    ]
    return [
        playing_card(24, 52, -20, ["#4DACD2", "#2A7799"]),
        playing_card(72, 52, 20, ["#7DBD4A", "#4B8429"]),
        playing_card(48, 48, 0, ["#DB5B41", "#A83424"], sk),
    ]

@picture
def shooter():
    return [
        poly("54,44 82,44 93,84 88,92 66,92 62,84", ["#B07A42", "#77491F"], 5, ink=5),
        poly("40,46 62,46 62,68 44,68 38,60", None, ink=5),
        rect(44, 50, 13, 12, "#43545D", 3),
        poly(
            "4,16 14,16 16,10 22,10 24,16 78,16 82,10 90,10 93,18 93,48 40,50 4,44", ["#C2D0D6", "#74878F"], 3, ink=5
        ),
        rect(9, 21, 78, 6, "#FFFFFF80", 2),
        rect(62, 29, 24, 12, "#43545D", 2),
        rect(66, 29, 3, 12, "#A9B8BF"),
        rect(72, 29, 3, 12, "#A9B8BF"),
        rect(78, 29, 3, 12, "#A9B8BF"),
        rect(5, 34, 14, 5, "#43545D", 1),
    ]

@picture
def store():
    k = [
        rect(14, 36, 68, 54, ["#7A5B38", "#553C22"], 4, ink=5),
        rect(22, 44, 52, 20, ["#FFD57A", "#E8902E"], 2),
        rect(10, 62, 76, 30, ["#C99B5E", "#94693A"], 5, ink=5),
        rect(16, 67, 64, 5, "#FFFFFF4D", 2),
        rect(46, 68, 5, 20, "#6E4A24"),
    ]
    for i in range(5):
        x0, x1 = (16 + i * 12.8, 16 + (i + 1) * 12.8)
        a, b = (3 + i * 18, 3 + (i + 1) * 18)
        c = ["#F1604A", "#C23D2A"] if i % 2 == 0 else ["#FFF6E0", "#E0D0AC"]
        k.append(poly([(x0, 6), (x1, 6), (b, 36)] + arc((a + b) / 2, 36, 9, 10, 0, 180, 6) + [(a, 36)], c, ink=4))
    return k

@picture
def quests():
    return (
        [
            rect(10, 10, 76, 84, ["#B07F48", "#7C5329"], 8, ink=5),
            rect(19, 22, 58, 64, ["#FFF6E0", "#E2D3AF"], 3),
            rect(32, 3, 32, 20, ["#C2D0D6", "#74878F"], 6, ink=5),
        ]
        + [
            [
                poly([(25, y + 5), (29, y + 1), (34, y + 6), (42, y - 3), (46, y + 1), (34, y + 13)], c),
                rect(51, y + 1, 20, 7, "#8A7A58", 3),
            ]
            for y, c in ((34, "#4F8F2C"), (51, "#4F8F2C"))
        ]
        + [rect(26, 69, 15, 10, None, 2, line=["#8A7A58", 3]), rect(51, 70, 20, 7, "#8A7A58", 3)]
    )

@picture
def build():
    return [
        group(48, 50,
            rect(-8, -26, 16, 70, WOOD, 5, ink=5),
            poly("-34,-44 18,-44 36,-30 36,-22 -34,-18", STEEL, 4, ink=5),
            rect(-27, -38, 42, 6, "#FFFFFF8C", 2),
            rot=38,
        )
    ]

@picture
def people():
    return [
        man(68, 42, 0.82, ["#5FA3BF", "#2F6E8A"], "#B98560", "#20160F"),
        man(36, 52, 0.98, ["#F0A04A", "#B9661F"]),
    ]

@picture
def horde():
    return [
        poly("12,40 22,12 48,3 74,12 84,40 80,60 70,66 68,90 28,90 26,66 16,60", ["#DDE3B8", "#97A36E"], 8, ink=5),
        oval(22, 34, 23, 24, INK),
        oval(51, 34, 23, 24, INK),
        oval(30, 42, 8, 8, "#FF6A3C"),
        oval(59, 42, 8, 8, "#FF6A3C"),
        poly("48,56 53,68 43,68", INK),
        rect(36, 75, 5, 13, INK),
        rect(46, 75, 5, 13, INK),
        rect(56, 75, 5, 13, INK),
        poly("60,8 66,22 60,24 68,36 62,22 66,20", "#5C6640"),
    ]

@picture
def shield():
    o = rounded("48,3 88,14 86,54 48,94 10,54 8,14", 6)
    return [
        poly(o, STEEL, ink=5),
        poly("48,16 76,24 74,50 48,78", "#2F86AB"),
        poly("48,16 20,24 22,50 48,78", "#57B6DB"),
    ]

@picture
def wall():
    k = []
    for i, (x, h, c) in enumerate(
        ((4, 62, ["#8FA3AC", "#566872"]), (33, 72, ["#D0784A", "#8E4526"]), (62, 60, ["#B7A878", "#7A6C48"]))
    ):
        k += [
            poly([(x + 8, 94 - h), (x + 15, 78 - h), (x + 22, 94 - h)], "#C2D0D6", ink=4),
            rect(x, 92 - h, 31, h, c, 3, ink=5),
            rect(x + 10, 98 - h, 3, h - 12, "#00000033"),
            rect(x + 18, 98 - h, 3, h - 12, "#00000033"),
        ]
    return (
        k
        + [rect(2, 52, 92, 17, ["#F6C84F", "#D58F22"], 3, ink=5)]
        + [poly([(x, 57), (x + 8, 57), (x + 2, 64), (x - 6, 64)], INK) for x in (16, 34, 52, 70)]
    )

@picture
def heart():
    return [
        poly(
            arc(27, 31, 23, 23, 150, 330, 8) + arc(69, 31, 23, 23, 210, 390, 8) + [(48, 90)],
            ["#FF8163", "#C2301F"],
            2,
            ink=5,
        ),
        oval(16, 16, 20, 14, "#FFFFFF80", rot=-30),
    ]

@picture
def daily():
    """Daily quest."""
    return [
        rect(8, 14, 80, 78, PAPER, 9, ink=5),
        poly("8,14 88,14 88,42 8,42", RED, [9, 9, 0, 0], ink=5),
        rect(24, 4, 11, 22, STEEL, 5, ink=4),
        rect(61, 4, 11, 22, STEEL, 5, ink=4),
        poly(rounded(star_points(48, 66, 21, 10.5), 2), GOLD, ink=3),
    ]

@picture
def trophy():
    """Achievement."""
    h = rounded("30,12 5,12 8,36 32,52 34,42 19,32 17,22 30,22", 4)
    return [
        poly(h, GOLD, ink=4),
        poly(mirrored(h), GOLD, ink=4),
        rect(41, 52, 14, 24, ["#E9AE35", "#9A6312"], 0, ink=4),
        poly("22,4 74,4 70,42 56,60 40,60 26,42", GOLD, 5, ink=5),
        poly("28,10 38,10 40,50 32,40", "#FFFFFF8C"),
        rect(24, 72, 48, 20, WOOD, 5, ink=5),
        rect(36, 78, 24, 7, GOLD, 2),
    ]

@picture
def flag():
    """Campaign."""
    return [
        rect(14, 4, 11, 90, WOOD, 4, ink=5),
        poly("22,8 52,14 90,8 80,32 90,56 54,62 22,56", RED, 3, ink=5),
        poly("26,13 52,19 52,26 26,21", "#FFFFFF4D"),
        poly(rounded(star_points(52, 37, 15, 7.5), 1), "#FFF3D8"),
    ]

@picture
def crest():
    """A clan's sign."""
    return [
        poly("48,2 90,12 88,54 48,95 8,54 6,12", GOLD, 8, ink=5),
        poly("48,13 80,20 78,51 48,81 18,51 16,20", ["#3F7F9C", "#1D4558"], 5),
        poly("48,13 80,20 78,51 48,81", "#0D13174D"),
        oval(26, 24, 44, 44, ["radial", "#FFE9B0B3", "#FFB84D00"]),
        poly("37,33 59,33 62,60 34,60", ["#FFF6C8", "#FFAE3C"], 3, ink=3),
        rect(33, 58, 30, 8, "#E9E2CE", 2, ink=3),
        poly("36,34 48,24 60,34", "#E9E2CE", ink=3),
        rect(46, 34, 4, 24, INK),
    ]

@picture
def lantern():
    """The sign of the settlement."""
    return [
        poly(arc(48, 20, 17, 17, 180, 360, 10) + arc(48, 20, 10, 11, 360, 180, 10), STEEL, ink=3),
        poly("24,34 72,34 78,80 18,80", ["#FFF6C8", "#FFA52E"], 6, ink=5),
        poly("18,36 34,18 62,18 78,36", STEEL, 4, ink=5),
        rect(14, 75, 68, 18, STEEL, 6, ink=5),
        rect(45, 38, 6, 38, INK),
        poly("34,70 30,58 37,44 43,58 41,70", "#FFFFFF", 3),
    ]

@picture
def mail():
    return [
        rect(3, 16, 90, 66, PAPER, 9, ink=5),
        poly("9,77 40,46 56,46 87,77", "#C9B585"),
        poly("5,19 91,19 48,58", ["#FFFDF4", "#EBDDB8"], 5, ink=4),
        oval(35, 40, 26, 26, RED, ink=4),
        poly(star_points(48, 53, 8, 4), "#FFD9C8"),
    ]

@picture
def pin():
    """A place."""
    return [
        poly(arc(48, 38, 35, 35, 150, 390, 16) + [(48, 94)], BONE, ink=5),
        oval(33, 23, 30, 30, "#2A3942"),
        poly("20,26 32,11 40,9 27,29", "#FFFFFF"),
    ]

@picture
def send():
    """Send a message."""
    return [
        poly("4,44 92,5 68,90 44,66", BONE, 4, ink=5),
        poly("16,46 84,12 44,61", "#FFFFFF"),
        poly("44,62 86,10 52,72 42,89", "#A99A78", 2, ink=3),
    ]

@picture
def join():
    """A new member."""
    return [
        poly(arc(38, 92, 34, 42, 180, 360, 12), ["#F0A04A", "#B9661F"], ink=5),
        oval(20, 10, 36, 40, "#E2B08A", ink=5),
        poly(arc(38, 28, 19, 20, 180, 360, 10), "#3A2418", ink=4),
        group(50, 44, poly("14,0 30,0 30,14 44,14 44,30 30,30 30,44 14,44 14,30 0,30 0,14 14,14", GREEN, ink=4)),
    ]

@picture
def member():
    """Ranks in a clan."""
    return [chevron(34, BONE)]

@picture
def captain():
    return [chevron(22, GOLD), chevron(49, GOLD)]

@picture
def general():
    return [chevron(24, GOLD), chevron(51, GOLD), poly(star_points(48, 17, 17, 8.5), GOLD, 1, ink=4)]

@picture
def leader():
    """A crown."""
    return [
        poly("6,24 28,46 48,10 68,46 90,24 82,82 14,82", GOLD, 4, ink=5),
        rect(13, 68, 70, 16, ["#E9A12E", "#A86A14"], 4, ink=4),
        oval(41, 50, 14, 14, RED, ink=3),
        [circle(x, y, 6, GOLD, ink=3) for x, y in ((8, 23), (88, 23), (48, 9))],
    ]
