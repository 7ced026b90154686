"""The two typefaces: "head" for titles, numbers and buttons, "main" for sentences and names."""
import io
import json
from functools import cache
from pathlib import Path

FILES = {"main": "Inter-SemiBold.otf", "head": "BebasNeue-Bold.otf"}
# For what players write: Arabic, Hebrew, Chinese, Japanese, Korean, and all sorts of faces.
OTHERS = ["DejaVuSans.ttf", "DroidSansFallback.ttf", "Symbola_hint.ttf"]
PACKAGES = {"Inter-SemiBold.otf": "fonts-inter", "BebasNeue-Bold.otf": "fonts-bebas-neue", "DejaVuSans.ttf": "fonts-dejavu-core",
            "DroidSansFallback.ttf": "fonts-droid-fallback", "Symbola_hint.ttf": "fonts-symbola"}
# The bold one is the only one that is left in the package's second version.
LATER_NAMES = {"BebasNeue-Bold.otf": "BebasNeue-Regular.otf"}

@cache
def installed(file):
    for name in (file, LATER_NAMES.get(file, file)):
        for folder in Path("/usr/share").glob("fonts*"):
            for path in folder.rglob(name):
                return path
    raise SystemExit(f"There is no font {file} below /usr/share/fonts: it comes with the package {PACKAGES[file]}")

def content_of(file):
    path = installed(file)
    if path.name == file:
        return path.read_bytes()
    from fontTools.ttLib import TTFont
    font, result = TTFont(path, recalcTimestamp=False), io.BytesIO()
    # That version also keeps more room above and below, and all titles would stand lower.
    for table, above, below in (font["hhea"], "ascent", "descent"), (font["OS/2"], "sTypoAscender", "sTypoDescender"):
        setattr(table, above, 750)
        setattr(table, below, -250)
    font.save(result)
    return result.getvalue()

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
    return {file: content_of(file) for file in [*FILES.values(), *OTHERS]} | {"fonts.json": json.dumps(table)}
