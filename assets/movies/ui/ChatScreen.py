"""Chat, clans, and the plain lists to choose from."""
from kit import *
from kit.loot import picture_head

movie = Movie("UI/ChatScreen.swf")

# ---- the screen

def hinted(field, say, x, w, h):
    """A field to write in that says what for, as long as it is empty: code hides that then."""
    hint = text("hint", x, 0, w, h, "main 42", "#7E9099", "left middle", mouse=False, **{"//show": False}, sample=say)
    return field | {"kids": [*field["kids"], hint]}

def hub_tab(name, x, label, sign, look):
    made = tab(name, x, 0, 282, 104, label, sign)
    inside = next(kid for kid in made["kids"] if kid.get("clip") == "content")
    inside["kids"] = [icon_states("icon", kid["at"][0], kid["at"][1], 62, {look: sign}) if kid.get("of") == sign else kid
                      for kid in inside["kids"]]
    return made

def title(x, y, w):
    return clip("guild_title", x, y, crest_slot("guildicon_slot", 0, 0, 140),
                text("guild_name_text", 160, 0, 400, 68, "head 72", align="left middle", sample="IRON LANTERNS"),
                text("guild_tag_text", 572, 6, 140, 56, "head 42", LAMP, "left middle", sample="LAMPS"),
                text("guild_members_text", 160, 76, w - 170, 56, "main 34", show=False), size=(w, 140))

def pennant(x, y, w, h, fill):
    """Cloth on a steel bar, behind a crest."""
    def cloth(dx, color, ink=None):
        points = [(x + dx, y), (x + w + dx, y), (x + w + dx, y + h), (x + w / 2 + dx, y + h - 44), (x + dx, y + h)]
        return poly(points, color, 4, ink=ink) if ink else poly(points, color)
    return [cloth(8, "#00000066"), cloth(0, fill, 6),
            [rect(x + w * a, y + 12, w * 0.08, h - 70, "#00000026") for a in (0.2, 0.62)],
            rect(x + 10, y + 14, 8, h - 46, "#FFFFFF33", 4), rect(x - 18, y - 14, w + 36, 26, INK, 13),
            rect(x - 14, y - 10, w + 28, 18, ["#A9BBC3", "#4E616B"], 9)]

@movie.symbol
def ChatScreen():
    """Messages above the line for one's own; whoever has no clan finds one here."""
    pages = ["chat", "join"]
    wall = group(0, 0, screen_ground("#1B252C", "#22303A", "#141C22"),
                 planks(), size=(1080, 1920), hit=True)
    tabs = clip("header", 0, 244, hub_tab("tab_local", 40, "LOCAL", "pin", "local"),
                hub_tab("tab_guild", 328, "CLAN", "crest", "guild"), hub_tab("tab_inbox", 616, "INBOX", "mail", "inbox"),
                clip("add_btn", 912, 0, size=(10, 10), show=False), icon_button("close_btn", 936, -6, 104, "close"),
                wide(104, 6, LIT_RIM), size=(1080, 110))
    rows = ["UI/ChatScreen.swf:" + name for name in ("MessageReceived", "MessageSent", "MessageAlert", "MessageDialogue",
                                                     "MessageReceived")]
    about = clip("guild_header", 40, 366, panel(0, 0, 1000, 168, 20), title(20, 14, 720),
                 icon("people", 206, 120, 56), text("guild_stats", 240, 92, 130, 56, "head 56", align="left middle", sample="28/30"),
                 icon("trophy", 396, 120, 54), text("guild_points", 430, 92, 230, 56, "head 56", align="left middle",
                                                   sample="284,120"),
                 clip("guild_online_amount", 180, 90, size=(10, 10), show=False),
                 button("guild_info", 752, 28, 224, 112, "steel", "INFO", "head 56", sign="info"), size=(1000, 168),
                 on="guild")
    write = clip("compose", 0, 1590, wide(0, 900, "#141D23"),
                 wide(0, 3, "#62757F"), well(40, 18, 1000, 94, 26), icon("pencil", 96, 64, 62),
                 text("label", 148, 28, 860, 74, "main 42", align="left middle", edit=True, max=200, lines=True),
                 text("hint", 148, 18, 860, 94, "main 42", "#7E9099", "left middle", mouse=False,
                      sample="Write to your clan"), size=(1080, 130), lay={"bottom": 200}, hit=True)
    down = clip("scroll_down_notif", 48, 1470, circle(44, 48, 46, "#00000066"), circle(44, 44, 44, INK),
                circle(44, 44, 40, TONES["steel"].rim), circle(44, 46, 38, TONES["steel"].face),
                icon("arrow", 44, 46, 50, rot=90), size=(88, 88), lay={"bottom": 362}, hit=True)
    chat = clip("chat", 0, 0, list_area("chat_area", 0, 356, 1080, 1234, rows=rows, grows={"top": 356, "bottom": 330},
                                        on="default"), list_area("chat_area_guild", 0, 546, 1080, 1044, rows=rows,
                                                                 grows={"top": 546, "bottom": 330}, on="guild"), about,
                silence("chat_silence", "Nobody has written yet.\nSay hello!"),
                down, write, size=(1080, 1920), frames=["default", "guild"], on="chat", **{"//first": "guild"})
    clans = list_area("join_guild_area", 0, 420, 1080, 1000, rows=["UI/ChatScreen.swf:GuildButton"],
                      grows={"top": 420 + 366, "bottom": 220})
    join = clip("guild_join", 0, 366, panel(40, 0, 1000, 150, 20),
                text("create_guild_header", 70, 0, 560, 150, "head 56", align="left middle",
                     sample="FOUND A CLAN OF YOUR OWN"), button("create_btn", 690, 20, 330, 108, "go", "FOUND", "head 56",
                                                                sign="flag", glow=True), ribbon(40, 186, 560),
                text("join_guild_header", 64, 186, 480, 60, "head 56", DARK, "left middle", sample="OR JOIN ONE"),
                hinted(entry("input_search", 40, 276, 700, 104, "", "search"), "Name or tag", 104, 572, 104),
                text("nothing_found", 90, 500, 900, 80, "main 42", QUIET),
                button("search_btn", 760, 274, 280, 108, "steel", "SEARCH", "head 42"), clans, size=(1080, 1554), on="join")
    return symbol(1080, 1920, wall, chat, join, tabs, frames=pages)

