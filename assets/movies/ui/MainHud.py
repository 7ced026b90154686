"""The bottom of the screen under all normal play: five mode tabs and one line of chat."""
from kit import *

movie = Movie("UI/MainHud.swf")

TABS = [("quests", "QUESTS"), ("combat", "COMBAT"), ("city", "CITY"), ("shooter", "SHOOTER"), ("store", "STORE")]
NARROW, WIDE, HEIGHT = 202, 272, 180
CHAT = 100

def plain(rim, face):
    """Not chosen; reaches below the screen's end, as phones with round corners are drawn on."""
    return [rect(0, 0, NARROW + 2, HEIGHT + 40, INK), rect(2, 4, NARROW - 2, HEIGHT + 36, rim),
            rect(2, 7, NARROW - 2, HEIGHT + 33, face),
            rect(NARROW - 2, 16, 2, HEIGHT - 32, "#0000004D")]

def chosen():
    return [oval(-70, -110, WIDE + 140, HEIGHT + 170, ["radial", "#FFB84D80", "#FFA03C33", "#FFA03C00"],
                 mouse=False), # the chat line lies there
            rect(0, -30, WIDE, HEIGHT + 60, INK, 22), rect(4, -26, WIDE - 8, HEIGHT + 52, LIT_RIM, 18),
            rect(4, -21, WIDE - 8, HEIGHT + 47, ["#8A5A2E", "#5A3C28", "#32312F"], 18),
            poly([(WIDE / 2 - 34, -21), (WIDE / 2 + 34, -21), (WIDE - 14, HEIGHT - 30), (14, HEIGHT - 30)],
                 ["#FFE3A673", "#FFC76500"])]

def tab_looks(sign, sample):
    """Lit = you are here. From the frame "done" on the game opens what was chosen: early, so that nobody waits for a picture
    to grow."""
    grounds = [item | {"on": on, "spill": True} for on, items in (
        ("active", chosen()), (["init", "inactive"], plain("#62757F", ["#33444E", "#1E2A31"])),
        ("disabled", plain("#3A474E", ["#202B31", "#171F24"]))) for item in items]
    picture = icon(sign, NARROW / 2, 66, 96, keys={
        "active": {"at": [NARROW / 2, 66], "scale": 1}, "active+6": {"at": [WIDE / 2, 44], "scale": 1.42},
        "active.": {"at": [WIDE / 2, 46], "scale": 1.33},
        "inactive": {"scale": 1.15}, "inactive.": {"scale": 1}, "disabled": {"alpha": 0.45}})
    name = clip("menubtn_txt", 8, 122, text("txt", 0, 0, NARROW - 16, 44, "head 42", "#FFFFFF", edge="#33231A", sample=sample),
                size=(NARROW - 16, 44), mid=True, tint="#DCE0DA",
                keys={"active": {"at": [WIDE / 2 - 93, 119, NARROW - 16, 44], "scale": 1.33, "tint": "#FFE6AC"},
                      "disabled": {"tint": "#7F8E95"}})
    return [grounds, picture, name, icon("lock", NARROW / 2 + 34, 92, 52, on="disabled"),
            use("cta", "cta", NARROW - 34, 22, keys={"active": {"at": [WIDE - 38, -6]}})]

def menu_item(i):
    sign, sample = TABS[i]
    places = {f"active{chosen}": {"at": [i * NARROW + (WIDE - NARROW if i > chosen else 0), 0]} for chosen in range(5)}
    content = clip("content", 0, 0, tab_looks(sign, sample), frames=["init", "active 10 done@2", "inactive 6", "disabled"],
                   keys={"pressed": {"tint": "#D9D9D9"}})
    return clip(f"menuitem_{i}", i * NARROW, 0, content, size=(NARROW, HEIGHT), frames=["init", "pressed 3", "released 3"],
                data=sounds("uiTab"), hit=True, keys=places)

def chat_line():
    back = clip("hud_chat_back", 0, 0, clip("content", 0, 0, wide(0, CHAT + 10, INK),
                                            wide(0, 2, "#FFFFFF1F"),
                                            icon("chat", 74, 50, 56), size=(1080, CHAT), frames=["active", "disabled"],
                                            keys={"pressed": {"tint": "#D9D9D9"}}),
                size=(1080, CHAT), frames=["init", "pressed 3", "released 3"], hit=True)
    said = clip("text_chat_msg1", 116, 0, text("user_name", 0, 0, 230, CHAT, "main 34", LAMP, "right middle", sample="Mara"),
                text("message", 246, 0, 650, CHAT, "main 34", align="left middle",
                     sample="Storm tonight. Bring canvas to the east wall!"), size=(924, CHAT),
                frames=["init", "pressed 3", "released 3"], hit=True)
    silence = text("hint", 116, 0, 880, CHAT, "main 34", QUIET, "left middle", say="Write to everybody", key="chat_hint_local",
                   mouse=False)
    note = clip("cta", 74, 50, icon("chat", 0, 0, 56, on="animated",
                                    keys={"animated": {"scale": 0.58}, "animated+6": {"scale": 0.9},
                                          "animated+14": {"scale": 0.58}}),
                circle(26, -22, 13, INK, on="animated"), circle(26, -22, 9, "#E85238", on="animated"),
                frames=["init", "animated 24"], mouse=False)
    return clip("hud_chat", 0, 0, back, silence, said, note, size=(1080, CHAT))

@movie.symbol
def MainScreen():
    ground = [wide(0, 240, INK), wide(4, 3, "#62757F"),
              wide(7, 230, ["#33444E", "#1E2A31"])]
    tabs = clip("hud_tabs", 0, CHAT, ground, [menu_item(i) for i in range(5)], size=(1080, HEIGHT),
                frames=[f"active{i}" for i in range(5)])
    return symbol(1080, 1920, clip("hud_bottom", 0, 1920 - HEIGHT - CHAT, chat_line(), tabs, size=(1080, HEIGHT + CHAT),
                                   lay={"bottom": 0}))
