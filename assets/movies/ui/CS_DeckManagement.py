"""Everybody who lives here, or works in one building. Code stacks the rows of cards."""
from kit import *

movie = Movie("UI/CS_DeckManagement.swf")

@movie.symbol
def CS_DeckManagement():
    wall = group(0, 0, screen_ground("#2C3B44", "#1B2830", "#11191F"), planks("#0000001F"),
                 lamplight(540, 120, 900, 700), size=(1080, 1920), mouse=False)
    sign = clip("icn", 170, 0, circle(56, 52, 56, INK), circle(56, 52, 51, TONES["steel"].rim),
                circle(56, 52, 46, ["#4E616B", "#2A3942"]), only_sample(icon("people", 56, 52, 76)), size=(112, 112))
    head = clip("header", 0, 156, clip("bg", 0, 0, canvas(210, 0, 660, 104), size=(1080, 110)),
                text("txt", 300, 2, 500, 100, "head 72", DARK, sample="WATER TOWER"), sign,
                icon_button("button_arrow_prev", 40, 0, 104, "previous"),
                icon_button("button_arrow_next", 936, 0, 104, "next"), size=(1080, 110))
    return symbol(1080, 1920, press_stop(), wall, list_area("scrollarea", 0, 280, 1080, 1640,
                                              rows=["UI/ComponentsCards_shared.swf:Card_Worker_MedShort"],
                                              grows={"top": 280, "bottom": 0}), head)
