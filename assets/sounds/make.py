"""Makes all sounds of the game: make.py FOLDER [word ...]

Writes Ogg files and ZOL.fdp (the game's sound project) into the folder. With words, only the sounds whose name
holds one of them are made again. Same tables, same sound.
"""
import hashlib
import json
import os
import re
import sys
from multiprocessing import Pool
from pathlib import Path

sys.path.append(str(Path(__file__).resolve().parent.parent))

import numpy as np
import effects
import hunt
import music
import project
from at_once import at_once
from layers import level, render
from tools import RATE, filtered, generator, in_room, looped, mastered, samples, save, trimmed
from writing import write

EFFECT_LOUDNESS, MUSIC_LOUDNESS = -18, -20  # LUFS
MOBILE = "hp40 hs190:0.6:5"  # small loudspeakers waste what lies below

def file_name(event, number=0):
    """kUIModalOpen, 1 -> ui_modal_open_1.ogg"""
    words = re.sub(r"(?<=[a-z0-9])(?=[A-Z])|(?<=[A-Z])(?=[A-Z][a-z])", "_", re.sub("^k(?=[A-Z])", "", event)).lower()
    return f"{words}_{number}.ogg" if number else f"{words}.ogg"

def effect(group, event, number):
    """One variation; sounds of the ambient group are stereo."""
    _, _, room, recipe, *options = effects.GROUPS[group][0][event]
    loop = options[0]["loop"] if options else 0
    sides = []
    for side in range(2 if group == "SFX/ambient" else 1):
        x = level(render(recipe, generator(event, number, side)))
        x = filtered(in_room(x, room) if room else x, MOBILE)
        sides.append(looped(x, samples(loop)) if loop else x)
    if len(sides) == 2:
        sides = [sides[0] + 0.4 * sides[1], sides[1] + 0.4 * sides[0]]
    if loop:
        return mastered(sides, EFFECT_LOUDNESS)
    # `trimmed` fades the first half millisecond in: not the blow itself
    return mastered(trimmed(np.pad(np.array(sides), ((0, 0), (24, 0)))), EFFECT_LOUDNESS)

def piece(title):
    x = music.perform(title)
    return mastered(x if music.PIECES[title][1] else trimmed(x, -55), MUSIC_LOUDNESS)

def source(*names):
    return "".join((Path(__file__).parent / name).read_text() for name in names)

def kept(group, event, number):
    """Where a finished sound is kept for all checkouts: its name says all that it is made of."""
    if event in hunt.ROWS:
        made_of = source(*hunt.SOURCES) + repr((event, number, hunt.ROWS[event]))
    else:
        made_of = source("music.py") + event if group == "music" else repr((event, number, group, effects.GROUPS[group][0][event]))
    digest = hashlib.sha256((source("make.py", "layers.py", "tools.py") + made_of).encode()).hexdigest()
    caches = Path(os.environ.get("XDG_CACHE_HOME") or Path.home() / ".cache")
    return caches / "zol" / "sounds" / digest

def make(job):
    folder, name, group, event, number = job
    sound, length = kept(group, event, number).with_suffix(".ogg"), kept(group, event, number).with_suffix(".length")
    if not length.exists():
        x = hunt.perform(event, number, MOBILE, EFFECT_LOUDNESS) if event in hunt.ROWS else piece(event) if group == "music" else effect(group, event, number)
        sound.parent.mkdir(parents=True, exist_ok=True)
        new = sound.with_suffix(f".{os.getpid()}.ogg")
        save(new, x)
        new.replace(sound)
        known = new.with_suffix(".length")
        known.write_text(repr(x.shape[1] / RATE))
        known.replace(length)  # whole or not at all: another build may be reading, and this one may be stopped
    write(Path(folder) / name, sound.read_bytes())
    return name, float(length.read_text())

def jobs(folder):
    for title in music.PIECES:  # the longest first
        yield folder, file_name(title), "music", title, 0
    for group, (table, *_) in effects.GROUPS.items():
        for event, (_, count, *_) in table.items():
            for number in range(1, count + 1):
                yield folder, file_name(event, number if count > 1 else 0), group, event, number
    for group, event, (_, count, *_) in hunt.rows():
        for number in range(1, count + 1):
            yield folder, file_name(event, number if count > 1 else 0), group, event, number

def main(folder, *words):
    everything = list(jobs(folder))
    assert len({job[1] for job in everything}) == len(everything), "two sounds with one file name"
    with Pool(at_once(3000)) as pool:  # takes 800; the rest is for compilers, which run meanwhile
        made = dict(pool.imap_unordered(make, [job for job in everything if not words or any(word.lower() in job[3].lower() for word in words)]))
    if not words:
        rows = project.rows(everything, made)
        text = ",\n".join(f'"{key}": [\n' + ",\n".join(json.dumps(row) for row in rows[key]) + "\n]" for key in rows)
        write(Path(folder) / "ZOL.fdp", "{" + text + "}\n")
    print(f"{len(made)} files, {sum(made.values()):.0f} seconds of sound")

if __name__ == "__main__":
    main(*sys.argv[1:])
