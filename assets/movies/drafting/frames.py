"""The outside of a symbol: a window, a whole screen, the row of a list, an icon."""
from kit.icons import PICTURES

from .blocks import ACTIONS, LIST
from .components import framed
from .layout import arrange
from .groups import blocks_of, drawn
from .source import Call, function
from .wanted import note, tree
from .words import has, picture_for, words

SCREEN_TOP, SCREEN_END = 216, 1640  # between the top bar and the tabs

def draft(movie, symbol):
    node = tree(f"UI/{movie}.swf:{symbol}")
    frames = framed(node)
    if not node.kids:
        call = Call("symbol", 96, 96, kids=[Call("icon", picture_for(symbol, PICTURES), 48, 48, 96)], mid=True, **frames)
    elif node.names() == {"content"} and has(symbol, "btn", "button"):
        call = round_button(node, symbol)
    elif is_window(node, movie, symbol):
        call = window(node, frames)
    elif is_screen(node, symbol):
        call = screen(node, frames)
    else:
        call = row(node, 836 if has(movie, "Modal") else 1000, frames) or page(tree(f"UI/{movie}.swf:{symbol}"), frames)
    return function(symbol, call, note(f"UI/{movie}.swf:{symbol}"))

def round_button(node, symbol):
    """Stands in the world or over it."""
    looks = node.kids[0].frames
    return Call("as_symbol", kids=[Call("round_button", "", 0, 0, 120, picture_for(symbol, PICTURES),
                                        **({"looks": looks} if looks != ["active"] else {}))])

def is_window(node, movie, symbol):
    return node.kid("bounds") is not None and (has(movie, "modal") or not has(symbol, "item", "row", "section"))

WHOLE = {"vignette", "scrollarea", "scroll", "background", "gradient_bg", "c_top", "tab_anchor", "tapcontinue_btn"}

def is_screen(node, symbol):
    inner = wrapper(node)
    return bool(node.names() & WHOLE or words(symbol)[-1] in ("screen", "popup", "hub") or inner and is_screen(inner, symbol))

def wrapper(node):
    """The clip that holds all of a screen, if there is one."""
    return next((kid for kid in node.kids if kid.name in ("content", "anim") and kid.kids), None)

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
        return Call("symbol", 1080, 1920, kids=filled(node) + [held], **frames)
    return Call("symbol", 1080, 1920, kids=filled(node), **frames)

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
    return drawn(parts, placed, 1080, 1920, left, SCREEN_TOP)

def page(node, frames):
    """What fills most of a screen that has its own frame."""
    parts = blocks_of(node, True)
    placed, height = arrange(parts, 1000)
    return Call("symbol", 1080, height, kids=drawn(parts, placed, 1080, height, 40, 0), **frames)

def row(node, w, frames):
    """One of many in a list, with its buttons at the right; None for what is too tall for one."""
    pad = 20
    parts = blocks_of(node, False)
    placed, height = arrange(parts, w - 2 * pad, False, actions_right=True)
    if height > 420:
        placed, height = arrange(parts, w - 2 * pad, False)
    h = height + 2 * pad
    if h > 900:
        return None
    grounds = [Call("row", 0, 0, w, h, on=label, **ROW_LOOKS[label]) for label in node.frames if label in ROW_LOOKS]
    return Call("symbol", w, h, kids=(grounds or [Call("row", 0, 0, w, h)]) + drawn(parts, placed, w, h, pad), **frames)

ROW_LOOKS = {"odd": {}, "normal": {}, "even": {"odd": False}, "dark": {"odd": False}, "you": {"own": True},
             "complete": {"own": True}}
