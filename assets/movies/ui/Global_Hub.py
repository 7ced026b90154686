"""The front screens of the card battles and of the shooter, before the settlement at dusk."""
from kit import *
from kit.portraits import PORTRAITS
from kit.settlement import settlement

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
                   clip("item", 24, 10, only_sample(icon("gift", 70, 72, 132)), size=(140, 146), mid=True),
                   text("txt_offername", 240, 16, 500, 62, "head 56", DARK, "left middle", sample="NIGHT WATCH"),
                   text("event_text", 240, 76, 500, 40, "main 34", "#4E3D28", "left middle", sample="Spend 60 more"),
                   gauge("progress_bar", 240, 122, 430, 34, on=["new", "next"]),
                   clip("amount", 684, 112, clip("icn", 0, 0, only_sample(icon("gem", 26, 26, 52)), size=(52, 52)),
                        text("txt", 58, 0, 90, 52, "head 42", DARK, "left middle", sample="60"), size=(150, 52),
                        on=["new", "next"]),
                   chip(772, 28, 196, 52), icon("clock", 800, 54, 44),
                   text("txt_offertime", 826, 28, 132, 52, "head 34", sample="1D 04H"),
                   button("collect_btn", 752, 84, 224, 84, "yes", "COLLECT", "head 42", on="complete"), size=(w, h),
                   frames=["new", "next", "complete"], keys={"pressed": {"tint": "#E6E6E6"}})
    return clip("btn_specialoffer", 40, 244, content, size=(w, h), frames=["init", "pressed 3", "released 3"], hit=True)

def hero(kind, sample):
    """Who leads here. Takes no presses."""
    return clip("char", 620, 560, glow(210, 240, 560, 560, "#FFB84D"), group(0, 0, thinner(PORTRAITS[kind](), 0.62), scale=2.5),
                canvas(96, 392, 300, 64, tails=False),
                text("txt", 120, 392, 252, 64, "head 42", DARK, sample=sample), size=(420, 460), mouse=False)

def tile(name, x, y, w, sign, sample, h=128):
    """A mode that has not opened yet shows as a grey plate."""
    return button(name, x, y, w, h, "steel", sample, "head 42", sign=sign)

def heading(name, x, y, w, sample):
    return clip(name, x, y, ribbon(0, 0, w, 60), text("txt", 24, 0, w - 70, 60, "head 42", DARK, "left middle", sample=sample),
                size=(w, 60))

def main_button(name, x, y, w, h, tone, sign, sample, size="head 72", **keys):
    return button(name, x, y, w, h, tone, sample, size, sign=sign, **keys)

def hub(char, kids):
    """Buttons hang from the lower edge, above chat and tabs."""
    art = clip("", 0, 0, group(0, -250, settlement(), spill=True), size=(1080, 1920), lay={"bottom": 0}, mouse=False)
    shade = wide(930, 990, ["#0D131700", "#0D1317E6", "#0D1317F2"], spill=True, mouse=False)
    return symbol(1080, 1920, art, special_offer(), char | {"lay": {"bottom": 900}},
                  clip("buttons", 0, 0, shade, kids, size=(1080, 1920), lay={"bottom": 0}),
                  icon_button("debug_button", 940, 430, 104, "gear", show=False))

@movie.symbol
def HubScreen_CA():
    return hub(hero("warden", "FOSTER LOCKE"), [
        heading("hdr_game", 40, 1016, 560, "BATTLES"),
        main_button("btn_battlemap", 40, 1090, 620, 172, "go", "flag", "CAMPAIGN", glow=True),
        main_button("btn_pvp", 678, 1090, 362, 172, "no", "pvp", "RIVALS", "head 56"),
        tile("btn_pve", 40, 1280, 322, "horde", "HORDE"), tile("btn_endless", 379, 1280, 322, "waves", "CLAN WAR"),
        tile("btn_battlegrounds", 718, 1280, 322, "wall", "GROUNDS"),
        heading("hdr_manage", 40, 1426, 400, "YOUR CARDS"), heading("hdr_story", 460, 1426, 400, "STORIES"),
        button("manage_btn", 40, 1498, 400, 128, "steel", "DECK", "head 56", sign="combat", dot=True),
        tile("btn_story", 460, 1498, 281, "card_manual", "STORY"), tile("btn_quests", 759, 1498, 281, "quests", "QUESTS")])

@movie.symbol
def HubScreen_SH():
    return hub(hero("guard", "RAVEN"), [
        heading("hdr_game", 40, 1016, 560, "MISSIONS"),
        main_button("btn_battlemap", 40, 1090, 620, 172, "go", "targets", "CAMPAIGN", glow=True),
        main_button("btn_pvp", 678, 1090, 362, 172, "no", "pvp", "RIVALS", "head 56"),
        tile("btn_pve", 40, 1280, 322, "horde", "HORDE"), tile("btn_endless", 379, 1280, 322, "waves", "ENDLESS"),
        tile("btn_battlegrounds", 718, 1280, 322, "wall", "GROUNDS"),
        heading("hdr_manage", 40, 1426, 400, "YOUR GEAR"), heading("hdr_story", 460, 1426, 400, "STORIES"),
        button("weapons_btn", 40, 1498, 400, 128, "steel", "WEAPONS", "head 56", sign="rifle", dot=True),
        tile("btn_story", 460, 1498, 281, "card_manual", "STORY"), tile("btn_quests", 759, 1498, 281, "quests", "QUESTS")])

@movie.symbol
def HubScreen_Closed():
    """A mode that isn't open yet."""
    art = clip("", 0, 0, settlement(), size=(1080, 1920), lay={"bottom": 0}, mouse=False)
    board = clip("board", 90, 1416, canvas(0, 0, 900, 190), text("notice", 70, 14, 760, 162, "main 42", DARK, lines=True,
                                                                 sample="Nobody has cleared the way to this place yet."),
                 size=(900, 190), lay={"bottom": 314}, mouse=False)
    return symbol(1080, 1920, art, board)
