"""What a symbol is as a whole: a window, a screen, the row of a list, an icon."""
from functools import cache

from .wanted import symbols_of, tree
from .words import has, words

WHOLE = {"vignette", "scrollarea", "scroll", "background", "gradient_bg", "c_top", "tab_anchor", "tapcontinue_btn"}

@cache
def kind_of(path):
    movie, symbol = path[3:].split(".swf:")
    node = tree(path)
    if not node.kids:
        return "icon"
    if node.names() == {"content"} and has(symbol, "btn", "button"):
        return "round"
    if node.kid("bounds") is not None and (has(movie, "modal") or not has(symbol, "item", "row", "section", "message")):
        return "window"
    return "screen" if is_screen(node, symbol) or node.kid("map") or node.kid("hud_l") else "row"

def is_screen(node, symbol):
    inner = wrapper(node)
    return bool(node.names() & WHOLE or words(symbol)[-1] in ("screen", "popup", "hub") or inner and is_screen(inner, symbol))

def wrapper(node):
    """The clip that holds all of a screen, if there is one."""
    return next((kid for kid in node.kids if kid.name in ("content", "anim") and kid.kids), None)

SHOWN_ALONE = ("tooltip", "notification", "popup", "animation", "reward", "dialogue", "alert", "marker", "panel")
LISTED = {"chat": "message", "log": "log", "member": "member", "guild": "guild", "location": "location"}

def rows_for(path, *names):
    """The rows that a list in this symbol most likely shows: those that bear its name, or else those that bear no other's.
    `names`: of the list and of the clips round it."""
    movie, symbol = path[3:].split(".swf:")
    others = [other for other in symbols_of(movie) if other != symbol]
    rows = [other for other in others if kind_of(f"UI/{movie}.swf:{other}") == "row" and not has(other, *SHOWN_ALONE)]
    own = [row for row in rows if row.startswith(symbol)]
    wanted = [LISTED[word] for name in names for word in words(name) if word in LISTED]
    for word in wanted:
        own = own or [row for row in rows if has(row, word)]
    free = [row for row in rows if not any(row.startswith(other) for other in others if other != row)]
    return [f"UI/{movie}.swf:{row}" for row in own or free]

@cache
def row_width(path):
    """As wide as the list that shows it: those of windows are narrower, and those within a panel."""
    movie = path[3:].split(".swf:")[0]
    for symbol in symbols_of(movie):
        whole = f"UI/{movie}.swf:{symbol}"
        for names in lists_in(tree(whole)):
            if path in rows_for(whole, *names):
                inside = [name for name in names[1:] if name and name not in ("anim", "content")]
                return 812 if kind_of(whole) == "window" else 952 if inside else 1000
    return 812 if has(movie, "modal") else 1000

def lists_in(node, *around):
    """The names of each list and of what holds it."""
    for kid in node.kids:
        if is_list(kid):
            yield kid.name, *around
        yield from lists_in(kid, kid.name, *around)

def is_list(node):
    named = "contents" in node.names() or node.like.startswith("?ScrollArea") or has(node.name, "scrollarea", "scroll")
    return node.kind == "clip" and node.name != "map" and (named or node.name == "member_list")
