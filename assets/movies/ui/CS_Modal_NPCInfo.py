"""Somebody who lives here, but takes no orders."""
from kit import *

movie = Movie("UI/CS_Modal_NPCInfo.swf")

@movie.symbol
def CS_Modal_NPCInfo():
    h = 900
    content = clip("content", 0, 0, text("occinfo_txt", 60, 596, 560, 60, "head 56", LAMP, "left middle", sample="TEACHER"),
                   text("agenum_txt", 620, 596, 220, 60, "main 34", QUIET, "right middle", sample="61 years"),
                   text("info_txt", 60, 668, 780, 190, "main 34", align="left top", lines=True,
                        sample="Taught half of the city to read, and now to shoot. She says that both take patience."),
                   size=(900, h))
    return symbol(900, h, bounds(900, h), lamplight(450, 90, 560, 490), platform(450, 530, 460),
                  anchor("anchor", 240, 100, 420, 440, mid=True), only_sample(sample_person(250, 120, 400, 420, "medic")), content)
