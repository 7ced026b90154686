"""Places and lights round what is shown alone: a workshop, a stage, rays, sparks, large icons."""
import itertools
import math
import random

from kit.cards import by_rarity, rivets
from kit.colors import *
from kit.icons import PICTURES
from kit.items import *
from kit.portraits import PORTRAITS
from kit.surfaces import screw, shadow
from kit.symbols import icon

# ---- light

def burst(x, y, reach, count=16, color="#FFD98A", strength="40", turn=6):
    """Rays that fade outwards, behind what is won."""
    step = 360 / count
    rays_ = [poly([(x, y)] + arc(x, y, reach, reach, turn + i * step, turn + (i + 0.5) * step, 2), "#fff")
             for i in range(count)]
    light = circle(x, y, reach, ["radial", color + strength, color + "%02X" % (int(strength, 16) // 2), color + "00"])
    return group(0, 0, clip("light", 0, 0, light, mask="window"), clip("window", 0, 0, rays_), spill=True, mouse=False)

def sparks(seed, x0, y0, x1, y1, count, color="#FFC765"):
    chance = random.Random(seed)
    items = []
    for _ in range(count):
        x, y, s = chance.uniform(x0, x1), chance.uniform(y0, y1), chance.uniform(3, 8)
        items += [circle(x, y, s * 2.4, ["radial", color + "99", color + "00"]),
                  rect(x - s / 2, y - s / 2, s, s, chance.choice(["#FFF6DC", color, blend(color, "#FFFFFF", 0.4)]),
                       rot=round(chance.uniform(0, 90)))]
    return group(0, 0, items, spill=True, mouse=False)

# ---- entrances

def enters(after, *items, took=6, rise=0, grow=1.0, mid=(0, 0), label="in"):
    """Items that come into sight so many frames after the clip around them begins to play: from further down, or from
    `grow` times their size around the point `mid` of theirs. What is laid out by its size must hold them from the start. Drawings without a name that follow each other move as one."""
    moving = []
    for is_drawing, row in itertools.groupby(flat(items), lambda item: not item.get("clip") and "text" not in item):
        moving += [group(0, 0, list(row))] if is_drawing else row
    result = []
    for item in moving:
        x, y, *size = item["at"]
        scale = item.get("scale", 1)
        end = {"at": item["at"], "alpha": item.get("alpha", 1)}
        start = {"at": [x - mid[0] * scale * (grow - 1), y - mid[1] * scale * (grow - 1) + rise, *size], "alpha": 0}
        if grow != 1:
            end["scale"], start["scale"] = scale, scale * grow
        keys = {label: start, f"{label}+{after}": start, f"{label}+{after + took}": end}
        result.append(item | {"keys": item.get("keys", {}) | (keys if after else {label: start, f"{label}+{took}": end})})
    return result

def tap_to_continue(name, x, y, w=760, h=82, sample="TAP TO CONTINUE", after=0, **keys):
    """Comes in last: from then on a tap anywhere leads on."""
    words = clip("content", 0, 0, rect(0, 0, w, h, [90, "#0D131700", "#0D1317CC", "#0D131700"]),
                 text("tap_text", 0, 0, w, h, "head 56", LAMP, sample=sample), size=(w, h))
    return clip(name, x, y, enters(after, words, took=8), size=(w, h), frames=[f"in {after + 9}"], hit=True, **keys)

def turning_burst(x, y, reach, count, color, strength):
    """Rays that turn into their place. They rest there: moving light costs more than all else on a screen."""
    return group(x, y, group(0, 0, burst(0, 0, reach, count, color, strength),
                             keys={"in": {"rot": -16}, "in+7": {"rot": -4}, "in.": {"rot": 0}}),
                 frames=["in 15"], spill=True, mouse=False)

# ---- places: all reach beyond tall and wide screens

TOOLS = {"hammer": lambda dark: [rect(-5, -60, 10, 112, dark, 3), poly("-32,-80 26,-80 36,-60 26,-52 -32,-54", dark)],
         "ring": lambda dark: [circle(0, 0, 34, None, line=[dark, 11]), rect(-5, 32, 10, 62, dark)],
         "rack": lambda dark: [rect(-70, -8, 140, 12, dark), rect(-56, -44, 12, 40, dark), rect(-12, -60, 14, 56, dark),
                               rect(34, -38, 10, 34, dark)],
         "saw": lambda dark: [poly("-60,-16 54,-8 54,6 -60,14", dark), poly("54,-22 84,-18 84,20 54,18", dark, 6)]}

def workshop(floor=1180):
    """A wall of sheet steel with tools on nails, and a floor."""
    seams = [[rect(x, -700, 10, floor + 700, "#FFFFFF0A"), rect(x + 10, -700, 4, floor + 700, "#0000002B")]
             for x in across(-380, 96)]
    hung = [group(x, y, TOOLS[kind]("#121B21"), rot=turn, alpha=0.75) for kind, x, y, turn in
            (("hammer", 130, 420, 8), ("ring", 930, 380, 0), ("rack", 210, 690, 0), ("saw", 880, 640, -6))]
    return group(0, 0, everywhere("#22313A"), wide(-700, floor + 700, ["#141E25", "#22313A", "#35464F"]), seams,
                 wide(floor - 200, 14, "#0D13174D"), wide(floor - 200, 3, "#FFFFFF1F"),
                 wide(floor, 3000 - floor, ["#2E3438", "#191F24", "#11191F", "#0F161B"]),
                 wide(floor, 5, INK), hung, spill=True, mouse=False)

def lamplight(x, y, w, h):
    """What a lamp above x, y throws on the wall and on the ground. Its beam has no edge there: the lamp isn't seen."""
    return [oval(x - 600, y - 140, 1200, h + 260, ["radial", "#FFC36B73", "#FFA94733", "#FFA04500"], spill=True),
            poly([(x - 60, y), (x + 60, y), (x + w / 2, y + h), (x - w / 2, y + h)],
                 ["#FFE6B000", "#FFE6B04D", "#FFDD9D26", "#FFD48A00"])]

def platform(x, y, w=600):
    """A round stage with lamps along its edge; things stand at x, y."""
    h = w * 0.2
    lamps = [circle(px, py, 4, LAMP) for px, py in arc(x, y + h * 0.34, w / 2 - 6, h / 2 + 2, 20, 160, 8)]
    return group(0, 0, oval(x - w / 2, y - h * 0.04, w, h, INK),
                 oval(x - w / 2 + 4, y - h * 0.1, w - 8, h, [90, "#26343C", "#5B707B", "#26343C"]),
                 oval(x - w / 2 + 4, y - h * 0.3, w - 8, h, ["#5B707B", "#33434C"], 4), lamps,
                 oval(x - w * 0.4, y - h * 0.32, w * 0.8, h * 0.84, INK),
                 oval(x - w * 0.4 + 4, y - h * 0.42, w * 0.8 - 8, h * 0.84, ["#7E929B", "#42545F"], 4),
                 oval(x - w * 0.34, y - h * 0.34, w * 0.68, h * 0.68, ["radial", "#FFE2A0B3", "#FFC76540", "#FFC76500"]),
                 mouse=False)

def gate():
    """The settlement's gate; warm light falls out of it. The ground begins at 1130. Its leaves lie above who comes."""
    light = [everywhere("#FFDD9A"), wide(-700, 1850, ["#F3B25C", "#FFDD9A", "#FFE9B8"]),
             burst(540, 560, 1100, 22, "#FFFFFF", "66", 3)]
    huts = [poly([(220, 1130), (220, 760), (330, 690), (440, 760), (440, 1130)], "#D98F3E80"),
            poly([(650, 1130), (650, 700), (760, 620), (880, 700), (880, 1130)], "#D98F3E66"),
            [rect(x, y, 44, 52, "#FFF6DC99", 3) for x, y in ((280, 800), (350, 800), (720, 740), (790, 740))]]
    ground = [wide(1120, 1800, ["#4A3A2C", "#1D1C1C", "#10171C"]),
              poly([(190, 1120), (890, 1120), (1150, 1420), (-70, 1420)], ["#FFD48AB3", "#FFB34E00"])]
    return group(0, 0, light, huts, ground, spill=True, mouse=False)

def gate_leaves():
    """They slide apart as soon as they are seen."""
    def leaf(x, w, side):
        top, foot = -700, 1142
        edge = x + w if side < 0 else x  # where both meet
        sheet = 145
        sheets = [rect(at, top, sheet + 1, foot - top,
                       [["#3C4F5A", "#4C616D", "#2C3B44"], ["#33454F", "#43565F", "#25333B"]][(at - edge) // sheet % 2])
                  for at in range(x, x + w, sheet)]
        bands = [[rect(x, y, w, 54, INK), rect(x, y + 5, w, 44, ["#7E929B", "#465963"]),
                  [screw(edge + side * at, y + 27, 18) for at in range(30, w, 130)]] for y in (250, 960)]
        stripes = [poly([(at - 40, 640), (at - 5, 640), (at - 45, 700), (at - 80, 700)], INK)
                   for at in range(x - 70, x + w + 140, 70)]
        hazard = [rect(x, 634, w, 72, INK), masked(rect(x, 640, w, 60, "#fff"), rect(x, 640, w, 60, ["#F6C84F", "#C98A1E"]),
                                                   stripes)]
        inner = edge - 26 if side < 0 else edge
        colors = ("#8A6A42", "#FFE6B0") if side < 0 else ("#FFE6B0", "#8A6A42")
        return [sheets, bands, hazard, rect(inner, top, 26, foot - top, INK),
                rect(inner + 5, top, 16, foot - top, [90, *colors])]
    def slides(way):
        return {"in": {"at": [way, 0]}, "in+5": {"at": [way, 0]}, "in+13": {"at": [way * 0.45, 0]},
                "in+21": {"at": [way * 0.1, 0]}, "in+27": {"at": [0, 0]}}
    return group(0, 0, group(0, 0, leaf(-2720, 2900, -1), keys=slides(360)), group(0, 0, leaf(900, 2900, 1), keys=slides(-360)),
                 wide(-700, 960, ["#0D1317F2", "#0D1317B3", "#0D131700"]), frames=["in 28"], spill=True, mouse=False)

# ---- things

def large_icon(of, x, y, size, ink=0.0):
    """An icon far larger than usual, with finer lines."""
    return group(x - size / 2, y - size / 2, thinner([PICTURES[of]()], ink or max(0.42, min(1, 130 / size))),
                 scale=round(size / 96, 3))

def plate_with_wings(x, y, tone="steel"):
    """Sheet steel above a ribbon, for what was achieved. Its foot stands at x, y."""
    t = TONES[tone]
    wings = [group(0, 0, poly([(0, -30), (length - 58, -34), (length, 0), (length - 46, 26), (0, 30)],
                              ["#A7B8C0", "#56686F"], 5, ink=5),
                   poly([(110, -22), (length - 62, -26), (length - 40, -12), (110, -8)], "#FFFFFF40"),
                   rot=-turn if way > 0 else 180 + turn) for turn, length in ((8, 372), (22, 356), (36, 336), (50, 312),
                                                                              (64, 300)) for way in (-1, 1)]
    return group(x, y, wings, poly("-118,-190 0,-252 118,-190 128,10 -128,10", ["#5B707B", "#26343C"], 16, ink=5),
                 poly("-104,-180 0,-235 104,-180 112,10 -112,10", [t.side, t.edge], 12), spill=True, mouse=False)

def emblem(x, y, of, tone="steel", size=1.0):
    """An icon on that plate."""
    return group(x, y, plate_with_wings(0, 0, tone), glow(0, -110, 300, 300, TONES[tone].rim), large_icon(of, 0, -112, 158),
                 scale=size, spill=True, mouse=False)

def pipe(points, foot=True):
    """Copper along right angles, from what is made to what it is made of."""
    items = []
    for width, color in ((22, INK), (14, "#B5642E"), (6, "#F2B27A")):
        for (ax, ay), (bx, by) in zip(points, points[1:]):
            items.append(rect(min(ax, bx) - width / 2, min(ay, by) - width / 2, abs(bx - ax) + width, abs(by - ay) + width,
                              color, width / 2))
    x, y = points[-1]
    return [items, [rect(x - 20, y - 14, 40, 18, INK, 5), rect(x - 16, y - 11, 32, 11, ["#F2B27A", "#B5642E"], 3)] if foot
            else None]

def figure_chip(name, x, y, w, sign, field, sample, picture="", h=68):
    """A number on a dark ground over a picture."""
    return clip(name, x, y, rect(0, 0, w, h, INK + "E6", h / 2), icon(sign, h * 0.56, h / 2, h * 0.88, name=picture),
                text(field, h + 6, 0, w - h - 16, h, "head 56", align="left middle", sample=sample), size=(w, h))

# ---- who is who

def face_disc(x, y, r, who="guard", tone="info", name="", ground=None):
    """A face in a round frame of its side's colour."""
    t = TONES[tone]
    s = r * 1.92 / 160
    ground = ground or {"info": ["radial", "#7FA3B0", "#3E5F6E", "#263C48"],
                        "no": ["radial", "#C99A7A", "#7E4A3C", "#3E2420"]}.get(tone, ["radial", t.top, t.side, t.edge])
    return clip(name, x, y, circle(0, 6, r + 3, "#00000059", spill=True), circle(0, 0, r, INK),
                circle(0, 0, r - 4, [t.rim, t.bottom]), circle(0, 0, r - 9, INK),
                masked(circle(0, 0, r - 12, "#fff"), circle(0, 0, r, ground),
                       group(-80 * s, r * 0.92 - 160 * s, PORTRAITS[who](), scale=round(s, 3))))

def rival_face(name, x, y, r):
    """One of several, first the women, then as many men; code chooses it by the player's name and id."""
    faces = ["archer", "medic", "scout", "courier", "keeper", "bulwark", "guard", "welder", "digger", "driver"]
    return clip(name, x, y, [face_disc(0, 0, r, who, "no") | {"on": who} for who in faces], size=(2 * r, 2 * r),
                frames=faces)

def laurel(x, y, r, leaves=7, size=1, fill=None):
    """Two branches round a face or a rank, open at the top."""
    fill = fill or ["#FFE486", "#C98A1E"]
    leaf = [(0, -20), (9, -7), (8, 8), (0, 20), (-8, 8), (-9, -7)]
    out = []
    for side in (-1, 1):
        stem = arc(0, 0, r, r, 90 - side * 8, 90 - side * 148, 20)
        out.append(poly(stem + [(px * 0.955, py * 0.955) for px, py in reversed(stem)], "#84560F", ink=3))
        for i in range(leaves):
            turn = 90 - side * (16 + i * 130 / (leaves - 1))
            a = math.radians(turn)
            for inner in (0, 1):
                tilt = turn + (90 if side < 0 else -90) + (34 if inner else -34) * (1 if side < 0 else -1) + 90
                reach = r + (-13 if inner else 13) * size
                points = turned([(px * size * (1.05 - i * 0.05), py * size * (1.05 - i * 0.05)) for px, py in leaf], tilt, 0, 0)
                out.append(poly([(px + reach * math.cos(a), py + reach * math.sin(a)) for px, py in points], fill, 3, ink=3.5))
    return group(x, y, out)

# ---- gear

def display_case(name, x, y, s, label=""):
    """Where one thing is shown: behind glass, in its rarity's frame, under light of its own. Code sends it to the rarity."""
    def case(t, count):
        inside = rect(20, 24, s - 40, s - 72, ["radial", t.top, t.side, t.edge], 12)
        glass = [poly([(s * 0.1, s * a), (s * a, s * 0.1), (s * b, s * 0.1), (s * 0.1, s * b)], color)
                 for a, b, color in ((0.62, 0.78, "#FFFFFF14"), (0.84, 0.88, "#FFFFFF0F"))]
        return group(0, 0, glow(s / 2, s / 2, s * 1.9, s * 1.8, t.top) | {"spill": True}, shadow(s, s, 26),
                     rect(0, 0, s, s, INK, 26), rect(5, 5, s - 10, s - 10, t.side, 21),
                     rect(5, 5, s - 10, s - 18, t.rim, 21), rect(5, 10, s - 10, s - 23, t.face, 21),
                     rect(15, 19, s - 30, s - 62, INK, 16), inside,
                     masked(inside | {"rect": "#fff"}, burst(s / 2, s * 0.45, s, 14, t.rim, "38"), glass),
                     oval(s * 0.24, s * 0.68, s * 0.52, s * 0.09, "#00000066"),
                     group(s / 2, s - 38, rivets(0, 0, count, t.edge), scale=1.5),
                     [screw(px, py, 15) for px in (20, s - 20) for py in (21, s - 26)])
    return by_rarity(name, x, y, (s, s), case) | {"//first": label or "rare"}
