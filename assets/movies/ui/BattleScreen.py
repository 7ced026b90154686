"""What lies over a battle: the clock and what counts, the hand of cards with its energy, and the tools of those who make
the maps of battles."""
from kit import *

movie = Movie("UI/BattleScreen.swf")

LEDGE = 1626  # the steel on which the hand lies
SLOTS = ["base", "in 8", "ability_in 8", "ready 12", "selected_ready 12", "selected_in 6", "selected_out 6"]

# ---- energy

def energy(name, x, y, w, h=56, tone="info", cells=10, costliest=10, shown=0.5, sample="5", **keys):
    """Code stretches the parts from their left edge, so none of them is round; the lines between the cells lie above."""
    t, left = TONES[tone], 58
    iw, ih = w - left - 10, h - 14
    def strip(name, *kids, **more):
        return clip(name, left, 7, kids, size=(iw, ih), **more)
    def flash(name, color):
        return clip(name, left, h / 2, rect(0, -ih / 2, iw, ih, color), show=False)
    used = iw * costliest / cells + 8
    price = clip("bar_usage", left - 4, 3, rect(0, 0, used, h - 6, LAMP + "80"),
                 rect(0, 0, used, h - 6, None, line=["#FFF0C4", 4]), size=(used, h - 6), show=False)
    return clip(name, x, y, rect(left - 30, 3, w - left + 30, h, "#FFFFFF24", 16, spill=True),
                rect(left - 30, 0, w - left + 30, h, INK, 16), rect(left - 26, 5, w - left + 22, h - 9, WELL, 12),
                strip("bar_incr", rect(0, 0, iw, ih, t.side), **{"//show": False}),
                strip("fill", rect(0, 0, iw, ih, t.rim), rect(0, 3, iw, ih - 3, t.face), rect(0, 6, iw, 8, "#FFFFFF59")),
                only_sample(rect(left + iw * shown, 7, iw * (1 - shown), ih, WELL)), flash("bar_add", "#FFFFFF"),
                flash("bar_sub", POOR), price,
                [rect(left + iw * i / cells - 2.5, 5, 5, h - 10, INK) for i in range(1, cells)],
                hexagon(left - 16, h / 2 - 2, 45, t.face),
                poly([(left - 46, h / 2 - 20), (left - 16, h / 2 - 37), (left + 14, h / 2 - 20), (left + 14, h / 2 - 13),
                      (left - 46, h / 2 - 13)], "#FFFFFF40"), text("energy_label", left - 58, h / 2 - 47, 92, 90, "head 72",
                                                                   "#FFF", edge=tone, sample=sample),
                text("energy_max_label", w - 190, 0, 170, h, "head 34", "#C5D0D0", "right middle", edge=INK,
                     sample="MAX 10"), size=(w, h), mouse=False, **keys)

# ---- at the top

def clock():
    """Between the two sides; it holds the shade behind the whole bar. Code plays its pulse in the last seconds."""
    w, h = 212, 128
    beat = {"pulse": {"scale": 1}, "pulse+5": {"scale": 1.1}, "pulse.": {"scale": 1}}
    face_ = clip("", w / 2, h / 2, shifted(-w / 2, -h / 2, shadow(w, h), rect(0, 0, w, h, INK, 20),
                                           rect(4, 4, w - 8, h - 8, TONES["steel"].rim, 16),
                                           rect(4, 8, w - 8, h - 12, RAISED, 16), rect(16, 18, w - 32, h - 36, INK, 12),
                                           rect(19, 22, w - 38, h - 42, WELL, 10)), keys=beat)
    shade = rect(-1000, -300, 2212, 570, [INK + "F2", INK + "F2", INK + "99", INK + "00"], spill=True)
    return clip("battle_time", 540 - w / 2, 20, shade, face_, clip("sublabel", 0, 0, size=(10, 10)),
                clip("time_label", 18, 20, text("label", 0, 0, w - 36, h - 40, "head 72", sample="1:47"),
                     size=(w - 36, h - 40)), size=(w, h), frames=["init", "pulse 20 init@20"], mouse=False)

