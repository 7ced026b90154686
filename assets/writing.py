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
    # Not beside it: games list the whole folder. The build's folder "new" lies on the same disk.
    folder = next((top / "new" for top in path.parents if (top / "new").is_dir()), tempfile.gettempdir())
    new = Path(folder, f"{os.getpid()}-{path.name}")
    new.write_bytes(data)
    shutil.move(new, path)
