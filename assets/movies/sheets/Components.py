"""The parts of all screens beside each other. Look at this sheet after each change of the kit."""
from kit import *
from kit.portraits import PORTRAITS
from kit.previews import showing
from ui.ComponentsCards_shared import battle_card
from ui.Kit import cta, cta_count, star_states
from ui.MainHud import WIDE, menu_item
from ui.MainHud_top import avatar, resource

movie = Movie("UI/Components.swf")

def caption(x, y, w, say):
    return text("", x, y, w, 26, "main 22", "#93A4AA", say=say)

def buttons():
    tones = (("go", "FIGHT", "go: the next step"), ("yes", "CLAIM", "yes: gain, buy"), ("no", "LEAVE", "no: loss, danger"),
             ("info", "DETAILS", "info"), ("steel", "BACK", "steel: all others"))
    for i, (tone, say, about) in enumerate(tones):
        yield [button(f"tone_{i}", 40 + i * 204, 96, 184, 104, tone, say), caption(40 + i * 204, 208, 184, about)]
    states = (("normal", {}), ("pressed", {}), ("disabled", {}), ("with icon", {"sign": "build"}),
              ("main action: glow", {"glow": True}))
    for i, (about, keys) in enumerate(states):
        yield [showing(button(f"state_{i}", 40 + i * 204, 244, 184, 104, "go", "BUILD", **keys), about),
               caption(40 + i * 204, 356, 184, about)]
    for i, (say, price, currency, about) in enumerate((("FINISH", "250", "gem", "price button"),
                                                       ("BUY", "1,200", "coin", "too expensive"),
                                                       ("REPAIR", "40", "scrap", "disabled"))):
        yield [showing(price_button(f"price_{i}", 40 + i * 212, 392, 196, 140, sample=say, price=price, currency=currency,
                                    poor=about == "too expensive"), about),
               caption(40 + i * 212, 540, 196, about)]
    for i, (sign, about) in enumerate((("gear", "icon button"), ("gear", "pressed"), ("close", "close"))):
        yield [showing(icon_button(f"icon_{i}", 688 + i * 124, 406, 104, sign), about), caption(678 + i * 124, 540, 124, about)]

def tabs():
    places = ((1, 40, "init", "main tab"), (3, 514, "disabled", "locked"), (2, 242, "active", "active"))
    window = group(0, 560, [showing(menu_item(i) | {"at": [x, 46], "keys": {}}, look) for i, x, look, _ in places],
                   attention_dot(cta_count, 186, 38, "2", 50))
    return [masked(rect(0, 560, 760, 226, "#fff"), window),
            [caption(x, 794, WIDE if i == 2 else 202, about) for i, x, _, about in places],
            showing(tab("tab_0", 752, 598, 144, 84, "DECK"), "selected"), tab("tab_1", 896, 598, 144, 84, "GEAR"),
            rail(752, 682, 288), caption(752, 694, 288, "window tabs"),
            attention_dot(cta, 754, 734), attention_dot(cta_count, 814, 734, "3"),
            time_left("time", 872, 730, 168), caption(742, 794, 130, "attention"), caption(872, 794, 168, "time left")]

def attention_dot(symbol, x, y, count="", size=44):
    drawn = showing(symbol(), "on") | {"clip": "", "at": [x, y, 44, 44], "scale": size / 44}
    for letters in drawn["kids"][0]["kids"]:
        if "text" in letters:
            letters["//say"] = count
    return drawn

def star_on(label, x, y, size):
    return showing(star_states(), label) | {"clip": "", "at": [x - 48, y - 48, 96, 96], "scale": size / 96}

PEOPLE = [("common", "walker", "ROAMER", "2"), ("uncommon", "scout", "SCOUT", "3"), ("rare", "welder", "WELDER", "4"),
          ("epic", "medic", "MEDIC", "5"), ("legendary", "warden", "WARDEN", "7")]

def card(i, x, y, w=184, *over):
    """As a player sees it who lacks the card, with stars as if he had it."""
    rarity, who, called, price = PEOPLE[i]
    drawn = showing(battle_card(f"card_{i}", 222, 314, who=who, called=called, price=price), rarity)
    won = [star_on("star_full", 111 + (at - i / 2) * 33.8, 221, 40) for at in range(i + 1)]
    kids = [group(0, 0, won) if kid.get("clip") == "stars" else kid for kid in drawn["kids"]]
    return group(x, y, drawn | {"kids": kids}, over, scale=round(w / 222, 3))

