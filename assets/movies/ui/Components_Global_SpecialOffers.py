"""Banners over the first offer of each mode: a crate, and what it holds."""
from kit import *
from kit.loot import crate

movie = Movie("UI/Components_Global_SpecialOffers.swf")

def banner_of(tone, sign):
    """Code fits it into the window's width."""
    w, h = 840, 320
    t = TONES[tone]
    ground = [rect(0, 0, w, h, INK, 20), rect(4, 4, w - 8, h - 8, t.rim, 16), rect(4, 8, w - 8, h - 12, [t.bottom, t.side], 16)]
    light = masked(rect(4, 8, w - 8, h - 12, "#fff", 16), burst(w / 2, h / 2 + 20, 640, 20, t.rim, "66"),
                   glow(w / 2, h / 2, 620, 420, "#FFF0C4"))
    things = [large_icon(sign, w / 2 + side * 270, h / 2 + 14, 170) for side in (-1, 1)]
    return symbol(w, h, ground, light, things, thinner([crate(w / 2, h - 34, "standard", 0.66)], 1), mouse=False)

@movie.symbol
def SpecialOffer_CA_NewUser():
    return banner_of("no", "tags")

@movie.symbol
def SpecialOffer_CS_NewUser():
    return banner_of("yes", "parts")

@movie.symbol
def SpecialOffer_SH_NewUser():
    return banner_of("info", "parts")
