"""The mission waits. Its controls and sounds can be set here."""
from kit import *

movie = Movie("UI/ShooterPauseScreen.swf")

@movie.symbol
def PauseScreen():
    def volume(y, sign, label, text_name, name):
        return [icon(sign, 150, y + 40, 72), text("", 200, y, 200, 80, "main 42", align="left middle", say=label[0],
                                                  key=label[1]), slider(name, 420, y + 4, 470),
                text(text_name, 800, y, 100, 80, "main 34", show=False)]
    top_ = clip("c_top", 0, 0, window(90, 420, 900, 620, "", "") | {"mouse": False},
                text("", 254, 376, 572, 104, "head 72", DARK, say="PAUSE", key="city_pause_header"),
                volume(540, "music", ("Music", "combat_pause_mus_bar"), "t_mus_volume", "mus_bar"),
                volume(660, "sound", ("Effects", "combat_pause_fx_bar"), "t_fx_volume", "fx_bar"),
                button("b_tap_fire", 150, 800, 380, 116, "steel", "TAP TO SHOOT", "head 42"),
                button("b_slider", 550, 800, 380, 116, "steel", "RIGHT HAND", "head 42"),
                not_in_previews(button("b_dbg_weapon_select", 390, 1060, 300, 84, "steel", "WEAPON", "head 42"),
                                icon_button("b_dbg_weapon_prev", 290, 1060, 84, "previous"),
                                icon_button("b_dbg_weapon_next", 706, 1060, 84, "next"),
                                text("t_dbg_weapon", 290, 1150, 500, 50)), size=(1080, 1920), lay={"centerY": 0})
    low = clip("c_bot", 0, 0, button("b_resume", 140, 1180, 800, 152, "go", "GO ON", "head 72", glow=True),
               button("b_retry", 140, 1352, 390, 132, "steel", "ONCE MORE", "head 56"),
               button("b_quit", 550, 1352, 390, 132, "no", "GIVE UP", "head 56"),
               text("t_retry_heading", 140, 1500, 800, 50, "main 34", QUIET, sample="A retry costs energy"),
               text("t_retry_daily", 140, 1550, 800, 50, "main 34", QUIET, sample="2 left today"),
               not_in_previews(button("b_dbg_kill", 140, 1620, 390, 100, "steel", "KILL ALL", "head 42"),
                               button("b_dbg_win", 550, 1620, 390, 100, "steel", "WIN", "head 42")), size=(1080, 1920),
               lay={"centerY": 0})
    return symbol(1080, 1920, vignette("") | {"hit": True}, top_, low)
