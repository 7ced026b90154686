"""The store is a stall under an awning: offers above, then tiles in rows of three, each of which is a button itself."""
import math

from kit import *
from kit import title
from kit.loot import crate

movie = Movie("UI/Global_Store.swf")

TILE = (322, 300)
WIDE = 1026  # of the list: three tiles with their gaps

# ---- the stall

AWNINGS = {"ca": ["#E2573F", "#A83424"], "sh": ["#4DA3C9", "#24607F"], "cs": ["#7DBD4A", "#47782A"]}

def awning(colors, y=132, h=106):
    """The roof's colour tells whose store it is."""
    w = 94
    strips = [poly([(x, y), (x + w, y), (x + w, y + h - 26)] + arc(x + w / 2, y + h - 26, w / 2, 26, 0, 180, 10),
                   colors if (x + 400) // w % 2 else ["#FFF3DA", "#D2BF93"], ink=5) for x in across(-400, w)]
    return [wide(y + h - 30, 60, ["#00000080", "#00000000"]), strips,
            wide(y - 12, 18, ["#7C8F98", "#35454F"], ink=4),
            wide(y + 6, 22, ["#00000059", "#00000000"])]

def counter():
    """Behind the list; where that is short, the stall isn't empty."""
    board = 1566
    goods = [large_icon("food", 550, board - 64, 130),
             large_icon("rope", 650, board - 72, 150), crate(950, board, "standard", 0.42),
             title.lantern(800, board - 197, 0.6), large_icon("helmet", 950, board - 196, 130)]
    return clip("", 0, 0, group(0, 0, glow(800, board - 90, 900, 560, "#FFB84D"), spill=True),
                group(0, 0, goods, wide(board, 40, ["#9A6E44", "#5E3F26"], ink=5), wide(board + 40, 400, ["#4A3424", "#2A1E16"]),
                      tint="#757E87", spill=True), size=(1080, 1920), lay={"bottom": 0}, mouse=False)

@movie.symbol
def Global_Store():
    wall = group(0, 0, screen_ground("#1B252C", "#22303A", "#141C22"), planks(), size=(1080, 1920), mouse=False)
    roofs = clip("gfx", 0, 0, wide(-700, 832, ["#0A1015", "#121B21"]),
                 [group(0, 0, awning(colors), spill=True, on=loop) for loop, colors in AWNINGS.items()], size=(1080, 350),
                 frames=list(AWNINGS), mouse=False)
    tabs = clip("preset_buttons", 40, 250,
                [tab(f"preset_{i}", i * 335, 0, 330, 100, label, sign, dot=True)
                 for i, (sign, label) in enumerate((("combat", "COMBAT"), ("shooter", "SHOOTER"), ("city", "CITY")))],
                size=(1000, 100))
    head = clip("header_main", 0, 0, roofs, canvas(250, 144, 580, 90),
                clip("deck_header_text", 250, 144, text("battle_deck_text", 50, 0, 480, 88, "head 72", DARK,
                                                        sample="COMBAT STORE"), size=(580, 90), mouse=False), tabs,
                wide(350, 6, LIT_RIM),
                wide(356, 14, ["#00000080", "#00000000"]), size=(1080, 360), frames=["store"])
    rows = ["UI/Global_Store.swf:" + name for name in ("Header_Tier", "Section_FPP", "SubheaderPromo", "StoreItem",
                                                       "StoreItem", "StoreItem", "SubheaderMain", "StoreItem", "StoreItem",
                                                       "StoreItem", "StoreItem", "StoreItem", "StoreItem")]
    return symbol(1080, 1920, press_stop(), wall, counter(), list_area("scrollarea", 27, 356, WIDE, 1564, rows=rows,
                                              grows={"top": 356, "bottom": 0}), head,
                  clip("anchor_purchase", 540, 900, mouse=False))

@movie.symbol
def Popup_Purchase():
    """The receipt floats up."""
    return symbol(0, 0,
                  clip("content", 0, 0, rect(-350, -46, 700, 92, [90, "#0D131700", "#0D1317E6", "#0D1317E6", "#0D131700"]),
                       text("txt", -330, -44, 660, 88, "head 56", "#B5E57F", edge=INK, sample="RAID TICKETS X5"),
                       keys={"in": {"at": [0, 60], "alpha": 0}, "in+8": {"at": [0, 0], "alpha": 1},
                             "in+34": {"at": [0, -20], "alpha": 1}, "in.": {"at": [0, -60], "alpha": 0}}), frames=["in 45"],
                  mouse=False)

# ---- headers

@movie.symbol
def Header_Tier():
    gems = clip("gems", 20, -2, icon("gem", 22, 24, 46), text("gemnum_txt", 52, 0, 70, 48, "head 42", align="left middle",
                                                              sample="60"), size=(130, 48))
    bar_ = gauge("bar", 126, 78, 596, 40, gems | {"at": [12, -56, 130, 48], "spill": True},
                 text("nexttier_txt", 146, -56, 250, 46, "main 34", QUIET, "left middle", sample="to next tier",
                      spill=True), clip("", 400, -58, chip(0, 0, 196, 48), icon("clock", 28, 24, 41), spill=True),
                 text("timeremaining_txt", 450, -58, 140, 48, "head 34", sample="2D 06H", spill=True))
    # A finished quest hangs its sign over the right corner.
    return symbol(WIDE, 144, anchor("", 0, 0, WIDE, 144), panel(13, 14, 1000, 120, 20), icon("trophy", 76, 72, 96), bar_,
                  button("btn_claim", 738, 24, 220, 100, "steel", "REWARDS", "head 42", dot=True))

@movie.symbol
def Section_FPP():
    """The best offer has warm light round it."""
    w, h = 1000, 360
    rays = [poly([(180, 190), (180 + 1100 * math.cos(math.radians(a)), 190 + 1100 * math.sin(math.radians(a))),
                  (180 + 1100 * math.cos(math.radians(a + 9)), 190 + 1100 * math.sin(math.radians(a + 9)))], "#FFD99A1F")
            for a in range(0, 360, 20)]
    ground = group(13, 14, oval(-100, -60, w + 200, h + 120, ["radial", "#FFB34E59", "#FFB34E26", "#FFB34E00"], spill=True),
                   shadow(w, h, 22), rect(0, 0, w, h, INK, 22), rect(4, 4, w - 8, h - 8, "#FFE3A6", 18),
                   rect(4, 9, w - 8, h - 13, ["#9C5A2A", "#5A3320", "#33251F"], 18),
                   masked(rect(4, 9, w - 8, h - 13, "#fff", 18), rays), mouse=False)
    gifts = [("gem", "gem"), ("crate", "gold"), ("coins", "yes"), ("dna", "info"), ("medkit", "yes"), ("ticket", "stone"),
             ("card_manual", "info"), ("coin", "stone")]
    items = clip("items", 36, 112,
                 [clip(f"item_{i}", i * 118 + 56, 64, only_sample(reward_sample(-88, -100, 176, *of)) if i < 6 else [],
                       scale=0.636) for i, of in enumerate(gifts)], size=(944, 128))
    about = clip("subheader", 0, 0, text("offer_text", 49, 26, 720, 80, "head 72", edge="#3A2010", align="left middle",
                                         sample="NIGHT WATCH PACK"), icon("clock", 76, 310, 56),
                 text("disclaimer_text", 114, 266, 500, 90, "main 34", "#F0DDB8", "left middle", lines=True,
                      sample="One per player, 11 h 42 min left"), sticker("sticker", 924, 84, 190, "5X"), size=(WIDE, 374),
                 mouse=False)
    prices = [button("cost_btn", 640, 248, 344, 112, "yes", "$4.99", "head 72", glow=True),
              not_in_previews(price_button("cost_hc_btn", 640, 248, 344, 112, "yes", "", "250", "gem"),
                              price_button("cost_sc_btn", 640, 248, 344, 112, "yes", "", "12,000", "coin"))]
    return symbol(WIDE, 390, anchor("", 0, 0, WIDE, 390), ground, items, about, prices)

def head_of_rows(*kids):
    return symbol(WIDE, 84, anchor("", 0, 0, WIDE, 84), ribbon(13, 14, 430), rect(450, 43, 563, 2, "#FFFFFF24"),
                  text("txt", 37, 14, 360, 60, "head 56", DARK, "left middle", sample="GEMS"), kids, mouse=False)

@movie.symbol
def SubheaderMain():
    return head_of_rows()

@movie.symbol
def SubheaderPromo():
    return head_of_rows(chip(793, 16, 220, 56), icon("clock", 825, 44, 48),
                        text("timeleft_txt", 853, 16, 142, 56, "head 42", sample="5H 18M"))

# ---- tiles

def price(name, y, sign, amount, color=TEXT, font="head 56", size=48, dx=0, **keys):
    """Code centres the amount on the origin of "cost", with the money's icon before it."""
    money = clip("anchor", -size - 8, -size / 2, only_sample(icon(sign, size / 2, size / 2, size)) if sign else [],
                 size=(size, size))
    row_ = clip("cost", TILE[0] / 2 + dx, y, money, text("costnum_txt", 0, -30, 150, 60, font, color, "left middle",
                                                         edge=keys.pop("edge", "yes"), sample=amount), size=(0, 0))
    return clip(name, 10, 8,
                clip("value_shadow", 40, y - 26, rect(0, 0, 240, 52, [90, "#0D131700", "#0D131799", "#0D131700"]),
                     size=(240, 52), show=False), row_, clip("strikethrough", 110, y - 2, rect(0, 0, 100, 6, "#C2301F", 3),
                                                             size=(100, 5), show=False), size=TILE, mouse=False, **keys)

@movie.symbol
def StoreItem():
    w, h = TILE
    ph = 76
    py = h - ph - 4
    t = TONES["yes"]
    open_ = ["sale", "available", "limited"]
    ground = [shadow(w, h, 20), rect(0, 0, w, h, INK, 20), rect(4, 4, w - 8, h - 8, "#7D9099", 16),
              rect(4, 7, w - 8, h - 11, ["#41535E", "#2E3E48"], 16)]
    glow_ = [rect(4, 60, w - 8, py - 60, ["radial", TONES[tone].top + "B3", TONES[tone].top + "4D", TONES[tone].top + "00"],
                  on=look, mouse=False) for look, tone in (("sale", "gem"), ("available", "info"), ("limited", "go"))]
    foot = group(0, 0, rect(4, py, w - 8, ph, t.side, 16), rect(4, py, w - 8, 20, t.side), rect(4, py, w - 8, 4, INK),
                 rect(4, py + 4, w - 8, 4, t.rim), rect(4, py + 8, w - 8, ph - 16, t.face, 12),
                 rect(4, py + 8, w - 8, 14, t.top), on=open_, mouse=False)
    gone = group(0, 0, rect(4, py, w - 8, ph, ["#3B4850", "#2B363D"], 16), rect(4, py, w - 8, 20, "#3B4850"),
                 on="purchased", mouse=False)
    over = group(10, 8, rect(4, 7, w - 8, py - 7, "#18232A99", 16), icon("check", w / 2, 140, 110), on="purchased", mouse=False)
    name_ = clip("item_name", 10, 8, text("itemname_txt", 16, 9, w - 32, 50, "head 42", sample="RAID TICKETS"),
                 size=(w, 60), mouse=False)
    ribbon_ = flag("ribbon", 0, 74, 128, looks={"red": "no", "green": "yes", "yellow": "gold"}, mouse=False)
    prices = [price("cost", py + 40, "coin", "1,200", on=["available", "limited"]),
              price("cost_sale", py + 40, "gem", "75", "#FFCF45", dx=-42, on="sale"),
              price("value", 196, "", "X5", on=open_, **{"//show": False}),
              price("cost_old", py + 40, "", "100", "#DCEFC6", "head 42", 34, dx=82, on="sale")]
    return symbol(342, 316, anchor("bounds", 0, 0, 342, 316), clip("collider", 0, 0, anchor("", 0, 0, 342, 316), size=(342, 316), hit=True),
                  group(10, 8, ground, mouse=False), shifted(10, 8, glow_, foot, gone),
                  clip("card", 97, 74, only_sample(icon("ticket", 74, 70, 134)), size=(148, 140), mouse=False),
                  clip("anchor_rewardcard", 171, 146, scale=0.78, mouse=False),
                  clip("collider_item", 97, 68, anchor("", 0, 0, 148, 140), size=(148, 140), hit=True), over,
                  clip("header_bg", 14, 15, rect(0, 0, w - 8, 52, "#18232AB3", 14), size=(w - 8, 52), mouse=False), name_,
                  ribbon_, clip("purchased", 10, 8, text("itemname_txt", 20, py + 4, w - 40, ph - 8, "head 42", "#87959B",
                                                         sample="SOLD OUT"), size=TILE, on="purchased", mouse=False),
                  prices, frames=["purchased", "sale", "available", "limited"], **{"//first": "limited"})
