"""Where a villager goes to look for things: the villager above, the places in a row below."""
import random
from kit import *
from kit.scenery import ruin
from kit.title import shambler

movie = Movie("UI/CS_ScavengeLocation.swf")

PLACE = (404, 240)
STATS = [("Strength", "14", "strength"), ("Craft", "22", "craft"), ("Wits", "9", "wits"), ("Luck", "6", "luck")]

def place(seed, sign, sky, count=4, dead=3):
    """A picture of a place: ruins at dusk, what is to be found there, and who else looks for it."""
    chance = random.Random(seed)
    w, h = PLACE
    far = [ruin(chance, i * w / count - 20, h, w / count + 30, chance.uniform(90, 190), "#3B4A55", "#1B262D",
                chance.choice([0, 30, -30])) for i in range(count)]
    crowd = [shambler(chance.uniform(20, w - 20), h + chance.uniform(24, 40), 0.34, i) for i in range(dead)]
    return symbol(w, h, masked(rect(0, 0, w, h, "#fff", 14), rect(0, 0, w, h, sky),
                               oval(w / 2 - 150, 30, 300, 300, ["radial", "#FFE0A0CC", "#FFB45A66", "#FFA04000"]), far,
                               rect(0, h - 70, w, 70, [INK + "00", INK + "CC"]), crowd),
                  large_icon(sign, w / 2, h / 2 + 6, 132, 0.06), mouse=False)

@movie.symbol
def Location_Houses():
    return place(4, "food", ["#4A6D7A", "#C98D52"], 6, 2)

@movie.symbol
def Location_Mall():
    return place(9, "coins", ["#5A4A6B", "#D9764A"], 3, 4)

@movie.symbol
def Location_Hospital():
    return place(15, "medkit", ["#3F6F73", "#B8B06A"], 4, 3)

@movie.symbol
def Location_Works():
    return place(21, "gas", ["#5B3F3A", "#D3623A"], 5, 5)

def location(name, hours, chance, picture):
    w = 436
    return clip("", 0, 0, panel(0, 0, w, 540, 22), rect(14, 14, w - 28, 244, INK, 16),
                clip("icn_civilian", 16, 16, only_sample(use("", picture, 0, 0)), size=PLACE),
                rect(16, 200, 404, 56, INK + "CC"), text("location_txt", 24, 200, 388, 56, "head 42", sample=name),
                clip("time", 16, 272, rect(0, 0, 196, 108, "#0D131766", 14), icon("clock", 98, 32, 52),
                     text("timenum_txt", 4, 56, 188, 48, "main 34", sample=hours), size=(196, 108)),
                clip("chance", 224, 272, rect(0, 0, 196, 108, "#0D131766", 14), icon("heart", 98, 32, 52),
                     text("", 4, 56, 76, 48, "main 34", POOR, "right middle", say="-"),
                     text("chancenum_txt", 82, 56, 110, 48, "main 34", POOR, "left middle", sample=chance), size=(196, 108)),
                button("select_btn", 16, 396, 404, 124, "go", "SET OUT", "head 56"), size=(w, 540))

@movie.symbol
def Scavenge_Location():
    return as_symbol(location("THE OLD MALL", "2 h 30 min", "24%", "Location_Mall"))

@movie.symbol
def CS_ScavengeLocation():
    whole = {"lay": {"tall": True}}
    dark = [group(0, 0, screen_ground("#2C3B44", "#1F2B33", "#121A20"), mouse=False),
            group(0, 0, lamplight(540, 240, 620, 800), platform(540, 880, 560), size=(1080, 1920),
                  mouse=False) | whole]
    head = clip("header", 0, 156, canvas(210, 0, 660, 104), text("card_name_text", 300, 2, 500, 100, "head 72", DARK,
                                                                 sample="MAXIMILIANA"),
                clip("resource_icon", 170, -6, circle(56, 56, 56, INK), circle(56, 56, 51, TONES["steel"].rim),
                     circle(56, 56, 46, ["#4E616B", "#2A3942"]), anchor("icon_anchor", 20, 20, 72, 72),
                     only_sample(icon("backpack", 56, 56, 72)), size=(112, 112)), rect(372, 116, 336, 48, INK + "D9", 12),
                text("card_assign_text", 380, 116, 320, 48, "main 34", sample="Rested"), size=(1080, 170))
    stats = clip("stats", 40, 1060, [villager_stat(f"stat_{i}", i * 253, 0, 241, *of, h=150) for i, of in enumerate(STATS)],
                 size=(1000, 150))
    rows = only_sample([clip("", 40 + i * 451, 50, location(*of)["kids"], size=(436, 540))
                        for i, of in enumerate([("ROW HOUSES", "45 min", "8%", "Location_Houses"),
                                                ("THE OLD MALL", "2 h 30 min", "24%", "Location_Mall"),
                                                ("HOSPITAL", "4 h", "41%", "Location_Hospital")])])
    # Beside what a phone shows: in a broad window the row slides behind them.
    posts = [[rect(x, -4, 30, 1100, INK, spill=True, mouse=False),
              rect(x + 4, -4, 22, 1100, [90, "#7E929B", "#34454E"], spill=True, mouse=False)] for x in (-30, 1080)]
    places = clip("location", 0, 1236, wide(-4, 1100, INK + "80", spill=True, mouse=False),
                  clip("subheader", 40, 18, ribbon(0, 0, 560), text("headername_text", 24, 0, 480, 60, "head 56", DARK,
                                                                    "left middle", sample="WHERE TO?"), size=(560, 60)),
                  scroll("scrollarea", 0, 46, 1080, 640, rows), posts, size=(1080, 684), lay={"bottom": 0})
    content = clip("content", 0, 0,
                   [gear_slot(f"gear{i}", x, 520, 184, sign, button=True)
                    for i, (x, sign) in enumerate([(40, "bat"), (856, "vest")])],
                   clip("main", 0, 0, clip("card_civilian", 0, 0, clip("frame", 0, 0, size=(10, 10), frames=list(FRAMES)),
                                           size=(10, 10)), size=(10, 10)),
                   clip("card_anchor", 320, 300, size=(440, 640)) | whole,
                   only_sample(sample_person(280, 330, 520, 620, "scout")), chip(346, 950, 388, 80) | {"lay": {"top": "49.5%"}},
                   health("health", 376, 974, 328, 32, lay={"top": "50.75%"}), low(stats), head, places, size=(1080, 1920))
    return symbol(1080, 1920, press_stop(), dark, clip("building_icon", 0, 0, size=(10, 10)), content)
