"""Gems spent during an event bring presents."""
from kit import *

movie = Movie("UI/Global_TieredSpender.swf")

@movie.symbol
def Global_TieredSpender():
    wall = group(0, 0, wide(-700, 3320, ["#2C3B44", "#1B2830", "#11191F"]),
                 [rect(x, -300, 5, 2700, "#0000001F", spill=True) for x in range(-380, 1480, 84)],
                 lamplight(540, 120, 900, 700), size=(1080, 1920), hit=True)
    ticker = clip("event_ticker", 40, 166, canvas(0, 0, 1000, 122), icon("gift", 90, 60, 110),
                  text("event_title", 160, 8, 420, 64, "head 56", DARK, "left middle", sample="NIGHT WATCH"),
                  text("event_text", 160, 66, 420, 44, "main 34", "#4E3D28", "left middle", sample="Ends in"),
                  chip(420, 62, 216, 50), icon("clock", 448, 87, 43),
                  text("event_timer_text", 474, 62, 150, 50, "head 42", sample="1D 04H"),
                  button("store_btn", 700, 10, 256, 104, "yes", "STORE", "head 56"), size=(1000, 122))
    way = clip("vip_bar", 40, 310, panel(0, 0, 1000, 210, 20, screws=True), icon("gem", 74, 56, 76),
               clip("amount", 118, 20, text("txt", 0, 0, 150, 70, "head 72", align="left middle", sample="440"),
                    size=(150, 70)), text("nexttier_txt", 280, 24, 680, 62, "main 34", LAMP, "right middle",
                                          sample="60 to the next present"), milestones("bar", 40, 98, 920, 48),
               size=(1000, 210))
    sub = clip("subheader", 40, 540, ribbon(0, 0, 560), clip("icn", 500, 4, size=(52, 52)),
               text("txt", 24, 0, 460, 60, "head 56", DARK, "left middle", sample="YOUR PRESENTS"), size=(1000, 60))
    return symbol(1080, 1920, wall, list_area("scrollarea", 0, 620, 1080, 1300,
                                              rows=["UI/Global_TieredSpender.swf:Prize_OLD"],
                                              grows={"top": 620, "bottom": 0}), ticker, way, sub)

@movie.symbol
def Prize_OLD():
    w, h = 1000, 300
    items = [clip(f"item_{i}", 28 + i * 158, 92, only_sample(reward_sample(0, 0, 176, *of)), size=(176, 200), scale=0.84)
             for i, of in enumerate((("crate", "gold"), ("dna", "gem"), ("medkit", "yes"), ("coins", "info")))]
    content = clip("content", 40, 0, icon("gem", 60, 48, 64),
                   clip("amount", 100, 12, text("txt", 0, 0, 220, 72, "head 72", align="left middle", sample="500"),
                        size=(220, 72)), items, text("received_text", 680, 100, 300, 140, "head 56", "#B5E57F",
                                                     sample="RECEIVED", on="claimed"),
                   button("btn_claim", 690, 116, 284, 120, "yes", "COLLECT", "head 56", on="open"),
                   button("btn_view_all", 744, 10, 230, 84, "steel", "VIEW ALL", "head 42"), size=(w, h),
                   frames=["claimed", "open"], **{"//first": "open"})
    return symbol(1080, h + 14, anchor("", 0, 0, 1080, h + 14),
                  [row(40, 0, w, h, odd=look == "odd") | {"on": look} for look in ("odd", "even")], content,
                  frames=["odd", "even"])
