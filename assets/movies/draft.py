#!/usr/bin/python3
"""Writes a first draft of a movie: draft.py MOVIE [SYMBOL...] prints the source of ui/MOVIE.py, to be improved by hand.

The list of what the game asks (symbols.jsonl) gives names and kinds; what they mean, and a layout that suits them, is
inferred.
"""
import sys

from drafting import draft, symbols_of

def main():
    movie, *symbols = sys.argv[1:]
    symbols = symbols or symbols_of(movie)
    if not symbols:
        raise SystemExit(f"{movie}: the game asks for no symbol of this movie")
    print(f'"""{movie}."""\nfrom kit import *\n\nmovie = Movie("UI/{movie}.swf")\n')
    print("\n".join(draft(movie, symbol) for symbol in symbols), end="")

if __name__ == "__main__":
    main()
