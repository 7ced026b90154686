"""Icons of items, weapons and armor: data name them for several movies."""
from kit import *
from kit.icons import PICTURES
from kit.weapons import PAINTS, WEAPONS, weapon_picture


def sign(picture):
    return symbol(96, 96, icon("UI/Kit.swf:" + picture, 48, 48, 96), mid=True)

def add_icons(movie):
    for name in PICTURES:
        movie.symbols[name] = sign(name)
    for name in WEAPONS:
        for paint in ["", *PAINTS]:
            drawing = weapon_picture(name + ("/" + paint if paint else ""), 70, 76, 150, rot=-32)
            symbol_name = "_".join(["weapon", name] + ([paint] if paint else []))
            movie.symbols[symbol_name] = symbol(140, 152, drawing, mid=True)

def add_large_weapons(movie):
    """The same, upright and as wide as a card."""
    for name in WEAPONS:
        for paint in ["", *PAINTS]:
            symbol_name = "_".join(["large_weapon", name] + ([paint] if paint else []))
            movie.symbols[symbol_name] = symbol(404, 156, weapon_picture(name + ("/" + paint if paint else ""), 202, 78, 404),
                                                mid=True)
