"""Buttons. Their clips have the parts and frames that the game's `Button` looks for. A press moves only the face."""
from kit.colors import *
from kit.fonts import text_width
from kit.items import *
from kit.surfaces import shadow
from kit.symbols import icon, use

DEPTH = 10   # how much of a button's side shows below its face
PRESS = 7    # how far the face goes down

def face_height(h):
    return h - 8 - DEPTH

def face(w, h, tone):
    """The upper part of a button: lit rim, ground, sheen, and paint that has chipped off at two corners."""
    end = 4 + face_height(h)
    chips = [
        poly([(4, 26), (10, 24), (12, 31), (8, 35), (10, 41), (4, 44)], tone.rim, alpha=0.55),
        poly([(w - 40, end), (w - 37, end - 5), (w - 29, end - 7), (w - 25, end - 3), (w - 19, end - 6), (w - 15, end - 1),
              (w - 18, end)], tone.side, alpha=0.8),
        poly([(w - 58, end), (w - 55, end - 4), (w - 49, end - 3), (w - 47, end)], tone.side, alpha=0.8),
    ]
    return [rect(0, 0, w, face_height(h) + 4, INK, 20), rect(4, 4, w - 8, face_height(h), tone.rim, 16),
            rect(4, 8, w - 8, face_height(h) - 4, tone.face, 16),
            rect(4, 8, w - 8, face_height(h) * 0.5, ["#FFFFFF38", "#FFFFFF0A"], 16), chips if w >= 150 else None]

def side(w, h, tone):
    return rect(4, DEPTH + 4, w - 8, h - DEPTH - 8, tone.side, 16)

def worn_out(w, h):
    """A button that cannot be pressed: one grey plate."""
    off = TONES["off"]
    return [rect(0, 0, w, h, INK, 20), rect(4, 4, w - 8, h - 8, off.rim, 16), rect(4, 7, w - 8, h - 11, off.face, 16)]

def pressed_tint(tone):
    """Takes a face to its lower, deeper colour."""
    t = TONES[tone]
    return "#" + "".join("%02X" % min(255, round(255 * 2 * b / (a + b))) for a, b in zip(channels(t.top), channels(t.bottom)))

def only_on(label, *items):
    return [item | {"on": label} for item in flat(items)]

def press(name, x, y, w, h, content, under=(), over=(), looks=("active", "disabled"), alert=False, squeeze=False, shown="",
          tone="steel", sound="uiButton", **keys):
    """The clips of any button. `content` is its face; `under` and `over` stay when it is pressed. `squeeze` for faces
    that bring their own side. Previews show the face `shown`."""
    pressed = {"at": [0, PRESS, w, h - PRESS if squeeze else h], "tint": pressed_tint(tone)}
    frames, moves = ["init", "pressed 3", "released 3"], {"pressed": pressed}
    if alert:
        frames.append("alert 40*")
        moves |= {"alert+4": {"scale": 1.05}, "alert+8": {"scale": 1}, "alert+12": {"scale": 1.05}, "alert+16": {"scale": 1},
                  "alert.": {"scale": 1}}
    return clip(name, x, y, under, clip("content", 0, 0, content, size=(w, h), mid=True, frames=list(looks), keys=moves) |
                ({"//first": shown} if shown else {}), over,
                {"clip": "collider", "at": [0, 0, w, h], "hit": True}, size=(w, h), frames=frames, data=sounds(sound), **keys)

def sounds(press):
    """What a press sounds like, for code that makes a button of the clip."""
    return {"buttonSoundEnabled": press, "buttonSoundDisable": "uiButtonDisabled"}

WORN_DROP = 5  # a plate has no side: its middle lies lower than that of a face

def lower_when_off(item, off="disabled", **changes):
    """What stands on a face moves to the middle of the plate that replaces it."""
    x, y, *size = item["at"]
    moved = {off: {"at": [x, round(y + WORN_DROP, 1), *size]} | changes}
    return item | {"keys": item.get("keys", {}) | moved}

