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
                clip("stat_a", 50, 282, icon("strength", 20, 18, 36), text("primary", 48, 0, 80, 38, "head 34",
                                                                          align="left middle", sample="12"),
                     size=(130, 40), frames=["init", "highlight"], on=there),
                icon("plus", w / 2, h / 2, 80, on="add"), icon("lock", w / 2, h / 2, 80, on="locked"),
                size=(w, h), frames=["add", "locked", *there], hit=True)

def stats(prefix, x):
    return [clip(f"{prefix}{i}", x + i % 2 * 168, 66 + i // 2 * 56, icon(sign, 24, 24, 48),
                 text("primary", 58, 0, 96, 48, "head 42", align="left middle", sample=value), size=(160, 48),
                 frames=["init", "highlight"])
            for i, (sign, value) in enumerate((("strength", "12"), ("craft", "4"), ("wits", "4"), ("luck", "6")))]

@movie.symbol
def TrainingScreen():
    """Code moves the places to the middle of a row of four: a school has one, which then stands at the left."""
    learns = clip("worker_upgrade", 330, 386, panel(0, 0, 690, 330, 22), rect(344, 22, 3, 146, "#FFFFFF22"),
                  text("current_rank_text", 30, 10, 290, 52, "main 42", QUIET, "left middle", sample="Rank 1"),
                  text("next_rank_text", 374, 10, 290, 52, "main 42", LAMP, "left middle", sample="Rank 2"),
                  stats("stat_", 30), stats("next_stat_", 374),
                  button("btn_upgrade", 30, 188, 630, 116, "yes", "TO RANK 2", "head 56", sign="training"), size=(690, 330))
    nobody = text("", 350, 386, 650, 330, "main 42", QUIET, "left middle", lines=True, key="training_nobody",
                  say="Nobody learns here now.")
    places = clip("worker_list", 0, 386,
                  clip("WorkerIconContainer", -279, 0, [worker(i) for i in range(4)], size=(940, 330)),
                  size=(320, 330), frames=["init"])
    return symbol(1080, 1920, clip("vignette", 0, 0, tap_anywhere(""), size=(1080, 1920)),
                  clip("close_btn", 0, 0, size=(1, 1)), clip("building_drop", 0, 300, size=(1080, 300)),
                  low_board(790, building_header("SCHOOL", "training"), nobody, learns, places,
                            clip("training_progress", 60, 742, gauge("progress_bar", 0, 0, 960, 48, tone="yes"),
                                 text("time_txt", 0, 0, 960, 48, "head 42", edge=INK, sample="00:24:10"), size=(960, 48))),
                  frames=["open 8", "close 8 close_end@8"])
