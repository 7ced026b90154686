"""The hunt's street as its briefing shows it: houses in perspective, far towers, wires with bulbs, the dead in between."""
import random

from kit.colors import *
from kit.items import *
from kit.settlement import lights

EYE, FAR = 1.5, 46  # m

# The weather of each level: sky above and at the horizon, walls in the sun and in the shade, ground, lamps.
MOODS = {"dusk": ("#4D6470", "#F0A468", "#B65A38", "#3E4650", "#5A5E66", 1),
         "rooftops": ("#4A4470", "#F09070", "#9C4C50", "#3C3A50", "#5A5264", 1),
         "rain": ("#1E2C38", "#5C7482", "#4A5A64", "#26323C", "#36444E", 1),
         "fog": ("#86A0A8", "#C2D2D4", "#8A7C76", "#66767C", "#7E8E92", 0.6),
         "fire": ("#3A1C1C", "#FF7A30", "#A03C22", "#32262A", "#5A3A34", 0.8),
         "noon": ("#5AA0C4", "#D4E8EA", "#C8704A", "#6A7A86", "#9AA2A0", 0)}

def dead(x, y, s, shirt, trousers, skin, fog, depth, pose=0):
    """From the front, 180 high, `depth` of it lost in the fog."""
    def tone(color, factor=1):
        return blend(dim(color, factor), fog, depth)
    arms = [([(-30, -140), (-62, -118), (-74, -90), (-62, -86), (-46, -104), (-22, -118)], (-70, -82)),
            ([(-30, -140), (-50, -112), (-46, -78), (-34, -78), (-34, -108), (-20, -122)], (-40, -72))]
    def arm(which, flip):
        points, (hx, hy) = arms[which]
        return [poly([(px * flip, py) for px, py in points], tone(shirt, 0.86 if flip < 0 else 1), 5),
                poly([(flip * (hx + dx), hy + dy) for dx, dy in ((-10, -8), (8, -6), (9, 8), (3, 16), (-2, 9), (-8, 15), (-12, 6))],
                     tone(skin), 2)]
    legs = [poly([(-24, -74), (-2, -74), (-4, -36), (-10, -2), (-26, -2), (-24, -38)], tone(trousers), 3),
            poly([(2, -74), (24, -74), (28, -40), (22, 0), (6, 0), (10, -38)], tone(trousers, 0.8), 3),
            poly([(-30, -6), (-8, -6), (-8, 2), (-32, 2)], tone("#20262C"), 2), poly([(4, -4), (26, -4), (28, 4), (4, 4)], tone("#20262C"), 2)]
    body = [poly([(-32, -142), (30, -144), (28, -100), (26, -70), (12, -64), (4, -72), (-8, -62), (-26, -70), (-26, -104)], tone(shirt), 5),
            poly([(4, -143), (30, -144), (28, -100), (26, -70), (12, -64)], tone(shirt, 0.8), 4),
            poly([(-12, -144), (10, -145), (2, -126)], tone(skin, 0.8), 1)]
    face = [poly([(-17, -176), (-8, -186), (10, -186), (19, -174), (17, -154), (8, -140), (-6, -140), (-15, -152)], tone(skin), 5),
            poly([(-19, -170), (-18, -184), (-4, -194), (14, -191), (21, -176), (12, -181), (-6, -180)], tone("#2A2420"), 4),
            poly([(-6, -153), (7, -154), (5, -143), (-4, -143)], tone("#3A1416"), 2)]
    eyes = [[glow(ex, -165, 18, 18, "#FF5A30", 1 - depth), oval(ex - 3, -168, 6, 6, blend("#FF7A40", fog, depth * 0.5))] for ex in (-7, 8)]
    return group(x, y, oval(-44, -8, 88, 18, "#0D131755"), legs, arm(pose % 2, -1), body, arm((pose + 1) % 2 if pose < 2 else 0, 1),
                 group(0, 0, face, eyes, rot=(-5, 4, 7)[pose % 3]), scale=s)

