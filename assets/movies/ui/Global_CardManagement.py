"""The page of one card: the unit itself, its gear at both sides, what it can become."""
from kit import *

movie = Movie("UI/Global_CardManagement.swf")

GEAR = ("goggles", "gloves", "armor_boots", "torch", "vest", "gas")

def head():
    power_ = clip("card_power", 330, 118, rect(0, 0, 420, 68, INK + "E6", 34, on="energy_power"),
                  rect(90, 0, 240, 68, INK + "E6", 34, on="power"),
                  clip("icn_card_power", 20, 4, only_sample(icon("card_power", 30, 30, 60)), size=(60, 60),
                       keys={"power": {"at": [110, 4]}}), text("card_power_text", 88, 0, 130, 68, "head 56",
                                                               align="left middle", sample="236",
                                                               keys={"power": {"at": [178, 5.6, 140, 68]}}),
                  clip("icn_card_energy", 268, -4, only_sample(icon("card_cost", 38, 38, 76)), size=(76, 76), on="energy_power"),
                  text("card_energy_text", 268, -2, 76, 72, "head 56", "#FFF", edge="info", sample="4", on="energy_power"),
                  size=(420, 68), frames=["energy_power", "power"])
    role = clip("anchor_role", 190, -2, size=(104, 104))
    return clip("header", 0, 156, canvas(204, 0, 672, 100), circle(242, 50, 56, INK), circle(242, 50, 51, LAMP),
                circle(242, 50, 46, ["#5A4630", "#2E2620"]), role, only_sample(icon("melee", 242, 50, 72)),
                text("card_name_text", 312, 2, 500, 96, "head 80", DARK, sample="WELDER"), power_,
                icon_button("button_arrow_prev", 40, -2, 104, "previous"),
                icon_button("button_arrow_next", 936, -2, 104, "next"), size=(1080, 200))

def shown(name, count):
    """The thing itself, and its gear at both sides."""
    half = count // 2
    slots = [gear_slot(f"gear{i}", 40 if i < half else 896, 4 + i % half * 176, 144, GEAR[i]) for i in range(count)]
    h = 830 if name == "main_weapon" else 660  # weapons are long and low
    return clip(name, 0, 376, clip("card_anchor", 200, 310 - h / 2, size=(680, h), mid=True),
                only_sample(sample_person(300, -8, 480, 540, "welder")) if name == "main_unit" else None, slots,
                size=(1080, 660), lay={"centerY": -254})

def promotion():
    locked = clip("card_locked", 0, 0, panel(0, 0, 620, 144), icon("lock", 62, 72, 72),
                  text("txt", 110, 0, 490, 144, "main 34", QUIET, sample="Opens with team level 12", lines=True),
                  size=(620, 144))
    return clip("promote", 230, 1090, button("card_promote_btn", 0, 0, 620, 144, "go", "PROMOTE", "head 72", sign="promote",
                                             glow=True), not_in_previews(locked), size=(620, 144), lay={"bottom": 686})

def stat(i, sign, sample):
    return clip(f"stat_{i}", 20 + i * 332, 18, rect(0, 0, 318, 100, "#0D131766", 12), anchor("icn_stat", 16, 14, 72, 72),
                only_sample(icon(sign, 52, 50, 72)), text("txt", 106, 0, 200, 100, "head 72", align="left middle",
                                                          sample=sample), size=(318, 100))

def details():
    figures = clip("info_stats", 0, 0, stat(0, "damage", "86"), stat(1, "heart", "640"),
                   button("card_stats_btn", 690, 18, 290, 104, "steel", "STATS", "head 56", sign="info"), size=(1000, 130))
    level_ = clip("level_stats", 28, 0, text("txt", 0, 0, 100, 72, "main 34", QUIET, "left middle", sample="Level"),
                  text("level_txt", 106, 0, 140, 72, "head 72", align="left middle", sample="12"),
                  add_bar("xp_bar", 250, 8, 694, 56), size=(944, 72), on="open")
    locked = [icon("lock", 60, 36, 56, on="locked"), text("", 100, 0, 800, 72, "main 34", QUIET, "left middle",
                                                          say="Not yours yet", key="card_level_locked", on="locked")]
    evolution = clip("evo_stats", 20, 0, clip("card_evo_icn", 0, 4, icon("dna", 55, 58, 120), size=(110, 120)),
                     stars("evo_stars", 130, 0, 6, 56), add_bar("rank_bar", 130, 68, 520, 52, "gem", "14/20"),
                     size=(660, 130))
    return clip("info", 40, 1252, panel(0, 0, 1000, 384, 22), figures,
                clip("info_level", 0, 138, locked, level_, size=(1000, 72), frames=["locked", "open"]) |
                {"//first": "open"}, line(20, 222, 960),
                clip("info_evo", 0, 238, evolution, button("card_evolve_btn", 700, 4, 280, 122, "yes", "EVOLVE", "head 56"),
                     size=(1000, 130)), size=(1000, 384), lay={"bottom": 284})

def foot():
    """Before a battle: whether the cards are strong enough."""
    return clip("footer", 0, 1716, group(0, 0, wide(0, 400, INK), wide(4, 3, STEEL_RIM),
                                         wide(7, 400, PANEL), spill=True), power("power_current", 40, 44, 264),
                power("power_recommended", 316, 44, 264, sample="Needed", value="1,600"),
                price_button("card_evolve_btn", 600, 26, 440, 152, "go", "START", "3", "energy", beside=True), size=(1080, 204),
                lay={"bottom": 0})

@movie.symbol
def CardInfoContent():
    stage = clip("", 0, 0, workshop(942), lamplight(540, 230, 620, 732), platform(540, 936, 600), size=(1080, 1920),
                 mouse=False, lay={"centerY": 0})
    rank = rarity_word("rankname", 390, 1012, 300, 58) | {"lay": {"centerY": 81}}
    return symbol(1080, 1920, press_stop(), stage, clip("weapon3d", 0, 0, size=(10, 10)), head(),
                  one_of(shown("main_unit", 6), shown("main_weapon", 6), shown("main_armour", 2)), rank, promotion(),
                  details(), not_in_previews(foot()))
