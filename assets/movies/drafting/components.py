"""Which component of the kit a clip is, told from its name, its kind and its children."""
import re

from kit.fonts import text_width
from kit.icons import PICTURES

from .blocks import ACTIONS, BARS, FIGURES, GROUPS, HEAD, LIST, PICTURE, ROWS, TEXT, Block
from .kinds import is_list, kind_of, rows_for
from .source import Call, Raw
from .words import (ACTS, PICTURES_OF, PRICED, SIGNS, button_label, button_tone, has, picture_for, subject, text_role,
                    title_sample, words)

LENGTHS = {"pressed": 3, "released": 3, "flash": 12, "pulse": 20} | dict.fromkeys(
    """anim_in in open enter grow transitionIn fadein anim_out out close shrink transitionOut fadeout exit bump""".split(), 8)

def component(node, holder, centered):
    """Its block, or None for a clip that only holds others."""
    for rule in (letters, outcome, known, entry, area, reward, picture, listing, button, amount, small, note, wrapped, icon):
        if made := rule(node, holder, centered):
            return made
    return None

def framed(node):
    """The keyword for a clip's own labels, with a length where something moves."""
    frames = []
    for label in node.frames:
        if "<" in label or label in node.marks:
            continue
        length = LENGTHS.get(label, 1)
        inside = [mark for mark, section in node.marks.items() if section == label]
        frames.append(" ".join([label, *([str(length)] if length > 1 else []), *(f"{mark}@{length}" for mark in inside)]))
    return {"frames": frames} if frames else {}

def simple(node, function, w, h, band, *args, grow=True, alone=False, tall=False, kind="", order=0, **keys):
    """A component that takes its name and place, its width if it grows, and its height if it is `tall`. Children that it
    lacks are added for hand work."""
    def call(x, y, width, height):
        return Call(function, node.name, x, y, *((width,) if grow else ()), *((height,) if tall else ()), *args, **keys)
    made = call(0, 0, w, h).made()
    own = {section.split()[0] for section in made.get("frames", [])}
    labels = framed(node).get("frames", [])
    if not own and labels:
        keys["frames"] = labels
    more = {"frames": [label for label in labels if own and label.split()[0] not in own]}
    content = next((kid for kid in made.get("kids", []) if kid.get("clip") == "content"), None)
    wanted = node.kid("content")
    missing = [("content", lacking(wanted, content) if wanted and content else []), ("", lacking(node, made))]
    def draw(x, y, width, height):
        drawn = call(x, y, width, height)
        for inside, blocks in missing:
            if blocks:
                added = [part for block in blocks for part in block.calls(12, 8, block.w, block.h)]
                drawn = Call("also", kids=[drawn, *added], **({"inside": inside} if inside else {}))
        return Call("also", kids=[drawn], **more) if more["frames"] else drawn
    return Block(node.name, kind or function, w, h, band, draw, grow, alone, order)

def lacking(node, item):
    from .groups import block  # groups are made of components
    have = {kid.get("clip") or kid.get("text") or kid.get("name") for kid in item.get("kids", [])}
    return [block(kid, node, False) for kid in node.kids if kid.name not in have]

def samples(call):
    return Call("only_sample", kids=[call])

# ---- texts

STYLES = {
    "title": ("head 56", [], 60, HEAD), "time": ("head 42", [Raw("LAMP")], 48, FIGURES), "number": ("head 42", [], 48, FIGURES),
    "sentence": ("main 34", [], 92, TEXT), "label": ("main 34", [Raw("QUIET")], 44, TEXT),
}
NAMELESS = ("txt", "text", "label")  # texts whose clip says what they are