def soldier(x, y, s, coat, trousers, hat, fog, depth, pose=0):
    """Of the same height: a mask with red glasses, and a rifle at the hip or across the chest. The third pose has a shield."""
    def tone(color, factor=1):
        return blend(dim(color, factor), fog, depth)
    legs = [poly([(-26, -76), (-2, -76), (-5, -38), (-9, -6), (-27, -6), (-26, -40)], tone(trousers), 3),
            poly([(2, -76), (26, -76), (28, -40), (27, -6), (9, -6), (6, -38)], tone(trousers, 0.8), 3),
            poly([(-30, -14), (-7, -14), (-6, 2), (-33, 2)], tone("#171C20"), 3), poly([(7, -14), (30, -14), (33, 2), (6, 2)], tone("#171C20"), 3)]
    body = [poly([(-34, -143), (34, -143), (32, -104), (28, -68), (-28, -68), (-32, -104)], tone(coat), 6),
            poly([(4, -143), (34, -143), (32, -104), (28, -68), (6, -68)], tone(coat, 0.78), 4),
            rect(-22, -132, 44, 46, tone("#333D44"), 6), *[rect(i * 14 - 20, -102, 12, 16, tone("#20282D"), 3) for i in range(3)]]
    sleeves = [poly([(-32, -141), (-48, -124), (-46, -96), (-18, -92), (-18, -102), (-34, -106), (-26, -126)], tone(coat), 4),
               poly([(32, -141), (48, -124), (44, -102), (14, -108), (14, -118), (32, -114), (26, -128)], tone(coat, 0.8), 4),
               poly([(33, -136), (47, -124), (46, -114), (31, -124)], tone("#C23A2C"), 2)]
    rifle = group(0, -101, rect(-38, -5, 26, 12, tone("#5A4030"), 3), rect(-14, -7, 36, 12, tone("#1B2126"), 3), rect(20, -4, 40, 5, tone("#1B2126"), 2),
                  rect(0, 3, 9, 16, tone("#1B2126"), 2), rot=(-14, 16, 0)[pose % 3])
    shield = [rect(-38, -134, 70, 118, tone("#11181C"), 9), rect(-34, -130, 62, 110, [tone("#5D7482"), tone("#37474F")], 7),
              rect(-26, -122, 46, 18, tone("#A9C4CE"), 4), rect(-34, -72, 62, 9, tone("#C23A2C"))]
    face = [poly([(-17, -176), (17, -176), (16, -156), (7, -143), (-7, -143), (-16, -156)], tone("#272E32"), 4),
            oval(-7, -155, 14, 13, tone("#4A555B")), oval(-4, -152, 8, 8, tone("#11161A")),
            poly([(-23, -168), (-21, -184), (-10, -196), (10, -196), (21, -184), (23, -168)], tone(hat), 5),
            rect(-24, -172, 48, 6, tone(hat, 0.66), 3)]
    eyes = [[glow(ex, -161, 20, 18, "#FF3A24", 1 - depth), oval(ex - 5, -165, 10, 8, blend("#FF5038", fog, depth * 0.5))] for ex in (-8, 8)]
    return group(x, y, oval(-44, -8, 88, 18, "#0D131755"), legs, body, sleeves, [shield, None] if pose == 2 else rifle, face, eyes, scale=s)

