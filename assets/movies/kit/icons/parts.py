"""What several icons show, and their register. An icon is a function that draws on 96 x 96 units: one to eight parts,
each with an ink line of 5 inside its edge, a gradient of two tones and one light facet at the upper left."""
from kit.colors import *
from kit.items import *

PICTURES = {}

def picture(function):
    assert function.__name__ not in PICTURES, f"there are two pictures called {function.__name__}"
    PICTURES[function.__name__] = function
    return function

def star(x=48, y=48, size=96):
    """With five facets, lit from the left."""
    corners = star_points(48, 51, 48, 25)
    outline = rounded(corners, [8, 0] * 5)
    inside = [(48 + (px - 48) * 0.86, 51 + (py - 51) * 0.86) for px, py in outline]
    facets = [poly([corners[i], corners[i + 1], (48, 51)], "#B8701480") for i in range(0, 10, 2)]
    return group(x - size / 2, y - size / 2,
                 poly(outline, ["#FFE486", "#F0A92E"], ink=6) | {"line": ["#5A3508", 6]},
                 masked(poly(inside, "#fff"), facets, poly([corners[0], corners[9], (48, 51)], GLINT)),
                 scale=size / 96)

def man(x, y, size, coat, skin="#E3B68C", hair="#4A3424"):
    return group(x, y,
                 poly("-34,44 -30,14 -12,4 12,4 30,14 34,44", coat, 9, ink=5),
                 oval(-19, -38, 38, 44, skin, ink=5),
                 poly(arc(0, -17, 19, 21, 180, 360) + [(16, -18), (4, -24), (-16, -16)], hair, ink=5), scale=size)

def drop(x, y, size, fill):
    return group(x, y, poly("0,-44 26,2 22,26 0,36 -22,26 -26,2", fill, 10, ink=5 / size), scale=size)

def cartridge(x, y, size=1, rot=0):
    return group(x, y,
                 poly("-11,-12 -9,-30 0,-44 9,-30 11,-12", ["#F2A06A", "#A6522C"], 3, ink=5),
                 rect(-12, -14, 24, 48, GOLD, 3, ink=5),
                 rect(-7, -8, 5, 34, "#FFFFFF80", 2),
                 rect(-14, 30, 28, 11, GOLD, 3, ink=4), scale=size, rot=rot)

def chevron(top, fill, ink=5, width=76):
    """Pointing up: a rank, a level."""
    left, right = 48 - width / 2, 48 + width / 2
    return poly([(left, top + 26), (48, top), (right, top + 26), (right, top + 45), (48, top + 20), (left, top + 45)],
                fill, 3, ink=ink)
