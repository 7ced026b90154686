"""What is missing, on a map, and the places where it is found. Code adds the places below "bounds"."""
from kit import *

movie = Movie("UI/Global_CardModal_FindComponent.swf")

def map_sheet(x, y):
    """A torn map with a way to a cross."""
    edge = [(0, 14), (120, 0), (300, 12), (480, 2), (700, 10), (724, 150), (712, 290), (560, 300), (380, 290), (190, 302),
            (14, 292), (4, 160)]
    land = [poly([(40, 40), (190, 26), (230, 120), (120, 190), (30, 150)], "#B9C27A80"),
            poly([(520, 150), (690, 120), (690, 270), (560, 280)], "#B9C27A80"),
            poly([(300, 0), (350, 0), (420, 160), (380, 300), (330, 300), (370, 160)], "#86B8C999")]
    way = [circle(90 + i * 22, 210 - 40 * (i % 5) / 4 - i * 2, 4, "#B23A2A") for i in range(26) if not 10 <= i <= 14]
    cross = [beam(640, 90, 676, 126, 10, "#B23A2A"), beam(676, 90, 640, 126, 10, "#B23A2A")]
    return group(x, y, poly([(px, py + 12) for px, py in edge], "#00000066"), poly(edge, ["#F2E3BC", "#D3BC8A"], ink=5),
                 land, way, cross, rot=-1, mouse=False)

def way_on(name, sign, *kids, show=True):
    """What the player has of it stands below the map."""
    return clip(name, 0, 0, rect(64, 424, 772, 92, "#0D131799", 18), kids, size=(900, 520),
                **({} if show else {"//show": False}))

@movie.symbol
def Global_CardModal_FindComponent():
    h = 620
    part = way_on("info_component", "", clip("icn_component", 330, 136, display_case("frame", 0, 0, 240), size=(240, 240)),
                  clip("component_info", 84, 424, text("componentlvl_txt", 20, 0, 480, 92, "main 42", align="left middle",
                                                       sample="Polished lens set"),
                       text("componentnum_txt", 520, 0, 210, 92, "head 72", align="right middle", sample="9/12"),
                       size=(740, 92)), show=False)
    vial = [clip("card_evo_icon", 450, 250, size=(0, 0), show=False),
            clip("card_evo_icn", 450, 250, only_sample(icon("dna", 0, 0, 96)), scale=2.4),
            icon("go_there", 104, 471, 44), stars("evo_stars", 130, 449, 6, 44), add_bar("rank_bar", 404, 440, 416, 60, "gem", "14/20")]
    manual = way_on("info_dna", "", clip("card_xp_icn", 450, 250, only_sample(icon("card_manual", 0, 0, 96)), scale=2.4),
                    text("level_txt", 88, 424, 240, 92, "head 56", align="left middle", sample="Level 12"),
                    add_bar("xp_bar", 320, 440, 500, 60, "go", "340/550"), show=False)
    return symbol(900, h, bounds(900, h), map_sheet(88, 92), glow(450, 250, 420, 360, "#FFE9B0"), part,
                  way_on("info_dna_evo", "", vial), manual,
                  clip("raid_collect", 64, 536, text("txt", 4, 0, 700, 64, "head 56", align="left middle",
                                                     sample="WHERE TO FIND IT"), size=(772, 64)))
