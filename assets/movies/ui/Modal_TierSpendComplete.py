"""A present for gems spent, and the next one."""
from kit import *

movie = Movie("UI/Modal_TierSpendComplete.swf")

def prize(name, y, label, lit):
    items = [clip(f"item_{i}", 96 + i * 146, 165, clip("card_anchor", 0, 0, only_sample(reward_sample(-88, -100, 176, *of))),
                  scale=0.77)
             for i, of in enumerate((("crate", "gold"), ("dna", "gem"), ("medkit", "yes"), ("coins", "info")))]
    return clip(name, 40, y, lit_panel(0, 0, 820, 270, 20) if lit else panel(0, 0, 820, 270, 20),
                text("prizename_txt", 28, 10, 480, 70, "head 56", LAMP if lit else TEXT, "left middle", sample=label),
                icon("gem", 610, 46, 56),
                clip("amount", 644, 10, text("txt", 0, 0, 150, 72, "head 56", align="left middle", sample="500"),
                     size=(150, 72)), items, button("btn_action", 628, 116, 168, 104, "steel", "ALL", "head 42"),
                size=(820, 270))

@movie.symbol
def Global_Modal_RewardsPreview():
    h = 1010
    return symbol(900, h, bounds(900, h), text("txt", 60, 80, 780, 80, "main 42", lines=True,
                                               sample="Your present has come!"),
                  prize("prize_current", 176, "SUPPLY CRATE", True),
                  clip("next", 40, 468, text("nextreward_txt", 4, 0, 780, 60, "head 56", QUIET, "left middle",
                                             sample="NEXT TIME"), size=(820, 60)),
                  prize("prize_next", 536, "NIGHT CRATE", False),
                  button("claim_btn", 200, 832, 500, 140, "yes", "COLLECT", "head 72", glow=True))
