"""The files of boards/: drawings in, level lines out.  README.md beside this file describes the form."""

import re

from board import SIDE, Slip, drawn, step
from lines import board_lines
from plan import FILES, HERE, chest_nodes, file_of, items, read_plan

# The keys of the lines that a level without a row of the plan, one of the test catalogue, writes out.
KEYS = set('init flags semt goal supp msepr mystery star1 star2 star3 colors philemon boss spec FILEDATA available '
           'snail snailtypes icegrow timebombs gold spider totemmax semtoffset semtmoveadd semtfunnelstart '
           'semtfunnelend semtbegin noobjective goldmax goldmin testswap G1 G!1 l1 l2 l3 l4 xf'.split())


class Drawing:
    """The source of one level: "level", its number and its idea, then rows of letters and a few statements."""

    def __init__(self, text, place=''):
        self.text, self.place = text.strip('\n'), place
        head = re.match(r'level (\d+)\b *(.*)', self.text)
        if not head:
            raise Slip(f'{place}a level begins with the word "level" and its number')
        self.number, self.idea = int(head[1]), head[2]

    def lines(self, row=None):
        try:
            return self.compiled(row)
        except Slip as slip:
            raise Slip(f'{self.place}level {self.number}: {slip}') from None

    def compiled(self, row):
        rows, everywhere, links, written, turned = [], [], [], [], False
        held = {'codes': row.codes.split(), 'marks': row.marks.split()} if row else {'codes': [], 'marks': []}
        for line in filter(str.strip, self.text.splitlines()[1:]):
            key, *words = line.split()
            if key == 'all':
                everywhere += words
            elif key == 'link':
                links += read_links(words)
            elif key == 'turn':
                turned = True
            elif key in held and not row:
                held[key] = words
            elif key in KEYS and not row:
                written.append(line)
            else:
                rows.append([key, *words])
        if not row and not rows:                                   # the board is written out as lines too
            return written
        grids = [[words[i] if i < len(words) else '.' for words in rows] for i in range(max(map(len, rows), default=1))]
        board = drawn(grids, everywhere, links, held['codes'], held['marks'], row.height if row else SIDE, turned)
        if row:
            short = {(int(x), int(y)): int(cells) for x, y, cells in re.findall(r'short (\d),(\d) (\d)', row.more)}
            return row.header(board.count) + board_lines(board, short, 'mixed' in items(row.more)) + row.spawns
        spawns = [line for line in written if line.startswith('spec ')]
        return [line for line in written if line not in spawns] + board_lines(board) + spawns


def read_links(words):
    found = re.fullmatch(r'([0-8]),([0-8]) ([wxyz]) ([0-8]),([0-8])(?: (\d))?', ' '.join(words))
    if not found:
        raise Slip('a link reads "link 0,8 w 5,0", and four of them side by side "link 0,8 w 5,0 4"')
    x, y, letter, u, v, count = found.groups()
    beside = (1, 0) if letter in 'wy' else (0, 1)
    return [(step((int(x), int(y)), beside, i), letter, step((int(u), int(v)), beside, i))
            for i in range(int(count or 1))]


def read_drawings(text, name=''):
    """{number: Drawing} of a text."""
    drawings, line = {}, 1
    for part in re.split(r'^(?=level )', text, flags=re.MULTILINE):
        if part.strip():
            drawing = Drawing(part, f'{name}:{line}: ' if name else '')
            if drawings.setdefault(drawing.number, drawing) is not drawing:
                raise Slip(f'{drawing.place}level {drawing.number} is drawn twice')
        line += part.count('\n')
    return drawings


def read_file(name):
    return read_drawings((HERE / f'boards/{name}.txt').read_text(), f'levels/boards/{name}.txt')


def read_boards():
    """{number: Drawing} of all levels that players meet."""
    return {number: drawing for name in FILES for number, drawing in read_file(name).items()}


def write_boards(changed):
    """Puts {number: Drawing} into their files."""
    for name in {file_of(number) for number in changed}:
        drawings = read_file(name) | {number: new for number, new in changed.items() if file_of(number) == name}
        (HERE / f'boards/{name}.txt').write_text(
            '\n'.join(drawings[number].text + '\n' for number in sorted(drawings)))


def read_catalogue():
    """Every level and the chest nodes: {number: lines}."""
    rows, drawings, catalogue = read_plan(), read_boards(), chest_nodes()
    for number in rows.keys() - drawings.keys():
        raise Slip(f'level {number} has a row in the plan and no drawing')
    for number, drawing in drawings.items():
        if number not in rows:
            raise Slip(f'{drawing.place}the plan has no level {number}')
        catalogue[number] = drawing.lines(rows[number])
    return dict(sorted(catalogue.items()))


def read_tests():
    """The test catalogue: {number: lines}."""
    return {number: drawing.lines() for number, drawing in sorted(read_file('test').items())}
