#!/usr/bin/env python3
"""The plan of the whole catalogue: plan.tsv has one row a level.

    plan.py start 101-130        print the planned headers with empty drawings, to be drawn
    plan.py lines FILE           write the whole catalogue as lines: drawn levels as they are, planned boards for the rest
    plan.py keep 1-100           take drawn levels back into the plan

A planned board only has the right pieces in the right number; nobody plays it.  It lets the checker count the whole
catalogue long before it is drawn.  The columns:

    open       open cells
    goals      kind and target; gold, ghost and pumpkin among them
    flags      flags lines, without those that side levels take from their group
    refill     numbers of the "semtmoveadd" line
    mystery    letter of a list; the lists stand at the head of the table
    more       further header lines
    order      order of the header, one letter a group of lines (ORDER below)
    l1 to l4   the codes on each layer
    marks      marks of the cells, and links as their letters
    spawns     "spec" lines
"""

import re
import sys
from pathlib import Path

from source import EMPTY, HERE, LAYERS, SIDE, Level, group_flags, read_catalogue, read_folder, read_groups

PLAN = HERE / 'plan.tsv'
COLUMNS = 'level open moves colours goals stars flags refill mystery philemon more order l1 l2 l3 l4 marks spawns'.split()
# Header groups by their letter: the keys of their lines, in their order.
ORDER = {
    'f': ('flags',), 'r': ('semtoffset', 'semtmoveadd', 'semtfunnelstart', 'semtfunnelend', 'semtbegin'),
    'm': ('goal moves',), 'n': ('noobjective',), 'G': ('G1', 'G!1'), 'y': ('mystery',),
    'g': ('goal order', 'goal gold', 'goal ghost', 'goal pumpkin'), 'p': ('supp',),
    's': ('star1', 'star2', 'star3', 'colors', 'philemon'), 'b': ('boss',), 'w': ('msepr',), 'x': ('goldmax',)}


def key_of(line):
    words = line.split()
    return ' '.join(words[:2]) if words[0] == 'goal' else words[0]


def read_plan():
    """{level: {column: text}} and {letter: mystery list}."""
    rows, lists = {}, {}
    for line in PLAN.read_text().splitlines():
        if line.startswith('mystery '):
            _, letter, items = line.split()
            lists[letter] = items
        elif line and line[0].isdigit():
            row = dict(zip(COLUMNS, line.split('\t')))
            rows[int(row['level'])] = row
    return rows, lists


def write_plan(rows, lists):
    head = [f'mystery {letter} {items}' for letter, items in sorted(lists.items())]
    table = ['\t'.join(row[column] for column in COLUMNS) for _, row in sorted(rows.items())]
    PLAN.write_text('\n'.join([*head, '\t'.join(COLUMNS), *table, '']))


def header(row, lists):
    """The header lines of a planned level."""
    lines = ['init 9 8 4' if row['level'] in ('591', '80001') else 'init 9 9 4']
    goals = [f'goal {goal}' if goal.split()[0] in ('gold', 'ghost', 'pumpkin') else f'goal order {goal}'
             for goal in row['goals'].split(', ')]
    flags = [f'flags {flag}' for flag in row['flags'].split(', ') if flag]
    if int(row['level']) > 100000:
        flags += [flag for flag in ('flags depend', 'flags chest_type') if not any(line.startswith(flag) for line in flags)]
    stars = [f'star{n} {score}' for n, score in enumerate(row['stars'].split(), 1)]
    more = [line for line in row['more'].split(', ') if line]
    every = [*flags, f'semtmoveadd {row["refill"]}', f'goal moves {row["moves"]}', *goals, *stars, *more,
             f'colors {row["colours"]}']
    every += [f'mystery {lists[row["mystery"]]}'] if row['mystery'] else []
    every += [f'philemon {row["philemon"]}'] if row['philemon'] else []
    for letter in row['order']:
        for key in (ORDER[letter] if letter != 'g' else ('',)):
            lines += goals if letter == 'g' else [line for line in every if key_of(line) == key]
    return lines