# ---- messages: grown downwards by code

COMES = {"idle": {"alpha": 1}, "idle+1": {"alpha": 0.2}, "idle.": {"alpha": 1}}

def message(own):
    w, h = 800, 200
    x = 1040 - w if own else 40
    fill, rim = (["#6A4A30", "#483629"], LAMP) if own else (["#42545F", "#33444E"], STEEL_RIM)
    tail = [(w - 40, 30), (w + 22, 12), (w - 10, 66)] if own else [(40, 30), (-22, 12), (10, 66)]
    inner = [(w - 40, 34), (w + 11, 19), (w - 14, 58)] if own else [(40, 34), (-11, 19), (14, 58)]
    ground = clip("bg", 0, 0, rect(0, 6, w, h, "#00000059", 20), rect(0, 0, w, h, INK, 20),
                  rect(4, 4, w - 8, h - 8, rim, 16), rect(4, 7, w - 8, h - 11, fill, 16), size=(w, h),
                  grid=[70, 70, 40, 40])
    sheet = clip("content", x, 0, poly(tail, INK, spill=True), ground, poly(inner, fill[0], spill=True),
                 text("name_text", 28, 9, 420, 48, "main 34", LIT_RIM if own else LAMP, "left middle",
                      sample="Raven" if own else "Mara"), text("position_text", w - 328, 10, 300, 50, "head 34",
                                                               "#D9C9A8" if own else QUIET, "right middle",
                                                               sample="CAPTAIN"),
                 text("message_text", 28, 62, w - 56, 84, "main 34", align="left top", lines=True,
                      sample="On my way. Two crews are free, the third one sleeps." if own
                      else "Storm tonight. Bring canvas to the east wall!"),
                 clip("timestamp", w - 428, h - 50, text("txt", 0, 0, 400, 42, "main 28", "#C9B79A" if own else "#93A5AC",
                                                         "right middle", sample="23/12/2026 18:40:12"), size=(400, 42)),
                 size=(w, h), keys=COMES)
    return symbol(1080, h + 8, bounds(1080, h + 8), sheet, frames=["idle 8"])

@movie.symbol
def MessageSent():
    return message(True)

@movie.symbol
def MessageReceived():
    return message(False)

@movie.symbol
def MessageAlert():
    """A band that fades at both ends: any length of text sits well."""
    lines = [rect(0, y, 1000, 2, [90, "#FFC76500", "#FFC76573", "#FFC76500"]) for y in (0, 58)]
    content = clip("content", 40, 4, rect(0, 0, 1000, 60, [90, "#0D131700", "#0D1317CC", "#0D1317CC", "#0D131700"]), lines,
                   text("message_text", 60, 0, 880, 60, "main 34", "#E3D8C2", sample="Otis was promoted to Captain"),
                   size=(1000, 60), keys=COMES)
    return symbol(1080, 68, anchor("", 0, 0, 1080, 68), content, frames=["idle 8"])

