"""The hunt's sounds as data. Event: (volume in dB, variations, street in dB or "", layers[, options]).

A layer is (second, dB, kind, arguments ...), see sources.py and ../layers.py. All files have one loudness, so the volume
here is the mix. Options: "wide": stereo, for what belongs to the player; "loop": seconds.
"""

WIDE = {"wide": True}

# ---- weapons ----------------------------------------------------------------------------------------------------------

def shot(*, wave, jet, punch, grit, drive, tone, crack=2, action=()):
    """wave: milliseconds of the pressure wave; crack: its dB over the body. jet: gas whose bright edge falls (Hz, Hz, seconds). punch: falling tone (Hz, Hz,
    seconds, dB). grit: burning powder (Hz, seconds, dB). drive: saturation in dB. action: (second, dB, Hz, seconds) of the steel behind it."""
    *fall, blow = punch
    *torn, rough = grit
    return [(0, crack, "muzzle", wave), (0, crack - 6, "hiss", "hp2800", 0.0002, 0.015),
            (0.0004, -3, "group", tone, "", [(0, 0, "blast", *jet), (0, blow, "punch", *fall), (0, rough, "grit", *torn)], drive),
            *[(at, gain, "parts", pitch, length) for at, gain, pitch, length in action]]

def clack(at, pitch, gain=0, length=0.05):
    """Steel that stops against steel: the small tick, then the weight behind it."""
    return [(at, gain, "parts", pitch, length), (at + 0.002, gain - 3, "parts", pitch / 2.9, length * 1.3), (at, gain - 9, "punch", 240, 130, 0.05)]

