"""Makes the textures that "textures.jsn" names: make.py FOLDER

Each is the models' picture with other colours, which a weapon's "diffuseOverride" puts in its place.
"""
import io
import sys
from pathlib import Path

ASSETS = Path(__file__).resolve().parent.parent
sys.path += [str(ASSETS), str(ASSETS / "models")]

import palette
from writing import write

PAINTS = {
    "weapon_gold": {"gun": "#8A6A2C", "steel_dark": "#9C7A34", "steel": "#D8A94A", "steel_light": "#F3D88C"},
    "weapon_red": {"gun": "#5B2A26", "steel_dark": "#7C342C", "steel": "#B44A38", "steel_light": "#E08A70"},
}

def main(folder):
    for name, colours in PAINTS.items():
        palette.TEAMS[name] = colours
        picture = io.BytesIO()
        palette.picture(name).save(picture, "webp", lossless=True)
        write(Path(folder, name + ".webp"), picture.getvalue())

if __name__ == "__main__":
    main(sys.argv[1])