def letters(node, holder, centered, role=""):
    if node.kind != "text":
        return None
    guess, sample = text_role(holder.name if node.name in NAMELESS and holder.name else node.name, node.path,
                              kind_of(node.path) == "row")
    if role == "label":
        sample = " ".join(word for word in subject(node.name) if word not in ("title", "header")).capitalize()
    role = role or guess
    long = role == "sentence" and len(sample) >= 32
    if {"next", "prev"} <= holder.names() and node.name == "txt":
        role, sample = "title", title_sample(holder.name, node.path, False)
    elif role == "label" and has(holder.name, "header") and len(holder.kids) == 1:
        role, sample = "title", title_sample(node.name, node.path, False)
    font, color, height, band = STYLES[role]
    if role == "title" and (centered and has(holder.name, "header") or {"next", "prev"} <= holder.names()):
        def banner(x, y, w, h):
            return Call("banner", node.name, x, y, w, h, sample)
        return Block(node.name, "title", 420, 96, HEAD, banner, True)
    def draw(x, y, w, h):
        align = {} if centered and role != "number" else {"align": "left middle"}
        return Call("text", node.name, x, y, w, h, font, *color, **align, **({"lines": True} if long else {}), sample=sample)
    width = round(min(420, text_width(sample, font))) + 24
    return Block(node.name, role, width, height if long or role != "sentence" else 48, band, draw, band == HEAD or band == TEXT,
                 role == "sentence")

def wrapped(node, holder, centered):
    """A clip round a single text."""
    if len(node.kids) != 1 or node.kids[0].kind != "text":
        return None
    text = node.kids[0]
    inner = letters(text, node, centered)
    field = {"field": text.name} if text.name != "txt" else {}
    if inner.kind == "time":
        return simple(node, "time_left", 210, 52, FIGURES, grow=False, **field)
    def draw(x, y, w, h):
        if inner.kind == "title" and centered and has(node.name, "header"):
            return Call("clip", node.name, x, y, kids=inner.calls(0, 0, w, h), size=(w, h), **framed(node))
        align = {"align": "center middle"} if centered else {}
        _, sample = text_role(node.name if text.name in NAMELESS else text.name, node.path, kind_of(node.path) == "row")
        return Call("wrapped", node.name, x, y, w, h, STYLES[inner.kind][0], **align, sample=sample, **field, **framed(node))
    return Block(node.name, inner.kind, inner.w, inner.h, inner.band, draw, inner.grow, inner.alone)

# ---- clips that share their children with others of the game

def known(node, holder, centered):
    names, like = node.names(), node.like
    if like.startswith(("?GadgetEquipScreen.InfoPanelStat",
                        "?GlobalUI.setStatClip")) or {"statnum_text", "statnum_new_text"} <= names:
        return simple(node, "stat_row", 560, 64, ROWS, alone=True)
    if like.startswith("?VillagerScreenUtil.statClip"):
        return simple(node, "villager_stat", 170, 144, FIGURES)
    if like.startswith("?ProgressBarAdd"):
        return simple(node, "add_bar", 320, 52, BARS)
    if like.startswith("?ProgressBar"):
        return simple(node, "two_part_bar", 280, 44, BARS, sample="3/5")
    if like.startswith("?ButtonToggle") or {"l_btn", "r_btn"} <= names:
        return simple(node, "toggle", 296, 92, ACTIONS)
    if "gear_slot" in names and not node.kid("gear_slot").like:
        return simple(node, "gear_slot", 144, 144, FIGURES, grow=False, **({"button": True} if "gearSlotButton" in like else {}))
    if node.count:
        return simple(node, "counted", 144, 48, FIGURES, grow=False)
    if "star_0" in names or has(node.name, "stars") and not names:
        count = max(3, sum(name.startswith("star_") for name in names))
        return simple(node, "stars", 48 * count, 48, FIGURES, count, grow=False)
    if "strikethrough" in names:
        return simple(node, "price_tag", 240, 60, FIGURES, grow=False)
    if {"back_button", "forward_button", "current_option"} <= names:
        return selector(node)
    return None

def selector(node):
    """One of several, with its other buttons below."""
    title = {"title": "header"} if node.kid("header") else {}
    top = 148 if title else 104
    more = [component(kid, node, False) for kid in node.kids
            if kid.name not in ("back_button", "forward_button", "current_option", "header")]
    def draw(x, y, w, h):
        width = round((w - (len(more) - 1) * 12) / max(1, len(more)))
        kids = [call for i, part in enumerate(more) for call in part.calls(i * (width + 12), top + 12, width, part.h)]
        return Call("selector", node.name, x, y, w, kids=kids, **title)
    return Block(node.name, "selector", 560, top + (140 if more else 0), ROWS, draw, True, True)

# ---- what lies under or over everything else

