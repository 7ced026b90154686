"""A pit between stands full of people, under floodlights: where players meet."""
import random

from kit.colors import *
from kit.items import *
from kit.scenery import crow, ruin, sides, stars_above

def crowd(chance, y, size, left, right, color, rim):
    out = []
    x = left
    while x < right:
        s = size * chance.uniform(0.85, 1.15)
        up = chance.uniform(-6, 6)
        out += [poly([(x - s, y + s * 2.2), (x - s * 0.8, y + s * 0.9 + up), (x + s * 0.8, y + s * 0.9 + up),
                      (x + s, y + s * 2.2)], color, 4), oval(x - s * 0.55, y - s * 0.5 + up, s * 1.1, s * 1.25, color),
                oval(x - s * 0.5, y - s * 0.5 + up, s * 0.7, s * 0.5, rim, alpha=0.55)]
        if chance.random() < 0.22:  # an arm up, now and then with a torch
            reach = x + s * chance.choice([-0.9, 0.9])
            out.append(beam(reach, y + s + up, reach + chance.uniform(-4, 4), y - s * 1.5 + up, s * 0.36, color))
            if chance.random() < 0.4:
                out += [glow(reach, y - s * 1.9 + up, 70, 70, "#FFA03C"),
                        poly([(reach - 5, y - s * 1.4 + up), (reach, y - s * 2.7 + up), (reach + 6, y - s * 1.4 + up)],
                             "#FFC765", 2)]
        x += s * 1.75
    return out

def floodlight(x, y, foot, to):
    """A mast with six lamps; `to`: the point that it lights."""
    cone = poly([(x - 60, y + 20), (x + 60, y + 20), (to[0] + 230, to[1]), (to[0] - 230, to[1])],
                ["#FFF0C459", "#FFE2A024", "#FFE2A000"])
    frame_ = [beam(x - 14, foot, x - 8, y, 8, "#1B252C"), beam(x + 14, foot, x + 8, y, 8, "#1B252C"),
              [beam(x - 13, py, x + 13, py - 34, 4, "#1B252C") for py in range(int(y) + 60, int(foot), 40)]]
    lamps = [[circle(x - 42 + i * 42, y - 18 + j * 36, 16, ["#FFFDF0", "#FFD98A"], ink=4) for i in range(3)] for j in range(2)]
    return [cone, frame_, rect(x - 68, y - 42, 136, 84, ["#3E4E58", "#222E35"], 8, ink=5), lamps,
            glow(x, y, 420, 340, "#FFE2A0", 0.9)]

def arena():
    """Fills the upper 700 units of a screen."""
    chance = random.Random(8)
    sky = [wide(-400, 1120, ["#0B1720", "#10222E", "#27414E", "#6E5A52", "#C27A42"]),
           stars_above(chance, 40, -380, 1460, 0, 260)]
    town = [ruin(chance, x, 520, w, h, ["#33454F", "#4A4A4A"], "#1D2A32", b)
            for x, w, h, b in ((-380, 150, 300, 0), (-200, 120, 220, 30), (-60, 130, 330, -50), (110, 110, 230, 0),
                               (250, 120, 270, 40), (700, 130, 260, -40), (860, 110, 310, 0), (1000, 140, 240, 40),
                               (1170, 130, 330, 0), (1320, 150, 260, -40))]
    stands = [poly([(-400, 390), (210, 438), (870, 438), (1480, 390), (1480, 720), (-400, 720)], ["#3E5058", "#1E2A31"]),
              crowd(chance, 404, 15, -390, 1480, "#2C3A42", "#FFCF94"), wide(446, 5, "#4E616B"),
              crowd(chance, 462, 19, -390, 1480, "#202C33", "#FFC98A"), wide(508, 5, "#42545F"),
              crowd(chance, 526, 23, -390, 1480, "#141D23", "#F0A566")]
    pit = [oval(-60, 520, 1200, 330, ["radial", "#FFD48A", "#C98A4A99", "#6E4A2E00"], alpha=0.75)]
    return [sky, town, crow(420, 330, 0.8), crow(640, 306, 0.6), stands, floodlight(96, 330, 560, (430, 640)),
            floodlight(984, 330, 560, (650, 640)), pit, wide(520, 200, ["#0D131700", "#0D1317B3"]), sides(-400, 1120)]
