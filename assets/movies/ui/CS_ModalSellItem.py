"""A thing from the store room under the lamp, and what it brings."""
from kit import *

movie = Movie("UI/CS_ModalSellItem.swf")

@movie.symbol
def CS_ModalSellItem():
    h = 900
    stage = [burst(450, 320, 400, 18, "#A3E0F5", "3B"), glow(450, 330, 620, 560, "#4DACD2"), oval(210, 478, 480, 74, INK),
             oval(215, 481, 470, 62, ["#7E929B", "#42545F"]), oval(250, 490, 400, 40, ["radial", "#FFE2A0B3", "#FFC76500"])]
    message = clip("message", 0, 0, clip("icon_anchor", 300, 160, only_sample(large_icon("backpack", 150, 156, 300)),
                                         size=(300, 320)), text("txt", 60, 574, 780, 100, "head 56", lines=True,
                                                                sample="Sell this hiking backpack?"), size=(900, 690))
    return symbol(900, h, bounds(900, h), stage, message, price_button("btn_sc", 200, 696, 500, 160, "yes", "SELL", "160",
                                                                       "coin"),
                  not_in_previews(price_button("btn_hc", 200, 696, 500, 160, "yes", "SELL", "5", "gem")))