def cards():
    return [[card(i, 40 + i * 204, 832), caption(40 + i * 204, 1100, 184, person[0])] for i, person in enumerate(PEOPLE)]

def amounts():
    yield [bar("bar_0", 40, 1140, 316, 44, "go", "62%"), caption(40, 1192, 316, "progress"),
           bar("bar_1", 382, 1140, 316, 44, "yes", label="", shown=0.45, behind=[gain(316, 44, 0.65)]),
           caption(382, 1192, 316, "gain to come"),
           bar("bar_2", 724, 1140, 316, 44, "no", "240/1,000", shown=0.24), caption(724, 1192, 316, "health, low")]
    yield [slider("slider", 40, 1232, 316), caption(40, 1312, 316, "slider"), switch("on", 382, 1232),
           switch("off", 550, 1232, shown=False), caption(382, 1312, 316, "toggle"),
           [star_on(label, 768 + i * 58.8, 1266, 60)
            for i, label in enumerate(["star_full"] * 3 + ["star_pending", "star_empty"])],
           caption(724, 1312, 316, "full, pending, empty")]
    yield [avatar(40, 1352), caption(30, 1512, 172, "avatar, level"), resource(1, 222, 1356, 236, "icon_energypve_ca", "86/120"),
           resource(2, 222, 1436, 236, "icon_sc_cs", "24,850", more=False), caption(222, 1512, 236, "counters"),
           bubble(490, 1360, 250, 108),
           text("", 514, 1366, 202, 96, "main 34", DARK, "left middle", lines=True, say="Feeds 12 survivors"),
           caption(490, 1512, 250, "tooltip"), well(764, 1352, 132, 132, 18), icon("crate", 830, 1418, 92),
           well(908, 1352, 132, 132, 18), rect(908, 1352, 132, 132, INK + "73", 18), icon("lock", 974, 1418, 72),
           caption(764, 1512, 276, "slots (wells)")]

def rows():
    people = (("3", "scout", "Mara", "12,480"), ("4", "guard", "Raven", "11,905"))
    for i, (rank, who, name, score) in enumerate(people):
        y = 1554 + i * 104
        yield [row(40, y, 440, 96, own=i == 1), text("", 50, y + 2, 48, 94, "head 56", LAMP if i else TEXT, say=rank),
               well(100, y + 10, 76, 74, 12), group(106, y + 15, PORTRAITS[who](), scale=0.4),
               text("", 190, y + 2, 130, 94, "main 34", align="left middle", say=name), icon("shield", 338, y + 48, 48),
               text("", 368, y + 2, 100, 94, "head 42", align="left middle", say=score)]
    popup = group(506, 1612, window(0, 0, 900, 440, sample="POPUP", cable=40), icon_button("", 826, -36, 108, share=0.56),
                  scale=0.3)
    yield [caption(40, 1762, 440, "list rows: other, you"), popup, caption(506, 1762, 270, "popup frame"),
           group(806, 1580, selected_frame(184, 260), scale=0.587), card(2, 806, 1580, 108), caption(790, 1762, 140, "selected"),
           card(3, 932, 1580, 108) | NOT_OWNED, icon("lock", 986, 1646, 49), caption(916, 1762, 140, "locked")]

@movie.symbol
def Components():
    title = [text("", 40, 18, 500, 66, "head 72", say="COMPONENTS", align="left middle"),
             text("", 540, 22, 500, 60, "main 26", LAMP, "right middle", say="steel holds, canvas speaks, light acts")]
    signs = ("energy", "scrap", "coin", "gem", "build", "people", "crate", "horde", "shield", "heart", "wall", "chat", "info",
             "check", "arrow")
    return symbol(1080, 1920, rect(0, 0, 1080, 1920, ["#1D2A33", "#121A20"]), title, list(buttons()), tabs(), cards(),
                  list(amounts()), list(rows()), rect(0, 1800, 1080, 120, INK),
                  [icon(sign, 74 + i * 66.6, 1860, 58) for i, sign in enumerate(signs)])
