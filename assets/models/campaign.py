"""The land behind the campaign's missions: home below, the river, and a dead city in the dark above. The second chapter
plays in that city.

Code sees it through a camera without perspective that looks along z and is 10 high; see MapCommon in src/missions. Places
are written as the movie's: 1080 x 1920, from its upper left corner. With each mission that is won another piece of
"Road_Bright" appears: the road to the next one is lit, and people camp where they have been.
"""
import math

import files
from backdrops import painted
from geometry import euler, mix, turn, unit
from places import Place
from scenery import light

TILT = 54  # of the land towards the camera: shows the houses' fronts
SCALE = 5  # metres of the land for one of the camera's
PIECES = 8  # of road from one mission to the next

def spot(at):
    """In the land's metres; x runs to the left."""
    return ((540 - at[0]) / 192 * SCALE, (960 - at[1]) / 192 * SCALE)

def curve(points):
    """A smooth way through the points."""
    ends = [points[0], *points, points[-1]]
    way = []
    for a, b, c, d in zip(ends, ends[1:], ends[2:], ends[3:]):
        for i in range(PIECES):
            t = i / PIECES
            way.append(tuple(0.5 * (2 * q + (r - p) * t + (2 * p - 5 * q + 4 * r - s) * t ** 2 + (3 * q - p - 3 * r + s) * t ** 3)
                             for p, q, r, s in zip(a, b, c, d)))
    return [spot(at) for at in [*way, points[-1]]]

class Chapter:
    """Where its road comes from and leads to, by its missions, and the river that the city lies behind. The way's last two
    places lie under the chapter's name, where no mission can be."""
    def __init__(self, name, way, quests, landmarks, river, dark=0):
        self.name, self.missions, self.quests, self.landmarks, self.dark = name, way[1:-2], quests, landmarks, dark
        self.road, self.water = curve(way), curve(river)

    def night(self, z):
        """How dark it is there, from 0 to 1: home is lit, the city isn't."""
        return min(0.6, max(0.06, (z / SCALE + 2.6) * 0.115 + self.dark))

OUTSKIRTS = Chapter("campaign", [(60, 1640), (330, 1340), (650, 1300), (835, 1120), (540, 1040), (270, 850), (530, 690), (820, 560),
                                 (540, 400), (760, 250), (900, 120)],
                    [(110, 1160), (960, 940), (840, 790), (250, 600)], [(960, 1330), (110, 1010), (960, 690), (220, 400)],
                    [(-500, 1010), (-200, 1020), (60, 1005), (250, 975), (390, 940), (600, 860), (800, 815), (1000, 800), (1300, 700), (1600, 690)])
CITY = Chapter("city", [(980, 1660), (790, 1275), (450, 1265), (285, 1095), (530, 990), (790, 860), (550, 700), (260, 570), (560, 420),
                        (800, 270), (860, 120)],
               [(960, 1130), (110, 900), (900, 620), (340, 400)], [(110, 1330), (960, 990), (110, 720), (960, 420)],
               [(-500, 1660), (-200, 1640), (60, 1600), (300, 1560), (560, 1500), (800, 1490), (1000, 1470), (1300, 1400), (1600, 1390)], 0.12)

# The hunts: out of the camp and into the streets where the dead are.
STREET = Chapter("street", [(-260, 1420), (330, 1336), (566, 1290), (812, 1234), (904, 1008), (624, 956), (372, 948), (176, 726),
                            (456, 652), (684, 592), (880, 490), (612, 362), (300, 222), (60, -50)],
                 [(276, 404), (110, 1080), (916, 766)], [(150, 1150), (930, 830), (540, 780), (760, 180)],
                 [(-500, 1160), (-200, 1150), (60, 1140), (300, 1130), (560, 1125), (800, 1125), (1000, 1120), (1300, 1100), (1600, 1090)],
                 0.12)

def strips(way, half, y):
    """Quads along a way."""
    sides = []
    for i, (x, z) in enumerate(way):
        (x0, z0), (x1, z1) = way[max(0, i - 1)], way[min(len(way) - 1, i + 1)]
        ahead = unit((x1 - x0, 0, z1 - z0))
        sides.append([(x + s * half * ahead[2], y, z - s * half * ahead[0]) for s in (-1, 1)])
    return [(a, b, d, c) for (a, b), (c, d) in zip(sides, sides[1:])]

def dashes(way, y):
    return strips([mix(a, b, t) for a, b in zip(way, way[1:]) for t in (0.2, 0.7)], 0.08, y)[::2]

def away(x, z, way):
    return min(math.dist((x, z), at) for at in way)

