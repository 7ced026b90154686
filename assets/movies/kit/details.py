"""What many windows tell of people and things: figures, gear, rewards, goals, choices."""
from kit.buildings import building
from kit.buttons import icon_button, press
from kit.cards import FRAMES, by_rarity, rivets
from kit.colors import *
from kit.fonts import text_width
from kit.gauges import gauge
from kit.icons.parts import star
from kit.items import *
from kit.portraits import PORTRAITS
from kit.surfaces import canvas, chip, row, shadow, well
from kit.symbols import icon, scroll, use

def heading(name, x, y, w, sample="", field="", h=52, **keys):
    """Names a part of a window, with a line up to its end. `field`: when the text lies in a clip of its own."""
    start = text_width(sample, "head 56") + 36
    letters = text(field or name, 0 if field else x, 0 if field else y, w * 0.7, h, "head 56", align="left middle",
                   sample=sample, **keys)
    rule = rect(start, h / 2, w - start, 2, "#FFFFFF1F")
    return clip(name, x, y, rule, letters, size=(w, h)) if field else [rule | {"at": [x + start, y + h / 2, w - start, 2]},
                                                                       letters]

def wrapped(name, x, y, w, h, font="main 34", color=TEXT, align="left middle", sample="", field="txt", **keys):
    """A text in a clip of its own."""
    return clip(name, x, y, text(field, 0, 0, w, h, font, color, align, sample=sample), size=(w, h), **keys)

def time_left(name, x, y, w=200, field="txt", sample="12:40", h=52, **keys):
    """A clock and a time on a dark ground."""
    return clip(name, x, y, chip(0, 0, w, h), icon("clock", h / 2 + 4, h / 2, h * 0.86),
                text(field, h + 2, 0, w - h - 18, h, "head 42", sample=sample), size=(w, h), **keys)

# ---- figures

COMPARED = ["stat_base", "stat_new", "stat_diff", "statchange_diff 8", "statchange_new"]
CHANGED = ["stat_new", "stat_diff", "statchange_diff", "statchange_new"]

def stat_row(name, x, y, w, sample="Damage", value="86", better="94", sign="damage", h=64, **keys):
    """One figure, or how it changes: the old value, an arrow, the new one. Code writes at the upper edge of its fields."""
    top = round((h - 42) / 2) + 4
    old = wrapped("statnum_text", w - 152, top, 132, 42, "head 42", align="right top", sample=value)
    old["keys"] = {label: {"at": [w - 330, top], "alpha": 0.75}
                   for label in CHANGED} | {"stat_base": {"at": [w - 152, top], "alpha": 1}}
    new = wrapped("statnum_new_text", w - 152, top, 132, 42, "head 42", "#B5E57F", "right top", sample=better)
    new["keys"] = {"stat_base": {"show": False}} | {label: {"show": True} for label in CHANGED} | {
        "statchange_diff": {"show": True, "scale": 1.3}, "statchange_diff.": {"scale": 1}}
    return clip(name, x, y, rect(0, 0, w, h, "#0D131766", 12), anchor("icn_stat", 12, (h - 48) / 2, 48, 48),
                only_sample(icon(sign, 36, h / 2, 48)),
                wrapped("stat_text", 76, 0, w - 400, h, sample=sample), icon("go_there", w - 160, h / 2, 40, on=CHANGED), old,
                new,
                size=(w, h), frames=COMPARED, **keys)

def stat_tile(name, x, y, w, sample="Damage", value="86", better="98", sign="damage", h=112, **keys):
    """The same for narrow places: the figures stand below the name."""
    old = wrapped("statnum_text", 94, 58, 118, 42, "head 42", align="left top", sample=value)
    new = wrapped("statnum_new_text", 276, 58, w - 290, 42, "head 42", "#B5E57F", "left top", sample=better, on=CHANGED)
    return clip(name, x, y, rect(0, 0, w, h, "#0D131766", 12), anchor("icn_stat", 14, (h - 64) / 2, 64, 64),
                only_sample(icon(sign, 46, h / 2, 64)), wrapped("stat_text", 94, 6, w - 108, 48, color="#C5D0D0",
                                                                sample=sample), old,
                icon("go_there", 244, 80, 40, on=CHANGED), new, size=(w, h), frames=COMPARED, **keys)

