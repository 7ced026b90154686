"""A wounded villager is made whole."""
from kit import *

movie = Movie("UI/CS_ModalHealing.swf")

@movie.symbol
def ModalHealing():
    h = 620
    gain = [rect(360, 100, 500, 132, "#0D131766", 18), icon("heart", 428, 166, 92),
            text("health_add_text", 490, 100, 350, 132, "head 88", "#B5E57F", "left middle", sample="+60")]
    time_ = clip("time_left", 360, 250, rect(0, 0, 500, 108, "#0D131766", 18), icon("clock", 68, 54, 76),
                 text("time_title_text", 130, 8, 350, 38, "main 28", QUIET, "left middle", sample="At most"),
                 text("time_left_text", 130, 40, 350, 62, "head 56", align="left middle", sample="1H 20M"), size=(500, 108))
    return symbol(900, h, bounds(900, h), clip("worker_info_anchor", 80, 96, scale=0.84),
                  only_sample(rect(56, 100, 260, 260, "#0D131766", 18), sample_person(76, 110, 220, 246, "medic")), gain,
                  time_, price_button("heal_btn", 200, 424, 500, 152, "yes", "HEAL", "120", "coin"))
