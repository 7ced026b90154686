"""A villager's own page: the man, his gear, what he can and what he could learn."""
from kit import *

movie = Movie("UI/ModalWorker.swf")

STATS = [("Strength", "14", "strength"), ("Craft", "22", "craft"), ("Wits", "9", "wits"), ("Luck", "6", "luck")]

def level_panel():
    """Two rows: the next level, the next star."""
    level_ = clip("level_stats", 0, 0, text("txt", 28, 10, 190, 48, "main 34", QUIET, "left middle", sample="Level"),
                  text("level_txt", 28, 58, 190, 76, "head 72", align="left middle", sample="12"),
                  add_bar("xp_bar", 296, 48, 468, 58, "info", "340/500"), icon("level_up", 264, 76, 84), size=(780, 148))
    evo = clip("evo_stats", 0, 0, clip("training_icon", 224, 34, icon("training_manual", 40, 40, 88), size=(80, 80)),
               stars("evo_stars", 22, 56, 5, 38), add_bar("rank_bar", 296, 48, 468, 58, "go", "3/3"), size=(780, 148))
    return clip("info", 40, 1222, panel(0, 0, 1000, 300, 22), line(20, 149, 960),
                clip("info_level", 0, 0, level_, button("card_stats_btn", 780, 20, 204, 108, "steel", "FIND", "head 42"),
                     size=(1000, 148)),
                clip("info_evo", 0, 150, evo, button("card_evolve_btn", 780, 20, 204, 108, "yes", "TRAIN", "head 42"),
                     size=(1000, 148)), size=(1000, 300))

@movie.symbol
def WorkerModal():
    """The room takes the colour of the man's rarity."""
    room = by_rarity("rarity_bg", 0, 0, (1080, 1920), lambda tone,
                     count: wide(-700, 1920, [tone.edge, tone.side, tone.bottom, "#1A252C"]),
                     FRAMES)
    dark = clip("vignette", 0, 0, everywhere("#1A252C", hit=True), size=(1080, 1920))
    floor = [wide(900, 1800, [INK + "00", INK + "D9", INK], spill=True, mouse=False),
             wide(-700, 900, [INK, INK + "B3", INK + "00"], spill=True, mouse=False)]
    head = clip("header", 0, 156, canvas(210, 0, 660, 104), text("card_name_text", 300, 2, 500, 100, "head 72", DARK,
                                                                 sample="IVO"),
                clip("resource_icon", 170, -6, circle(56, 56, 56, INK), circle(56, 56, 51, TONES["steel"].rim),
                     circle(56, 56, 46, ["#4E616B", "#2A3942"]), anchor("icon_anchor", 20, 20, 72, 72),
                     only_sample(icon("battery", 56, 56, 72)), size=(112, 112)), rect(492, 116, 374, 48, INK + "D9", 12),
                text("card_assign_text", 500, 116, 358, 48, "main 34", sample="Power house"),
                icon_button("btn_rename", 904, 0, 100, "pencil"), icon_button("button_arrow_prev", 40, 176, 92, "previous"),
                icon_button("button_arrow_next", 948, 176, 92, "next"), size=(1080, 170))
    light = group(0, 0, lamplight(540, 230, 620, 780), mouse=False)
    gear = [gear_slot("gear_primary_btn", 40, 520, 184, "bat", button=True),
            gear_slot("gear_secondary_btn", 856, 520, 184, "vest", button=True)]
    hearts = [chip(346, 950, 388, 80), health("health", 376, 974, 328, 32)]
    stats = [villager_stat(f"stat{i}", 40 + i * 253, 1056, 241, *of, h=150) for i, of in enumerate(STATS)]
    about = [text("age_text", 60, 1542, 480, 44, "main 34", LAMP, "left middle", sample="34 years old"),
             text("job_text", 540, 1542, 480, 44, "main 34", LAMP, "right middle", sample="Welder"),
             text("description_text", 60, 1588, 960, 110, "main 34", align="left top", lines=True,
                  sample="Built half of the wall and sleeps beside it. Talks to his machines, and swears that they answer.")]
    return symbol(1080, 1920, dark, room | {"//first": "rare"}, floor, light,
                  clip("card_anchor", 270, 290, size=(540, 900), lay={"tall": True}),
                  only_sample(sample_person(280, 330, 520, 620, "welder")),
                  group(0, 0, wide(860, 196, [INK + "00", INK + "E6"]), wide(1056, 1600, INK + "E6"), size=(1080, 1920),
                        mouse=False, lay={"bottom": 0}), head, rarity_word("rankname", 214, 270, 264, 52), gear,
                  low(hearts, stats, level_panel(), about, button("negative_btn", 40, 1750, 300, 136, "steel", "DISMISS", "head 56"),
                      button("scavenge_btn", 364, 1750, 676, 136, "go", "SCAVENGE", "head 72", sign="backpack", glow=True)))
