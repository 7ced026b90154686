"""What a building's next rank brings."""
from kit import *

movie = Movie("UI/CS_ModalBuildingUpgrade.swf")

def gain_row(name, y, sign, title, now, more):
    w, h = 836, 128
    return clip(name, 32, y, row(0, 0, w, h), well(14, 14, h - 28, h - 28, 12),
                anchor("icon_anchor", h / 2 - 39, h / 2 - 39, 78, 78), only_sample(icon(sign, h / 2, h / 2, 78)),
                text("title_text", h + 14, 0, 370, h, "main 42", "#D5DCDA", "left middle", lines=True, sample=title),
                text("current_text", w - 306, 0, 140, h, "head 56", align="right middle", sample=now),
                text("upgrade_text", w - 148, 0, 130, h, "head 56", "#B5E57F", "left middle", sample=more), size=(w, h),
                keys={"hide_stats": {"show": False}, "show_stats": {"show": True}})

@movie.symbol
def UpgradeModal():
    w, h = 900, 660
    return symbol(w, h, bounds(w, h), anchor("building_anchor", 44, 72, 160, 120, mid=True),
                  only_sample(sample_building(44, 72, 160, 120)),
                  text("building_name_text", 220, 78, 390, 100, "head 72", align="left middle",
                       sample="RANK 4"), icon("clock", w - 256, 128, 56),
                  text("time_text", w - 218, 78, 180, 100, "head 56", LAMP, "left middle", sample="15:00"), gain_row("stat_a", 206, "food", "Food an hour", "12", "+3"),
                  gain_row("stat_b", 348, "storage", "Storage", "500", "+100"),
                  price_button("upgrade_btn", 32, 494, w - 64, 144, "go", "UPGRADE", "2,400", "coin"),
                  frames=["show_stats", "hide_stats"])
