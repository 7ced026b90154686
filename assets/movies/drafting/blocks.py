"""Blocks of a layout: how much room a thing needs, and the calls that draw it there."""
from dataclasses import dataclass
from typing import Callable

from .source import Call, Formula, Loop, Raw

HEAD, PICTURE, TEXT, FIGURES, BARS, ROWS, GROUPS, LIST, ACTIONS = range(9)  # bands, from top to bottom

@dataclass
class Block:
    """`draw(x, y, w, h)` gives one call or several. Blocks that grow share what is left of their row."""
    name: str
    kind: str
    w: float
    h: float
    band: int
    draw: Callable = None
    grow: bool = False
    alone: bool = False  # takes a whole row
    order: int = 0       # within its row
    where: str = "flow"  # or "under" and "over" everything else, in the whole area
    weight: float = 1    # its part of what is left
    most: float = 2000   # never wider
    label: str = ""      # of a button

    def fit(self, w):
        """Its height at this width."""
        return self.h

    def calls(self, x, y, w, h):
        drawn = self.draw(x, y, w, h)
        return drawn if isinstance(drawn, list) else [drawn]

def beside(picture, letters, gap=12):
    """An icon before its text."""
    def draw(x, y, w, h):
        left = picture.w + gap
        return (picture.calls(x, y + (h - picture.h) / 2, picture.w, picture.h) +
                letters.calls(x + left, y + (h - letters.h) / 2, w - left, letters.h))
    return Block(letters.name, letters.kind, picture.w + gap + letters.w, max(picture.h, letters.h), letters.band, draw,
                 letters.grow, letters.alone)

def above(label, value):
    """A small name over its figure."""
    def draw(x, y, w, h):
        return label.calls(x, y, w, label.h) + value.calls(x, y + label.h, w, value.h)
    return Block(value.name, "named", max(label.w, value.w), label.h + value.h, FIGURES, draw, True)

class Stack(Block):
    """Of these the game shows one at a time: all have the same place."""

    def __init__(self, blocks):
        first = max(blocks, key=lambda block: block.w)
        super().__init__(first.name, first.kind, first.w, first.h, first.band, None, first.grow, first.alone)
        self.blocks = blocks

    def fit(self, w):
        return max(block.fit(w) for block in self.blocks)

    def calls(self, x, y, w, h):
        return [Call("one_of", kids=[call for block in self.blocks for call in block.calls(x, y, w, block.fit(w))])]

class Flanked(Block):
    """A figure with its gear in a column at each side: one series, or single slots in turns."""

    def __init__(self, picture, gear):
        super().__init__(picture.name, "picture", 900, 620, PICTURE, None, True, True)
        self.picture, self.gear = picture, gear
        self.slot = gear[0].one if isinstance(gear[0], Series) else gear[0]

    def calls(self, x, y, w, h):
        size, right = self.slot.w, w - self.slot.w
        room = w - 2 * size - 48
        drawn = self.picture.figure(x + (w - room) / 2, y, room, h)
        if self.slot is self.gear[0]:
            for i, slot in enumerate(self.gear):
                drawn += slot.calls(x + i % 2 * right, y + i // 2 * (size + 12), size, size)
            return drawn
        half = -(-self.gear[0].count // 2)
        at_x, at_y = Formula(f"{x:g} + i // {half} * {right:g}"), Formula(f"{y:g} + i % {half} * {size + 12:g}")
        return drawn + [Loop(self.slot.calls(at_x, at_y, size, size), self.gear[0].count)]

class Series(Block):
    """Numbered siblings that look alike, in even rows, drawn by a loop."""

    def __init__(self, one, nodes, centered, gap=12):
        super().__init__(nodes[0].name, "series", one.w, one.h, one.band, None, True, True)
        self.one, self.count, self.gap = one, len(nodes), gap
        self.centered = centered or one.kind == "reward_slot"
        nodes[0].name = numbered(nodes[0].name)

    def cell(self, w):
        most = 1 if self.one.alone else max(1, int((w + self.gap) // (self.one.w + self.gap)))
        columns = -(-self.count // -(-self.count // most))
        width = int((w - (columns - 1) * self.gap) / columns) if self.one.grow or self.one.alone else self.one.w
        return columns, width, self.one.fit(width)

    def fit(self, w):
        columns, _, height = self.cell(w)
        return -(-self.count // columns) * (height + self.gap) - self.gap

    def calls(self, x, y, w, h):
        columns, width, height = self.cell(w)
        across, down = width + self.gap, height + self.gap
        if self.centered:
            x += round((w - columns * across + self.gap) / 2)
        column, line = ("i", "0") if columns == self.count else ("i", "i")
        if 1 < columns < self.count:
            column, line = f"i % {columns}", f"i // {columns}"
        at_x = Formula(f"{x:g} + {column} * {across:g}" if x else f"{column} * {across:g}") if columns > 1 else x
        at_y = Formula(f"{y:g} + {line} * {down:g}" if y else f"{line} * {down:g}") if columns < self.count else y
        calls = self.one.calls(at_x, at_y, width, height)
        for call in calls:  # tabs of many sets count them
            call.args = tuple(Raw("str(i + 1)") if arg == "TAB" else arg for arg in call.args)
        return [Loop(calls, self.count)]

def numbered(name):
    """The name of each sibling, as a formula."""
    stem = name.rstrip("0123456789")
    digits, first = len(name) - len(stem), int(name[len(stem):])
    return Raw('f"' + stem + "{i" + (f" + {first}" if first else "") + (":02" if digits == 2 else "") + '}"')
