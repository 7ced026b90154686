"""The makers' control panel, what its pickers look like, and the list behind each of them."""
from kit import *
from kit.makers import *

movie = Movie("UI/DebugScreen.swf")

@movie.symbol
def DebugOptionSelector():
    return symbol(W, PICKER, bounds(W, PICKER), chooser("Scripted test", "CHANGE"))

@movie.symbol
def OptionList():
    """Everything that a picker offers."""
    h = 1400
    return symbol(900, h, bounds(900, h), entry("search", 32, 84, 836, 112, "", "search"),
                  text("nothing_found", 60, 320, 780, 80, "main 42", QUIET, say="Nothing has that name"),
                  list_area("list", 32, 220, 836, h - 260, rows=["UI/DebugScreen.swf:OptionListItem"] * 9))

@movie.symbol
def OptionListItem():
    looks = ["active", "selected", "disabled"]
    grounds = [row(0, 0, 836, 100, own=look == "selected") | {"on": look} for look in looks]
    content = clip("content", 0, 0, grounds, text("txt", 28, 0, 780, 96, "main 42", align="left middle", sample="option"),
                   size=(836, 100), frames=looks)
    return symbol(836, 100, content, collider(836, 100), frames=["init", "pressed", "released"])

# ---- the page

class Page:
    """Rows below each other."""

    def __init__(self):
        self.y, self.items = 0, []

    def add(self, height, *items):
        self.items += shifted(40, self.y, *items)
        self.y += height

    def heading(self, title):
        self.y += 30
        self.add(84, ribbon(-20, 0, 620), text("", 4, 0, 560, 60, "head 56", DARK, "left middle", say=title))

    def picker(self, name, title, label="CHANGE"):
        self.add(PICKER, clip(name, 0, 0, chooser(title, label), size=(W, PICKER)))

    def buttons(self, *named):
        """Two in each row."""
        for i in range(0, len(named), 2):
            self.add(132, [button(name, column * 508, 0, 492, 116, "steel", label, "head 42")
                           for column, (name, label) in enumerate(named[i:i + 2])])

def number(name, x, y, w, sign, about, sample):
    """An amount that can be typed over."""
    return [well(x, y + 48, w, 92, 16), text("", x + 6, y, w - 12, 46, "main 28", QUIET, "left middle", say=about),
            icon(sign, x + 46, y + 94, 60), text(name, x + 84, y + 48, w - 100, 92, "main 42", align="left middle", edit=True,
                                                 max=19, sample=sample)]

MONEY = [("softc_coin_amount", "coin", "Coins", "48200"), ("hardc_coin_amount", "gem", "Gems", "350"),
         ("casoftc_coin_amount", "war_coin", "War coins", "1200"), ("caeenergy_amount", "energy", "Battle energy", "30"),
         ("caeticket_amount", "ticket", "Battle tickets", "4"), ("capenergy_amount", "rival_energy", "Rival energy", "5"),
         ("capticket_amount", "ticket", "Rival tickets", "0"), ("ssoftc_coin_amount", "cartridges", "Cartridges", "900"),
         ("seenergy_amount", "energy", "Hunt energy", "20"), ("seticket_amount", "hunt_ticket", "Hunt tickets", "2"),
         ("spenergy_amount", "rival_energy", "Hunt energy, rivals", "0"), ("spticket_amount", "ticket", "Tickets, rivals", "0"),
         ("csoftc_coin_amount", "coin", "City coins", "700")]

