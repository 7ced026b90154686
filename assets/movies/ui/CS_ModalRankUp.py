"""A villager is trained for his next star."""
from kit import *

movie = Movie("UI/CS_ModalRankUp.swf")

@movie.symbol
def ModalRankUp():
    h = 660
    stars_ = clip("stars", 360, 100, [use(f"star_{i}", "star_states", 44 + i * 98, 40, scale=0.95) for i in range(5)],
                  size=(500, 84))
    level_ = [rect(360, 200, 500, 92, "#0D131766", 18), icon("level_up", 416, 246, 74),
              text("max_level_text", 466, 200, 384, 92, "main 34", "#B5E57F", "left middle", lines=True,
                   sample="Highest level 20, then 30"), text("health_add_text", 780, 200, 70, 92, "head 56", "#B5E57F",
                                                             show=False)]
    time_ = clip("time_left", 360, 308, rect(0, 0, 500, 92, "#0D131766", 18), icon("clock", 56, 46, 68),
                 text("time_left_text", 106, 0, 380, 92, "head 56", align="left middle", sample="6H 30M"), size=(500, 92))
    return symbol(900, h, bounds(900, h), clip("worker_info_anchor", 74, 96, scale=0.94),
                  only_sample(rect(56, 100, 260, 300, "#0D131766", 18), sample_person(76, 130, 220, 266, "welder")), stars_,
                  level_, time_, price_button("heal_btn", 200, 464, 500, 152, "go", "TRAIN", "3", "gem"))
