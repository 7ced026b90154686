"""Banners over the first offer of each mode."""
from kit import *

movie = Movie("UI/Components_Global_SpecialOffers.swf")

def banner_of(tone, signs):
    """Code fits it into the window's width."""
    w, h = 840, 320
    t = TONES[tone]
    ground = [rect(0, 0, w, h, INK, 20), rect(4, 4, w - 8, h - 8, t.rim, 16), rect(4, 8, w - 8, h - 12, [t.bottom, t.side], 16)]
    light = masked(rect(4, 8, w - 8, h - 12, "#fff", 16), burst(w / 2, h / 2 + 20, 640, 20, t.rim, "66"),
                   glow(w / 2, h / 2, 620, 420, "#FFF0C4"))
    things = [large_icon(sign, w / 2 + (i - 1) * 236, h / 2 + (24 if i != 1 else 6), 180 if i != 1 else 250)
              for i, sign in ((0, signs[0]), (2, signs[2]), (1, signs[1]))]
    return symbol(w, h, ground, light, things, mouse=False)

@movie.symbol
def SpecialOffer_CA_NewUser():
    return banner_of("no", ("gems", "combat", "war_coin"))

@movie.symbol
def SpecialOffer_CS_NewUser():
    return banner_of("yes", ("gems", "town_hall", "coins"))

@movie.symbol
def SpecialOffer_SH_NewUser():
    return banner_of("info", ("gems", "sniper", "cartridges"))
