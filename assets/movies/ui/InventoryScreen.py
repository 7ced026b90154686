"""The settlement's store room: things stand on shelves, four to a board, each with its tag."""
from kit import *
from kit.cards import rivets

movie = Movie("UI/InventoryScreen.swf")

ROW = 406
SELLING = ["sell_init", "sell_selected"]

def board(y):
    """With the light of a bulb on what stands there."""
    return group(0, 0, oval(60, y - 290, 960, 330, ["radial", "#FFC76540", "#FFB34E1A", "#FFB34E00"], spill=True),
                 rect(16, y - 6, 1048, 34, INK, 6), rect(20, y - 2, 1040, 10, "#D9A768", 3),
                 rect(20, y + 6, 1040, 18, ["#A87443", "#6B4528"], 3),
                 [rect(x, y + 10, 120, 3, "#5A3E2880", 1) for x in range(60, 1000, 210)],
                 rect(28, y + 28, 1024, 54, ["#00000080", "#00000000"]), mouse=False)

def sample_card(sign, rarity):
    """As the game's cards of things look."""
    count, t = list(RARITIES).index(rarity) + 1, RARITIES[rarity]
    return only_sample(shadow(176, 200, 18), rect(0, 0, 176, 200, INK, 18), rect(4, 4, 168, 192, t.side, 14),
                       rect(4, 4, 168, 186, t.rim, 14), rect(4, 8, 168, 182, t.face, 14), rect(13, 15, 150, 158, INK, 9),
                       rect(16, 18, 144, 152, ["radial", t.top, t.side, t.edge], 6), large_icon(sign, 88, 90, 118, 0.9),
                       rivets(88, 176, count, t.edge))

def stat(name, x, w, sign, value, on):
    """The icon's middle is its registration point."""
    return clip(name, x, 0, clip("icon", 4, 2, only_sample(icon(sign, 20, 20, 40)), size=(40, 40), mid=True),
                text("count_text", 50, 0, w if on == "descrip" else w - 52, 44, "main 28" if on == "descrip" else "head 42", DARK, "left middle",
                     sample=value, spill=True), size=(w, 44), on=on)

def tag(health, value, sign):
    """Hangs below the board: name, and what the thing gives or is worth."""
    w, h = 226, 132
    ground = [rect(0, 6, w, h, "#00000059", 10), rect(0, 0, w, h, INK, 10), rect(4, 4, w - 8, h - 8, CANVAS_RIM, 7),
              rect(4, 7, w - 8, h - 11, CANVAS, 7)]
    lit = group(0, 236, rect(4, 4, w - 8, h - 8, "#FFF0C4", 7), rect(4, 7, w - 8, h - 11, ["#FFD98A", "#EDB04E"], 7),
                [circle(x, 14, 5, INK) for x in (24, w - 24)], on=SELLING[1])
    figures = [stat("stat0", 14, 200, sign, "Craft", "descrip"), stat("stat0", 66, 100, sign, str(value), "one"),
               stat("stat0", 20, 94, "heart", str(health), "two"), stat("stat1", 116, 94, sign, str(value), "two")]
    return [group(0, 236, beam(24, -16, 24, 10, 4, INK), beam(w - 24, -16, w - 24, 10, 4, INK), ground,
                  [circle(x, 14, 5, INK) for x in (24, w - 24)]), lit,
            clip("stats", 0, 318, figures, size=(w, 44), frames=["descrip", "one", "two"], on=["init", "sell_init"],
                 **{"//first": "two" if health else "one"})]

def cell(i, sign, rarity, name, health, value, figure):
    light = [rect(13, -12, 200, 226, LAMP, 26, on=SELLING[1]), rect(13, -12, 200, 226, None, 26, line=["#FFF0C4", 3],
                                                                    on=SELLING[1])]
    chosen = [circle(204, 2, 30, INK, on=SELLING[1]), circle(204, 2, 26, TONES["yes"].face, on=SELLING[1]),
              icon("check", 204, 2, 46, on=SELLING[1])]
    worth = [clip("icn", 56, 322, icon("coin", 20, 20, 42), size=(40, 40), frames=["cs"], on=SELLING[1]),
             text("txt_amount", 102, 320, 110, 44, "head 42", DARK, "left middle", sample="160", on=SELLING[1])]
    return clip(f"item_{i}", 46 + i * 254, 18, light, clip("ref_icon", 25, 0, sample_card(sign, rarity), size=(176, 200), mid=True),
                tag(health, value, figure), text("item_name_text", 8, 246, 210, 72, "main 28", DARK, lines=True,
                                                 sample=name), chosen, worth, size=(226, 368), frames=["init", *SELLING],
                hit=True)

THINGS = [("lantern", "legendary", "Keeper's lantern", 12, 9, "wits"),
          ("crossbow", "epic", "Leaf spring crossbow", 0, 11, "luck"),
          ("backpack", "rare", "Hiking backpack", 18, 6, "craft"), ("bat", "common", "Old bat", 0, 3, "strength")]

@movie.symbol
def ListRow():
    return symbol(1080, ROW, board(224), [cell(i, *thing) for i, thing in enumerate(THINGS)])

@movie.symbol
def InventoryScreen():
    wall = group(0, 0, screen_ground("#1B252C", "#26333B", "#172027"), planks(), size=(1080, 1920))
    posts = group(0, 0,
                  [[rect(x, 290, 26, 2600, INK, spill=True), rect(x + 4, 290, 18, 2600, [90, "#7E929B", "#34454E"],
                                                                  spill=True),
                    [oval(x + 9, 316 + i * 66, 8, 14, INK, spill=True) for i in range(38)]] for x in (6, 1048)],
                  size=(1080, 1920), mouse=False)
    head = clip("header", 0, 0, wide(-700, 990, [INK, "#1A252C"]),
                wide(286, 4, INK), wide(284, 3, "#62757F"),
                text("card_collection_text", 40, 176, 420, 84, "head 88", align="left middle", sample="STORE ROOM"),
                icon("storage", 504, 214, 84), text("num_CollectionFound", 554, 184, 180, 72, "head 56", QUIET,
                                                    "left middle", sample="64/80"),
                button("filter_button", 744, 166, 296, 104, "steel", "RARITY", "head 42", sign="sort"), size=(1080, 290))
    block = clip("block", 0, 0, text("card_collection_text", 40, 26, 540, 50, "main 34", QUIET, "left middle",
                                     sample="You get for 4 things"),
                 text("num_CollectionFound", 40, 196, 540, 52, "main 34", "#B5E57F", "left middle",
                      sample="79 of 80 places used: enough"), button("filter_button", 600, 52, 440, 176, "go", "SELL",
                                                                     "head 88", glow=True), size=(1080, 280))
    foot = clip("footer", 0, 1640, group(0, 0, wide(-60, 60, ["#00000000", "#00000080"]),
                                         wide(0, 700, INK),
                                         wide(4, 3, "#7D9099"),
                                         wide(7, 700, ["#33444E", "#1E2A31"])), block,
                clip("icn", 36, 84, icon("coin", 46, 46, 92), size=(92, 92), frames=["cs"]),
                text("txt_amount", 142, 84, 400, 92, "head 88", align="left middle", sample="312"), size=(1080, 280),
                lay={"bottom": 0}, hit=True)
    rows = ["UI/InventoryScreen.swf:ListRow"]
    return symbol(1080, 1920, wall, posts,
                  clip("inventory", 0, 0, list_area("scroll", 0, 290, 1080, 1630, rows=rows,
                                                    grows={"top": 290, "bottom": 0}), size=(1080, 1920)), head, foot)
