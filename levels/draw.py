#!/usr/bin/env python3
"""Turn level lines into drawings, for a level that was changed in the game's own editor.

    draw.py LINES.txt

LINES.txt holds levels as the map export or the compiler writes them: "level N", then the lines.
"""

import re
import sys

from source import EMPTY, SIDE

ARROWS = {'>': (1, 0), '<': (-1, 0), 'v': (0, 1), '^': (0, -1)}


def trace(path):
    """The cells that the words of a layer line stamp."""
    x = y = 0
    for word in path:
        if word[0].isdigit():
            x, y = map(int, word.split(','))
            yield x, y
        else:
            for arrow in word:
                x, y = x + ARROWS[arrow][0], y + ARROWS[arrow][1]
                yield x, y


def blank(layer):
    return [[EMPTY[layer]] * SIDE for _ in range(SIDE)]


def drawing(layer, rows):
    """The text of a drawing, its columns aligned."""
    widths = [max(len(row[x]) for row in rows) for x in range(SIDE)]
    return [layer, *(' '.join(word.ljust(width) for word, width in zip(row, widths)).rstrip() for row in rows)]


def read_pattern(words):
    rows, links, short, anchor = blank('xf'), [], {}, None
    for rectangle, pattern in zip(words[::2], words[1::2]):
        x0, y0, x1, y1 = map(int, rectangle.split(','))
        if (x1, y1) == (x0 + 1, y0 + 1):
            if pattern == '*':
                links.append(f'link {anchor} {x0},{y0}')
            else:
                anchor = f'{x0},{y0} {pattern}'
            continue
        units = re.findall(r'[^<](?:<[^<])*', pattern)
        if len(units) < 9:
            short[x0, y0] = len(units)
        for i in range(9):
            rows[y0 + i // 3][x0 + i % 3] = units[i % len(units)].replace('<', '')
    return rows, links, short


def source_of(number, lines):
    """The source text of one level."""
    text, layers, tail = [f'level {number}'], [], []
    for line in lines:
        words = line.split(' ')
        if words[0] in ('l1', 'l2', 'l3', 'l4'):
            if not layers or layers[-1][0] != words[0]:
                layers.append((words[0], blank(words[0])))
            for x, y in trace(words[2:]):
                layers[-1][1][y][x] = words[1]
        elif words[0] == 'xf':
            rows, links, short = read_pattern(words[1:])
            if rows != [['.'] * SIDE] + blank('xf')[1:]:
                layers.append(('xf', rows))
            tail += links + [f'short {x},{y} {count}' for (x, y), count in short.items()]
        elif words[0] == 'spec':
            tail.append(line)
        elif not line.startswith('//'):
            text.append(line)
    for layer, rows in layers:
        text += drawing(layer, rows)
    return '\n'.join(text + tail) + '\n'


def read_lines(path):
    """{number: lines} of a text that the compiler wrote."""
    levels = {}
    with open(path) as file:
        for line in file.read().splitlines():
            if line.startswith('level '):
                lines = levels[int(line.split()[1])] = []
            elif line:
                lines.append(line)
    return levels


if __name__ == '__main__':
    print('\n'.join(source_of(number, lines) for number, lines in read_lines(sys.argv[1]).items()))
