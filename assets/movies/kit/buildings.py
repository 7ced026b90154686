"""Pictures of buildings, for lists and windows: taken of the models, so that one gets what one has seen."""

SHAPE = 8 / 7  # of all these pictures (assets/models/scenery.py)

def building(model, w, h):
    """In the middle of a place of this size, as large as fits."""
    wide, high = min(w, h * SHAPE), min(h, w / SHAPE)
    return {"image": "CitySim/Pictures/" + model, "at": [round(x, 1) for x in ((w - wide) / 2, (h - high) / 2, wide, high)]}
