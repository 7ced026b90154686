"""Two games on one account: which one to keep."""
from kit import *

movie = Movie("UI/AccountChoiceScreen.swf")

def game(i, y, sample):
    """A saved game with what tells it from the other."""
    w, h = 836, 300
    facts = [("created_time", "clock", 20, "2026/03/12 19:45"), ("currency_amount", "gem", 396, "1240"),
             ("meta_score", "shield", 606, "11905")]
    return clip(f"account_{i}", 32, y, row(0, 0, w, h, odd=i == 1),
                text("account_name", 28, 18, 560, 70, "head 72", align="left middle", sample=sample),
                [[icon(sign, x + 34, 128, 52),
                  text(name, x + 68, 102, 300 if x == 20 else 136, 52, "main 34", QUIET, "left middle", sample=fact)]
                  for name, sign, x, fact in facts],
                button("choose_button", 28, 176, w - 56, 104, "go" if i == 1 else "steel", "KEEP THIS ONE"), size=(w, h))

@movie.symbol
def AccountChoicePopup():
    return symbol(900, 1060, bounds(900, 1060), text("desc_txt", 56, 84, 788, 150, "main 34", lines=True,
                  sample="Both this device and your account hold a settlement. The one that you do not keep is lost."),
                  game(1, 250, "RAVEN"), game(2, 566, "MARA"),
                  button("cancel_button", 247, 892, 406, 128, "steel", "DECIDE LATER"))
