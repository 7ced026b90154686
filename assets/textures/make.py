"""Makes the textures that "textures.jsn" names: make.py FOLDER

Each is the models' picture with other colours, which a weapon's "diffuseOverride" puts in its place.
"""
import os
import sys

sys.path.insert(0, os.path.join(os.path.dirname(os.path.abspath(__file__)), "..", "models"))

import palette

PAINTS = {
    "weapon_gold": {"gun": "#8A6A2C", "steel_dark": "#9C7A34", "steel": "#D8A94A", "steel_light": "#F3D88C"},
    "weapon_red": {"gun": "#5B2A26", "steel_dark": "#7C342C", "steel": "#B44A38", "steel_light": "#E08A70"},
}

def main(folder):
    os.makedirs(folder, exist_ok=True)
    for name, colours in PAINTS.items():
        palette.TEAMS[name] = colours
        palette.picture(name).save(os.path.join(folder, name + ".webp"), lossless=True)

if __name__ == "__main__":
    main(sys.argv[1])