@movie.symbol
def MessageDialogue():
    """Somebody wants to join: canvas speaks, two answers."""
    w, h = 1000, 208
    content = clip("content", 40, 0, rect(0, 6, w, h, "#00000066", 10), rect(0, 0, w, h, INK, 10),
                   rect(4, 4, w - 8, h - 8, CANVAS_RIM, 7), rect(4, 7, w - 8, h - 11, CANVAS, 7),
                   icon("join", 94, h / 2, 132), text("title_text", 186, 14, 780, 68, "main 42", DARK, "left middle",
                                                      sample="Sable asked to join the clan"),
                   button("positive_btn", 186, 86, 386, 104, "yes", "ACCEPT", "head 56", sign="check"),
                   button("negative_btn", 590, 86, 386, 104, "steel", "DECLINE", "head 56"), size=(w, h), keys=COMES)
    return symbol(1080, h + 10, anchor("", 0, 0, 1080, h + 10), content, frames=["idle 8"])

# ---- clans

@movie.symbol
def GuildButton():
    """A clan that takes people; the whole row is the button."""
    looks = ["active_a", "active_b", "disabled"]
    grounds = [row(0, 0, 1000, 132, odd=look == "active_a") | {"on": look} for look in looks]
    content = clip("content", 0, 0, grounds, crest_slot("guildicon_slot", 28, 16, 96),
                   text("guild_name_text", 146, 0, 424, 128, "main 42", align="left middle", sample="Iron Lanterns"),
                   icon("people", 612, 64, 56), text("guild_members_amount", 650, 0, 112, 128, "head 56",
                                                     align="left middle", sample="28/30"),
                   group(790, 16, rect(0, 8, 190, 92, TONES["yes"].side, 18, ink=4),
                         rect(0, 0, 190, 90, TONES["yes"].face, 18, ink=4), on=looks[:2]),
                   group(790, 16, worn_out(190, 100), on="disabled"),
                   clip("btn", 790, 16, text("txt", 10, 0, 170, 90, "head 42", edge=INK, sample="JOIN"), size=(190, 100),
                        keys={"disabled": {"at": [790, 16 + WORN_DROP, 190, 100], "tint": OFF_TEXT}}),
                   size=(1000, 132), frames=looks)
    return symbol(1080, 144, anchor("", 0, 0, 1080, 144), clip("joinguild_btn", 40, 0, content, collider(1000, 132),
                                                               size=(1000, 132), frames=["init", "pressed", "released"]))

def level_plate(x, y):
    t = TONES["go"]
    return [rect(x, y, 80, 74, INK, 14), rect(x + 4, y + 4, 72, 66, t.rim, 10), rect(x + 4, y + 8, 72, 62, t.face, 10),
            text("member_rank_text", x + 4, y + 2, 72, 72, "head 56", edge="go", sample="24")]

@movie.symbol
def MemberListItem():
    """A member with his level, his rank and his points of the three modes; the player's own row is lit."""
    looks = ["active_a", "active_b", "own"]
    grounds = [row(0, 0, 812, 120, odd=look == "active_a", own=look == "own") | {"on": look} for look in looks]
    points = [[icon(sign, 464 + i * 136, 36, 52), text(f"{name}_text", 398 + i * 136, 62, 132, 50, "head 42", sample=value)]
              for i, (name, sign, value) in enumerate((("CA", "combat", "1,852"), ("SH", "shooter", "940"),
                                                       ("CS", "city", "1,310")))]
    ranks = {"Member": "member", "Captain": "captain", "General": "general", "Leader": "leader"}
    return symbol(812, 130, bounds(812, 130),
                  clip("content", 0, 0, grounds, level_plate(20, 20),
                       text("member_name_text", 122, 10, 276, 56, "main 42", align="left middle", sample="Raven"),
                       icon_states("rank_icon", 142, 86, 46, ranks),
                       text("member_position_text", 174, 64, 220, 46, "main 34", QUIET, "left middle", sample="Captain"),
                       points, size=(812, 120), frames=looks), collider(812, 120))

def label(y, say, key):
    return text("", 52, y, 500, 44, "main 34", QUIET, "left middle", say=say, key=key)

def flags(*kids):
    """The wall on which the clan's flag hangs: its crest is what everybody will see."""
    small = [[pennant(x, 92, 120, 210, ["#E6D3A8", "#A98F5E"]), icon("lantern", x + 60, 176, 76)] for x in (110, 670)]
    return [picture_head(452, burst(450, 230, 760, 22, "#FFC765", "80"), glow(450, 230, 900, 700, "#FFB34E")),
            pennant(300, 84, 300, 356, ["#C9482F", "#6E2014"]), small, glow(450, 232, 420, 420, "#FFE2A0"),
            clip("crest_img", 330, 112, crest_slot("guildicon_slot", 0, 0, 240), size=(240, 240)),
            text("crest_label", 0, 0, 10, 10, "main 34", show=False),
            button("crest_browse_btn", 250, 444, 400, 112, "steel", "OTHER CREST", "head 56"), kids]

