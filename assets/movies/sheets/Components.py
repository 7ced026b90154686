"""The parts of all screens beside each other. Look at this sheet after each change of the kit."""
from kit import *

movie = Movie("UI/Components.swf")

def caption(x, y, w, say):
    return text("", x, y, w, 26, "main 22", "#93A4AA", say=say)

@movie.symbol
def Components():
    kids = [text("", 40, 18, 500, 66, "head 72", say="COMPONENTS", align="left middle"),
            text("", 540, 22, 500, 60, "main 26", LAMP, "right middle", say="steel holds, canvas speaks, light acts")]
    for i, (tone, say, about) in enumerate((("go", "FIGHT", "go: the next step"), ("yes", "CLAIM", "yes: gain, buy"),
                                            ("no", "LEAVE", "no: loss, danger"),
                                            ("info", "DETAILS", "info"), ("steel", "BACK", "steel: all others"))):
        kids += [button(f"tone_{i}", 40 + i * 204, 96, 184, 104, tone, say), caption(40 + i * 204, 208, 184, about)]
    for i, (about, keys) in enumerate((("normal", {}), ("pressed", {}), ("disabled", {}), ("with icon", {"sign": "build"}),
                                       ("main action: glow", {"glow": True}))):
        kids += [button(f"state_{i}", 40 + i * 204, 244, 184, 104, "go", "BUILD", **keys), caption(40 + i * 204, 356, 184, about)]
    kids += [price_button("price_0", 40, 392, 196, 140, sample="FINISH", price="250"), caption(40, 540, 196, "price button"),
             price_button("price_1", 252, 392, 196, 140, sample="BUY", price="1,200", currency="coin"),
             caption(252, 540, 196, "price button"),
             price_button("price_2", 464, 392, 196, 140, sample="REPAIR", price="40", currency="scrap"),
             caption(464, 540, 196, "disabled")]
    for i, (sign, about) in enumerate((("gear", "icon button"), ("gear", "pressed"), ("close", "close"))):
        kids += [icon_button(f"icon_{i}", 688 + i * 124, 406, 104, sign), caption(678 + i * 124, 540, 124, about)]
    kids += [tab("tab_0", 752, 600, 144, 84, "DECK"), tab("tab_1", 896, 600, 144, 84, "GEAR"), rail(752, 682, 288),
             caption(752, 694, 288, "window tabs")]
    kids += [use("dot_0", "cta", 776, 756), use("dot_1", "cta_count", 836, 756), chip(872, 730, 168), icon("clock", 902, 756, 45),
             text("", 926, 730, 104, 52, "head 42", say="12:40"), caption(742, 794, 130, "attention"),
             caption(872, 794, 168, "time left")]
    kids += [bar("bar_0", 40, 1140, 316, 44, sample="62%"), caption(40, 1192, 316, "progress"),
             bar("bar_1", 382, 1140, 316, 44, "yes"), caption(382, 1192, 316, "gain"),
             bar("bar_2", 724, 1140, 316, 44, "no", "240/1,000"), caption(724, 1192, 316, "health, low"),
             slider("slider", 40, 1232, 316), caption(40, 1312, 316, "slider"), toggle("toggle", 382, 1224, 316),
             caption(382, 1322, 316, "toggle"),
             stars("stars", 738, 1236, 5, 60), caption(724, 1312, 316, "full, pending, empty")]
    kids += [bubble(490, 1360, 250, 108),
             text("", 514, 1366, 202, 96, "main 34", DARK, "left middle", lines=True, say="Feeds 12 survivors"),
             caption(490, 1512, 250, "tooltip"),
             well(764, 1352, 132, 132, 18), icon("crate", 830, 1418, 92), well(908, 1352, 132, 132, 18),
             icon("lock", 974, 1418, 72), caption(764, 1512, 276, "slots (wells)")]
    kids += [row(40, 1554, 440, 96), row(40, 1658, 440, 96, own=True), caption(40, 1762, 440, "list rows: other, you"),
             halves("ring", 560, 1600, 120, 14, ["#FFDB8C", "#F0902B"]), lit_panel(720, 1560, 320, 180),
             caption(720, 1762, 320, "yours, ready"),
             canvas(40, 1810, 480, 90), ribbon(600, 1820, 420, 60)]
    return symbol(1080, 1920, rect(0, 0, 1080, 1920, ["#1D2A33", "#121A20"]), kids)
