"""The hunt's sounds: weapons, hits, the dead. `make.py` writes them with all others."""
import re
import numpy as np
import sources
import tables
from layers import level, render
from tools import filtered, generator, looped, mastered, samples, trimmed

SOURCES = ["hunt.py", "sources.py"]  # what each of them is made with, beside its own row

def rows():
    """(group, event, row) of all."""
    for group, table in tables.GROUPS.items():
        for event, row in table.items():
            yield group, event, row

ROWS = {event: row for _, event, row in rows()}

def perform(event, number, mobile, loudness):
    """One variation, as samples of one or two sides."""
    _, _, wet, recipe, *options = ROWS[event]
    options = options[0] if options else {}
    loop = options.get("loop", 0)
    if loop:  # two passes with other random numbers make the width
        sides = [looped(filtered(level(render(recipe, generator(event, number, side))), mobile), samples(loop)) for side in (0, 1)]
        return mastered([sides[0] + 0.4 * sides[1], sides[1] + 0.4 * sides[0]], loudness)
    # `trimmed` fades the first half millisecond in: not the crack of a shot
    x = np.pad(filtered(level(render(recipe, generator(event, number))), mobile), (24, 0))
    sides = (0, 1) if options.get("wide") else (2,)  # the blow itself stays in the middle, only the street is wide
    return mastered(trimmed(np.array([sources.in_street(x, wet, side) if wet != "" else x for side in sides]), -55), loudness)

def project(files, lengths):
    """Rows for the sound project. `files`: (group, event) -> its variations."""
    out = {"sounds": [], "events": []}
    for (group, event), names in files.items():
        row = ROWS[event]
        loop = len(row) > 4 and "loop" in row[4]
        length = round(max(lengths[name] for name in names), 3)
        priority, most, near, far = next(rule[1:] for rule in tables.RULES if re.match(rule[0], event))
        many = len(names) > 1
        tuned = "lantern" in repr(row) or "'note'" in repr(row)  # must stay in tune with the music
        delays = dict(zip(("triggerDelayMin", "triggerDelayMax"), tables.DELAYS.get(event, ())))
        out["sounds"].append({"id": event, "maxPolyphony": 1, "playMode": "randomnorepeat" if many else "sequential", "pitchRandomistation": 0.035 if many and not tuned else 0,
                              "wavs": [{"file": name, "weight": round(1 / len(names), 4)} for name in names], **delays})
        out["events"].append({"id": f"{group}/{event}", "category": group, "length": length, "volume": row[0], "volumeRandomisation": -1.5 if many else 0,
                              "is3D": far > 0, "rolloffMode": "Linear", "minDistance": near, "maxDistance": far, "isOneshot": True, "loop": "Loop" if loop else "Oneshot",
                              "priority": priority, "maxPlaybacks": most, "maxPlaybacksBehavior": "Just_fail" if priority >= 160 else "Steal_oldest",
                              "sounds": [{"id": event, "start": 0, "duration": length, "volume": 1, "behaviour": "LoopAndCutoff" if loop else "Oneshot"}]})
    return out
