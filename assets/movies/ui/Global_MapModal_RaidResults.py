"""What each raid brought, one row after the other."""
from kit import *

movie = Movie("UI/Global_MapModal_RaidResults.swf")

@movie.symbol
def Global_MapModal_RaidResults():
    return symbol(900, 1280, bounds(900, 1280), list_area("scrollarea", 20, 84, 860, 1004,
                                                          rows=["UI/Global_MapModal_RaidResults.swf:RaidResult"]),
                  button("ok_button", 32, 1110, 836, 144, "go", "COLLECT", "head 72", glow=True))

@movie.symbol
def RaidResult():
    w, h = 860, 212
    def gain(name, y, sign, amount):
        return clip(name, 28, y, clip("icn", 0, 0, only_sample(icon(sign, 28, 28, 56)), size=(56, 56)),
                    text("txt", 64, 0, 150, 56, "head 42", align="left middle", sample=amount), size=(220, 56))
    slots = [[well(270 + i * 146, 14, 134, 152, 14), reward_slot(f"slot{i}", 270 + i * 146, 14, 134, *of)]
             for i, of in enumerate((("parts", "yes"), ("dna", "gem"), ("scrap", "stone"), ("crate", "gold")))]
    content = clip("content", 0, 0, panel(0, 0, w, 190, 20),
                   text("title_text", 28, 10, 240, 56, "head 56", align="left middle", sample="RAID 1"),
                   gain("reward_currency", 66, "war_coin", "+450"), gain("reward_teamxp", 122, "team_xp", "+24"), slots,
                   clip("norewards", 270, 14, text("", 0, 0, 570, 152, "main 34", QUIET, say="Nothing but dust this time.",
                                                   key="raid_nothing"), size=(570, 152), show=False), size=(w, 190),
                   keys={"anim_in": {"alpha": 0, "at": [0, 30, w, 190]}, "anim_in.": {"alpha": 1, "at": [0, 0, w, 190]}},
                   **{"//keys": {"anim_in": {"alpha": 1, "at": [0, 0, w, 190]}}})
    return symbol(w, h, anchor("", 0, 0, w, h), content, frames=["anim_in 8"])
