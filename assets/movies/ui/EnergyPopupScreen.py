"""Energy has run out, or will soon: two ways to fill it up. What the player has is lit."""
from kit import *

movie = Movie("UI/EnergyPopupScreen.swf")

def way(x, title, own, card, sample):
    """Code hides what lies in the holder and puts its card there."""
    ground = lit_panel(x, 424, 394, 542, 20) if own else panel(x, 424, 394, 542, 20, face=RAISED)
    light = oval(x - 70, 390, 534, 610, ["radial", "#FFB34E59", "#FFB34E1F", "#FFB34E00"], spill=True) if own else None
    name, sign, tone = card
    return [light, ground, clip(title, x + 20, 440, text("txt", 0, 0, 354, 60, "head 56", LIT_RIM if own else TEXT, sample=sample),
                                size=(354, 60)),
            clip(name, x + 197, 618, only_sample(reward_sample(-88, -100, 176, sign, tone)))]

@movie.symbol
def EnergyPopup():
    h, w = 1010, 630
    fill = [gauge(f"progress_bar_{kind}", 0, 0, w, 84, ground=False) | ({"//show": False} if kind == "pvp" else {})
            for kind in ("pve", "pvp")]
    cuts = [rect(round(w / n * i) - 4, 5, 8, 74, INK, on=f"of{n}") for n in range(2, 11) for i in range(1, n)]
    needed = gauge("overlay", 0, 0, w, 84, fill=[rect(0, 0, w - 12, 72, "#3A3020", 36),
                                                  rect(0, 0, w - 12, 72, None, 36, line=["#FFC765", 6])], ground=False)
    bar_ = clip("energy_progress", 226, 192, rect(0, 3, w, 84, "#FFFFFF24", 42, spill=True), rect(0, 0, w, 84, INK, 42),
                rect(4, 5, w - 8, 75, WELL, 38), needed | {"//show": False}, fill,
                clip("chunks", 0, 0, cuts, size=(w, 84), frames=[f"of{n}" for n in range(1, 11)], **{"//first": "of10"}),
                size=(w, 84))
    signs = [glow(128, 190, 330, 330, "#FFC765"), clip("fuel_icon", 128, 190, only_sample(icon("energy", 0, 0, 96)), scale=1.98)]
    return symbol(900, h, bounds(900, h), signs,
                  text("txt_current_energy", 232, 84, 300, 100, "head 110", align="left middle", sample="4/10"),
                  icon("clock", 560, 138, 52, name="clock_icon"),
                  text("txt_timer", 600, 100, 256, 76, "main 34", "#C5D0D0", "left middle", sample="+1 in 12 min"), bar_,
                  text("txt_contextual", 226, 292, 630, 60, "main 42", "#FFA48E", "left middle", sample="This fight needs 6."),
                  way(44, "header_item", True, ("owned_energy", "food", "yes"), "YOU HAVE"),
                  text("txt_owned_energy", 64, 742, 354, 50, "main 34", "#E8D9BC", sample="3 cans left"),
                  button("btn_item", 70, 814, 342, 128, "yes", "EAT ONE", "head 56", glow=True),
                  way(462, "header_fuel", False, ("buy_energy", "energy", "gem"), "FILL IT UP"),
                  text("", 482, 742, 354, 50, "main 34", QUIET, say="At once", key="energy_popup_at_once"),
                  price_button("btn_hardbuy", 488, 806, 342, 136, "yes", "BUY", "50", "gem"))
