"""What windows are filled with: figures, gear, rewards, goals, choices."""
from kit import *

movie = Movie("UI/Details.swf")

@movie.symbol
def Details():
    return symbol(1080, 1920, rect(0, 0, 1080, 1920, ["#1D2A33", "#121A20"]), panel(20, 20, 1040, 1880),
                  heading("title", 44, 40, 992, "ENEMIES"),
                  stat_row("stat0", 44, 110, 812),
                  stat_row("stat1", 44, 182, 812, "Health", "640", "720", "heart") | {"//first": "statchange_diff"},
                  [villager_stat(f"stat_{i}", 44 + i * 251, 262, 239, *of)
                   for i, of in enumerate((("Strength", "14", "strength"), ("Craft", "22", "craft"), ("Wits", "9", "wits"),
                                    ("Luck", "6", "luck")))],
                  [gear_slot(f"gear{i}", 44 + i * 156, 424, sign=sign, state=state)
                   for i, (sign, state) in enumerate((("goggles", "equipped"), ("boot", "ready"), ("vest", "get"),
                                                      ("gas", "locked"),
                                               ("torch", "empty")))],
                  gear_slot("gear_primary_btn", 44 + 5 * 156, 424, sign="bat", button=True),
                  figure("power", 44, 590, 240, "txt", "damage"), figure("power2", 300, 590, 240, "txt", "heart", "640"),
                  money("money", 560, 600), time_left("time", 730, 600), rarity_word("rankname", 44, 680),
                  power("power_current", 320, 680),
                  power("power_recommended", 640, 680, sample="Needed", value="1,900") | {"//first": "high"},
                  [reward_slot(f"item_{i}", 44 + i * 144, 800, sign=sign, sample="x12", field="amount")
                   for i, sign in enumerate(("coins", "gems", "dna"))],
                  [reward_slot(f"slot{i}", 500 + i * 120, 800, 108, sign=sign, tone="gem")
                   for i, sign in enumerate(("crate", "ticket", "medkit"))],
                  goal("objective0", 44, 1020, 812), goal("objective1", 44, 1096, 812, "Destroy all three war rigs"),
                  milestones("bar", 44, 1190, 992), selector("region", 44, 1310, 992),
                  selector("region2", 44, 1430, 640, title="header"),
                  tap_to_continue("tapcontinue_btn", 160, 1580),
                  [speech(f"speech{i}", 44 + i * 340, 1740, 312, 120, "Who is there?", kind, font="main 34")
                   for i, kind in enumerate(("calm", "radio", "growl"))],
                  flag("ribbon", 716, 1500), flag("ribbon2", 716, 1430, 140, "yes", "POPULAR"),
                  sticker("sticker", 960, 1480, 170))
