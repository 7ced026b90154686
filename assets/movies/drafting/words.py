"""What the names in the game's code tell: words, pictures that fit, and texts to try a layout with."""
import re

VOCABULARY = """
accept accuracy achievement action active activity add age amount anchor area armor armour arrow assign attack
attempts author avatar award back badge bar base bg body bonus border bottom box btn building button buy cancel card
category chance change chapter chart check chest choose circle citizens civilian claim clan clip clock close collect
collection complete component confirm content contents continue cost count counter crate create crest cur currency
current damage date deck defeat desc descr descrip description detail details difficulty dna edit effect encounter end
enemies energy equip equipped event evo evolve faction fill filter find footer frame free fuel gear gem gems get gift
go guild hc hdr head header heal health hearts help hint hp icn icon info input item items join label left len level
levels list loader location lock locked log logo lvl main map mask max member members menu message min mission modal
money morale more multiple music name next no now num number objective occ offer ok old on open option owned panel
part parts pause people percent pic player points population popup portrait power prev preview price primary prize
profile progress promote promotion purchase quest quests quit rank rarity reason received refresh remaining rename
reply research resource result resume reward rewards ribbon right risk role round rules rush saving score search
select settings shop show skill skip slot special start stat state stats status stop store sub subheader submit
success survivor tab tag tap target team text ticket tickets tier time timer title top total train trash txt type unit
units unlock upgrade basic single mid gadget
use user username value victory video view vp wall warning wave weapon win worker xp yes zoom
""".split()
KNOWN = re.compile("|".join(sorted(VOCABULARY, key=len, reverse=True)))

def words(name):
    """"partsnum_txt" -> parts, num, txt"""
    found = []
    for piece in re.findall(r"[A-Z]+(?![a-z])|[A-Z]?[a-z]+", re.sub(r"<[^>]*>", "", name)):
        piece = piece.lower()
        parts = KNOWN.findall(piece)
        found += parts if "".join(parts) == piece else [piece]
    return found

def has(name, *wanted):
    return any(word in wanted for word in words(name))

KIND = {"txt", "text", "label", "btn", "button", "icn", "icon", "clip", "content", "shared", "anchor", "num", "ca", "cs", "sh",
        "gl", "global", "hud", "b", "t", "i", "w", "c"}  # say nothing about the matter

def subject(name):
    """The words that are left without "btn", "txt" and the like."""
    return [word for word in words(name) if word not in KIND]

# ---- texts

SAMPLES = {
    "username": "Raven", "clan": "Iron Lanterns", "guild": "Iron Lanterns", "member": "Mara", "role": "Captain",
    "position": "Captain",
    "desc": "Built half of the wall and sleeps beside it.", "message": "Three strangers stand outside. They carry medicine.",
    "narrative": "The shelves are bare, but something moves behind the counter.", "objective": "Destroy all three war rigs",
    "disclaimer": "One per player", "timestamp": "18:40", "location": "Old pharmacy", "unavailable": "Opens tomorrow",
    "received": "Received", "time": "2H 14M", "percent": "62%", "chance": "62%", "xp": "340/550", "tag": "[LAMP]",
    "energy": "86/120", "progress": "3/5", "health": "640", "members": "28/30",
    "attempts": "2/3", "rarity": "Rare", "rank": "3", "level": "12", "power": "1,320", "cost": "250", "price": "250",
    "saving": "-25%", "vp": "1,860", "points": "1,860", "score": "1,860", "ca": "12,480", "sh": "9,300", "cs": "860",
    "gem": "60", "age": "34", "num": "12", "amount": "250", "count": "12", "total": "1,320", "stat": "86", "value": "5x",
    "info": "Feeds twelve survivors a day.", "content": "The horde turns back towards the river.", "hp": "1,320", "ammo": "24/30",
    "upgrade": "280",
}
ALIASES = {"description": "desc", "descr": "desc", "descrip": "desc", "headername": "header", "hdr": "header",
           "subheader": "header", "remaining": "time", "timer": "time", "timeleft": "time", "timeremaining": "time",
           "cur": "amount",
           "current": "amount", "lvl": "level", "victory": "vp", "body": "desc", "warning": "message", "contextual": "message",
           "confirm": "message", "difficult": "message", "exposition": "message", "occinfo": "info", "unit": "card"}
NUMBERS = {"xp", "energy", "progress", "health", "attempts", "rank", "level", "power", "cost", "price", "saving", "vp", "points",
           "score", "gem", "age", "num", "amount", "count", "total", "members", "ca", "sh", "cs", "hp", "ammo",
           "stat", "value", "percent", "chance", "upgrade"}
SENTENCES = {"desc", "message", "narrative", "info", "content", "disclaimer", "objective"}

