"""The buildings of the city as pictures, for lists and windows."""
import random

from kit.colors import *
from kit.icons import PICTURES
from kit.items import *
from kit.slanted import CELL, FLAT, FRAME, GLASS, Slanted, dark, lit, up

RUST, BRICK, AMBER = "#A35C3C", "#8E4B38", "#C07A2E"
SAND, CREAM, TIMBER, PINE = "#B39A6C", "#CFC0A0", "#8A6544", "#C99B5E"
GREY, BLUE_STEEL, MOSS, FLAME = "#7C8E97", "#46728A", "#6E8A50", "#FFB04A"

def bunkhouse(v):
    v.shade(0.2, 0.3, 2.6, 2.3)
    v.box(0.3, 0.4, 2.4, 2, 1.25, TIMBER, ribs=0.4)
    v.window(v.left, 0.6, 1.1, 2.4, 0.45, 0.95)
    v.left(1.4, 1.85, 2.4, 0, 0.95, "#2B1B12")
    v.left(1.46, 1.79, 2.4, 0, 0.88, ["#C8743F", "#7E3F22"])
    v.window(v.left, 2.05, 2.5, 2.4, 0.45, 0.95)
    v.window(v.right, 0.9, 1.5, 2.7, 0.45, 0.95)
    v.gable(0.3, 0.4, 2.4, 2, 1.25, 0.95, "#A5452F", TIMBER)
    v.box(0.7, 0.75, 0.35, 0.35, 0.75, BRICK, 1.75)
    v.box(2, 2.75, 0.5, 0.3, 0.3, SAND)
    v.box(0.2, 2.7, 0.45, 0.45, 0.5, GREY)

def town_hall(v):
    v.shade(0.2, 0.2, 3.7, 3.6)
    v.box(0.3, 0.3, 3.4, 3.2, 1.5, BRICK)
    v.left(0.3, 3.7, 3.5, 1.3, 1.5, "#E9D3A6")
    v.right(0.3, 3.5, 3.7, 1.3, 1.5, "#6E6450")
    for x in (0.55, 2.75):
        v.window(v.left, x, x + 0.65, 3.5, 0.5, 1.1)
    v.left(1.5, 2.5, 3.5, 0, 1.15, FRAME)
    v.left(1.58, 1.97, 3.5, 0, 1.08, GLASS)
    v.left(2.03, 2.42, 3.5, 0, 1.08, GLASS)
    v.glow(2, 3.6, 0.3, 2, FLAME, flat=0.7)
    for y in (0.7, 1.6, 2.5):
        v.window(v.right, y, y + 0.6, 3.7, 0.5, 1.1)
    v.box(0.7, 0.7, 2.6, 2.3, 1.1, "#6F7F88", 1.5, ribs=0.35)
    for x in (0.95, 1.75, 2.5):
        v.window(v.left, x, x + 0.5, 3, 1.85, 2.35)
    for y in (1, 1.95):
        v.window(v.right, y, y + 0.6, 3.3, 1.85, 2.35)
    v.gable(0.7, 0.7, 2.6, 2.3, 2.6, 0.85, "#3F6B7E", "#6F7F88")
    v.left(1.35, 2.65, 3.56, 1.55, 2, "#E6D3A8", True)
    v.pole(1.3, 1, 3, 5.1, 0.1, "#B9C4C8")
    v.sketch(1.3, 1, 5.05, poly("0,0 -54,8 -42,27 -54,52 0,44", ["#E8663F", "#A5341F"], ink=v.ink))
    for x, y in ((0.35, 3.65), (1.2, 3.85), (2.9, 3.85), (3.7, 3.7)):
        v.box(x, y, 0.55, 0.3, 0.3, SAND)

def container(v, x, y, color, z=0):
    v.box(x, y, 2.4, 1, 0.95, color, z, ribs=0.2)
    v.right(y + 0.48, y + 0.52, x + 2.4, z, z + 0.95, INK)
    for bar in (0.25, 0.7):
        v.right(y + bar, y + bar + 0.05, x + 2.4, z + 0.1, z + 0.85, "#C9D2D5")

