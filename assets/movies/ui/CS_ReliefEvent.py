"""A convoy asks for help: what it needs, and what the city gets for it."""
from kit import *
from kit.speakers import locke

movie = Movie("UI/CS_ReliefEvent.swf")

@movie.symbol
def ReliefEvent():
    h = 1150
    rows = only_sample([use("", "Item", 0, i * 176) for i in range(4)])
    foot = clip("footer", 30, 880, lit_panel(0, 0, 840, 240, 20),
                text("shipment_award", 30, 12, 780, 60, "head 56", LAMP, "left middle", sample="FOR A FULL SHIPMENT"),
                [clip(f"currency{i}", 560 + i * 140, 82, anchor("icon_anchor", 0, 0, 56, 56, mid=True), only_sample(icon(sign, 28, 28, 56)),
                      text("amount_text", 62, 0, 90, 56, "head 42", align="left middle", sample=amount), size=(140, 56))
                 for i, (sign, amount) in enumerate((("coin", "900"), ("gem", "20")))],
                [clip(f"slot{i}", 30 + i * 126, 84, well(0, 0, 116, 132, 12), only_sample(reward_sample(0, 0, 116, *of)),
                      clip("card_anchor", 58, 66, scale=0.6), size=(116, 132))
                 for i, of in enumerate((("crate", "gold"), ("dna", "gem"), ("medkit", "yes"), ("gift", "info")))],
                button("collect_btn", 560, 148, 250, 76, "yes", "SEND IT OFF", "head 42"), size=(840, 240))
    wall = group(0, 0, screen_ground("#2C3B44", "#1B2830", "#11191F"), planks("#0000001F"),
                 lamplight(540, 140, 1100, 900), size=(1080, 1920), mouse=False)
    top = 560
    asks = group(0, 0, group(0, top - 380, thinner(locke(), 1.3), scale=0.42),
                 poly([(460, 268), (400, 318), (460, 336)], "#42545F", ink=6, spill=True), panel(440, 190, 560, 210, 24),
                 poly([(460, 278), (416, 314), (460, 328)], "#3A4A54", spill=True),
                 text("", 476, 206, 488, 178, "main 42", TEXT, lines=True, key="relief_call",
                      say="We are short of a few things. Can you spare them?"), mouse=False)
    return symbol(1080, 1920, press_stop(), wall, asks, shifted(90, top, panel(0, 0, 900, h, 28, screws=True)),
                  clip("header", 210, top - 50, canvas(0, 0, 660, 108),
                       text("title_text", 49, 2, 562, 104, "head 72", DARK, sample="THE CONVOY NEEDS"), size=(660, 110)),
                  shifted(90, top, clip("timer", 330, 92, chip(0, 0, 240, 56), icon("clock", 34, 28, 48),
                                        text("timer_text", 62, 0, 166, 56, "head 42", sample="5H 18M"), size=(240, 56)),
                          clip("contents", 30, 166, clip("item_anchor", 0, 0, rows, size=(840, 700)), size=(840, 700)), foot))

@movie.symbol
def Item():
    """The row of what was given is green."""
    w, h = 840, 164
    return symbol(w, 176, row(0, 0, w, h, on="default"), rect(0, 0, w, h, INK, 14, on="complete"),
                  rect(4, 4, w - 8, h - 8, ["#4F7A36", "#33502A"], 11, on="complete"), well(16, 18, 124, 124, 14),
                  anchor("icon_anchor", 28, 30, 100, 100, mid=True), only_sample(icon("food", 78, 80, 100)),
                  text("amount_text", 168, 18, 320, 70, "head 72", align="left middle", sample="240"),
                  clip("currency", 168, 88, anchor("icon_anchor", 0, 0, 52, 52, mid=True), only_sample(icon("coin", 26, 26, 52)),
                       text("amount_text", 60, 0, 200, 52, "head 42", "#B5E57F", "left middle", sample="+180"),
                       size=(300, 56)), text("complete_text", 520, 18, 300, 124, "head 56", "#B5E57F", sample="GIVEN",
                                             on="complete"),
                  button("action_btn", 560, 26, 260, 112, "go", "GIVE", "head 56", on="default"),
                  frames=["default", "complete"])