def narrow_stat(name, x, y, w=316, sample="Damage", value="86", better="+12", sign="damage", h=112, **keys):
    """The same beside a picture: what it gains stands right behind the figure."""
    return clip(name, x, y, rect(0, 0, w, h, "#0D131780", 14), anchor("icn_stat", 12, (h - 64) / 2, 64, 64),
                only_sample(icon(sign, 44, h / 2, 64)), wrapped("stat_text", 88, 6, w - 96, 44, color="#C5D0D0",
                                                                sample=sample),
                wrapped("statnum_text", 88, 56, 104, 42, "head 42", align="left top", sample=value),
                wrapped("statnum_new_text", 198, 56, w - 204, 42, "head 42", "#B5E57F", "left top", sample=better, on=CHANGED),
                size=(w, h), frames=COMPARED, **keys)

def villager_stat(name, x, y, w=239, sample="Strength", value="14", sign="strength", h=144, **keys):
    """A figure of a villager with its name below. Code fits the icon into the upper left quarter of its anchor."""
    return clip(name, x, y, rect(0, 3, w, h, "#00000059", 14, spill=True), rect(0, 0, w, h, INK, 14),
                rect(3, 3, w - 6, h - 6, STEEL_RIM, 11),
                rect(3, 6, w - 6, h - 9, ["#3B4D58", "#31424C"], 11), anchor("icn_stat", w / 2 - 82, 18, 128, 128, spill=True),
                only_sample(icon(sign, w / 2 - 50, 50, 64)),
                clip("statnum_text", w / 2 - 8, 18, text("txt", 0, 0, w / 2, 64, "head 56", align="left middle", sample=value),
                     size=(w / 2, 64)),
                wrapped("stat_text", 8, h - 56, w - 16, 44, color=QUIET, align="center middle", sample=sample), size=(w, h),
                **keys)

def figure(name, x, y, w, field, sign, sample="236", h=72, picture="icn", font="head 56", **keys):
    """An icon and its number in a well. Without `name` both are children of the clip around them."""
    kids = [rect(0, 0, w, h, "#0D131780", 14), icon(sign, 18 + h * 0.36, h / 2, h * 0.76, name=picture),
            text(field, 34 + h * 0.76, 0, w - h * 0.76 - 46, h, font,
                                                                                                      align="left middle",
                                                                                                      sample=sample)]
    if name:
        return clip(name, x, y, kids, size=(w, h), **keys)
    return [item | {"at": [item["at"][0] + x, item["at"][1] + y, *item["at"][2:]]} for item in kids]

def money(name, x, y, w=150, h=52, sample="500", sign="coin", field="txt", holder="icn", **keys):
    """An amount whose icon code chooses."""
    return clip(name, x, y, anchor(holder, 0, 0, h, h), only_sample(icon(sign, h / 2, h / 2, h)),
                text(field, h + 10, 0, w - h - 10, h, "head 42", align="left middle", sample=sample), size=(w, h), **keys)

def price_tag(name, x, y, w=240, h=60, sample="250", sign="gem", old=False, **keys):
    """An amount on a tile; `old`: what it was before, struck through."""
    cost = clip("cost", 0, 0, anchor("anchor", 10, 4, h - 8, h - 8), only_sample(icon(sign, 6 + h / 2, h / 2, h - 8)),
                text("costnum_txt", h + 12, 0, w - h - 16, h, "head 56", OFF_TEXT if old else TEXT, "left middle",
                     sample=sample), size=(w, h))
    return clip(name, x, y, clip("value_shadow", 0, 0, size=(w, h)), cost,
                clip("strikethrough", h, h / 2 - 3, rect(0, 0, w * 0.4, 6, "#F7A28A", 3, rot=-6), size=(w * 0.4, 6), show=old),
                size=(w, h), **keys)

def rarity_word(name, x, y, w=240, h=56, field="rank_txt", sample="RARE", **keys):
    """Tells a rarity by colour, word and rivets."""
    ground = by_rarity(name, x, y, (w, h), lambda tone,
                       count: [rect(0, 0, w, h, INK, 12), rect(4, 4, w - 8, h - 8, tone.rim, 8),
                               rect(4, 7, w - 8, h - 11, tone.face, 8),
                               rivets(w - 26 - count * 9, h / 2 - 6, count, tone.edge)])
    edges = {label: {"edge": [t.edge, 3]} for label, t in RARITIES.items()}
    ground["kids"].append(text(field, 14, 0, w - 112, h, "head 42", edge=INK, sample=sample, keys=edges))
    return ground | {"//first": "rare"} | keys

