"""Movies and their symbols, and the parts that all movies take from "UI/Kit.swf" instead of drawing them again."""
from kit.colors import *
from kit.items import *

class Movie:
    """One movie file. Functions with @movie.symbol draw its symbols and give them their names."""

    def __init__(self, file):
        self.file = file
        self.symbols = {}

    def symbol(self, function):
        self.symbols[function.__name__] = function()
        return function

def symbol(w, h, *kids, **keys):
    """A symbol's own clip; `mid` puts its registration point into the middle of this box."""
    return {"at": [0, 0, w, h]} | keys | {"kids": list(flat(kids))}

def as_symbol(item):
    """A component as a symbol of its own."""
    return {key: value for key, value in item.items() if key != "clip"}

def use(name, of, x, y, **keys):
    """An instance of a symbol, of this movie or of the kit."""
    return {"of": of} | ({"name": name} if name else {}) | {"at": [round(x, 1), round(y, 1)]} | keys

def also(item, *kids, inside="", frames=()):
    """The same clip with more children, or with more in one of its children, and with more frames."""
    if frames:
        item["frames"] = [*item.get("frames", []), *frames]
    holder = next(kid for kid in item["kids"] if kid.get("clip") == inside) if inside else item
    holder["kids"].extend(flat(kids))
    return item

def icon(of, x, y, size=64, name="", **keys):
    """Its middle stands at x, y."""
    return use(name, of, x, y) | ({"scale": round(size / 96, 3)} if size != 96 else {}) | keys

def icon_states(name, x, y, size, states, **keys):
    """One clip that shows another icon on each frame: {label: icon}."""
    return clip(name, x - size / 2, y - size / 2,
                [icon(of, size / 2, size / 2, size, on=label) for label, of in states.items()], size=(size, size), mid=True,
                frames=list(states), **keys)

def fades(opening="", closing=""):
    """`keys` by which an item comes in one section and goes in another."""
    return ({opening: {"alpha": 0}, opening + ".": {"alpha": 1}} if opening
            else {}) | ({closing: {"alpha": 1}, closing + ".": {"alpha": 0}} if closing else {})

def scroll(name, x, y, w, h, *kids, grows=None, beside=0, **keys):
    """A window over a long list. Code fills "contents". `beside`: how much of what stands out at its sides is seen."""
    return clip(name, x, y, {"clip": "clip", "at": [-beside, 0, w + 2 * beside, h], "hit": True} | ({"lay": grows} if grows else {}),
                clip("contents", 0, 0, kids, spill=True), size=(w, h), **keys)
