"""The school: who learns there, what he is now and what he would be next."""
from kit import *

movie = Movie("UI/CS_Training.swf")

def worker(i):
    """A place for somebody who works in a building, in any of its states."""
    w, h = 226, 330
    there = ["worker", "healing", "training", "reassign"]
    portrait = clip("avatar", 12, 14, clip("worker_icon", 0, 0, anchor("avatar", 0, 0, w - 24, 190),
                                           icon("level_up", w - 54, 30, 56, on="levelUp"),
                                           size=(w - 24, 190), frames=["worker", "levelUp"]), size=(w - 24, 190), on=there)
    return clip(f"worker_{i + 1:02}", i * 238, 0, well(0, 0, w, h, 16),
                rarity_ground("rarity_bg", 8, 8, w - 16, h - 16, label="unit_stat_") | {"on": there},
                only_sample(sample_person(12, 14, w - 24, 190, "welder")), portrait,
                text("worker_name", 12, 206, w - 24, 44, "head 42", edge=INK, sample="IVO", on=there),
                clip("hearts", 18, 252, health("", 0, 0, w - 36, 24)["kids"], size=(w - 36, 24), on=there),
                clip("rank", 0, 0, size=(1, 1), frames=["none", *(f"rank{n}" for n in range(7))]),
                clip("stat_a", 50, 282, icon("training", 20, 18, 36), text("primary", 48, 0, 80, 38, "head 34",
                                                                          align="left middle", sample="12"),
                     size=(130, 40), frames=["init", "highlight"], on=there),
                icon("plus", w / 2, h / 2, 80, on="add"), icon("lock", w / 2, h / 2, 80, on="locked"),
                size=(w, h), frames=["add", "locked", *there], hit=True)

def stats(prefix, x):
    return [clip(f"{prefix}{i}", x + i % 2 * 200, 66 + i // 2 * 54, icon(sign, 22, 22, 44),
                 text("primary", 54, 0, 90, 44, "head 42", align="left middle", sample=value), size=(190, 48),
                 frames=["init", "highlight"])
            for i, (sign, value) in enumerate((("strength", "12"), ("craft", "4"), ("wits", "4"), ("luck", "6")))]

@movie.symbol
def TrainingScreen():
    title = also(button("title_bar", 124, 0, 752, 104, "steel", ""),
                 text("section_title_text", 30, 4, 420, 92, "head 56", align="left middle", sample="SCHOOL"),
                 clip("bg", 0, 0, size=(1, 1), frames=["NO_STAT"]), icon("upgrade", 690, 48, 60, name="icon_upgrade"),
                 text("level_icon_text", 450, 4, 190, 92, "head 42", LAMP, "right middle", sample="Rank 1"))
    head = clip("section_header", 40, 620, icon_button("button_arrow_prev", 0, 0, 104, "previous"), title,
                icon_button("button_arrow_next", 896, 0, 104, "next"), upgrade_refusal(200, -104), size=(1000, 110))
    learns = clip("worker_upgrade", 40, 1140, panel(0, 0, 1000, 300, 22),
                  text("current_rank_text", 30, 14, 380, 48, "head 42", QUIET, "left middle", sample="Rank 1"),
                  text("next_rank_text", 500, 14, 380, 48, "head 42", LAMP, "left middle", sample="Rank 2"),
                  stats("stat_", 30), stats("next_stat_", 500),
                  price_button("btn_upgrade", 250, 172, 500, 116, "go", "TO RANK 2", "60", "coin"), size=(1000, 300))
    return symbol(1080, 1920, clip("vignette", 0, 0, anchor("", -700, -700, 2480, 3320, hit=True), size=(1080, 1920)),
                  clip("close_btn", 0, 0, size=(1, 1)), clip("building_drop", 0, 300, size=(1080, 300)), head,
                  clip("worker_list", 40, 748, panel(0, 0, 1000, 378, 22),
                       clip("WorkerIconContainer", 30, 24, [worker(i) for i in range(4)], size=(940, 330)),
                       size=(1000, 378), frames=["init"]),
                  learns, clip("training_progress", 40, 1452, gauge("progress_bar", 0, 0, 1000, 36, tone="yes"),
                               size=(1000, 36)), frames=["open 8", "close 8 close_end@8"])