def rarity_ground(name, x, y, w, h, r=16, label="", **keys):
    """Lies behind a whole row or picture and takes the colour of its rarity. `label` begins the names of its frames."""
    def ground(tone, count):
        return [rect(0, 0, w, h, INK, r), rect(4, 4, w - 8, h - 8, tone.rim, r - 4),
                rect(4, 8, w - 8, h - 12, [tone.side, tone.edge], r - 4)]
    return by_rarity(name, x, y, (w, h), ground, [label + of for of in FRAMES]) | {"//first": label + "rare"} | keys

def power(name, x, y, w=300, h=96, sample="Your power", value="2,310", frames=("init", "low", "medium", "high"), **keys):
    """How strong a side is; the colour tells how it compares."""
    colors = {"low": "#F7A28A", "medium": LAMP, "high": "#B5E57F"}
    return clip(name, x, y, text("txt", 0, 0, w, 38, "main 34", QUIET, "left middle", sample=sample),
                icon("card_power", 26, 70, 52),
                text("powernum_txt", 62, 42, w - 62, 56, "head 56", align="left middle", sample=value,
                     keys={label: {"color": colors.get(label, TEXT)} for label in frames}),
                size=(w, h), frames=list(frames), **keys)

# ---- gear and rewards

GEAR = ["ready", "locked", "get", "empty", "equipped", "equipped_in 8"]

def gear_slot(name, x, y, size=144, sign="goggles", button=False, state="", **keys):
    """A place for a part: free, locked, to be found, or filled and framed by rarity. `button`: a villager's, which is a
    button with all of this over its face."""
    s = size
    filled = ["equipped", "equipped_in"]
    frame = by_rarity("frame", 0, 0, (s, s), lambda tone, count: [
        rect(0, 0, s, s, INK, 16), rect(4, 4, s - 8, s - 8, tone.rim, 12), rect(4, 8, s - 8, s - 12, tone.face, 12),
        rect(12, 14, s - 24, s - 40, INK, 8),
        rect(15, 17, s - 30, s - 46, ["radial", tone.side, tone.edge], 6), rivets(s / 2, s - 22, count, tone.edge)])
    inside = clip("gear_slot", 0, 0, shadow(s, s, 16), well(0, 0, s, s, 16), frame | {"on": filled, "//first": "rare"},
                  rect(6, 7, s - 12, s - 12, None, 12, line=["#8FD05A", 5], on="ready"),
                  clip("frame_empty_anim", 0, 0,
                       rect(0, 0, s, s, "#FFE9B0", 16,
                            keys={"idle": {"alpha": 0}, "flash": {"alpha": 0.9}, "flash.": {"alpha": 0}}),
                       size=(s, s), frames=["idle", "flash 12"], mouse=False),
                  anchor("icon_anchor", s * 0.2, s * 0.16, s * 0.6, s * 0.6, mid=True,
                         keys={"equipped_in": {"scale": 1.5}, "equipped_in.": {"scale": 1},
                               "get": {"at": [s * 0.2, s * 0.01], "scale": 0.75}}),
                  None if button else only_sample(icon(sign, s / 2, s * 0.46, s * 0.6)),
                  None if button else icon("lock", s - 30, s - 32, 52, on="locked"), icon("plus", s - 26, s - 26, 48, on="ready"),
                  clip("gear_slot_get", 8, s - 54, rect(0, 0, s - 16, 46, TONES["info"].face, 8),
                       text("txt", 4, 0, s - 24, 46, "head 34", edge="info", sample="FIND"),
                       size=(s - 16, 46), on="get"), size=(s, s), mid=True, frames=GEAR,
                  keys={} if button else {"pressed": {"scale": 0.95}, "released.": {"scale": 1}, "bump+3": {"scale": 1.12},
                                          "bump.": {"scale": 1}})
    inside["//first"] = state or ("ready" if button else "equipped")
    frame["//first"] = "rare"
    if button:
        return press(name, x, y, s, s, [], over=[inside, icon(sign, s / 2, s * 0.46, s * 0.6, name="empty_icon", alpha=0.3)],
                     **keys)
    return clip(name, x, y, inside, size=(s, s), frames=["init", "pressed 3", "released 3", "bump 8"], hit=True, **keys)

def reward_slot(name, x, y, w=132, sign="coins", sample="", field="", inside="", holder="card_anchor", tone="info", **keys):
    """A place for a reward card, which is 176 x 200 and keeps its size: the anchor is scaled. `field`: an amount below, a
    text or, with `inside`, a clip with a text of that name."""
    s = w / 176
    h = round(200 * s)
    place = clip(holder, w / 2, h / 2, scale=round(s, 3))
    kids = [place, only_sample(reward_sample(0, 0, w, sign, tone))]
    amount = []
    if field:
        amount = wrapped(field, 0, h + 4, w, 44, "head 42", align="center middle", sample=sample,
                         field=inside) if inside else text(field, 0, h + 4, w, 44, "head 42", sample=sample)
    return clip(name, x, y, kids, amount, size=(w, h + (48 if field else 0)), **keys)

