"""The level sources: drawings in, level lines out.  README.md beside this file describes the format."""

import re
from pathlib import Path

HERE = Path(__file__).parent
LAYERS = ('l1', 'l2', 'l3', 'l4')
SIDE = 9                                          # every drawing has nine rows of nine cells

# What may stand in a cell of each layer; a code that is not listed is a slip of the pen.
CODES = {
    'l1': r'[?a-f](?:[-|+@%&_]|\d\d)?|[\^ok]|(?:!|g|golw|golm|#|\$|v)\d?|egg@\d?(?:,4)?|iccr\d?(?:,2)?|mosh|home'
          r'|hive|hive,,1|hivg,,1|pump2?|ston|dama|tote|magn',
    'l2': r'l[A-F]|l1?|jam|berr|pata|patb',
    'l3': r'/1?|s\d?(?:,2)?|web\d?|ice\d?(?:,\d)?(?:,[5-8])?|icec\d?(?:,2)?|bee(?:,,1)?',
    'l4': r':|tede,,(?:3?),\d?(?:,\d)?|tedd\d|whi[lr]\d?(?:,\d)?,1|whil,,1|q(?:\d(?:,\d)?)?',
}
MARKS = '.O&tuvXYZWTUVS'                          # cell marks, in the order in which they are written
EMPTY = {'xf': ',', **dict.fromkeys(LAYERS, '.')}
HEADER = set('init flags G1 G!1 semtoffset semtmoveadd semtfunnelstart semtfunnelend semtbegin goal supp noobjective '
             'msepr mystery star1 star2 star3 colors philemon boss goldmax '
             'FILEDATA available semt snail snailtypes icegrow timebombs gold spider totemmax'.split())


class SourceError(Exception):
    """A slip in a source file, told with its file, line and, on a board, its cell."""


