"""What every mode uses: currency and reward icons, small buttons, tooltips, rows of several windows."""
from kit import *
from kit.icons import PICTURES
from kit.portraits import PORTRAITS

movie = Movie("UI/KestroComponents_shared.swf")

# ---- icons that the code knows by name

def add_icon(name, picture):
    movie.symbols[name] = symbol(96, 96, icon(picture, 48, 48, 96), mid=True)

for name in PICTURES:  # data names resources, abilities and buildings by any of these
    add_icon(name + "_shared", name)

for name, picture in {
    "IconHardCurrency_shared": "gem", "IconResources_shared": "scrap", "IconSC_CA_shared": "war_coin", "IconSC_CS_shared": "coin",
    "IconSC_SH_shared": "cartridges", "IconTeamXP_shared": "team_xp", "IconXP_shared": "xp", "IconXP_S_shared": "xp",
    "IconEnergyPVE_CA_shared": "energy", "IconEnergyPVE_SH_shared": "hunt_energy",
    "IconEnergyPVP_CA_shared": "rival_energy", "IconEnergyPVP_SH_shared": "rival_energy",
    "IconPower_shared": "card_power", "IconComponents_shared": "parts", "IconDNA_shared": "tags",
    "IconBlueprintFull_shared": "blueprint",
    "IconBlueprintHalf_shared": "blueprint_half", "IconBlueprintTorn_shared": "blueprint_torn", "Icon_SH_Kills": "skull_bones",
    "IconEmoteHappy": "happy", "IconEmoteMeh": "meh", "IconEmoteSad": "angry", "component_ammo_icon": "magazine",
    "component_barrel_icon": "barrel",
    "Icon_CoinStack_S_shared": "coins", "Icon_Crate_Common_S_shared": "crate", "ResourceIconA_shared": "food",
    "ResourceIconB_shared": "water",
    "ResourceIconC_shared": "battery", "ResourceIconD_shared": "people",
    # as the picture of a reward card
    "Icon_RewardItem_HardCurrency_shared": "gems",
    "Icon_RewardItem_SC_CA_shared": "war_coin",
    "Icon_RewardItem_SC_CS_shared": "coins", "Icon_RewardItem_SC_SH_shared": "cartridges",
    "Icon_RewardItem_TeamXP_shared": "team_xp",
    # where the right picture is missing: parts, dna, things, cards, weapons, armor
    "Reward01_shared": "parts", "Reward02_shared": "parts", "Reward03_shared": "dna", "Reward04_shared": "crate",
    "Reward05_shared": "card_back",
    "Reward06_shared": "rifle", "Reward07_shared": "body_armor",
}.items():
    add_icon(name, picture)

def add_states(name, **pictures):
    """One symbol for all modes; code chooses the frame."""
    movie.symbols[name] = symbol(96, 96, [icon(of, 48, 48, 96, on=label) for label, of in pictures.items()], mid=True,
                                 frames=list(pictures))

add_states("IconEnergy_shared", ca="energy", sh="hunt_energy", rivals="rival_energy", card="card_cost")
for name in ("IconRaidTicket_shared", "Icon_RewardItem_RaidTicket_shared"):
    add_states(name, **MODE_TICKET)
add_states("Icon_EnergyPVE_GL_shared", ca="energy", cs="energy", sh="hunt_energy")
add_states("Icon_EnergyPVP_GL_shared", ca="rival_energy", cs="rival_energy", sh="rival_energy")

for who in ("warden", "medic", "marksman"):
    movie.symbols["face_%s_shared" % who] = symbol(160, 180, PORTRAITS[who](), mid=True)

@movie.symbol
def MsgHead():
    """Who speaks in a short message."""
    return symbol(96, 96, icon("people", 48, 48, 96), mid=True)

# ---- buttons

movie.symbols["Button_shared"] = as_symbol(button("", 0, 0, 360, 128, "steel", "CLEAR"))
movie.symbols["SmallButton_shared"] = as_symbol(button("", 0, 0, 280, 104, "steel", "ASSIGN"))
movie.symbols["NarrativeSkipButton"] = as_symbol(button("", 0, 0, 330, 104, "steel", "SKIP", sign="skip"))