NAMES = {  # of things, by what a title or its symbol speaks of
    "building": "GREENHOUSE", "chapter": "THE RIVER ROAD", "mission": "THE DEAD MALL", "raid": "THE DEAD MALL",
    "pregame": "THE DEAD MALL", "postgame": "VICTORY",
    "victory": "VICTORY", "defeat": "OVERRUN", "vantor": "FOSTER LOCKE", "guild": "IRON LANTERNS", "clan": "IRON LANTERNS",
    "weapon": "NIGHT HERON", "armour": "PLATE VEST", "prize": "SUPPLY CRATE", "item": "FIELD KIT", "location": "OLD PHARMACY",
    "member": "MARA", "player": "RAVEN", "user": "RAVEN", "worker": "IVO", "civilian": "IVO", "survivor": "IVO", "card": "WELDER",
    "message": "MARA", "event": "NIGHT WATCH", "quest": "HOLD THE BRIDGE", "project": "A NEW WELL", "level": "FOOD COURT",
}
FORMS = {"global", "modal", "screen", "popup", "menu", "shared", "main", "confirm", "hdr", "header", "title", "subheader", "name",
         "component", "components", "management", "tab", "item", "row", "block", "section", "types", "info", "input",
         "control", "num", "text"}
SAID = {"pvp": "rivals", "gacha": "supplies", "tiered": "rewards", "spender": "", "fpp": "offer",
        "guild": "clan", "npc": "survivor",
        "xpadd": "level up", "vip": "rewards"}

def title_sample(name, path, of_row):
    """What a title reads: the name of the thing it speaks of, or what its window is for."""
    about = [ALIASES.get(word, word) for word in subject(name)]
    things = [word for word in about if word not in FORMS] or about
    if "name" in about or len(things) == 1:
        thing = next((NAMES[word] for word in things if word in NAMES), None)
        if thing:
            return thing
    own = [SAID.get(word, word) for word in about if word not in FORMS]
    if own:
        return " ".join(own).upper()
    file, _, symbol = path.partition(":")
    if "name" in about or of_row:
        said = [word for word in words(symbol) + words(file[3:-4]) if word in NAMES]
        thing = next((NAMES[word] for word in said if word not in ("item", "card")), NAMES[said[0]] if said else None)
        if thing:
            return thing
    return symbol_title(path)

def symbol_title(path):
    """What a window is for, from its name."""
    file, _, symbol = path.partition(":")
    for source in (symbol, file[3:-4]):
        said = [SAID.get(word, word) for word in subject(source) if word not in FORMS]
        if "".join(said):
            return NAMES.get(said[0]) if said[0] in ("pregame", "postgame") else " ".join(filter(None, said)).upper()
    return "NIGHT WATCH"

def text_role(name, path="", of_row=False):
    """(role, sample): title, time, number, sentence or label."""
    said = words(name)
    known = [ALIASES.get(word, word) for word in said]
    modes = {"ca", "sh", "cs"}
    if set(said) & modes and len(subject(name)):  # they tell whose this is, not what
        known = [word for word in known if word not in modes]
    for wanted, role in ((("time",), "time"), (("title", "header", "name"), "title"), (SENTENCES, "sentence"),
                         (NUMBERS, "number")):
        word = next((word for word in known if word in wanted), None)
        if word:
            return role, title_sample(name, path, of_row) if role == "title" else sample_of(known, word)
    return "label", next((SAMPLES[word] for word in known if word in SAMPLES), "") or " ".join(
        subject(name)).capitalize() or symbol_title(path).capitalize()

def sample_of(known, word):
    about = next((other for other in known if other in SAMPLES and other != "num"), word) if word in ("num", "amount") else word
    return SAMPLES[about]

# ---- buttons

TONES = {
    "go": """start next continue play attack upgrade promote evolve train raid begin confirm yes ok submit accept equip fight
             resume go research scavenge create use complete positive build""",
    "yes": "claim collect buy get purchase heal store shop",
    "no": "quit destroy",
}
# The next step of a screen, if it has several buttons of that tone.
MAIN = """start continue fight play begin resume promote submit accept yes positive create research scavenge train attack upgrade
          evolve equip build use complete confirm next""".split()
PRICED = {"buy", "cost", "hc", "sc", "iap", "hardbuy", "purchase", "price"}
SIGNS = {"prev": "previous", "close": "close", "back": "back", "backward": "previous", "forward": "next", "info": "info",
         "add": "plus", "rename": "pencil", "trash": "trash",
         "settings": "gear", "search": "search", "help": "help", "pause": "pause", "arrow": "next", "refresh": "recycling",
         "filter": "sort", "edit": "pencil"}