WEAPONS = {
    # A snap, then the slide, back and forth.
    "gunPistol": (-4, 3, -17, shot(wave=0.26, jet=(9000, 1200, 0.2), punch=(290, 150, 0.12, -4), grit=(1700, 0.15, 0), drive=10, tone="hp120 pk1500:0.8:6 pk3800:1:3", action=((0.048, -14, 2300, 0.05), (0.1, -14, 1500, 0.06))), WIDE),
    # Twice the powder and no slide: a round boom.
    "gunRevolver": (-2, 3, -12, shot(wave=0.6, jet=(5600, 600, 0.36), punch=(215, 92, 0.24, -4), grit=(680, 0.3, 1), drive=12, tone="hp80 pk650:1.3:9 lp6500", crack=2), WIDE),
    # Dry, hollow, over before the next one: ten a second.
    "gunSmg": (-6, 3, -22, shot(wave=0.2, jet=(6500, 1600, 0.16), punch=(330, 200, 0.09, -5), grit=(1200, 0.14, 0), drive=9, tone="hp190 pk980:2.2:10 pk2500:1.2:3", action=((0.028, -9, 2900, 0.03), (0.06, -9, 1900, 0.04))), WIDE),
    "gunRifle": (-3, 3, -15, shot(wave=0.34, jet=(12000, 750, 0.28), punch=(185, 92, 0.2, -3), grit=(950, 0.25, 3), drive=12, tone="hp85 pk900:0.9:7 pk3200:0.9:3", action=((0.06, -14, 1700, 0.05), (0.12, -12, 1100, 0.07))), WIDE),
    # Tight and bright, almost without weight.
    "gunCarbine": (-5, 3, -19, shot(wave=0.2, jet=(15000, 2100, 0.24), punch=(270, 150, 0.12, -6), grit=(3300, 0.22, 2), drive=11, tone="hp160 pk2900:0.9:6 pk6000:0.8:3", action=((0.036, -12, 3600, 0.05),)), WIDE),
    # Crack, boom, and the far end of the street answers. The bolt is a sound of its own.
    "gunHunter": (0, 3, -3, shot(wave=0.42, jet=(15000, 330, 0.42), punch=(140, 60, 0.36, -3), grit=(480, 0.3, 0), drive=12, tone="hp65 pk450:0.7:5 pk4200:0.8:7", crack=5), WIDE),
    # The same bullet from a shorter barrel: it barks, and its action follows.
    "gunMarksman": (-1, 3, -13, shot(wave=0.3, jet=(13000, 1000, 0.42), punch=(170, 88, 0.2, -6), grit=(1650, 0.4, 4), drive=14, tone="hp100 pk1700:0.9:9 pk4600:0.8:4", crack=3, action=((0.075, -11, 1250, 0.08), (0.155, -10, 850, 0.1))), WIDE),
    # No crack: a wide roar.
    "gunShotgun": (-1, 3, -10, shot(wave=0.9, jet=(3400, 250, 0.6), punch=(120, 52, 0.36, -4), grit=(300, 0.55, 3), drive=16, tone="hp55 pk280:0.6:4 pk1100:0.8:5 lp4600", crack=0), WIDE),
    # The last shot of a mission, before the camera follows the bullet.
    "gunFinal": (0, 1, -4, [*shot(wave=0.5, jet=(15000, 200, 0.9), punch=(130, 42, 0.6, -1), grit=(420, 0.7, 0), drive=13, tone="hp42 pk420:0.7:4 pk4200:0.8:6", crack=4), (0.1, -7, "sweep", 3000, 180, 1.3, 0.4)], WIDE),
    # Handling. The time of each step stands in the weapon's cues.
    "gunEmpty": (-3, 3, "", [(0, 0, "parts", 2700, 0.03), (0.001, -2, "parts", 1250, 0.045), (0.026, -9, "parts", 3300, 0.02)]),
    "gunMagOut": (-10, 3, "", [(0, -4, "parts", 2400, 0.025), (0.035, -6, "scrape", 1700, 0.11, 70), (0.15, -5, "parts", 900, 0.05), (0.1, -12, "canvas", 0.14, 50)]),
    "gunMagIn": (-8, 3, "", [(0, -9, "scrape", 1300, 0.09, 60), *clack(0.1, 1350, 0, 0.045), (0.128, -6, "parts", 2600, 0.025)]),
    "gunSlide": (-8, 3, "", [(0, -7, "scrape", 2300, 0.05, 140), *clack(0.05, 1900, 0, 0.055)]),
    # In halves, as the clip "chamber" is stretched to the weapon's pace.
    "gunBoltBack": (-8, 3, "", [(0, -3, "parts", 1900, 0.03), (0.025, -7, "scrape", 1500, 0.06, 110), *clack(0.08, 1150, -1)]),
    "gunBoltForward": (-8, 3, "", [(0, -7, "scrape", 1900, 0.06, 130), *clack(0.06, 1500, 0), (0.135, -4, "parts", 2100, 0.03)]),
    "gunPumpBack": (-6, 3, "", [(0, -6, "scrape", 900, 0.055, 80), *clack(0.05, 820, 0, 0.07)]),
    "gunPumpForward": (-6, 3, "", [(0, -6, "scrape", 1200, 0.045, 95), *clack(0.04, 1050, 1, 0.07)]),
    "gunShell": (-10, 4, "", [(0, -5, "scrape", 1100, 0.08), (0.08, 0, "parts", 780, 0.04), (0.105, -5, "parts", 2300, 0.025)]),
    "gunCylinderOpen": (-9, 2, "", [(0, -2, "parts", 2100, 0.03), (0.04, 0, "parts", 1050, 0.06), (0.2, -5, "scatter", 6, 0.3, [(0, 0, "parts", 3900, 0.09, 1.4, 8, 0.3)])]),
    "gunCylinderClose": (-9, 2, "", [(0, -8, "scrape", 2600, 0.16, 38), *clack(0.17, 1250)]),
    # Quieter the second time: the game plays the second one at either end.
    "kSHScopeZoomIn": (-13, 2, "", [(0, -3, "canvas", 0.09, 60), (0.04, -7, "scrape", 2600, 0.07), (0.11, 0, "parts", 2900, 0.018)]),
    "kSHScopeZoomOut": (-15, 2, "", [(0, 0, "parts", 2300, 0.018), (0.01, -5, "scrape", 2000, 0.07), (0.05, -3, "canvas", 0.09, 55)]),
    # Brass on asphalt: it jumps, each jump shorter, and rolls.
    "gunCasing": (-20, 4, -22, [(at, gain, "parts", 4300, 0.07, 1.55, 7, 0.35) for at, gain in ((0, 0), (0.17, -4), (0.275, -8), (0.335, -11), (0.372, -14), (0.395, -16), (0.41, -18))]),
}

