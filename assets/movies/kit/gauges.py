"""What shows an amount: bars, rings, counters, stars, sliders."""
import math

from kit.buttons import knob, plus_button
from kit.colors import *
from kit.items import *
from kit.symbols import use

def filling(w, h, tone):
    """The body of a bar."""
    t, r = TONES[tone], h / 2
    return [rect(0, 0, w, h, t.rim, r), rect(0, 3, w, h - 3, t.face, r)]

def shine(inner, h, section, length, shown):
    """Light on a bar, as long as the bar is full."""
    def place(share):
        return {"at": [16, 11, max(0, round(inner * share - 20, 1)), round(h * 0.26, 1)]}
    begins = min(length - 1, math.ceil(length * 20 / inner))
    item = rect(*place(1)["at"], "#FFFFFF4D", 4, mouse=False)
    return item | {"keys": {section: place(0), f"{section}+{begins}": place(0), section + ".": place(1)},
                   "//keys": {section: place(shown), section + "+1": place(0)}}

def trough(w, h):
    return [rect(0, 0, w, h + 3, "#FFFFFF24", h / 2, spill=True), rect(0, 0, w, h, INK, h / 2),
            rect(4, 5, w - 8, h - 8, WELL, h / 2 - 4)]

def gauge(name, x, y, w, h, *kids, tone="go", frames=("init 100=",), mask="clipmask", fill=None, ground=True, behind=(),
          shown=0.62, **keys):
    """A clip whose frames run from empty to full: the window slides over the filling and keeps its round end. Kids lie
    above the filling. Previews show it filled to the share `shown`."""
    inner, ih = w - 12, h - 12
    section, length = longest(frames)
    least = ih / 2  # narrower, the two round ends would cut each other
    held = math.ceil(length * least / inner)
    places = {section: {"at": [6 - inner, 6]}, section + ".": {"at": [6, 6]}}
    if length > 2 * held:
        places |= {f"{section}+{at}": {"at": [6 - inner + least, 6]} for at in (1, held)}
    window = clip(mask, 6 - inner, 6, rect(0, 0, inner, ih, "#fff", ih / 2), spill=True, keys=places)
    window["//keys"] = {section: {"at": [6 - inner * (1 - shown), 6]}, section + "+1": places.get(section + "+1", places[section])}
    return clip(name, x, y, trough(w, h) if ground else None, behind,
                clip("fill", 6, 6, fill or filling(inner, ih, tone), mask=mask), window,
                None if fill else shine(inner, ih, section, length, shown), kids, size=(w, h), frames=list(frames), **keys)

def longest(frames):
    """The section over which a gauge fills."""
    lengths = {}
    for section in frames:
        label, *length = section.rstrip("*>=").split()
        lengths[label] = int(length[0]) if length else 1
    return max(lengths.items(), key=lambda item: item[1])

def gain(w, h, shown):
    """Behind a filling: how far it will soon reach."""
    return gauge("gain", 0, 0, w, h, fill=[rect(0, 0, w - 12, h - 12, TONES["yes"].side, h / 2 - 6)], ground=False, shown=shown)

def bar(name, x, y, w, h=44, tone="go", sample="", label="txt", font="head 34", **keys):
    """A gauge with a number at its end."""
    number = text(label, 18, 0, w - 36, h, font, align="right middle", edge=INK, sample=sample) if label else None
    return gauge(name, x, y, w, h, number, tone=tone, **keys)

def two_part_bar(name, x, y, w, h=44, tone="go", sample="", **keys):
    """The game's `ProgressBar`: "bar" has a look for switched off, "txt" becomes a large and a small number, which stand
    on the field's lower edge."""
    off = clip("bar", 0, 0, rect(6, 6, w - 12, h - 12, "#10181DB3", h / 2 - 6, on="inactive"), frames=["active", "inactive"])
    number = text("txt", 18, h / 2 - 22, w - 36, 44, "head 32", align="right bottom", edge=INK, sample=sample)
    return gauge(name, x, y, w, h, off, number, tone=tone, **keys)

def add_bar(name, x, y, w, h=52, tone="yes", sample="340/550", **keys):
    """The game's `ProgressBarAdd`: with a button to give more."""
    made = two_part_bar(name, x, y, w - 64, h, tone, sample, **keys)
    made["kids"].append(plus_button("add_btn", w - 52, (h - 52) / 2, 52, dot=True))
    return made | {"at": [x, y, w, h]}

# ---- rings

