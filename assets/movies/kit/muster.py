"""Foster Locke and his people as whole figures, 500 units high without their hats, feet at 0, 0."""
import math

from kit.colors import *
from kit.items import *
from kit.portraits import PORTRAITS
from kit.settlement import GUSTS, gust, settlement
from kit.speakers import locke_head
from kit.title import lantern
from kit.weapons import weapon_picture

def on_feet(x, y, size, *items):
    return group(x, y, oval(-120, -22, 240, 44, ["radial", "#000000B3", "#00000000"]), group(-80, -500, *items), scale=size)

def legs(fill, boots):
    left = poly("32,290 82,290 72,444 28,444", fill, 6, ink=5)
    boot = poly("26,426 74,426 76,500 8,500 8,484 26,472", boots, 5, ink=5)
    shade = poly("58,296 80,296 70,424 54,424", "#0000002E")
    return [[item | {"pts": [160 - c if i % 2 == 0 else c for i, c in enumerate(item["pts"])]}, item] for item in (left, shade, boot)]

def trunk(coat, buckle=STEEL):
    return [poly("38,116 122,116 150,138 146,230 134,318 26,318 14,230 10,138", coat, 14, ink=5),
            poly("98,122 143,140 141,230 130,312 94,312", "#0000002E"), poly("18,142 40,124 56,122 34,150 26,226 19,226", "#FFFFFF40"),
            rect(21, 262, 118, 24, ["#6E4A2C", "#3A2414"], 4, ink=5), rect(68, 260, 26, 28, buckle, 4, ink=4)]

def hand(x, y):
    return circle(x, y, 14, ["#A9774A", "#6A4526"], ink=5)

FIGHTERS = {"guard": (["#D27A2C", "#7A4018"], ["#5A5448", "#302C24"], "rifle"),
            "welder": (["#8A6848", "#463122"], ["#4F6470", "#26343D"], "shotgun"),
            "medic": (["#E9DFC8", "#978B6E"], ["#56707A", "#2A3A42"], "submachine_gun"),
            "scout": (["#6E9A5A", "#34552E"], ["#6A5A48", "#362C22"], "rifle")}

def blinking(y, frames, *eyes):
    """Once in so many frames they are shut for a tenth of a second: a dark line at their middle."""
    shut, open_ = {"scale": [1, 0.2], "tint": INK}, {"scale": [1, 1], "tint": "#FFFFFF"}
    return living(0, y, frames, lambda t: shut if t * frames > frames - 4.5 else open_, group(0, -y, *eyes))

def fighter(x, y, size, who, flip=1, blinks=0):
    """One of his people, the weapon across the chest. `blinks`: every so many frames."""
    coat, trousers, weapon = FIGHTERS[who]
    upper = ["8,140 36,126 46,190 42,256 10,262 -6,206", "152,140 124,126 114,190 118,256 150,262 166,206"]
    lower = ["4,244 20,226 66,238 66,262 20,266", "156,240 146,222 102,196 94,218 138,258"]
    _, *collar, eyes, brow, other_brow, nose, hair = PORTRAITS[who]()
    if blinks:
        eyes = blinking(69, blinks, eyes)
    figure = [legs(trousers, ["#6E4A2C", "#33200F"]), trunk(coat), [poly(points, coat, 12, ink=5) for points in upper],
              weapon_picture(weapon, 78, 226, 216, rot=24), [poly(points, coat, 8, ink=5) for points in lower], hand(68, 250), hand(98, 206),
              collar, eyes, brow, other_brow, nose, hair]
    return on_feet(x, y, [size * flip, size], *figure)

def swing(t):
    """Twice to and fro, ever less."""
    return {"rot": 4.5 * (1 - gust(t)) * math.sin(4 * math.pi * gust(t))}

def locke(x, y, size, lives=False):
    """`lives`: he blinks, and the wind plays with his lantern."""
    coat, fur = ["#D0493A", "#7C221A"], ["#EFE1C6", "#A8946C"]
    tails = poly("22,290 138,290 166,452 112,462 90,330 70,330 48,462 -6,452", ["#A83526", "#571610"], 8, ink=5)
    lamp_arm = [poly("14,140 42,128 46,184 -40,226 -56,196", coat, 10, ink=5), rect(-62, 196, 20, 38, fur, 6, ink=4, rot=-24)]
    gun_arm = [poly("148,140 120,128 116,176 164,246 188,230 178,196", coat, 10, ink=5), rect(160, 224, 32, 18, fur, 6, ink=4, rot=-38)]
    lamp = lantern(0, 0, 0.36)
    *neck, (eye, other_eye, *face), beard, hat = locke_head()
    eyes = [eye, other_eye]
    if lives:
        lamp = living(0, 0, GUSTS, swing, lamp)
        eyes = blinking(392, 164, eyes)
    head = 0.3
    return on_feet(x, y, size,
                   glow(-68, 300, 520, 520, "#FFB84D"), tails, legs(["#5F7C8E", "#2E4250"], ["#8A5A34", "#432812"]), trunk(coat, GOLD),
                   poly("76,150 84,150 86,258 74,258", "#2A0B0880"), [oval(x, y, 11, 11, GOLD, 3) for y in (186, 216, 244) for x in (54, 96)],
                   lamp_arm, group(-68, 216, lamp), hand(-66, 222), gun_arm, weapon_picture("sniper", 186, 322, 350, rot=90), hand(184, 244),
                   poly("24,132 50,106 110,106 136,132 112,170 80,150 48,170", fur, 12, ink=5),
                   group(80 - 600 * head, 130 - 640 * head, thinner([neck, eyes, face, beard, hat], 2), scale=head))

def muster():
    """All of them before the open gate, on 1080 x 1920 units: the ground lies between 860 and 1010."""
    rig = group(736, 486, thinner(PORTRAITS["war_rig"](), 0.46), scale=2.5)
    return [group(0, -400, settlement(horde=False, lives=True), spill=True), wide(1480, 900, INK),
            oval(720, 890, 460, 70, ["radial", "#000000B3", "#00000000"]), rig,
            fighter(104, 944, 0.8, "scout", blinks=148), fighter(266, 926, 0.78, "welder", -1, blinks=260),
            fighter(748, 918, 0.77, "medic", -1, blinks=212), locke(524, 988, 1.04, lives=True)]
