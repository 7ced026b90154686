"""The deck and all other cards in one long column. Code lays out cards and blocks; each block is as high as what it draws."""
from kit import *

movie = Movie("UI/Global_DeckManagement.swf")

STEP, ROW = 246, 372  # from card to card, as code lays them out

@movie.symbol
def Deck():
    """Eight places on a lit ground."""
    h = 45 + 2 * ROW
    samples = [use("", "UI/ComponentsCards_shared.swf:CardSimple_shared", 60 + i % 4 * STEP, 45 + i // 4 * ROW)
               for i in range(8)]
    return symbol(1080, h, clip("", 40, 0, rect(0, 0, 1000, h, INK, 20), rect(4, 4, 992, h - 8, LIT_RIM, 16),
                                rect(4, 9, 992, h - 13, ["#4E4236", "#2E3A42", "#28363F"], 16), size=(1000, h),
                                mouse=False), clip("deck_anchor", 60, 0), only_sample(samples),
                  clip("decksize_label", 400, 4, text("label", 0, 0, 280, 38, "main 28", QUIET, sample="8/8"),
                       size=(280, 38), show=False))

@movie.symbol
def SummaryBlock():
    """What the deck costs and what it is worth. The shooter shows health instead of costs."""
    energy_ = clip("energy", 344, 10, clip("icn_energy", 0, 0, icon("card_cost", 40, 40, 80), size=(80, 80)),
                   text("energy_text", 6, 2, 68, 76, "head 42", "#FFF", edge="info", sample="4.0"), size=(80, 80))
    worth = clip("card_power", 760, 10, clip("icn_power_lrg", 0, 8, icon("card_power", 32, 32, 64), size=(64, 64)),
                 text("card_power_text", 74, 0, 170, 80, "head 56", align="left middle", sample="1,852"), size=(250, 80))
    cost = [rect(58, 10, 964, 80, "#0D131780", 12),
            text("average_text", 84, 10, 310, 80, "main 34", QUIET, "left middle", sample="Average cost"), energy_,
            text("total_hp_text", 530, 10, 220, 80, "main 34", QUIET, "right middle", sample="Deck power"), worth]
    health = [panel(40, 0, 1000, 92, 18), icon("heart", 106, 45, 72),
              text("average_text", 162, 0, 560, 88, "main 34", align="left middle", sample="Your health in a mission"),
              text("total_hp_text", 740, 0, 270, 88, "head 72", "#A9E07A", "right middle", sample="1,240")]
    return symbol(1080, 112, only_on("card", cost), only_on("armor", health), frames=["card", "armor"])

@movie.symbol
def LockedCardsBlock():
    return symbol(1080, 96, text("txt", 44, 24, 640, 60, "head 56", align="left middle", sample="STILL TO FIND"),
                  rect(40, 88, 1000, 3, "#62757F"), button("filter_button", 768, 8, 272, 76, "steel", "", "head 42",
                                                           show=False), clip("card_anchor", 0, 110))

@movie.symbol
def DeckPaddingTop():
    return symbol(1080, 40, anchor("", 0, 0, 1080, 40))

@movie.symbol
def SelectedCard():
    """A villager waits here until another one has made room for him. The list behind takes no presses meanwhile."""
    return symbol(1080, 620, {"clip": "", "at": [EVERYWHERE[0], 0, EVERYWHERE[2], 1400], "hit": True, "spill": True},
                  group(0, 0, wide(0, 160, [INK + "00", INK + "F2"]), wide(160, 1300, INK + "F2"), spill=True, mouse=False),
                  group(0, 70, canvas(110, 0, 860, 100),
                        text("", 159, 2, 762, 96, "main 42", DARK, key="assign_replace_hint",
                             say="Who shall make room? Tap a worker above."), mouse=False),
                  anchor("card_anchor", 422, 220, 236, 366))

@movie.symbol
def NobodyNote():
    """In place of villagers' cards, as wide as a row of them."""
    return symbol(1000, 150, well(0, 0, 1000, 150, 24), text("txt", 40, 10, 920, 126, "main 42", QUIET, lines=True,
                                                             sample="Nobody is hurt. The beds are free."))

@movie.symbol
def FreePlace():
    """In a row of villagers' cards: somebody else fits in."""
    w, h = 236, 366
    return symbol(w, h, well(0, 0, w, h, 18), icon("plus", w / 2, h / 2 - 30, 84, alpha=0.6),
                  text("", 10, h - 120, w - 20, 60, "main 34", QUIET, key="assign_free_place", say="Free"))

@movie.symbol
def PregamePanel():
    """At the lower edge before a battle: whether the deck is strong enough. If not, the button only says why: it is steel, and
    nothing shines."""
    ledge = group(0, 0, wide(-130, 132, [INK + "00", INK + "E6"], mouse=False), wide(0, 4, INK),
                  wide(4, 4, STEEL_RIM), wide(8, 400, ["#2E3E48", "#1A252C"]), spill=True)
    start = also(price_button("btn_start", 600, 26, 440, 152, "go", "FIGHT", "6", "energy", beside=True, selected="steel"))
    return symbol(1080, 204, ledge, power("current_power", 40, 44, 264),
                  power("recommended_power", 316, 44, 264, sample="Needed", value="1,600"),
                  clip("light", 0, 0, glow(820, 102, 580, 300, "#FFB34E") | {"spill": True}, mouse=False), start)

@movie.symbol
def Global_DeckManagement():
    tabs = clip("preset_buttons", 560, 0, [tab(f"preset_{i}", i * 120, 0, 114, 96, str(i + 1)) for i in range(4)],
                rail(-520, 96, 1000), size=(480, 100), on="card")
    # Of the hunts' locker; the list begins lower there.
    filters = clip("sh_filterbuttons", 40, 102, shifted(-40, 0, wide(-22, 128, "#1A262E")),
                   [tab(f"filter_{i}", i * 337, 0, 326, 108, words, sign, dot=True)
                    for i, (sign, words) in enumerate((("sniper", "LONG RANGE"), ("rifle", "SHORT RANGE"),
                                                       ("body_armor", "ARMOR")))],
                   shifted(-40, 0, wide(106, 7, LIT_RIM)), size=(1000, 113), on="sh")
    head = clip("header_main", 0, 154, tabs, filters,
                clip("deck_header_text", 40, 4, text("battle_deck_text", 0, 0, 500, 84, "head 72", align="left middle",
                                                     sample="THE DEAD MALL"), size=(500, 84), on="card"),
                clip("deck_header_text", 210, -12, canvas(0, 0, 660, 88),
                     text("battle_deck_text", 49, 0, 562, 88, "head 56", DARK, sample="READY TO FIRE"), size=(660, 88),
                     on="sh"),
                size=(1080, 100), frames=["card", "sh"])
    fades_ = {"fadein": {"alpha": 0, "show": True}, "fadein.": {"alpha": 1}, "fadeout": {"alpha": 1},
              "fadeout.": {"alpha": 0, "show": False}}
    waits = group(0, 0, wide(1066, 130, ["#0A101500", "#0A1015F2"]), wide(1196, 2000, "#0A1015F2"),
                  glow(540, 1396, 620, 560, "#FFB34E"),
                  text("", 90, 1148, 900, 76, "main 34", lines=True, key="deck_choose_place",
                       say="Tap the card that has to go, or drag this one onto it"), mouse=False, keys=fades_,
                  **{"//show": False})
    # The card itself doesn't fade.
    content = clip("content", 0, 0, clip("selected_card_anchor", 429, 1240), size=(1080, 1920),
                   keys={"fadein": {"show": True}, "fadeout.": {"show": False}}, **{"//show": False})
    chosen = clip("selected_card", 0, 0, waits, content, size=(1080, 1920), frames=["fadein 6", "fadeout 6"])
    dark = clip("bg", 0, 0, screen_ground("#1B2830", "#1A262E", "#11191F"), size=(1080, 1920), mouse=False)
    rows = ["UI/Global_DeckManagement.swf:" + name for name in ("Deck", "SummaryBlock")]
    return symbol(1080, 1920, press_stop(), dark, clip("gradient_bg", 0, 0, size=(10, 10)),
                  list_area("scrollarea", 0, 256, 1080, 1664, rows=rows, grows={"top": 256, "bottom": 0}),
                  clip("gradient_fg", 0, 0, size=(10, 10)), head,
                  clip("pregame_modal_anchor", 0, 1716, size=(1080, 204), lay={"bottom": 0}),
                  only_sample(use("", "PregamePanel", 0, 1716)), chosen)
