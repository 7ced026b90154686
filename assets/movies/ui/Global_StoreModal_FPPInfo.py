"""What is in a bundle, before it is bought."""
from kit import *

movie = Movie("UI/Global_StoreModal_FPPInfo.swf")

GIFTS = [("gem", "gem", "500"), ("crate", "gold", "3"), ("coins", "yes", "20K"), ("dna", "info", "40"),
         ("medkit", "yes", "6"), ("ticket", "stone", "5"), ("card_manual", "info", "12"), ("coin", "stone", "900"),
         ("scrap", "stone", "40"), ("parts", "yes", "8"), ("gift", "gold", "1"), ("energy", "info", "10")]

def item(i, of, size=176):
    """The amount lies over the card's foot."""
    sign, tone, amount = of
    return clip(f"item_{i:02d}", 66 + i % 4 * 198, 196 + i // 4 * 240,
                clip("anchor", 0, 0, only_sample(reward_sample(0, 0, 176, sign, tone)), size=(176, 200)),
                clip("amount", 0, 150, text("txt", 8, 0, 156, 50, "head 42", align="right middle", edge=INK, sample=amount),
                     size=(176, 50)), size=(size, 200))

def buy(y):
    return one_of(button("buyIAP_btn", 200, y, 500, 148, "yes", "$4.99", "head 72", glow=True),
                  price_button("buyHC_btn", 200, y, 500, 148, "yes", "BUY", "250", "gem"),
                  price_button("buySC_btn", 200, y, 500, 148, "yes", "BUY", "12,000", "coin"))

def bundle(count, *kids):
    rows = (count + 3) // 4
    h = 196 + rows * 240 + 200
    return symbol(900, h, bounds(900, h), clip("ribbon", 30, 84, ribbon(0, 0, 840, 80), size=(840, 80)),
                  text("info_txt", 60, 86, 780, 76, "main 34", DARK, sample="Only once for each player."),
                  [item(i, of) for i, of in enumerate(GIFTS[:count])], buy(h - 186), kids)

@movie.symbol
def FPP_BasicBundle_0():
    return bundle(4)

@movie.symbol
def FPP_BasicBundle_1():
    return bundle(8)

@movie.symbol
def FPP_BasicBundle_2():
    return bundle(12)

def chest(guaranteed):
    """What may be in it, and what is in it for sure."""
    h = 1130 + (250 if guaranteed else 0)
    top = 250 if guaranteed else 0
    may = clip("maycontain", 40, 680 + top, panel(0, 0, 820, 216, 18),
               [clip(f"content_{what}", 410 * i, 0, icon(sign, 96, 108, 130),
                     text("rarity_txt", 180, 34, 220, 76, "head 56", color, "left middle", sample=label),
                     text("amount_txt", 180, 108, 220, 64, "main 42", align="left middle", sample="5 to 12"),
                     size=(410, 216))
                for i, (what, sign, label, color) in enumerate((("dna", "dna", "EPIC", TONES["gem"].rim),
                                                                ("components", "parts", "RARE", TONES["info"].rim)))],
               size=(820, 216), frames=["components"])
    sure = clip("guaranteed", 40, 176, lit_panel(0, 0, 820, 250, 20),
                text("", 260, 30, 530, 190, "head 56", LAMP, "left middle", lines=True, say="THIS IS IN IT FOR SURE",
                     key="store_for_sure"), clip("item", 40, 24, only_sample(reward_sample(0, 0, 176, "dna", "gold")),
                                                 size=(176, 200)), size=(820, 250)) if guaranteed else None
    things = [kid | {"at": [kid["at"][0], kid["at"][1] + top - 14, *kid["at"][2:]]}
              for kid in (item(i, of) for i, of in enumerate(GIFTS[:8]))]
    return symbol(900, h, bounds(900, h), text("info_txt", 60, 84, 780, 84, "main 34", "#C5D0D0", lines=True,
                                               sample="One of these comes out of it."), sure, things, may, buy(h - 190))

@movie.symbol
def FPP_DNAChest():
    return chest(False)

@movie.symbol
def FPP_DNAChestGuaranteed():
    return chest(True)
