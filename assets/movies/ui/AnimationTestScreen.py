"""Over the model that is looked at: what is shown at the top, how it moves at the bottom. In its middle lies the model."""
from kit import *

movie = Movie("UI/AnimationTestScreen.swf")

W = 1000
MODES = ["animation", "ragdoll"]

def only_in(mode):
    """Code binds both modes' buttons at once, so none may leave its clip."""
    return {of: {"show": of == mode} for of in MODES}

def chooser(name, y, w, title, label, sample, **keys):
    """One of many between two steps. A tap on it opens the list of all."""
    shown = w - 2 * 108 - 210
    return clip(name, 0, y, icon_button("back_button", 0, 0, 108, "previous"),
                press("list_button", 116, 2, shown, 102, [well(0, 0, shown, 100, 18), icon("search", shown - 42, 50, 48, alpha=0.7)]),
                text("header", 138, 8, shown - 40, 36, "main 28", LAMP, "left middle", mouse=False, sample=title),
                text("current_option", 138, 40, shown - 100, 60, "main 42", align="left middle", mouse=False, sample=sample),
                icon_button("forward_button", w - 302, 0, 108, "next"),
                button("submit", w - 186, 0, 186, 108, "steel", label, "head 42"), size=(w, 108), **keys)

def strip(name, y, h, *kids, **keys):
    return clip(name, 40, y, panel(-20, -20, W + 40, h + 40), kids, size=(W, h), frames=MODES, **keys)

@movie.symbol
def AnimationTestScreen():
    step = 120
    clips = [chooser("anim_selection", step, W, "Animation", "SINGLE", "walk", keys=only_in("animation")),
             chooser("scene_selection", 2 * step, W, "Scene", "SELECT", "ground", keys=only_in("animation"))]
    falling = [button("ragdoll_play_button", 0, step, 380, 108, "go", "PLAY RAGDOLL", "head 42", glow=True, keys=only_in("ragdoll")),
               button("ragdoll_stop_button", 392, step, 298, 108, "steel", "STOP RAGDOLL", "head 42", keys=only_in("ragdoll")),
               button("ragdoll_reset_button", 702, step, 298, 108, "steel", "RESET RAGDOLL", "head 42", keys=only_in("ragdoll")),
               button("ragdoll_reset_force_button", 0, 2 * step, 380, 108, "steel", "RESET FORCE", "head 42", keys=only_in("ragdoll")),
               clip("", 392, 2 * step, well(0, 2, 608, 102, 18), icon("flame", 56, 52, 64),
                    text("", 104, 0, 320, 104, "main 42", align="left middle", say="Explosion"), size=(608, 108),
                    keys=only_in("ragdoll")),
               button("explosion_mode_button", 824, 2 * step + 4, 170, 98, "steel", "OFF", "head 42", keys=only_in("ragdoll"))]
    header = strip("header", 40, 3 * step - 12, chooser("model_select", 0, W - 120, "Model", "SELECT", "scout"), clips, falling,
                   lay={"top": 40})

    seek = also(slider("seek_bar", 0, 40, W, shown=0.35),
                text("current_time", 8, -42, 300, 40, "head 34", LAMP, "left middle", sample="0.420", spill=True, mouse=False),
                text("end_time", W - 308, -42, 300, 40, "head 34", QUIET, "right middle", sample="1.200", spill=True, mouse=False))
    row, low_ = 124, 244
    play = [icon_button("step_back_button", 0, row, 108, "previous"),
            button("play_button", 120, row, 280, 108, "go", "PAUSE", "head 56"),
            button("stop_button", 412, row, 180, 108, "steel", "STOP", "head 42"),
            icon_button("step_forward_button", 604, row, 108, "next"),
            button("reset_button", 724, row, 276, 108, "steel", "RESET POSITION", "head 42", keys=only_in("animation")),
            button("force_settings_button", 724, row, 276, 108, "steel", "FORCE SETTINGS", "head 42", keys=only_in("ragdoll"))]
    marks = [button("ani_mode_button", 0, low_, 244, 108, "info", "RAGDOLL", "head 42"),
             button("show_bones_button", 256, low_, 244, 108, "steel", "BONES: ON", "head 42"),
             button("show_collisions_button", 512, low_, 232, 108, "steel", "COL OFF", "head 42"),
             button("ragdoll_settings_button", 756, low_, 244, 108, "steel", "SETTINGS", "head 42")]
    hint = clip("", 0, -104, chip(100, 0, 800, 60), text("", 120, 0, 760, 60, "main 34", say="Tap where it is to be pushed"),
                size=(W, 60), keys=only_in("ragdoll"), mouse=False, spill=True)
    h = low_ + 108
    controls = strip("play_controls", 1920 - 40 - h, h, seek, play, marks, hint, lay={"bottom": 40})
    return symbol(1080, 1920, header, icon_button("close_button", 932, 60, 108, "close", lay={"top": 60}), controls)