# ---- what a bullet meets ------------------------------------------------------------------------------------------------

def pebbles(at, gain, count, length, pitch=2600):
    return [(at, gain, "scatter", count, length, [(0, 0, "parts", pitch, 0.014, 1.8, 6, 1.2)], 1.8)]

HITS = {
    "hitFlesh": (-4, 4, "", [(0, 0, "punch", 250, 105, 0.06), (0, 0, "grit", 750, 0.035, 2), (0.004, -2, "wet", 6, 0.16), (0, -8, "hiss", "bp1900:0.7", 0.0004, 0.018)]),
    # Bone first, then wet; the small bright knock tells the marksman that it was the head.
    "hitHead": (-2, 3, "", [(0, 0, "parts", 1250, 0.035, 1.5, 12, 1.0), (0.003, -1, "grit", 2100, 0.06, 3), (0.012, -3, "wet", 12, 0.24), (0, -4, "punch", 320, 130, 0.06), (0.028, -5, "parts", 3500, 0.09, 1.25, 5, 0.3)]),
    "hitMetal": (-4, 4, -20, [(0, 0, "parts", 1900, 0.16, 3.0, 26, 0.8), (0.001, -3, "hit", "sheet", 410, 0.22), (0, -6, "grit", 3800, 0.03, 3)]),
    "hitWood": (-5, 4, -22, [(0, 0, "parts", 620, 0.07, 1.8, 14, 0.8), (0, -4, "grit", 1700, 0.04, 4), *pebbles(0.02, -10, 7, 0.2, 1500), (0, -7, "punch", 240, 140, 0.05)]),
    "bulletHitWorld": (-11, 5, -20, [(0, 0, "grit", 3000, 0.03, 3), (0, -5, "punch", 300, 150, 0.04), *pebbles(0.015, -7, 12, 0.4), (0.004, -10, "hiss", "bp1600:0.5", 0.01, 0.25)]),
}

# ---- the dead -----------------------------------------------------------------------------------------------------------

def breath(at, who, gain=-8, length=0.35, mouth="ex"):
    """Air alone."""
    return [(at, gain, "throat", who, mouth, (0, 1), length, length * 0.5, length * 0.4, 0.08)]

def voice(who, mouth, tune, length, attack=0.05, release=0.2, effort=1.0, gain=0, at=0):
    return (at, gain, "throat", who, mouth, tune, length, attack, release, effort)