BUMP = {"bump": {"scale": 1}, "bump+4": {"scale": 1.14}, "bump.": {"scale": 1}}

def goal_cloth(w, *kids, frames=()):
    signs = {"tank": "destroy", "survive": "stopwatch", "escort": "escort"}
    pictures = [icon(sign, 42, 31, 78, on=label) for label, sign in signs.items()] if frames else [icon("destroy", 42, 31, 78)]
    return clip("content", 0, 0, canvas(0, 0, w, 66, tails=False), pictures, kids, size=(w, 66),
                **({"frames": list(frames)} if frames else {}))

def mission():
    """What a battle of the campaign asks for, and how much of it is left."""
    w = 690
    left = [poly([(w - 138, 61), (w - 118, 5), (w - 5, 5), (w - 5, 61)], CLOTH),
            text("objective_num", w - 126, 2, 116, 62, "head 56", edge="no", sample="2/3")]
    words_ = text("objective_text", 92, 0, w - 236, 66, "main 34", DARK, "left middle", sample="Destroy the war rigs")
    return clip("mission", 540 - w / 2, 166, goal_cloth(w, left, words_, frames=["tank", "survive", "escort"]),
                size=(w, 66), frames=["init", "bump 10"], mouse=False)

def side(name, x, say, key, tone, count, flip=False):
    """One of two players: how many goals he still has."""
    w, h = 386, 100
    t = TONES[tone]
    flank = [(4, 7), (118, 7), (96, h - 8), (4, h - 8)]
    face_ = [panel(0, 0, w, h, 18), poly(mirrored(flank, w) if flip else flank, t.face, 10),
             icon("leader" if flip else "shield", w - 54 if flip else 54, h / 2 - 2, 72),
             text("", 90 if flip else 130, 0, 166, h - 4, "head 56", say=say, key=key,
                  align="right middle" if flip else "left middle"), well(14 if flip else w - 82, 16, 68, 66, 12),
             text("objective_num_red", 14 if flip else w - 82, 16, 68, 68, "head 56", LAMP if not flip else POOR,
                  sample=count)]
    return clip(name, x, 36, clip("content", 0, 0, face_, size=(w, h), frames=[name], mid=True, keys=BUMP), size=(w, h),
                frames=["init", "bump 10"])

def rivals():
    w = 620
    return clip("mission_pvp", 0, 0, side("ally", 40, "YOU", "battle_side_you", "info", "2"),
                side("op", 654, "RIVAL", "battle_side_rival", "no", "1", True),
                canvas(540 - w / 2, 166, w, 66, tails=False), icon("destroy", 582 - w / 2, 197, 78),
                text("objective_text", 632 - w / 2, 166, w - 116, 66, "main 34", DARK, sample="Destroy the war rigs"),
                size=(1080, 240), mouse=False)

def top():
    tools = clip("play_debug_info", 40, 750, text("cam_info", 0, 0, 480, 60, "main 28", align="left top", lines=True),
                 text("log_info", 0, 70, 480, 900, "main 28", align="left top", lines=True), size=(480, 970), show=False,
                 mouse=False)
    hidden = [button("spd_btn", 840, 300, 200, 84, "steel", "SPEED", "head 42", show=False),
              button("restart_battle_btn", 840, 396, 200, 84, "steel", "AGAIN", "head 42", show=False),
              button("edit_btn", 840, 492, 200, 84, "steel", "EDIT", "head 42", show=False),
              anchor("dbggridscale_btn", 0, 0, 10, 10)]
    return clip("root_play_top", 0, 0, clock(), mission() | {"//show": False},
                icon_button("pause_btn", 936, 166, 104, "pause"), hidden, tools,
                clip("op_deck", 40, 330, shifted(-182, -1544, [card_place(i) for i in range(4)]), size=(1000, 273), scale=0.5,
                     show=False),
                energy("op_energy_bar", 40, 250, 640, 44, "no", show=False),
                text("op_energy_title", 700, 250, 300, 44, "head 34", show=False),
                anchor("map_play_top_anchor", 0, 0, 1080, 10), clip("pvp_info", 0, 0, text("player_name", 0, 0, 10, 10),
                                                                    clip("clan_name", 0, 0), clip("clan_icon", 0, 0),
                                                                    show=False), size=(1080, 300))

