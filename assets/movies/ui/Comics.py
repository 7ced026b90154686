"""Stories as pages of pictures that appear one after the other. The labels of a page are where it rests; game data say
how long ("base_bumper_tutorial"), so all pages keep one beat: a picture every 80 frames, at rest after 72."""
import random

from kit import *
from kit import settlement, title
from kit.buildings import building
from kit.scenery import cloud, light, ruin, stars_above

movie = Movie("UI/Comics.swf")

BEAT, REST = 80, 76

def when(beat, after=0):
    return str(1 + beat * BEAT + after)

def moves(beat, start, end, after=0, took=64):
    """From one look to another while its picture is told."""
    return {"1": start, when(beat, after): start, when(beat, after + took): end}

def layer(beat, *kids, start=None, end=None, after=0, took=64):
    """A part of a picture that moves by itself. All of them stand on the page's own timeline: only that is ever held."""
    own = moves(beat, start or {}, end or {}, after, took) if start or end else {}
    return group(0, 0, kids, keys=own)

def picture(beat, corners, *layers, side=1):
    """A window in the page, which opens from one side. `corners` in the page's units."""
    name = f"window{beat + 1}"
    x = min(px for px, _ in corners) if side > 0 else max(px for px, _ in corners)
    local = [(px - x, py) for px, py in corners]
    opens = {"1": {"scale": [0, 1], "at": [-3000, 0]}, when(beat): {"scale": [0, 1], "at": [-3000, 0]},
             when(beat, 1): {"scale": [0.1, 1], "at": [x, 0]}, when(beat, 9): {"scale": [1, 1], "at": [x, 0]}}
    def sheet(*kids, **keys):
        return clip(keys.pop("name", ""), x, 0, kids, keys=opens, **keys)
    return [sheet(poly([(px, py + 12) for px, py in local], "#00000080"), spill=True),
            [item | {"mask": name} for item in flat(layers)], sheet(poly(local, "#FFFFFF"), name=name),
            sheet(poly(local, None, line=[INK, 14]), poly(local, None, line=["#FFF6E0", 6]))]

def caption(beat, x, y, w, h, key, say, after=12):
    """What the narrator says: a strip of paper over a picture's edge."""
    return group(0, 0, rect(x, y + 8, w, h, "#00000066", 8), rect(x, y, w, h, ["#FFF6E0", "#E6D6AE"], 8, ink=6),
                 text("", x + 28, y + 8, w - 56, h - 16, "main 42", DARK, "left middle", lines=True, say=say, key=key),
                 keys={"1": {"alpha": 0}, when(beat, after): {"alpha": 0}, when(beat, after + 6): {"alpha": 1}})

# ---- the pictures of the hall

def dead_winters():
    """The dead before the dark hall, in snow."""
    chance = random.Random(5)
    back = [rect(-100, 0, 1300, 620, ["#0D1A26", "#22384A", "#5B6E7A", "#8D8B86"]), stars_above(chance, 34, 0, 1080, 20, 220, 4),
            [ruin(chance, x, 470, w, h, ["#34485A", "#5A6A72"], "#22323F", broken)
             for x, w, h, broken in ((-60, 170, 260, 60), (120, 130, 330, -70), (880, 150, 300, 80), (1010, 150, 240, 0))]]
    hall = group(330, 90, building("hall_1", 440, 420), tint="#6C8096", gray=0.85)
    dead = [title.shambler(x, y, 0.74, pose, 1, flip, tilt) for x, y, pose, flip, tilt in
            ((120, 560, 1, 1, 8), (250, 590, 0, -1, -8), (390, 566, 2, 1, 10), (700, 570, 3, -1, -9), (850, 596, 1, -1, 7),
             (980, 562, 0, 1, -10))]
    front = [title.shambler(x, 700, 1.1, pose, 0, flip, tilt)
             for x, pose, flip, tilt in ((40, 2, 1, -8), (546, 0, 1, 9), (1050, 1, -1, -6))]
    snow = [oval(chance.uniform(-80, 1160), chance.uniform(-260, 560), size, size, "#E8F1F6", alpha=0.8)
            for size in (chance.choice((5, 7, 10)) for _ in range(70))]
    fog = rect(-100, 430, 1300, 200, ["#8D9AA000", "#8D9AA0B3"])
    return [layer(0, back, hall, fog, start={"at": [-24, 0]}, end={"at": [12, 0]}),
            layer(0, dead, start={"at": [30, 6]}, end={"at": [-14, 0]}),
            layer(0, front, start={"at": [60, 20]}, end={"at": [-30, 0]}),
            layer(0, snow, start={"at": [0, 0]}, end={"at": [-50, 190]})]

def one_lamp():
    """The guard lifts his lantern."""
    return [layer(1, rect(0, 540, 620, 660, ["#0B141C", "#1B2C38", "#4A4036"]), settlement.hedgehog(90, 1130, 2),
                  settlement.hedgehog(500, 1140, 2.2)),
            layer(1, light(300, 740, 520, "#FFB84D", 0.9), light(300, 740, 240, "#FFE3A0"), start={"alpha": 0}, end={"alpha": 1},
                  after=12, took=18),
            layer(1, group(180, 1010, title.guard(), scale=0.72), title.raised(290, 1006, 0.6), title.lantern(306, 742, 0.6),
                  start={"at": [0, 260]}, end={"at": [0, 0]}, took=24)]