def button(name, x, y, w, h=128, tone="steel", sample="", font="", sign="", field="txt", looks=None, glow=False, dot=False,
           kids=(), over=(),
           fixed=False, **keys):
    """`looks`: {label: tone or None for the grey plate} for buttons with more than the faces "active" and "disabled".
    `sign` is an icon that keeps its place at the left: labels differ in length from language to language. `glow` for the one
    main action of a screen. `fixed`: the label lies beside the face, where some screens look for it."""
    looks = looks or {"active": tone, "disabled": None}
    font = font or ("head 56" if h >= 120 else "head 42")
    tones = {look: TONES[of] if of else None for look, of in looks.items()}
    several = len({of for of in looks.values() if of}) > 1
    main = next(of for of in looks.values() if of)
    grounds = [only_on(look, [side(w, h, of) if several else None, face(w, h, of)] if of else worn_out(w, h))
               for look, of in tones.items()]
    under = [shadow(w, h), rect(0, DEPTH, w, h - DEPTH, INK, 20), None if several else side(w, h, TONES[main])]
    if glow:
        halo = oval(-w * 0.16, -h * 0.5, w * 1.32, h * 2, ["radial", "#FFB34E73", "#FFB34E2E", "#FFB34E00"], spill=True,
                    mouse=False)
        grounds.insert(0, only_on([look for look, of in tones.items() if of], halo))  # what can't be touched isn't lit
    marks = [use("cta", "cta", w - 10, 8, spill=True)] if dot else []
    letters = sign_and_label(field, w, h, looks, main, sample, font, sign)
    return press(name, x, y, w, h, [grounds, None if fixed else letters, kids, marks], under,
                 [letters | {"keys": {}} if fixed else None, over],
                 looks=tones, squeeze=several, tone=main, sound="uiButtonMain" if glow else "uiButton", **keys)

def sign_and_label(field, w, h, looks, tone, sample, font, sign):
    size = face_height(h) * 0.62
    margin = 20 if w >= 150 else 10
    off = [look for look, of in looks.items() if of is None]
    changes = {look: {"edge": [TONES[of].edge, edge_width(float(font.split()[1]))]} for look, of in looks.items()
               if of not in (tone, None)}
    def letters(x, width, **align):
        item = text(field, x, 4, width, face_height(h), font, edge=tone, sample=sample, keys=changes, **align)
        for look in off:
            item = lower_when_off(item, look, color=OFF_TEXT, edge=None)
        return item
    if not sign:
        return letters(margin, w - 2 * margin)
    start = 18 if w < 360 else 30
    picture = icon(sign, start + size / 2, 4 + face_height(h) / 2, size)
    for look in off:
        picture = lower_when_off(picture, look, alpha=0.45)
    left = round(start + size + 8)
    return [picture, letters(left, w - 2 * left if w >= 440 else w - left - (26 if w >= 300 else 14))]

def tall_button(name, x, y, w, h, tone, sign, sample="", font="head 42", picture=96, glow=False, dot="", over=(), **keys):
    """Over a 3D view: its picture stands above its name. `dot`: the kind of dot at its corner, "cta" or "cta_count"."""
    line = round(float(font.split()[1]) * 1.1)
    top = 4 + face_height(h) - line
    made = button(name, x, y, w, h, tone, font=font, glow=glow, over=over, **keys)
    content = next(kid for kid in made["kids"] if kid.get("clip") == "content")
    letters = next(kid for kid in content["kids"] if kid.get("text") == "txt")
    letters |= text("txt", 8, top, w - 16, line, font, edge=tone,
                    sample=sample) | {"keys": {"disabled": {"color": OFF_TEXT, "edge": None}}}
    content["kids"] += [icon(sign, w / 2, top - picture * 0.42, picture, keys={"disabled": {"alpha": 0.45}}, spill=True),
                        *([use("cta", dot, w - 10, 8, spill=True)] if dot else [])]
    return made