def half_ring(name, size, width, start, fill, turn, shown):
    """Half of a ring, clockwise from `start`. Its frames run from full to empty: half a disc turns away before it."""
    r = size / 2
    band = ring(r, r, r, width, start, start + 180, fill)
    disc = poly(arc(0, 0, r + 4, r + 4, start, start + 180, 24), "#fff")
    mask = clip("_mask", r, r, disc, spill=True, keys={"init.": {"rot": turn}})
    mask["//keys"] = {"init": {"rot": turn * (1 - shown)}, "init+1": {"rot": 0}}
    return clip(name, 0, 0, clip("_masked", 0, 0, band, mask="_mask"), mask, frames=["init 50="])

def halves(name, x, y, size, width, fill, wait=False, shown=0.65, **keys):
    """The game's `RadialFillBar`, which fills its "left_half" first: here clockwise from the top, so that half lies at the
    right. With `wait` it shows a time to come instead, which runs out like a clock. Previews show it filled to the share
    `shown`."""
    first, second, turn = (90, 270, 180) if wait else (270, 90, -180)
    return clip(name, x, y, half_ring("left_half", size, width, first, fill, turn, min(1, 2 * shown)),
                half_ring("right_half", size, width, second, fill, turn, max(0, 2 * shown - 1)),
                size=(size, size), **keys)

def radial(name, x, y, size, width, fill, shown=0.7, **keys):
    """A ring of 100 frames that fills clockwise from the top (`UIUtil::initRadialProgressBar`)."""
    r = size / 2
    kids = []
    for half, start, begin, end in (("r", -90, 0, 50), ("l", 90, 50, 99)):
        turn = {"init": {"rot": -180}} | ({f"init+{begin}": {"rot": -180}} if begin else {}) | {f"init+{end}": {"rot": 0},
                                                                                                "init.": {"rot": 0}}
        now = {"init": {"rot": -180 * (1 - max(0, min(1, (shown * 100 - begin) / 50)))}, "init+1": {"rot": 0}}
        kids += [clip("masked_" + half, 0, 0, ring(r, r, r, width, start, start + 180, fill), size=(size, size),
                      mask="mask_" + half),
                 clip("mask_" + half, r, r, poly(arc(0, 0, r + 4, r + 4, start, start + 180, 24), "#fff"), spill=True,
                      keys=turn) | {"//keys": now}]
    return clip(name, x, y, kids, size=(size, size), frames=["init 100="], **keys)

# ---- counters

def counter_ground(w, h=60):
    return [rect(10, 3, w - 10, h + 2, "#00000059", h / 2, spill=True), rect(8, 0, w - 8, h, INK, h / 2),
            rect(12, 4, w - 16, h - 8, ["#1C282F", "#2A3942"], h / 2 - 4), rect(34, h - 7, w - 68, 2, "#FFFFFF1F")]

def stars(name, x, y, count=5, size=48, gap=0.98, **keys):
    """Children star_0, star_1 ... that code sends to star_full, star_fill, star_pending or star_empty."""
    of = "small_star_states" if size < 40 else "star_states"
    return clip(name, x, y, [use(f"star_{i}", of, size / 2 + i * size * gap, size / 2, scale=round(size / 96, 3))
                             for i in range(count)], size=(round(size * (1 + (count - 1) * gap)), size), **keys)

def slider(name, x, y, w, h=72, tone="go", shown=0.55, **keys):
    """A gauge that the finger moves: the whole height takes presses."""
    r, thin = h / 2, 30
    top = (h - thin) / 2
    inner = w - 12
    def moving(y):
        """From one end to the other; previews begin on the way."""
        start = {"at": [r, y]}
        now = {"at": [r + (w - h) * shown, y]}
        return {"keys": {"init": start, "init.": {"at": [w - r, y]}}, "//keys": {"init": now, "init+1": start}}
    window = clip("clipmask", 0, 0, rect(6 - inner, top + 6, inner, thin - 12, "#fff", 9), spill=True, **moving(0))
    return clip(name, x, y, group(0, top, trough(w, thin)),
                clip("fill", 6, top + 6, filling(inner, thin - 12, tone), rect(10, 5, inner - 20, 4.7, "#FFFFFF4D", 2),
                     mask="clipmask"), window,
                group(0, 0, knob(h), **moving(r)), size=(w, h),
                frames=["init 100="], hit=True, **keys)

def health(name, x, y, w, h=26, most=10, **keys):
    """A villager's health. `chunks` has a frame for each number of points that make it whole."""
    chunks = [item | {"on": f"of{count}"} for count in range(1, most + 1) for item in
              [rect(round(w / count * i) - 2, 4, 4, h - 8, INK) for i in range(1, count)]]
    later = gauge("alt_fill", 0, 0, w, h, tone="yes", ground=False)
    return clip(name, x, y, gauge("progress_bar", 0, 0, w, h, tone="no", behind=[later]),
                clip("chunks", 0, 0, chunks, size=(w, h), frames=[f"of{count}" for count in range(1, most + 1)]), size=(w, h),
                **keys)