class Land(Place):
    def band(self, colour, way, half, y, tone=0):
        for quad in strips(way, half, y):
            self.face(list(quad)[::-1], colour, tone + self.dice.uniform(-0.02, 0.02))

    def river(self, way):
        for colour, half, y, tone in (("earth_dark", 2.1, 0.03, -0.1), ("canvas_dark", 1.75, 0.05, -0.12), ("denim", 1.5, 0.07, -0.04)):
            self.band(colour, way, half, y, tone)

    def ripples(self, way, count):
        for _ in range(count):
            x, z = self.dice.choice(way)
            x, z, half = x + self.dice.uniform(-1, 1), z + self.dice.uniform(-1, 1), self.dice.uniform(0.2, 0.6)
            self.face([(x - half, 0.09, z), (x, 0.09, z - 0.06), (x + half, 0.09, z), (x, 0.09, z + 0.06)][::-1], "blue", -0.05)

    def street(self, way):
        self.band("earth_dark", way, 0.98, 0.1, -0.16)
        self.band("asphalt", way, 0.78, 0.12, 0.02)
        for quad in dashes(way, 0.14):
            self.face(list(quad)[::-1], "canvas_dark", -0.1)

    def stand(self, rows, x, z, yaw, size):
        """What is drawn towards +z, seen from below."""
        thing, q = Place(str((x, z))).draw(rows), euler(0, 180 + yaw)
        for face in thing.faces:
            face.points = [(x + size * px, size * py, z + size * pz) for px, py, pz in (turn(q, p) for p in face.points)]
            face.normal = turn(q, face.normal)
        self.faces += thing.faces

    def house(self, x, z):
        w, d, h = self.dice.uniform(2.2, 2.8), self.dice.uniform(2, 2.6), self.dice.uniform(1.5, 1.9)
        wall, roof = self.dice.choice((("canvas_dark", "rust"), ("wood", "rust"), ("concrete", "denim"), ("canvas_dark", "plum"),
                                       ("wood", "steel"), ("concrete", "rust_dark")))
        r, top, f = w / 2 + 0.18, h + w * 0.42, d / 2 + 0.18
        window = "lamp" if self.dice.random() < 0.6 else "ink"
        rows = [
            ("box", wall, (0, h / 2, 0), (w, h, d)), ("face", [(-w / 2, h, d / 2), (w / 2, h, d / 2), (0, top - 0.12, d / 2)], wall),
            ("face", [(-r, h - 0.12, f), (0, top, f), (0, top, -f), (-r, h - 0.12, -f)], roof),
            ("face", [(r, h - 0.12, -f), (0, top, -f), (0, top, f), (r, h - 0.12, f)], roof),
            ("plate", window, (-w / 4, h * 0.62, d / 2 + 0.02), (0.5, 0.56), (0, 0, 0), None, 0.2),
            ("plate", "wood_dark", (w / 4, h * 0.4, d / 2 + 0.02), (0.5, h * 0.8))]
        self.stand(rows, x, z, self.dice.uniform(-24, 24), self.dice.uniform(0.62, 0.78))

    def ruin(self, x, z):
        """A block of flats with dead windows and a broken crown."""
        w, d, h = self.dice.uniform(2.6, 3.8), self.dice.uniform(2.2, 3), self.dice.uniform(2.6, 6.5)
        wall = self.dice.choice(("concrete", "steel", "canvas_dark", "grey_cloth", "rust_dark", "concrete", "grey_cloth"))
        rows = [("box", wall, (0, h / 2, 0), (w, h, d))]
        across, floors = round(w / 0.95), round(h / 1.2)
        for i in range(across):
            for j in range(floors):
                if self.dice.random() < 0.85:
                    at = ((i + 0.5) * w / across - w / 2, (j + 0.55) * h / floors, d / 2 + 0.02)
                    rows.append(("plate", "ink", at, (0.44, 0.62)))
        for s in (-1, 1):
            high = self.dice.uniform(0.3, 1.6)
            rows.append(("box", wall, (s * w * 0.27, h + high / 2, -0.1 * d), (w * 0.42, high, d * 0.7), (0, 0, 0), None, 0.9, -0.05))
        self.stand(rows, x, z, self.dice.uniform(-14, 14), self.dice.uniform(0.6, 0.78))

    def pine(self, x, z, size):
        colour, turned_by = self.dice.choice(("leaf", "leaf_dark", "leaf_dark")), self.dice.random()
        self.at((x, 0, z), scale=size)
        self.loft("wood_dark", 4, [(0, 0, 0, 0.16, 0.16), (0, 0.8, 0, 0.12, 0.12)], caps=(False, False))
        for low, high, r in ((0.6, 2.2, 0.95), (1.5, 3.4, 0.7)):
            self.loft(colour, 6, [(0, low, 0, r, r), (0, high, 0, 0.04, 0.04)], phase=turned_by, caps=(False, False))
        self.at()

    def grow(self, chapter, columns=range(-9, 10), ways=()):
        """Trees and houses on this side of the river, ruins beyond, all beside the road, and beside other `ways`."""
        kept = [spot(at) for at in (*chapter.quests, *chapter.landmarks)]
        camps = [beside_road(chapter, at) for at in chapter.missions]
        for row in range(-8, 30):
            for column in columns:
                px, py = 540 + column * 82 + self.dice.uniform(-28, 28), 150 + row * 62 + self.dice.uniform(-20, 20)
                x, z = spot((px, py))
                if away(x, z, chapter.road) < 1.9 or away(x, z, chapter.water) < 2.5 or away(x, z, kept) < 1.8 or min(
                    math.dist((px, py), at) for at in chapter.missions) < 105:
                    continue
                beyond = z > min(chapter.water, key=lambda at: abs(at[0] - x))[1]
                what, before = self.dice.random(), len(self.faces)
                if what < (0.55 if beyond else 0.18):
                    (self.ruin if beyond else self.house)(x, z)
                elif what < 0.84:
                    self.pine(x, z, self.dice.uniform(0.45, 0.85))
                elif what < 0.92:
                    self.put("stone", self.dice.uniform(0, 360), x, 0, z, self.dice.uniform(2, 4))
                thins = abs(column) > 9 and abs(column) > 9 + 7 * self.dice.random()
                # cleared, not left out: so all the rest stays where it is
                if thins or away(x, z + 0.6, camps) < 3.1 or any(math.dist((x, z), at) < 2.5 for at in ways):
                    del self.faces[before:]