def icon_button(name, x, y, size=108, sign="close", tone="steel", share=0.6, **keys):
    """Without a label; the icon fills that share of the face."""
    middle = 4 + face_height(size) / 2
    grounds = [only_on("active", face(size, size, TONES[tone])), only_on("disabled", worn_out(size, size))]
    under = [shadow(size, size), rect(0, DEPTH, size, size - DEPTH, INK, 20), side(size, size, TONES[tone])]
    picture = lower_when_off(icon(sign, size / 2, middle, size * share), alpha=0.45)
    return press(name, x, y, size, size, [grounds, picture], under, tone=tone,
                 sound="uiBack" if sign in ("close", "back") else "uiButton", **keys)

def plus(x, y, size, color):
    thick = round(size * 0.29)
    return [rect(x - size / 2, y - thick / 2, size, thick, color, 2), rect(x - thick / 2, y - size / 2, thick, size, color, 2)]

def plus_button(name, x, y, size=48, dot=False, **keys):
    """At the end of a counter or bar; small to look at, large to the finger. `dot`: there is something to give."""
    t, off = TONES["yes"], TONES["off"]
    lit = [rect(0, 0, size, size, t.side, 12), rect(0, 0, size, size - 4, t.rim, 12), rect(0, 3, size, size - 7, t.face, 12),
           plus(size / 2, size / 2 - 1.5, size / 2, "#FFF")]
    grey = [rect(0, 0, size, size, off.rim, 12), rect(0, 3, size, size - 7, off.face, 12),
            plus(size / 2, size / 2, size / 2, OFF_TEXT)]
    mark = use("cta", "cta", size - 2, 0, spill=True) if dot else None
    content = clip("content", 0, 0, only_on("active", lit), only_on("disabled", grey), mark, size=(size, size), mid=True,
                   frames=["active", "disabled"],
                   keys={"pressed": {"scale": 0.92, "tint": "#E6E6E6"}})
    reach = {"clip": "collider", "at": [-22, -24, size + 38, size + 48], "hit": True, "spill": True}
    return clip(name, x, y, content, reach, size=(size, size), frames=["init", "pressed 3", "released 3"], **keys)

MODE_MONEY = {"sh": "cartridges", "cs": "coin", "ca": "war_coin"}
MODE_ENERGY = {"sh": "hunt_energy", "cs": "energy", "ca": "energy"}
MODE_TICKET = {"ca": "ticket", "sh": "hunt_ticket"}

def price_button(name, x, y, w, h=140, tone="yes", sample="", price="", currency="gem", dot=False, kids=(), poor=False,
                 beside=False, selected="", line=42, **keys):
    """The label above, icon and price in a dark well below it, or `beside` it on a screen's main button. The game lays out
    icon and price as one row in the middle of the well; it may choose the money of a mode. `poor`: more than the player has;
    he may still press it. `line`: the price's size. `selected`: the tone of the one among several that the game recommends."""
    fh = face_height(h)
    wh = round(fh * (0.6 if beside else 0.41 if sample else 0.66))
    wy = round(4 + fh * (0.2 if beside else 0.5 if sample else 0.16))
    wx = round(w * 0.64) if beside else 14
    ww = w - wx - (22 if beside else 14)
    size = round(wh * (0.86 if beside else 1.18))
    line, lh = (56, round(fh * 0.9)) if beside else (line, round(fh * 0.42))
    grounds = [only_on("active", side(w, h, TONES[tone]) if selected else None, face(w, h, TONES[tone])),
               only_on("selected", side(w, h, TONES[selected]), face(w, h, TONES[selected])) if selected else None,
               only_on("disabled", worn_out(w, h))]
    wells, edges = {"disabled": {"rect": TONES["off"].side}}, {"disabled": {"color": OFF_TEXT, "edge": None}}
    if selected:
        wells["selected"] = {"rect": TONES[selected].side}
        edges["selected"] = {"edge": [TONES[selected].edge, edge_width(42)]}
    well_ = [rect(wx, wy + 3, ww, wh, "#FFFFFF33", 12), rect(wx, wy, ww, wh, TONES[tone].side, 12, keys=wells)]
    # Code makes the row of a new instance of the icon and a copy of the text: both stand on the field's first line.
    width = text_width(price or "250", f"head {line}")
    left = wx + (ww - size - 5 - width) / 2
    lift = -4.2
    states = {"init": currency} | (MODE_ENERGY if currency == "energy" else MODE_MONEY)
    money = clip("icn", left, wy + wh / 2 - size / 2,
                 [icon(of, size / 2, size / 2 + lift, size, on=look) for look, of in states.items()],
                 size=(size, size), mid=True, frames=list(states), keys={"disabled": {"alpha": 0.45}})
    money["at"][1] -= lift
    under = [shadow(w, h), rect(0, DEPTH, w, h - DEPTH, INK, 20), None if selected else side(w, h, TONES[tone])]
    if selected:
        keys |= {"looks": ("active", "selected", "disabled"), "squeeze": True}
    return press(name, x, y, w, h, [
        grounds, well_,
        text("txt", 20, 12, wx - 30 if beside else w - 40, lh, "head 72" if beside else "head 42", edge=tone, sample=sample,
             keys=edges) if sample else None,
        money,
        text("txt_amount", wx + 6, round(wy + (wh - line) / 2), ww - 12, line, f"head {line}", POOR if poor else TEXT,
             keys={"disabled": {"color": OFF_TEXT}}),
        only_sample(text("", left + size + 5, round(wy + (wh - line) / 2), width + 8, line, f"head {line}",
                         POOR if poor else TEXT,
                         "left middle", say=price or "250", keys={"disabled": {"color": OFF_TEXT}})),
        kids, [use("cta", "cta", w - 10, 8, spill=True)] if dot else None], under, tone=tone, **keys)