def depot(v):
    v.shade(0.1, 0.2, 2.8, 2.7)
    container(v, 0.2, 0.2, BLUE_STEEL)
    container(v, 0.3, 1.35, AMBER)
    container(v, 0.3, 0.35, RUST, 0.95)
    v.box(2, 2.45, 0.55, 0.5, 0.5, SAND)
    v.box(1.35, 2.5, 0.45, 0.45, 0.4, SAND)
    v.tank(0.5, 2.65, 0.17, 0, 0.5, "#B5482E", bands=2)
    v.tank(0.9, 2.75, 0.17, 0, 0.5, BLUE_STEEL, bands=2)

def infirmary(v):
    """The cross stands on green, never on white or red."""
    v.shade(0.1, 0.2, 2.8, 2.6)
    v.box(0.25, 0.3, 2.5, 2.3, 0.75, CREAM)
    v.left(1.2, 1.85, 2.6, 0, 0.75, "#3A2A1A")
    v.left(1.26, 1.79, 2.6, 0, 0.75, GLASS)
    v.glow(1.5, 2.8, 0.1, 1.3, FLAME, flat=0.7)
    v.gable_across(0.25, 0.3, 2.5, 2.3, 0.75, 1.05, CREAM, CREAM)
    def on_roof(y0, y1, top, foot, fill):
        """From one share of the way down the roof to another."""
        (x0, z0), (x1, z1) = [(1.5 + 1.41 * share, 1.8 - 1.15 * share) for share in (top, foot)]
        v.face([(x0, y0, z0), (x0, y1, z0), (x1, y1, z1), (x1, y0, z1)], fill, False)
    on_roof(0.85, 2.05, 0.01, 0.99, ["#3D9481", "#256353"])
    on_roof(1.31, 1.59, 0.25, 0.73, "#FFF6E0")
    on_roof(1.03, 1.87, 0.42, 0.56, "#FFF6E0")
    v.left(0.45, 1, 2.62, 0.2, 0.62, "#2E7A68", True)
    v.left(0.67, 0.78, 2.63, 0.26, 0.56, "#FFF6E0")
    v.left(0.55, 0.9, 2.63, 0.36, 0.46, "#FFF6E0")
    v.box(2.1, 2.75, 0.5, 0.25, 0.3, MOSS)

def training_yard(v):
    v.floor(0.1, 0.1, 2.8, 2.8, 0.02, up("#C2A36C"))
    v.box(0.2, 0.2, 1.5, 0.8, 1, BLUE_STEEL, ribs=0.3)
    v.gable(0.2, 0.2, 1.5, 0.8, 1, 0.35, "#5B6E77", BLUE_STEEL)
    v.window(v.left, 0.5, 1, 1, 0.35, 0.75)
    for x, y in ((2.3, 0.6), (2.5, 1.4)):
        v.pole(x, y, 0, 1, 0.1, TIMBER)
        rings = ((16.7, INK), (14.7, "#E8603F"), (10.4, "#FFF6E0"), (5.7, "#E8603F"))
        v.sketch(x, y, 1.1, [circle(0, 0, r, color) for r, color in rings])
    for x, y in ((0.8, 1.8), (1.5, 2.2)):
        v.pole(x, y, 0, 0.4, 0.12, TIMBER)
        v.tank(x, y, 0.17, 0.35, 0.6, "#C79A5A", bands=2)
        v.sketch(x, y, 1.18, oval(-7.5, -8.8, 15, 16.7, ["#E6C890", "#A5814A"], ink=v.ink))
    for i in range(4):
        v.box(0.15 + i * 0.7, 2.75, 0.5, 0.2, 0.3, SAND)

