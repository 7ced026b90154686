"""The outside of a symbol: a window, a whole screen, the row of a list, an icon."""
from kit.icons import PICTURES

from .blocks import ACTIONS, BARS, LIST
from .components import framed
from .groups import blocks_of, drawn
from .hud import hud, is_hud
from .kinds import kind_of, row_width, wrapper
from .layout import arrange
from .source import Call, Raw, function
from .wanted import note, tree
from .words import MAIN, has, picture_for, words

SCREEN_TOP, SCREEN_END = 216, 1640  # between the top bar and the tabs
GROUND = Call("screen_ground", "#1B252C", "#22303A", "#141C22")

def draft(movie, symbol):
    path = f"UI/{movie}.swf:{symbol}"
    node, kind = tree(path), kind_of(path)
    frames = framed(node)
    if kind == "icon":
        call = Call("symbol", 96, 96, kids=[Call("icon", picture_for(symbol, PICTURES, movie), 48, 48, 96)], mid=True, **frames)
    elif kind == "round":
        call = round_button(node, symbol)
    elif kind == "window":
        call = window(node, frames)
    elif is_hud(node):
        call = hud(node, frames)
    elif kind == "screen":
        call = screen(node, frames)
    else:
        call = row(node, row_width(path), frames) or page(tree(path), frames)
    one_next_step(call, kind in ("window", "screen"))
    return function(symbol, call, note(path))

def one_next_step(whole, glows):
    """Of all orange buttons only the main one stays so, and glows."""
    steps = [call for call in whole.all_calls() if call.function == "button" and "go" in call.args]
    if not steps:
        return
    def rank(call):
        said = words(call.args[0])
        return min((MAIN.index(word) for word in said if word in MAIN), default=len(MAIN))
    main = min(steps, key=rank)
    for call in steps:
        if call is not main:
            call.args = tuple("steel" if arg == "go" else arg for arg in call.args)
    if glows and "looks" not in main.keys:
        main.keys["glow"] = True

def round_button(node, symbol):
    """Stands in the world or over it."""
    looks = node.kids[0].frames
    return Call("as_symbol", kids=[Call("round_button", "", 0, 0, 120, picture_for(symbol, PICTURES),
                                        **({"looks": looks} if looks != ["active"] else {}))])

def window(node, frames):
    """Comes into the game's frame, which has the title and the close button."""
    left, top, w = 44, 96, 812
    parts = blocks_of(node, True)
    placed, height = arrange(parts, w)
    h = top + height + 44
    return Call("symbol", 900, h, kids=drawn(parts, placed, 900, h, left, top), **frames)

def screen(node, frames):
    """Lists take what the rest leaves; actions stand at the foot."""
    inner = wrapper(node)
    if inner and len(inner.kids) > 1:
        node.kids.remove(inner)
        held = Call("clip", inner.name, 0, 0, kids=filled(inner), size=(1080, 1920), **framed(inner))
        return Call("symbol", 1080, 1920, kids=[GROUND] + filled(node) + [held], **frames)
    return Call("symbol", 1080, 1920, kids=[GROUND] + filled(node), **frames)

def filled(node):
    left, w, whole = 40, 1000, SCREEN_END - SCREEN_TOP - 24
    parts = blocks_of(node, True)
    if not any(part.where == "flow" for part in parts):
        return drawn(parts, [], 1080, 1920, left)
    lists = [part for part in parts if part.band == LIST]
    _, height = arrange(parts, w)
    for part in lists:
        part.h += max(0, whole - height) // len(lists)
    placed, height = arrange(parts, w)
    feet = [item for item in placed if item[0].band == ACTIONS]
    end = max((y + h for _, _, y, _, h in feet), default=0)
    placed = [(part, x, y + (max(0, whole - end) if part.band == ACTIONS else 0), width, h) for part, x, y, width, h in placed]
    feet = {id(part): 1920 - SCREEN_TOP - y - h for part, _, y, _, h in placed if part.band == ACTIONS}
    grown = {id(part): {"top": SCREEN_TOP + y, "bottom": 1920 - SCREEN_TOP - y - h} for part, _, y, _, h in placed if part.band == LIST}
    for part, *_ in placed:
        hold(part, feet.get(id(part)), grown.get(id(part)))
    return drawn(parts, placed, 1080, 1920, left, SCREEN_TOP)