def seen(place):
    """Without what is turned away from the camera, which never moves."""
    up, ahead = math.sin(math.radians(TILT)), math.cos(math.radians(TILT))
    place.faces = [face for face in place.faces if face.normal[1] * up - face.normal[2] * ahead > -0.05]
    return place

def draw(chapter, is_settled):
    land, road, water = Land(chapter.name), chapter.road, chapter.water
    land.ground(-26, -28, 52, 58, [(*a, *b, 0.7) for a, b in zip(road, road[1:])], 1.5)
    land.river(water)
    land.ripples(water, 60)
    land.street(road)
    for i, (x, z) in enumerate(road[:-1]):  # a bridge
        if away(x, z, water) < 1.7:
            ahead = unit((road[i + 1][0] - x, 0, road[i + 1][1] - z))
            for s in (-0.95, 0.95):
                a = (x + s * ahead[2], 0.1, z - s * ahead[0])
                b = (road[i + 1][0] + s * ahead[2], 0.1, road[i + 1][1] - s * ahead[0])
                land.box("wood_dark", (a[0], 0.35, a[2]), (0.2, 0.8, 0.2))
                land.beam("wood", (a[0], 0.62, a[2]), (b[0], 0.62, b[2]), 0.16)
    if is_settled:
        land.grow(chapter)
    return land

def at_night(chapter, land):
    for face in painted(land).faces:
        face.shades = [shade * (1 - chapter.night(p[2])) for p, shade in zip(face.points, face.shades)]
    return seen(land)

def origin(chapter):
    """The road from its first place on to the edge of a broad window, if it begins beside what phones show."""
    before, end = chapter.road[1::-1]
    return [mix(before, end, t) for t in range(1, 40)] if abs(end[0]) > 15 else []

def beyond(chapter, is_settled):
    """Where the land goes on for windows broader than a phone, until night hides it."""
    land = Land(chapter.name + "beyond").at((0, -0.06, 0))
    for x in (25, -75):
        land.ground(x, -28, 50, 58, [(0, -28, 0, 30, 1)], 5)
    land.at()
    ways = []
    for before, end in (chapter.water[1::-1], chapter.water[-2:]):
        water = [mix(before, end, t) for t in range(1, 24)]
        land.river([end, mix(before, end, 80)])
        land.ripples(water, 25)
        ways += water
    if way := origin(chapter):
        land.street(way)
        ways += way
    if is_settled:
        land.grow(chapter, [*range(-15, -9), *range(10, 16)], ways)
    return land

def beside_road(chapter, mission):
    """The place near a mission that is farthest from road, water and the other missions."""
    x, z = spot(mission)
    around = [(x + 3 * math.cos(a), z + 3 * math.sin(a)) for a in (math.pi * i / 12 for i in range(24))]
    others = [spot(at) for at in chapter.missions if at != mission]
    free = lambda at: min(away(*at, chapter.road), away(*at, chapter.water) - 0.4, away(*at, others), 13.4 - abs(at[0]))
    return max(around, key=free)