# ---- the hand

def card_place(i):
    """Its middle is where a dragged card hangs."""
    w, h = 206, 273
    up = {"in": {"at": [0, 340], "alpha": 0}, "in.": {"at": [0, 0], "alpha": 1}, "ability_in": {"at": [0, 0], "scale": 0.4},
          "ability_in+6": {"scale": 1.08}, "ability_in.": {"scale": 1}, "ready+4": {"scale": 1.07}, "ready.": {"scale": 1},
          "selected_ready": {"at": [0, -46]}, "selected_ready+4": {"at": [0, -46], "scale": 1.07},
          "selected_ready.": {"at": [0, -46], "scale": 1}, "selected_in": {"at": [0, 0]}, "selected_in.": {"at": [0, -46]},
          "selected_out": {"at": [0, -46]}, "selected_out.": {"at": [0, 0]}}
    holder = clip("card_anchor", 0, 0, size=(w, h), keys=up)
    return clip(f"cardslot{i + 1}", 182 + i * 217.3, 1544, holder,
                only_sample(use("", "UI/ComponentsCards_shared.swf:CardCombat_shared", 0, 0)), size=(w, h), mid=True,
                frames=SLOTS)

def bottom():
    ledge = [wide(LEDGE - 246, 250, [INK + "00", INK + "B3"]),
             wide(LEDGE, 4, INK), wide(LEDGE + 4, 4, STEEL_RIM),
             wide(LEDGE + 8, 500, ["#2E3E48", "#1A252C"])]
    kids = [clip("", 0, 0, ledge, mouse=False), text("next_title", 36, 1642, 124, 44, "head 42", "#C5D0D0", sample="NEXT"),
            well(38, 1686, 120, 134, 14),
            clip("next_card", 52, 1692,
                 only_sample(use("", "UI/ComponentsCards_shared.swf:CardSmall_shared", 46, 61, scale=0.5)), size=(92, 122),
                 mouse=False), clip("deck", 0, 0, [card_place(i) for i in range(4)], size=(1080, 1920)),
            energy("energy_bar", 40, 1844, 1000), anchor("card_anchor", 0, 1544, 10, 10),
            anchor("map_play_bottom_anchor", 0, 1910, 1080, 10),
            button("debug_btn", 860, 1400, 180, 72, "steel", "DEBUG", "head 34", show=False), debug_panel()]
    return clip("root_play_bottom", 0, 0, kids, size=(1080, 1920), lay={"bottom": 0}, frames=["init"])

# ---- in the middle

def called(name, y, sample, size="head 72", tone=None):
    """Runs over the field when something changes."""
    h = 140
    ground = wide(y, h, [90, INK + "00", (TONES[tone].side if tone else INK) + "E6", INK + "00"])
    return clip(name, 0, 0, ground, text("label", 60, y, 960, h, size, edge=INK, sample=sample), size=(1080, 1920), mouse=False)

def begins(x, y, w=860, h=130, tone="info"):
    """Counts down to the battle, and to each wave of it."""
    t = TONES[tone]
    left = [(-70, 28), (60, 28), (60, h + 24), (-70, h + 24), (-36, h / 2 + 26)]
    disc = [glow(74, h / 2, 330, 330, t.top), circle(74, h / 2, 92, INK), circle(74, h / 2, 86, [t.rim, t.bottom]),
            circle(74, h / 2, 76, INK), circle(74, h / 2, 72, ["radial", t.top, t.side, t.edge]),
            icon("combat", 74, h / 2, 122)]
    return clip("battle_begin", x, y, rect(-400 - x, -34, 1880, h + 68, [INK + "00", INK + "A6", INK + "A6", INK + "00"],
                                           spill=True),
                [poly(points, [t.top, t.side], ink=5, spill=True) for points in (left, mirrored(left, w))],
                canvas(0, 0, w, h, tails=False), disc, text("label", 176, 2, w - 236, h - 4, "head 80", DARK,
                                                            sample="BATTLE BEGINS IN 3"), size=(w, h), mouse=False)

