"""What lies over a 3D view or a map: groups in the corners that their names tell, round buttons under the thumb."""
import math

from .blocks import ACTIONS
from .components import framed, simple
from .groups import blocks_of, drawn
from .layout import arrange, shifted
from .source import Call
from .words import SIGNS, has, words

TOP, FOOT = 36, 1880          # of the screen
TABS = 1616                   # above chat and tabs
SIDES = {"hud_l": 40, "hud_r": 800}

def is_hud(node):
    return bool(node.names() & {"c_top", "c_bot", "hud_l", "hud_r", "map"})

def hud(node, frames):
    """Everything is drawn in its region; what has none stands under the top bar."""
    regions = [kid for kid in node.kids if kid.name in ("c_top", "c_mid", "c_bot", "hud_l", "hud_r")]
    rest = [kid for kid in node.kids if kid not in regions and kid.name != "map"]
    calls = [the_map(node.kid("map"))] if node.kid("map") else []
    node.kids = rest
    parts = blocks_of(node, True)
    placed, _ = arrange(parts, 1000)
    foot = min((y for part, _, y, _, _ in placed if part.band == ACTIONS), default=0)
    end = max((y + h for _, _, y, _, h in placed), default=0)
    placed = [item for item in placed if item[0].band != ACTIONS] + shifted(
        [item for item in placed if item[0].band == ACTIONS], TABS - 216 - end)
    calls += drawn(parts, placed, 1080, 1920, 40, 216 if foot or placed else 0)
    for kid in regions:
        calls.append(Call("clip", kid.name, 0, 0, kids=region(kid), size=(1080, 1920), lay=hangs(kid.name), **framed(kid)))
    return Call("symbol", 1080, 1920, kids=calls, **frames)

def the_map(node):
    """As a full-screen camera shows it: code scrolls and measures it by its children."""
    kids = [Call("anchor", kid.name, 0, 0, 1080, 1920, **({"hit": True} if has(kid.name, "collider") else {}))
            for kid in node.kids]
    return Call("clip", node.name, 0, 0, kids=kids, size=(1080, 1920), lay={"tall": True})

def hangs(name):
    return {"top": 0} if name == "c_top" else {"centerY": 0} if name == "c_mid" else {"bottom": 0}

def region(node):
    thumb = node.kid("buttons")
    calls = []
    if thumb:
        node.kids.remove(thumb)
        calls = [under_the_thumb(thumb)]
    side = SIDES.get(node.name)
    width = 240 if side else 1000
    parts = blocks_of(node, not side)
    placed, height = arrange(parts, width)
    top = {"c_top": TOP, "c_mid": 960 - height / 2}.get(node.name, (TABS if side else FOOT) - height)
    return drawn(parts, placed, 1080, 1920, side or 40, round(top)) + calls

def under_the_thumb(node):
    """The first button is the main one, the others stand round it."""
    buttons = [kid for kid in node.kids if kid.kind == "button"]
    others = [kid for kid in node.kids if kid not in buttons]
    x, y, calls = 760, 1580, []
    for i, kid in enumerate(buttons):
        size = 116 if i else 260
        turn = math.radians(165 + 105 * (i - 1) / max(1, len(buttons) - 2))
        middle = (x + 130 + 230 * math.cos(turn), y + 130 + 230 * math.sin(turn)) if i else (x + 130, y + 130)
        button = simple(kid, "round_button", size, size, ACTIONS, size, sign_of(kid.name), *(() if i else ("go",)), grow=False,
                        **looks_of(kid))
        calls += button.calls(round(middle[0] - size / 2), round(middle[1] - size / 2), size, size)
    node.kids = others
    parts = blocks_of(node, True)
    placed, _ = arrange(parts, 260)
    calls += drawn(parts, placed, 1080, 1920, x, 1850)
    return Call("clip", node.name, 0, 0, kids=calls, size=(1080, 1920), **framed(node))

def looks_of(node):
    content = node.kid("content")
    return {"looks": content.frames} if content and content.frames else {}

def sign_of(name):
    pictures = {"fire": "shoot", "swap": "swap_weapon", "ability": "focus", "reload": "reload", "zoom": "zoom"}
    return next((pictures.get(word) or SIGNS.get(word) for word in words(name) if word in pictures or word in SIGNS), "question")