def reward_sample(x, y, w, sign="coins", tone="info"):
    t, h = TONES[tone], round(w * 200 / 176)
    return group(x, y, shadow(w, h, 14), rect(0, 0, w, h, INK, 14), rect(4, 4, w - 8, h - 8, t.rim, 10),
                 rect(4, 8, w - 8, h - 12, t.face, 10),
                 rect(12, 14, w - 24, h - 40, ["radial", t.side, t.edge], 7), icon(sign, w / 2, h * 0.46, w * 0.6),
                 rivets(w / 2, h - 22, 3, t.edge))

def figure_place(name, x, y, w, h, who="guard", **keys):
    """Where a whole figure stands: in a cone of light, on a disc."""
    disc = [oval(w * 0.08, h - 92, w * 0.84, 92, INK), oval(w * 0.08 + 5, h - 88, w * 0.84 - 10, 72, ["#6F8892", "#34454E"]),
            oval(w * 0.2, h - 80, w * 0.6, 46, "#FFFFFF1A")]
    s = min(w / 160, (h - 50) / 180)
    return clip(name, x, y, poly([(w / 2 - 60, 0), (w / 2 + 60, 0), (w, h - 46), (0, h - 46)], ["#FFD48A33", "#FFD48A08"]),
                disc, only_sample(group((w - 160 * s) / 2, h - 50 - 180 * s, PORTRAITS[who](), scale=round(s, 3))),
                size=(w, h), **keys)

def sample_building(x, y, w, h, model="farm_1"):
    """Stands in for the picture that code puts into an anchor."""
    return group(x, y, building(model, w, h))

