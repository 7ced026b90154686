"""Those who speak to the player: flat figures on a few bones, painted from the same people that walk in the city.

Art lies within x 0 to 10 and y 0 to 17 of the figure's root.
"""
import math

from PIL import ImageDraw

import files
import palette
import people
from files import has
from geometry import euler
from pictures import extent, paint
from skeleton import REST

UNITS, PIXELS = 8.6, 48  # to a metre, to a unit
GROUND = (5, 0.6)  # where the feet are
WHO = ("medic", "warden", "scout", "welder", "farmer")
PIECES = {  # part: its bones, and the one that it turns about; back to front
    "armR": (("armR", "foreR", "handR"), "armR"),
    "armL": (("armL", "foreL", "handL"), "armL"),
    "body": (None, "ROOTSHJnt"),  # all the rest
    "head": (("head", "jaw"), "head"),
    "talking": (("head", "jaw"), "head"),
}
HELD = ("rifle", "shotgun", "long_rifle", "torch", "crossbow", "maul")

def spot(joint):
    """Where a joint lies in the picture; the figure's left is on the right."""
    return GROUND[0] + REST[joint][0] * UNITS, GROUND[1] + REST[joint][1] * UNITS

def narrator(file, row):
    _, shape, parts, slots = row
    mesh = people.build([part for part in parts if part not in HELD], slots, shape).trim()
    mesh.occlude(0.04, ground=False, strength=0.5)
    pieces = {title: [] for title in PIECES}
    for face in mesh.faces:  # a scarf, which is half on the head, goes with it
        bone = next((bone for bone in face.bones if "|" in bone), face.bones[0]).split("|")[-1]
        pieces[next((title for title, (own, _) in PIECES.items() if own and bone in own), "body")].append(face)
    pieces["talking"] = [face for face in pieces["head"] if face.colour != people.SLOTS["lips"]]
    joints = list(dict.fromkeys(joint for _, joint in PIECES.values()))
    bones = [{"name": "ROOTSHJnt", "x": spot("ROOTSHJnt")[0], "y": spot("ROOTSHJnt")[1]}]
    for joint in joints:
        if joint != "ROOTSHJnt":
            (x, y), (x0, y0) = spot(joint), spot("ROOTSHJnt")
            bones.append({"name": joint, "parent": "ROOTSHJnt", "x": x - x0, "y": y - y0})
    drawn = []
    for title, (own, joint) in PIECES.items():
        view = euler(4 if title == "talking" else 0, -11 if own and "head" in own else 0)
        area = extent(pieces[title], view)
        picture = paint(pieces[title], view, area, UNITS * PIXELS, ink=2.4, step=0.03)
        left, low, wide, high = (UNITS * side for side in area)
        x, y = GROUND[0] + left + wide / 2, GROUND[1] + low + high / 2
        if title == "talking":  # an open mouth
            pen, (mx, my) = ImageDraw.Draw(picture), (GROUND[0] - 0.26, GROUND[1] + 1.425 * UNITS)
            at = lambda dx, dy: ((mx + dx - x + wide / 2) * PIXELS, (y + high / 2 - my - dy) * PIXELS)
            pen.chord((*at(-0.36, 0.48), *at(0.36, -0.26)), 0, 180, "#5A2320")
            pen.rectangle((*at(-0.3, 0.11), *at(0.3, 0.01)), "#EFE3C4")
        files.write("%s_%s.png" % (file, title), palette.png(picture))
        x0, y0 = spot(joint)
        drawn.append({"bone": joint, "image": "%s_%s" % (file, title), "x": x - x0, "y": y - y0, "w": wide, "h": high})
    hang = {"armL": -30, "armR": 30}  # they rest spread

    def moves(time, body, head, arms):
        """Keys of a wave each: how far they go."""
        wave = lambda reach, shift=0: [
            [time * i / 8, {"rot": reach * math.sin(2 * math.pi * (i / 8 + shift))}] for i in range(9)]
        swing = lambda joint, shift: [[t, {"rot": hang[joint] + key["rot"]}] for t, key in wave(arms, shift)]
        rise = [[time * i / 8, {"y": body * math.sin(2 * math.pi * i / 8)}] for i in range(9)]
        return {"ROOTSHJnt": rise, "head": wave(head, 0.1), "armL": swing("armL", 0.2), "armR": swing("armR", 0.6)}

    shut, opened = len(drawn) - 2, len(drawn) - 1
    images = drawn[shut]["image"], drawn[opened]["image"]
    speech = [(0, 1), (0.14, 0), (0.26, 1), (0.44, 0), (0.52, 1), (0.7, 0), (0.95, 1), (1.1, 0), (1.2, 1), (1.36, 0)]
    clips = {
        "idle": {"length": 3.2, "bones": moves(3.2, 0.05, 1.2, 1.5), "parts": {str(opened): [[0, None]]}},
        "talk": {
            "length": 1.6,
            "bones": moves(1.6, 0.07, 3, 6),
            "parts": {
                str(shut): [[t, None if talks else images[0]] for t, talks in speech],
                str(opened): [[t, images[1] if talks else None] for t, talks in speech],
            },
        },
    }
    files.write(file + ".json", {"bones": bones, "parts": drawn, "animations": clips})
    files.save(files.start(file), file, [], extras=has(
        "SkeletonAnimation", skeleton=file + ".json", animationName="idle", loop=True))

def jobs():
    for name in WHO:
        yield narrator, "Narrative/" + name, people.FIGURES[name]