def form(y):
    """What a clan stands for, where it is at home, who may join."""
    words = entry("input_desc", 44, y + 48, 812, 140, "", "pencil")
    for kid in words["kids"]:
        if kid.get("text") == "txt":
            kid |= {"font": "main 34", "lines": True, "at": [112, 10, 670, 120]}
        if kid.get("of") == "pencil":
            kid |= icon("pencil", 60, 70, 58)
    return [label(y, "What it stands for", "clan_form_words"), words, label(y + 200, "Region", "clan_form_region"),
            well(44, y + 248, 560, 108, 18),
            clip("input_location", 44, y + 248, icon("pin", 58, 54, 62),
                 text("txt", 112, 0, 430, 108, "main 42", align="left middle", sample="Germany"), size=(560, 108), mouse=False),
            button("location_btn", 620, y + 246, 236, 112, "steel", "CHANGE", "head 42"),
            label(y + 368, "Who may join", "clan_form_type"), icon_button("input_type_prev", 44, y + 414, 112, "previous"),
            icon_button("input_type_next", 744, y + 414, 112, "next"), well(172, y + 416, 556, 108, 18),
            clip("input_type", 172, y + 416, icon("people", 64, 54, 76),
                 text("txt", 112, 0, 420, 108, "head 56", align="left middle", sample="Open"), size=(556, 108), mouse=False)]

@movie.symbol
def GuildCreate():
    h = 1464
    return symbol(900, h, bounds(900, h), flags(), label(580, "Name", "clan_form_name"),
                  entry("input_name", 44, 628, 812, 108, "Night Fires", "flag"), form(748),
                  button("create_btn", 144, 1302, 612, 124, "go", "FOUND IT", "head 72", glow=True))

@movie.symbol
def GuildManage():
    h = 1396
    return symbol(900, h, bounds(900, h), flags(),
                  text("guild_name_text", 52, 576, 600, 88, "head 72", align="left middle", sample="IRON LANTERNS"),
                  text("guild_tag_text", 660, 576, 188, 88, "head 56", LAMP, "right middle", sample="LAMPS"), form(676),
                  button("save_btn", 144, 1234, 612, 124, "go", "SAVE", "head 72", glow=True))

def fact(x, y, w, sign, name, sample):
    return [rect(x, y, w, 64, "#0D131780", 14), icon(sign, x + 40, y + 32, 54),
            text(name, x + 76, y, w - 86, 64, "head 56", align="left middle", sample=sample)]

@movie.symbol
def GuildInfo():
    """Crest and words, then the members. Who leads it can change it."""
    h, y = 1496, 96
    head = clip("guild_title", 0, 0, glow(164, y + 138, 420, 420, "#FFC765"),
                pennant(64, y + 4, 200, 270, ["#2F86AB", "#123A4E"]), crest_slot("guildicon_slot", 71, y + 30, 186),
                text("guild_name_text", 304, y + 2, 552, 92, "head 88", align="left middle", sample="IRON LANTERNS"),
                text("guild_tag_text", 304, y + 98, 110, 60, "head 42", LAMP, "left middle", sample="LAMPS"),
                fact(420, y + 94, 208, "people", "guild_count_text", "28/30"),
                fact(640, y + 94, 216, "team_xp", "guild_members_text", "1,912"), size=(900, 380))
    return symbol(900, h, bounds(900, h), head,
                  text("guild_desc_text", 304, y + 168, 552, 108, "main 34", "#C5D0D0", "left middle", lines=True,
                       sample="We keep the lamps burning, and the doors shut."),
                  list_area("member_list", 44, 400, 812, 912, rows=["UI/ChatScreen.swf:MemberListItem"]),
                  button("leave_btn", 44, 1332, 300, 132, "steel", "LEAVE", "head 56", keys={"init": {"at": [300, 1332]},
                                                                                          "admin": {"at": [44, 1332]}}),
                  button("manage_btn", 368, 1332, 488, 132, "go", "MANAGE", "head 72", glow=True, on="admin"),
                  frames=["admin", "init"])

@movie.symbol
def PlayerTooltip():
    """What one can do with another member."""
    labels = ["PROFILE", "PROMOTE", "DEMOTE", "SEND AWAY"]
    return symbol(400, 480, clip("content", 0, 0, panel(0, 0, 400, 470, 20),
                                 [button(f"btn{i}", 24, 20 + i * 108, 352, 100, "steel" if i < 3 else "no", label,
                                         "head 42") for i, label in enumerate(labels)], size=(400, 470)))

# ---- lists to choose from

@movie.symbol
def ListSelection():
    """Languages or countries, in the frame of windows."""
    return symbol(900, 1280, bounds(900, 1280), scroll("scroll_area", 32, 84, 836, 1140))

movie.symbols["ListSelectionItem"] = as_symbol(button("", 0, 0, 836, 108, "steel", "ENGLISH", "head 56",
                                                      over=[bounds(836, 112)]))