def through_the_gate():
    """The gate bursts open before one who stood behind it."""
    def leaf(x, side, points, bar):
        return layer(2, group(x, 860, poly(points, ["#6B7A82", "#2A353C"], ink=10), poly(bar, "#E8A33A", ink=5)),
                     start={"at": [0, 0]}, end={"at": [side * 150, 20]}, after=4, took=6)
    return [layer(2, rect(480, 520, 640, 680, ["#FFE9B0", "#F08B34", "#7A2A18"]), burst(770, 880, 640, 18, "#FFFFFF", "99")),
            leaf(640, -1, "-150,-340 130,-300 130,300 -150,340", "-150,-30 130,-30 130,10 -150,10"),
            leaf(900, 1, "-130,-300 150,-340 150,340 -130,300", "-130,-30 150,-30 150,10 -130,10"),
            layer(2, group(720, 1010, title.shambler(0, 0, 1.25, 2, 0, 1, -16), rot=-7), start={"at": [60, 0]}, end={"at": [0, 0]},
                  after=4, took=8)]

def bang():
    """Over the frame: loud things don't keep to their picture."""
    word = text("", -140, -52, 280, 104, "head 100", "#FFFFFF", "center middle", edge="#7A1E16", say="CRASH!",
                key="comic_crash")
    return group(846, 640, poly(star_points(0, 0, 196, 128, 13), ["#FFF6D8", "#FFC24A", "#F0762E"], 6, ink=9),
                 group(0, 0, word, rot=-8), keys=moves(2, {"scale": 0.05, "alpha": 0}, {"scale": 1, "alpha": 1}, 5, 5))

def lamps_are_lit():
    """The hall in the evening, its lamps lit one by one, and those who won it."""
    chance = random.Random(3)
    back = [rect(-100, 1130, 1300, 760, ["#18303F", "#5E6A70", "#E79A58", "#FFC074"]),
            [cloud(*place) for place in ((0, 1300, 620, 22, 0.2), (520, 1270, 640, 28, 0.16))],
            [ruin(chance, x, 1540, w, h, ["#7C6C6C", "#C08A62"], "#66585C", broken)
             for x, w, h, broken in ((-40, 150, 240, 50), (90, 120, 190, -60), (880, 130, 220, 50), (1000, 150, 260, -70))]]
    windows = ((420, 1560, 130), (500, 1430, 110), (600, 1440, 120), (690, 1540, 130), (540, 1300, 180))
    lamps = [layer(3, light(x, y, size, "#FFC04A"), start={"alpha": 0}, end={"alpha": 1}, after=16 + 7 * i, took=5)
             for i, (x, y, size) in enumerate(windows)]
    people = [group(x, y, who(), scale=size) for who, x, y, size in
              ((title.welder, 110, 1690, 0.62), (title.medic, 300, 1700, 0.58), (title.scout, 800, 1700, 0.6),
               (title.warden, 972, 1690, 0.64), (title.guard, 540, 1690, 0.68))]
    return [layer(3, back, group(270, 1190, building("hall_1", 540, 500)), start={"at": [0, 30]}, end={"at": [0, 0]}), lamps,
            layer(3, settlement.lights(40, 1290, 548, 1222, 44, 10, 1.5), settlement.lights(548, 1222, 1040, 1270, 44, 10, 1.5),
                  start={"alpha": 0}, end={"alpha": 1}, after=46, took=8),
            layer(3, people, title.raised(606, 1694, 0.56), title.lantern(621, 1450, 0.56), light(620, 1560, 150, "#FFD98A", 0.9),
                  start={"at": [0, 160]}, end={"at": [0, 0]}, after=6, took=22)]

def still_to_come(*frames):
    """The page before its pictures have come."""
    return [poly(points, "#0D131766", line=["#2E3E48", 6]) for points in frames]

@movie.symbol
def HallIsOurs():
    """How the hall came back."""
    end = 4 * BEAT + 24
    first, second, third, last = frames = (
        [(48, 60), (1032, 60), (1032, 500), (48, 540)], [(48, 572), (500, 554), (560, 1136), (48, 1160)],
        [(532, 552), (1032, 532), (1032, 1114), (592, 1134)], [(48, 1192), (1032, 1146), (1032, 1740), (48, 1740)])
    return symbol(1080, 1920, wide(-900, 3720, "#0A1015"),
                  still_to_come(*frames), picture(0, first, dead_winters()), picture(1, second, one_lamp()),
                  picture(2, third, through_the_gate(), side=-1), picture(3, last, lamps_are_lit()), bang(),
                  caption(0, 24, 36, 850, 84, "comic_hall1", "Three winters, and no light in our hall."),
                  caption(1, 24, 1050, 420, 126, "comic_hall2", "Tonight one of us lit a lamp."),
                  caption(2, 640, 1050, 416, 126, "comic_hall3", "And the gate gave way."),
                  caption(3, 196, 1680, 860, 84, "comic_hall4", "The hall is ours again. Light them all!", 46),
                  wide(-900, 3720, "#0A1015", keys={"1": {"alpha": 0}, str(4 * BEAT + 2): {"alpha": 0}, str(end): {"alpha": 1}}),
                  layout=[1080, 1920],
                  frames=[f"> {end} " + " ".join(f"picture{i + 1}@{i * BEAT + REST + 1}" for i in range(4))],
                  sounds={"2": "deadIdle", when(0, 34): "deadSeek", when(1, 12): "uiReward", when(2, 4): "gateHit",
                          when(3, 16): "kCSCelebrationMale", when(3, 20): "kCSCelebrationFemale"})
