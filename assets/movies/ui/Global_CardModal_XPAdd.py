"""Feeding a card: the sheet lies low, so that the card stays in sight."""
from kit import *

movie = Movie("UI/Global_CardModal_XPAdd.swf")

BOOKS = [("yes", "x12"), ("info", "x4"), ("gem", "x1"), ("gold", "x0")]

def slot(i, tone, amount):
    """Pressed as a button; code puts a card into it."""
    return clip(f"slot_{i}", 70 + i * 240, 234, press("bg", 0, 0, 220, 250, well(0, 0, 220, 250, 20),
                                                      looks=("active", "disabled")),
                clip("card_anchor", 22, 25,
                     only_sample(group(0, 0, reward_sample(0, 0, 176, "card_manual", tone),
                                       text("", 8, 140, 160, 50, "head 42", edge=INK, align="right middle", say=amount))),
                     size=(176, 200), mid=True, mouse=False), size=(220, 250))

@movie.symbol
def Global_CardModal_XPAdd():
    ground = group(0, 0, wide(-50, 50, ["#00000000", "#00000080"]),
                   wide(0, 1200, INK), wide(4, 3, STEEL_RIM),
                   wide(7, 1200, PANEL),
                   poly([(480, 8), (600, 8), (980, 560), (100, 560)], ["#FFD48A2E", "#FFD48A00"]))
    head = clip("header", 0, 0, canvas(210, -48, 660, 108), text("header_text", 259, -46, 562, 104, "head 72", DARK,
                                                                 sample="TRAIN THIS CARD"),
                icon_button("close_button", 932, -40, 108, "close"),
                text("header_subtitle", 90, 84, 900, 60, "main 34", QUIET, sample="Tap a manual to use it"),
                size=(1080, 150))
    level = clip("progress", 0, 148, text("level_txt", 70, 0, 230, 60, "head 56", align="left middle", sample="LEVEL 12"),
                 glow(655, 29, 900, 150, LAMP) | {"keys": {"init": {"alpha": 0}, "gained": {"alpha": 1}, "gained.": {"alpha": 0}}},
                 gauge("bar", 300, 2, 710, 56, tone="yes"),
                 text("xp_txt", 300, 0, 710, 58, "head 42", edge=INK, sample="340/550"), size=(1080, 60),
                 frames=["init", "gained 36"], mouse=False)
    main = clip("main", 0, 0, level, [slot(i, *of) for i, of in enumerate(BOOKS)],
                also(button("btn_use", 70, 532, 940, 150, "go", "USE MAX", "head 72", glow=True), frames=["disabled"]),
                size=(1080, 716), frames=["use_max"])
    return symbol(1080, 1920, clip("vignette", 0, 0, everywhere(["#0A101500", "#0A101533", "#0A1015CC"]),
                                   size=(1080, 1920)), clip("content", 0, 1194, clip("", 0, 0, ground, size=(1080, 726)),
                                                            main, head, size=(1080, 726), frames=["use_max"],
                                                            lay={"bottom": 0}))
