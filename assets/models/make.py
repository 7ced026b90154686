"""Makes all models of the game: make.py RESOURCES CONTENT [word ...]

Writes them into the folder of packaged resources under the names by which the game finds them, and what it must know of
their clips into the content server's. With words, only files whose names hold one of them are made again.
"""
import os
import sys
from multiprocessing import Pool

import backdrops
import campaign
import characters
import effects
import files
import levels
import machines
import markings
import missions
import narrators
import scenery
import weapons
from at_once import at_once

MODULES = backdrops, campaign, characters, machines, scenery, levels, weapons, missions, narrators, effects, markings

def run(job):
    make, name, *rest = job
    make(name, *rest)

def remove_others(resources, names):
    """Models that nobody makes any more: the game would still find them."""
    for folder, _, found in os.walk(resources):
        for file in found:
            path = os.path.join(folder, file)
            if file.endswith(".glb") and os.path.relpath(path, resources)[:-4] not in names:
                os.remove(path)

def main(resources, content, *words):
    jobs = [job for module in MODULES for job in module.jobs()]
    names = [job[1] for job in jobs]
    assert len(set(names)) == len(names), "two files with one name"
    # takes 250; the rest is for compilers, which run meanwhile
    with Pool(at_once(2000), initializer=files.into, initargs=(resources, content)) as pool:
        wanted = [job for job in jobs if not words or any(word.lower() in job[1].lower() for word in words)]
        if not words:
            remove_others(resources, names)
        print(len(list(pool.imap_unordered(run, wanted))), "models")

if __name__ == "__main__":
    main(*sys.argv[1:])
