"""The frame that code puts round the content of every window, 900 wide: title, close button, rim, and the dimmed screen
behind. Its face comes from the main background."""
from kit import *

movie = Movie("UI/Template_Modal.swf")

HEADER = 96  # above the frame's upper edge; the title hangs over it by 62 units more

def edge(w, h, top, thickness, color):
    """A strip along the inside of the rounded upper or lower edge."""
    r = 24
    left, right = ([(180, 270), (270, 360)] if top else [(180, 90), (90, 0)])
    y = 4 + r if top else h - 4 - r
    outer = arc(4 + r, y, r, r, *left, 8) + arc(w - 4 - r, y, r, r, *right, 8)
    inner = [(x, py + thickness) for x, py in reversed(outer)]
    return poly(outer + inner, color)

def rim():
    """Only an outline: the face lies below it. Corners keep their size when code makes it taller."""
    w, h = 896, 200
    screws = [screw(x, y) for x in (24, w - 24) for y in (25, h - 24)]
    return clip("frame", -3, 0, rect(-8, -4, w + 16, h + 22, None, 38, line=["#00000033", 14], spill=True),
                rect(0, 0, w, h, None, 28, ink=4), edge(w, h, True, 3, STEEL_RIM), edge(w, h, False, -4, "#18232A"), screws,
                size=(w, h), grid=[60, 60, 60, 60], hit=True)

def header():
    return clip("header", -450, 0, lamp(450, HEADER - 64, 1.15, 900) | {"mouse": False},
                canvas(120, HEADER - 46, 660, 108) | {"spill": True},
                text("modal_header_text", 169, HEADER - 44, 562, 104, "head 72", DARK, sample="OPEN THE GATE?", spill=True),
                icon_button("close_button", 826, HEADER - 36, 108, "close", share=0.56) | {"spill": True}, size=(900, HEADER))

@movie.symbol
def Template_Modal():
    content = clip("content", 0, -148, clip("bg", -450, HEADER, rim(), spill=False), clip("content_anchor", -450, HEADER),
                   header(), frames=["default"])
    moves = {"anim_in": {"scale": 0.92, "alpha": 0}, "anim_in.": {"scale": 1, "alpha": 1},
             "anim_out.": {"scale": 0.92, "alpha": 0}}
    fades = {"anim_in": {"alpha": 0}, "anim_in.": {"alpha": 1}, "anim_out.": {"alpha": 0}}
    sections = ["anim_in 8", "anim_out 6"]
    dark = clip("vignette", 0, 0, clip("", 0, 0, rect(0, 0, 1080, 1920, "#0A1015CC"),
                                       oval(-100, 300, 1280, 1320, ["radial", "#FFB45A40", "#FF9A3C1A", "#FF9A3C00"],
                                            spill=True), size=(1080, 1920), keys=fades), size=(1080, 1920), frames=sections)
    return symbol(1080, 1920, clip("vignette_container", 0, 0, dark, size=(1080, 1920)),
                  clip("content_container", 540, 960, clip("layout", 0, 0, content, keys=moves), frames=sections,
                       lay={"centerY": 0}))

@movie.symbol
def Content_Scrollarea():
    """A window that is one list; what doesn't fit is scrolled to."""
    return symbol(900, 744, bounds(900, 744), scroll("scrollarea", 32, 84, 836, 628))
