"""What a villager can make of old parts."""
from kit import *

movie = Movie("UI/CS_ModalRecycling.swf")

@movie.symbol
def ModalRecycling():
    h = 1440 # the third row looks in: there are more
    return symbol(900, h, bounds(900, h), clip("worker_anchor0", 40, 84, clip("card_anchor", 0, 0, scale=0.78),
                                               size=(260, 300)),
                  only_sample(rect(40, 84, 240, 280, "#0D131766", 18), sample_person(56, 106, 208, 254, "welder")),
                  text("luck_bonus_txt", 320, 96, 540, 96, "main 34", QUIET, "left middle", lines=True,
                       sample="Luck saves parts now and then."),
                  villager_stat("stat0", 320, 204, 260, "Luck", "17", "luck", h=150),
                  list_area("scrollarea", 20, 392, 860, h - 430, rows=["UI/CS_ModalRecycling.swf:RecyclingItem"]))

@movie.symbol
def RecyclingItem():
    """Parts on the left become the thing on the right."""
    w, h = 860, 434
    counts = [f"parts_{n}" for n in range(1, 6)]
    signs = [("scrap", "4/10"), ("rope", "6/2"), ("gas", "1/1"), ("battery", "3/1"), ("timber", "5/4")]
    parts = [clip(f"part_{i}", 16 + i * 128, 0, gear_slot("gear_slot", 0, 0, 116, sign),
                  text("partsnum_txt", -6, 118, 128, 44, "head 42", sample=count), size=(116, 164), on=counts[i:])
             for i, (sign, count) in enumerate(signs)]
    made = clip("part_primary", 690, 4, rect(0, 0, 150, 150, INK, 18),
                rect(4, 4, 142, 142, ["radial", TONES["go"].side, INK], 14),
                clip("icn_part", 15, 15, only_sample(icon("medkit", 60, 60, 120)), size=(120, 120)), size=(150, 150))
    chart = clip("parts_chart", 0, 126, rect(8, -8, w - 16, 180, "#0D131766", 14), parts, made, size=(w, 170),
                 frames=counts, **{"//first": "parts_4"})
    time_ = clip("time_left", 24, 328, icon("clock", 40, 42, 64),
                 text("time_title_text", 84, 0, 300, 38, "main 28", QUIET, "left middle", sample="Takes"),
                 text("time_left_text", 84, 34, 300, 50, "head 42", align="left middle", sample="45M"), size=(400, 84))
    return symbol(w, h + 16, anchor("", 0, 0, w, h + 16), panel(0, 0, w, h, 20),
                  text("title_txt", 28, 8, 800, 60, "head 56", align="left middle", sample="FIELD KIT"),
                  text("desc_txt", 28, 64, 800, 46, "main 34", QUIET, "left middle",
                       sample="Makes a wounded villager whole again."), chart, time_,
                  button("create_btn", 490, 312, 350, 108, "yes", "MAKE", "head 56"))
