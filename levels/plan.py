"""The plan: one row a level, with its header and with the codes that its drawing uses.  README.md names the columns."""

import re
from dataclasses import astuple, dataclass, fields
from functools import cache
from pathlib import Path

from board import SIDE, Slip

HERE = Path(__file__).parent
# The files of plan/, boards/ and proofs/, each with its last level.
FILES = {'001-100': 100, '101-200': 200, '201-300': 300, '301-400': 400, '401-500': 500, '501-600': 600,
         '601-700': 700, '701-780': 780, '781-up': 9999, 'events-1-4': 49999, 'events-5-8': 89999,
         'side-01-18': 118999, 'side-19-36': 136999, 'side-37-54': 154999, 'side-55-up': 199999}
# The groups of header lines by their letter in the column "order"; those that it does not name come last.
ORDER = {
    'f': ('flags',), 'r': ('semtoffset', 'semtmoveadd', 'semtfunnelstart', 'semtfunnelend', 'semtbegin'),
    'm': ('goal moves',), 'n': ('noobjective',), 'G': ('G1', 'G!1'), 'y': ('mystery',), 'g': (), 'p': ('supp',),
    's': ('star1', 'star2', 'star3', 'colors', 'philemon'), 'b': ('boss',), 'w': ('msepr',), 'x': ('goldmax',)}

FLOOR_COLOURS = {5: 'bdaf', 7: 'fadb'}                             # by event, as in economy/event_floors.cpp


def items(text):
    return text.split(', ') if text else []


@dataclass
class Row:
    """A new level begins with these values."""
    level: int
    moves: str = '25'
    colours: str = '6'
    goals: str = ''
    codes: str = ''
    marks: str = ''
    stars: str = '500000 750000 1000000'                           # its first proof brings them within reach
    refill: str = '-3 0 5 10 20'
    flags: str = ''
    mystery: str = 'A'
    philemon: str = '0'
    order: str = 'frmygs'
    more: str = ''

    @property
    def targets(self):
        """{kind: target}; a target "~" is whatever the board holds."""
        goals = [goal.split() for goal in items(self.goals)]
        if any(len(goal) != 2 for goal in goals) or len(dict(goals)) < len(goals):
            raise Slip(f'goals are written like "el ~, ea 30", each kind once, not "{self.goals}"')
        return dict(goals)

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
            target = count(kind) if target == '~' else target
            if kind == 'pumpkin':
                lines.append(f'supp pumpkin {target}')
            goals.append({'gold': f'goal gold {target}', 'ghost': 'goal ghost -1',
                          'pumpkin': 'goal pumpkin auto'}.get(kind, f'goal order {kind} {target}'))
        if set_of(self.level) == 'side':
            depend, chest = group_flags(self.level)
            lines += [depend] if 'chest_type' in self.flags else [depend, chest]
        lines += [f'semtmoveadd {self.refill}', f'goal moves {self.moves}', f'colors {self.colours}', *items(self.more)]
        lines += [f'star{n} {score}' for n, score in enumerate(self.stars.split(), 1)]
        if self.mystery and self.mystery not in mystery_lists():
            raise Slip(f'plan/mystery.tsv has no list "{self.mystery}"')
        lines += [f'mystery {mystery_lists()[self.mystery]}'] if self.mystery else []
        lines += [f'philemon {self.philemon}'] if self.philemon else []
        order = self.order if 'p' in self.order else self.order.replace('g', 'gp')
        header = [f'init 9 {self.height} 4']
        for letter in dict.fromkeys([*order, *ORDER]):
            header += goals if letter == 'g' else [
                line for key in ORDER.get(letter, ()) for line in lines if line.startswith(f'{key} ')]
        for line in items(self.more):
            if line not in header and line.partition(' ')[0] not in ('spec', 'short', 'mixed'):
                raise Slip(f'"{line}" is no header line')
        return header


COLUMNS = [field.name for field in fields(Row)]


def file_of(number):
    return next(name for name, last in FILES.items() if number <= last)


def set_of(number):
    return 'main' if number < 10000 else 'event' if number < 100000 else 'side'


def read_table(path):
    """The rows of a table with tabs between its columns, without the first, which names them."""
    return [line.split('\t') for line in path.read_text().splitlines()[1:]]


def write_table(path, columns, rows):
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
    if group not in groups():
        raise Slip(f'plan/groups.tsv has no group {group}')
    parent, size, kind, _ = groups()[group]
    first = 1 if group > 25 or k == size else max(k - 1, 1)        # the first 25 groups name only the level before
    return (' '.join(['flags depend 0', f'main:{parent}', *(f'main:{parent}-{i}' for i in range(first, k))]),
            f'flags chest_type {kind}')


def gift_of(number):
    """The colour that this level collects for its floor of an event; '' for all other levels."""
    event, number = divmod(number, 10000)
    floor, place = divmod(number - 1, 4)
    return FLOOR_COLOURS.get(event, '')[floor:floor + 1] if place < 3 else ''


@cache
def floor_goals():
    """The gifts and keys that each floor asks for."""
    table = re.search('parallelObjectiveValues.*', (HERE.parent / 'economy/parallel_events.h').read_text())[0]
    return [(int(gifts), int(keys)) for gifts, keys in re.findall(r'(\d+), (\d+)', table)]


def chest_nodes():
    """{number: lines}."""
    nodes = {}
    for group, (_, size, _, reward) in groups().items():
        depend, chest = group_flags(number := 100000 + 1000 * group + size)
        nodes[number] = [depend, f'flags reward {reward}', 'flags noplay 1', chest]
    return nodes
