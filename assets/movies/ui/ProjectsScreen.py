"""What the city works towards: tasks with several aims."""
from kit import *

movie = Movie("UI/ProjectsScreen.swf")

@movie.symbol
def Projects():
    wall = group(0, 0, screen_ground("#2C3B44", "#1B2830", "#11191F"), planks("#0000001F"),
                 lamplight(540, 120, 900, 700), size=(1080, 1920), mouse=False)
    head = clip("header", 0, 156, canvas(210, 0, 660, 104),
                text("txt", 259, 2, 562, 100, "head 72", DARK, sample="PROJECTS"), size=(1080, 110), mouse=False)
    return symbol(1080, 1920, press_stop(), wall, list_area("scrollarea", 0, 290, 1080, 1350,
                                                            rows=["UI/ProjectsScreen.swf:Project"],
                                                            grows={"top": 290, "bottom": 280}), head,
                  silence("quests_silence", "Everything is done.\nThe city thanks you!"))

@movie.symbol
def Project():
    w, h = 1000, 516
    lit = group(40, 0, oval(-60, -40, w + 120, h + 80, ["radial", "#FFB34E40", "#FFB34E1A", "#FFB34E00"], spill=True),
                shadow(w, h, 20), rect(0, 0, w, h, INK, 20), rect(4, 4, w - 8, h - 8, "#FFE3A6", 16),
                rect(4, 8, w - 8, h - 12, ["#6A4A30", "#3C3029"], 16), on="collect", mouse=False)
    face_ = [well(62, 22, 190, 190, 18),
             clip("portrait_anchor", 66, 27,
                  only_sample(masked(rect(0, 0, 182, 181, "#fff", 14),
                                     rect(0, 0, 182, 181, ["radial", "#6F95A3", "#3E5F6E", "#22343E"]),
                                     group(8, 14, PORTRAITS["warden"](), scale=1.04))), size=(182, 181))]
    aims = clip("objectives", 276, 170,
                [task(f"objective{i}", 0, i * 78, 744, sample) | {"//first": done}
                 for i, (sample, done) in enumerate((("Raise the wall to level 4", "true"),
                                                     ("House twelve villagers", "false")))], size=(744, 150))
    cards = clip("items", 0, 46,
                 [clip(f"item_{i}", i * 116, 0, well(0, 0, 106, 120, 12),
                       clip("card_anchor", 53, 60, only_sample(reward_sample(-88, -100, 176, *of)), scale=0.602),
                       size=(106, 120)) for i, of in enumerate((("crate", "gold"), ("dna", "gem"), ("medkit", "yes")))],
                 size=(348, 120))
    money_ = [clip(f"reward_currency{i}", 366 + i // 2 * 140, 48 + i % 2 * 62,
                   clip("icn", 0, 0, only_sample(icon(sign, 26, 26, 52)), size=(52, 52)),
                   text("txt", 56, 0, 80, 52, "head 42", align="left middle", sample=amount), size=(136, 52))
              for i, (sign, amount) in enumerate((("coin", "900"), ("gem", "20"), ("team_xp", "60"), ("scrap", "40")))]
    gains = clip("rewards", 66, 328, text("title_text", 0, 0, 300, 42, "main 34", QUIET, "left middle", sample="Reward"),
                 cards, money_, size=(650, 170))
    return symbol(1080, h + 20, anchor("", 0, 0, 1080, h + 20),
                  group(0, 0, panel(40, 0, w, h, 20), on="default", mouse=False), lit, face_,
                  text("title_text", 276, 12, 560, 62, "head 56", align="left middle", sample="A ROOF FOR EVERYBODY"),
                  text("desc_text", 276, 74, 744, 84, "main 34", "#C5D0D0", "left top", lines=True,
                       sample="The next convoy brings forty people."),
                  clip("timer", 846, 18, chip(0, 0, 176, 52), icon("clock", 30, 26, 45),
                       text("txt", 54, 0, 112, 52, "head 42", sample="2D 4H"), size=(176, 52)), aims, gains,
                  button("collect_btn", 726, 364, 292, 124, "yes", "COLLECT", "head 56", glow=True, on="collect"),
                  button("action_btn", 726, 364, 292, 124, "steel", "GO", "head 56", on="default"),
                  frames=["collect", "default"], **{"//first": "default"})
