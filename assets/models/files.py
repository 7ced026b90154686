"""Where the files go, and how a model begins."""
import json
import os
import sys

sys.path.append(os.path.join(os.path.dirname(os.path.abspath(__file__)), ".."))

import writing
from gltf import Model

folders = {"resources": "", "content": ""}  # packaged with the game; offered by the content server

def into(resources, content):
    folders.update(resources=resources, content=content)

def write(name, content, folder="resources"):
    """Bytes as they are, else JSON."""
    writing.write(os.path.join(folders[folder], name), content if isinstance(content, bytes) else json.dumps(content, indent=1))

def start(name):
    """An empty model; all share one picture at the top."""
    return Model("../" * name.count("/") + "palette.png")

def save(model, name, children, **fields):
    """With these nodes below a root that is named like the file."""
    write(name + ".glb", model.file(model.node(name.split("/")[-1], children, **fields)))

def has(component, **fields):
    """Node extras with one component."""
    return {"components": [{"type": component, **fields}]}