@movie.symbol
def Vignette_shared():
    """Stretched at will: dark sides, a catcher of taps."""
    return symbol(100, 100, rect(0, 0, 100, 100, "#0A1015"), hit=True)

@movie.symbol
def TapContinue_Popup():
    words = text("", 0, 0, 760, 70, "head 56", LAMP, edge=INK, say="TAP TO CONTINUE", key="tap_to_continue")
    pulse = clip("", 0, 0, icon("go_there", 380, 96, 44, rot=90), size=(760, 120),
                 keys={"1": {"alpha": 1}, "20": {"alpha": 0.35}, "40": {"alpha": 1}})
    return symbol(1080, 1920, clip("content", 160, 1500, rect(0, -6, 760, 82, [90, "#0D131700", "#0D1317CC", "#0D131700"]),
                                   words, pulse, size=(760, 120), frames=["just_text 40*"], lay={"bottom": "15%"},
                                   mouse=False), mouse=False)

# ---- tooltips

def fading(*kids, w, h, x=0, y=0, name="base"):
    return clip(name, x, y, kids, size=(w, h),
                keys={"init": {"alpha": 0}, "open": {"alpha": 0}, "open+3": {"alpha": 1}, "close.": {"alpha": 0}})

@movie.symbol
def PopupSmall_shared():
    """A short reason above what was pressed; goes by itself."""
    w, h = 440, 84
    return symbol(0, 0, clip("base", -w / 2, -h - 24, bubble(0, 0, w, h)["kids"],
                             text("txt", 20, 0, w - 40, h, "main 34", DARK, sample="Opens at level 12"), size=(w, h),
                             keys={"open": {"alpha": 0}, "open+3": {"alpha": 1}, "open+50": {"alpha": 1},
                                   "open.": {"alpha": 0}}), frames=["open 60"], mouse=False)

def tail(name, x, y, turn=1, **keys):
    """Of a bubble, down or up, where code can move it: towards what the bubble tells about."""
    return clip(name, x, y, poly([(-24, -4 * turn), (24, -4 * turn), (0, 26 * turn)], INK),
                poly([(-17, -5 * turn), (17, -5 * turn), (0, 18 * turn)], CANVAS[turn > 0]), spill=True, **keys)

@movie.symbol
def PopupTitleSmall_shared():
    w, h = 560, 212
    return symbol(0, 0, fading([kid for kid in bubble(0, 0, w, h)["kids"] if "poly" not in kid], tail("tail", w / 2, h),
                               tail("tail_top", w / 2, 0, -1, show=False),
                               text("title_text", 28, 14, w - 56, 62, "head 56", DARK, "left middle", sample="GREENHOUSE"),
                               text("body_text", 28, 78, w - 56, 116, "main 34", "#4E3D28", "left top", lines=True,
                                    sample="Grows food for twelve survivors."),
                               w=w, h=h, x=-w / 2, y=-h - 24), frames=["init", "open 5", "close 5"], mouse=False)

@movie.symbol
def RewardTooltip_shared():
    """Explains a reward; stands on the middle of its upper edge. Near the screen's edge the bubble moves inwards."""
    w, h = 520, 270
    places = {"left": -60, "mid": -w / 2, "right": 60 - w}
    tails = [poly([(x - 24, h - 4), (x + 24, h - 4), (x, h + 26)], INK, spill=True, on=side) for side, left in places.items()
             for x in [-left]]
    inner = [poly([(x - 17, h - 5), (x + 17, h - 5), (x, h + 18)], CANVAS[1], spill=True, on=side)
             for side, left in places.items() for x in [-left]]
    sub = clip("subcontent", 0, 0, text("header", 28, 14, w - 56, 62, "head 56", DARK, "left middle", sample="PLATE VEST"),
               text("txt", 28, 78, w - 56, 112, "main 34", "#4E3D28", "left top", lines=True,
                    sample="Stops what teeth cannot."), rect(20, 200, w - 40, 52, INK + "D9", 12, on=["item", "upgrade"]),
               anchor("icn_upgrade", 32, 202, 48, 48, on="upgrade"),
               text("count_txt", 28, 200, w - 56, 52, "head 42", sample="YOU HAVE 3", on=["item", "upgrade"]), size=(w, h),
               frames=["item", "full", "upgrade"])
    ground = [shadow(w, h, 14), rect(0, 0, w, h, INK, 14), tails, rect(4, 4, w - 8, h - 8, CANVAS_RIM, 10),
              rect(4, 7, w - 8, h - 11, CANVAS, 10), inner]
    content = clip("content", -w / 2, -h - 30, ground, sub, size=(w, h), frames=list(places),
                   keys={"open": {"alpha": 0}, "open.": {"alpha": 1}, "close.": {"alpha": 0}, "init": {"show": False},
                         "close_end": {"show": False}})
    return symbol(0, 0, content, frames=["init", "open 5", "close 5 close_end@5"], mouse=False)