def street(w, h, mood="dusk", guarded=False):
    """`guarded` by soldiers."""
    high, low, lit, shade, ground, lamps = MOODS[mood]
    chance, middle, horizon, length = random.Random(5), w * 0.52, h * 0.55, w * 0.62
    def at(x, y, z):
        return middle + length * x / z, horizon - length * (y - EYE) / z
    def fogged(color, z, factor=1):
        return blend(dim(color, factor), low, min(0.94, (z / FAR) ** 0.6 * (1.25 if mood == "fog" else 0.95)))
    items = [rect(0, 0, w, horizon + 30, [high, low]), glow(middle, horizon, w * 0.8, h * 1.1, blend(low, "#FFF4DC", 0.5), 0.8)]
    for x, width, height in ((-13, 7, 15), (-5.4, 5, 21), (0.4, 6, 17), (7, 5, 23), (12.6, 7, 14)):  # towers behind the street's end
        (x0, y0), (x1, y1) = at(x, height, FAR), at(x + width, 0, FAR)
        items += [rect(x0, y0, x1 - x0, y1 - y0, blend(shade, low, 0.62))]
        items += [rect(x0 + (i + 0.5) * (x1 - x0) / 5, y0 + 8 + j * 11, 4, 5, blend("#FFCB7A", low, 0.25 if chance.random() < lamps * 0.4 else 0.9))
                  for i in range(4) for j in range(int((y1 - y0) / 11) - 2)]
    items += [poly([at(-40, 0, FAR), at(40, 0, FAR), (w, horizon + 40), (w, h), (0, h), (0, horizon + 40)],
                   [blend(ground, low, 0.7), ground, dim(ground, 0.62)])]
    items += [poly([at(-0.1, 0, z), at(0.1, 0, z), at(0.1, 0, z + 1.2), at(-0.1, 0, z + 1.2)], blend("#E8D49A", ground, 0.45)) for z in (3, 5.4, 8, 12, 17, 24)]
    for side, color in ((-1, lit), (1, shade)):
        edges = [(32, 24), (24, 17), (17, 11.5), (11.5, 7.6), (7.6, 4.8), (4.8, 2.6)]
        for n, (back, front) in enumerate(edges):
            top, x = (9.4, 7.2, 10.6, 8, 11, 9)[(n + (side > 0)) % 6], side * 5
            wall = blend(color, ("#8A7A68", "#5C7280", "#A04A34")[(n + (side > 0)) % 3], 0.45)
            items += [poly([at(x, top, back), at(x, top, front), at(x, 0, front), at(x, 0, back)], fogged(wall, (back + front) / 2)),
                      poly([at(x, top, back), at(x, top, front), at(x, top - 0.4, front), at(x, top - 0.4, back)], fogged(wall, front, 0.6)),
                      poly([at(x, 2.7, back), at(x, 2.7, front), at(x, 0, front), at(x, 0, back)], fogged("#222C34", front))]
            for i in range(3):
                a, b = back + (front - back) * (i + 0.28) / 3, back + (front - back) * (i + 0.74) / 3
                items.append(poly([at(x, 2.2, a), at(x, 2.2, b), at(x, 0.1 if i == 1 else 0.7, b), at(x, 0.1 if i == 1 else 0.7, a)],
                                  fogged("#8A6A44" if lamps and (n + i) % 4 == 0 else "#34434E", front)))  # panes and a door
                for floor in (3.8, 6.2, 8.4):
                    if floor + 1.6 > top: continue
                    glass = "#FFC468" if chance.random() < lamps * 0.45 else "#25313A"
                    items.append(poly([at(x, floor + 1.4, a), at(x, floor + 1.4, b), at(x, floor, b), at(x, floor, a)],
                                      blend(glass, low, min(0.8, a / FAR))))
            if n % 2 == (side > 0):  # an awning
                items.append(poly([at(x, 3.2, back), at(x, 3.2, front), at(x - side * 1.1, 2.6, front), at(x - side * 1.1, 2.6, back)],
                                  fogged("#C8503A" if side < 0 else "#D8C8A0", front)))
    if lamps:
        items += [lights(*at(-5, y, z), *at(5, y + 0.3, z), 26 / z * 8, 9, 7 / z) for y, z in ((7, 15), (6.4, 9.5), (5.4, 6.4))]
    crowd = [(-2.7, 17, 1), (1.2, 16, 0), (-0.9, 13, 2), (2.9, 12, 1), (0.9, 9.6, 2), (-2.5, 8.6, 0), (2.6, 6.6, 1), (-0.7, 5.6, 2)]
    clothes = (("#5A7A4A", "#3A4450"), ("#C8CCC0", "#4A4038"), ("#B85A34", "#34424E"), ("#3E5A74", "#2E2E34"))
    uniforms = (("#6A747A", "#4A4038", "#46545E"), ("#5E5F4C", "#3A4046", "#55584A"), ("#55646E", "#343C42", "#2A3238"))
    for n, (x, z, pose) in enumerate(crowd[2:] if guarded else crowd):
        size, depth = length * 1.8 / z / 190, min(0.85, (z / 24) ** (0.7 if mood == "fog" else 1.1))
        if guarded:
            items.append(soldier(*at(x, 0, z), size, *uniforms[n % 3], low, depth, pose))
        else:
            shirt, trousers = clothes[n % 4]
            items.append(dead(*at(x, 0, z), size, shirt, trousers, "#9AB07A", low, depth, pose))
    if mood == "rain":
        items += [beam(px, py, px - 7, py + 26, 1.5, "#CFE0EA59") for px, py in
                  ((chance.uniform(0, w), chance.uniform(-10, h)) for _ in range(90))]
    if mood == "fire":
        items += [glow(fx, horizon + 20, 240, 170, "#FF7A20", 0.8) for fx in (w * 0.3, w * 0.72)]
    return masked(rect(0, 0, w, h, "#fff", 14), items)