# ---- windows

def window(w, h, title, *kids):
    return symbol(1080, 1920, vignette("") | {"hit": True},
                  clip("content", (1080 - w) / 2, (1920 - h) / 2, panel(0, 0, w, h, 28, screws=True),
                       banner("", 90, -40, w - 180, sample="") , text("", 160, -38, w - 320, 92, "head 72", DARK, say=title),
                       icon_button("close_button", w - 92, -36, 108, "close"), kids, size=(w, h)))

def amount(name, y, title):
    """What is the whole range of a bar stands above it."""
    return [text("", 48, y, 804, 50, "main 34", QUIET, "left middle", say=title),
            also(slider(name, 48, y + 108, 804), text("current_time", 0, -54, 804, 50, "head 42", LAMP, "left middle", spill=True,
                                                      mouse=False, sample="Force: 77.5"),
                 [text(end, 0, 0, 1, 1, "main 28", show=False) for end in ("start_time", "end_time")])]

@movie.symbol
def ForceSettingsPopup():
    return window(900, 680, "FORCE", amount("ragdoll_force_bar", 90, "How hard it is pushed"),
                  amount("ragdoll_scale_bar", 310, "Share of what is hit; the hips get the rest"),
                  field(48, 530, 804, 112), text("", 80, 530, 520, 112, "main 42", align="left middle", say="The push turns it, too"),
                  button("position_force_button", 640, 536, 200, 100, "steel", "ON", "head 42"))

def value(name, y, title, sample, say=False):
    shown = {"say": title} if say else {"sample": title}
    return clip(name, 48, y, field(0, 0, 804, 112), text("header", 28, 0, 330, 112, "main 34", align="left middle", lines=True, **shown),
                well(372, 10, 208, 90), text("current_amount", 388, 10, 176, 90, "head 42", LAMP, edit=True, max=12, sample=sample),
                button("submit", 594, 6, 202, 100, "steel", "CHANGE", "head 42"), size=(804, 112))

@movie.symbol
def AnimationSettingsPopup():
    rows = [("simulation_speed", "Physics Time Step", "0.02", True), ("animation_multi", "Animation Speed Multi", "1"),
            ("time_scale", "Time Scale", "1"), ("iteration_count", "Physics Iterations", "6"),
            ("sleep_threshold", "Sleep Threshold", "0.005")]
    w, step, top = 804, 124, 90
    mode = clip("settings_interpolation_selection", 48, top, text("header", 0, 0, w, 48, "main 34", QUIET, "left middle",
                                                                  sample="Interpolation Mode"),
                icon_button("back_button", 0, 54, 108, "previous"), well(116, 56, 360, 100, 18),
                text("current_option", 132, 56, 328, 100, "main 42", sample="Interpolate"),
                icon_button("forward_button", 484, 54, 108, "next"), button("submit", 604, 54, 200, 108, "steel", "SELECT", "head 42"),
                size=(w, 162))
    end = top + 186 + 5 * step
    switches = [[field(48, end + i * step, w, 112), text("", 76, end + i * step, 560, 112, "main 34", align="left middle", say=title),
                 button(name, 642, end + i * step + 6, 202, 100, "steel", "ON", "head 42")]
                for i, (name, title) in enumerate([("animation_force_button", "Keep the clip's movement"),
                                                   ("ragdoll_collisions_button", "Limbs bump into each other")])]
    unused = [text("velocity_bar_header", 48, 0, 1, 1, "main 28", show=False),
              clip("settings_velocity_bar", 48, 0, [text(part, 0, 0, 1, 1, "main 28") for part in ("start_time", "end_time")],
                   size=(1, 1), show=False)]
    return window(900, end + 2 * step + 24, "SETTINGS", mode, [value(name, top + 186 + i * step, *about)
                                                               for i, (name, *about) in enumerate(rows)], switches, unused)

@movie.symbol
def SceneTools():
    """Its window lies above all movies."""
    return symbol(1080, 1920)
