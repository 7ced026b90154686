"""The page of one piece of gear: what it does, which parts it needs, where these are found. Code stacks its blocks
in one list."""
from kit import *

movie = Movie("UI/Global_CardModal_GadgetEquip.swf")

STATS = [("Damage", "86", "+12", "damage"), ("Critical hits", "8%", "+3%", "critical"), ("Health", "640", "+80", "heart"),
         ("Reach", "4.5", "+0.6", "reach"), ("Fire guard", "20%", "+10%", "flame"), ("Speed", "1.2", "+0.1", "speed")]
MIDDLES = [176, 418, 660, 902]  # of four parts
PLACES = {1: [540], 2: [418, 662], 3: [298, 540, 782], 4: MIDDLES}  # of as many as there are

@movie.symbol
def Global_CardModal_GadgetEquip():
    room = clip("vignette", 0, 0, workshop(900),
                oval(-60, 120, 1200, 900, ["radial", "#FFC36B73", "#FFA94733", "#FFA04500"]),
                wide(900, 1800, ["#1A252C00", "#1A252CE6", "#141C22"]), size=(1080, 1920), hit=True)
    head = clip("header", 0, 156, canvas(62, 4, 956, 100),
                text("card_name_text", 111, 6, 858, 96, "head 72", DARK, sample="REINFORCED WELDING GOGGLES"),
                size=(1080, 110))
    rows = ["UI/Global_CardModal_GadgetEquip.swf:" + name for name in ("GadgetEquip_InfoLrg", "GadgetEquip_Parts",
                                                                       "GadgetEquip_Find")]
    return symbol(1080, 1920, room, list_area("scrollarea", 0, 276, 1080, 1644, rows=rows, grows={"top": 276, "bottom": 0},
                                              beside=-EVERYWHERE[0]), head)

