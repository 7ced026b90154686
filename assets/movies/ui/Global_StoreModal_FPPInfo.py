"""What is in a bundle or a crate, before it is bought."""
from kit import *
from kit.loot import *

movie = Movie("UI/Global_StoreModal_FPPInfo.swf")

GIFTS = [("gem", "gem", "500"), ("crate", "gold", "3"), ("coins", "yes", "20K"), ("dna", "info", "40"),
         ("medkit", "yes", "6"), ("ticket", "stone", "5"), ("card_manual", "info", "12"), ("coin", "stone", "900"),
         ("scrap", "stone", "40"), ("parts", "yes", "8"), ("gift", "gold", "1"), ("energy", "info", "10")]

def item(i, of, x, y, w):
    """Takes a reward card, which tells its amount."""
    return clip(f"item_{i:02d}", x, y, clip("anchor", w / 2, w * 100 / 176, scale=round(w / 176, 3)),
                only_sample(reward_sample(0, 0, w, *of[:2])), size=(w, round(w * 200 / 176)))

def buy(y):
    return one_of(price_button("buyHC_btn", 200, y, 500, 164, "yes", "OPEN", "250", "gem"),
                  price_button("buySC_btn", 200, y, 500, 164, "yes", "BUY", "12,000", "coin"),
                  button("buyIAP_btn", 200, y, 500, 164, "yes", "$4.99", "head 72", glow=True))

# ---- bundles

def bundle(count):
    rows = (count + 3) // 4
    h = 190 + rows * 240 + 210
    return symbol(900, h, bounds(900, h), clip("ribbon", 30, 84, ribbon(0, 0, 840, 76), size=(840, 76)),
                  text("info_txt", 56, 86, 760, 72, "main 34", DARK, "left middle", sample="Only once for each player."),
                  [item(i, of, 66 + i % 4 * 198, 196 + i // 4 * 240, 176) for i, of in enumerate(GIFTS[:count])], buy(h - 192))

@movie.symbol
def FPP_BasicBundle_0():
    return bundle(4)

@movie.symbol
def FPP_BasicBundle_1():
    return bundle(8)

@movie.symbol
def FPP_BasicBundle_2():
    return bundle(12)

# ---- crates

def promise(y):
    """What comes out for certain is lit."""
    kinds = [clip(name, 276 + i * 290, y + 20, icon(sign, 56, 66, 104), text("amount_txt", 118, 12, 160, 76, "head 88",
                                                                            align="left middle", sample=amount),
                  text("rarity_txt", 0, 0, 1, 1, show=False),
                  text("", 118, 82, 170, 44, "main 34", "#E8D9BC", "left middle", say=about, key="store_" + about), size=(290, 130))
             for i, (name, sign, amount, about) in enumerate((("content_dna", "tags", "X6", "tags"),
                                                             ("content_components", "parts", "X3", "parts")))]
    return clip("maycontain", 0, 0, oval(-40, y - 70, 980, 310, ["radial", "#FFB34E59", "#FFB34E1F", "#FFB34E00"], spill=True),
                lit_panel(44, y, 812, 170, 20),
                text("", 70, y + 20, 180, 130, "head 56", LIT_RIM, "left middle", lines=True, say="ALWAYS INSIDE",
                     key="store_always_inside"), rect(250, y + 30, 3, 110, "#FFE3A640"), kinds, size=(900, 720),
                frames=["components"])

def chest(guaranteed):
    h = 1500
    back, front = open_crate(450, 476, "standard", 0.86, broken=False)
    stage = picture_head(500, burst(450, 220, 800, 22, "#FFC765", "99"), glow(450, 220, 900, 640, "#FFB34E"), back,
                         light_column(450, 250, 340, 20, 600), front)
    sure = clip("guaranteed", 640, 250, oval(-60, -40, 330, 330, ["radial", "#FFE3A6B3", "#FFB34E4D", "#FFB34E00"], spill=True),
                clip("item", 106, 116, only_sample(reward_sample(-88, -100, 176, "dna", "gold")), scale=1.1),
                size=(212, 232)) if guaranteed else None
    words = [text("", 44, 742, 240, 56, "head 56", align="left middle", say="FROM THESE", key="store_from_these"),
             text("info_txt", 290, 742, 566, 56, "main 34", QUIET, "right middle", sample="Warden: 9 in 100")]
    things = [item(i, of, 44 + i % 4 * 216, 812 + i // 4 * 206, 164) for i, of in enumerate(GIFTS[:8])]
    return symbol(900, h, bounds(900, h), stage, sure, promise(546), words, things, buy(h - 194))

@movie.symbol
def FPP_DNAChest():
    return chest(False)

@movie.symbol
def FPP_DNAChestGuaranteed():
    return chest(True)

# ---- an offer that comes by itself

@movie.symbol
def LoopOffer():
    h = 1340
    things = [clip(f"item_{i:02d}", 44 + i % 4 * 216, 676 + i // 4 * 206, clip("card_anchor", 82, 93, scale=0.932),
                   only_sample(reward_sample(0, 0, 164, *of[:2])), size=(164, 186)) for i, of in enumerate(GIFTS[:8])]
    return symbol(900, h, bounds(900, h), anchor("banner_bounds", 30, 84, 840, 320),
                  only_sample(rect(30, 84, 840, 320, "#9A4414", 20)),
                  sticker("value", 782, 150, 190, "3X", field="txt"),
                  text("cratename_txt", 44, 430, 812, 90, "main 42", lines=True, sample="Three draws. Warden's tags: 1 in 11."),
                  ribbon(44, 560, 460), text("possiblerewards_txt", 70, 560, 380, 60, "head 56", DARK, "left middle",
                                             sample="WHAT MAY BE IN IT"), things, buy(h - 194))
