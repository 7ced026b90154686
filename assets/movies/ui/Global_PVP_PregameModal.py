"""Both decks before a duel: the rival's above, one's own below."""
from kit import *
from kit.arena import arena
from kit.scenery import sides

movie = Movie("UI/Global_PVP_PregameModal.swf")

def deck(name, y):
    """Cards are 222 x 314; their level stands below them."""
    return clip(name, 40, y,
                [clip(f"slot{i}", 34 + i % 4 * 252, i // 4 * 272, well(0, 0, 176, 240, 14),
                      clip("card_anchor", 6, 4, only_sample(icon("card_back", 111, 157, 220)), scale=0.74), size=(176, 240))
                 for i in range(8)], size=(1000, 544))

def head(name, y, tone, label, power_, who):
    t = TONES[tone]
    return clip(name, 40, y, rect(0, 0, 1000, 96, INK, 16), rect(4, 4, 992, 88, t.rim, 12),
                rect(4, 8, 992, 84, [90, t.bottom, "#2A3841"], 12), face_disc(72, 46, 56, who, tone) if who else rival_face("face", 72, 46, 56),
                text("title_text", 152, 0, 520, 96, "head 72", align="left middle", sample=label),
                icon("card_power", 780, 48, 72), text("power_text", 826, 0, 160, 96, "head 72", align="left middle",
                                                      sample=power_), size=(1000, 96))

@movie.symbol
def PregameModal():
    ticker = clip("event_ticker", 40, 142, canvas(0, 0, 880, 100), icon("pvp", 90, 50, 84),
                  text("event_title", 150, 0, 380, 100, "head 56", DARK, "left middle", sample="IRON SUMMER CUP"),
                  text("event_text", 549, 0, 282, 100, "main 34", "#4E3D28", "right middle", sample="2 d 4 h left"),
                  icon_button("info_btn", 896, -4, 104, "info"), size=(1000, 104))
    tabs = clip("player_deck_tabs", 40, 922, text("deck_header_text", 0, 0, 360, 90, "head 56", align="left middle",
                                                   sample="YOUR DECK"),
                clip("preset_buttons", 520, 0, [tab(f"preset_{i}", i * 120, 0, 114, 90, str(i + 1)) for i in range(4)],
                     size=(480, 90)), rail(0, 90, 1000), size=(1000, 96))
    foot = clip("footer", 0, 1700, wide(0, 900, INK), wide(4, 3, STEEL_RIM),
                wide(7, 900, PANEL), text("reward_title_text", 40, 26, 560, 50, "main 34", QUIET,
                                                                  "left middle", sample="A win brings at least"),
                icon("victory_points", 80, 130, 84), text("vp_text", 132, 90, 200, 80, "head 72", "#B5E57F", "left middle",
                                                          sample="+32"),
                price_button("btn_start", 640, 30, 400, 156, "go", "FIGHT", "2", "rival_energy"),
                price_button("btn_alt_start", 330, 30, 290, 156, "steel", "ALL IN", "6", "rival_energy"), size=(1080, 220),
                lay={"bottom": 0})
    return symbol(1080, 1920, group(0, 0, everywhere("#0B1720"), arena(),
                                    wide(560, 2000, ["#17222AE6", "#111A20"]), sides(560, 2000), hit=True), ticker,
                  head("op_header", 264, "no", "GRIMJAW", "1,790", ""), deck("op_deck", 370),
                  text("versus_text", 410, 918, 130, 90, "head 72", LAMP, edge=INK, sample="VS"), tabs,
                  head("player_header", 1028, "info", "RAVEN", "1,852", "guard"), deck("player_deck", 1136), foot)
