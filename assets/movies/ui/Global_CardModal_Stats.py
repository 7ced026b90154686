"""Everything a card can do, in two columns of figures."""
from kit import *

movie = Movie("UI/Global_CardModal_Stats.swf")

STATS = [("Health", "1,240", "heart"), ("Damage", "86", "damage"), ("Targets", "Ground", "targets"),
         ("Reach", "4.5", "reach"), ("Speed", "Slow", "speed"), ("Hit speed", "1.2 s", "damage_rate"),
         ("Deploy time", "1 s", "deploy_time"), ("Critical hits", "8%", "critical"), ("Area", "2.5", "radius"),
         ("Shield", "120", "shield")]

def page(h, *kids):
    stats = [stat_row(f"stat{i}", 0, i * 76, 820, label, value, sign=sign) for i, (label, value, sign) in enumerate(STATS)]
    return symbol(900, h, bounds(900, h), text("info_txt", 60, 80, 780, 110, "main 34", "#C5D0D0", lines=True,
                                               sample="Goes for buildings and cuts them open."),
                  clip("stats", 40, 208, stats, size=(820, 760)), kids)

@movie.symbol
def Global_CardModal_Stats():
    return page(1010)

@movie.symbol
def Global_CardModal_VantorStats():
    """With what only this leader can do."""
    special = clip("special", 40, 984, lit_panel(0, 0, 820, 230, 20),
                   clip("card_anchor", 24, 30, only_sample(icon("rage", 80, 80, 150)), size=(160, 160), mid=True),
                   text("special_txt", 204, 20, 590, 60, "head 56", LAMP, "left middle", sample="LANTERN LIGHT"),
                   text("specialdescrip_txt", 204, 84, 590, 130, "main 34", align="left top", lines=True,
                        sample="Those beside him hit harder as long as his lamp burns."), size=(820, 230))
    return page(1250, special)
