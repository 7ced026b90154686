"""Something costs more than the player has."""
from kit import *

movie = Movie("UI/Modal_InsufficientFunds.swf")

@movie.symbol
def Modal_InsufficientFunds():
    h = 660
    message = clip("message", 0, 0, clip("icon_anchor", 370, 100, only_sample(icon("coin", 80, 80, 150)), size=(160, 160)),
                   text("txt", 60, 286, 780, 120, "main 42", lines=True, sample="You need 1,200 coins more."),
                   size=(900, 410))
    return symbol(900, h, bounds(900, h), glow(450, 190, 520, 400, "#FFC765"), message,
                  one_of(price_button("btn_hc", 240, 452, 420, 156, "yes", "GET THEM", "60", "gem"),
                         button("btn_shop", 240, 452, 420, 156, "yes", "STORE", "head 56", sign="store", glow=True)))
