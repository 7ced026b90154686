"""What there is to do, and what one gets for it. Finished quests are lit."""
from kit import *

movie = Movie("UI/QuestsScreen.swf")

DONE = ["#6A4A30", "#3C3029"]

@movie.symbol
def Quests():
    """The bar is there for daily quests only."""
    wall = group(0, 0, screen_ground("#1B252C", "#22303A", "#141C22"),
                 planks(), size=(1080, 1920), mouse=False)
    bar_ = clip("bar_activities", 0, 244, bounds(1080, 124), panel(40, 0, 1000, 104, 18),
                text("event_text", 600, 4, 236, 96, "main 34", QUIET, "right middle", sample="New quests in"),
                text("event_timer_text", 846, 4, 176, 96, "head 56", LAMP, "right middle", sample="06:12:40"),
                gauge("progress_bar", 600, 40, 400, 24, show=False), text("txt", 600, 4, 400, 96, show=False),
                clip("activity_reset", 600, 4, size=(400, 96), show=False), size=(1080, 124))
    head = clip("header", 0, 224, canvas(64, 0, 500, 104),
                text("txt", 113, 2, 402, 100, "head 72", DARK, sample="DAILY QUESTS"), size=(1080, 110), mouse=False)
    shade = group(0, 0, wide(1510, 90, ["#12191F00", "#12191F"]),
                  wide(1600, 700, "#12191F"), mouse=False)
    rows = ["UI/QuestsScreen.swf:" + name for name in ("QuestCategory", "QuestItemLrg", "QuestItemMed")]
    return symbol(1080, 1920, press_stop(), wall, list_area("scrollarea", 0, 368, 1080, 1552, rows=rows,
                                                            grows={"top": 368, "bottom": 0}), bar_, head,
                  silence("quests_silence", "Everything is done.\nThe city thanks you!"),
                  clip("footer", 0, 0, shade, toggle("btn_toggle", 40, 1606, 1000, 104, "DAILY", "ACHIEVEMENTS", dot=True),
                       size=(1080, 1920), lay={"bottom": 0}))

@movie.symbol
def QuestCategory():
    """A button only in name: nothing happens on a tap."""
    label = clip("content", 0, 0, ribbon(0, 0, 470), text("txt", 24, 0, 400, 60, "head 56", DARK, "left middle",
                                                          sample="CITY QUESTS"),
                 text("count_txt", 900, 0, 100, 60, "head 56", show=False), size=(1000, 60), frames=["active", "disabled"])
    return symbol(1080, 84, anchor("", 0, 0, 1080, 84), rect(520, 43, 520, 2, "#FFFFFF24"),
                  clip("questcategory", 40, 14, label, collider(1000, 60), size=(1000, 60),
                       frames=["init", "pressed", "released"]))

def quest(h, who, name, about, done, *kids, prices=0, button_at=(766, 96, 212, 116)):
    """The ground lies in "content", which changes with the state."""
    w = 1000
    lit = group(0, 0, oval(-60, -40, w + 120, h + 80, ["radial", "#FFB34E40", "#FFB34E1A", "#FFB34E00"], spill=True),
                shadow(w, h, 20), rect(0, 0, w, h, INK, 20), rect(4, 4, w - 8, h - 8, "#FFE3A6", 16),
                rect(4, 8, w - 8, h - 12, DONE, 16), on="complete", mouse=False)
    money_ = [clip(f"reward_currency{i}", w - 148 - i * 126, 22,
                   clip("icn", 0, 0, only_sample(icon(sign, 26, 26, 52)), size=(52, 52)),
                   text("txt", 56, 0, 70, 52, "head 42", align="left middle", sample=amount), size=(126, 52))
              for i, (sign, amount) in enumerate((("coin", "500"), ("gem", "25"), ("team_xp", "40")))]
    for unused in money_[prices:]:
        unused["//show"] = False
    content = clip("content", 40, 0, group(0, 0, panel(0, 0, w, h, 20), on="in_progress", mouse=False), lit, money_,
                   button("collect_btn", *button_at, "yes", "COLLECT", "head 56", glow=True, on="complete"),
                   button("info_btn", *button_at, "steel", "GO", "head 56", on="in_progress"), size=(w, h),
                   frames=["complete", "in_progress"], **{"//first": "complete" if done else "in_progress"})
    face_ = [well(62, 22, 150, 150, 16),
             clip("questgiver_anchor", 65, 26,
                  only_sample(masked(rect(0, 0, 144, 143, "#fff", 12),
                                     rect(0, 0, 144, 143, ["radial", "#6F95A3", "#3E5F6E", "#22343E"]),
                                     group(2, 12, PORTRAITS[who](), scale=0.88))), size=(144, 143))]
    return symbol(1080, h + 20, anchor("", 0, 0, 1080, h + 20), content, face_,
                  clip("header", 234, 14, text("txt", 0, 0, 410, 60, "head 56", align="left middle", sample=name),
                       size=(410, 60), mouse=False), text("desc_text", 234, 72, 520, 92, "main 34", "#D8D5CB",
                                                          "left middle", lines=True, sample=about), kids)