class Level:
    """One level as it is written: header lines, drawings in their order, and what only some levels have."""

    def __init__(self, number, place):
        self.number, self.place = number, place
        self.header = []
        self.drawings = []                        # (layer or "xf", nine rows of nine words)
        self.links = []                           # (from, letter, to)
        self.short = {}                           # block of the xf line: how many of its nine cells are written
        self.spawns = []

    def lines(self):
        """The level lines, as the engine's own map export would write them."""
        found = list(self.header)
        for layer, rows in self.drawings:
            if layer != 'xf':
                found += layer_lines(layer, rows)
        if any(layer in LAYERS for layer, _ in self.drawings):
            found.append(self.pattern_line())
        return found + self.spawns

    def pattern_line(self):
        rows = next((rows for layer, rows in self.drawings if layer == 'xf'), None)
        if rows is None:                          # pieces enter along the top row unless a drawing says otherwise
            rows = [['.'] * SIDE] + [[','] * SIDE] * (SIDE - 1)
        words = ['xf']
        for y in range(0, SIDE, 3):
            for x in range(0, SIDE, 3):
                cells = ['<'.join(rows[y + i // 3][x + i % 3]) for i in range(9)]
                count = self.short.get((x, y), 9)
                if count:
                    words += [f'{x},{y},{x + 3},{y + 3}', ''.join(cells[:count])]
        for (x, y), letter, (u, v) in sorted(self.links, key=lambda link: (link[0][::-1], 'xyzw'.index(link[1]))):
            words += [f'{x},{y},{x + 1},{y + 1}', letter, f'{u},{v},{u + 1},{v + 1}', '*']
        return ' '.join(words)


def neighbours(cell):
    x, y = cell
    return ('v', (x, y + 1)), ('>', (x + 1, y)), ('<', (x - 1, y)), ('^', (x, y - 1))


def layer_lines(layer, rows):
    """One line for each code of a drawing, its cells joined to the path that the map export draws."""
    codes = {(x, y): rows[y][x] for y in range(SIDE) for x in range(SIDE) if rows[y][x] != '.'}
    order = [(x, y) for y in range(SIDE) for x in range(SIDE)]
    lines = []
    for start, first in enumerate(order):
        if first not in codes:
            continue
        code = codes.pop(first)
        words, here, last, scan = [f'{first[0]},{first[1]}'], first, first, start
        while scan < len(order):
            here = next((cell for _, cell in neighbours(here) if codes.get(cell) == code), None)
            if here is None:                      # nothing near: look on from the next cell of the board
                here = order[scan]
                scan += 1
                if codes.get(here) != code:
                    continue
            del codes[here]
            step = next((arrow for arrow, cell in neighbours(last) if cell == here), None)
            if step is None:
                words.append(f'{here[0]},{here[1]}')
            elif words[-1][0].isdigit():
                words.append(step)
            else:
                words[-1] += step
            last = here
        lines.append(' '.join([layer, code, *words]))
    return lines


# ---------------------------------------------------------------- reading

def read_file(path):
    """The levels of one source file."""
    levels, level, drawing = [], None, None
    for at, text in enumerate(path.read_text().splitlines(), 1):
        place = f'{path.parent.name}/{path.name}:{at}'
        words = text.split()
        if not words or text.startswith('//'):
            continue
        if drawing is not None and len(drawing) < SIDE:
            drawing.append(read_row(place, level.drawings[-1][0], len(drawing), words))
        elif words[0] == 'level':
            if len(words) != 2 or not words[1].isdigit():
                raise SourceError(f'{place}: a level begins with the word "level" and its number')
            level, drawing = Level(int(words[1]), place), None
            levels.append(level)
        elif level is None:
            raise SourceError(f'{place}: this line belongs to no level')
        elif text in (*LAYERS, 'xf'):
            drawing = []
            level.drawings.append((text, drawing))
        elif words[0] == 'link':
            level.links.append(read_link(place, words))
        elif words[0] == 'short':
            x, y = read_cell(place, words[1])
            level.short[x, y] = int(words[2])
        elif words[0] == 'spec':
            level.spawns.append(text)
        elif words[0] in HEADER:
            if level.drawings:
                raise SourceError(f'{place}: "{words[0]}" must stand before the drawings')
            if text != ' '.join(words):
                raise SourceError(f'{place}: words are parted by one blank')
            level.header.append(text)
        else:
            raise SourceError(f'{place}: "{words[0]}" is no key of a level')
    for level in levels:
        for layer, rows in level.drawings:
            if len(rows) != SIDE:
                raise SourceError(f'{level.place}: the drawing {layer} of level {level.number} has {len(rows)} rows')
    return levels


def read_row(place, layer, y, words):
    if len(words) != SIDE:
        raise SourceError(f'{place}: row {y} of {layer} has {len(words)} cells')
    for x, word in enumerate(words):
        if layer == 'xf':
            good = word == ',' or list(word) == sorted(set(word), key=f'{MARKS}{word}'.index) and not set(word) - set(MARKS)
        else:
            good = word == '.' or re.fullmatch(CODES[layer], word)
        if not good:
            raise SourceError(f'{place}: cell {x},{y} of {layer} holds "{word}"')
    return words


def read_cell(place, word):
    if not re.fullmatch(r'[0-8],[0-8]', word):
        raise SourceError(f'{place}: "{word}" is no cell')
    return tuple(map(int, word.split(',')))


def read_link(place, words):
    if len(words) != 4 or words[2] not in 'xyzw':
        raise SourceError(f'{place}: a link reads "link 0,2 w 0,4"')
    return read_cell(place, words[1]), words[2], read_cell(place, words[3])


# ---------------------------------------------------------------- chest groups

def read_groups():
    """The chest groups: {group: (parent main level, levels with the chest, chest type, reward)}."""
    rows = [line.split(maxsplit=4) for line in (HERE / 'side/groups.txt').read_text().splitlines()
            if line and not line.startswith('//')]
    return {int(group): (parent, int(size), kind, reward) for group, parent, size, kind, reward in rows}


def group_flags(number, groups):
    """What a level's bare "flags depend" and "flags chest_type" stand for."""
    group, k = number % 100000 // 1000, number % 1000
    parent, size, kind, _ = groups[group]
    first = 1 if group > 25 or k == size else max(k - 1, 1)      # the first 25 groups name only the level before
    depend = ' '.join(['flags depend 0', f'main:{parent}', *(f'main:{parent}-{i}' for i in range(first, k))])
    return {'flags depend': depend, 'flags chest_type': f'flags chest_type {kind}'}


# ---------------------------------------------------------------- the catalogues

def read_catalogue():
    """Every level that players meet, chest nodes included: {number: lines}."""
    groups, catalogue = read_groups(), {}
    for folder in ('main', 'events', 'side'):
        for level in read_folder(folder):
            flags = group_flags(level.number, groups) if folder == 'side' else {}
            for line in flags:
                if not any(word.startswith(line) for word in level.header):
                    raise SourceError(f'{level.place}: side level {level.number} lacks "{line}"')
            level.header = [flags.get(line, line) for line in level.header]
            catalogue[level.number] = level.lines()
    for group, (_, size, _, reward) in groups.items():
        number = 100000 + 1000 * group + size
        flags = group_flags(number, groups)
        catalogue[number] = [flags['flags depend'], f'flags reward {reward}', 'flags noplay 1', flags['flags chest_type']]
    return dict(sorted(catalogue.items()))


def read_tests():
    """The test catalogue: {number: lines}."""
    return {level.number: level.lines() for level in sorted(read_folder('test'), key=lambda level: level.number)}


def read_folder(folder):
    seen = {}
    for path in sorted((HERE / folder).glob('*.txt')):
        if path.name == 'groups.txt':
            continue
        for level in read_file(path):
            if level.number in seen:
                raise SourceError(f'{level.place}: level {level.number} stands at {seen[level.number]} already')
            seen[level.number] = level.place
            yield level
