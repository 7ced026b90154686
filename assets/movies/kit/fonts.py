"""The two typefaces: "head" for titles, numbers and buttons, "main" for sentences and names."""
import json
from functools import cache
from pathlib import Path

FILES = {"main": "Inter-SemiBold.otf", "head": "BebasNeue-Bold.otf"}
# For what players write: Arabic, Hebrew, Chinese, Japanese, Korean, and all sorts of faces.
OTHERS = ["DejaVuSans.ttf", "DroidSansFallback.ttf", "Symbola_hint.ttf"]

def installed(file):
    return next(path for folder in Path("/usr/share").glob("fonts*") for path in folder.rglob(file))

@cache
def font_file(face):
    return installed(FILES[face])

@cache
def advances(face):
    from fontTools.ttLib import TTFont  # slow to load, and seldom needed
    font = TTFont(font_file(face), lazy=True)
    widths, unit = font["hmtx"], font["head"].unitsPerEm
    return {chr(code): widths[glyph][0] / unit for code, glyph in font.getBestCmap().items()}

def text_width(say, font):
    """For drawings whose parts stand where the words of the first language leave room."""
    face, size = font.split()
    letters = advances(face)
    return sum(letters.get(letter, 0.5) for letter in say) * float(size)

def font_files():
    """What they hold by their names, and the table by which the game finds them; each face falls back on the other ones."""
    table = {face: [FILES[face], *(file for other, file in FILES.items() if other != face), *OTHERS] for face in FILES}
    return {file: installed(file).read_bytes() for file in [*FILES.values(), *OTHERS]} | {"fonts.json": json.dumps(table)}
