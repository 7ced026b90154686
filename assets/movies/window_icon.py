"""What a desktop shows for the game's window: the lantern of its first page. The window opens before any movie can be played, so
this one is painted here."""
import io

import numpy
from PIL import Image, ImageChops, ImageDraw

from kit.items import rounded
from kit.title import lantern

SIDE = 128
FINE = 8  # dots across one that is kept

def corners(item):
    if "pts" in item:
        return list(zip(item["pts"][::2], item["pts"][1::2]))
    x, y, w, h = item["at"]
    return rounded([(x, y), (x + w, y), (x + w, y + h), (x, y + h)], item.get("r", 0))

def blend(colours, top, bottom):
    """From one height to the other, as wide as the picture."""
    stops = [[int(colour[i:i + 2], 16) for i in (1, 3, 5)] for colour in colours]
    at = numpy.linspace(top, bottom, len(stops))
    column = [numpy.interp(numpy.arange(SIDE * FINE), at, channel) for channel in zip(*stops)]
    return Image.fromarray(numpy.tile(numpy.stack(column, -1).astype(numpy.uint8)[:, None], (1, SIDE * FINE, 1)))

def window_icon():
    """A PNG file."""
    scale, left, top = SIDE * FINE / 344, -172, -13
    picture = Image.new("RGBA", (SIDE * FINE, SIDE * FINE))
    for item in lantern(0, 0)["kids"]:
        points = [((x - left) * scale, (y - top) * scale) for x, y in corners(item)]
        shape, edge = Image.new("L", picture.size), Image.new("L", picture.size)
        fill = item.get("poly") or item["rect"]
        ImageDraw.Draw(shape).polygon(points, int(fill[7:] or "FF", 16) if isinstance(fill, str) else 255)
        heights = [y for _, y in points]
        picture.paste(blend(fill if isinstance(fill, list) else [fill, fill], min(heights), max(heights)), mask=shape)
        if "line" in item:
            ink, width = item["line"]
            ImageDraw.Draw(edge).line(points + points[:2], 255, round(2 * width * scale), "curve")  # its outer half isn't seen
            picture.paste(ink, mask=ImageChops.multiply(shape, edge))
    out = io.BytesIO()
    picture.resize((SIDE, SIDE), Image.Resampling.LANCZOS).save(out, "png")
    return out.getvalue()