DEAD = {
    # Roamer: an old man's moan through a dry throat, long and low.
    "roamerIdle": (-13, 4, -17, [*breath(0, "roamer", -9, 0.5), voice("roamer", "xoum", (0, 3, -2, -6), 1.5, 0.25, 0.6, 0.7, 0, 0.35)]),
    "roamerSeek": (-9, 4, -17, [voice("roamer", "uoa", (0, 6, 3), 0.85, 0.12, 0.3)]),
    "roamerAlert": (-6, 3, -14, [*breath(0, "roamer", -7, 0.28), voice("roamer", "uoaaa", (-2, 5, 10, 7), 1.1, 0.1, 0.35, 1, 0, 0.24)]),
    "roamerAttack": (-6, 4, -20, [voice("roamer", "rax", (4, 10, 5), 0.42, 0.03, 0.12), (0.36, -4, "teeth", 2, 0.07, 1700)]),
    "roamerPain": (-8, 4, -20, [voice("roamer", "ax", (8, 2), 0.24, 0.008, 0.12), (0.02, -9, "wet", 4, 0.2)]),
    "roamerDeath": (-6, 4, -16, [voice("roamer", "aoum", (7, 3, -4, -12), 1.0, 0.01, 0.5), (0.35, -9, "wet", 16, 0.9), *breath(0.95, "roamer", -7, 0.6, "xm")]),
    # Runner: pants like a dog, then shrieks.
    "runnerIdle": (-13, 4, -18, [part for i in range(5) for part in breath(i * 0.23, "runner", -i % 2 * 3, 0.17, "ei"[i % 2] + "x")]),
    "runnerSeek": (-9, 4, -18, [*breath(0, "runner", -4, 0.13), voice("runner", "ie", (4, 8), 0.16, 0.02, 0.06, 1, 0, 0.15), *breath(0.33, "runner", -4, 0.13), voice("runner", "ea", (6, 2), 0.18, 0.02, 0.08, 1, -2, 0.48)]),
    "runnerAlert": (-6, 3, -13, [voice("runner", "eiaae", (-2, 9, 13, 12, 5), 0.85, 0.04, 0.25)]),
    "runnerAttack": (-6, 4, -20, [voice("runner", "ia", (9, 14, 8), 0.26, 0.012, 0.08), (0.2, -3, "teeth", 3, 0.1, 2400)]),
    "runnerPain": (-8, 4, -20, [voice("runner", "ie", (13, 6), 0.14, 0.006, 0.07)]),
    "runnerDeath": (-6, 4, -16, [voice("runner", "iax", (12, 9, -3), 0.45, 0.008, 0.15), (0.4, -2, "throat", "runner", "xom", (-8, -14), 0.5, 0.05, 0.3, 0.35), (0.45, -8, "wet", 12, 0.5)]),
    # Brute: a chest like a barrel; he snorts before he speaks.
    "bruteIdle": (-10, 3, -15, [*breath(0, "brute", 0, 0.5, "xo"), *breath(0.75, "brute", -2, 0.45, "ox"), voice("brute", "xao", (3, 5, 1), 0.55, 0.08, 0.3, 0.8, 0, 1.35)]),
    "bruteSeek": (-7, 3, -15, [voice("brute", "oa", (3, 0), 0.42, 0.04, 0.2), voice("brute", "ua", (5, 1), 0.5, 0.04, 0.25, 1, 1, 0.62)]),
    "bruteAlert": (-3, 3, -11, [*breath(0, "brute", -4, 0.4, "mu"), voice("brute", "uoaaao", (-2, 6, 11, 10, 2), 1.9, 0.15, 0.6, 1, 0, 0.35), voice("roamer", "uoaaao", (-9, -3, 2, 1, -6), 1.85, 0.2, 0.6, 1, -8, 0.38)]),
    "bruteAttack": (-4, 3, -16, [voice("brute", "xa", (6, 9), 0.2, 0.02, 0.08), voice("brute", "uaax", (4, 13, 9, 2), 0.6, 0.05, 0.2, 1, 1, 0.27), (0.4, -4, "sweep", 200, 1400, 0.35, 0.6)]),
    "brutePain": (-6, 3, -18, [voice("brute", "ao", (7, 2), 0.38, 0.01, 0.18)]),
    "bruteDeath": (-3, 2, -12, [voice("brute", "aaoum", (9, 6, 0, -7, -12), 2.0, 0.02, 0.9), (0.7, -10, "wet", 20, 1.2), *breath(1.9, "brute", -5, 0.7, "um")]),
    # Digger: a helmet round his head, earth in his mouth, and he grinds his teeth.
    "diggerIdle": (-13, 4, -18, [(0, 0, "teeth", 7, 0.75, 1500), voice("digger", "mxm", (0, 3, -1), 0.8, 0.2, 0.3, 0.5, -1, 0.8)]),
    "diggerSeek": (-9, 4, -18, [voice("digger", "xe", (5, 1), 0.16, 0.01, 0.08), voice("digger", "xe", (3, -1), 0.2, 0.01, 0.1, 1, -1, 0.26), (0.5, -5, "teeth", 3, 0.25, 1500)]),
    "diggerAlert": (-6, 3, -15, [(0, -3, "parts", 900, 0.12, 2.4, 20, 0.6), voice("digger", "xaea", (0, 7, 10, 4), 0.8, 0.04, 0.25, 1, 0, 0.12)]),
    "diggerAttack": (-6, 4, -20, [voice("digger", "raa", (5, 9, 3), 0.45, 0.03, 0.12), (0.15, -5, "scrape", 1500, 0.25, 45)]),
    "diggerPain": (-8, 4, -20, [(0, -3, "parts", 1050, 0.09, 2.2, 16, 0.6), voice("digger", "ax", (7, 3), 0.2, 0.01, 0.1, 1, 0, 0.03)]),
    "diggerDeath": (-6, 3, -17, [voice("digger", "aoxm", (6, 2, -6, -10), 0.85, 0.01, 0.4), (0.8, -2, "parts", 760, 0.2, 2.6, 24, 0.7), (0.97, -8, "parts", 820, 0.15, 2.6, 20, 0.6), (0.2, -8, "teeth", 6, 0.6, 1400)]),
}

