"""Large pictures and everything that is drawn for cards."""
from kit import *
from kit.buildings import building
from kit.portraits import PORTRAITS
from kit.settlement import settlement
from kit.speakers import azara, locke, mara
from kit.weapons import WEAPONS, weapon_picture
from models.buildings import BUILDINGS

movie = Movie("UI/Pictures.swf")

@movie.symbol
def Settlement():
    return symbol(1080, 1920, settlement())

@movie.symbol
def People():
    kids = [group(40 + i % 5 * 204, 40 + i // 5 * 240, draw(), text("", 0, 186, 160, 34, "main 24", QUIET, say=name))
            for i, (name, draw) in enumerate(PORTRAITS.items())]
    kids += [[weapon_picture(name, 200 + i % 3 * 340, 1100 + i // 3 * 170, 320)] for i, name in enumerate(WEAPONS)]
    return symbol(1080, 1920, rect(0, 0, 1080, 1920, ["#1D2A33", "#121A20"]), kids)

@movie.symbol
def Buildings():
    kids = []
    for i, name in enumerate(BUILDINGS):
        x, y = 40 + i % 3 * 338, 24 + i // 3 * 374
        kids += [well(x, y, 324, 300), group(x, y, building(name, 324, 300)),
                 text("", x, y + 306, 324, 40, "head 42", say=name.replace("_", " "))]
    return symbol(1080, 1920, rect(0, 0, 1080, 1920, PANEL), kids)

@movie.symbol
def Speakers():
    return symbol(1080, 1920, rect(0, 0, 1080, 1920, ["#2D4A5A", "#18232A"]), group(-60, 60, mara(), scale=0.56),
                  group(480, 60, azara(), scale=0.56), group(200, 1000, locke(), scale=0.62))