def area(node, holder, centered):
    name = node.name
    def under(function, *args, where="under", **keys):
        """`args` may name the sizes: "w" and "h" stand for those of the whole."""
        def draw(x, y, w, h):
            sizes = {"w": w, "h": h, "right": w - 10, "corner": w - 40}
            return Call(function, *(sizes.get(arg, arg) for arg in args), **keys)
        return Block(name, "area", 0, 0, 0, draw, where=where)
    if node.kids or node.kind == "text":
        return None
    pressed = {"hit": True} if node.kind == "button" else {}
    if name == "bounds":
        return under("bounds", "w", "h")
    if name in ("_bounds", "_padding"):
        return under("anchor", name, 0, 0, "w", "h")
    if name == "clip" or has(name, "collider"):
        return under("anchor", name, 0, 0, "w", "h", hit=True)
    if name == "vignette":
        return under("vignette", name)
    if name == "cta":
        return under("use", name, "cta", "right", 10, where="over")
    if name in ("lock", "locked"):
        return under("icon", "lock", "corner", 40, 64, where="over", name=name)
    if "<rarity name>" in node.frames:
        return under("rarity_ground", name, 0, 0, "w", "h")
    if name == "rarity_bg":
        return under("rarity_ground", name, 0, 0, "w", "h", label="unit_stat_")
    if re.fullmatch(r"\w*_line|header_bg|overlay", name) and node.kind == "clip":
        return under("anchor", name, 0, 0, "w", 6)
    if re.fullmatch(r"bg\w*|\w*_bg|\w*[bB]ackground|gradient_\w+|base", name):
        if kind_of(node.path) == "screen" and not holder.name:
            return under("backdrop", name, **framed(node))
        return under("field", 0, 0, "w", "h", name=name, **framed(node), **pressed)
    if has(name, "mask"):
        return under("anchor", name, 0, 0, "w", "h")
    return None

# ---- places that code fills

def reward(node, holder, centered):
    names = node.names()
    if not re.fullmatch(r"(item|slot|reward|card|enemy|prize)_?\d+",
                        node.name) or names - {"card_anchor", "_anchor", "anchor", "amount", "frame", "txt"}:
        return None
    place = next((name for name in ("card_anchor", "anchor", "_anchor") if name in names), "card_anchor")
    keys = {} if place == "card_anchor" else {"holder": place}
    count = node.kid("amount") or node.kid("txt")
    if count:
        keys |= {"field": count.name, "sample": "x12"}
    if count and count.kind != "text":
        keys["inside"] = count.kids[0].name if count.kids else "txt"
    return simple(node, "reward_slot", 144, 212 if count else 164, FIGURES, 144, grow=False, **keys)

PEOPLE = ("portrait", "avatar", "card", "building", "kavel", "head", "questgiver", "ca", "cs", "sh", "worker", "render")

def picture(node, holder, centered):
    """The place of a card, a person or a building, or of a whole page."""
    name, names = node.name, node.names()
    inner = next(iter(names)) if len(names) == 1 else ""
    held = "anchor" in inner and has(name, "portrait", "card", "avatar", "deck", "slot", "unit")
    if not held and (names or not has(name, "anchor", "portrait", "avatar") or has(name, "icn", "icon")
                     or has(holder.name, "icn", "icon")):
        return None
    if has(name, "deck") or has(name, "card") and has(holder.symbol, "cards"):
        return Block(name, "cards", 960, 780, LIST, lambda x, y, w, h: [
            Call("anchor", name, x, y, w, h), samples(Call("sample_cards", x, y, w, h))], alone=True)
    if not held and not has(name, *PEOPLE):
        return simple(node, "anchor", 200, 120, ROWS if holder.name else LIST, alone=True, tall=True)
    w, h = (222, 314) if held or has(name, "card", "sh", "ca", "cs") else (200, 225)
    def draw(x, y, *size):
        if held:
            return Call("clip", node.name, x, y, kids=place(inner, 0, 0), size=(w, h), **framed(node))
        return place(node.name, x, y)
    def place(anchor, x, y):
        return [Call("well", x, y, w, h), Call("anchor", anchor, x, y, w, h), samples(likeness(node, x, y, w, h))]
    def figure(x, y, w, h):
        who = PORTRAITS[sum(map(ord, node.path)) % len(PORTRAITS)]
        stands = Call("figure_place", inner or node.name, 0 if held else x, 0 if held else y, w, h, who)
        return [Call("clip", node.name, x, y, kids=[stands], size=(w, h), **framed(node))] if held else [stands]
    made = Block(name, "picture", w, h, PICTURE, draw)
    made.figure = figure
    return made

