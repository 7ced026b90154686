"""The game's sound project: categories, sounds (which wave next), events (when, how loud, where).

No sound is made again for a change of this file.
"""
import effects
import hunt
import music

FANFARES = -2  # dB: as loud as the music before and after them, which the player has turned down

def rows(all_jobs, lengths):
    def category(path, volume, channels):
        return {"id": path.split("/")[-1], "path": path, **({"parent": "SFX"} if "/" in path else {}), "volume": volume, "maxPlaybacks": channels}
    out = {"categories": [category("music", 0, 4), category("SFX", 0, 1)] + [category(path, volume, channels) for path, (_, volume, channels) in effects.GROUPS.items()], "sounds": [], "events": []}
    files, hunts = {}, {}
    for _, name, group, event, _ in all_jobs:
        (hunts if event in hunt.ROWS else files).setdefault((group, event), []).append(name)
    for (group, event), names in files.items():
        is_piece = group == "music"
        loop = music.PIECES[event][1] > 0 if is_piece else len(effects.GROUPS[group][0][event]) > 4
        if is_piece and not loop:
            group = "SFX/ui"  # fanfares are answers to the player; they must sound when the music is paused
        row = (0 if loop else FANFARES - effects.GROUPS[group][1], 1, "") if is_piece else effects.GROUPS[group][0][event]
        length = round(max(lengths[name] for name in names), 3)
        near, far = next((reach for start, reach in effects.PLACED.items() if event.startswith(start)), (0, 0))
        many = len(names) > 1
        tuned = "'note'" in repr(row)  # must stay in tune with the music
        out["sounds"].append({"id": event, "maxPolyphony": 1, "playMode": "randomnorepeat" if many else "sequential", "pitchRandomistation": 0.035 if many and not tuned else 0,
                              "wavs": [{"file": name, "weight": round(1 / len(names), 4)} for name in names]})
        out["events"].append({"id": f"{group}/{event}", "category": group, "length": length, "volume": row[0], "volumeRandomisation": -1.5 if many else 0,
                              "is3D": far > 0, "rolloffMode": "Linear", "minDistance": near, "maxDistance": far, "isOneshot": True, "loop": "Loop" if loop else "Oneshot",
                              "priority": 0 if is_piece else 100 if group in ("SFX/ui", "SFX/weapons") else 160 if loop else 128,
                              "maxPlaybacks": 1 if is_piece or event in effects.ALONE else 3 if loop else 4, "maxPlaybacksBehavior": "Steal_oldest",
                              "sounds": [{"id": event, "start": 0, "duration": length, "volume": 1, "behaviour": "LoopAndCutoff" if loop else "Oneshot"}],
                              **({"for": effects.USES[event]} if event in effects.USES else {})})
    for key, own in hunt.project(hunts, lengths).items():
        out[key] += own
    return out
