"""Small files that code asks for by name: what is painted on the ground, a picture with a soft hole, the sounds' mixer."""
import numpy

import files
import palette

def material(file, shader, picture=None):
    files.write(file + ".material", {"shader": shader, **({"values": {"_MainTex": picture}} if picture else {})})

def deploy_zone(file):
    """16 tiles for the cells of a zone. Their number's bits say on which sides the zone ends: up, left, down, right. Tiles are
    16 pixels wide, 2 apart, and run on into the gaps."""
    away = numpy.arange(16)
    line = numpy.interp(away, [0, 1.5, 2.5, 7], [1, 1, 0.55, 0.28])  # from an edge inwards
    edges = [line[:, None], line[None, :], line[::-1, None], line[None, ::-1]]
    sheet = numpy.zeros((130, 130))
    for bits in range(16):
        tile = numpy.full((16, 16), 0.28)
        for side, edge in enumerate(edges):
            if bits >> side & 1:
                tile = numpy.maximum(tile, edge)
        row, column = divmod(bits, 4)
        sheet[row * 18:row * 18 + 18, column * 18:column * 18 + 18] = numpy.pad(tile, 1, mode="edge")
    files.write(file + ".png", palette.stain(sheet[1:129, 1:129]))
    material("BattleArmy/Materials/DeployZoneMat", "DeployZone", file)

def city_grid(file):
    """One cell: a thin frame, a hint of a surface."""
    inside = numpy.minimum(numpy.arange(64), numpy.arange(64)[::-1])
    away = numpy.minimum(inside, inside[:, None])
    files.write(file + ".png", palette.stain(numpy.interp(away, [0, 1, 3, 6], [0.9, 0.9, 0.3, 0.12])))
    for name in ("CityGrid", "CityGridUnit"):
        material("Materials/CitySim/City/" + name, "Custom/CityGrid", file)

def shadow(file):
    files.write(file + ".png", palette.stain(palette.round_spot(lambda away: (1 - away) * 1.2), (0, 0, 0)))
    for name in ("Materials/DropShadow", "Materials/DropShadow_Debug"):
        material(name, "Flat", file)

def team_mark(file):
    """Lies below a unit in its side's colour: a clear rim round a hint of a surface."""
    ring = lambda away: numpy.interp(away, [0, 0.72, 0.8, 0.92, 1], [0.45, 0.55, 1, 1, 0])
    files.write(file + ".png", palette.stain(palette.round_spot(ring)))
    material("BattleArmy/Materials/TeamMark", "Flat", file)

def squircle(file):
    """Nearly clear inside, black towards the rim, nothing beyond: the soft edge of a hole in something dark. It ends before the
    picture does: what is drawn with it has a smooth border, where the dark would be thin."""
    across = numpy.abs(numpy.arange(256) - 127.5) / 122
    away = (across ** 4 + across[:, None] ** 4) ** 0.25
    files.write(file + ".png", palette.stain(numpy.where(away > 1, 0, numpy.interp(away, [0.82, 1], [1 / 255, 1])), (0, 0, 0)))

def mixer(file):
    """Sounds that go through its one group are muffled below the cut-off; 22000 Hz is open."""
    files.write(file + ".mixer", {"floats": {"cutOffFreq": 22000}, "groups": {"LowPass": {"lowPass": "cutOffFreq"}}})

def jobs():
    yield mixer, "Mixers/SimpleMixer"
    yield deploy_zone, "BattleArmy/Materials/DeployZone"
    yield city_grid, "CitySim/City/Grid"
    yield shadow, "Textures/shadow"
    yield team_mark, "Textures/team_mark"
    yield squircle, "Textures/squircle"
    yield material, "Materials/UnlitTransparent", "Flat"
    yield material, "Materials/CitySim/Villagers/BaseMat", "Villager/Base"
    yield material, "Debug/DebugHealthBar", "Debug/DebugLines"
    yield material, "Debug/TransparentCube", "Debug/TransparentCube"