# ---- the living ---------------------------------------------------------------------------------------------------------

def people(name, volume, count, wet, man, woman):
    """The game looks for "name_f" first when it is a woman."""
    return {name: (volume, count, wet, man), name + "_f": (volume, count, wet, woman)}

LIVING = {
    **people("survivorCall", -7, 3, -12, [voice("man", "xae", (1, 8, 6), 0.5, 0.03, 0.15)], [voice("woman", "xai", (1, 7, 6), 0.5, 0.03, 0.15)]),
    **people("survivorFear", -10, 3, -20, [*breath(0, "man", -2, 0.2, "ea"), *breath(0.3, "man", -4, 0.18, "xe"), voice("man", "xe", (5, 8, 4), 0.3, 0.05, 0.15, 0.5, 0, 0.5)],
             [*breath(0, "woman", -2, 0.2, "ea"), *breath(0.28, "woman", -4, 0.17, "xe"), voice("woman", "xe", (3, 6, 2), 0.3, 0.05, 0.15, 0.5, 0, 0.46)]),
    **people("manHurt", -7, 4, -18, [voice("man", "axa", (5, 9, 3), 0.24, 0.008, 0.1)], [voice("woman", "eax", (4, 8, 2), 0.23, 0.008, 0.1)]),
    **people("manDeath", -6, 3, -16, [voice("man", "aaxum", (8, 10, 5, -2, -7), 0.8, 0.01, 0.4), *breath(0.75, "man", -6, 0.5, "xm")], [voice("woman", "eaxum", (6, 9, 4, -2, -6), 0.8, 0.01, 0.4), *breath(0.75, "woman", -6, 0.5, "xm")]),
}
def masked(*parts):
    """Through rubber and a filter."""
    return [(0, 0, "group", "hp260 pk950:1.1:9 lp2800", "", list(parts), 4)]

def radio(at, gain=-8):
    return (at, gain, "parts", 3400, 0.02)