def money():
    rows = [number(name, i % 3 * 328 + 16, i // 3 * 156 + 14, 312, *about) for i, (name, *about) in enumerate(MONEY)]
    return clip("coin_amount", 0, 0, panel(0, 0, W, 816), rows, button("submit", 680, 680, 292, 112, "go", "CHANGE", "head 56"),
                size=(W, 816))

def levels():
    return clip("ca_level", 0, 0, panel(0, 0, W, 176), number("level_amount", 16, 14, 640, "card_xp", "Level of all cards", "50"),
                button("submit", 680, 50, 292, 112, "go", "SET", "head 56"), size=(W, 176))

def data_set():
    return [panel(0, 0, W, 292), text("dataSetHeader", 22, 8, 600, 46, "main 28", QUIET, "left middle", sample="DataSet change"),
            well(16, 56, 968, 96, 16), text("dataSetText", 40, 56, 920, 96, "main 42", align="left middle", edit=True, max=60,
                                            sample="0"),
            plain("dataSetSubmit", 16, "SUBMIT"), plain("dataSetReset", 508, "RESET")]

def plain(name, x, label):
    return button(name, x, 164, 476, 112, "steel", label, "head 42")

@movie.symbol
def DebugScreen():
    page = Page()
    page.add(372, panel(0, 0, W, 356), text("version_info", 28, 16, 944, 190, "main 34", align="left top", lines=True,
                                            sample="toc:  90114\nplatform:  and\nversion:  1.0.0\nenvironment:  ENV_PROD"),
             text("user_info", 28, 212, 944, 44, "main 34", LAMP, "left middle", sample="user_id:  48213377"),
             text("t_device_id", 28, 256, 944, 44, "main 34", QUIET, "left middle", sample="Device: Linux"),
             text("t_device_category", 28, 300, 944, 44, "main 34", QUIET, "left middle", sample="Category: high"))
    page.buttons(("copy_user_id", "COPY USER ID"), ("copy_clan_id", "COPY CLAN ID"))

    page.heading("OPEN")
    page.picker("to_hub_screen", "A mode's front screen", "OPEN")
    page.buttons(("battle_missions_button", "BATTLES"), ("shooter_missions_button", "HUNTS"),
                 ("anim_view_button", "MODELS"), ("sound_view_button", "SOUNDS"),
                 ("tutorial_editor_button", "TUTORIAL EDITOR"), ("inventory_button", "ALL ITEMS"),
                 ("scene_tools_button", "SCENE"))
    page.picker("card_page", "A page of test values", "OPEN")
    page.picker("newcard_launch", "A new card", "SHOW")
    page.picker("tutorial_launch", "Scripted test", "RUN")
    page.picker("narrative_launch", "A story", "RUN")
    page.picker("bumper_launch", "A comic", "RUN")

    page.heading("ACCOUNT")
    page.add(832, money())
    page.add(192, levels())
    page.buttons(("give_user_xp_button", "CITY ACTION"), ("give_villager_xp_button", "OTHER CITY ACTION"),
                 ("give_goods_button", "100 OF ALL ITEMS"))
    page.picker("user_preset", "Begin anew as")

    page.heading("SWITCHES")
    page.buttons(("combat_map_skip_button", "SKIP: OFF"), ("tutorial_toggle_button", "TUTORIAL: ON"),
                 ("hit_boxes_button", "HIT BOXES: OFF"), ("schedule_notification", "3 NOTICES"), ("ui_test_button", "COMPONENTS"),
                 *((f"test_button_{i}", f"TEST {i}") for i in range(1, 5)))

    page.heading("NEXT START")
    page.picker("localisation_choose", "Language")
    page.picker("funtest_launch", "Mode")
    page.picker("environment", "Environment")
    page.picker("force_category", "Device category", "FORCE")
    page.add(308, data_set())
    page.add(150, clip("clearPrefs", 0, 0, panel(0, 0, W, 140),
                       text("", 28, 0, 640, 136, "main 34", lines=True, align="left middle",
                            say="All settings of this device, and its login: an account that isn't linked is lost"),
                       button("submit", 680, 14, 292, 112, "no", "CLEAR", "head 56"), size=(W, 140)))
    page.add(80, text("dummy_text", 0, 0, W, 70, "main 34", QUIET, sample="Sample text"), anchor("", 0, 0, W, 100))
    return symbol(1080, 1920, wall(),
                  scroll("page", 0, 190, 1080, 1730, page.items, grows={"top": 190, "bottom": 0}),
                  top_bar("WORKSHOP", "backButton"))
