"""The one picture that colours everything: 64 ramps from cold shadow to warm light.

A face picks a ramp by name and a place on it by its shade (0 dark, 0.68 the colour itself, 1 lit edge).
"""
import io

import numpy
from PIL import Image

SIZE, COLUMNS, BANDS = 128, 16, 4
SHADOW, LIGHT = (0x14, 0x20, 0x2C), (0xFF, 0xEC, 0xC4)

COLOURS = {
    # metal and dark things
    "ink": "#1B242B", "gun": "#3A464E", "steel_dark": "#3F505B", "steel": "#647C89", "steel_light": "#9DB3BD",
    "concrete": "#8B979B", "asphalt": "#46525A", "rubber": "#2A3238",
    # cloth, wood, rust
    "canvas": "#E2CB98", "canvas_dark": "#B99F6C", "wood": "#96683F", "wood_dark": "#62442F", "rust": "#A4502F",
    "rust_dark": "#6E3A29", "leather": "#7A4B2C", "olive": "#7C8050", "olive_dark": "#525A3C", "denim": "#47627A",
    "denim_dark": "#33475A", "grey_cloth": "#6C7379", "plum": "#6B4A63", "shirt": "#D8CDB6",
    # signals: few, small
    "orange": "#E98A2C", "red": "#C8452F", "green": "#5F9447", "blue": "#3E9BC0", "lamp": "#FFD27A", "yellow": "#EDB53A",
    # people
    "skin_a": "#F0BE98", "skin_b": "#D0996B", "skin_c": "#9A6544", "skin_d": "#6E4832", "hair_black": "#2B2626",
    "hair_brown": "#5F3D28", "hair_red": "#B9582A", "hair_blond": "#D8AE62", "hair_grey": "#C4C3B8", "bone": "#EFE3C4",
    # the dead
    "rot": "#93AD78", "rot_pale": "#B4BE98", "rot_dark": "#6F8A62", "rag": "#4B5259", "rag_brown": "#5C4A40",
    "wound": "#8E2F2A", "eye_glow": "#FF6A3A",
    # land
    "earth": "#A08C70", "earth_dark": "#837360", "grass": "#7F815F", "road": "#8B8E8C", "leaf": "#75864C", "leaf_dark": "#526645",
    "crop": "#A3B04C",
    # the player's side; the pictures palette_red and palette_blue differ only here and in the hats below
    "team": "#5F8296", "team_dark": "#415D6E",
}
# What units of battles wear on their heads. On cards it has the colour of their picture, on the field that of their side, by
# which one tells them apart in a crowd.
HATS = ("green", "steel_light", "leaf_dark", "bone", "canvas_dark", "orange", "rust")
COLOURS.update({"hat_" + name: COLOURS[name] for name in HATS})

def side(team, dark):
    """A hat keeps a little of its own, so that a light one stays lighter."""
    mixed = lambda name: "#" + "".join("%02X" % round(0.88 * a + 0.12 * b) for a, b in zip(rgb(team), rgb(COLOURS[name])))
    return {"team": team, "team_dark": dark, **{"hat_" + name: mixed(name) for name in HATS}}

def rgb(text):
    return tuple(int(text[i:i + 2], 16) for i in (1, 3, 5))

TEAMS = {"": {}, "_red": side("#C9503A", "#8A3329"), "_blue": side("#3F8FBE", "#2B6183")}
INDEX = {name: i for i, name in enumerate(COLOURS)}

def ramp(colour, shade):
    """Shadows turn cold and darker, lit edges warm: the light of the whole game, painted in."""
    blend = lambda a, b, t: tuple(x + (y - x) * t for x, y in zip(a, b))
    if shade < 0.68:
        t = 1 - shade / 0.68
        return blend(tuple(c * (1 - 0.5 * t) for c in colour), SHADOW, 0.45 * t)
    return blend(colour, LIGHT, (shade - 0.68) / 0.32 * 0.5)

def uv(name, shade):
    column, band = INDEX[name] % COLUMNS, INDEX[name] // COLUMNS
    inner = 0.06 + 0.88 * min(1, max(0, shade))
    return ((column + 0.5) / COLUMNS, (band + inner) / BANDS)

def png(image):
    out = io.BytesIO()
    image.save(out, "png")
    return out.getvalue()

def stain(alpha, colour=(255, 255, 255)):
    """A picture of one colour, of which only the alpha (0 to 1) varies."""
    pixels = numpy.empty((*alpha.shape, 4), numpy.uint8)
    pixels[..., :3] = colour
    pixels[..., 3] = numpy.clip(alpha, 0, 1) * 255
    return png(Image.fromarray(pixels))

def round_spot(alpha):
    """64 x 64 alphas by the distance from the middle, which is 1 at the edge."""
    across = (numpy.arange(64) - 31.5) / 32
    return alpha(numpy.minimum(numpy.hypot(across, across[:, None]), 1))

def cloud():
    """64 x 64: round heaps with a clear edge, lit from above. Drawn, not blurred: it has to read when it is small."""
    across = (numpy.arange(64) - 31.5) / 32
    x, y = across, -across[:, None]
    height = numpy.zeros((64, 64))
    light, edge = height.copy(), height - 1
    for cx, cy, r in ((0, 0, 0.6), (-0.4, -0.16, 0.4), (0.42, -0.08, 0.38), (-0.12, 0.42, 0.4), (0.3, 0.36, 0.36),
                      (-0.46, 0.24, 0.32), (0.08, -0.44, 0.38)):
        away = numpy.hypot(x - cx, y - cy) / r
        top = numpy.sqrt(numpy.maximum(0, 1 - away ** 2)) * r
        light = numpy.where(top > height, (y - cy) / r * 0.6 - (x - cx) / r * 0.25 + top / r * 0.4, light)
        height, edge = numpy.maximum(height, top), numpy.maximum(edge, (1 - away) * r)
    pixels = numpy.empty((64, 64, 4), numpy.uint8)
    pixels[..., :3] = (255 * numpy.clip(0.74 + 0.3 * light, 0.55, 1))[..., None]
    pixels[..., 3] = 255 * numpy.clip(edge * 9, 0, 1)
    return png(Image.fromarray(pixels))

def star():
    """64 x 64: a flash with eight points, every second one shorter."""
    across = (numpy.arange(64) - 31.5) / 32
    away, angle = numpy.hypot(across, across[:, None]), numpy.arctan2(across[:, None], across)
    reach = 0.3 + 0.7 * numpy.abs(numpy.cos(angle * 2)) ** 7 + 0.32 * numpy.abs(numpy.sin(angle * 2)) ** 7
    return stain((1 - away / reach) * 2.2)

def picture(team=""):
    colours = [rgb(TEAMS[team].get(name, text)) for name, text in COLOURS.items()]
    colours += [(128, 128, 128)] * (COLUMNS * BANDS - len(colours))
    pixels = bytearray()
    for y in range(SIZE):
        band, inner = divmod(y * BANDS / SIZE, 1)
        shade = min(1, max(0, (inner + 0.5 * BANDS / SIZE - 0.06) / 0.88))
        for x in range(SIZE):
            pixels += bytes(round(c) for c in ramp(colours[int(band) * COLUMNS + x * COLUMNS // SIZE], shade))
    return Image.frombytes("RGB", (SIZE, SIZE), bytes(pixels))
