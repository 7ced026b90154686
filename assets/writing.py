"""How all makers of content write their files. A game or a test may read them meanwhile, so a file appears whole, and one
that would stay the same isn't touched."""
import os
import shutil
import tempfile
from pathlib import Path

def write(path, content):
    """Bytes or a text."""
    path, data = Path(path), content.encode() if isinstance(content, str) else content
    if path.is_file() and path.read_bytes() == data:
        return
    path.parent.mkdir(parents=True, exist_ok=True)
    new = Path(tempfile.gettempdir(), f"{os.getpid()}-{path.name}")  # not beside it: games list the whole folder
    new.write_bytes(data)
    shutil.move(new, path)
