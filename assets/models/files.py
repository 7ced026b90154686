"""Where the files go, and how a model begins."""
import json
import os

from gltf import Model

folders = {"resources": "", "content": ""}  # packaged with the game; offered by the content server

def into(resources, content):
    folders.update(resources=resources, content=content)

def path(name, folder="resources"):
    full = os.path.join(folders[folder], name)
    os.makedirs(os.path.dirname(full), exist_ok=True)
    return full

def write(name, content, folder="resources"):
    """Bytes as they are, else JSON."""
    with open(path(name, folder), "wb") as out:
        out.write(content if isinstance(content, bytes) else json.dumps(content, indent=1).encode())

def start(name):
    """An empty model; all share one picture at the top."""
    return Model("../" * name.count("/") + "palette.png")

def save(model, name, children, **fields):
    """With these nodes below a root that is named like the file."""
    model.save(path(name + ".glb"), model.node(name.split("/")[-1], children, **fields))

def has(component, **fields):
    """Node extras with one component."""
    return {"components": [{"type": component, **fields}]}
