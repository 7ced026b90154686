"""The front screens of the card battles, before the settlement at dusk, and of the hunts, before a 3D view of their street."""
from kit import *
from kit.muster import muster
from kit.weapons import weapon_picture

movie = Movie("UI/Global_Hub.swf")

def special_offer():
    """A painted sheet of canvas on two ropes: what spending brings next."""
    w, h = 1000, 172
    low = [(w, h)] + [(w - (i + 1) * w / 10, h + (9 if i % 2 == 0 else -3)) for i in range(9)] + [(0, h)]
    sheet = rounded([(0, 0), (w / 2, 9), (w, 0)] + low, 10)
    folds = [poly([(w - 26, 22), (x, y - 7), (x - 16, y + 4), (x + 6, y + 8)], color) for x, y, color in (
        (620, 60, "#7A5F3538"), (560, 120, "#7A5F352E"), (760, h - 12, "#7A5F3538"), (880, h - 8, "#FFF6DC38"),
        (700, 26, "#FFF6DC38"))]
    ground = [beam(26, 22, 44, -400, 5, INK, spill=True), beam(w - 26, 22, w - 44, -400, 5, INK, spill=True),
              poly([(x, y + 14) for x, y in sheet], "#00000059", spill=True),
              poly(sheet, ["#EBDAB0", "#D9C08C", "#B99C66"], ink=5), folds,
              poly([(5, 6), (204, 9), (168, h - 2), (5, h - 4)], ["#C9482F", "#8E2A1C"]),
              poly([(204, 9), (222, 9), (186, h - 2), (168, h - 2)], DARK),
              [[circle(x, 23, 11, "#7A6740"), circle(x, 23, 7, INK)] for x in (26, w - 26)]]
    content = clip("content", 0, 0, ground,
                   clip("item", 94, 84, clip("card_anchor", 0, 0, scale=0.74), only_sample(icon("gift", 0, 0, 132))),
                   text("txt_offername", 240, 12, 500, 58, "head 56", DARK, "left middle", sample="NIGHT WATCH"),
                   text("event_text", 240, 66, 500, 40, "main 34", "#4E3D28", "left middle", sample="Spend 60 more"),
                   gauge("progress_bar", 240, 112, 500, 38, on=["new", "next"]),
                   clip("amount", 240, 16, clip("icn", 0, 0, icon("gem", 28, 30, 56), size=(56, 62)),
                        text("txt", 66, 0, 110, 62, "head 56", DARK, "left middle", sample="60"), size=(176, 62), on="next"),
                   chip(772, 28, 196, 52), icon("clock", 800, 54, 44),
                   text("txt_offertime", 826, 28, 132, 52, "head 34", sample="1D 04H"),
                   clip("collect_btn", 800, 88, circle(70, 34, 38, INK), circle(70, 34, 33, TONES["yes"].rim),
                        circle(70, 36, 31, TONES["yes"].face), icon("check", 70, 34, 48), size=(140, 70), on="complete"), size=(w, h),
                   frames=["new", "next", "complete"], keys={"pressed": {"tint": "#E6E6E6"}})
    return clip("btn_specialoffer", 40, 244, content, size=(w, h), frames=["init", "pressed 3", "released 3"], hit=True)

def leader(x, y, sample):
    """The name of who stands there."""
    return clip("char", x, y, canvas(0, 0, 304, 64, tails=False), text("txt", 49, 0, 206, 64, "head 42", DARK, sample=sample),
                size=(304, 64), lay={"bottom": 1920 - y - 64}, mouse=False)

def tile(name, x, y, w, sign, sample, h=128):
    """A mode that has not opened yet shows as a grey plate with a padlock."""
    size = face_height(h) * 0.62
    lock = icon("lock", 18 + size * 0.9, 4 + face_height(h) / 2 + size * 0.4, 42, on="disabled")
    return button(name, x, y, w, h, "steel", sample, "head 42", sign=sign, kids=[lock])

