"""A weapon for keeps, with what it can do and what it cost before."""
from kit import *

movie = Movie("UI/Global_CardModal_Offer.swf")

def saving(x, y):
    points = rounded(star_points(0, 0, 108, 90, 14), 3)
    return clip("saving_star", x, y, poly([(px, py + 8) for px, py in points], "#00000066"),
                poly(points, ["#F1604A", "#B2321F"], ink=7), oval(-77, -77, 154, 154, None, line=["#FFC0A0", 4]), rot=9)

@movie.symbol
def Global_CardModal_Offer():
    h = 1250
    was = [clip("old_icn", 56, 1122, icon("gem", 34, 34, 68, on="gems"), icon("coin", 34, 34, 68, on="sh"),
                icon("coins", 34, 34, 68, on="cs"), icon("war_coin", 34, 34, 68, on="ca"), size=(68, 68),
                frames=["gems", "sh", "cs", "ca"]),
           text("old_txt_amount", 130, 1118, 160, 76, "head 72", "#C5CECE", "left middle", sample="225"),
           clip("old_line", 48, 1154, rect(0, 0, 232, 9, INK, 4, rot=-5), rect(2, 2, 228, 5, "#FF7A5C", 2, rot=-5))]
    return symbol(900, h, bounds(900, h), burst(450, 330, 460, 22, "#FFD98A", "40"), glow(450, 330, 820, 640, "#FFC765"),
                  clip("anchor_sh", 66, 66, scale=1.2), saving(770, 534),
                  text("saving_txt", 690, 495, 160, 78, "head 72", "#FFF3D8", edge="no", sample="-33%"),
                  text("confirm_txt", 44, 650, 812, 100, "head 100", sample="IT SERVED YOU WELL"),
                  text("info_txt", 60, 756, 780, 100, "main 42", "#D5DCD8", lines=True, sample="Eight pellets a shot. Keep it."),
                  stat_tile("stat0", 44, 888, 394, "Power", "86"), stat_tile("stat1", 462, 888, 394, "Ammunition", "8", sign="magazine"),
                  was, anchor("alone_btn", 183, 1038, 534, 192), # where it stands without a former price
                  price_button("buy_btn", 322, 1038, 534, 192, "yes", "MAKE IT YOURS", "150", "gem", line=72))
