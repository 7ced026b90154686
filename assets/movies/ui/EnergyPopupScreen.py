"""Energy has run out, or will soon: two ways to fill it up, side by side."""
from kit import *

movie = Movie("UI/EnergyPopupScreen.swf")

def choice(x, name, card, title, sample, *kids):
    """Code hides what lies in the holder and puts its card there."""
    return [panel(x, 420, 406, 520, 20), clip(title, x, 420, rect(4, 7, 398, 76, "#18232AB3", 14),
                                              text("txt", 16, 7, 374, 76, "head 42", sample=sample), size=(406, 90)),
            clip(name, x + 115, 516, only_sample(reward_sample(0, 0, 176, *card)),
                 text("txt", 0, 200, 176, 40, "main 34", show=False), size=(176, 200)), kids]

@movie.symbol
def EnergyPopup():
    h = 980
    fill = [gauge(f"progress_bar_{kind}", 0, 0, 560, 64, tone=tone) | ({"//show": False} if kind == "pvp" else {})
            for kind, tone in (("pve", "info"), ("pvp", "no"))]
    cuts = [rect(round(560 / n * i) - 2, 5, 4, 54, INK, on=f"of{n}") for n in range(2, 21) for i in range(1, n)]
    overlay = gauge("overlay", 0, 0, 560, 64, tone="gold", ground=False, alpha=0.35)
    bar_ = clip("energy_progress", 210, 168, fill, overlay | {"//show": False},
                clip("chunks", 0, 0, cuts, size=(560, 64), frames=[f"of{n}" for n in range(1, 21)], **{"//first": "of10"}),
                size=(560, 64))
    return symbol(900, h, bounds(900, h), clip("fuel_icon", 130, 200, only_sample(icon("energy", 0, 0, 96)), scale=1.3),
                  text("txt_current_energy", 500, 84, 270, 80, "head 72", align="right middle", sample="4/10"), bar_,
                  icon("clock", 240, 272, 48, name="clock_icon"),
                  text("txt_timer", 276, 242, 494, 60, "main 34", QUIET, "left middle", sample="One more in 12 min"),
                  text("txt_contextual", 60, 318, 780, 76, "main 42", "#F7A28A", sample="You need 6 for this fight"),
                  choice(40, "owned_energy", ("energy", "info"), "header_item", "FROM YOUR STORE",
                         text("txt_owned_energy", 50, 726, 386, 56, "main 34", QUIET, sample="You have 3"),
                         button("btn_item", 64, 796, 358, 120, "yes", "USE", "head 56")),
                  choice(454, "buy_energy", ("energy", "gem"), "header_fuel", "FILL IT UP",
                         price_button("btn_hardbuy", 478, 784, 358, 132, "yes", "BUY", "50", "gem")))
