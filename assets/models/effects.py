"""Effects: rows of (look, fields of ParticleSystem), some with a solid or glowing body.

Battles and models start them by name. What hits, bursts; what lasts, loops until the game ends it. Particles fly along the
forward axis, or upwards for effects of `UP`.
"""
from PIL import Image, ImageDraw

import buildings
import files
import palette
import places
from files import has
from geometry import euler

FOLDER = "BattleArmy/FX/"
SHRINK, GROW, SWELL = [[0, 1, 0, -1], [1, 0, -1, 0]], [[0, 0.3, 0, 2], [1, 1, 0.2, 0]], [
    [0, 0.4, 0, 2.4], [0.5, 1, 0, 0], [1, 0, -2, 0]]
BALL = [  # of fire: burns out into smoke
    [0, 1, 0.97, 0.75, 1], [0.2, 1, 0.74, 0.26, 1], [0.45, 0.9, 0.34, 0.1, 1], [0.65, 0.3, 0.2, 0.18, 0.9], [1, 0.16, 0.16, 0.18, 0]]
FADE = [[0, 1, 1, 1, 1], [0.5, 1, 1, 1, 0.7], [1, 1, 1, 1, 0]]
LAMP, EMBER, SMOKE, DUST, AID, STEEL = (1, 0.78, 0.4, 1), (1, 0.5, 0.15, 1), (0.24, 0.26, 0.3, 0.85), (0.74, 0.65, 0.52, 0.85), (
    0.5, 1, 0.45, 1), (0.45, 0.75, 1, 1)
HAZE = {"color": (0.5, 0.52, 0.55, 0.5), "colorOverLife": [[0, 1, 1, 1, 0], [0.3, 1, 1, 1, 0.7], [1, 1, 1, 1, 0]]}  # of powder
BLOOD, ROT, GAS = (0.5, 0.07, 0.05, 1), (0.52, 0.62, 0.38, 1), (0.78, 0.76, 0.3, 0.8)

def burst(look, count, **fields):
    return look, {"duration": 0.6, "rate": 0, "bursts": [[0, count]], "colorOverLife": FADE, **fields}

def stream(look, rate, **fields):
    return look, {"loop": True, "rate": rate, "colorOverLife": FADE, **fields}

def flash(size, color=LAMP, time=0.08, **fields):
    return burst("star", 1, lifetime=[time, time], speed=[0, 0], size=[size, size], rotation=[0, 90], color=color, **fields)

def balls(count, size, **fields):
    return burst(
        "smoke", count,
        **{
            "lifetime": [0.35, 0.7],
            "speed": [0.8, 2.6],
            "size": [size * 0.6, size],
            "rotation": [0, 360],
            "spin": [-60, 60],
            "angle": 75,
            "radius": size * 0.3,
            "sizeOverLife": SWELL,
            "colorOverLife": BALL,
            **fields,
        })

def sparks(count, speed, color=LAMP, **fields):
    return burst(
        "glow", count,
        **{
            "lifetime": [0.15, 0.35],
            "speed": [speed * 0.5, speed],
            "size": [0.08, 0.14],
            "stretch": 0.05,
            "gravity": 6,
            "angle": 50,
            "color": color,
            **fields,
        })

def puffs(count, size, color=DUST, **fields):
    return burst(
        "smoke", count,
        **{
            "lifetime": [0.5, 0.9],
            "speed": [0.4, 1.2],
            "size": [size * 0.7, size],
            "rotation": [0, 360],
            "spin": [-40, 40],
            "sizeOverLife": GROW,
            "angle": 80,
            "radius": size * 0.4,
            "color": color,
            **fields,
        })

def splinters(count, speed, size, color, **fields):
    """Solid bits that fly off and fall."""
    return burst(
        "smoke", count,
        **{
            "lifetime": [0.3, 0.7],
            "speed": [speed * 0.4, speed],
            "size": [size * 0.4, size],
            "rotation": [0, 360],
            "spin": [-400, 400],
            "gravity": 8,
            "angle": 65,
            "color": color,
            "colorOverLife": [[0, 1, 1, 1, 1], [0.8, 1, 1, 1, 1], [1, 1, 1, 1, 0]],
            **fields,
        })