def outcome(name, sample, tone):
    return clip(name, 0, 0, glow(540, 880, 1200, 520, TONES[tone].top), canvas(110, 800, 860, 164),
                text("label", 170, 802, 740, 160, "head 120", DARK, sample=sample), size=(1080, 1920), mouse=False)

def center():
    calls = one_of(begins(110, 760), outcome("victory", "VICTORY", "go"), outcome("defeat", "OVERRUN", "no"),
                   outcome("draw", "DRAW", "steel"), called("last_minute", 760, "LAST MINUTE!", tone="no"),
                   called("objective", 760, "Destroy the war rigs", "head 56"), clip("wave", 0, 0, size=(10, 10)))
    return clip("root_play_center", 0, 0, calls, not_in_previews(stars_won("stars", 230, 540)),
                not_in_previews(button("view_replay_btn", 360, 1180, 360, 128, "steel", "REPLAY")), size=(1080, 1920),
                lay={"centerY": 0})

# ---- tools for those who make maps: plain and small

def tool(name, x, y, w, sample=""):
    """A button in a clip of its own, and the mark of the chosen one."""
    return clip(name, x, y,
                button("btn", 0, 0, w, 76, "steel", sample or name.removesuffix("_btn").replace("_", " ").upper(),
                       "head 26"), rect(0, 72, w, 6, LAMP, 3, name="selected"), size=(w, 80))