def hold(part, foot, grows):
    if foot is None and grows is None:
        return
    calls = part.calls
    def held(*at):
        made = calls(*at)
        todo = [call for call in made if isinstance(call, Call)]
        while todo:
            call = todo.pop()
            if call.function in ("also", "one_of"):
                todo += [kid for kid in call.kids[:1 if call.function == "also" else None] if isinstance(kid, Call)]
            elif foot is not None:
                call.keys["lay"] = {"bottom": foot}
            elif call.function == "list_area":
                call.keys["grows"] = grows
        return made
    part.calls = held

def page(node, frames):
    """What fills most of a screen that has its own frame."""
    parts = blocks_of(node, True)
    placed, height = arrange(parts, 1000)
    return Call("symbol", 1080, height, kids=drawn(parts, placed, 1080, height, 40, 0), **frames)

def tile(parts, frames):
    """An offer, three in a row: its name on top, the picture, the price at the foot. Other prices share its place."""
    w, h = 316, 420
    def of(*kinds):
        return [part for part in parts if part.where == "flow" and part.kind in kinds]
    def same_place(blocks, x, y, width, height):
        calls = [call for part in blocks for call in part.calls(x, y, width, height)]
        return [Call("one_of", kids=calls)] if len(calls) > 1 else calls
    rest = [part for part in parts if part.where == "flow" and part not in of("title", "picture", "price_tag")]
    kids = [Call("panel", 0, 0, w, h), Call("rect", 8, 8, w - 16, 64, INK_SHADE, 12)]
    kids += same_place(of("title"), 12, 12, w - 24, 56)
    kids += [call for part in of("picture") for call in part.calls(round((w - part.w) / 2), 84, part.w, part.h)][:3]
    kids += [Call("rect", 8, h - 84, w - 16, 72, Raw('TONES["yes"].face'), 12)] + same_place(of("price_tag"), 58, h - 78, 200, 60)
    for i, part in enumerate(rest):
        kids += part.calls(w - part.w - 8 if i else -8, 84 + i * 60, part.w, part.h)
    kids += [call for part in parts if part.where != "flow" for call in part.calls(0, 0, w, h)]
    return Call("symbol", w, h, kids=kids, **frames)

INK_SHADE = Raw('INK + "66"')

def row(node, w, frames):
    """One of many in a list, with its buttons at the right; None for what is too tall for one."""
    pad = 20
    parts = blocks_of(node, False)
    if len([part for part in parts if part.kind == "price_tag"]) > 1:
        return tile(parts, frames)
    placed, height = arrange(parts, w - 2 * pad, False, actions_right=True)
    if height > 420:
        placed, height = arrange(parts, w - 2 * pad, False)
    h = height + 2 * pad
    if h > 900:
        return None
    kids = drawn(parts, placed, w, h, pad)
    if has(node.symbol, *ON_CLOTH) and h < 240 and not any(part.band in (ACTIONS, BARS) for part in parts):
        h = max(h, 84)
        if not has(node.symbol, *HEADINGS):
            parts = blocks_of(node, True)
            placed, height = arrange(parts, w - 2 * 96)
            h = max(84, height + 2 * pad)
            kids = drawn(parts, placed, w, h, 96, round((h - height) / 2))
        ribbon = Call("ribbon", 0, round(h / 2 - 30), round(w * 0.62))
        ground = ribbon if has(node.symbol, *HEADINGS) else Call("canvas", 22, 0, w - 44, h)
        return Call("symbol", w, h, kids=[ground, *map(in_ink, kids)], **frames)
    grounds = [Call("row", 0, 0, w, h, on=label, **ROW_LOOKS[label]) for label in node.frames if label in ROW_LOOKS]
    if "you" in node.frames:  # the player's own is the rare one
        frames["frames"] = sorted(frames["frames"], key=lambda label: label == "you")
    return Call("symbol", w, h, kids=(grounds or [Call("row", 0, 0, w, h)]) + kids, **frames)

HEADINGS = ("subheader", "category")
ON_CLOTH = (*HEADINGS, "notification", "tooltip")

def in_ink(whole):
    """Dark letters, for canvas."""
    for call in whole.all_calls() if isinstance(whole, Call) else ():
        if call.function == "text":
            call.args = (*call.args[:6], Raw("DARK"))
        elif call.function == "wrapped":
            call.keys["color"] = Raw("DARK")
    return whole

ROW_LOOKS = {"odd": {}, "normal": {}, "even": {"odd": False}, "dark": {"odd": False}, "you": {"own": True},
             "complete": {"own": True}}