def scrapworks(v):
    v.shade(0.1, 0.2, 2.8, 2.6)
    v.box(0.2, 0.2, 1.9, 1.6, 1.5, "#5F7A58", ribs=0.35)
    v.window(v.left, 0.4, 0.8, 1.8, 0.7, 1.15)
    v.left(1.05, 1.85, 1.8, 0, 1.05, "#16110E")
    v.left(1.12, 1.78, 1.8, 0, 1, ["#FF9A3C", "#B84A16"])
    v.glow(1.4, 2.1, 0.2, 1.5, "#FF8A30", flat=0.7)
    v.gable(0.2, 0.2, 1.9, 1.6, 1.5, 0.5, "#7C5A3C", "#5F7A58")
    v.tank(1.7, 0.55, 0.2, 1.7, 1.1, GREY)
    for x, y, h, color in ((2.2, 0.5, 0.6, GREY), (2.45, 1, 0.45, RUST), (2.1, 1.5, 0.35, AMBER), (2.5, 1.7, 0.55, GREY),
                           (2.2, 2.2, 0.3, RUST)):
        v.box(x, y, 0.45, 0.4, h, color)
    v.box(0.3, 2.2, 1.3, 0.5, 0.35, "#38474F")
    v.box(0.45, 2.25, 0.35, 0.35, 0.3, RUST, 0.35)
    v.box(1, 2.25, 0.3, 0.35, 0.25, GREY, 0.35)

def solar_panels(v, x, step, w, y0, y1, z0, z1):
    for i in range(3):
        start = x + i * step
        v.face([(start, y0, z0), (start + w, y0, z0), (start + w, y1, z1), (start, y1, z1)], ["#69ADCF", "#1F4C66"])

def workshop(v):
    v.shade(0.1, 0.2, 2.8, 2.6)
    v.box(0.3, 0.5, 2.4, 1.7, 1.05, "#8FA9B2")
    v.left(0.3, 2.7, 2.2, 0.15, 0.35, "#D0563C")
    v.right(0.5, 2.2, 2.7, 0.15, 0.35, "#6E2A1E")
    for x in (0.5, 1.05, 2.05):
        v.window(v.left, x, x + 0.4, 2.2, 0.5, 0.9)
    v.left(1.58, 1.92, 2.2, 0, 0.92, "#2B343B")
    v.window(v.right, 0.9, 1.6, 2.7, 0.5, 0.9)
    v.tank(0.9, 1.3, 0.34, 1.05, 0.25, GREY, bands=1)
    v.pole(0.9, 1.3, 1.3, 1.7, 0.1, GREY)
    v.sketch(0.9, 1.3, 1.75, oval(-32, -34, 64, 44, [90, "#FFE2BE", "#8FA3AC"], rot=-24, ink=v.ink),
             oval(-24, -30, 48, 30, "#5B6E77", rot=-24), beam(0, -12, 12, -44, 4, "#C9D2D5"), oval(8, -50, 9, 9, "#FF7A55"))
    solar_panels(v, 1.5, 0.38, 0.3, 0.7, 1.7, 1.15, 1.1)
    v.box(0.35, 2.5, 0.5, 0.4, 0.45, SAND)
    v.tank(2.4, 2.6, 0.18, 0, 0.5, AMBER, bands=2)

def scouts_post(v):
    v.shade(0.3, 0.3, 2.4, 2.4)
    for x, y in ((0.6, 0.6), (2.1, 0.6), (0.6, 2.1)):
        v.pole(x, y, 0, 1.6, 0.13)
    v.pole(0.6, 2.1, 0.1, 1.5, 0.07, TIMBER, (1.5, 0))
    v.pole(2.1, 2.1, 0.1, 1.5, 0.07, TIMBER, (0, -1.5))
    v.pole(2.1, 2.1, 0, 1.6, 0.13)
    v.box(0.45, 0.45, 1.9, 1.9, 0.16, TIMBER, 1.6)
    v.box(0.7, 0.7, 1.1, 1, 0.8, MOSS, 1.76)
    v.window(v.left, 1, 1.45, 1.7, 2, 2.4)
    v.gable(0.7, 0.7, 1.1, 1, 2.56, 0.5, "#4C6E35", MOSS)
    for x in (0.5, 1.1, 1.7, 2.3):
        v.pole(x, 2.32, 1.76, 2.15, 0.06, TIMBER)
    v.left(0.48, 2.34, 2.32, 2.1, 2.18, PINE)
    v.right(0.48, 2.34, 2.33, 2.1, 2.18, "#5A4230")
    v.face([(2.35, 1.6, 1.7), (2.35, 1.95, 1.7), (2.95, 1.95, 0), (2.95, 1.6, 0)], ["#A57A4E", "#5A4230"])
    for i in range(5):  # steps
        share = i / 5 + 0.1
        x, z = 2.35 + 0.6 * share, 1 - share
        v.face([(x, 1.6, 1.7 * z), (x, 1.95, 1.7 * z), (x + 0.04, 1.95, 1.6 * z), (x + 0.04, 1.6, 1.6 * z)], "#2B1E15", False)
    v.box(0.9, 2.5, 0.6, 0.4, 0.3, SAND)

