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
                only_sample(rect(left + iw * shown, 7, iw * (1 - shown), ih, WELL)), flash("bar_add", "#D6F3FFB0"),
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
    shade = shifted(w / 2 - 540, 0, wide(-300, 570, [INK + "F2", INK + "F2", INK + "99", INK + "00"]))
    return clip("battle_time", 540 - w / 2, 20, shade, face_, clip("sublabel", 0, 0, size=(10, 10)),
                clip("time_label", 18, 20, text("label", 0, 0, w - 36, h - 40, "head 72", sample="1:47"),
                     size=(w - 36, h - 40)), size=(w, h), frames=["init", "pulse 20 init@20"], mouse=False)

BUMP = {"bump": {"scale": 1}, "bump+4": {"scale": 1.14}, "bump.": {"scale": 1}}

def goal_cloth(w, *kids, frames=()):
    signs = {"tank": "town_hall", "survive": "stopwatch", "escort": "escort"}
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
             text("side_name", 94 if flip else 128, 0, 164, h - 4, "head 50", say=say, key=key,
                  align="right middle" if flip else "left middle"), well(14 if flip else w - 82, 16, 68, 66, 12),
             text("objective_num_red", 14 if flip else w - 82, 16, 68, 68, "head 56", LAMP if not flip else POOR,
                  sample=count)]
    return clip(name, x, 36, clip("content", 0, 0, face_, size=(w, h), frames=[name], mid=True, keys=BUMP), size=(w, h),
                frames=["init", "bump 10"])

def rivals():
    w = 690
    return clip("mission_pvp", 0, 0, side("ally", 40, "YOU", "battle_side_you", "info", "2"),
                side("op", 654, "RIVAL", "battle_side_rival", "no", "1", True),
                canvas(540 - w / 2, 166, w, 66, tails=False), icon("destroy", 582 - w / 2, 197, 78),
                text("objective_text", 632 - w / 2, 166, w - 149, 66, "main 34", DARK, sample="Destroy the war rigs"),
                size=(1080, 240), mouse=False)

def top():
    tools = clip("play_debug_info", 40, 640, text("cam_info", 0, 0, 780, 180, "main 34", align="left top", lines=True, edge=INK),
                 text("log_info", 0, 190, 780, 420, "main 34", align="left top", lines=True, edge=INK), size=(780, 610),
                 show=False, mouse=False)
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
                clip("pvp_info", 0, 0, text("player_name", 0, 0, 10, 10, color="#FFFFFF00"), clip("clan_name", 0, 0),
                     clip("clan_icon", 0, 0), show=False), size=(1080, 300))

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
                 mouse=False), clip("deck", 0, 0, [card_place(i) for i in range(4)], size=(1080, 1920), spill=True),
            energy("energy_bar", 40, 1844, 1000), anchor("card_anchor", 0, 1544, 10, 10),
            button("debug_btn", 860, 1400, 180, 72, "steel", "DEBUG", "head 34", show=False), debug_panel()]
    return clip("root_play_bottom", 0, 0, kids, size=(1080, 1920), lay={"bottom": 0}, frames=["init"])

# ---- in the middle

def called(name, y, sample, size="head 72", tone=None):
    """Runs over the field when something changes."""
    h = 140
    ground = rect(-1400, y, 3880, h, [90, INK + "00", (TONES[tone].side if tone else INK) + "E6", INK + "00"], spill=True)
    return clip(name, 0, 0, ground, text("label", 60, y, 960, h, size, edge=INK, sample=sample), size=(1080, 1920), mouse=False)

