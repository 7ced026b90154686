"""Somebody hurries things along, at a risk."""
from kit import *

movie = Movie("UI/CS_ModalRush.swf")

@movie.symbol
def ModalRush():
    h = 640
    sets = {"one": [390], "two": [256, 524], "three": [138, 390, 642]}
    rewards = [clip(f"reward{i}", 390, 152, rect(0, 0, 120, 120, "#0D131799", 16),
                    clip("icon_anchor", 60, 60, only_sample(icon(sign, 0, 0, 96))),
                    text("txt", -40, 122, 200, 54, "head 56", sample=amount), size=(120, 176),
                    on=[label for label, places in sets.items() if len(places) > i],
                    keys={label: {"at": [places[i], 152, 120, 176]} for label, places in sets.items() if len(places) > i})
               for i, (sign, amount) in enumerate((("food", "240"), ("coin", "1,200"), ("xp", "60")))]
    risk = clip("risk", 200, 352, rect(0, 0, 500, 84, "#0D131799", 42),
                clip("risk_group_content", 0, 0, icon("horde", 64, 42, 68),
                     text("risk_title_text", 110, 0, 200, 84, "main 42", align="left middle", sample="Risk"),
                     text("risk_amount_text", 300, 0, 170, 84, "head 72", align="right middle", sample="40%"),
                     size=(500, 84)), size=(500, 84))
    return symbol(900, h, bounds(900, h),
                  clip("rewards", 0, 0, text("rewards_text", 60, 78, 780, 60, "main 42", QUIET,
                                             sample="This is what you get"), rewards, size=(900, 330), frames=list(sets),
                       **{"//first": "three"}), risk, button("accept_btn", 200, 460, 500, 140, "go", "HIRE", "head 72",
                                                             glow=True))