def fire(rate, size, **fields):
    return stream(
        "smoke", rate,
        **{
            "lifetime": [0.35, 0.6],
            "speed": [0.7, 1.3],
            "size": [size * 0.6, size],
            "angle": 12,
            "radius": size * 0.4,
            "rotation": [0, 360],
            "sizeOverLife": SHRINK,
            "colorOverLife": BALL,
            **fields,
        })

def motes(color):
    """Lights that rise around someone who is helped."""
    return stream("glow", 9, lifetime=[0.7, 1.1], speed=[1, 1.8], size=[0.2, 0.34], angle=4, radius=0.7, color=color)

UP = {
    "hit": [flash(0.75), sparks(7, 4.5), puffs(3, 0.38, lifetime=[0.35, 0.5])],
    "crit": [
        flash(1.5, LAMP, 0.13), sparks(16, 6.5, LAMP, size=[0.11, 0.18]), puffs(4, 0.5, lifetime=[0.35, 0.5]),
        burst("ring", 1, lifetime=[0.22, 0.22], speed=[0, 0], size=[1.5, 1.5], sizeOverLife=GROW, color=LAMP)],
    "impact": [  # of a shot, on the street and its walls
        flash(0.22, LAMP, 0.05), splinters(7, 3.5, 0.05, (0.5, 0.48, 0.46, 1)), puffs(2, 0.28, DUST, lifetime=[0.35, 0.6])],
    "wound": [  # the same on the dead
        flash(0.32, LAMP, 0.05), splinters(12, 3, 0.06, BLOOD), splinters(4, 2.4, 0.05, ROT), puffs(1, 0.3, BLOOD, lifetime=[0.2, 0.35])],
    "wound_big": [
        flash(0.55, LAMP, 0.06), splinters(28, 4.4, 0.09, BLOOD), splinters(12, 3.6, 0.08, ROT),
        puffs(3, 0.45, BLOOD, lifetime=[0.25, 0.45])],
    "beheaded": [  # from the neck of the dead
        splinters(20, 4, 0.1, BLOOD, angle=40), splinters(8, 3.4, 0.09, ROT, angle=50),
        ("smoke",
            dict(
                duration=1.2, rate=75, world=True, lifetime=[0.35, 0.6], speed=[1, 2.6], size=[0.04, 0.09], gravity=8, angle=14,
                radius=0.03, color=BLOOD, colorOverLife=[[0, 1, 1, 1, 1], [0.8, 1, 1, 1, 1], [1, 1, 1, 1, 0]]))],
    "death": [puffs(8, 0.62), sparks(6, 3, (0.7, 0.2, 0.16, 1))],
    "explosion": [
        flash(4.2, LAMP, 0.1), sparks(22, 9, size=[0.12, 0.2]),
        puffs(8, 1.2, SMOKE, duration=1, lifetime=[0.7, 1.2], speed=[0.8, 2.2], radius=0.6), balls(12, 1.5),
        burst("ring", 1, lifetime=[0.26, 0.26], speed=[0, 0], size=[4.2, 4.2], sizeOverLife=GROW, color=EMBER)],
    "blast": [  # the same as somebody sees it who stands there: what would be cut off by the ground begins above it
        flash(2.8, LAMP, 0.1, lift=1.1), sparks(34, 10, size=[0.1, 0.2], lift=0.4), balls(14, 1.3, lift=0.7),
        splinters(14, 8, 0.12, (0.3, 0.24, 0.2, 1), lift=0.3),
        puffs(8, 1.1, SMOKE, duration=1, lifetime=[0.7, 1.2], speed=[0.8, 2.2], radius=0.6, lift=0.6),
        puffs(14, 0.6, shape="box", box=[2.6, 0.1, 2.6], speed=[0.2, 0.7], lifetime=[0.6, 1.1], lift=0.3)],
    "collapse": [
        puffs(16, 1.6, duration=1, lifetime=[0.9, 1.7], speed=[0.6, 2], radius=1), sparks(10, 5), puffs(5, 1, SMOKE, radius=0.7)],
    "downfall": [  # of the building that decides the battle
        flash(8, LAMP, 0.14), sparks(46, 12, size=[0.14, 0.26]), balls(26, 2.4, radius=1.3, lifetime=[0.5, 1.1]),
        burst("ring", 1, lifetime=[0.4, 0.4], speed=[0, 0], size=[9, 9], sizeOverLife=GROW, color=EMBER),
        puffs(26, 2.2, SMOKE, duration=1.2, lifetime=[1.2, 2.2], speed=[0.8, 2.6], radius=1.6),
        puffs(20, 1.8, duration=1, lifetime=[1, 1.9], speed=[1, 3], radius=1.8)],
    "burning": [
        fire(26, 0.8, speed=[1.4, 2.4], radius=0.35, sizeOverLife=SWELL),
        stream("smoke", 5, lifetime=[0.7, 1.1], speed=[1.6, 2.4], size=[0.5, 0.8], angle=8, sizeOverLife=GROW, color=SMOKE)],
    "settle": [  # the dust around a new building
        puffs(22, 1, duration=0.5, shape="box", box=[4.5, 0.1, 4.5], speed=[0.3, 0.9], lifetime=[0.6, 1.2])],
    "thud": [puffs(5, 0.4, shape="box", box=[0.8, 0.1, 0.8], speed=[0.3, 0.8], lifetime=[0.35, 0.7])],
    "landing": [puffs(6, 0.32, shape="box", box=[0.55, 0.05, 0.55], speed=[0.2, 0.6], lifetime=[0.25, 0.55])],
    "earth": [
        burst(
            "smoke", 12, lifetime=[0.35, 0.7], speed=[1.6, 3.4], size=[0.06, 0.15], gravity=9, angle=35, radius=0.2,
            colorOverLife=[[0, 1, 1, 1, 1], [0.8, 1, 1, 1, 1], [1, 1, 1, 1, 0]], color=(0.3, 0.23, 0.17, 1)),
        puffs(4, 0.45, radius=0.2)],
    "rally": [motes(LAMP)],
    "aid": [motes(AID)],
    "outage": [  # of a building without power
        stream("glow", 1.5, lifetime=[0.1, 0.2], speed=[0, 0], size=[0.5, 0.8], color=STEEL, shape="box", box=[1.5, 1.5, 1.5]),
        stream("smoke", 3, lifetime=[1.2, 1.8], speed=[0.5, 0.8], size=[0.4, 0.7], radius=0.5, sizeOverLife=GROW, color=SMOKE)],
    "pain": [stream("glow", 3, lifetime=[0.8, 1.1], speed=[0.3, 0.5], size=[0.1, 0.16], radius=0.3, color=(0.9, 0.2, 0.16, 1))],
    "raised": [  # somebody has learned something
        burst("ring", 1, lifetime=[0.5, 0.5], speed=[0, 0], size=[1.8, 1.8], sizeOverLife=GROW, color=LAMP),
        burst(
            "glow", 26, duration=1.5, lifetime=[0.7, 1.3], speed=[1, 2.2], size=[0.1, 0.2], angle=8, radius=0.45, color=LAMP)],
    "shield": [
        flash(1.6, STEEL, 0.16),
        burst("ring", 1, lifetime=[0.3, 0.3], speed=[0, 0], size=[1.6, 1.6], sizeOverLife=GROW, color=STEEL),
        sparks(8, 4, STEEL)],
    "dust": [
        stream(
            "smoke", 12, world=True, lifetime=[0.4, 0.8], speed=[0.2, 0.6], size=[0.25, 0.5], radius=0.3, sizeOverLife=GROW,
            color=DUST)],
    "dustfull": [
        stream(
            "smoke", 26, world=True, lifetime=[0.5, 1], speed=[0.3, 0.9], size=[0.4, 0.8], radius=0.4, sizeOverLife=GROW,
            color=DUST),
        stream(
            "glow", 18, world=True, lifetime=[0.15, 0.3], speed=[1, 3], size=[0.05, 0.08], stretch=0.05, gravity=6, color=EMBER)],
}
FORWARD = {
    "muzzle": [
        flash(0.85, LAMP, 0.06), sparks(5, 7, LAMP, angle=14, gravity=0, lifetime=[0.05, 0.1]),
        puffs(1, 0.25, SMOKE, lifetime=[0.3, 0.5])],
    "gunflash": [  # before the player's own eyes
        flash(0.26, LAMP, 0.05, radius=0), flash(0.13, (1, 0.95, 0.8, 1), 0.05, radius=0),
        sparks(5, 5, LAMP, angle=16, radius=0.01, gravity=0, lifetime=[0.04, 0.09], size=[0.012, 0.024]), puffs(1, 0.12, radius=0.01, lifetime=[0.2, 0.35], **HAZE)],
    "gunflash_big": [
        flash(0.42, LAMP, 0.06, radius=0), flash(0.2, (1, 0.95, 0.8, 1), 0.06, radius=0),
        sparks(11, 6, LAMP, angle=24, radius=0.01, gravity=0, lifetime=[0.05, 0.12], size=[0.014, 0.03]), puffs(3, 0.18, radius=0.03, lifetime=[0.3, 0.5], **HAZE)],
    "flame": [
        ("smoke",
            dict(
                loop=True, rate=60, lifetime=[0.3, 0.45], speed=[3.5, 5], size=[0.35, 0.65], angle=9, radius=0.04,
                rotation=[0, 360], sizeOverLife=GROW, colorOverLife=BALL)),
        ("smoke",
            dict(
                loop=True, rate=10, lifetime=[0.5, 0.8], speed=[2.5, 3.5], size=[0.3, 0.6], angle=10, sizeOverLife=GROW,
                color=SMOKE, colorOverLife=FADE))],
    "gas": [
        ("smoke",
            dict(
                duration=0.3, rate=34, world=True, lifetime=[0.7, 1.3], speed=[3, 5], size=[0.3, 0.7], angle=13, radius=0.05,
                rotation=[0, 360], sizeOverLife=GROW, color=GAS, colorOverLife=FADE))],
    "bullet": [
        stream(
            "glow", 110, world=True, lifetime=[0.07, 0.1], speed=[0, 0], size=[0.24, 0.28], radius=0, sizeOverLife=SHRINK,
            color=LAMP)],
    "arrow": [
        stream(
            "glow", 60, world=True, lifetime=[0.14, 0.2], speed=[0, 0], size=[0.07, 0.09], radius=0, sizeOverLife=SHRINK,
            color=(0.8, 0.8, 0.7, 0.5))],
    "firebomb": [
        fire(60, 0.6, world=True, speed=[0, 0.3], radius=0.05),
        stream("smoke", 16, world=True, lifetime=[0.4, 0.7], speed=[0, 0.3], size=[0.25, 0.45], sizeOverLife=GROW, color=SMOKE)],
}
BODIES = {  # what flies, drawn along z
    "arrow": [
        ("beam", "wood", (0, 0, -0.35), (0, 0, 0.35), 0.04),
        ("beam", "steel_light", (0, 0, 0.35), (0, 0, 0.5), 0.08, None, None, 4, 0, 0.1),
        ("box", "canvas", (0, 0, -0.32), (0.13, 0.015, 0.14)), ("box", "canvas", (0, 0, -0.32), (0.015, 0.13, 0.14))],
    "bullet": [("beam", "lamp", (0, 0, -0.2), (0, 0, 0.2), 0.08, None, None, 4, 0.3, 0.4)],
}
# named by code
ELSEWHERE = {"HACK/Battle/flame": "flame", "HACK/Battle/FireSpray": "flame", "HACK/Battle/FireSpraySmoke": "dust",
    "CitySim/FX/PowerOff": "outage", "CitySim/FX/Injured": "pain", "CitySim/FX/Built": "settle",
    "CitySim/FX/TornDown": "collapse", "CitySim/FX/LevelUp": "raised"}