# ---- blocks and rows of lists

@movie.symbol
def DeckCollectionBlock_shared():
    """Heads the player's collection. Only its letters count in its height; cards follow a little below the rail."""
    return symbol(0, 0, rect(40, 82, 1000, 4, INK, spill=True), rect(40, 82, 1000, 2, "#62757F", spill=True),
                  text("card_collection_text", 40, 30, 350, 28, "head 56", align="left middle", sample="COLLECTION"),
                  text("num_CollectionFound", 410, 30, 230, 28, "head 56", LAMP, "left middle", sample="13/32"),
                  button("filter_button", 768, -8, 272, 84, "steel", "BY POWER", "head 42", spill=True),
                  anchor("card_anchor", 0, 100, 0, 0))

def raid_row(kids, h=140):
    """900 wide, for windows; `bg` gives the step from row to row."""
    return symbol(900, h, clip("bg", 0, 0, row(32, 0, 836, h - 12), size=(900, h)), kids,
                  group(32, 0, rect(0, 0, 836, h - 12, INK + "73", 14), icon("lock", 710, h / 2 - 6, 62), on="locked",
                        mouse=False),
                  frames=["unlocked", "locked"])

def raid_button():
    made = button("btn_raid", 626, 12, 228, 104, "info", "12", "head 56", "energy", on="unlocked")
    content = next(kid for kid in made["kids"] if kid.get("clip") == "content")
    sign = next(kid for kid in content["kids"] if kid.get("of") == "energy")
    sign |= {"name": "icn_energy", "of": "IconEnergy_shared"}
    return made

@movie.symbol
def RaidMissionItem_shared():
    return raid_row([anchor("icn_level", 50, 18, 92, 92), only_sample(icon("destroy", 96, 64, 92)),
                     text("chaptername_txt", 164, 12, 420, 50, "head 42", LAMP, "left middle", sample="THE DEAD MALL"),
                     text("levelname_txt", 164, 62, 300, 48, "main 34", align="left middle", sample="Food court"),
                     text("attempts_txt", 470, 62, 130, 48, "main 34", QUIET, "right middle", sample="2/3"),
                     raid_button()])

@movie.symbol
def RaidStoreItem_shared():
    return raid_row([icon("store", 96, 64, 92, name="icn_level"),
                     text("store_txt", 164, 12, 440, 104, "main 34", align="left middle", lines=True,
                          sample="Some are sold in the store"),
                     button("btn_store", 626, 12, 228, 104, "yes", "GO", "head 56")])

@movie.symbol
def RaidTicketsItem_shared():
    return symbol(900, 140, row(32, 0, 836, 128), icon_states("icn_ticket", 92, 62, 84, MODE_TICKET),
                  text("raidnum_txt", 160, 38, 420, 52, "head 42", align="left middle", sample="RAID 10 TIMES"),
                  button("btn_raid", 600, 12, 254, 104, "go", "60", "head 56", kids=[anchor("anchor", 56, 47, 0, 0, scale=0.75)],
                         looks={"active": "go", "disabled": None}))

@movie.symbol
def RaidCollect_shared():
    return symbol(900, 140, button("btn_collect", 32, 6, 836, 128, "go", "RAID ALL", glow=True))
