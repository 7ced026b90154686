"""Research: what runs now, then an entry for each kind of building with its next two steps."""
from kit import *

movie = Movie("UI/CS_ResearchMenu.swf")

W = 836

@movie.symbol
def Research_Subheader_Inprogress():
    """Lit, because it is the player's own and runs by itself."""
    return symbol(W, 200, lit_panel(0, 0, W, 196), well(20, 22, 148, 148), glow(94, 96, 150, 150, LAMP),
                  icon("research", 94, 94, 120), text("name_txt", 190, 16, 380, 60, "head 56", align="left middle",
                                                      sample="DRIP PIPES"),
                  text("level_txt", 190, 72, 380, 44, "main 34", LAMP, "left middle", sample="Level 2"),
                  gauge("timer_progressbar", 190, 124, 380, 48),
                  text("time_txt", 200, 124, 352, 50, "head 42", edge=INK, sample="1:24:09"),
                  text("completenow_txt", W - 246, 10, 226, 32, "main 26", QUIET, sample="At once"),
                  price_button("button_completenow", W - 246, 44, 226, 136, "yes", "FINISH", "45", "gem"))

def step(name, x, w, locked):
    """One level of research: open, or locked with its reason."""
    h = 356
    off = {"locked": {"color": OFF_TEXT}}
    time = clip("time_required", 16, 244, icon("clock", 24, 26, 44),
                text("time_required_text", 52, 0, 112, 52, "head 34", align="left middle", sample="45:00"), size=(164, 52),
                on="unlocked")
    left = clip("time_left", 20, 252, text("timeleft_title", 0, 0, 168, 36, "main 28", QUIET, "left middle", sample="Left"),
                text("timeleft_text", 0, 36, 168, 48, "head 42", LAMP, "left middle", sample=""), size=(168, 84),
                on="unlocked")
    made = clip(name, x, 212, well(0, 0, w, h, 16), anchor("building_anchor", w - 90, 8, 76, 56, mid=True),
                text("level_txt", 20, 12, w - 110, 52, "head 42", LAMP, "left middle",
                     sample="LEVEL 3" if locked else "LEVEL 2", keys=off),
                text("desc_txt", 20, 70, w - 40, 76, "main 28", align="left top", lines=True,
                     sample="Lamps for dark months." if locked else "Pipes water every bed.", keys=off),
                [[text(f"stat_{i}", 20, 148 + i * 42, w - 140, 42, "main 28", QUIET, "left middle",
                       sample="Food an hour" if i == 0 else ""),
                  text(f"stat_{i}_amount", w - 130, 148 + i * 42, 110, 42, "head 42", "#B5E57F", "right middle",
                       sample="+6" if i == 0 else "", keys=off)] for i in range(2)],
                clip("lock", 20, 240, icon("lock", 42, 42, 84), size=(84, 84), on="locked"),
                text("lock_txt", 112, 232, w - 128, 104, "head 42", POOR, lines=True, sample="NEEDS LEVEL 2", on="locked"),
                clip("done", w / 2 - 42, 242, icon("check", 42, 42, 84), size=(84, 84), on="unlocked", show=False),
                time, left, price_button("button_research", w - 206, 224, 190, 120, "yes", "START", "1,800", "coin") |
                {"on": "unlocked"},
                not_in_previews(price_button("button_complete", w - 206, 224, 190, 120, "yes", "FINISH", "45", "gem") |
                                {"on": "unlocked"}), size=(w, h), frames=["locked", "unlocked"])
    return made | {"//first": "locked" if locked else "unlocked"}

@movie.symbol
def ResearchItem():
    half = (W - 52) / 2
    now = clip("research_current", 0, 0, well(20, 20, 220, 170), anchor("building_anchor", 20, 20, 220, 170, mid=True),
               only_sample(sample_building(20, 20, 220, 170)),
               text("name_txt", 262, 14, W - 284, 60, "head 56", align="left middle", sample="GREENHOUSE"),
               text("desc_txt", 262, 68, W - 284, 76, "main 28", QUIET, "left top", lines=True,
                    sample="Food, even in winter."), chip(262, 154, 220, 44), anchor("type_icn", 270, 156, 40, 40),
               only_sample(icon("food", 290, 176, 40)), text("type_txt", 320, 154, 154, 44, "head 34", sample="FOOD"),
               anchor("ref_icn", 500, 152, 48, 48), size=(W, 200))
    return symbol(W, 590, panel(0, 0, W, 584), now, step("research_nextlevel", 20, half, False),
                  step("research_nextlevellocked", 32 + half, half, True))

@movie.symbol
def ResearchMenu():
    rows = ["UI/CS_ResearchMenu.swf:" + name for name in ("Research_Subheader_Inprogress", "ResearchItem", "ResearchItem")]
    return symbol(900, 1400, bounds(900, 1400), clip("anim", 0, 0, list_area("scroll", 32, 84, W, 1284, rows=rows),
                                                     size=(900, 1400)))
