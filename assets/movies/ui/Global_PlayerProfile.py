"""Who somebody is: name, clan, level, and what the level brings."""
from kit import *

movie = Movie("UI/Global_PlayerProfile.swf")

def bonus(name, y, sign, label, value):
    return clip(name, 40, y, rect(0, 0, 740, 64, "#0D131766", 12),
                clip("icn_stat", 12, 8, clip("anchor", 0, 0, icon(sign, 24, 24, 48), size=(48, 48)), size=(48, 48)),
                clip("stat_text", 76, 0, text("txt", 0, 0, 420, 64, "main 34", align="left middle", sample=label),
                     size=(420, 64)),
                clip("statnum_new_text", 520, 0, text("txt", 0, 0, 200, 64, "head 42", "#B5E57F", "right middle",
                                                      sample=value), size=(200, 64)), size=(740, 64))

@movie.symbol
def Global_PlayerProfile():
    h = 1270
    clan = clip("info_guild", 40, 200, panel(0, 0, 820, 164, 20),
                crest_slot("guildicon_slot", 20, 12, 140),
                text("guild_name", 180, 14, 400, 70, "head 56", align="left middle", sample="IRON LANTERNS", on="info"),
                text("member_role", 180, 82, 400, 56, "main 34", LAMP, "left middle", sample="Captain", on="info"),
                text("join_txt", 180, 14, 400, 130, "main 42", align="left middle", lines=True, sample="Not in a clan yet",
                     on="join"), button("btn1", 600, 28, 200, 108, "steel", "INFO", "head 56", on="info"),
                button("find_btn", 600, 28, 200, 108, "go", "FIND", "head 56", on="join"), size=(820, 164),
                frames=["info", "join"])
    scores = [clip(f"score_{loop}", 300 + i * 170, 24, icon(sign, 32, 32, 60),
                   text("xp_txt", 68, 0, 100, 64, "head 42", align="left middle", sample=value), size=(168, 64))
              for i, (loop, sign, value) in enumerate((("ca", "combat", "1,852"), ("sh", "shooter", "940"),
                                                       ("cs", "city", "1,310")))]
    ring_ = clip("player_lvl", 40, 24, circle(100, 100, 100, INK), halves("bar", 8, 8, 184, 16, ["#FFE07A", "#E07C1C"]),
                 circle(100, 100, 72, ["#42545F", "#26333B"]), text("level_text", 40, 48, 120, 100, "head 88", sample="24"),
                 size=(200, 200))
    level_ = clip("info_playerlvl", 40, 384, panel(0, 0, 820, 846, 20), ring_, scores,
                  two_part_bar("xp_bar", 270, 94, 510, 60, "go", "340/550"),
                  clip("hdr_bonuses", 40, 250, ribbon(0, 0, 430),
                       text("txt", 24, 0, 360, 60, "head 56", DARK, "left middle", sample="YOUR BONUSES"), size=(430, 60)),
                  text("bonuses_desc1_txt", 40, 322, 740, 84, "main 34", "#C5D0D0", "left middle", lines=True,
                       sample="Every level makes your people stronger."),
                  [bonus(f"TeamXP_Bonus{name}", 420 + i * 76, *of)
                   for i, (name, *of) in enumerate((("A", "team_xp", "Experience", "+12%"), ("B", "coins", "Coins", "+8%"),
                                                    ("C", "crate", "Better loot", "+24%")))],
                  text("bonuses_desc2_txt", 40, 662, 740, 150, "main 34", "#C5D0D0", "left top", lines=True,
                       sample="Level 25 opens the second clan war."), size=(820, 846))
    return symbol(900, h, bounds(900, h), text("label_username", 60, 84, 520, 100, "head 88", align="left middle",
                                               sample="RAVEN"),
                  button("change_username_btn", 600, 84, 260, 100, "steel", "RENAME", "head 42", sign="pencil"), clan,
                  level_)