SOLDIERS = {
    "soldierIdle": (-15, 3, -18, masked(*breath(0, "man", 0, 0.6, "ex"), *breath(0.95, "man", -3, 0.7, "xo"))),
    "soldierSeek": (-9, 4, -16, [radio(0), *masked(voice("man", "xa", (2, 6), 0.15, 0.01, 0.06, 1, 0, 0.05), voice("man", "eo", (5, 1), 0.2, 0.01, 0.08, 1, 0, 0.26)), radio(0.52)]),
    "soldierAlert": (-5, 3, -13, masked(voice("man", "eia", (4, 11, 8), 0.3, 0.012, 0.1), voice("man", "xao", (8, 9, 4), 0.32, 0.012, 0.12, 1, 1, 0.38))),
    "soldierPain": (-8, 4, -19, masked(voice("man", "ax", (8, 3), 0.2, 0.008, 0.1))),
    "soldierDeath": (-6, 3, -16, [*masked(voice("man", "aoxm", (8, 5, -3, -9), 0.75, 0.01, 0.35), *breath(0.7, "man", -4, 0.5, "xm")), (0.1, -9, "parts", 1500, 0.05)]),
    # Their guns, from the other end of the street: less crack, more street.
    "soldierRifle": (-7, 4, -7, shot(wave=0.4, jet=(7000, 700, 0.24), punch=(190, 95, 0.18, -3), grit=(800, 0.22, 2), drive=10, tone="hp110 pk800:0.9:6 lp6000", crack=0)),
    "soldierPistol": (-9, 4, -9, shot(wave=0.26, jet=(6000, 1100, 0.18), punch=(280, 150, 0.1, -4), grit=(1500, 0.14, 0), drive=9, tone="hp140 pk1300:0.8:6 lp6500", crack=0)),
    "soldierSniper": (-3, 3, -2, shot(wave=0.42, jet=(11000, 330, 0.4), punch=(140, 60, 0.34, -3), grit=(480, 0.3, 0), drive=12, tone="hp80 pk450:0.7:5 pk3600:0.8:5", crack=4)),
    "soldierBolt": (-9, 3, -16, [(0, -3, "parts", 1900, 0.03), *clack(0.12, 1150, -1), *clack(0.42, 1500, 0)]),
    "minigunSpin": (-8, 2, -14, [(0, 0, "sweep", 300, 2100, 0.85, 0.9), (0.05, -6, "motor", 38, 0.85, "bp1500:0.8"), *clack(0, 900, -4)]),
    "minigunFire": (-5, 3, -9, [(at, -1.5 * (i % 2), "group", "hp90 pk900:0.8:6 lp5200", "", shot(wave=0.3, jet=(6000, 800, 0.1), punch=(170, 90, 0.08, -2), grit=(900, 0.09, 2), drive=8, tone="hp90", crack=0))
                                for i, at in enumerate([0.05 * n for n in range(10)])] + [(0, -11, "motor", 60, 0.6, "bp1900:0.8")]),
    "minigunStop": (-10, 2, -14, [(0, 0, "sweep", 2000, 220, 0.9, 0.1), (0.1, -5, "scatter", 7, 0.7, [(0, 0, "parts", 4100, 0.07, 1.5, 7, 0.35)])]),
    "gasSpray": (-8, 3, -16, [(0, 0, "hiss", "bp2600:0.5", 0.04, 0.9), (0.02, -7, "motor", 26, 0.9, "bp700:0.7"), *clack(0, 1800, -6, 0.03)]),
    "bayonetStab": (-7, 3, -20, [(0, 0, "sweep", 500, 2600, 0.2, 0.7), (0.1, -7, "canvas", 0.16, 60), *masked(voice("man", "xa", (4, 9), 0.2, 0.01, 0.08, 1, 0, 0.06))]),
}
PLAYER = {
    "playerHurt": (-6, 4, "", [voice("woman", "xa", (2, 5, 0), 0.2, 0.008, 0.1, 0.8), (0, -2, "punch", 210, 110, 0.08), (0.01, -7, "canvas", 0.12, 60)]),
    "playerDeath": (-4, 1, -12, [voice("woman", "axum", (4, 6, -2, -8), 0.9, 0.01, 0.5, 0.8), *breath(0.8, "woman", -5, 0.7, "xm"), (0.85, -1, "punch", 130, 55, 0.25), (0.86, -5, "canvas", 0.3, 30)], WIDE),
}


# ---- steps. The player stands still: these are theirs -------------------------------------------------------------------

