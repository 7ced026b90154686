"""What the game asks of its movies: symbols.jsonl as trees of clips."""
import json
import re
from dataclasses import dataclass, field
from functools import cache
from pathlib import Path

@dataclass
class Node:
    name: str
    kind: str = "clip"
    frames: list = field(default_factory=list)
    like: str = ""
    marks: dict = field(default_factory=dict)  # labels within the section of another
    gauge: bool = False  # its frames run from empty to full
    count: bool = False  # frame n shows n things
    path: str = ""  # of the symbol that holds it
    kids: list = field(default_factory=list)

    @property
    def symbol(self):
        return self.path.split(":")[-1]

    def kid(self, name):
        return next((kid for kid in self.kids if kid.name == name), None)

    def names(self):
        return {kid.name for kid in self.kids}

@cache
def lines():
    path = Path(__file__).parent.parent / "symbols.jsonl"
    return {line["symbol"]: line for line in map(json.loads, path.read_text().splitlines())}

def symbols_of(movie):
    """Names of all symbols that the movie needs."""
    return [symbol.split(":")[1] for symbol in lines() if symbol.startswith(f"UI/{movie}.swf:")]

def tree(symbol):
    line = lines()[symbol]
    return node("", {key: value for key, value in line.items() if key != "children"}, line["children"], symbol)

def note(symbol):
    return lines()[symbol].get("note", "")

def node(name, asked, children, symbol):
    own = {path: child for path, child in children.items() if "/" not in path}
    made = Node(name, {"bitmaptext": "text", "unknown": "clip"}.get(asked.get("kind"), asked.get("kind", "clip")),
                asked.get("frames") or [],
                asked.get("like", ""), asked.get("marks", {}), bool(asked.get("gauge")), bool(asked.get("count")), symbol)
    for path in children:  # a few paths have no line for the clip on their way
        own.setdefault(path.split("/")[0], {})
    for path, child in own.items():
        inside = {below[len(path) + 1:]: other for below, other in children.items() if below.startswith(path + "/")}
        for single in each(path):
            made.kids.append(node(single, child, inside, symbol))
    if made.like in lines():
        asked = lines()[made.like]
        known = made.names()
        made.kids += [kid for kid in node("", {}, asked["children"], symbol).kids if kid.name not in known]
        made.frames = made.frames or asked.get("frames", [])
    return made

def each(name):
    """Names that stand for many, as "slot<1..5>"; none for those that only data knows, and for second choices."""
    if name.startswith("?"):
        return []
    span = re.search(r"<(\d)\.\.(\d)>", name)
    if span:
        return [name.replace(span[0], str(i)) for i in range(int(span[1]), int(span[2]) + 1)]
    if re.search(r"<i\b[^>]*>", name):
        return [re.sub(r"<i\b[^>]*>", str(i), name) for i in range(5 if name.startswith("star") else 4)]
    return [] if "<" in name else [name]