def greenhouse(v):
    v.floor(0.05, 0.05, 2.9, 2.9, 0.02, up("#5E4634"))
    v.box(0.2, 0.15, 2.6, 1.35, 0.22, TIMBER)
    v.glow(1.5, 1, 0.4, 2.3, "#FFD27A", flat=0.7)
    low, high, ridge, top = 0.22, 0.95, 0.82, 1.5
    v.left(0.2, 2.8, 1.5, low, high, ["#D9F5C4E6", "#7FB88AD9"], True)
    v.right(0.15, 1.5, 2.8, low, high, ["#6FA88AE6", "#2F5C4CE6"], True)
    for i in range(6):
        v.sketch(0.44 + i * 0.42, 1.5, 0.5,
                 poly("0,12 -12,2 -9,-9 -2,-5 1,-16 5,-3 12,-5 13,6", ["#6FAF45", "#2F6A30"], 4, ink=v.ink * 0.5))
    v.face([(0.14, ridge, top), (2.86, ridge, top), (2.86, 0.1, high), (0.14, 0.1, high)], "#8FC4A8")
    v.face([(2.8, 0.15, high), (2.8, 1.5, high), (2.8, ridge, top)], "#3F7260")
    v.face([(0.14, ridge, top), (2.86, ridge, top), (2.86, 1.56, high - 0.04), (0.14, 1.56, high - 0.04)],
           ["#F4FFDDE6", "#A6DCA4E6"])
    for i in range(8):
        x = 0.14 + i * 2.72 / 7
        v.face([(x - 0.025, ridge, top), (x + 0.035, ridge, top), (x + 0.035, 1.56, high - 0.04), (x - 0.025, 1.56, high - 0.04)],
               "#FFF8E8", False)
        v.left(x - 0.02, x + 0.03, 1.5, low, high, "#E6DCC4")
    for bed in range(3):
        y = 1.72 + bed * 0.42
        v.floor(0.25, y, 2.5, 0.26, 0.05, "#3A2A1E", False)
        for i in range(8):
            leaf = ("#7FBF4A", "#A8D66E", "#5C9C35")[(i + bed) % 3]
            ripe = oval(-5, -8, 10, 10, ["#FF8A5C", "#D23A25"]) if bed == 1 and i % 2 else None
            v.sketch(0.42 + i * 0.31, y + 0.13, 0.06,
                     poly("0,6 -13,-2 -11,-11 -3,-7 0,-17 4,-7 12,-11 12,-1", [leaf, dim(leaf, 0.55)], 4, ink=v.ink * 0.7),
                     poly("-2,-1 -1,-12 1,-2", "#FFFFFF40"), ripe)