def deck_button(name, x, y, w):
    """With some of the cards."""
    def card(who, rarity, px, py, turn):
        t = RARITIES[rarity]
        window = rect(-30, -44, 60, 80, "#fff", 5)
        return group(px, py, rect(-39, -53, 78, 106, INK, 10), rect(-36, -50, 72, 100, t.face, 8),
                     masked(window, rect(-30, -44, 60, 80, ["radial", t.top, t.side, t.edge]), group(-34, -34, PORTRAITS[who](), scale=0.43)),
                     rot=turn, spill=True)
    made = button(name, x, y, w, 128, "steel", "DECK", "head 72", dot=True)
    content = next(kid for kid in made["kids"] if kid.get("clip") == "content")
    letters = next(kid for kid in content["kids"] if kid.get("text") == "txt")
    letters["at"][0], letters["at"][2] = 206, w - 232
    cards = group(0, 0, card("scout", "uncommon", 62, 54, -12), card("welder", "rare", 108, 50, 0), card("medic", "epic", 154, 56, 11),
                  spill=True, keys={"disabled": {"alpha": 0.45}})
    content["kids"].insert(content["kids"].index(letters), cards)
    return made

def heading(name, x, y, w, sample):
    return clip(name, x, y, ribbon(0, 0, w, 60), text("txt", 24, 0, w - 70, 60, "head 42", DARK, "left middle", sample=sample),
                size=(w, 60))

def picture_button(name, x, y, w, tone, picture, sample, **keys):
    """A large button whose face shows what it opens; its name stands at the foot."""
    h = 210
    t, high = TONES[tone], face_height(h)
    shown = masked(rect(6, 10, w - 12, high - 8, "#fff", 14), picture,
                   rect(0, high * 0.3, w, high * 0.72, [t.bottom + "00", t.bottom + "D9", t.side + "F2"]),
                   rect(6, 10, w - 12, 14, ["#FFFFFF4D", "#FFFFFF00"]))
    frame = rect(4, 8, w - 8, high - 4, None, 16, line=[t.rim, 6])
    made = button(name, x, y, w, h, tone, **keys)
    content = next(kid for kid in made["kids"] if kid.get("clip") == "content")
    letters = next(kid for kid in content["kids"] if kid.get("text") == "txt")
    content["kids"].remove(letters)
    dots = [kid for kid in content["kids"] if "cta" in (kid.get("clip"), kid.get("name"), kid.get("use"))]  # stay above the picture
    content["kids"] = [kid for kid in content["kids"] if kid not in dots]
    letters |= text("txt", 28, high - 86, w - 56, 80, "head 72", edge=tone, sample=sample)
    content["kids"] += [*[item | {"on": "active"} for item in flat([shown, frame])], letters, *dots]
    return made

def road_map(stations):
    """The campaign in small: a road with its stations (x, y, radius, sign), the last one lit."""
    w, h = 612, 192
    way = [(-20, 150), (90, 128), (170, 150), (270, 118), (330, 70), (430, 82), (520, 60), (640, 36)]
    def strip(width, color):
        return [[beam(*a, *b, width, color), circle(*b, width / 2, color)] for a, b in zip(way, way[1:])]
    pines = [[poly([(x, y), (x + 13, y + 34), (x - 13, y + 34)], ["#6E9E56", "#3C6A3E"], 2),
              poly([(x, y), (x + 13, y + 34), (x, y + 34)], "#00000033")]
             for x, y in ((40, 60), (66, 72), (120, 44), (214, 70), (236, 56), (400, 118), (424, 132), (470, 112), (560, 96),
                          (540, 120), (150, 84))]
    houses = [[poly([(x, y), (x + 26, y - 14), (x + 52, y), (x + 52, y + 26), (x, y + 26)], ["#8E5A40", "#5E3A2C"], 2),
               poly([(x - 4, y + 2), (x + 26, y - 18), (x + 56, y + 2), (x + 48, y + 6), (x + 26, y - 8), (x + 4, y + 6)],
                    "#C2603C"), rect(x + 18, y + 8, 12, 12, "#FFC765")] for x, y in ((268, 44), (112, 48), (420, 34))]
    def station(x, y, r, sign):
        lit = sign == stations[-1][3]
        return [glow(x, y, r * 5, r * 5, "#FFB84D") if lit else None, circle(x, y + 3, r + 2, "#00000066"),
                circle(x, y, r, INK), circle(x, y, r - 4, ["#FFD48A", "#E07C1C"] if lit else ["#7D9099", "#46565F"]),
                circle(x, y, r - 9, "#1E2A31"), icon(sign, x, y, r * 1.25)]
    return [rect(0, 0, w, h, ["#A8A866", "#8A8A4E"]), poly([(0, 20), (160, 0), (250, 0), (90, 60), (0, 70)], "#4A9ABF"),
            poly([(380, h), (470, 150), (w, 110), (w, h)], "#6E5A40"), strip(30, "#4A3E30"), strip(22, "#D9A45A"), pines,
            houses, [station(*of) for of in stations]]