def hearths(model, rows):
    """Smoke over each chimney of a building, which looks at the city's camera."""
    column = stream(
        "smoke", 2.4, lifetime=[2.6, 3.6], speed=[0.5, 0.75], size=[0.7, 1.15], angle=7, radius=0.05, rotation=[0, 360],
        spin=[-25, 25], sizeOverLife=GROW, color=(0.9, 0.88, 0.86, 0.75))[1]
    for kind, *row in rows:
        if kind == "pipe":
            _, x, y, z, (_, high, _) = *row, *([(1, 1, 1)] if len(row) < 5 else ())
            yield model.node("Smoke", translation=(-x, y + 1.25 * high, -z), rotation=euler(-90), extras=has(
                "ParticleSystem", materials=[{"asset": FOLDER + "Materials/smoke"}], **column))

def at_work(file, rows):
    """What rises from a building in which somebody works."""
    model = files.start(file)
    files.save(model, file, list(hearths(model, rows)))

def effect(file, rows, is_upward, body=None):
    model = files.start(file)
    nodes = []
    for i, (look, fields) in enumerate(rows):
        own = {key: value for key, value in fields.items() if key != "lift"}
        system = has("ParticleSystem", materials=[{"asset": FOLDER + "Materials/" + look}], **own)
        nodes.append(
            model.node(
                "%s%d" % (look, i), translation=(0, fields["lift"], 0) if "lift" in fields else None,
                rotation=euler(-90) if is_upward else None, extras=system))
    if body:
        drawn = places.Place(file).draw(body)
        nodes.append(model.node("Body", mesh=model.mesh("Body", drawn, model.material("Body", "Standard"))))
    files.save(model, file, nodes)

