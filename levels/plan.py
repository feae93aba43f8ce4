"""The plan: one row a level, with its header and with what its board must hold.  README.md names the columns."""

import re
from dataclasses import astuple, dataclass, fields
from functools import cache
from pathlib import Path

from board import CELLS, SIDE, Board, kind_of, unfold

HERE = Path(__file__).parent
# The files of plan/, boards/ and proofs/, each with its last level.
FILES = {'001-100': 100, '101-200': 200, '201-300': 300, '301-400': 400, '401-500': 500, '501-600': 600,
         '601-700': 700, '701-780': 780, '781-897': 897, 'events-1-4': 49999, 'events-5-8': 89999,
         'side-01-18': 118999, 'side-19-36': 136999, 'side-37-54': 154999, 'side-55-71': 171999}
# The groups of header lines by their letter in the column "order".
ORDER = {
    'f': ('flags',), 'r': ('semtoffset', 'semtmoveadd', 'semtfunnelstart', 'semtfunnelend', 'semtbegin'),
    'm': ('goal moves',), 'n': ('noobjective',), 'G': ('G1', 'G!1'), 'y': ('mystery',), 'g': (), 'p': ('supp',),
    's': ('star1', 'star2', 'star3', 'colors', 'philemon'), 'b': ('boss',), 'w': ('msepr',), 'x': ('goldmax',)}


def items(text):
    return text.split(', ') if text else []


@dataclass
class Row:
    level: int
    moves: str
    colours: str
    goals: str
    codes: str
    marks: str
    open: str
    outline: str
    stars: str
    refill: str
    flags: str
    mystery: str
    philemon: str
    order: str
    more: str
    note: str

    @property
    def targets(self):
        """{kind: target}; a target "~12" is whatever the board holds, and should be near twelve."""
        return dict(goal.split() for goal in items(self.goals))

    @property
    def span(self):
        """The fewest and the most open cells."""
        least, _, most = self.open.partition('-')
        return int(least), int(most or least)

    @property
    def height(self):
        return 8 if 'init 9 8 4' in self.more else SIDE

    @property
    def hard(self):
        return 'hard 1' in self.flags

    @property
    def spawns(self):
        return [line for line in items(self.more) if line.startswith('spec ')]

    def header(self, count):
        """The header lines.  `count` answers how much the board holds for a goal."""
        goals, lines = [], [f'flags {flag}' for flag in items(self.flags)]
        for kind, target in self.targets.items():
            target = count(kind) if target[0] == '~' else target
            if kind == 'pumpkin':
                lines.append(f'supp pumpkin {target}')
            goals.append({'gold': f'goal gold {target}', 'ghost': 'goal ghost -1',
                          'pumpkin': 'goal pumpkin auto'}.get(kind, f'goal order {kind} {target}'))
        if self.level > 100000:
            depend, chest = group_flags(self.level)
            lines += [depend] if 'chest_type' in self.flags else [depend, chest]
        lines += [f'semtmoveadd {self.refill}', f'goal moves {self.moves}', f'colors {self.colours}', *items(self.more)]
        lines += [f'star{n} {score}' for n, score in enumerate(self.stars.split(), 1)]
        lines += [f'mystery {mystery_lists()[self.mystery]}'] if self.mystery else []
        lines += [f'philemon {self.philemon}'] if self.philemon else []
        header = [f'init 9 {self.height} 4']
        for letter in self.order if 'p' in self.order else self.order.replace('g', 'gp'):
            header += goals if letter == 'g' else [
                line for key in ORDER[letter] for line in lines if line.startswith(f'{key} ')]
        return header


COLUMNS = [field.name for field in fields(Row)]


def file_of(number):
    return next(name for name, last in FILES.items() if number <= last)


def pool_of(number):
    """Levels of one pool may exchange what their rows say without changing a figure of any range."""
    if 10000 < number < 100000:
        return f'event {number // 10000}'
    cuts = [last for last in (10, 30, 60, 800, 877) if number <= last and file_of(last) == file_of(number)]
    return f'{file_of(number)} up to {cuts[0]}' if cuts else file_of(number)


def read_table(path):
    """The rows of a table with tabs between its columns, without the first, which names them."""
    return [line.split('\t') for line in path.read_text().splitlines()[1:]] if path.exists() else []


def write_table(path, columns, rows):
    path.parent.mkdir(parents=True, exist_ok=True)
    path.write_text(''.join('\t'.join(map(str, row)).rstrip('\t') + '\n' for row in [columns, *rows]))


def read_plan():
    """{level: Row}."""
    return {int(level): Row(int(level), *rest, *[''] * (len(COLUMNS) - 1 - len(rest)))
            for name in FILES for level, *rest in read_table(HERE / f'plan/{name}.tsv')}


def write_rows(changed):
    """Puts these rows into their files."""
    changed = {row.level: row for row in changed}
    rows = read_plan() | changed
    for name in {file_of(number) for number in changed}:
        write_table(HERE / f'plan/{name}.tsv', COLUMNS,
                    [astuple(rows[number]) for number in sorted(rows) if file_of(number) == name])


@cache
def mystery_lists():
    return dict(read_table(HERE / 'plan/mystery.tsv'))


@cache
def groups():
    """The chest groups: {group: (parent main level, levels with the chest node, chest type, reward)}."""
    return {int(group): (int(parent), int(size), kind, reward)
            for group, parent, size, kind, reward in read_table(HERE / 'plan/groups.tsv')}


def group_flags(number):
    """The lines that tie a side level or a chest node to its group."""
    group, k = number % 100000 // 1000, number % 1000
    parent, size, kind, _ = groups()[group]
    first = 1 if group > 25 or k == size else max(k - 1, 1)        # the first 25 groups name only the level before
    return (' '.join(['flags depend 0', f'main:{parent}', *(f'main:{parent}-{i}' for i in range(first, k))]),
            f'flags chest_type {kind}')


def chest_nodes():
    """{number: lines}."""
    nodes = {}
    for group, (_, size, _, reward) in groups().items():
        depend, chest = group_flags(number := 100000 + 1000 * group + size)
        nodes[number] = [depend, f'flags reward {reward}', 'flags noplay 1', chest]
    return nodes


@cache
def outlines():
    """{name: rows as they are drawn}; "name!" is the same outline upside down."""
    found = {'full': ['.....'] * SIDE}
    for block in re.sub(r'^//.*\n', '', (HERE / 'outlines.txt').read_text(), flags=re.MULTILINE).strip().split('\n\n'):
        for name, *rows in zip(*(line.split() for line in block.splitlines())):
            found[name] = rows
            if rows != rows[::-1]:
                found[f'{name}!'] = rows[::-1]
    return found


def outline_board(name, height=SIDE):
    board = Board(height)
    board.layers['l4'] = {cell: ':' for cell, letter in zip(CELLS, ''.join(unfold(outlines()[name], {})))
                          if letter == '_'}
    return board


def sketch(row):
    """A board that has the row's outline and each of its codes and marks once.  Nobody plays it: it lets the whole
    catalogue be counted before all of it is drawn."""
    board = outline_board(row.outline, row.height)
    cells, marks = sorted(board.open), row.marks.split()
    for cell, code in zip(cells, ['?', *row.codes.split()]):
        board.layers['l1' if code == '?' else kind_of(code)[0]][cell] = code
    for cell, mark in zip(cells, ['.', *marks, *'&' * ('gold' in row.targets)]):
        if mark in 'wxz':
            board.links.append((cell, mark, cell))
        else:
            board.marks[cell] |= {mark, '.'} if mark in 'XYZ' else {mark}
    return board
