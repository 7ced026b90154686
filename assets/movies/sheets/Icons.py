"""All icons with their names, to choose from."""
from kit import *
from kit.icons import PICTURES

movie = Movie("UI/Icons.swf")

@movie.symbol
def Icons():
    kids = []
    for i, name in enumerate(PICTURES):
        x, y = 40 + i % 12 * 84, 30 + i // 12 * 112
        kids += [icon(name, x + 40, y + 36, 72), text("", x - 2, y + 76, 84, 24, "main 14", QUIET, say=name.replace("_", " "))]
    return symbol(1080, 1920, rect(0, 0, 1080, 1920, ["#1D2A33", "#121A20"]), kids)