def round_button(name, x, y, size, sign, tone="steel", share=0.6, looks=("active", "disabled"), **keys):
    """Only over a 3D view."""
    t, off = TONES[tone], TONES["off"]
    under = [circle(size / 2, size / 2 + 6, size / 2 + 3, "#00000059", spill=True), oval(0, 0, size, size, INK)]
    lit = [oval(4, 4, size - 8, size - 8, t.rim), oval(4, 8, size - 8, size - 12, t.face),
           oval(size * 0.1, 12, size * 0.8, size * 0.45, ["#FFFFFF33", "#FFFFFF05"])]
    grey = [oval(4, 4, size - 8, size - 8, off.rim), oval(4, 7, size - 8, size - 11, off.face)]
    if "disabled" in looks:
        lit = [only_on("-disabled", lit), only_on("disabled", grey)]
    picture = icon(sign, size / 2, size / 2, size * share, keys={"disabled": {"alpha": 0.45}} if "disabled" in looks else {})
    return press(name, x, y, size, size, [lit, picture], under, looks=looks, tone=tone, **keys)

# ---- tabs and switches

CHOSEN = ["#8A5A2E", "#4A3A2E"]  # the face of what the player looks at
CHOSEN_LETTERS = {"color": LIT_RIM, "edge": ["#3A2010", 3]}

def tab(name, x, y, w, h=96, sample="", sign="", dot=False, looks=("active", "selected", "disabled"), **keys):
    """Stands on a rail (see `rail`). The selected one is lit."""
    lit = [rect(0, 0, w, h, INK, 16), rect(4, 4, w - 8, h, LIT_RIM, 12), rect(4, 8, w - 8, h - 4, CHOSEN, 12)]
    other = [rect(0, 10, w, h - 10, INK, 16), rect(4, 14, w - 8, h - 14, "#62757F", 12),
             rect(4, 17, w - 8, h - 17, ["#33444E", "#24323A"], 12)]
    locked = [rect(0, 10, w, h - 10, INK, 16), rect(4, 14, w - 8, h - 14, "#34424A", 12),
              rect(4, 17, w - 8, h - 17, ["#1E282E", "#1A2328"], 12)]
    size = min(72, h - 34)
    start = size + 26 if sign else 12
    letters = text("txt", start, 12, w - start - 12, h - 12, "head 42", "#C5CECE", sample=sample, keys={
        "selected": {"at": [start, 8.2, w - start - 12, h - 4]} | CHOSEN_LETTERS,
        "disabled": {"color": "#72828A"}})
    kids = [only_on("active", other), only_on("selected", lit), only_on("disabled", locked, icon("lock", w - 30, 32, 44)),
            icon(sign, 16 + size / 2, h / 2 + 6, size, keys={"disabled": {"alpha": 0.45}}) if sign else None, letters,
            [use("cta", "cta", w - 12, 10, spill=True)] if dot else None]
    return press(name, x, y, w, h, kids, looks=looks, sound="uiTab", **keys)

