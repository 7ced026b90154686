"""Brings the game data into the content folder: make.py CONTENT RESOURCES

Data files are copied under their paths. The texts of a language, a file for each mode, become one; those of start.jsn are
packed with the program, too. Each map of maps/ becomes battlepresets/NAME.jsn, and the city's ground is drawn.
Rows of the shooter's gear get the keys that they share with the row before them.
"""
import base64
import collections
import json
import pathlib
import re
import struct
import sys
import zlib

sys.path.append(str(pathlib.Path(__file__).parent.parent))

from writing import write

HERE = pathlib.Path(__file__).parent
ATTACKER, OPPONENT, NEUTRAL = 1, 2, 4

# Cells: what blocks walking, and up to which height it blocks sight.
BLOCKS = {'x': 1, '#': 2, '%': 3}
# Units: type and side. Capitals are the opponent's.
UNITS = {
    'h': ('hq', ATTACKER), 'H': ('hq', OPPONENT),
    't': ('tower', ATTACKER), 'T': ('tower', OPPONENT),
    'w': ('wall', ATTACKER), 'W': ('wall', OPPONENT),
    'g': ('gate', ATTACKER), 'G': ('gate', OPPONENT),
    'B': ('barricade', NEUTRAL), 'R': ('roamer', OPPONENT),
}
EVEN = {'hq', 'tower'}  # as many cells wide and deep
PRESET_DEPLOY_AREA = 1  # area 0

# The city's ground: what a cell is for, and where. Later rectangles (x, z, width, depth) win. Only cells that are for
# nothing can be built on, and only inside BUILDING_GROUND.
BLOCKED, PATH, GATE, SPAWN, ZOMBIES, ROAM = 1, 4, 8, 16, 32, 128
CITY_GROUND = -24, -24, 48, 48
BUILDING_GROUND = -18, -17, 36, 35
CITY_CELLS = [
    (ROAM, *CITY_GROUND), (ZOMBIES, -24, 22, 48, 2), (BLOCKED, -19, -18, 38, 37), (0, *BUILDING_GROUND),
    (PATH, -2, -16, 4, 20), (PATH, -9, -5, 18, 4), (PATH, -6, 7, 12, 2), (GATE, -2, -23, 4, 7), (SPAWN, -2, -24, 4, 1)]


def raw(cell):
    return cell * 2 + 1 << 31  # the cell's middle


def layer(cells):
    return base64.b64encode(zlib.compress(bytes(cells), 9)).decode()


def read_map(text):
    """The settings before the drawing, and its rows from the bottom up."""
    settings, rows = {'area': [], 'convoy': [], 'patrol': [], 'name': {}}, []
    for line in text.splitlines():
        if not line or line.startswith('//'):
            continue
        word, *values = line.split()
        if word in ('area', 'convoy', 'patrol'):
            settings[word].append([int(value) for value in values])
        elif word == 'name':
            settings[word][int(values[1]), int(values[2])] = values[0]
        elif values:
            settings[word] = values
        else:
            rows.append(line)
    return settings, rows[::-1]


def place(cell, size, kind):
    """What is an even number of cells wide stands on the corner of its cell that is nearer to the middle of the field, so
    that a drawing whose sides are alike makes a battle whose sides are."""
    return cell + 1 if kind in EVEN and 2 * cell < size else cell


def preset(name, text):
    settings, rows = read_map(text)
    width, height = len(rows[0]), len(rows)
    for y, row in enumerate(rows):
        if len(row) != width:
            sys.exit(f'{name}: row {height - y} has {len(row)} cells instead of {width}')
    blocked, own, theirs, hints = ([0] * (width * height) for _ in range(4))
    squads = []
    mine, foes = (int(value) for value in settings['deploy'])
    for y, row in enumerate(rows):
        for x, cell in enumerate(row):
            at = x + y * width
            own[at] = PRESET_DEPLOY_AREA if y < mine else 0
            theirs[at] = PRESET_DEPLOY_AREA if y >= foes else 0
            if cell in BLOCKS:
                blocked[at] = BLOCKS[cell]
            elif cell in UNITS:
                kind, side = UNITS[cell]
                # Units face the other side: an eighth of a turn is 1.
                unit = {'i': {'t': kind}, 'c': 1, 'r': 0, 'v': 0 if side == ATTACKER else 4}
                if (x, y) in settings['name']:
                    unit['n'] = settings['name'].pop((x, y))
                squads.append({'sid': len(squads) + 1, 'f': side, 'posX': place(x, width, kind),
                               'posY': place(y, height, kind), 'utypeCnts': [unit]})
            elif cell != '.':
                sys.exit(f'{name}: "{cell}" is no cell')
    if settings['name']:
        sys.exit(f'{name}: nobody stands where these are named: {settings["name"]}')
    for number, left, bottom, right, top in settings['area']:
        for y in range(bottom, top + 1):
            for x in range(left, right + 1):
                hints[x + y * width] |= 1 << number
    # Places in cells, as fixed-point numbers: a unit that is sent on a patrol goes from one to the next.
    # Who drives in a convoy keeps to his way whatever he sees, waits at each place for some seconds, and tells triggers
    # the number of the place when he leaves it.
    patrols = [{'nodes': [{'x': raw(x), 'z': raw(z), 'p': wait << 32, 'id': i}
                          for i, (x, z, wait) in enumerate(zip(way[::3], way[1::3], way[2::3]))], 'e': 1 << 32}
               for way in settings['convoy']]
    patrols += [{'nodes': [{'x': raw(x), 'z': raw(z), 'p': 0} for x, z in zip(way[::2], way[1::2])], 'e': 0}
                for way in settings['patrol']]
    ground = {'x': width, 'y': height, 'gflags': layer(blocked), 'dpyatk': layer(own), 'dpyop': layer(theirs),
              'ahint': layer(hints), 'mapEnvID': settings['scenery'][0]}
    wave = {'gX': width, 'gY': height, 'squads': squads, 'nsqID': len(squads) + 1, 'patrols': patrols, 'map': ground}
    return {'rseed': 1, 'waves': [wave]}


