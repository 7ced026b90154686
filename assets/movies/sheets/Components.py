"""The parts of all screens beside each other. Look at this sheet after each change of the kit."""
from kit import *
from kit.portraits import PORTRAITS
from ui.ComponentsCards_shared import battle_card
from ui.Kit import cta, cta_count
from ui.MainHud import WIDE, menu_item
from ui.MainHud_top import avatar, resource

movie = Movie("UI/Components.swf")

def caption(x, y, w, say):
    return text("", x, y, w, 26, "main 22", "#93A4AA", say=say)

def showing(item, *labels):
    """The item with its clips, and those inside, on the first of these frames that they have."""
    own = [section.split()[0] for section in item["frames"]] if isinstance(item.get("frames"), list) else []
    label = next((label for label in labels if label in own), None)
    kids = {"kids": [showing(kid, *labels) for kid in item["kids"]]} if "kids" in item else {}
    return item | kids | ({"//first": label} if label else {})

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
                                                       ("BUY", "1,200", "coin", "price button"),
                                                       ("REPAIR", "40", "scrap", "disabled"))):
        yield [showing(price_button(f"price_{i}", 40 + i * 212, 392, 196, 140, sample=say, price=price, currency=currency),
                       about),
               caption(40 + i * 212, 540, 196, about)]
    for i, (sign, about) in enumerate((("gear", "icon button"), ("gear", "pressed"), ("close", "close"))):
        yield [showing(icon_button(f"icon_{i}", 688 + i * 124, 406, 104, sign), about), caption(678 + i * 124, 540, 124, about)]

def tabs():
    places = ((1, 40, "init", "main tab"), (2, 245, "active", "active"), (3, 517, "disabled", "locked"))
    window = group(0, 560, [showing(menu_item(i) | {"at": [x, 52], "keys": {}}, look) for i, x, look, _ in places])
    return [masked(rect(0, 560, 717, 226, "#fff"), window),
            [caption(x, 794, WIDE if i == 2 else 200, about) for i, x, _, about in places],
            showing(tab("tab_0", 752, 600, 144, 84, "DECK"), "selected"), tab("tab_1", 896, 600, 144, 84, "GEAR"),
            rail(752, 682, 288),
            caption(752, 694, 288, "window tabs"),
            [showing(dot(), "on") | {"clip": "", "at": [x, 734, 44, 44]} for dot, x in ((cta, 754), (cta_count, 814))],
            time_left("time", 872, 730, 168), caption(742, 794, 130, "attention"), caption(872, 794, 168, "time left")]

def card(i, x, y, rarity, scale=1.0):
    """Stars, name and cost are the code's."""
    drawn = showing(battle_card(f"card_{i}", 222, 314), rarity)
    drawn["kids"] = [kid for kid in drawn["kids"] if kid.get("clip") not in ("card_level", "card_power")]
    return drawn | {"at": [x - 111 * (1 - scale), y - 157 * (1 - scale), 222, 314], "scale": scale}

def amounts():
    moods = (("go", "62%", "progress"), ("yes", "", "gain"), ("no", "240/1,000", "health, low"))
    for i, (tone, say, about) in enumerate(moods):
        yield [bar(f"bar_{i}", 40 + i * 342, 1140, 316, 44, tone, say), caption(40 + i * 342, 1192, 316, about)]
    yield [slider("slider", 40, 1232, 316), caption(40, 1312, 316, "slider"), toggle("toggle", 382, 1224, 316),
           caption(382, 1322, 316, "toggle"),
           stars("stars", 738, 1236, 5, 60), caption(724, 1312, 316, "stars")]
    yield [avatar(40, 1352), caption(40, 1512, 152, "avatar, level"), resource(1, 224, 1356, 230, "icon_energypve_ca", "86/120"),
           resource(2, 224, 1436, 230, "icon_sc_cs", "24,850"), caption(224, 1512, 230, "counters"), bubble(490, 1360, 250, 108),
           text("", 514, 1366, 202, 96, "main 34", DARK, "left middle", lines=True, say="Feeds 12 survivors"),
           caption(490, 1512, 250, "tooltip"),
           [[well(x, 1352, 132, 132, 18), icon(sign, x + 66, 1418, 84)] for x, sign in ((764, "crate"), (908, "lock"))],
           caption(764, 1512, 276, "slots (wells)")]

def rows():
    people = (("3", "scout", "Mara", "12,480"), ("4", "guard", "Raven", "11,905"))
    for i, (rank, who, name, score) in enumerate(people):
        y = 1554 + i * 104
        yield [row(40, y, 440, 96, own=i == 1), text("", 52, y, 44, 96, "head 56", LAMP if i else TEXT, say=rank),
               well(100, y + 10, 76, 76),
               masked(rect(103, y + 14, 70, 69, "#fff", 11), group(103, y + 14, PORTRAITS[who](), scale=0.42)),
               text("", 190, y, 130, 96, "main 34", align="left middle", say=name), icon("shield", 338, y + 48, 44),
               text("", 364, y, 106, 96, "head 42", say=score)]
    yield [caption(40, 1762, 440, "list rows: other, you"),
           masked(rect(490, 1530, 300, 226, "#fff"), group(506, 1564, window(0, 0, 900, 560, sample="POPUP"), scale=0.3)),
           caption(506, 1762, 270, "popup frame")]

@movie.symbol
def Components():
    title = [text("", 40, 18, 500, 66, "head 72", say="COMPONENTS", align="left middle"),
             text("", 540, 22, 500, 60, "main 26", LAMP, "right middle", say="steel holds, canvas speaks, light acts")]
    cards = [[card(i, 40 + i * 204, 836, rarity, 0.82), caption(40 + i * 204, 1100, 184, rarity)]
             for i, rarity in enumerate(RARITIES)]
    signs = ("energy", "scrap", "coin", "gem", "build", "people", "crate", "skull", "shield", "heart", "wall", "chat", "info",
             "check", "arrow")
    return symbol(1080, 1920, rect(0, 0, 1080, 1920, ["#1D2A33", "#121A20"]), title, list(buttons()), tabs(), cards,
                  list(amounts()), list(rows()),
                  group(802, 1572, selected_frame(222, 314), card(5, 0, 0, "rare"), scale=0.54),
                  caption(802, 1762, 120, "selected"),
                  [icon(sign, 72 + i * 67, 1860, 54) for i, sign in enumerate(signs)])
