"""Waiting for a shooter mission."""
from kit import *
from kit import title

movie = Movie("UI/SH_LoadingScreen.swf")

@movie.symbol
def SH_LoadingScreen():
    x, y = title.LIGHT
    lantern = clip("", 0, 0, group(x, y, glow(0, 0, 1240, 1240, "#FFD58A"), title.beams(), spill=True),
                   title.lantern(540, 430, 1.12), size=(1080, 1920), lay={"bottom": 0})
    def art(*items):
        return clip("", 0, 0, group(0, 0, *items, spill=True), size=(1080, 1920), lay={"bottom": 0})
    words = clip("textfields", 84, 1480, canvas(0, 0, 912, 148),
                 text("text_high", 60, 0, 792, 148, "head 72", DARK, sample="THE DEAD MALL"),
                 text("text_low", 40, 242, 832, 64, "head 42", edge=INK, sample="LOADING: 62%"), size=(912, 306),
                 lay={"bottom": 134})
    return symbol(1080, 1920, everywhere("#0B1620"), art(title.evening()), lantern, art(title.pole(), title.people(), title.foot()),
                  panel(70, 1708, 940, 92, 24) | {"lay": {"bottom": 120}},
                  gauge("progress_bar", 84, 1722, 912, 64, lay={"bottom": 134}), words, hit=True)
