#!/usr/bin/python3
"""Writes all movies: build.py FOLDER [--samples]. Each module in ui/ makes the movie of its name; what the game asks for
and nobody has drawn yet is drafted.

With samples, texts stand in for what code will write, and the sheets of all parts are written too. That is for looking,
never for the game.
"""
import importlib
import json
import sys
from pathlib import Path

HERE = Path(__file__).parent
sys.path.insert(0, str(HERE))
sys.path.append(str(HERE.parent))
import kit  # noqa: E402
from kit.fonts import font_files  # noqa: E402
from window_icon import window_icon  # noqa: E402
import writing  # noqa: E402

SHARED = ["UI/Kit.swf"]  # by their bare names, symbols of these can be used anywhere

def walk(value):
    """All items within an item or a list."""
    if isinstance(value, dict):
        yield value
        for part in value.values():
            yield from walk(part)
    elif isinstance(value, list):
        for part in value:
            yield from walk(part)

def tidy(value, samples):
    """Without what only authors need, and with short numbers."""
    if isinstance(value, dict):
        out = {key: tidy(part, samples) for key, part in value.items()
               if not key.startswith("//") and (part not in ({}, None) or key in KEEP_NULL)}
        if samples:
            out |= for_previews(value)
        return out
    if isinstance(value, (list, tuple)):
        return [tidy(part, samples) for part in value if samples or not (isinstance(part, dict) and "//sample" in part)]
    if isinstance(value, float):
        return int(value) if value == int(value) else round(value, 3)
    return value

def for_previews(item):
    """What stands in for the code: its texts ("//say"), another start of an animation ("//keys"), the frame that is
    shown first ("//first"), things out of sight ("//show")."""
    out = {key: item["//" + key] for key in ("say", "show") if "//" + key in item and (key != "say" or key not in item)}
    if "//keys" in item:
        out["keys"] = item.get("keys", {}) | item["//keys"]
    if "//first" in item:
        out["frames"] = sorted(item["frames"], key=lambda section: section.split()[0] != item["//first"])
    return out

def fill_lists(movies):
    """Previews show lists with the rows ("//rows") that code makes there."""
    for movie in movies.values():
        for area in [item for item in walk(movie.symbols) if item.get("//rows")]:
            *_, w, h = area["at"]
            h += 300 * any("lay" in kid for kid in area["kids"])
            contents = next(kid for kid in area["kids"] if kid.get("clip") == "contents")
            contents["window"] = [0, 0, w, h]
            rows = [(path, *size_of(path, movies)) for path in area["//rows"]]
            x = y = i = tallest = 0
            while y < h and i < 40:
                path, width, height = rows[i % len(rows)]
                if x and x + width > w:
                    x, y, tallest = 0, y + tallest, 0
                contents["kids"].append({"of": path, "at": [x, y], "//sample": True})
                gap = 12 if w // width == (w + 12) // (width + 12) else 0  # tiles that fill the width have it themselves
                i, x, tallest = i + 1, x + width + gap, max(tallest, height + gap)

def size_of(path, movies):
    file, name = path.split(":")
    return [max(24, size) for size in movies[file].symbols[name]["at"][2:]]

KEEP_NULL = {"rect", "oval", "poly", "edge"}  # null is a value: no fill, no outline

def imports(movie, movies):
    """The shared movies whose symbols this one names."""
    names = {item["of"] for item in walk(movie.symbols) if "of" in item} - set(movie.symbols)
    found = []
    for file in SHARED:
        here = {name for name in names if name in movies[file].symbols}
        if here:
            found.append(file)
        names -= here
    unknown = [name for name in names if ":" not in name or not known(name, movies)]
    if unknown:
        raise SystemExit(f"{movie.file}: unknown symbols {sorted(unknown)}")
    return found

def known(path, movies):
    file, name = path.split(":")
    return file in movies and name in movies[file].symbols

def load(folder):
    names = [f"{folder}.{path.stem}" for path in sorted((HERE / folder).glob("*.py"))]
    return [importlib.import_module(name) for name in names]

def add_drafts(movies):
    from drafting import drafts_for
    for file, sources in drafts_for(movies).items():
        movie = movies.setdefault(file, kit.Movie(file))
        for source in sources:
            exec(source, vars(kit) | {"movie": movie})

def write(folder, samples=False):
    movies = {module.movie.file: module.movie for module in load("ui")}
    add_drafts(movies)
    if samples:
        for sheet in load("sheets"):
            movies[sheet.movie.file] = sheet.movie
            if hasattr(sheet, "complete"):
                sheet.complete(movies)
        fill_lists(movies)
    for old in (folder / "UI").glob("*.swf"):
        if f"UI/{old.name}" not in movies:
            old.unlink()
    for movie in movies.values():
        needed = imports(movie, movies)
        parts = ([f'"$import":{json.dumps(needed)}'] if needed else []) + [
            json.dumps(name) + ":" + json.dumps(tidy(item, samples), ensure_ascii=False, separators=(",", ":"))
            for name, item in movie.symbols.items()]
        writing.write(folder / movie.file, "{" + ",\n".join(parts) + "}\n")
    for name, content in font_files().items():
        writing.write(folder / "UI" / name, content)
    writing.write(folder / "window_icon.png", window_icon())

if __name__ == "__main__":
    write(Path(sys.argv[1]), "--samples" in sys.argv)