def flying(file, name, height):
    """From "From" to "To", which the game places; what flies is an effect of its own below "Flight"."""
    model = files.start(file)
    ends = {"source": {"object": "From"}, "target": {"object": "To"}}
    systems = [
        model.node("%s%d" % (look, i), extras=has(
            "ParticleSystem", materials=[{"asset": FOLDER + "Materials/" + look}], **fields))
        for i, (look, fields) in enumerate(FORWARD[name])]
    flight = has("ParticleProjectile", speed=14, maxLifetime=4, height=height, hideAtEnd={"object": "Flight"}, **ends)
    nodes = [model.node("From"), model.node("To", translation=(0, 0, 6)), model.node("Flight", systems, extras=flight)]
    files.save(model, file, nodes, extras=has("ParticleDestination", **ends))

def ray(file):
    """A beam of light between the two, and sparks where it begins."""
    model = files.start(file)
    ends = {"source": {"object": "From"}, "target": {"object": "To"}}
    beam = has(
        "ParticleBeam", material={"asset": FOLDER + "Materials/glow"}, lifetime=0.35, width=[[0, 0.02, 0, 2], [0.2, 0.12, 0, 0],
            [1, 0.01, 0, 0]], opacity=[[0, 1, 0, 0], [1, 0, -2, 0]], **ends)
    sparkle = has("ParticleSystem", materials=[{"asset": FOLDER + "Materials/glow"}], **sparks(8, 3, STEEL)[1])
    nodes = [
        model.node("From", [model.node("Sparks", extras=sparkle)]), model.node("To", translation=(0, 0, 6)),
        model.node("Beam", extras=beam)]
    files.save(model, file, nodes, extras=has("ParticleDestination", **ends))

