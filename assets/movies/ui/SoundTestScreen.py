"""All sounds of the game: a loudspeaker in the workshop, and which one it plays."""
from kit import *

movie = Movie("UI/SoundTestScreen.swf")

def speaker(x, y, size):
    """Seen from its front; cones catch the lamp's light."""
    s = size / 400
    def cone(cy, r):
        return [circle(200, cy, r, INK), circle(200, cy, r - 8, ["#55676F", "#27343B"]), circle(200, cy, r - 26, INK),
                circle(200, cy, r - 31, ["radial", "#3C4B54", "#1A252C"]), circle(200, cy, r * 0.34, ["#8FA3AC", "#34454E"], ink=5)]
    return group(x, y, shadow(400, 620, 36), rect(0, 0, 400, 620, INK, 36), rect(6, 6, 388, 608, "#C99B5E", 31),
                 rect(6, 12, 388, 602, ["#9A6A3C", "#5A3A20"], 31), rect(26, 30, 348, 560, INK, 22), rect(31, 36, 338, 549, WELL, 18),
                 cone(160, 92), cone(408, 152), [circle(px, py, 9, STEEL, ink=3) for px in (54, 346) for py in (60, 560)],
                 scale=s)

@movie.symbol
def AnimationTestScreen():
    w = 1000
    wall = group(0, 0, screen_ground("#1B252C", "#26333B", "#141C22"), planks(),
                 glow(540, 620, 1500, 1500, "#FFC36B"), size=(1080, 1920), hit=True)
    picker = clip("sound_select", 40, 1130, text("header", 4, 0, w, 56, "main 42", LAMP, "left middle", sample="Sound"),
                  icon_button("back_button", 0, 66, 128, "previous"),
                  press("list_button", 140, 68, 720, 122, [well(0, 0, 720, 120, 18), icon("search", 662, 60, 60, alpha=0.7)]),
                  text("current_option", 170, 66, 590, 122, "main 42", align="left middle", mouse=False, sample="bulletTime"),
                  icon_button("forward_button", 872, 66, 128, "next"), button("submit", 0, 200, 1, 1, "steel", "SELECT", "head 42"),
                  size=(w, 200))
    controls = clip("play_controls", 40, 1400,
                    button("play_button", 180, 0, 640, 172, "go", "PLAY", "head 88", glow=True, fixed=True,
                           kids=icon("sound", 110, 80, 96)),
                    [button(name, 0, 20, 120, 108, "steel", "", "head 42")
                     for name in ("stop_button", "step_back_button", "step_forward_button")],
                    slider("seek_bar", 180, 190, 640), size=(w, 270))
    return symbol(1080, 1920, wall, canvas(210, 64, 660, 112), text("", 254, 66, 572, 108, "head 88", DARK, say="SOUNDS"),
                  icon_button("close_button", 932, 40, 108, "close"), speaker(340, 330, 400), picker, controls)