PORTRAITS = ("guard", "scout", "welder", "medic", "warden")

def likeness(node, x, y, w, h):
    if has(node.name, "building", "kavel"):
        return Call("sample_building", x, y, w, h)
    who = PORTRAITS[sum(map(ord, node.path)) % len(PORTRAITS)]
    return Call("sample_person", x, y, w, h, who)

def listing(node, holder, centered):
    if not is_list(node):
        return None
    rows = rows_for(node.path, node.name, holder.name)
    return simple(node, "list_area", 400, 560, LIST, alone=True, tall=True, kind="scroll", **({"rows": rows} if rows else {}))

# ---- buttons

def button(node, holder, centered):
    name, said = node.name, words(node.name)
    inner = node.kid("content")
    names = node.names() | (inner.names() if inner else set())
    if node.kind != "button" and (not has(name, "btn", "button") or any("btn" in kid for kid in names)):
        return None
    if "tap_text" in names:
        return simple(node, "tap_to_continue", 760, 82, ACTIONS, grow=False, alone=True)
    sign = "next" if name == "next" else next((SIGNS[word] for word in said if word in SIGNS), "")
    if sign and ("txt" not in names or "arrow" in said) and not set(said) & {"upgrade", "map", "debug"}:
        return sign_button(node, "previous" if "prev" in said else sign)
    tone, label = button_tone(name), button_label(name, node.path)
    if holder.name in ("tabs", "preset_buttons") or has(name, "preset", "tab"):
        return simple(node, "tab", 150, 96, HEAD, 96, "TAB" if label in ("OK", "PRESET") else label)
    if set(said) & {"dbg", "debug", "tut", "test"}:
        return simple(node, "button", 240, 84, ACTIONS, 84, "steel", label, kind="debug")
    if set(said) & PRICED:
        tone = {} if tone in ("yes", "steel") else {"tone": tone}
        return simple(node, "price_button", 240, 140, ACTIONS, 140, **tone, sample=label, kind="button")
    act = next((ACTS[word] for word in said if word in ACTS), "")
    width = round(max(240, text_width(label, "head 56") + 72 + (82 if act else 0)))
    made = simple(node, "button", width, 128, ACTIONS, 128, tone, label, kind="button", **({"sign": act} if act else {}),
                  **label_keys(node, inner, tone))
    made.most, made.weight, made.label = 620, 1.6 if tone == "go" else 1, label
    return made

def sign_button(node, sign):
    order = {"previous": -1, "back": -1, "next": 1, "close": 2}.get(sign, 0)
    return simple(node, "icon_button", 104, 104, HEAD if order else ACTIONS, 104, sign, grow=False, order=order)

def label_keys(node, inner, tone):
    """Where code looks for the letters, and the faces beside the usual ones."""
    keys = {"fixed": True} if node.kid("txt") else {}
    for kid in inner.kids if inner else []:
        if kid.kind == "text" and kid.name != "txt":
            keys["field"] = kid.name
    looks = [look for look in (inner.frames if inner else []) if look not in ("active", "disabled", "selected")]
    return keys | ({"looks": dict.fromkeys(["active", *looks], tone) | {"disabled": None}} if looks else {})

# ---- amounts

def amount(node, holder, centered):
    names = node.names()
    if {"chunks", "progress_bar"} <= names:
        return simple(node, "health", 240, 26, BARS, alone=True)
    if "vp_nubbins" in names:
        return simple(node, "milestones", 400, 110, BARS, alone=True)
    if "left_half" in names:
        return simple(node, "halves", 120, 120, FIGURES, 120, 14, Raw('TONES["go"].face'), grow=False)
    if not node.gauge and not names & {"fillMask", "clipmask"} or any(kid.gauge for kid in node.kids):
        return None
    label = next((kid.name for kid in node.kids if kid.kind == "text"), "")
    keys = {"sample": "3/5"} if label else {"label": ""}
    if label not in ("", "txt"):
        keys["label"] = label
    if "fillMask" in names:
        keys["mask"] = "fillMask"
    return simple(node, "bar", 280, 44, BARS, **keys)

