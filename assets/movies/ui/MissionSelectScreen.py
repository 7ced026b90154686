"""The makers' way into any battle."""
from kit import *
from kit.makers import *

movie = Movie("UI/MissionSelectScreen.swf")

@movie.symbol
def MissionSelectScreen():
    tools = [("submitPvP", "LIVE MATCH"), ("dbgReplay", "REPLAY"), ("quests_button", "QUESTS"),
             ("unlock_cards", "ALL CARDS"), ("give_xp", "CARD XP"), ("vehicle_xp", "VEHICLE XP"), ("force_skip", "SKIP: OFF")]
    battles = clip("mission_select", 40, 184, chooser("Battle", "FIGHT"),
                   text("description", 4, PICKER - 10, W - 8, 84, "main 34", QUIET, "left top", lines=True,
                        sample="Bring their hall down before the clock ends"),
                   [button(name, i % 4 * 252, PICKER + 88 + i // 4 * 116, 244, 104, "steel", label, "head 34")
                    for i, (name, label) in enumerate(tools)], clip("pvpmap_button", 0, 0, show=False), size=(W, 522))
    campaign = clip("campaign_select", 40, 712, chooser("Play campaign", "PLAY"), size=(W, PICKER))
    y = 934
    found = clip("search_section", 0, 0, well(40, y, W, 108, 18), icon("search", 98, y + 52, 60),
                 text("search_txt", 150, y, 860, 104, "main 42", align="left middle", edit=True, max=40, sample="Search here..."),
                 clip("search_btn", 0, 0, show=False),
                 list_area("search_scroll", 40, y + 128, W, 1920 - y - 148, rows=["UI/MissionSelectScreen.swf:SearchResult"] * 7,
                           grows={"top": y + 128, "bottom": 20}), size=(1080, 1920))
    return symbol(1080, 1920, wall(), found, battles, campaign, top_bar("BATTLES"))

@movie.symbol
def SearchResult():
    """A mission of the campaign stands out from a battle by itself."""
    grounds = [row(0, 0, W, 100, odd=True) | {"on": "normal"}, row(0, 0, W, 100, odd=False) | {"on": "dark"}]
    return symbol(W, 100, grounds, icon("flag", 56, 48, 60, on="normal"), icon("combat", 56, 48, 60, on="dark"),
                  text("txt", 112, 0, 860, 96, "main 42", align="left middle", mouse=False, sample="m1"),
                  collider(W, 100), frames=["normal", "dark"])
