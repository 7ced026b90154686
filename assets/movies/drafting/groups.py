"""Children that belong together, and the clips that hold them."""
from .blocks import ACTIONS, BARS, FIGURES, GROUPS, HEAD, Block, Series, Stack, above, beside
from .components import component, framed, icon, letters, sign_of
from .kinds import kind_of
from .layout import arrange, in_columns
from .source import Call
from .words import has, subject, text_role, words

PAD = 24

def blocks_of(node, centered):
    """Blocks of all children. Counted ones go together, figures with their names and icons, choices of one place on each
    other."""
    left, made = list(node.kids), []
    def take(*kids):
        for kid in kids:
            left.remove(kid)
    while left:
        kid = left[0]
        same = [other for other in left if stem(other) and stem(other) == stem(kid) and other.kind == kid.kind]
        partner = partner_of(kid, left)
        if len(same) > 1 and not (partner and kid.kind == "text"):
            take(*same)
            richest = max(same, key=lambda other: len(other.kids))
            first = same[0]
            first.kids, first.frames, first.like = richest.kids, richest.frames or first.frames, richest.like or first.like
            made.append(Series(block(first, node, False), same, centered))
        elif partner:
            take(kid, partner)
            made.append(pair(kid, partner, node, centered))
        else:
            take(kid)
            one = block(kid, node, centered)
            sign = sign_of(kid) if one.kind == "number" else None
            made.append(beside(sign, one, 10) if sign else one)
    return stacked(made, node.frames)

def stem(node):
    return node.name.rstrip("0123456789") if node.name[-1:].isdigit() else ""

def block(node, holder, centered):
    return component(node, holder, centered) or Group(node, holder)

def partner_of(kid, kids):
    """The text that an icon belongs to, as "energy_text" to "icn_energy", and the figure that a title names."""
    about = set(subject(kid.name)) - {"title", "header"}
    texts = [other for other in kids if other is not kid and other.kind == "text"]
    if kid.kind == "text":
        if not has(kid.name, "title", "header") and not any(other.name.startswith(kid.name + "_") for other in texts):
            return None
        figures = [other for other in texts if text_role(other.name)[0] in ("number", "time")]
        return next((other for other in figures if about and about <= set(subject(other.name))), None)
    if kid.kids or not has(kid.name, "icn", "icon") or len(kid.frames) > 3:
        return None
    alone = len(texts) == 1 and len(kids) == 2
    return next((other for other in texts if alone or about & set(subject(other.name))), None)

def pair(kid, partner, holder, centered):
    if kid.kind == "text":
        return above(letters(kid, holder, False, "label"), letters(partner, holder, False))
    return beside(icon(kid, holder, centered, 52), letters(partner, holder, False))

def stacked(blocks, labels):
    """Choices of one place: what bears the name of one of the frames, buttons for several kinds of money, pages of one
    build."""
    heads = {words(label)[0] for label in labels if "<" not in label and words(label)}
    def head(made):
        return next((word for word in words(made.name) if word in heads), None)
    named = [made for made in blocks
             if made.where == "flow" and made.kind not in ("icon", "number", "label", "time") and head(made)]
    monies = {word for made in blocks for word in words(made.name)} & MONEY
    places = {}
    for made in blocks:
        said = words(made.name)
        place = id(made)
        if made.kind == "speech":
            place = "speech"  # of many kinds, one at a time
        elif set(said) & MODES and made.where == "flow" and made.kind != "icon":
            place = made.kind, tuple(word for word in said if word not in MODES)
        if made.kind == "button" and made.label and not stem(made):
            place = made.kind, made.label  # several that say the same
        if len(named) > 1 and made in named:
            place = made.kind, [head(other) for other in named[:named.index(made)]].count(head(made))
        elif made.kind == "button" and set(said) & MONEY and monies == MONEY:
            place = tuple(word for word in said if word not in MONEY)
        elif isinstance(made, Group) and "card_anchor" in made.node.names():
            place = "page", said[0]
        places.setdefault(place, []).append(made)
    return [same[0] if len(same) == 1 else Stack(same) for same in places.values()]

MODES = {"ca", "cs", "sh", "vantor"}
MONEY = {"hc", "sc", "iap"}

class Group(Block):
    """A clip with children of its own. Within a window or page it stands in a shallow well."""

    def __init__(self, node, holder):
        self.node, name = node, node.name
        self.centered = has(name, "header", "title", "center", "content", "message")
        self.parts = blocks_of(node, self.centered)
        flow = [part for part in self.parts if part.where == "flow"]
        need = sum(part.w for part in flow) + PAD * max(0, len(flow) - 1)
        small = len(flow) <= 3 and need < 420 and not any(part.alone for part in flow)
        alone = len([kid for kid in holder.kids if kid.kids or kid.kind in ("text", "button")]) == 1 and kind_of(node.path) == "row"
        bare = alone or holder.name or small or has(name, "header", "footer", "content", "anim", "top", "bot")
        self.pad = 0 if bare or any(hasattr(part, "figure") for part in flow) else PAD
        band = FIGURES if small else GROUPS
        if has(name, "header", "top"):
            band = HEAD
        elif has(name, "footer", "bot", "bottom", "buttons"):
            band = ACTIONS
        super().__init__(name, "group", need if small else 480, 100, band, None, True, not small)

    def fit(self, w):
        flow = [part for part in self.parts if part.where == "flow"]
        line = not self.centered and in_columns(flow, w - 2 * self.pad)  # a name, and its figures at the right
        actions = [part for part in flow if part.band == ACTIONS]
        beside = len(actions) == 1 and w > 700 and any(part.band in (FIGURES, BARS) for part in flow)
        self.placed, height = line or arrange(self.parts, w - 2 * self.pad, self.centered, beside)
        return height + 2 * self.pad

    def calls(self, x, y, w, h):
        h = self.fit(w)
        ground = [Call("panel" if kind_of(self.node.path) == "screen" else "field", 0, 0, w, h)] if self.pad else []
        kids = ground + drawn(self.parts, self.placed, w, h, self.pad)
        return [Call("clip", self.node.name, x, y, kids=kids, size=(w, h), **framed(self.node))]

def drawn(parts, placed, w, h, left, top=None):
    """The calls of all parts, from the ground up."""
    top = left if top is None else top
    calls = [call for part in parts if part.where == "under" for call in part.calls(0, 0, w, h)]
    for part, x, y, width, height in sorted(placed, key=lambda item: (item[2], item[1])):
        calls += part.calls(x + left, y + top, width, height)
    return calls + [call for part in parts if part.where == "over" for call in part.calls(0, 0, w, h)]