def water_tower(v):
    iron = "#4E5C64"
    v.shade(0.5, 0.5, 2, 2)
    for x, y in ((0.75, 0.75), (2.25, 0.75), (0.75, 2.25)):
        v.pole(x, y, 0, 1.9, 0.14, iron)
    v.pole(0.75, 2.25, 0.2, 1.7, 0.07, iron, (1.5, 0))
    v.pole(2.25, 2.25, 0.2, 1.7, 0.07, iron, (-1.5, 0))
    v.pole(2.25, 2.25, 0.2, 1.7, 0.07, "#3A474F", (0, -1.5))
    v.pole(2.25, 2.25, 0, 1.9, 0.14, iron)
    v.tank(1.5, 1.5, 0.95, 1.9, 0.15, TIMBER, bands=0)
    v.tank(1.5, 1.5, 0.82, 2.05, 1.45, "#7FA0AE", cone=0.65)
    v.sketch(1.5, 1.5, 2.6, group(-39, 12, PICTURES["water"](), scale=0.44))
    v.box(2, 2.35, 0.6, 0.45, 0.5, BLUE_STEEL)
    v.pole(1.5, 1.5, 0, 1.9, 0.12, "#8FA9B2")

def power_house(v):
    v.shade(0.1, 0.2, 2.8, 2.6)
    v.box(0.2, 0.4, 1.7, 1.7, 1.05, "#7C6A4A", ribs=0.35)
    v.window(v.left, 0.45, 0.95, 2.1, 0.4, 0.8)
    v.left(1.2, 1.65, 2.1, 0, 0.85, "#23292E")
    v.left(1.25, 1.6, 2.1, 0.45, 0.75, "#F6C84F")
    v.gable(0.2, 0.4, 1.7, 1.7, 1.05, 0.4, "#5B6E77", "#7C6A4A")
    solar_panels(v, 0.35, 0.48, 0.43, 1.32, 2.05, 1.42, 1.1)
    v.pole(2.3, 0.8, 0, 3.3, 0.14, "#B9C4C8")
    wing = poly("-5,0 -10,-24 -2,-84 6,-26 5,0", ["#FFE6C4", "#8FA3AC"], ink=v.ink)
    v.sketch(2.3, 0.8, 3.3, [group(0, 0, wing, rot=turn) for turn in (15, 135, 255)], circle(0, 0, 9, "#38474F", ink=v.ink))
    for i, color in enumerate((AMBER, BLUE_STEEL, AMBER)):
        v.box(2.1, 1.2 + i * 0.5, 0.55, 0.38, 0.5, color)
    v.box(0.4, 2.4, 1.2, 0.4, 0.3, "#38474F")

def landing_place(v):
    v.floor(0.1, 0.1, 2.8, 2.8, 0.03, up("#4E5A60"))
    r = 1.69 * CELL
    v.sketch(1.5, 1.5, 0.03, oval(-r, -r * FLAT, 2 * r, 2 * r * FLAT, None, line=["#F6C84F", 0.13 * CELL]))
    v.box(1.05, 1.05, 0.9, 0.9, 0.75, SAND)
    v.left(1.4, 1.6, 1.95, 0, 0.75, "#5E3B18")
    v.left(1.05, 1.95, 1.95, 0.5, 0.6, "#5E3B18")
    v.sketch(1.5, 1.5, 0.75, beam(0, 0, -52, -74, 2.5, "#23292E"), beam(0, 0, 52, -74, 2.5, "#23292E"),
             poly(arc(0, -72, 62, 52, 180, 360, 14), [90, "#FFC073", "#E0701E", "#7E3F14"], ink=v.ink),
             poly([(-20, -72)] + arc(0, -72, 24, 50, 180, 360, 10), "#F4E3BC"))
    for x, y in ((0.2, 0.2), (2.6, 0.2), (0.2, 2.6), (2.6, 2.6)):
        v.box(x, y, 0.2, 0.2, 0.25, "#C2402E")
        v.glow(x + 0.1, y + 0.1, 0.3, 0.7, "#FF7A55")

