"""A scavenger out in the ruins meets the dead: the scene, the log of what it brought, the way on."""
from kit import *
from kit import title
from kit.scenery import sides

movie = Movie("UI/CS_ScavengeEncounters.swf")

def log_item(name, y, w, sign, about, gain, reward, color="#B5E57F", h=82):
    """Five of them fit into the log."""
    top = h / 2 - 34
    icons = [clip("icn_result", 20, top, icon(sign, 32, 32, 64), size=(64, 64)),
             clip("icn_reward", w - 216, top, icon(reward, 32, 32, 64), size=(64, 64))]
    return clip(name, 0, y, row(0, 0, w, h), icons, text("log_txt", 104, 0, w - 336, h - 4, "main 34", align="left middle",
                                                         lines=True, sample=about),
                text("reward_txt", w - 142, 0, 126, h - 4, "head 56", color, "left middle", sample=gain), size=(w, h))

@movie.symbol
def Scavenge_LogItem():
    return as_symbol(log_item("", 0, 952, "food", "A crate of tins", "+24", "food"))

def ruins():
    """The street at dusk; the scavenger's lantern lights the nearest of the dead."""
    return [wide(-700, 2900, ["#22303A", "#1A252C", "#121A20"]),
            group(0, -330, title.evening(), spill=True),
            oval(60, 420, 960, 760, ["radial", "#FFE0A0A6", "#FFB45A40", "#FFA04000"]), sides(-700, 3320)]

def scavenger():
    """In previews only: the game shows the scene itself."""
    return only_sample(group(430, 690, title.scout(), scale=1.05), beam(560, 800, 684, 658, 62, ["#5F8F50", "#223A24"], ink=8),
                       circle(690, 646, 36, ["#C99660", "#7E5530"], ink=8), title.lantern(690, 630, 0.62))

def summary():
    """What the whole trip brought; lines without a text show only their amount."""
    lines = [("xp", "xp", "Experience", "+240", "xp"), ("sc", "coin", "Coins", "+1,150", "coin"),
             ("crate", "crate", "Found things", "+3", "crate")]
    sums = [log_item(f"scavenge_summary_{name}", i * 96, 952, sign, about, gain, reward, h=88)
            for i, (name, sign, about, gain, reward) in enumerate(lines)]
    thirds = [clip(f"scavenge_summary_csres{i + 1}", i * 322, 288, row(0, 0, 308, 88),
                   clip("icn_reward", 30, 12, icon(sign, 32, 32, 64), size=(64, 64)),
                   text("log_txt", 0, 0, 1, 1, "main 34", show=False), clip("icn_result", 0, 0, size=(64, 64), show=False),
                   text("reward_txt", 108, 0, 184, 84, "head 56", "#B5E57F", "left middle", sample=gain), size=(308, 88))
              for i, (sign, gain) in enumerate([("food", "+64"), ("water", "+30"), ("energy", "+12")])]
    return clip("scavenge_summaryitems", 24, 190, sums, thirds, size=(952, 376))

@movie.symbol
def CS_ScavengeEncounter():
    sections = ["init", "success", "fail", "summary"]
    found = [log_item("", i * 86, 952, *of) for i, of in enumerate([("food", "A crate of tins", "+24", "food"),
                                                                    ("villager_xp", "Kept a cool head", "+60", "xp"),
                                                                    ("horde", "A bite in the arm", "-1", "heart", POOR),
                                                                    ("backpack", "Under a seat", "+180", "coin")])]
    sign = clip("subheader", 0, 24, ribbon(0, 0, 520), text("headername_text", 24, 0, 440, 60, "head 56", DARK,
                                                            "left middle", sample="COLLECTED"), size=(520, 60))
    log = clip("log", 40, 1080, clip("bg_log", 0, 0, panel(0, 0, 1000, 640, 22), size=(1000, 640), hit=True), sign,
               text("subheader_txt", 540, 24, 430, 60, "main 34", LAMP, "right middle", sample="Encounter 3 of 5"),
               clip("narrative", 24, 92, text("txt", 0, 0, 952, 92, "main 34", align="left middle", lines=True,
                                              sample="They were asleep behind the trams. One tin rolled, and all of them woke."),
                    size=(952, 92)), scroll("scrollarea", 24, 196, 952, 428, only_sample(found), on=sections[:3]),
               only_on("summary", summary(), button("collect_btn", 160, 670, 680, 136, "go", "COLLECT", "head 72",
                                                    glow=True)),
               button("next_btn", 160, 670, 680, 136, "go", "SPEED UP", "head 72", sign="rush", on=sections[:3]),
               size=(1000, 806), frames=sections, lay={"bottom": 34})
    scene = clip("encounter", 0, 0, clip("mask", 0, 0, size=(1080, 1080)), anchor("render_anchor", 0, 0, 1080, 1080, lay={"tall": True}), scavenger(),
                 [rect(x, -700, w, 2620, fill, spill=True, mouse=False) for x, w, fill in
                  ((EVERYWHERE[0], 4 - EVERYWHERE[0], INK), (0, 90, [90, INK, INK + "00"]),
                   (990, 90, [90, INK + "00", INK]), (1076, 4 - EVERYWHERE[0], INK))],
                 group(0, 0, wide(880, 200, [INK + "00", INK]), wide(1080, 900, INK), size=(1080, 1920), lay={"tall": True}),
                 chip(548, 268, 456, 56), text("encounternum_txt", 558, 268, 436, 56, "main 34", LAMP, sample="Encounter 3 of 5"), size=(1080, 1080),
                 mouse=False)
    head = clip("header", 0, 156, canvas(210, 0, 660, 100), text("card_name_text", 260, 2, 560, 96, "head 72", DARK,
                                                                sample="MAXIMILIANA"), chip(76, 112, 456, 56),
                text("card_assign_text", 86, 112, 436, 56, "main 34", sample="Old tram depot"),
                not_in_previews([icon_button("btn_rename", 884, 0, 100, "pencil"),
                                 icon_button("button_arrow_prev", 40, 176, 92, "previous"),
                                 icon_button("button_arrow_next", 948, 176, 92, "next")]), size=(1080, 170))
    shade = [wide(-700, 1000, [INK, INK + "E6", INK + "00"]),
             group(0, 820, wide(0, 1800, [INK + "00", INK + "E6", INK, INK]), size=(1080, 1100),
                   lay={"bottom": 0})]
    content = clip("content", 0, 0, group(0, 0, ruins(), shade, mouse=False), scene, head,
                   group(0, 960, chip(336, 0, 408, 88), size=(1080, 88), lay={"bottom": 872}),
                   health("health", 366, 988, 348, 32, lay={"bottom": 900}), log, size=(1080, 1920))
    return symbol(1080, 1920, press_stop(), clip("clip", 0, 0, size=(1080, 1920)), content)
