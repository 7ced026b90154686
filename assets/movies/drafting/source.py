"""Python source of the calls that draw a symbol, broken into lines that can be read."""

import textwrap

import kit

WIDTH = 130

class Raw(str):
    """A piece of source that stands as it is."""

class Formula:
    """A number that depends on the count of a loop."""

    def __init__(self, text, more=0):
        self.text, self.more = text, more

    def __add__(self, number):
        return Formula(self.text, self.more + number)

    def __sub__(self, number):
        return self + -number

    def __str__(self):
        return self.text + (f" + {literal(self.more)}" if self.more > 0 else f" - {literal(-self.more)}" if self.more else "")

class Call:
    """One call: plain arguments first, then the kids, each on a line of its own when they don't fit, then the keys."""

    def __init__(self, function, *args, kids=(), **keys):
        self.function, self.args, self.kids, self.keys = function, args, list(kids), keys

    def lines(self, indent):
        head = f"{self.function}({', '.join(map(literal, self.args))}"
        tail = "".join(f", {key}={literal(value)}" for key, value in self.keys.items()) + ")"
        if not self.kids:
            return [head + tail if self.args else head + tail.removeprefix(", ")]
        kids = [kid.lines(indent + 4) for kid in self.kids]
        whole = ", ".join([head] * bool(self.args) + [kid[0] for kid in kids]) + tail
        if not self.args:
            whole = head + whole
        if all(len(kid) == 1 for kid in kids) and len(whole) + indent <= WIDTH:
            return [whole]
        lines = [head + ("," if self.args else "")]
        for i, kid in enumerate(kids):
            end = tail if i == len(kids) - 1 else ","
            lines += ["    " + line for line in kid[:-1]] + ["    " + kid[-1] + end]
        return lines

    def all_calls(self):
        yield self
        for kid in self.kids:
            for call in kid.calls if isinstance(kid, Loop) else [kid]:
                yield from call.all_calls()

    def made(self):
        """The item that the call makes."""
        return eval("\n".join(self.lines(0)), vars(kit))

class Loop:
    """What `calls` draw, once for each i."""

    def __init__(self, calls, count):
        self.calls, self.count = calls, count

    def lines(self, indent):
        inner = self.calls[0] if len(self.calls) == 1 else Call("", kids=self.calls)
        lines = inner.lines(indent + 1)
        if len(self.calls) > 1:  # a list of several
            lines[0] = "[" + lines[0][1:]
            lines[-1] = lines[-1][:-1] + "]"
        lines[0] = "[" + lines[0]
        lines[-1] += f" for i in range({self.count})]"
        return lines

def literal(value):
    if isinstance(value, float):
        return str(int(value)) if value == int(value) else str(round(value, 1))
    if isinstance(value, (Raw, Formula)):
        return str(value)
    if isinstance(value, str):
        return '"' + value.replace('"', '\\"') + '"'
    if isinstance(value, dict):
        return "{" + ", ".join(f"{literal(key)}: {literal(part)}" for key, part in value.items()) + "}"
    if isinstance(value, (list, tuple)):
        inside = ", ".join(map(literal, value))
        return f"[{inside}]" if isinstance(value, list) else f"({inside})"
    return repr(value)

def function(name, call, note=""):
    """A symbol's function; the note becomes its docstring."""
    lines = call.lines(4)
    plain = name.isidentifier()
    head = ["@movie.symbol", f"def {name}():"] if plain else [f"def {''.join(c if c.isalnum() else '_' for c in name)}():"]
    about = textwrap.wrap(f'"""{note[0].upper() + note[1:]}."""', 116) if note else []
    body = ["    " + line for line in about] + ["    return " + lines[0], *("    " + line for line in lines[1:])]
    return "\n".join(head + body) + "\n"