def row_of(level, lists):
    """A drawn level as a row of the plan."""
    letters = {items: letter for letter, items in lists.items()}
    row = dict.fromkeys(COLUMNS, '')
    columns = {'flags': [], 'goals': [], 'stars': [], 'more': []}
    order = ''
    for line in level.header[1:]:
        key = key_of(line)
        letter = next(letter for letter, keys in ORDER.items() if key in keys)
        order += letter if letter != order[-1:] else ''
        rest = line[len(key):].strip()
        if letter == 'f':
            columns['flags'] += [rest] if rest not in ('depend', 'chest_type') else []
        elif letter == 'g':
            columns['goals'].append(rest if key == 'goal order' else line[5:])
        elif key.startswith('star'):
            columns['stars'].append(rest)
        elif key in ('goal moves', 'semtmoveadd', 'colors', 'philemon', 'mystery'):
            name = {'goal moves': 'moves', 'semtmoveadd': 'refill', 'colors': 'colours'}.get(key, key)
            row[name] = letters[rest] if key == 'mystery' else rest
        else:
            columns['more'].append(line)
    drawings = {layer: [] for layer in (*LAYERS, 'xf')}
    for layer, rows in level.drawings:
        drawings[layer] += [word for line in rows for word in line if word != EMPTY[layer]]
    marks = drawings['xf'] or ['.']
    row.update({layer: ' '.join(dict.fromkeys(drawings[layer])) for layer in LAYERS})
    row.update(level=str(level.number), order=order, stars=' '.join(columns['stars']), flags=', '.join(columns['flags']),
               goals=', '.join(columns['goals']), more=', '.join(columns['more']), spawns=', '.join(level.spawns),
               open=str((72 if level.header[0] == 'init 9 8 4' else 81) - sum(
                   rows[y].count(':') for layer, rows in level.drawings if layer == 'l4'
                   for y in range(8 if level.header[0] == 'init 9 8 4' else 9))),
               marks=' '.join(dict.fromkeys([*marks, *(letter for _, letter, _ in level.links)])))
    return row


# ---------------------------------------------------------------- planned boards

def planned_board(row, level):
    """Drawings that hold what the row names: void cells at the end, every code in a cell of its own from the start."""
    rows = {layer: [[EMPTY[layer]] * SIDE for _ in range(SIDE)] for layer in (*LAYERS, 'xf')}
    height = 8 if row['level'] in ('591', '80001') else SIDE
    cells = [(x, y) for y in range(height) for x in range(SIDE)]
    for x, y in cells[int(row['open'] or len(cells)):]:
        rows['l4'][y][x] = ':'
    codes = {layer: [code for code in row[layer].split() if code != ':'] for layer in LAYERS}
    pumpkins = re.search(r'supp pumpkin (\d+)', row['more'])
    codes['l1'] += ['pump2'] * (int(pumpkins[1]) - 1) if pumpkins else []
    codes['l1'] += ['ston'] * (sum(code.startswith('whi') for code in codes['l4']) - 1)
    codes['l1'].sort(key=lambda code: code not in ('ston', 'dama'))          # whirls stand on stones
    codes['l4'].sort(key=lambda code: not code.startswith('whi'))
    for layer in LAYERS:
        for (x, y), code in zip(cells, codes[layer]):
            rows[layer][y][x] = code
    rows['xf'][0] = ['.'] * SIDE
    marks = [mark for mark in row['marks'].split() if mark != '.']
    level.links = [((0, 0), mark, (0, 2)) for mark in marks if mark in 'wxz']
    for x, mark in enumerate(mark for mark in marks if mark not in 'wxz'):
        rows['xf'][1][x] = mark
    level.drawings = [(layer, rows[layer]) for layer in (*LAYERS, 'xf')]
    level.spawns = [line for line in row['spawns'].split(', ') if line]


def whole_catalogue():
    rows, lists = read_plan()
    drawn, groups = read_catalogue(), read_groups()
    for number, row in rows.items():
        if number not in drawn:
            level = Level(number, 'plan.tsv')
            flags = group_flags(number, groups) if number > 100000 else {}
            level.header = [flags.get(line, line) for line in header(row, lists)]
            planned_board(row, level)
            drawn[number] = level.lines()
    return dict(sorted(drawn.items()))


# ---------------------------------------------------------------- commands

def numbers(text):
    first, _, last = text.partition('-')
    return range(int(first), int(last or first) + 1)


def start(wanted):
    """Sources to be drawn: the header, what the board shall hold as a note, and empty drawings."""
    rows, lists = read_plan()
    texts = []
    for row in (rows[number] for number in wanted if number in rows):
        pieces = [f'{column} {row[column]}' for column in (*LAYERS, 'marks') if row[column]]
        text = [f'level {row["level"]}', f'// {row["open"]} open cells; {"; ".join(pieces)}', *header(row, lists)]
        for layer in LAYERS:
            if row[layer]:
                text += [layer, *[' '.join('?' if layer == 'l1' else '.' for _ in range(SIDE))] * SIDE]
        texts.append('\n'.join([*text, *filter(None, row['spawns'].split(', ')), '']))
    print('\n'.join(texts), end='')


def keep(wanted):
    rows, lists = read_plan()
    for folder in ('main', 'events', 'side'):
        rows.update({level.number: row_of(level, lists) for level in read_folder(folder) if level.number in wanted})
    write_plan(rows, lists)


def main():
    command, words = sys.argv[1] if len(sys.argv) > 2 else '', sys.argv[2:]
    if command == 'start':
        start([number for word in words for number in numbers(word)])
    elif command == 'keep':
        keep({number for word in words for number in numbers(word)})
    elif command == 'lines':
        Path(words[0]).write_text(''.join('\n'.join([f'level {number}', *lines, ''])
                                          for number, lines in whole_catalogue().items()))
    else:
        sys.exit(__doc__)


if __name__ == '__main__':
    main()