STEPS = {
    "stepAsphalt": (-18, 5, "", [(0, 0, "parts", 480, 0.04, 1.8, 10, 1.0), (0, -4, "punch", 170, 95, 0.05), (0.02, -5, "scrape", 1500, 0.1)]),
    "bruteStep": (-7, 4, -20, [(0, 0, "group", "hp110 pk560:0.7:9", "", [(0, -3, "punch", 230, 90, 0.12), (0, 0, "parts", 430, 0.07, 1.8, 14, 1.0)], 11), *pebbles(0.02, -8, 9, 0.25, 1700)]),
    "bodyFall": (-10, 4, -22, [(0, -7, "punch", 230, 110, 0.08), (0, 0, "parts", 460, 0.06), (0.01, -1, "canvas", 0.24, 40), (0.12, -5, "punch", 160, 85, 0.09), (0.13, -7, "parts", 420, 0.05)]),
}

# ---- great events -------------------------------------------------------------------------------------------------------

def crowd(at, gain, count, seconds):
    """Many throats, far away."""
    return [(at, gain, "group", "hp180 lp1700", "far", [(i * seconds / count, -i % 3 * 2, "throat", ("roamer", "runner", "roamer", "digger", "brute")[i % 5], ("uoa", "eaa", "xoo")[i % 3], (i % 4 - 2, i % 5 + 3, 1), 1.1 + 0.2 * (i % 4), 0.25, 0.5) for i in range(count)])]

EVENTS = {
    "barrelBlast": (0, 3, -7, [(0, 0, "group", "hp42 pk520:0.5:6 pk2400:0.8:3", "", [(0, -2, "muzzle", 1.6), (0, 0, "blast", 9000, 420, 0.45), (0.01, 0, "blast", 2400, 140, 1.2), (0, -2, "punch", 130, 40, 0.55), (0, 1, "grit", 480, 0.5)], 13),
        (0.006, -7, "parts", 720, 0.35, 3.0, 30, 0.6), (0.03, -12, "hiss", "hp150 lp900", 0.12, 1.5), (0.22, -13, "scatter", 14, 1.3, [(0, 0, "parts", 1500, 0.14, 2.6, 18, 0.8)], 1.2), *pebbles(0.15, -16, 40, 1.6, 1900)]),
    # Somebody blows the ship's horn on the roof, and the whole quarter answers.
    "hordeHorn": (-3, 1, -8, [(0, 0, "throat", "horn", "uo", (-1.5, 0, 0, -0.3), 1.7, 0.09, 0.25), (0.02, -2, "throat", "horn", "uo", (5.5, 7, 7, 6.6), 1.68, 0.1, 0.25), (0.35, -5, "throat", "horn", "ou", (12, 13, 13, 12.5), 1.3, 0.12, 0.25), *crowd(1.25, -1, 14, 1.7)], WIDE),
    "bulletTime": (-5, 1, -10, [(0, 0, "sweep", 4200, 150, 0.55, 0.35), (0.16, 0, "group", "hp60 lp1100", "", [(0, 0, "punch", 190, 58, 0.7), (0, -6, "grit", 300, 0.6)], 9), (0.3, -13, "bed", "bp480:0.8", 1.1, 2, 0.5), (0, -6, "parts", 2600, 0.05)], WIDE),
}

# ---- store, quests ------------------------------------------------------------------------------------------------------

def strings(at, gain, names, length=1.2, apart=0.03):
    return [(at, gain, "note", "guitar", names, length, apart)]

MENUS = {
    "kUICrateOpen": (-4, 3, -24, [(0, -5, "creak", 60, 210, 0.3, "bp760:1.6 pk2100:2:9"), (0.1, -9, "parts", 1700, 0.04), (0.2, -7, "parts", 1500, 0.04), *clack(0.3, 900, 0, 0.08), (0.3, 0, "parts", 300, 0.1, 1.9, 16, 0.9), *pebbles(0.33, -12, 9, 0.3, 1400), (0.34, -11, "sweep", 500, 2600, 0.35)]),
    "questDone": (-5, 1, -22, [(0, 0, "parts", 260, 0.07, 1.7, 12, 1.0), (0, -2, "punch", 230, 110, 0.08), (0.01, -8, "canvas", 0.12, 60), (0.16, 0, "lantern", "A5 G5 D6", 0.7, 0.1), *strings(0.16, -4, "D3 A3 D4 G4", 1.1, 0.04)], WIDE),
}