def ruin(v):
    v.floor(0.1, 0.1, 2.8, 2.8, 0.02, up("#4A4038"))
    v.shade(0.3, 0.3, 2.4, 2.2)
    broken = ((0.3, 0), (0.3, 1.7), (0.9, 1.3), (1.3, 1.6), (1.8, 0.8), (2.3, 1), (2.6, 0.3), (2.6, 0))
    v.face([(x, 0.3, z) for x, z in broken], lit("#8E6A58"))
    v.face([(0.3, y, z) for y, z in ((0.3, 0), (0.3, 1.7), (1, 1.2), (1.5, 1.4), (2.2, 0.5), (2.5, 0))], dark("#A07A66"))
    v.left(0.9, 1.25, 0.32, 0.4, 0.85, FRAME)
    chance = random.Random(4)
    for _ in range(13):
        v.box(chance.uniform(0.4, 2.2), chance.uniform(0.5, 2.3), chance.uniform(0.25, 0.55), chance.uniform(0.25, 0.5),
              chance.uniform(0.12, 0.5),
              chance.choice([BRICK, "#7A7268", "#6E6258", RUST]))
    v.pole(1.2, 1.2, 0.2, 1.3, 0.09, TIMBER, (0.9, 0.2))
    v.pole(1.9, 1.9, 0.1, 1, 0.08, GREY, (-0.6, 0.1))

def building_site(v):
    v.floor(0.1, 0.1, 2.8, 2.8, 0.02, up("#6E5640"))
    v.shade(0.3, 0.3, 2.3, 2.3)
    v.box(0.5, 0.5, 2, 1.8, 0.5, "#8A8378")
    v.box(0.5, 0.5, 2, 0.2, 1, TIMBER, 0.5)
    v.box(0.5, 0.7, 0.2, 1.6, 0.6, TIMBER, 0.5)
    for x, y in ((0.35, 2.45), (1.5, 2.45), (2.65, 2.45), (2.65, 1.3), (2.65, 0.3)):
        v.pole(x, y, 0, 2.3, 0.09, PINE)
    for z in (0.9, 1.8):
        v.pole(0.35, 2.45, z, z, 0.08, PINE, (2.3, 0))
        v.pole(2.65, 2.45, z, z, 0.08, TIMBER, (0, -2.15))
    v.box(0.4, 2.25, 2.2, 0.3, 0.06, "#D8A768", 1.2)
    v.pole(0.5, 2.5, 0, 1.8, 0.06, PINE, (1, 0))
    v.left(0.5, 1.3, 2.52, 0.35, 0.75, "#F6C84F", True)
    v.box(1.9, 2.7, 0.7, 0.25, 0.25, "#D8A768")

BUILDINGS = {draw.__name__: draw for draw in (bunkhouse, town_hall, depot, infirmary, training_yard, scrapworks, workshop,
                                              scouts_post, greenhouse,
                                              water_tower, power_house, landing_place, ruin, building_site)}

def extent(items, x=0, y=0):
    """Left, top, right and bottom of what is drawn; light does not count."""
    boxes = []
    for item in items:
        if item.get("spill") or "rot" in item and "kids" in item:
            continue
        if "pts" in item:
            boxes.append((x + min(item["pts"][::2]), y + min(item["pts"][1::2]), x + max(item["pts"][::2]),
                          y + max(item["pts"][1::2])))
        elif "kids" in item:
            boxes.append(extent(item["kids"], x + item["at"][0], y + item["at"][1]))
        else:
            left, top, w, h = item["at"]
            boxes.append((x + left, y + top, x + left + w, y + top + h))
    lefts, tops, rights, bottoms = zip(*boxes)
    return min(lefts), min(tops), max(rights), max(bottoms)

def building(kind, w, h, margin=10):
    """Fits into the middle of a place of this size."""
    def drawn(ink):
        view = Slanted(ink)
        BUILDINGS[kind](view)
        return view.items
    left, top, right, bottom = extent(drawn(0))
    if kind == "power_house":
        top -= 84  # its wings
    scale = min((w - 2 * margin) / (right - left), (h - 2 * margin) / (bottom - top))
    ink = max(2.4, min(w, h) / 100) / scale
    return group(w / 2 - scale * (left + right) / 2, h / 2 - scale * (top + bottom) / 2, drawn(round(ink, 2)),
                 scale=round(scale, 3))