def small(node, holder, centered):
    """Little groups that recur."""
    names, name = node.names(), node.name
    if "rank_txt" in names and "<rarity name>" in node.frames:
        return simple(node, "rarity_word", 240, 56, FIGURES, grow=False)
    if "powernum_txt" in names:
        return simple(node, "power", 280, 100, FIGURES, grow=False)
    if names == {"objective_text", "star"}:
        return simple(node, "goal", 400, 68, ROWS, alone=True)
    if has(name, "objective") and names and names <= {"icn", "txt"}:
        return simple(node, "task", 400, 68, ROWS, alone=True)
    if len(node.kids) != 2:
        return None
    text = next((kid for kid in node.kids if kid.kind == "text"), None)
    sign = next((kid for kid in node.kids if kid.kind == "clip" and not kid.kids and has(kid.name, "icn", "icon", "anchor")),
                None)
    if not text or not sign or text_role(name if text.name in NAMELESS else text.name)[0] == "sentence":
        return None
    keys = ({"field": text.name} if text.name != "txt" else {}) | ({"holder": sign.name} if sign.name != "icn" else {})
    return simple(node, "money", 150, 52, FIGURES, grow=False, **keys)

def entry(node, holder, centered):
    """Something to type in."""
    if not has(node.name, "input") or node.kind == "text" or not node.kid("txt"):
        return None
    return simple(node, "entry", 480, 92, ROWS, 92, text_role(node.name, node.path)[1], alone=True)

def outcome(node, holder, centered):
    """How a battle ended."""
    if has(node.name, "ribbon") and node.kid("top"):
        lost = has(node.name, "defeat")
        return simple(node, "outcome_ribbon", 820, 132, HEAD, 132, "OVERRUN" if lost else "VICTORY", alone=True,
                      **({"tone": "steel"} if lost else {}))
    if node.name == "stars" and {"one", "two", "three"} <= set(node.frames):
        return Block(node.name, "stars", 620, 226, PICTURE, lambda x, y, w, h: Call("stars_won", node.name, x, y), alone=True)
    return None

def note(node, holder, centered):
    """What calls out."""
    said, text = words(node.name), next((kid for kid in node.kids if kid.kind == "text"), None)
    field = {"field": text.name} if text else {}
    kind = next((kind for word, kind in (("round", "calm"), ("square", "radio"), ("zombie", "growl")) if word in said), "")
    if text and kind:
        return simple(node, "speech", 560, 180, GROUPS, "Who is there?", *([kind] if kind != "calm" else []), tall=True,
                      **({} if text.name == "content" else field))
    if text and "ribbon" in said:
        tones = {"red": "no", "green": "yes", "yellow": "gold"}
        looks = {label: tones[label] for label in node.frames if label in tones}
        return simple(node, "flag", 120, 48, FIGURES, grow=False, **({"looks": looks} if looks else {}))
    if text and "sticker" in said:
        return Block(node.name, "sticker", 196, 196, FIGURES,
                     lambda x, y, w, h: Call("sticker", node.name, x + 98, y + 98, **field))
    return None

# ---- icons

def icon(node, holder, centered, size=64):
    """An icon that always stands there, or the place of one that code chooses."""
    if node.kids:
        return None
    if has(node.name, "ribbon"):
        return Block(node.name, "ribbon", 300, 60, HEAD, lambda x, y, w, h: Call("ribbon", x, y, 300, name=node.name))
    sign = picture_for(node.name, PICTURES, holder.name, node.symbol)
    looks = {label: picture_for(label, PICTURES, node.name, holder.name) for label in node.frames if "<" not in label}
    def draw(x, y, w, h):
        middle = x + size / 2, y + size / 2
        if looks:
            return Call("icon_states", node.name, *middle, size, looks)
        if has(node.name, "icn", "anchor", "ref"):
            return [Call("anchor", node.name, x, y, size, size), samples(Call("icon", sign, *middle, size))]
        return Call("icon", sign, *middle, size, name=node.name)
    return Block(node.name, "icon", size, size, FIGURES, draw)

def sign_of(node):
    """A fixed icon for a bare figure, if one says it well."""
    vague = ("amount", "stat", "currency", "icn")
    about = [word for word in subject(node.name) or words(node.name) if word not in vague]
    sign = next((PICTURES_OF[word] for word in about if word in PICTURES_OF), None)
    return sign and Block("", "icon", 48, 48, FIGURES, lambda x, y, w, h: Call("icon", sign, x + 24, y + 24, 48))