# ---- places -------------------------------------------------------------------------------------------------------------

AMBIENT = {
    # Rain on asphalt, on the cars' roofs and in the gutter.
    "ambientRain": (-13, 1, "", [(0, -2, "rain", "hp650 lp9500 pk3200:0.6:3", 21, 1.7), (0, -9, "rain", "bp420:0.7", 21, 2.6), (0, -7, "scatter", 700, 20.5, [(0, 0, "parts", 1250, 0.035, 2.4, 14, 0.6)], 1), (0, -8, "scatter", 260, 20.5, [(0, 0, "parts", 3600, 0.012, 1.8, 6, 1.4)], 1),
        (0, -12, "scatter", 150, 20.5, [(0, 0, "wet", 5, 0.12)], 1), (0, -17, "wind", 300, 21, 0.15)], {"loop": 20.0}),
    # Cranked by hand once, and still turning: two horns on a cart, to draw them.
    "siren": (-9, 1, -14, [(0, 0, "throat", "horn", "oaao", (4, 14, 19, 20, 20, 19, 13, 4), 8, 0.3, 0.3), (0, -4, "throat", "horn", "oaao", (11, 21, 26, 27, 27, 26, 20, 11), 8, 0.3, 0.3)], {"loop": 7.0}),
}

GROUPS = {"SFX/weapons": {**WEAPONS, **HITS, **PLAYER, **EVENTS}, "SFX/targets": {**DEAD, **LIVING, **SOLDIERS, **STEPS}, "SFX/ui": MENUS, "SFX/ambient": AMBIENT}

# Milliseconds until it sounds, least and most: a shell has to fall first.
DELAYS = {"gunCasing": (380, 620)}

# What happens when there is too much: priority (0 goes first), most at once, full loudness up to, silent from (metres from the camera;
# 0 and 0: heard alike everywhere). The first row whose pattern the name begins with.
RULES = [
    ("hordeHorn|playerDeath|bulletTime|gunFinal", 30, 1, 0, 0), ("playerHurt", 40, 2, 0, 0), ("barrelBlast", 50, 3, 18, 200), ("gunCasing", 210, 3, 0, 0),
    ("gun(Pistol|Revolver|Smg|Rifle|Carbine|Hunter|Marksman|Shotgun)$", 60, 4, 0, 0), ("hitHead", 70, 2, 0, 0), ("gun|kSH", 80, 2, 0, 0), ("hit", 110, 3, 0, 0), ("bulletHitWorld", 170, 4, 8, 90),
    ("soldier(Rifle|Pistol|Sniper)|minigunFire", 85, 4, 16, 200), ("minigun|gasSpray|bayonetStab|soldierBolt", 95, 2, 9, 110), ("soldierDeath", 120, 3, 9, 100),
    ("brute(Alert|Attack|Death)", 75, 2, 12, 140), ("bruteStep", 150, 3, 8, 70), ("brute", 130, 2, 10, 110), ("[a-z]+(Alert|Attack)", 90, 3, 7, 80), ("(roamer|runner|digger)Death", 120, 3, 7, 80), ("[a-z]+Pain", 140, 3, 7, 70),
    ("[a-z]+Seek", 160, 3, 6, 60), ("[a-z]+Idle", 190, 2, 5, 45), ("survivor|man", 100, 2, 8, 90), ("step|bodyFall", 200, 4, 4, 35), ("ambient", 60, 1, 0, 0), ("siren", 65, 1, 12, 120), ("questDone|kUI", 90, 2, 0, 0), ("", 150, 2, 0, 0),
]
