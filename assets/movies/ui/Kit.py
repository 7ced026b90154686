"""What all movies take from one place: every icon under its own name, stars, dots of attention."""
from kit import *
from kit.icons import PICTURES
from kit.icons.parts import star

movie = Movie("UI/Kit.swf")

for name, draw in PICTURES.items():
    movie.symbols[name] = symbol(96, 96, draw(), mid=True)

@movie.symbol
def star_states():
    """One star of a row. The last one won jumps in."""
    outline = rounded(star_points(48, 51, 48, 25), [8, 0] * 5)
    return symbol(96, 96,
                  poly(outline, "#141D23", on="star_empty") | {"line": ["#4A5A63", 5]},
                  poly(outline, "#3A3020", on="star_pending") | {"line": ["#F6C84F", 5]},
                  clip("", 0, 0, star(), size=(96, 96), mid=True, on=["star_full", "star_fill"],
                       keys={"star_fill": {"scale": 2.2, "alpha": 0}, "star_fill+7": {"scale": 0.9, "alpha": 1},
                             "star_fill.": {"scale": 1}}),
                  mid=True, frames=["star_empty", "star_full", "star_pending", "star_fill 12"])

@movie.symbol
def small_star_states():
    """The same with fewer corners, for lists that show hundreds of them."""
    around, inside = star_points(48, 51, 48, 25), star_points(48, 51, 35, 17)
    def plain(label, edge, fill):
        return [poly(around, edge, on=label), poly(inside, fill, on=label)]
    return symbol(96, 96, plain("star_empty", "#4A5A63", "#141D23"), plain("star_pending", "#F6C84F", "#3A3020"),
                  clip("", 0, 0, poly(around, INK), poly(inside, ["#FFE58A", "#F3A92C"]), size=(96, 96), mid=True,
                       on=["star_full", "star_fill"],
                       keys={"star_fill": {"scale": 2.2, "alpha": 0}, "star_fill+7": {"scale": 0.9, "alpha": 1},
                             "star_fill.": {"scale": 1}}),
                  mid=True, frames=["star_empty", "star_full", "star_pending", "star_fill 12"])

def attention(sign):
    """A red dot. It hops once when it first appears."""
    dot = clip("cta_dot", 0, 0,
               oval(-3, 1, 50, 52, "#00000059"), oval(0, 0, 44, 44, INK), oval(4, 4, 36, 36, ["#FF8163", "#D23A25"]),
               oval(11, 6, 22, 9, "#FFFFFF59"), sign, size=(44, 44), mid=True,
               keys={"animated": {"scale": 0.2}, "animated+6": {"scale": 1.5}, "animated+12": {"scale": 0.9},
                     "animated.": {"scale": 1}})
    return symbol(44, 44, dot | {"on": ["on", "animated"]}, mid=True, frames=["init", "on", "off", "animated 18"],
                  mouse=False)

@movie.symbol
def cta():
    return attention([poly("18,11 26,11 25,25 19,25", "#FFF"), oval(18, 27.5, 8, 8, "#FFF")])

@movie.symbol
def cta_count():
    """For buttons whose dot carries a number."""
    return attention(text("txt", 2, 0, 40, 45, "head 34", "#FFF"))