FACES = {  # what villagers think of: colour, how the mouth bends, whether the eyes are shut
    "Happy": ("#FFD27A", 1, False), "Sad": ("#8FB4D0", -1, False), "Angry": ("#E0603A", -1, False),
    "Tired": ("#C4C3B8", 0, True), "Love": ("#F08A8A", 1, True), "Surprised": ("#9CCB7A", 2, False),
}

def emoji(file, colour, mouth, sleeps):
    """A face that pops up above someone's head."""
    picture = Image.new("RGBA", (256, 256), (255, 255, 255, 0))
    pen, ink = ImageDraw.Draw(picture), "#1B242B"
    pen.ellipse((12, 12, 244, 244), ink)
    pen.ellipse((24, 24, 232, 232), colour)
    for x in (88, 168):
        pen.line((x - 16, 104, x + 16, 104), ink, 12) if sleeps else pen.ellipse((x - 13, 84, x + 13, 118), ink)
        if colour == "#E0603A":
            pen.line((x - 24, 72 if x < 128 else 92, x + 24, 92 if x < 128 else 72), ink, 12)
    if mouth == 2:
        pen.ellipse((106, 146, 150, 196), ink)
    elif mouth:
        pen.arc((76, 100, 180, 194) if mouth > 0 else (76, 158, 180, 252), *((25, 155) if mouth > 0 else (205, 335)), ink, 13)
    else:
        pen.line((92, 170, 164, 170), ink, 13)
    files.write(file + "_face.png", palette.png(picture.resize((64, 64), Image.LANCZOS)))
    files.write(file + "_look.material", {"shader": "Particle", "values": {"_MainTex": file + "_face"}})
    shown = burst(
        "", 1, lifetime=[2, 2], speed=[0.12, 0.12], size=[0.55, 0.55], radius=0, angle=0, duration=2,
        sizeOverLife=[[0, 0, 0, 12], [0.08, 1.15, 0, 0], [0.14, 1, 0, 0], [1, 1, 0, 0]],
        colorOverLife=[[0, 1, 1, 1, 1], [0.85, 1, 1, 1, 1], [1, 1, 1, 1, 0]])[1]
    model = files.start(file)
    system = has("ParticleSystem", materials=[{"asset": file + "_look"}], **shown)
    files.save(model, file, [model.node("Face", translation=(0, 2.25, 0), rotation=euler(-90), extras=system)])