def rail(x, y, w):
    return rect(x, y, w, 6, LIT_RIM, 2)

def toggle(name, x, y, w=296, h=92, left="ONE", right="OTHER", dot=False, **keys):
    """Two words in one well, the chosen one on a key: the game's `ButtonToggle`. `dot`: each has a place for one."""
    half = w / 2
    def word(name, x, sample, shown=""):
        key = [rect(6, 6, half - 12, h - 12, INK, 18), rect(9, 9, half - 18, h - 18, CHOSEN[1], 15),
               rect(9, 9, half - 18, h - 24, LIT_RIM, 15), rect(9, 13, half - 18, h - 28, CHOSEN, 15)]
        letters = text("txt", 12, 4, half - 24, h - 14, "head 42", "#7F9097", sample=sample,
                       keys={"selected": CHOSEN_LETTERS})
        mark = use("cta", "cta", half - 24, 12, spill=True) if dot else None
        return press(name, x, 0, half, h, [only_on("selected", key), letters, mark],
                     looks=("active", "selected", "disabled"), shown=shown)
    return clip(name, x, y, rect(0, 3, w, h, "#FFFFFF24", 22, spill=True), rect(0, 0, w, h, INK, 22),
                rect(4, 5, w - 8, h - 9, WELL, 18), word("l_btn", 0, left, "selected"),
                word("r_btn", half, right),
                size=(w, h), **keys)

def knob(size=72):
    """What a finger takes to slide something; its middle is the registration point."""
    r = size / 2
    return group(0, 0, oval(-r, 3 - r, size, size + 1, "#00000066"), oval(-r, -1 - r, size, size, INK),
                 oval(4 - r, 3 - r, size - 8, size - 8, "#FFF8E8"),
                 oval(4 - r, 6 - r, size - 8, size - 11, ["#EADFC6", "#B9AC8C"]),
                 [rect(i * 9 - 11, -11, 4, 20, "#8A7C5C", 2) for i in range(3)])

def switch(name, x, y, w=148, h=72, on="ON", off="OFF", shown=True, **keys):
    """On or off, by a knob: another face of the game's `ButtonToggle`. Each half draws the whole when it is chosen, and
    leaves the other half's touches alone.
    Previews show it on, or off if not `shown`."""
    font = "head 42" if h > 80 else "head 34"
    def half(name, left, sample, ground, color, words, middle, shown):
        drawn = [rect(-left, 0, w, h, INK, h / 2), rect(4 - left, 5, w - 8, h - 9, ground, h / 2 - 4),
                 group(middle - left, h / 2 - 1, knob(h))]
        hidden = {"active": {"alpha": 0}, "disabled": {"alpha": 0}}
        letters = text("txt", words - left, 0, w - h - 10, h, font, color, sample=sample, keys=hidden)
        content = clip("content", 0, 0, only_on("selected", drawn), letters, frames=["active", "selected", "disabled"],
                       spill=True, mouse=False, keys={"pressed": {"tint": "#E6E6E6"}}) | ({"//first": "selected"} if shown else {})
        return clip(name, left, 0, content, collider(w / 2, h), size=(w / 2, h), frames=["init", "pressed 3", "released 3"])
    tone = TONES["yes"]
    return clip(name, x, y, rect(0, 3, w, h, "#FFFFFF24", h / 2, spill=True), rect(0, 0, w, h, INK, h / 2),
                rect(4, 5, w - 8, h - 9, WELL, h / 2 - 4),
                half("l_btn", 0, on, [tone.side, tone.bottom], TEXT, 20, w - h / 2 + 2, shown),
                half("r_btn", w / 2, off, WELL, OFF_TEXT, h - 6, h / 2 - 2, not shown), size=(w, h),
                data={"isSwitch": "yes"}, **keys)
