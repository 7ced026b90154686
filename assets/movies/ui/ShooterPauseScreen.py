"""The makers' pause of a mission. Players have another one, among the settings."""
from kit import *

movie = Movie("UI/ShooterPauseScreen.swf")

@movie.symbol
def PauseScreen():
    weapon = [icon_button("b_dbg_weapon_prev", 150, 560, 104, "previous"), well(266, 558, 548, 108, 18),
              text("t_dbg_weapon", 286, 558, 508, 108, "main 42", sample="sniper"),
              icon_button("b_dbg_weapon_next", 826, 560, 104, "next"),
              button("b_dbg_weapon_select", 150, 690, 780, 116, "steel", "SWITCH WEAPON", "head 56", sign="swap_weapon")]
    top = clip("c_top", 0, 0, window(90, 420, 900, 1060, "", "") | {"mouse": False},
               text("", 254, 376, 572, 104, "head 72", DARK, say="WORKSHOP"), weapon, size=(1080, 1920), lay={"centerY": 0})
    low = clip("c_bot", 0, 0, button("b_dbg_kill", 150, 830, 380, 116, "steel", "KILL ENEMIES", "head 42", sign="skull"),
               button("b_dbg_win", 550, 830, 380, 116, "steel", "WIN", "head 42", sign="trophy"),
               button("b_resume", 150, 980, 780, 140, "go", "GO ON", "head 72", glow=True),
               button("b_retry", 150, 1146, 380, 120, "steel", "ONCE MORE", "head 42"),
               button("b_quit", 550, 1146, 380, 120, "no", "GIVE UP", "head 42"),
               text("t_retry_heading", 150, 1296, 780, 50, "main 34", QUIET, sample="Begin it anew"),
               text("t_retry_daily", 150, 1350, 780, 50, "main 34", QUIET, sample="2 of 3 left today"), size=(1080, 1920),
               lay={"centerY": 0})
    return symbol(1080, 1920, vignette("") | {"hit": True}, top, low)