def look(file):
    """What particles look like: a white picture and its material."""
    name = file.split("/")[-1]
    shader, picture = LOOKS[name]
    files.write(file + ".png", picture())
    files.write("%sMaterials/%s.material" % (FOLDER, name), {"shader": shader, "values": {"_MainTex": file}})

def spot(alpha): return lambda: palette.stain(palette.round_spot(alpha))

LOOKS = {
    "glow": ("ParticleAdd", spot(lambda away: (1 - away) ** 2 * 1.3)),
    "ring": ("ParticleAdd", spot(lambda away: 1 - abs(away - 0.82) * 7)),
    "star": ("ParticleAdd", palette.star),
    "smoke": ("Particle", palette.cloud),
}

def jobs():
    for name in LOOKS:
        yield look, FOLDER + name
    for table in (UP, FORWARD):
        for name, rows in table.items():
            yield effect, FOLDER + name, rows, table is UP, BODIES.get(name)
    yield flying, FOLDER + "throw", "firebomb", [[0, 0, 0, 4], [0.5, 1.6, 0, 0], [1, 0, -4, 0]]
    yield flying, FOLDER + "tracer", "bullet", [[0, 0, 0, 0], [1, 0, 0, 0]]
    yield ray, FOLDER + "beam"
    for name, row in FACES.items():
        yield emoji, "CitySim/FX/FX_CS_Emoji_" + name, *row
    for name in ("power_1", "power_2", "power_3", "workshop_1", "workshop_2", "workshop_3"):
        yield at_work, "CitySim/FX/AtWork_" + name, buildings.BUILDINGS[name][3]
    for file, name in ELSEWHERE.items():
        yield effect, file, (FORWARD.get(name) or UP[name]), name in UP