def city_grid():
    x0, z0, wide, deep = CITY_GROUND
    cells = bytearray(wide * deep)
    for kind, x, z, w, d in CITY_CELLS:
        for row in range(z - z0, z - z0 + d):
            cells[row * wide + x - x0:row * wide + x - x0 + w] = bytes([kind]) * w
    return struct.pack('<BhhHH', 3, x0, z0, wide, deep) + cells + struct.pack('<hhHH', *BUILDING_GROUND)


# Sections whose rows state only what changes.
ROWS = {"weapons.jsn": ["weapons", "components"], "armor.jsn": ["armorBaseStats", "armorComponents"]}


def no_key_twice(pairs):
    """The game would only see the last one: what a merge of two changes easily leaves behind."""
    twice = [key for key, count in collections.Counter(key for key, _ in pairs).items() if count > 1]
    if twice:
        raise ValueError('these keys stand twice: ' + ', '.join(twice))
    return dict(pairs)


def read(file):
    text = re.sub(r'("(?:[^"\\]|\\.)*")|//[^\n]*', lambda match: match[1] or "", file.read_text())
    try:
        return json.loads(text, object_pairs_hook=no_key_twice)
    except ValueError as error:
        sys.exit(f'{file}: {error}')


def with_whole_rows(data, sections):
    for section in sections:
        for rows in data[section].values():
            for before, row in zip(rows, rows[1:]):
                row.update({key: value for key, value in before.items() if key not in row})
    return json.dumps(data, separators=(',', ':'))


def with_words(value, words):
    """The same with other words in its texts."""
    if isinstance(value, dict):
        return {key: with_words(inner, words) for key, inner in value.items()}
    if isinstance(value, list):
        return [with_words(inner, words) for inner in value]
    return re.sub(r'\w+', lambda word: words.get(word[0], word[0]), value) if isinstance(value, str) else value


def with_likes(name, rows):
    """{"like": ID, WORD: OTHER} is a copy of that row, which stands above it, with another word in each place of this one."""
    whole = {}
    for id, row in rows.items():
        like = row.pop('like', None)
        if like:
            if like not in whole:
                sys.exit(f'{name}: {id}: there is no "{like}" above it')
            for word in row:
                if with_words(whole[like], {word: ''}) == whole[like]:
                    sys.exit(f'{name}: {id}: "{like}" has no word "{word}"')
            row = with_words(whole[like], row)
        whole[id] = row
    return json.dumps(whole, ensure_ascii=False)


def texts(language):
    """All texts of a language. No two modes may use the same key."""
    joined, owner = {}, {}
    for file in sorted(language.glob('*.jsn')):
        for key, text in read(file).items():
            if key in joined:
                sys.exit(f'{file}: "{key}" stands in {owner[key]} too')
            joined[key], owner[key] = text, file.name
    return joined


def write_texts(folder, language, content):
    file = folder / 'locale' / f'{language}.jsn'
    write(file, json.dumps(content, ensure_ascii=False, indent=0))
    return file


def main(target, resources):
    target = pathlib.Path(target)
    made = set()
    for language in (HERE / 'locale').iterdir():
        made.add(write_texts(target, language.name, texts(language)))
        write_texts(pathlib.Path(resources), language.name, read(language / 'start.jsn'))
    for file in HERE.rglob('*.jsn'):
        if HERE / 'locale' in file.parents:
            continue
        copy = target / file.relative_to(HERE)
        made.add(copy)
        data = read(file)
        write(copy, with_whole_rows(data, ROWS[file.name]) if file.name in ROWS
              else with_likes(file.name, data) if file.name == 'tutorial.jsn' else file.read_bytes())
    presets = target / 'battlepresets'
    for file in (HERE / 'maps').glob('*.txt'):
        made.add(presets / f'{file.stem}.jsn')
        write(presets / f'{file.stem}.jsn', json.dumps(preset(file.name, file.read_text()), separators=(',', ':')))
    write(target / 'city' / 'grids' / 'stage0.bin', city_grid())
    # What has been deleted or renamed since. The models' clips are made elsewhere.
    for file in set(target.rglob('*.jsn')) - made:
        if target / 'assets' not in file.parents:
            file.unlink()


if __name__ == '__main__':
    main(*sys.argv[1:])
