"""Drafts of symbols that nobody has drawn yet, from what the game asks of them."""
from .frames import draft
from .wanted import lines, symbols_of

def drafts_for(movies):
    """{file: [source]} of all symbols that these movies lack."""
    drafts = {}
    for path in lines():
        if path.startswith("UI/") and "<" not in path and "{" not in path:
            file, symbol = path.split(":")
            if file not in movies or symbol not in movies[file].symbols:
                drafts.setdefault(file, []).append(draft(file[3:-4], symbol))
    return drafts
