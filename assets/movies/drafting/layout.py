"""Lays blocks out in rows: pictures at the left or on top, actions at the foot or, in list rows, at the right."""
from .blocks import ACTIONS, FIGURES, HEAD, PICTURE, TEXT, Flanked, Series

GAP = 24

def rows_of(blocks, w):
    rows, used = [], 0
    for block in blocks:
        last = rows[-1] if rows else []
        if last and not block.alone and not last[-1].alone and last[-1].band == block.band and used + GAP + block.w <= w:
            last.append(block)
            used += GAP + block.w
        else:
            rows.append([block])
            used = block.w
    return [sorted(row, key=lambda block: block.order) for row in rows]

def place_row(row, x, y, w, centered):
    """[(block, x, y, w, h)] and the row's height. Buttons stand in the middle."""
    centered = centered or all(block.band == ACTIONS for block in row)
    growing = sum(block.grow for block in row)
    spare = w - sum(block.w for block in row) - GAP * (len(row) - 1)
    widths = [block.w + (spare / growing if block.grow else 0) for block in row]
    if len({block.kind for block in row}) == 1 and growing == len(row):  # equals share by their weight
        whole = sum(block.weight for block in row)
        widths = [(w - GAP * (len(row) - 1)) * block.weight / whole for block in row]
    widths = [min(w, block.most, round(width)) for block, width in zip(row, widths)]
    if centered:
        x += round((w - sum(widths) - GAP * (len(row) - 1)) / 2)
    heights = [block.fit(width) for block, width in zip(row, widths)]
    tallest, placed = max(heights), []
    for block, width, height in zip(row, widths, heights):
        placed.append((block, x, round(y + (tallest - height) / 2), width, height))
        x += width + GAP
    return placed, tallest

def column(blocks, x, y, w, centered, gap=GAP):
    placed, top = [], y
    for row in rows_of(blocks, w):
        if placed:
            y += 12 if row[0].band == placed[-1][0].band else gap
        done, height = place_row(row, x, y, w, centered)
        placed += done
        y += height
    return placed, y - top

def arrange(blocks, w, centered=True, actions_right=False):
    """Places all blocks within the width; the height follows."""
    flow = flanked(sorted((block for block in blocks if block.where == "flow"), key=lambda block: block.band))
    actions = [block for block in flow if block.band == ACTIONS] if actions_right else []
    rest = [block for block in flow if block not in actions]
    right = max(block.w for block in actions) + GAP if actions else 0
    placed, height = (actions_right and in_columns(rest, w - right)) or with_picture(rest, w - right, centered)
    if actions:
        for block in actions:
            block.alone = True
        done, tall = column(actions, w - right + GAP, 0, right - GAP, centered)
        whole = max(height, tall)
        placed = shifted(placed, (whole - height) / 2) + shifted(done, (whole - tall) / 2)
        height = whole
    return placed, round(height)

def in_columns(blocks, w):
    """A picture, names, and at the right a few figures; None if there is more."""
    picture = [block for block in blocks if block.band == PICTURE]
    letters = [block for block in blocks if block.band in (HEAD, TEXT) and block.kind in ("title", "label")]
    figures = [block for block in blocks if block.band == FIGURES]
    right = sum(block.w + GAP for block in figures)
    left = sum(block.w + GAP for block in picture)
    others = len(blocks) > len(picture + letters + figures) or any(isinstance(block, Series) for block in blocks)
    if others or not letters or not figures or len(picture) > 1 or right > 0.6 * (w - left):
        return None
    for block in letters:
        block.alone = True
    placed, height = column(letters, left, 0, w - left - right, False, 0)
    tall = max([height] + [block.h for block in picture + figures])
    placed = shifted(placed, (tall - height) / 2)
    placed += [(block, 0, round((tall - block.h) / 2), block.w, block.h) for block in picture]
    x = w - right + GAP
    for block in figures:
        placed.append((block, x, round((tall - block.h) / 2), block.w, block.h))
        x += block.w + GAP
    return placed, tall

def flanked(flow):
    """Gear goes to both sides of whom it belongs to."""
    gear = [block for block in flow if block.kind == "gear_slot" or isinstance(block, Series) and block.one.kind == "gear_slot"]
    picture = next((block for block in flow if hasattr(block, "figure")), None)
    if not gear or not picture:
        return flow
    return [Flanked(picture, gear) if block is picture else block for block in flow if block not in gear]

def with_picture(blocks, w, centered):
    """As much as fits stands beside the picture, the rest below."""
    picture = next((block for block in blocks if block.band == PICTURE and not block.alone), None)
    room = w - (picture.w if picture else 0) - GAP
    beside = []
    for block in blocks:
        if not picture or block is picture:
            continue
        if block.band == ACTIONS or block.w > room or column(beside + [block], 0, 0, room, False)[1] > 1.2 * picture.h:
            break
        beside.append(block)
    if not beside:
        return column(blocks, 0, 0, w, centered)
    placed, height = column(beside, picture.w + GAP, 0, room, False)
    tall = max(height, picture.h)
    placed = [(picture, 0, 0, picture.w, picture.h)] + shifted(placed, (tall - height) / 2)
    under, more = column([block for block in blocks if block is not picture and block not in beside], 0, tall + GAP, w, centered)
    return placed + under, tall + (GAP + more if under else 0)

def shifted(placed, down):
    return [(block, x, round(y + down), w, h) for block, x, y, w, h in placed]
