"""What can be built. An entry that waits to be unlocked is lit; one that is out of reach lies in the dark."""
from kit import *

movie = Movie("UI/BuildMenu.swf")

@movie.symbol
def BuildingListTypes():
    w, h = 1000, 256
    lit = lit_panel(0, 0, w, h) | {"on": "unlockable"}
    off = panel(0, 0, w, h, face=["#202B31", "#1A2328"], rim="#3A474E") | {"on": "locked"}
    picture = clip("building_anchor", 18, 18, only_sample(sample_building(0, 0, 248, 218)), size=(248, 218), mid=True,
                   keys={"locked": {"alpha": 0.4}, "unlocked": {"alpha": 1}, "unlockable": {"alpha": 1}})
    kind = clip("building_type", 350, h - 74, rect(0, 0, 190, 52, INK + "B3", 26), anchor("icon", 6, 4, 44, 44),
                only_sample(icon("wits", 28, 26, 44)), text("txt", 56, 0, 120, 52, "head 34", sample="WITS"), size=(190, 52),
                on="unlocked")
    return symbol(w, h, panel(0, 0, w, h, face=RAISED) | {"on": "unlocked"}, lit, off, well(18, 18, 248, h - 38), picture,
                  clip("building_count_bg", 26, h - 66, rect(0, 0, 92, 42, INK, 10), size=(92, 42), on="unlocked"),
                  text("building_count_text", 26, h - 66, 92, 42, "head 34", sample="1/3", on="unlocked"),
                  text("building_name", 290, 16, 440, 62, "head 56", align="left middle", sample="GREENHOUSE",
                       keys={"locked": {"color": "#8C9AA1"}}),
                  text("building_descr", 290, 82, 420, 92, "main 34", "#C5D0D0", "left top", lines=True,
                       sample="Feeds the settlement, even in winter.", keys={"locked": {"color": "#72828A"}}),
                  anchor("building_resource", 290, h - 76, 56, 56, on="unlocked"),
                  only_sample(icon("food", 318, h - 48, 56)), kind,
                  price_button("buy_btn", w - 258, 78, 236, 112, "yes", "", "1,800", "coin") | {"on": "unlocked"},
                  clip("lock", w - 178, h / 2 - 70, icon("lock", 64, 64, 128), size=(128, 128),
                       on=["locked", "unlockable"]), text("building_lock_text", 290, h - 76, 520, 56, "head 42", POOR,
                                                          "left middle", sample="NEEDS 20 VILLAGERS",
                                                          on=["locked", "unlockable"],
                                                          keys={"unlockable": {"color": LIT_RIM}}),
                  frames=["unlocked", "locked", "unlockable"])

@movie.symbol
def BuildMenu():
    """Below the top bar, down to the lower edge. The list scrolls on until its last entry stands above the hub's bar."""
    ground = clip("", 0, 0, everywhere("#0A101599", hit=True), mouse=True)
    board = panel(-40, 236, 1160, 2400, 28) | {"spill": True}
    head = clip("header", 0, 186, canvas(210, 0, 660, 108), text("title_text", 259, 2, 562, 104, "head 72", DARK,
                                                                 sample="BUILD"),
                icon_button("close_button", 936, 6, 104, "close", share=0.56), size=(1080, 110))
    rows = list_area("scroll", 40, 326, 1000, 1504, rows=["UI/BuildMenu.swf:BuildingListTypes"],
                     grows={"top": 326, "bottom": 90})
    anim = clip("anim", 0, 0, oval(-200, 60, 1480, 900, ["radial", "#FFB45A59", "#FF9A3C1F", "#FF9A3C00"], spill=True,
                                   mouse=False), board, group(0, 236, light_cone(1080, 900), mouse=False), rows,
                lamp(540, 174, 1.15, 900) | {"mouse": False}, head, size=(1080, 1920),
                keys={"open": {"alpha": 0}, "open.": {"alpha": 1}}, **{"//keys": {"open": {"alpha": 1}}})
    return symbol(1080, 1920, ground, anim, frames=["open 8"])