def begins(x, y, w=860, h=130, tone="info"):
    """Counts down to the battle, and to each wave of it."""
    t = TONES[tone]
    left = [(-70, 28), (60, 28), (60, h + 24), (-70, h + 24), (-36, h / 2 + 26)]
    disc = [glow(74, h / 2, 330, 330, t.top), circle(74, h / 2, 92, INK), circle(74, h / 2, 86, [t.rim, t.bottom]),
            circle(74, h / 2, 76, INK), circle(74, h / 2, 72, ["radial", t.top, t.side, t.edge]),
            icon("combat", 74, h / 2, 122)]
    return clip("battle_begin", x, y, shifted(-x, 0, wide(-34, h + 68, [INK + "00", INK + "A6", INK + "A6", INK + "00"])),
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

# ---- tools for those who make maps

def tool(name, x, y, w, sample="", h=88, color=""):
    """A button in a clip of its own, and the frame of the chosen one. `color`: what it paints or shows."""
    sample = sample or name.removesuffix("_btn").replace("_", " ").upper()
    swatch = [rect(24, h - 32, w - 48, 12, INK, 6), rect(27, h - 29, w - 54, 6, color, 3)] if color else []
    face_ = button("btn", 0, 0, w, h, "steel", sample, "head 34", over=clip("", 0, 0, swatch, mouse=False) if color else ())
    return clip(name, x, y, face_, clip("selected", 0, 0, rect(2, 2, w - 4, h - 18, None, 18, line=[LAMP, 7]), mouse=False,
                                        size=(w, h)), size=(w, h))

def cells(count, columns, x=40, y=140, w=1000, pitch=100, gap=12):
    """The places of a row after row: (x, y, width)."""
    cell = (w - gap * (columns - 1)) / columns
    return [(x + i % columns * (cell + gap), y + i // columns * pitch, cell) for i in range(count)]

def tools(names, columns, x=40, y=140, w=1000, pitch=100, **keys):
    """`names`: of buttons, each with "=" and a colour if it has one."""
    made = [name.partition("=") for name in names.split()]
    return [tool(name, *place, color=color, **keys) for (name, _, color), place in zip(made, cells(len(made), columns, x, y, w,
                                                                                                  pitch))]

def stepper(arrows, x, y, w, about="", label="", title="", say="12", h=88):
    """A setting between a step back and a step on, below what it is. Code fills the title, or it is `about`."""
    name = text(title, h + 4, 8, w - 2 * h - 8, 28, "head 26", QUIET, **({"sample": about} if title else
                                                                        {"key": "editor_" + about, "say": EDITOR[about]}))
    value = clip(label or arrows + "_label", h + 4, 34, text("label", 0, 0, w - 2 * h - 8, 42, "head 42" if w > 400 else "head 34",
                                                            sample=say),
                 size=(w - 2 * h - 8, 42), mouse=False)
    return [well(x, y, w, h - 8, 18), shifted(x, y, name, value), icon_button(arrows + "_prev_btn", x, y, h, "previous"),
            icon_button(arrows + "_next_btn", x + w - h, y, h, "next")]

EDITOR = {"width": "WIDTH", "depth": "DEPTH", "wave": "WAVE", "waves": "WAVES", "unit": "UNIT", "side": "SIDE",
          "brush": "BRUSH", "blocker": "SIGHT", "height": "HEIGHT", "ramp": "RISES TO", "zone": "ZONE", "set": "PATROL",
          "script": "SCRIPT", "mode": "MODE", "scenery": "SCENERY", "deck": "CARDS", "plan": "PLAN", "search": "SEARCH",
          "paint": "PAINT", "patrols": "PATROLS", "squad": "SQUAD", "layers_hdr": "WHAT IS SHOWN", "battle_hdr": "BATTLE"}

def params(y, *slots):
    """Two settings whose names depend on what is chosen."""
    return [clip(f"param{i + 1}", x, y, stepper("param", 0, 0, w, "PAUSE", "label", "title"), size=(w, 88))
            for i, (x, _, w) in enumerate(cells(2, 2))]

def tool_panel(name, title, *kids, **keys):
    """They take turns on the ledge above the map."""
    heading = [canvas(178, 40, 862, 76, tails=False), text("", 227, 40, 764, 76, "head 56", DARK, key="editor_" + title,
                                                           say=EDITOR[title])] if title else []
    return clip(name, 0, 0, heading, kids, size=(1080, 640), **keys)

def debug_panel():
    names = """dbg_opcards dbg_log dbg_opgroups dbg_atkgroups dbg_atkdeploy dbg_atkdelay dbg_pathhints dbg_enemyenergy
               dbg_deathcounter dbg_atkdamage dbg_opdamage dbg_mapgrid dbg_vis1 dbg_vis2 dbg_verify dbg_recorded"""
    return clip("debug_panel", 0, 960, panel(24, 0, 1032, 556), tools(names, 4, 52, 128, 976),
                icon_button("debug_close", 936, 16, 96, "close"), size=(1080, 556), show=False)

def entry(name, x, y, w, sample, pressed=True, h=80):
    """A field to type into."""
    ground = [well(0, 0, w, h, 18), text("textField", 24, 0, w - 48, h, "head 42", align="left middle", sample=sample, edit=True, max=24)]
    return clip(name, x, y, ground, size=(w, h), **({"frames": ["init", "pressed 3", "released 3"]} if pressed else {}))

def list_window(name, title, h, *kids):
    return clip(name, 90, 660, panel(0, 0, 900, h, 28), canvas(40, 28, 700, 76, tails=False),
                text("", 89, 28, 602, 76, "head 56", DARK, key="editor_" + title, say=EDITOR[title]), kids,
                icon_button(name + "_close", 776, 20, 96, "close"), size=(900, h), show=False)

EDIT_LEDGE = 652  # the map begins below

def editor():
    ledge = clip("", 0, 0, wide(-700, 700 + EDIT_LEDGE - 8, ["#1A252C", "#2E3E48"], hit=True),
                 wide(EDIT_LEDGE - 8, 4, STEEL_RIM), wide(EDIT_LEDGE - 4, 6, INK), wide(EDIT_LEDGE + 2, 20, [INK + "80", INK + "00"]))
    thirds = cells(6, 3, y=240)
    settings = zip(("grid_x width 18", "grid_y depth 30", "wave wave 1", "wave_cnt waves 1", "structure unit tower",
                    "unitside side opponent"), thirds)
    preset = [icon_button("preset_prev_btn", 160, 28, 96, "previous"), entry("preset_label", 268, 34, 664, "bridge1"),
              icon_button("preset_next_btn", 944, 28, 96, "next")]
    files = cells(4, 4)
    search = [entry("preset_filter_text", files[0][0], 140, files[0][2], "", False),
              icon("search", files[0][0] + files[0][2] - 38, 178, 48)]
    params_ = tool_panel("params_panel", "", preset, search,
                         [stepper(arrows, *place, about, say=say) for (arrows, about, say), place in
                          ((row_.split(), place) for row_, place in settings)])
    heads = [button(name, x, 140, w, 88, tone, say, "head 34") for (name, tone, say), (x, _, w) in
             zip((("load_preset_btn", "steel", "LOAD"), ("save_preset_btn", "yes", "SAVE"), ("del_preset_btn", "no", "DELETE")),
                 files[1:])]
    actions = tools("place_unit_btn path_btn patrol_btn layers_btn", 4, y=440) + tools("extra_btn rot_180_btn", 4, y=540)
    ends = [button(name, x, 540, w, 88, tone, say, "head 34") for (name, tone, say), (x, _, w) in
            zip((("clear_btn", "steel", "EMPTY"), ("start_btn", "steel", "PUBLISH")), cells(4, 4)[2:])]

    halves, row_ = cells(2, 2), cells(3, 3)
    unit = tool_panel("unitinfo_panel", "",
                      canvas(178, 40, 862, 76, tails=False),
                      clip("unitinfo_type_label", 210, 40, text("label", 17, 0, 764, 76, "head 56", DARK, sample="guard (o)"),
                           size=(798, 76), mouse=False),
                      entry("unitinfo_name_label", 40, 140, 664, "gate_left"), tool("unitname_update", 716, 140, 324),
                      tools("unitside_atk_btn=#4DACD2 unitside_opp_btn=#DB5B41 unitside_neut_btn=#E9C15A", 3, y=240),
                      tools("unit_rot_btn unit_visrot_btn unit_dmgdir_btn", 3, y=340), params(440), show=False)
    patrol = tool_panel("patrol_panel", "patrols",
                        [stepper(arrows, *place, about, say=say) for arrows, about, say, place in
                         (("patrolset", "set", "0", row_[0]), ("patrolunittype", "unit", "guard", row_[1]),
                          ("punitside", "side", "opponent", row_[2]))],
                        clip("editpatrolmodes_panel", 0, 240,
                             tools("patrolnode_add_btn patrolnode_insert_btn patrolnode_del_btn", 3, y=0), size=(1080, 88)),
                        tool("editpatrolmode_finish", 40, 240, 1000) | {"//show": False},
                        tools("patrolunit_place_btn patrolset_del_btn layers_btn", 3, y=340),
                        text("params_title", 40, 438, 1000, 40, "head 34", QUIET, sample="This patrol"), params(484), show=False)
    paint = tool_panel("path_edit_panel", "paint",
                       tools("""path_unwalkable_btn=#FFFFFF path_ter_btn=#487BB7 path_ramp_btn=#FFF000 path_zone_btn=#00E000
                                path_atk_btn=#FFFF66 path_op_btn=#FF55FF deploy_atk_btn=#4DACD2 deploy_op_btn=#DB5B41
                                area_hint_btn=#FF9AF7 clear_mode_btn""", 5, pitch=96),
                       [stepper(arrows, x, y + 92, w, about, say=say) for arrows, about, say, (x, y, w) in
                        (("brush", "brush", "1", thirds[0]), ("blkheight", "blocker", "0", thirds[1]),
                         ("terheight", "height", "0", thirds[2]), ("ramp", "ramp", "posY", thirds[3]),
                         ("pzone", "zone", "0", thirds[4]))],
                       clip("deploy_elem", thirds[5][0], thirds[5][1] + 92,
                            stepper("deploy", 0, 0, thirds[5][2], "AREA", title="deploy_title"), size=(thirds[5][2], 88)),
                       tools("layers_btn clear_zone_btn order_zones_btn", 3, y=532),
                       [clip(name, 0, 0, size=(10, 10)) for name in ("pzone_title", "brush_title", "terheight_title")],
                       show=False)
    layers = list_window("layers", "layers_hdr", 860, tools(
        """layer_pblock=#FFFFFF layer_terrain=#487BB7 layer_ramp=#FFF000 layer_pzone=#00E000 layer_patk=#FFFF66
           layer_pop=#FF55FF layer_pdeployatk=#4DACD2 layer_pdeployop=#DB5B41 layer_areahint=#FF9AF7 layer_patrol=#9FFF66
           layer_unitatk layer_unitop layer_unitneutral layer_unitatkrange""", 2, 40, 132, 820))
    extra = list_window("extra", "battle_hdr", 660,
                        [stepper(arrows, 40, 132 + i * 100, 820, about, say=say) for i, (arrows, about, say) in enumerate(
                            (("map", "scenery", "yard"), ("btree", "plan", "rush"), ("aideck", "deck", "raiders"),
                             ("btlmode", "mode", "default"), ("script", "script", "_none_")))])
    message = clip("popup", 140, EDIT_LEDGE + 20, clip("content", 0, 0, canvas(0, 0, 800, 76, tails=False),
                                                       text("msg", 49, 0, 702, 76, "main 34", DARK, sample="Touch its place"),
                                                       size=(800, 76)), size=(800, 76), show=False, mouse=False)
    return clip("root_edit", 0, 0, anchor("map_edit_anchor", 0, EDIT_LEDGE + 8, 10, 10), ledge, params_, heads, actions, ends, unit,
                patrol, paint, message, layers, extra, size=(1080, 1920), **{"//show": False})

# ---- the whole

@movie.symbol
def BattleScreen():
    return symbol(1080, 1920, top(), rivals() | {"//show": False}, bottom(), center() | {"//show": False}, editor(),
                  clip("loading", 0, 0, screen_ground("#1B2830", "#1A262E", "#11191F"),
                       text("loading_text", 140, 900, 800, 80, "head 56", sample="LOADING"),
                       text("status", 140, 980, 800, 60, "main 34", QUIET, sample="Setting up the field"),
                       size=(1080, 1920), mouse=False, **{"//show": False}),
                  icon_button("back_btn", 40, 28, 104, "back", show=False))  # also while it loads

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

def pie(name, r, tone, y=-64, fades=True):
    """A clock that fills in 100 frames, and may fade then."""
    t = TONES[tone]
    gone = {"out": {"alpha": 1}, "out.": {"alpha": 0}} if fades else {}
    def half(start, first, last, mask):
        turns = {"on": {"rot": 0}, f"on+{first}": {"rot": 0}, f"on+{last}": {"rot": 180}, "on.": {"rot": 180}}
        return [clip("", 0, 0, poly(arc(0, 0, r - 5, r - 5, start, start + 180, 20), [t.rim, t.top]), mask=mask, keys=gone),
                clip(mask, 0, 0, poly(arc(0, 0, r, r, start + 180, start + 360, 20), "#fff"), spill=True,
                     keys=turns | ({"out": {"rot": 180}} if fades else {}))]
    def face_(*kids):
        return clip("", 0, 0, kids, size=(r, r), keys=gone)
    return clip(name, 0, y, face_(circle(0, 3, r + 2, "#00000066"), circle(0, 0, r, INK),
                                  circle(0, 0, r - 4, [t.side, t.edge])),
                half(-90, 0, 50, "_first"), half(90, 50, 100, "_second"),
                face_(circle(0, 0, r * 0.3, INK), circle(0, 0, r * 0.16, "#FFF6DC")),
                frames=["on 101=", "out 8"] if fades else ["on 101="], **({"show": False} if fades else {}))

@movie.symbol
def UnitBattleUI():
    """Its registration point stands over the unit. Code stretches the bars, so their ends are square, and a tower's is
    shorter than its number, which therefore stands above."""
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
                  clip("health", -w / 2, -54, text("health_text", 0, 0, 130, 46, "head 42", edge=INK,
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
def Wave():
    w, h = 940, 120
    return symbol(0, 0, rect(-900, -h / 2, 1800, h, [90, INK + "00", INK + "CC", INK + "00"], spill=True),
                  text("label", -w / 2, -h / 2, w, h, "head 72", edge=INK, sample="NEXT WAVE IN 3"), mouse=False)

@movie.symbol
def Msg():
    """Over a unit, or somewhere on the screen: what is said, by whom and why."""
    w = 640
    return symbol(0, 0, text("label", -w / 2, -40, w, 80, "head 56", edge=INK, sample="HOLD THE GATE!"),
                  anchor("head_anchor", -w / 2 - 104, -48, 96, 96), anchor("alert_anchor", w / 2 + 8, -48, 96, 96), mouse=False)

@movie.symbol
def FlareTarget():
    """Stands over what everybody is to attack."""
    return symbol(0, 0, circle(0, 0, 60, None, line=[INK, 18]), circle(0, 0, 60, None, line=[LAMP, 9]),
                  [rect(x, y, w, h, LAMP, ink=3) for x, y, w, h in ((-5, -86, 10, 34), (-5, 52, 10, 34), (-86, -5, 34, 10),
                                                                    (52, -5, 34, 10))], mouse=False)

def announced(tone):
    """Where somebody is about to arrive, and when."""
    return symbol(0, 0, poly([(-16, -36), (16, -36), (0, -8)], INK), pie("timer", 38, tone, -66, fades=False),
                  text("Attacker", -150, -158, 300, 44, "head 42", edge=INK, sample="ENEMIES"), mouse=False)

@movie.symbol
def HUDItem_Clock():
    return announced("info")

@movie.symbol
def HUDItem_ClockRed():
    return announced("no")