def way(w, amount):
    """The count stands on the bar, which turns green when it is full."""
    full = group(6, 6, filling(w - 12, 32, "yes"), keys={"init": {"alpha": 0}, "init+98": {"alpha": 0}, "init.": {"alpha": 1}})
    return [also(two_part_bar("progress_bar", 234, 172, w, 44), full),
            text("progress_text", 234, 172, w - 16, 44, "head 34", align="right middle", edge=INK, sample=amount)]

@movie.symbol
def QuestItemMed():
    return quest(232, "welder", "RAISE THE WALL", "Upgrade any defence twice", False, way(510, "1/2"), prices=2)

@movie.symbol
def QuestItemLrg():
    cards = clip("items", 234, 232,
                 [clip(f"item_{i}", i * 122, 0,
                       clip("card_anchor", 56, 64, only_sample(reward_sample(-88, -100, 176, *of)) if i < 3 else [],
                            scale=0.636), size=(112, 127))
                  for i, of in enumerate((("dna", "gem"), ("medkit", "info"), ("energy", "yes"), ("coin", "stone")))],
                 size=(480, 127))
    return quest(372, "warden", "HOLD THE BRIDGE", "Win 3 battles on the bridge with two stars or more", True,
                 way(784, "3/3"), cards, prices=3, button_at=(678, 238, 300, 116))

@movie.symbol
def QuestNotification():
    """Comes down over any screen when a quest has moved on, between its back button and its close button: below the player's
    money, which he wants to see while he buys, and no lower than 212, where buttons begin. Its sign waits at the
    edge, below an event's clock."""
    x, y, w, h = 152, 104, 776, 108
    moves = {"open": {"at": [x, y - 80, w, h], "alpha": 0}, "open.": {"at": [x, y, w, h], "alpha": 1},
             "close": {"at": [x, y, w, h], "alpha": 1}, "close.": {"at": [x, y - 80, w, h], "alpha": 0}}
    def along(item):
        left, top, *size = item["at"]
        return item | {"keys": {key: {"at": [left, top + value["at"][1] - y, *size], "alpha": value["alpha"]}
                                for key, value in moves.items()}}
    content = clip("content", x, y, shadow(w, h, 20), rect(0, 0, w, h, INK, 20), rect(4, 4, w - 8, h - 8, CANVAS_RIM, 16),
                   rect(4, 8, w - 8, h - 12, CANVAS, 16), icon("quests", 66, h / 2, 84),
                   gauge("progress_bar", 124, 79, 632, 22, tone="go", on="in_progress", shown=0.5),
                   text("progress_text", 560, 44, 192, 34, "main 28", DARK, "right middle", sample="1/2", on="in_progress"),
                   button("collect_btn", 540, 5, 220, 98, "yes", "COLLECT", "head 42", on="complete"), size=(w, h),
                   frames=["in_progress", "complete"], keys=moves)
    return symbol(1080, 240, content,
                  along(text("title_text", x + 124, y + 6, 404, 38, "head 38", DARK, "left middle", sample="RAISE THE WALL")),
                  along(text("objective_text", x + 124, y + 44, 404, 34, "main 28", "#4E3D28", "left middle",
                             sample="Upgrade any defence twice")),
                  icon_button("sign_btn", 1006, 328, 68, "quests", "yes"), frames=["open 8", "close 8"])
