"""The deck is too weak for this fight: make it stronger, or go all the same."""
from kit import *

movie = Movie("UI/Global_Modal_PowerWarning.swf")

@movie.symbol
def Global_Modal_PowerWarning():
    h = 800
    plates = [panel(x, 300, 380, 136, 18) for x in (56, 464)]
    power_ = [power("power_current", 86, 318, 330, sample="Your power", value="1,420") | {"//first": "low"},
              power("power_recommended", 494, 318, 330, sample="Needed", value="1,850")]
    pair = ["evolve", "low"]
    low = {"at": [0, 0, 900, 650]}
    return symbol(900, h, bounds(900, h) | {"keys": {"upgrade": low, "evolve": low}}, icon("alert", 126, 178, 130),
                  text("power_txt", 210, 82, 630, 106, "main 38", align="left middle", lines=True,
                       sample="The enemy is stronger than your deck."),
                  text("difficult_txt", 210, 194, 630, 90, "main 32", "#F7A28A", "left middle", lines=True,
                       sample="This will be hard."), plates, icon("go_there", 450, 368, 56), power_,
                  button("upgrade_btn", 56, 476, 788, 132, "go", "MAKE IT STRONGER", "head 56", sign="upgrade", glow=True,
                         on=["upgrade", "low"]), button("get0_btn", 56, 476, 384, 132, "go", "FIND PARTS", "head 56",
                                                        on="evolve"),
                  button("get1_btn", 460, 476, 384, 132, "yes", "STORE", "head 56", on="evolve"),
                  button("continue_btn", 200, 628, 500, 124, "steel", "FIGHT ANYWAY", "head 56", on="low"),
                  frames=["upgrade", *pair], **{"//first": "low"})