def sample_cards(x, y, w, h):
    """Stand in for a deck."""
    across = int((w + 24) // 246)
    return [use("", "UI/ComponentsCards_shared.swf:CardSimple_shared", x + i % across * 246, y + i // across * 372)
            for i in range(across * max(1, int(h // 372)))]

def sample_person(x, y, w, h, who="guard"):
    scale = min(w / 160, h / 180)
    return masked(rect(x + 4, y + 4, w - 8, h - 8, "#fff", 10),
                  group(x + (w - 160 * scale) / 2, y + h - 180 * scale, PORTRAITS[who](), scale=round(scale, 3)))

def list_area(name, x, y, w, h, rows=(), **keys):
    """A scrolled list whose rows code makes. Previews fill it with these symbols, or with blank rows."""
    blank = [] if rows else only_sample([row(0, i * 144, w, odd=i % 2 == 0) for i in range(int(h // 144))])
    return scroll(name, x, y, w, h, blank, **keys) | {"//rows": list(rows)}

def silence(key, say):
    """What stands in place of an empty list."""
    return text("silence", 140, 800, 800, 160, "main 42", QUIET, lines=True, key=key, mouse=False, show=False, say=say)

# ---- goals

def goal(name, x, y, w, sample="Lose no gate tower", field="objective_text", mark="star", h=68, **keys):
    """One aim of a mission, with a star for those that were reached."""
    sign = use(mark, "star_states", 46, h / 2, scale=0.5)
    return clip(name, x, y, rect(0, 0, w, h, "#0D131766", 12), sign,
                text(field, 88, 0, w - 108, h, "main 34", align="left middle", sample=sample), size=(w, h), **keys)

def task(name, x, y, w, sample="Win three battles", h=68, **keys):
    """Something to do, ticked when it is done."""
    box = clip("icn", 16, h / 2 - 24, well(0, 0, 48, 48, 12), icon("check", 24, 24, 52, on="true"), size=(48, 48),
               frames=["false", "true"])
    return clip(name, x, y, rect(0, 0, w, h, "#0D131766", 12), box,
                text("txt", 84, 0, w - 104, h, "main 34", align="left middle", sample=sample), size=(w, h),
                frames=["false", "true"], **keys)

def counted(name, x, y, most=3, sign="elite", size=48, **keys):
    """Shows as many icons as the number of its frame, less one."""
    frames = [f"show{count}" for count in range(most + 1)]
    icons = [icon(sign, size * (i + 0.5), size / 2, size, on=frames[i + 1:]) for i in range(most)]
    return clip(name, x, y, icons, size=(size * most, size), frames=frames, **keys)

def milestones(name, x, y, w, h=56, most=9, tone="go", **keys):
    """A bar with marks for its tiers: code goes to frame 9 + n, where n marks spread over the bar, and may move them."""
    first, last = 30, w - 30
    frames = [f"{count}" for count in range(1, 10 + most)]
    def mark(i):
        places = {str(9 + n): {"at": [round(first + (last - first) * i / n), h / 2]} for n in range(max(1, i), most + 1)}
        return clip(f"vipnubbin_{i}", first, h / 2, rect(-2, -h / 2 + 6, 4, h - 12, INK), circle(0, h / 2 + 4, 9, INK),
                    circle(0, h / 2 + 4, 6, "#54666F", on="default"), circle(0, h / 2 + 4, 6, LAMP, on="complete"),
                    text("txt", -60, h / 2 + 14, 120, 36, "head 34", sample=str(100 * i)), frames=["default", "complete"],
                    keys=places, on=[str(9 + n) for n in range(max(1, i), most + 1)], spill=True)
    marks = clip("vp_nubbins", 0, 0, [mark(i) for i in range(most + 1)], size=(w, h), frames=frames)
    return gauge(name, x, y, w, h, anchor("_bounds", 0, 0, w, h), marks, tone=tone, **keys)

# ---- choices

def selector(name, x, y, w, *kids, h=104, sample="THE RIVER ROAD", field="current_option", back="back_button",
             forward="forward_button", title="", **keys):
    """One of several, with a step back and a step on."""
    top = 44 if title else 0
    return clip(name, x, y, text(title, 0, 0, w, 40, "main 34", QUIET, sample="Region") if title else None,
                icon_button(back, 0, top, h, "previous"),
                well(h + 12, top + 6, w - 2 * h - 24, h - 16),
                text(field, h + 32, top, w - 2 * h - 64, h, "head 56", sample=sample),
                icon_button(forward, w - h, top, h, "next"), kids, size=(w, top + h), **keys)

def crest_slot(name, x, y, size):
    """Code puts a clan's crest into it. Without one it is a shield with a plain lantern."""
    shield = [poly("48,2 90,12 88,54 48,95 8,54 6,12", TONES["steel"].face, 8, ink=5),
              poly("48,12 81,20 79,51 48,82 17,51 15,20", "#26333B", 5), poly("48,12 81,20 79,51 48,82", "#0000003D"),
              icon("lantern", 48, 44, 44, tint="#A9B8BB")]
    return clip(name, x, y, group(0, 0, shield, scale=size / 96),
                clip("card_anchor", size / 2, size / 2, only_sample(icon("UI/ComponentsGlobal.swf:crest_lantern", 0, 0, 96)),
                     scale=size / 96), size=(size, size))

def entry(name, x, y, w, h=104, sample="", sign="pencil", **keys):
    """Something that the player types in."""
    size = round(h * 0.54)
    return clip(name, x, y, well(0, 0, w, h, 18), rect(0, 0, w, h, None, 18, line=[LAMP, 4], on="focused"),
                icon(sign, size + 2, h / 2, size),
                text("txt", h, 0, w - h - 24, h, "main 42", align="left middle", edit=True, max=24, sample=sample,
                     keys={"disabled": {"color": OFF_TEXT}}),
                size=(w, h), frames=["default", "focused", "disabled"], hit=True, **keys)

def outcome_ribbon(name, x, y, w=820, h=132, sample="VICTORY", tone="no", **keys):
    """How a battle ended, over a screen's full width. Cloth falls down behind the canvas."""
    t = TONES[tone]
    left = [(-54, 26), (60, 26), (60, h + 22), (-54, h + 22), (-22, h / 2 + 24)]
    tails = [poly(points, [t.top, t.side], ink=5, spill=True) for points in (left, mirrored(left, w))]
    return clip(name, x, y, clip("bot_bg", 0, 0, tails, size=(w, h)), canvas(0, 0, w, h, tails=False),
                clip("top", 0, 0, text("txt", 70, 2, w - 140, h - 4, "head 110", DARK, sample=sample), size=(w, h)),
                size=(w, h), **keys)

def stars_won(name, x, y, **keys):
    """Three large stars; a frame for each number of them."""
    labels = ["init", "one", "two", "three"]
    places = ((98, 128, 176), (310, 113, 226), (522, 128, 176))
    kids = [[use("", "star_states", px, py, scale=round(size / 96, 3), on=labels[:i + 1]),
             star(px, py, size) | {"on": labels[i + 1:]}] for i, (px, py, size) in enumerate(places)]
    return clip(name, x, y, kids, size=(620, 226), frames=labels, **keys) | {"//first": "three"}
