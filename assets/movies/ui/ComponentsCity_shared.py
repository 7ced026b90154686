"""What several screens of the city show: the round buttons of a building, a villager in a list."""
from kit import *
from models.buildings import BUILDINGS

movie = Movie("UI/ComponentsCity_shared.swf")

def action(name, signs, tone="steel", say=None, key=None, share=0.62, more=()):
    """One thing to do with the selected building; its middle is the registration point. `signs`: a picture for each look.
    Below stands what code tells about it, or what it is for. "locked" is grey and tells what is missing; "done" is steel,
    where nothing is left to do."""
    size, w, h = 132, 156, 46
    made = round_button("", 0, 0, size, next(iter(signs.values())), tone, share, looks=(*signs, "disabled"))
    content = next(kid for kid in made["kids"] if kid.get("clip") == "content")
    content["kids"] = [kid for kid in content["kids"] if "of" not in kid]
    for look, of in (("locked", TONES["off"]), ("done", TONES["steel"])):
        if look in signs:
            content["kids"] += [oval(4, 4, size - 8, size - 8, of.rim, on=look), oval(4, 7, size - 8, size - 11, of.face, on=look)]
    content["kids"] += [icon(of, size / 2, size / 2, size * share, on=look) for look, of in signs.items()]
    content["kids"].append(icon(next(iter(signs.values())), size / 2, size / 2, size * share, on="disabled", alpha=0.45))
    told = [look for look in signs if look != "timeoff"]
    x, y = (size - w) / 2, size - 22
    content["kids"] += [rect(x, y, w, h, INK, 14, on=told, spill=True), rect(x + 4, y + 4, w - 8, h - 8, PANEL, 11, on=told, spill=True)]
    words = {"say": say, "key": key} if say else {"sample": "2/3"}
    said = [look for look in told if look != "locked"]
    content["kids"].append(text("" if say else "txt", x + 6, y + 1, w - 12, h - 2, "head 34", on=said, spill=True, **words))
    if "locked" in signs:
        content["kids"].append(text("txt", x + 6, y + 1, w - 12, h - 2, "head 34", QUIET, on="locked", spill=True, sample="8 people"))
    content["kids"] += more
    movie.symbols[name] = as_symbol(made) | {"mid": True}

TIMES = {"timeoff": "rush", "timeon": "rush", "timedone": "check"}
action("btn_HUDCircle_Info", {"active": "storage"}, share=0.46)
action("btn_HUDCircle_Occupied", dict.fromkeys(("empty", "occupied"), "people"))
action("btn_HUDCircle_Population", dict.fromkeys(("pop_0", "pop_1", "pop_2", "pop_3"), "people"))
action("btn_HUDCircle_Rush", TIMES, tone="go")
action("btn_HUDCircle_Time", {"timeoff": "clock", "timeon": "clock", "timedone": "check"})
action("btn_HUDCircle_Upgrade", {"upgrade": "upgrade", "max": "check"})
action("btn_HUDCircle_Trash", {"active": "trash"}, say="CLEAR", key="city_action_clear")
action("btn_HUDCircle_CA", {"active": "combat"}, tone="go", say="BATTLE", key="city_action_battle")
action("btn_HUDCircle_SH", {"active": "shooter"}, tone="go", say="HUNT", key="city_action_hunt")
# When the next of those who are out will be back.
action("btn_HUDCircle_Scavenging", {"upgrade": "backpack"}, tone="go", say="SEARCH", key="city_action_search",
       more=[clip("back_in", -12, 154, rect(0, 0, 156, 46, INK, 14), rect(4, 4, 148, 38, WELL, 11), icon("clock", 26, 23, 34),
                  text("txt", 44, 1, 106, 44, "head 34", LAMP, sample="12:40"), size=(156, 46), spill=True)])
action("btn_HUDCircle_Quests", {"active": "quests"}, say="PROJECTS", key="city_action_projects")
action("btn_HUDCircle_Research", {"upgrade": "research", "locked": "lock", "done": "research"}, tone="go", say="RESEARCH", key="city_action_research")
action("btn_HUDCircle_ReliefEvent", {"active": "relief"}, tone="go", say="HELP", key="city_action_help")

for model in BUILDINGS:
    movie.symbols[model] = symbol(248, 218, building(model, 248, 218), mid=True)

@movie.symbol
def IconBuildingLocked_shared():
    """What can't be built or learned yet: its plan, in the dark; the padlock over it is the row's."""
    return symbol(96, 96, icon("blueprint", 48, 48, 96, alpha=0.45), mid=True)

@movie.symbol
def Worker_shared():
    """A villager in the list of those who could work here; his picture can be dragged."""
    w, h = 1000, 210
    ground = rarity_ground("rarity_bg", 14, 14, 172, 182, label="unit_stat_")
    def stat(name, i, sign):
        return clip(name, 476 + i % 2 * 136, 104 + i // 2 * 48, icon(sign, 20, 20, 40),
                    text("primary", 46, 0, 48, 40, "head 34", align="left middle", sample="14"),
                    text("secondary", 90, 0, 44, 40, "head 26", "#B5E57F", "left middle", sample="+3"), size=(130, 44),
                    frames=["init", "highlight"])
    info = clip("worker_info", 0, 0, row(0, 0, w, h), ground, only_sample(sample_person(14, 14, 172, 182, "welder")),
                text("worker_name_text", 210, 14, 420, 60, "head 56", align="left middle", sample="IVO"),
                text("building_text", 210, 72, 260, 40, "main 28", QUIET, "left middle", sample="Power house"),
                clip("hearts", 210, 122, health("", 0, 0, 230, 30)["kids"], size=(230, 30)), stars("rank", 210, 160, 5, 36),
                [stat(f"stat_{row_}", i, sign)
                 for i, (row_, sign) in enumerate(zip("abcd", ("strength", "craft", "wits", "luck")))],
                button("action_btn", 770, 44, 210, 120, "go", "ASSIGN", "head 42"), size=(w, h))
    return symbol(w, h + 12, info, anchor("AvatarClickDrag", 14, 14, 172, 182, hit=True))
