"""One building at a time: its name and rank, the way to the next one, and who lives there."""
from kit import *

movie = Movie("UI/BuildingInfo.swf")

@movie.symbol
def BuildingInfo():
    """Comes from below, over the dimmed city."""
    who = clip("subheader", 90, 380, well(0, 0, 900, 92), icon("people", 58, 46, 76),
               text("info_text", 116, 0, 764, 92, "main 42", align="left middle", sample="A roof for 4, of 8 in the whole city"),
               size=(900, 92))
    return symbol(1080, 1920, clip("vignette", 0, 0, rect(0, 0, 1080, 1920, INK + "66"), size=(1080, 1920), hit=True),
                  low_board(460, building_header("BUNKHOUSE", "city"), who,
                            text("desc_text", 90, 374, 900, 104, "main 42", lines=True, show=False,
                                 sample="Roofs for more people."),
                            clip("dialogue", 0, 0, clip("content", 0, 0, size=(1080, 470)), size=(1080, 470))),
                  frames=["open 8", "close 6 close_end@6"])
