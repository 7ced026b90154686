"""Settings, and the pause windows of battles and missions. All stand in the frame of windows, 900 wide."""
from kit import *
from kit.portraits import PORTRAITS

movie = Movie("UI/Global_Settings.swf")

X, W = 32, 836

def caption(name, x, y, h, sample, sign):
    """What a row is about."""
    return [clip(name.replace("label", "sign"), x + 24, y + h / 2 - 34, icon(sign, 34, 34, 68), size=(68, 68), mouse=False),
            text(name, x + 112, y, 380, h, "main 42", align="left middle", sample=sample)]

def sound(y):
    """Title and the two volumes."""
    rows = [("music", "music", "Music"), ("sfx", "sound", "Effects")]
    kids = [[icon(sign, 58, 103 + i * 90, 68),
             text("label_" + name, 112, 58 + i * 90, 210, 90, "main 42", align="left middle", sample=sample),
             slider("bar_" + name, 330, 67 + i * 90, 482)] for i, (name, sign, sample) in enumerate(rows)]
    return clip("audio", X, y, field(0, 0, W, 248),
                text("audio_title_text", 28, 12, 500, 52, "head 42", LAMP, "left middle", sample="SOUND"), kids, size=(W, 248))

def player(y):
    picture = masked(rect(3, 4, 98, 97, "#fff", 11), rect(3, 4, 98, 97, ["radial", "#6F95A3", "#3E5F6E", "#22343E"]),
                     group(3, 10, PORTRAITS["guard"](), scale=0.61))
    return [field(X, y, W, 128), group(X + 16, y + 12, well(0, 0, 104, 104), picture),
            text("label_username", X + 146, y, 310, 128, "main 56", align="left middle", sample="Raven"),
            button("btn_change_username", X + 476, y + 12, 344, 104, "steel", "PLAYER INFO", sign="pencil")]

@movie.symbol
def Settings_Global():
    step = 114
    top = 492
    rows = [("facebook", "link", "Social account"), ("gamecenter", "gamepad", "Game service"),
            ("language", "globe", "Language")]
    def at(i):
        return top + 3 + i * step
    links = [("helpandsupport", "help", "HELP"), ("supportmail", "mail", "WRITE TO US"), ("termsofservice", "terms", "TERMS"),
             ("privacy", "privacy", "PRIVACY")]
    end = top + 4 * step + 20
    # Devices without notices don't show their row: so it stands alone, and its ground is part of its sign.
    notices = end + 232
    def choice(name, i, sample, tone="steel", **keys):
        return button(name, X + 524, at(i) + 6, 296, 100, tone, sample, **keys)
    return symbol(900, 1484, bounds(900, 1484), player(84), sound(228), field(X, top, W, 4 * step + 6, 4),
                  [caption("label_" + name, X, at(i), step, sample, sign) for i, (name, sign, sample) in enumerate(rows)],
                  icon("camera", X + 58, at(3) + step / 2, 68),
                  text("", X + 112, at(3), 380, step, "main 42", align="left middle", say="Live stream",
                       key="settings_stream"),
                  choice("btn_facebook", 0, "CONNECT", looks={"inactive": "go", "active": "steel", "disabled": None}),
                  choice("btn_gamecenter", 1, "CONNECTED", looks={"active": "steel", "inactive": "go", "disabled": None}),
                  choice("btn_language", 2, "ENGLISH"),
                  choice("btn_stream", 3, "START", looks={"active": "steel", "inactive": "no", "disabled": None}),
                  [button("btn_" + name, X + i % 2 * 424, end + i // 2 * 114, 412, 104, "steel", sample, sign=sign)
                   for i, (name, sign, sample) in enumerate(links)],
                  clip("sign_notif", X, notices, field(0, 0, W, step + 6), icon("bell", 58, step / 2 + 3, 68),
                       size=(W, step + 6), mouse=False), text("label_notif", X + 112, notices + 3, 380, step, "main 42",
                                                              align="left middle", sample="Notifications"),
                  switch("btn_notif", X + 620, notices + 16, 200, 88),
                  text("label_debug", X, end + 344, W, 128, "main 28", "#93A5AC", lines=True,
                       sample="48213377\nV.1.8.2  -  4120 - live\n90114"),
                  not_in_previews(icon_button("old_debug_button", X + 736, end + 356, 100, "build", "info")))

def leave_or_go_on(y):
    return [button("btn_quit", X, y, 406, 140, "no", "LEAVE"),
            button("btn_resume", X + 430, y, 406, 140, "go", "GO ON", glow=True)]

@movie.symbol
def Settings_Pause_CA():
    return symbol(900, 544, bounds(900, 544), sound(84), leave_or_go_on(364))

@movie.symbol
def Settings_Pause_SH():
    step, top = 114, 348
    rows = [("handed", "armor_gloves", "Fire button"), ("pinchtozoom", "zoom", "Pinch to zoom"),
            ("taptofire", "shoot", "Tap to fire")]
    return symbol(900, 896, bounds(900, 896), sound(84), field(X, top, W, 3 * step + 6, 3),
                  [caption("label_" + name, X, top + 3 + i * step, step, sample, sign)
                   for i, (name, sign, sample) in enumerate(rows)],
                  toggle("btn_handed", X + 524, top + 13, left="LEFT", right="RIGHT"),
                  [switch("btn_" + name, X + 620, top + 16 + i * step, 200, 88) for i, (name, *_) in enumerate(rows) if i],
                  not_in_previews(icon_button("btn_debug", 10, -36, 100, "build", "info", spill=True)), leave_or_go_on(716))