def duel(left, right, sign):
    """Two players before the floodlights."""
    w, h = 376, 192
    return [rect(0, 0, w, h, ["#7E3A30", "#C2502E", "#6E2A20"]), rays(w / 2, h * 0.42, w, 24, 10, "#FFD48A40"),
            face_disc(w * 0.19, 78, 60, left, "info"), face_disc(w * 0.81, 78, 60, right, "no"),
            glow(w / 2, 72, 260, 220, "#FFE2A0"), icon(sign, w / 2, 70, 124)]

def gun_wall():
    """Two weapons in lamp light."""
    w, h = 376, 192
    return [rect(0, 0, w, h, ["#4A6470", "#263740"]), glow(w / 2, 60, 460, 260, "#FFD48A"),
            weapon_picture("rifle/green", w * 0.56, 112, 250) | {"rot": -4}, weapon_picture("sniper", w / 2, 56, 320) | {"rot": -6}]

def hub(char, kids, art=None):
    """Buttons hang from the lower edge, above chat and tabs."""
    shade = wide(930, 990, ["#0D131700", "#0D1317E6", "#0D1317F2"], spill=True, mouse=False)
    return symbol(1080, 1920, art, special_offer(), char,
                  clip("buttons", 0, 0, shade, kids, size=(1080, 1920), lay={"bottom": 0}),
                  icon_button("debug_button", 940, 430, 104, "gear", show=False))

@movie.symbol
def HubScreen_CA():
    return hub(leader(736, 930, "FOSTER LOCKE"), [
        heading("hdr_game", 40, 1008, 560, "BATTLES"),
        picture_button("btn_pvp", 664, 1080, 376, "no", duel("guard", "bulwark", "pvp"), "RIVALS"),
        picture_button("btn_battlemap", 40, 1080, 612, "go", road_map(
            [(232, 128, 28, "waves"), (356, 72, 32, "escort"), (516, 64, 50, "destroy")]), "CAMPAIGN", glow=True),
        tile("btn_pve", 40, 1302, 322, "horde", "HORDE", 108), tile("btn_endless", 379, 1302, 322, "waves", "CLAN WAR", 108),
        tile("btn_battlegrounds", 718, 1302, 322, "wall", "GROUNDS", 108),
        heading("hdr_manage", 40, 1426, 400, "YOUR CARDS"), heading("hdr_story", 460, 1426, 400, "STORIES"),
        deck_button("manage_btn", 40, 1498, 400),
        tile("btn_story", 460, 1498, 281, "card_manual", "STORY"), tile("btn_quests", 759, 1498, 281, "quests", "QUESTS")],
        clip("art", 0, 0, group(0, 0, muster(), spill=True), size=(1080, 1920), lay={"bottom": 0}, mouse=False))

@movie.symbol
def HubScreen_SH():
    return hub(leader(664, 704, "AZARA"), [
        heading("hdr_game", 40, 1008, 330, "THE HUNT"), heading("hdr_manage", 664, 1008, 376, "YOUR GEAR"),
        picture_button("btn_battlemap", 40, 1080, 612, "go", road_map(
            [(232, 128, 28, "rifle"), (356, 72, 32, "horde"), (516, 64, 50, "targets")]), "CAMPAIGN", glow=True),
        picture_button("weapons_btn", 664, 1080, 376, "steel", gun_wall(), "WEAPONS", dot=True),
        [tile(name, 40 + i * 253, 1302, 241, sign, sample, 108) for i, (name, sign, sample) in enumerate((
            ("btn_pve", "horde", "HORDE"), ("btn_endless", "waves", "CLAN"), ("btn_battlegrounds", "wall", "GROUNDS"),
            ("btn_pvp", "targets", "RIVALS")))],
        heading("hdr_story", 40, 1426, 330, "EVERY DAY"),
        tile("btn_quests", 40, 1498, 612, "quests", "DAILY HUNTS"), tile("btn_story", 664, 1498, 376, "card_manual", "STORIES")])