def lit(way):
    warm, lamp = (0.66, 0.46, 0.25), (1, 0.87, 0.6)
    return [((a, b, c), [colour] * 3) for quads, colour in ((strips(way, 0.78, 0.16), warm), (dashes(way, 0.2), lamp))
            for p, q, r, s in quads for a, b, c in ((p, q, r), (p, r, s))]

def camp(chapter, k):
    """The lamps along the road to a mission, and who stays behind at the one before."""
    way = chapter.road[k * PIECES:(k + 1) * PIECES + 1]
    things = Land("camp%d" % k)
    for x, z in way[1::3]:
        things.glow((x, 0.3, z), 2.6, (1, 0.56, 0.2), 0.2, (0, 1, 0))
    if k > 0:
        x, z = beside_road(chapter, chapter.missions[k - 1])
        side = 1 if x < 0 else -1
        things.stand([("gable", "canvas", 0, 0, 2.6, 2.8, 0.05, 1.15, "z", 0.1, "canvas_dark")], x, z + 0.8, 20 * side, 0.62)
        things.stand([("fire", 0, 0, 0, 0)], x + side * 0.1, z - 0.8, 0, 0.9)
        things.glow((x + side * 0.1, 0.4, z - 0.8), 3, (1, 0.5, 0.16), 0.5, (0, 1, 0))
    return seen(painted(things))

def haze():
    """Night over the city, embers at the end of the road."""
    night, clear = (0.05, 0.1, 0.15, 0.5), (0.05, 0.1, 0.15, 0)
    over = [(((-9, 0.6, 0), (9, 0.6, 0), (9, 5.2, 0)), (clear, clear, night)), (((-9, 0.6, 0), (9, 5.2, 0), (-9, 5.2, 0)), (clear, night, night))]
    for side in (1, -1):
        for a, b, thin, thick in ((4.8, 9.2, 0, 0.9), (9.2, 15, 0.9, 1)):
            near, far = (0.04, 0.06, 0.08, thin), (0.04, 0.06, 0.08, thick)
            p, q, r, s = (side * a, -6, -0.1), (side * b, -6, -0.1), (side * b, 6, -0.1), (side * a, 6, -0.1)
            over += [((p, q, r), (near, far, far)), ((p, r, s), (near, far, near))]
    return over

def campaign(file, chapter, is_settled):
    model = files.start(file)
    tilted = dict(rotation=euler(-TILT), scale=(1 / SCALE, 1 / SCALE, 1 / SCALE / math.sin(math.radians(TILT))))
    solid, glow = model.material("Land", "Standard"), model.material("Road", "Flat")
    world = [model.node("Land", mesh=model.mesh("Land", at_night(chapter, make(chapter, is_settled)), solid), translation=(0, 0, 6), **tilted)
             for make in (draw, beyond)]

    def slots(title, places):
        return model.node(title, [model.node("%s_%d" % (title, i), translation=(*(v / SCALE for v in spot(at)), 5))
                                  for i, at in enumerate(places)])
    locators = model.node("Locators", [slots("Missions", chapter.missions), slots("Quests", chapter.quests),
                                       slots("Landmarks", chapter.landmarks)])
    road = []
    for k in range(len(chapter.missions)):
        ways, things = [chapter.road[k * PIECES:(k + 1) * PIECES + 1]], camp(chapter, k)
        if k == 0 and origin(chapter):
            ways.append(origin(chapter)[::-1])  # a part of its own: a longer one would lie above the lamps' light
        parts = [*[model.node("Lit", mesh=model.glow("Lit", lit(way), glow)) for way in ways], *light(model, things)]
        if things.faces:
            parts.append(model.node("Camp", mesh=model.mesh("Camp", things, solid)))
        road.append(model.node("Segment_%02d" % k, parts, translation=(0, 0, 6), **tilted))
    dark = model.node("Haze", mesh=model.glow("Haze", haze(), glow), translation=(0, 0, 0.8))
    files.save(model, file, [model.node("Translate", [*world, locators, model.node("Road_Bright", road), dark])])

def jobs():
    yield campaign, "MapCommon/CA_track1", OUTSKIRTS, True
    yield campaign, "MapCommon/CA_track2", CITY, True
    yield campaign, "MapCommon/SH_shtrack1", STREET, True
    yield campaign, "MapCommon/CA_chapter_1", OUTSKIRTS, False  # bare land, for a track without a model of its own