def tools(names, x, y, w, columns):
    cell = (w - 8 * (columns - 1)) / columns
    return [tool(name, x + i % columns * (cell + 8), y + i // columns * 84, cell) for i, name in enumerate(names.split())]

def stepper(key, x, y, w, *kids, title="", label=None, about="", prev="", next_=""):
    """A setting with a step back and a step on."""
    return [icon_button(prev or key + "_prev_btn", x, y, 72, "previous"),
            icon_button(next_ or key + "_next_btn", x + w - 72, y, 72, "next"),
            clip(label or key + "_label", x + 76, y + 30, text("label", 0, 0, w - 152, 40, "main 28", sample="12"),
                 size=(w - 152, 40)), text(title, x + 76, y, w - 152, 28, "head 26", QUIET, sample=about or key,
                                           **({} if title else {"say": about or key.replace("_", " ").upper()})), kids]

def steppers(names, x, y, w, columns):
    cell = (w - 12 * (columns - 1)) / columns
    return [stepper(name, x + i % columns * (cell + 12), y + i // columns * 84, cell) for i, name in enumerate(names.split())]

def two_params():
    return [clip(f"param{i + 1}", i * 500, 0, stepper("param", 0, 0, 488, title="title", label="label"), size=(488, 76))
            for i in range(2)]

def tool_panel(name, h, *kids, **keys):
    """They take turns above the lower edge."""
    return clip(name, 30, 1890 - h, rect(-12, -12, 1044, h + 20, INK + "D9", 20), kids, size=(1020, h), **keys)

def debug_panel():
    names = """dbg_opcards dbg_log dbg_opgroups dbg_atkgroups dbg_atkdeploy dbg_atkdelay dbg_pathhints dbg_enemyenergy
               dbg_deathcounter dbg_atkdamage dbg_opdamage dbg_mapgrid dbg_vis1 dbg_vis2"""
    return clip("debug_panel", 30, 900, rect(-12, -12, 1044, 520, INK + "E6", 20), tools(names, 0, 90, 1020, 3),
                icon_button("debug_close", 940, 0, 76, "close"), size=(1020, 500), show=False)

def entry_line(name, x, y, w, button_=True):
    ground = [rect(0, 0, w, 60, WELL[0], 12), text("textField", 16, 0, w - 32, 60, "main 28", align="left middle",
                                                   sample="bridge_3", edit=24)]
    return clip(name, x, y, ground, size=(w, 60), **({"frames": ["init", "pressed 3", "released 3"], "hit": True} if button_
                                                     else {}))

def list_window(name, close, *kids):
    return clip(name, 90, 500, panel(0, 0, 900, 800), kids, icon_button(close, 820, -20, 96, "close"), size=(900, 800),
                show=False)

def editor():
    heads = [button(name, 40 + i * 202, 40, 192, 84, tone, say, "head 34")
             for i, (name, tone, say) in enumerate((("load_preset_btn", "steel", "LOAD"),
                                                    ("save_preset_btn", "steel", "SAVE"),
                                                    ("del_preset_btn", "no", "DELETE"), ("clear_btn", "steel", "CLEAR"),
                                                    ("start_btn", "go", "START")))]
    params = tool_panel("params_panel", 420, steppers("wave_cnt wave grid_x grid_y structure unitside", 0, 0, 1020, 2),
                        entry_line("preset_label", 84, 270, 852), icon_button("preset_prev_btn", 0, 264, 72, "previous"),
                        icon_button("preset_next_btn", 948, 264, 72, "next"),
                        entry_line("preset_filter_text", 84, 346, 852, False))
    unit = tool_panel("unitinfo_panel", 420,
                      clip("unitinfo_type_label", 0, 0, text("label", 0, 0, 500, 60, "main 28", align="left middle",
                                                             sample="guard"), size=(500, 60)),
                      entry_line("unitinfo_name_label", 510, 0, 510),
                      tools("""unitname_update unit_rot_btn unit_visrot_btn unit_dmgdir_btn unitside_atk_btn unitside_opp_btn
                               unitside_neut_btn""", 0, 76, 1020, 4), shifted(0, 320, two_params()), show=False)
    patrol = tool_panel("patrol_panel", 600,
                        tools("patrolset_del_btn patrolunit_place_btn editpatrolmode_finish layers_btn", 0, 0, 1020, 4),
                        clip("editpatrolmodes_panel", 0, 84,
                             tools("patrolnode_del_btn patrolnode_add_btn patrolnode_insert_btn", 0, 0, 1020, 3),
                             size=(1020, 80)), steppers("patrolset patrolunittype punitside", 0, 180, 1020, 2),
                        text("params_title", 0, 360, 1020, 44, "head 34", sample="PATROL"), shifted(0, 420, two_params()),
                        show=False)
    paths = tool_panel("path_edit_panel", 700, tools("""path_atk_btn path_op_btn path_zone_btn path_unwalkable_btn
                                                        path_ter_btn path_ramp_btn deploy_atk_btn deploy_op_btn
                                                        area_hint_btn layers_btn clear_mode_btn clear_zone_btn
                                                        order_zones_btn""", 0, 0, 1020, 4), steppers("pzone brush blkheight terheight ramp", 0, 350, 1020, 2),
                       clip("deploy_elem", 516, 518, stepper("deploy", 0, 0, 504, title="deploy_title"), size=(504, 76)),
                       [clip(name, 0, 0, size=(10, 10)) for name in ("pzone_title", "brush_title", "terheight_title")], show=False)
    layers = list_window("layers", "layers_close", tools("""layer_pblock layer_patk layer_pop layer_pzone layer_pdeployatk
                                                            layer_pdeployop layer_unitatkrange layer_unitatk layer_unitop
                                                            layer_unitneutral layer_terrain layer_ramp layer_patrol
                                                            layer_areahint""", 30, 90, 840, 2))
    extra = list_window("extra", "extra_close", steppers("script btlmode map aideck btree", 30, 100, 840, 1))
    message = clip("popup", 90, 760, clip("content", 0, 0, panel(0, 0, 900, 200),
                                          text("msg", 40, 20, 820, 160, "main 34", lines=True, sample="Saved"),
                                          size=(900, 200)), size=(900, 200), show=False)
    return clip("root_edit", 0, 0, anchor("map_edit_anchor", 0, 0, 10, 10), heads,
                tools("place_unit_btn path_btn patrol_btn layers_btn extra_btn rot_180_btn", 40, 136, 1000, 6), params,
                unit, patrol, paths, layers, extra, message, size=(1080, 1920), lay={"bottom": 0}, **{"//show": False})

# ---- the whole

@movie.symbol
def BattleScreen():
    return symbol(1080, 1920, top(), rivals() | {"//show": False}, bottom(), center() | {"//show": False}, editor(),
                  icon_button("back_btn", 40, 28, 104, "back", show=False),
                  clip("loading", 0, 0, text("loading_text", 140, 900, 800, 80, "head 56", sample="LOADING"),
                       text("status", 140, 980, 800, 60, "main 34", QUIET, sample="Setting up the field"),
                       size=(1080, 1920), mouse=False, **{"//show": False}))

# ---- over the units

SIDES = {"friendly": "info", "neutral": "stone", "op": "no"}

def unit_level(name, x):
    """Blue ours, red theirs, grey nobody's; larger for towers. Code puts its right edge at the bar."""
    def badge_(label, tone, s):
        t = TONES[tone]
        points = [(px * s + 24, py * s + 24) for px, py in rounded([(0, -19), (16, -10), (16, 10), (0, 19), (-16, 10),
                                                                    (-16, -10)], 3)]
        return [poly([(px, py + 3) for px, py in points], "#00000073", on=label),
                poly(points, [t.top, t.side], ink=4, on=label)]
    grounds = [badge_(side_, tone, 1.15) for side_, tone in SIDES.items()] + [
        badge_({"op": "tank_enemy"}.get(side_, "tank_" + side_), tone, 1.4) for side_, tone in SIDES.items()]
    return clip(name, x, -24, grounds,
                clip("level_text_clip", 0, 0, text("level_text", 0, 3, 48, 42, "head 34", "#FFF", sample="12") |
                     {"edge": [INK + "B3", 2]}, size=(48, 48)), size=(48, 48),
                frames=["friendly", "neutral", "op", "tank_friendly", "tank_neutral", "tank_enemy"])

def pie(name, r, tone):
    """A clock that fills in 100 frames."""
    t = TONES[tone]
    fades = {"out": {"alpha": 1}, "out.": {"alpha": 0}}
    def half(start, first, last, mask):
        turns = {"on": {"rot": 0}, f"on+{first}": {"rot": 0}, f"on+{last}": {"rot": 180}, "on.": {"rot": 180},
                 "out": {"rot": 180}}
        return [clip("", 0, 0, poly(arc(0, 0, r - 5, r - 5, start, start + 180, 20), [t.rim, t.top]), mask=mask,
                     keys=fades),
                clip(mask, 0, 0, poly(arc(0, 0, r, r, start + 180, start + 360, 20), "#fff"), spill=True, keys=turns)]
    def face_(*kids):
        return clip("", 0, 0, kids, size=(r, r), keys=fades)
    return clip(name, 0, -64, face_(circle(0, 3, r + 2, "#00000066"), circle(0, 0, r, INK),
                                    circle(0, 0, r - 4, [t.side, t.edge])),
                half(-90, 0, 50, "_first"), half(90, 50, 100, "_second"),
                face_(circle(0, 0, r * 0.3, INK), circle(0, 0, r * 0.16, "#FFF6DC")), frames=["on 101=", "out 8"], show=False)

@movie.symbol
def UnitBattleUI():
    """Its registration point stands over the unit. Code stretches the bars, so their ends are square."""
    w, h = 190, 20  # for a structure of four cells; others have a part of it
    def fill(name, *colors):
        return clip(name, -w / 2, -h / 2, rect(3.5, 3.5, w - 7, h - 7, list(colors)), rect(3.5, 5, w - 7, 3, "#FFFFFF66"),
                    size=(w, h))
    ammunition = clip("reload_icon", -100, -14, rect(0, 0, 18, 30, INK, 4), rect(3, 3, 12, 24, "#33414A", 2),
                      rect(3, 3, 12, 24, ["#FFE07A", "#C98A1E"],
                           keys={"on": {"at": [3, 27, 12, 0]}, "on.": {"at": [3, 3, 12, 24]}}), size=(18, 30),
                      frames=["on 101="], show=False)
    paid = clip("content", 0, 0, hexagon(0, 0, 30, BLUE), text("txt", -32, -30, 62, 60, "head 60", "#FFF", edge="info",
                                                                 sample="-4"),
                keys={"anim_out": {"at": [0, -170], "alpha": 1}, "anim_out+20": {"at": [0, -224], "alpha": 1},
                      "anim_out.": {"at": [0, -250], "alpha": 0}})
    return symbol(0, 0, clip("health_bar_bkg", -w / 2, -h / 2, rect(0, 0, w, h, INK, 5),
                             rect(3.5, 3.5, w - 7, h - 7, "#33414A", 2), size=(w, h)),
                  one_of(fill("health_bar", "#C6E88C", "#7DBD4A", "#4F8F2C"),
                         fill("health_bar_op", "#F7A28A", "#DB5B41", "#A83424"),
                         fill("health_bar_neutral", "#FFF0B4", "#E9C15A", "#B98A2A")),
                  clip("shield", -w / 2, -h / 2, rect(0, -9, w, 11, INK), rect(0, -6, w, 5, ["#D6F3FF", "#54B4DC"]),
                       show=False), clip("dbg_delay", -w / 2, 12, rect(0, 0, w, 6, LAMP), show=False),
                  clip("health", -w / 2, -24, text("health_text", 8, 0, 130, 46, "head 42", align="left middle", edge=INK,
                                                   sample="1,180"), size=(130, 46), **{"//show": False}),
                  text("info_name", -170, -164, 340, 44, "head 42", edge=INK, sample="WELDER"),
                  text("info_level", -120, -124, 240, 34, "head 34", "#A8E9FF", edge=INK, sample="LEVEL 12"), ammunition,
                  unit_level("level_icon", -w / 2 - 44), unit_level("level_mid", -24) | {"//show": False},
                  pie("clock", 26, "info"), pie("clock_red", 26, "no"),
                  clip("cost_clip", 0, 0, paid, frames=["anim_out 32"], show=False), mouse=False)

@movie.symbol
def MsgAlertRed():
    return symbol(96, 96, icon("alert", 48, 48, 96), mid=True)

# ---- what the battle itself puts over the field

@movie.symbol
def ResIcon():
    """Energy that has been won; it flies to its bar."""
    return symbol(0, 0, glow(0, 0, 110, 110, BLUE[1]), hexagon(0, 0, 26, BLUE), poly("5,-18 -11,3 -2,3 -6,18 11,-4 2,-4", "#FFF"),
                  mouse=False)

@movie.symbol
def SuddenDeath():
    w, h = 940, 150
    return symbol(0, 0, rect(-900, -h / 2, 1800, h, [90, INK + "00", TONES["no"].side + "E6", INK + "00"], spill=True),
                  text("label", -w / 2, -h / 2, w, h, "head 72", edge=INK, sample="SUDDEN DEATH +30s"), mouse=False)

@movie.symbol
def FlareTarget():
    """Stands over what everybody is to attack."""
    return symbol(0, 0, circle(0, 0, 60, None, line=[INK, 18]), circle(0, 0, 60, None, line=[LAMP, 9]),
                  [rect(x, y, w, h, LAMP, ink=3) for x, y, w, h in ((-5, -86, 10, 34), (-5, 52, 10, 34), (-86, -5, 34, 10),
                                                                    (52, -5, 34, 10))], mouse=False)