ACTS = {  # pictures on wide buttons
    "promote": "promote", "evolve": "evolve", "upgrade": "upgrade", "research": "research", "train": "training", "build": "build",
    "scavenge": "backpack", "heal": "medkit", "fight": "combat", "attack": "pvp", "quests": "quests", "citizens": "people",
    "deck": "combat", "store": "store", "shop": "store", "raid": "ticket", "location": "pin", "crest": "crest",
}

def button_tone(name):
    return next((tone for tone, verbs in TONES.items() if set(words(name)) & set(verbs.split())), "steel")

VERBS = {verb for verbs in TONES.values() for verb in verbs.split()} | {
    "sell", "rename", "recycle", "rush", "unlock", "leave", "manage", "save", "clear", "stats", "skip", "find", "select",
    "replay", "rerun", "reset", "refresh", "search"}
LABELS = {"positive": "YES", "negative": "NO", "rerun": "AGAIN", "action": "GO", "scrollto": "SHOW ME",
          "change username": "CHANGE NAME",
          "multiple": "BUY ALL", "upgradesc": "UPGRADE", "basic": "RAID", "crest browse": "CREST", "pve": "START",
          "equipped": "TAKE OFF", "next": "START",
          "init": ""}

VAGUE = {"popup", "tab", "soft", "alt", "right", "mid", "single", "left"}

def button_label(name, path=""):
    """What the button itself says, or else what its window is for."""
    said = [word for word in subject(name) if word not in PRICED | VAGUE]
    verbs = [word for word in said if word in VERBS]
    text = " ".join(verbs[:1] if verbs and not set(said) & {"dbg", "view"} else said)
    if text in LABELS:
        return LABELS[text]
    if text:
        return text.upper()
    window = next((word.upper() for word in words(path.split(":")[-1]) if word in VERBS), "")
    return window or ("BUY" if set(words(name)) & PRICED else "OK")

# ---- pictures

PICTURES_OF = {"hc": "gem", "sc": "coin", "vp": "trophy", "evo": "dna", "dna": "dna", "resource": "scrap", "worker": "people",
               "citizens": "people", "stat": "damage", "weapon": "rifle",
               "armour": "body_armor", "armor": "body_armor", "gadget": "goggles", "part": "parts", "component": "parts",
               "time": "clock", "timer": "clock", "fuel": "energy", "logo": "lantern",
               "reward": "crate", "result": "check", "rank": "trophy", "civilian": "people", "building": "town_hall",
               "trash": "trash", "checkbox": "check", "clan": "flag", "guild": "flag",
               "hp": "heart", "hearts": "heart", "health": "heart", "amount": "coin", "currency": "coin", "happiness": "happy",
               "level": "level_up", "gfx": "store", "ref": "medkit",
               "upgrade": "upgrade", "enemies": "skull", "players": "people", "leaderboards": "trophy", "prizes": "gift",
               "milestones": "flag",
               "offer": "gift", "accuracy": "targets", "ammo": "magazine", "crit_chance": "critical_chance",
               "crit_damage": "critical_damage", "crit_percentage": "critical",
               "skill_cooldown": "focus_cooldown", "skill_duration": "focus_duration", "population": "people",
               "occupied": "housing", "scavenging": "backpack", "relief_event": "relief",
               "building_locked": "lock", "movement_speed": "speed", "stun_chance": "stun", "reload": "reload",
               "ability": "ability", "swap": "swap_weapon", "fire": "shoot", "ph": "combat", "selected": "check",
               "item": "medkit", "prize": "gift", "gacha": "gem_chest", "chest": "crate", "mission": "flag", "map": "flag",
               "deck": "combat", "card": "card_power", "energy": "energy", "role": "ranged", "morale": "happy", "quest": "quests",
               "event": "daily", "store": "store", "project": "build", "research": "research", "wave": "waves",
               "gear": "vest", "location": "pin", "log": "quests", "tower": "town_hall", "arena": "flag", "king": "leader",
               "marker": "pin", "ca": "combat", "sh": "shooter", "cs": "city", "tag": "crest", "members": "people",
               "upgradesc": "coin", "relief": "relief", "shipment": "relief", "recycling": "recycling", "healing": "medkit"}

def picture_for(name, pictures, *around):
    """The icon that suits a name best: by two of its words, or by its last one that says anything. `around`: names of what
    holds it, asked when it says nothing itself."""
    said = words(name)
    for word in [f"{a}_{b}" for a, b in zip(said, said[1:])] + said[::-1]:
        for candidate in (word, PICTURES_OF.get(word), word.rstrip("s")):
            if candidate in pictures:
                return candidate
    return picture_for(around[0], pictures, *around[1:]) if around else "crate"
