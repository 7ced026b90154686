"""A card for sale, with what it can do and what it cost before."""
from kit import *

movie = Movie("UI/Global_CardModal_Offer.swf")

@movie.symbol
def Global_CardModal_Offer():
    h = 1120
    old = [clip("old_icn", 350, 828, icon("war_coin", 28, 28, 56), size=(56, 56), frames=["sh", "cs", "ca"]),
           text("old_txt_amount", 416, 826, 130, 60, "head 56", QUIET, "left middle", sample="600"),
           rect(340, 854, 190, 6, "#FF8A6E", 3, rot=-4), text("saving_txt", 560, 826, 200, 60, "head 56", "#B5E57F",
                                                              "left middle", sample="-25%")]
    return symbol(900, h, bounds(900, h), burst(450, 330, 420, 18, "#FFD98A", "33"), glow(450, 330, 640, 560, "#FFC765"),
                  clip("anchor_sh", 203, 190, size=(494, 284)), only_sample(icon("sniper", 450, 330, 320)),
                  text("confirm_txt", 60, 496, 780, 72, "head 72", sample="NIGHT RIFLE"),
                  text("info_txt", 60, 570, 780, 60, "main 34", QUIET, sample="Only today, and only one."),
                  stat_row("stat0", 80, 648, 740), stat_row("stat1", 80, 724, 740, "Range", "64", sign="reach"), old,
                  price_button("buy_btn", 200, 906, 500, 156, "yes", "BUY", "450", "war_coin"))
