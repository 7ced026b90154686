"""Gems spent during an event light one lantern after the other; each brings a present."""
from kit import *
from kit import title

movie = Movie("UI/Global_TieredSpender.swf")

ROW = 248  # from one row to the next

@movie.symbol
def Global_TieredSpender():
    wall = group(0, 0, screen_ground("#22303A", "#18232A", "#10181D"),
                 [rect(x, -700, 14, 3320, "#FFFFFF06", spill=True) for x in across(-1380, 45)],
                 oval(-160, -100, 1400, 900, ["radial", "#FFB45A66", "#FF9A3C1F", "#FF9A3C00"], spill=True), size=(1080, 1920),
                 hit=True)
    waiting = clip("", 0, 0, group(0, 200, title.people(raises=False), spill=True, tint="#4A5A66"), size=(1080, 1920), lay={"bottom": 0}, mouse=False)
    ticker = clip("event_ticker", 40, 212, canvas(0, 0, 1000, 136, tails=False),
                  group(78, 60, glow(0, 0, 220, 220, "#FFB34E"), icon("gift", 0, 0, 128)),
                  text("event_title", 168, 14, 500, 60, "head 56", DARK, "left middle", sample="THREE LANTERNS"),
                  text("event_text", 168, 75, 136, 40, "main 34", "#4E3D28", "left middle", sample="Ends in"),
                  chip(330, 71, 250, 50), icon("clock", 359, 96, 43),
                  text("event_timer_text", 386, 71, 184, 50, "head 42", sample="1D 04H"),
                  button("store_btn", 716, 14, 250, 108, "go", "STORE", "head 56", glow=True), size=(1000, 136))
    marks = clip("vp_nubbins", 0, 0, [clip(f"vipnubbin_{i}", x, 50, text("txt", 0, 0, 160, 44, "head 42", color, align, sample=sample),
                                           size=(160, 44))
                                      for i, (x, color, align, sample) in enumerate(((0, LAMP, "left middle", "200"),
                                                                                     (416, TEXT, "right middle", "600")))],
                 size=(576, 94), spill=True, frames=["init 12"])
    way = clip("vip_bar", 40, 372, panel(0, 0, 1000, 164, 20), icon("gem", 88, 78, 108),
               clip("amount", 158, 22, text("txt", 0, 0, 220, 84, "head 100", align="left middle", sample="440"), size=(220, 84)),
               text("", 160, 104, 220, 42, "main 34", QUIET, "left middle", say="spent", key="tiered_spent"),
               gauge("bar", 392, 50, 576, 56, marks), text("nexttier_txt", 540, 108, 280, 44, "main 34", "#D5DCD8",
                                                           sample="160 to go"), size=(1000, 164))
    sub = clip("subheader", 0, 556, ribbon(184, 0, 480, 58), text("txt", 208, 0, 410, 58, "head 42", DARK,
                                                                  sample="ONE LIGHT, ONE PRESENT"), anchor("icn", 0, 0, 1, 1),
               size=(1080, 60))
    return symbol(1080, 1920, wall, waiting,
                  list_area("scrollarea", 0, 636, 1080, 1284, rows=["UI/Global_TieredSpender.swf:Prize_OLD"] * 3,
                            grows={"top": 636, "bottom": 0}), ticker, way, sub)

@movie.symbol
def Prize_OLD():
    """A lantern on the cable that runs from row to row; it burns when the present has come. "odd" is the next one."""
    x, w, h = 184, 856, 228
    cable = [rect(103, -20, 10, ROW + 20, INK, spill=True), rect(106, -20, 4, ROW + 20, "#54666F", spill=True)]
    burning = group(0, 0, rect(105, -20, 6, ROW + 20, LAMP, spill=True), glow(108, 92, 380, 380, "#FFB34E"), title.lantern(108, 2, 0.5),
                    lit_panel(x, 0, w, h, 20), on="claimed", spill=True)
    dark = group(0, 0, group(0, 0, title.lantern(108, 2, 0.5), tint="#4A5A66"), on="open", spill=True)
    cards = [clip(f"item_{i}", x + 24 + i * 158 + 75, 27 + 85, clip("card_anchor", 0, 0, only_sample(reward_sample(-88, -100, 176, *of))),
                  scale=0.852)
             for i, of in enumerate((("dna", "gem"), ("card_manual", "info"), ("ticket", "info"), ("coins", "yes")))]
    done = group(0, 0, circle(x + 752, 100, 48, INK), circle(x + 752, 100, 43, TONES["yes"].rim),
                 circle(x + 752, 102, 41, TONES["yes"].face), icon("check", x + 752, 98, 62), on="claimed")
    content = clip("content", 0, 0, cable, dark, burning, chip(36, 172, 142, 52), icon("gem", 62, 197, 46),
                   clip("amount", 84, 172, text("txt", 0, 0, 90, 52, "head 42", LIT_RIM, sample="600"), size=(90, 52)), cards, done,
                   text("received_text", x + 662, 154, 180, 50, "head 42", "#C6E88C", sample="RECEIVED", on="claimed"),
                   group(0, 0, large_icon("gift", x + 752, 110, 110), on="open"),
                   anchor("btn_claim", 0, 0, 1, 1), button("btn_view_all", x + 664, 62, 176, 104, "steel", "VIEW ALL", "head 42"),
                   size=(1080, h), frames=["claimed", "open"], **{"//first": "open"})
    return symbol(1080, ROW, anchor("", 0, 0, 1080, ROW),
                  [panel(x, 0, w, h, 20, face=face_, rim=rim) | {"on": look} for look, face_, rim in
                   (("odd", RAISED, TONES["go"].rim), ("even", PANEL, STEEL_RIM))], content, frames=["odd", "even"])