def info(count):
    """The thing in its case under the lamp, its figures on both sides."""
    h = 640
    case = clip("info", 0, 0, display_case("frame", 360, 44, 360),
                clip("icn_gadget", 540, 206, only_sample(icon("goggles", 0, 0, 250)), size=(0, 0)),
                clip("info_top", 350, 420, rect(0, 0, 380, 60, "#0D1317B3", 30), icon("card_xp", 36, 30, 54),
                     text("componentlvl_txt", 66, 0, 300, 60, "main 42", sample="Card level 12"),
                     size=(380, 60)), size=(1080, 480))
    # Few figures stand beside the middle of the case.
    top = 52 if count > 2 else 156
    places = [(28 if i % 2 == 0 else 736, top + i // 2 * 124) for i in range(6)]
    stats = [narrow_stat(f"stat{i}", *places[i], 316, *of, **{"//first": "stat_new"}) for i, of in enumerate(STATS[:count])]
    others = [narrow_stat(f"stat{i}", *places[i], 316, show=False) for i in range(count, 6)]
    equip = clip("equip", 300, 494, clip("equip_box", 0, 0, rect(0, 10, 480, 100, "#0D1317B3", 20),
                                         icon("check", 60, 60, 70),
                                         text("equipped_txt", 110, 10, 350, 100, "head 56", "#B5E57F", "left middle",
                                              sample="EQUIPPED"), size=(480, 130), on="equipped"),
                 price_button("equipped_btn", -60, 0, 600, 130, "go", "EQUIP", "100", "war_coin", beside=True, on="equip"),
                 size=(480, 130),
                 frames=["equipped", "equip"], **{"//first": "equip"})
    # The floor on which all further blocks stand: it moves with them, and covers the wall.
    floor = group(0, 0, wide(624, 5, INK), wide(629, 1100, ["#2B3237", "#1B242A", "#141C22"]),
                  wide(1729, 12000, "#141C22"), spill=True, mouse=False)
    return symbol(1080, h, anchor("", 0, 0, 1080, h), floor, case, equip, clip("stats", 0, 0, stats, others, size=(1080, h)))

@movie.symbol
def GadgetEquip_Info():
    return info(2)

@movie.symbol
def GadgetEquip_InfoLrg():
    return info(6)

@movie.symbol
def GadgetEquip_Next():
    """What a worn piece turns into. Code ends the ground below the last figure."""
    h = 500
    case = clip("info", 0, 0, display_case("frame", 84, 124, 320),
                clip("icn_gadget", 244, 268, only_sample(icon("goggles", 0, 0, 220)), size=(0, 0), scale=0.88),
                clip("info_top", 448, 124, rect(0, 0, 548, 76, "#0D131799", 14), icon("card_xp", 44, 38, 54),
                     text("componentlvl_txt", 88, 0, 440, 76, "main 42", align="left middle", sample="Card level 12"),
                     size=(548, 76)), size=(1080, 444))
    stats = [narrow_stat(f"stat{i}", 448, 212 + i * 124, 548, *of, **({"//first": "stat_new"} if i < 2 else {"show": False}))
             for i, of in enumerate(STATS)]
    return symbol(1080, h, panel(40, 54, 1000, h - 62, 22, "ground", screws=True) | {"grid": [60] * 4}, case,
                  clip("stats", 0, 0, stats, size=(1080, h)), canvas(160, 16, 760, 84),
                  text("title", 209, 16, 662, 82, "head 56", DARK, sample="AFTER THE NEXT PROMOTION"))

@movie.symbol
def GadgetEquip_Best():
    return symbol(1080, 260, anchor("", 0, 0, 1080, 260), panel(40, 54, 1000, 160, 22, screws=True),
                  icon("check", 140, 134, 90), text("title", 210, 74, 780, 120, "head 56", LAMP, "left middle",
                                                   sample="THERE IS NONE BETTER"))

def section_arrow(y=0):
    """Points up at the part to which the block belongs: code moves it there."""
    parts = [f"part_{i}" for i in range(len(MIDDLES))]
    return clip("section_arrow", 540, y, group(0, 0, poly([(-30, 34), (0, 2), (30, 34)], INK),
                                               poly([(-21, 36), (0, 13), (21, 36)], STEEL_RIM), on=parts),
                frames=[*parts, "centred"], mouse=False, **{"//first": "centred"})

def parts_main(h, *kids, frames=()):
    """The part itself, how many there are, and the button that makes one."""
    primary = clip("part_primary", 92, 40, clip("frame", 0, 0, shadow(168, 168, 18), rect(0, 0, 168, 168, INK, 18),
                                                rect(4, 4, 160, 160, TONES["steel"].rim, 14),
                                                rect(4, 8, 160, 156, TONES["steel"].face, 14),
                                                rect(13, 16, 142, 138, INK, 9),
                                                rect(16, 19, 136, 132, ["radial", TONES["steel"].top, TONES["steel"].edge],
                                                     7), size=(168, 168)),
                   clip("icn_part", 84, 84, only_sample(icon("lining", 0, 0, 116)), size=(0, 0)), size=(168, 168))
    top = clip("info_top", 284, 48, text("componentlvl_txt", 0, 0, 390, 84, "main 42", align="left middle", lines=True,
                                         sample="Polished lens set"),
               text("componentnum_txt", 0, 86, 390, 60, "head 56", align="left middle", sample="0/1"), size=(390, 146))
    chart = clip("parts_chart", 0, 50, primary, top, price_button("upgrade_soft_btn", 690, 62, 306, 152, "yes", "CRAFT",
                                                                  "450", "war_coin"), kids, size=(1080, h - 90),
                 **({"frames": list(frames)} if frames else {}))
    return symbol(1080, h, anchor("", 0, 0, 1080, h), section_arrow(22), panel(40, 54, 1000, h - 62, 22, screws=True),
                  clip("parts_main", 0, 0, chart, canvas(300, 16, 480, 84),
                       text("title", 349, 16, 382, 82, "head 56", DARK, sample="PARTS NEEDED"), size=(1080, h)))

def shown_with(made, label):
    """Previews show the chart on this frame."""
    chart = next(kid for kid in next(kid for kid in made["kids"] if kid.get("clip") == "parts_main")["kids"]
                 if kid.get("clip") == "parts_chart")
    chart["//first"] = label
    return made

@movie.symbol
def GadgetEquip_BasePart():
    return parts_main(320)

@movie.symbol
def GadgetEquip_Parts():
    """Copper pipes lead from what is made to what it is made of."""
    frames = [f"parts_{count}" for count in PLACES]
    pipes = [group(0, 0, pipe([(176, 208), (176, 248), (places[0], 248), (places[-1], 248)], False),
                   [pipe([(x, 248), (x, 282)]) for x in places], on=label)
             for label, places in zip(frames, PLACES.values())]
    signs = [("plate", "12/10"), ("lining", "6/6"), ("grip", "9/8"), ("barrel", "1/2")]
    parts = []
    for i, (sign, count) in enumerate(signs):
        at = {label: {"at": [places[i] - 84, 284, 168, 226]} for label, places in zip(frames, PLACES.values())
              if i < len(places)}
        parts.append(clip(f"part_{i}", MIDDLES[i] - 84, 284, gear_slot("gear_slot", 0, 0, 168, sign),
                          text("partsnum_txt", -30, 172, 228, 50, "head 42", sample=count), size=(168, 226), keys=at,
                          on=list(at)))
    return shown_with(parts_main(596, pipes, parts, frames=frames), "parts_4")

@movie.symbol
def GadgetEquip_Find():
    """Code adds a row for each place below the heading."""
    collect = clip("raid_collect", 90, 28, text("txt", 36, 0, 828, 72, "head 56", align="left middle",
                                                sample="WHERE TO FIND IT"),
                   button("btn_collect", 614, 0, 250, 64, "go", "RAID", "head 42", show=False), size=(900, 80))
    # The arrow lies on the row above: a list scrolled to the block's upper edge doesn't show it.
    return symbol(1080, 130, panel(40, 0, 1000, 130, 22, "ground", screws=True) | {"grid": [60] * 4},
                  section_arrow(-36) | {"spill": True}, collect)
