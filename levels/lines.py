"""Level lines: a board written as the game's map export writes it, and lines read back."""

import re
from functools import cached_property

from board import CELLS, LAYERS, SIDE, Board, at, step

ARROWS = {'v': (0, 1), '>': (1, 0), '<': (-1, 0), '^': (0, -1)}    # in the order in which a path tries them
MARK_ORDER = '.O&tuvXYZWTUVS'
UNIT = r'[^<](?:<[^<])*'                                           # one cell of a pattern, one item of a list


def layer_lines(layer, codes):
    """One line for each code of a layer, its cells joined to a path."""
    codes, lines = dict(codes), []
    for start, first in enumerate(CELLS):
        if first not in codes:
            continue
        code = codes.pop(first)
        words, here, last, scan = [at(first)], first, first, start
        while scan < len(CELLS):
            here = next((step(here, way) for way in ARROWS.values() if codes.get(step(here, way)) == code), None)
            if here is None:                                       # nothing near: look on from the next cell
                here = CELLS[scan]
                scan += 1
                if codes.get(here) != code:
                    continue
            del codes[here]
            arrow = next((arrow for arrow, way in ARROWS.items() if step(last, way) == here), None)
            if arrow is None:
                words.append(at(here))
            elif words[-1][0].isdigit():
                words.append(arrow)
            else:
                words[-1] += arrow
            last = here
        lines.append(' '.join([layer, code, *words]))
    return lines


def pattern_line(board, short):
    """The marks in nine blocks, then the links.  `short` says of some blocks how many of their cells are written."""
    words = ['xf']
    for y in range(0, SIDE, 3):
        for x in range(0, SIDE, 3):
            units = ['<'.join(sorted(board.marks[x + i % 3, y + i // 3], key=MARK_ORDER.index)) or ','
                     for i in range(short.get((x, y), 9))]
            words += [f'{x},{y},{x + 3},{y + 3}', ''.join(units)] if units else []
    for (x, y), letter, (u, v) in sorted(board.links, key=lambda link: (link[0][::-1], 'xyzw'.index(link[1]))):
        words += [f'{x},{y},{x + 1},{y + 1}', letter, f'{u},{v},{u + 1},{v + 1}', '*']
    return ' '.join(words)


def board_lines(board, short=None, mixed=False):
    """The layer lines and the pattern line; `mixed` puts the last cover behind the fourth layer."""
    pieces, floor, covers, items = (layer_lines(layer, board.layers[layer]) for layer in LAYERS)
    upper = covers[:-1] + items + covers[-1:] if mixed else covers + items
    return [*pieces, *floor, *upper, pattern_line(board, short or {})]


def trace(path):
    """The cells that the words of a layer line stamp."""
    cell = 0, 0
    for word in path:
        if word[0].isdigit():
            cell = tuple(map(int, word.split(',')))
            yield cell
        else:
            for arrow in word:
                cell = step(cell, ARROWS[arrow])
                yield cell


class Level:
    """A level's lines, and what they say."""

    def __init__(self, number, lines=()):
        self.number, self.lines = number, list(lines)

    @cached_property
    def words(self):
        """The words of every line, guards left out."""
        return [re.sub(r'^G!?\d+ ', '', line).split(' ') for line in self.lines]

    @cached_property
    def keys(self):
        return [words[0] for words in self.words]

    def all(self, *start):
        """The arguments of every line that begins with these words."""
        return [words[len(start):] for words in self.words if tuple(words[:len(start)]) == start]

    def number_of(self, *start):
        """The number after these words, None when no line has them."""
        found = self.all(*start)
        return int(found[0][0]) if found else None

    @cached_property
    def goals(self):
        """Every goal but the move budget: {kind: target}."""
        found = {kind: int(count) for kind, count in self.all('goal', 'order')}
        for kind in ('gold', 'ghost', 'pumpkin'):
            for (count,) in self.all('goal', kind):
                found[kind] = -1 if count == 'auto' else int(count)
        return found

    @cached_property
    def colours(self):
        """The colour letters in play."""
        word = (self.all('colors') or [['6']])[0][0]
        return 'abcdef'[:int(word)] if word.isdigit() else word

    @cached_property
    def patterns(self):
        """The pairs of rectangle and pattern of the xf line."""
        words = (self.all('xf') or [[]])[0]
        return list(zip(words[::2], words[1::2]))

    @cached_property
    def board(self):
        board, anchor = Board(8 if self.all('init', '9', '8') else SIDE), None
        for layer in LAYERS:
            board.layers[layer] = {cell: code for code, *path in self.all(layer) for cell in trace(path)}
        for rectangle, pattern in self.patterns:
            x0, y0, x1, y1 = map(int, rectangle.split(','))
            units = re.findall(UNIT, pattern)
            for i, cell in enumerate((x, y) for y in range(y0, y1) for x in range(x0, x1)):
                unit = units[i % len(units)]
                if unit in 'wxyz':
                    anchor = cell, unit
                elif unit == '*' and anchor:
                    board.links.append((*anchor, cell))
                elif cell in board.marks:
                    board.marks[cell] |= set(unit) - set('<,')
        return board

    @cached_property
    def open(self):
        return self.board.open

    @cached_property
    def held(self):
        """The codes and the marks of the level, without those that nearly every board has."""
        codes = {words[1] for words in self.words if words[0] in LAYERS} - {'?', ':'}
        return codes, set(''.join(pattern for _, pattern in self.patterns)) - set(',.&<*')


def levels_text(levels):
    """{number: lines} as one text: "level N", then the lines."""
    return ''.join('\n'.join([f'level {number}', *lines, '']) for number, lines in levels.items())


def read_levels(text):
    """{number: Level} of such a text."""
    parts = re.split(r'^level (\d+)\n', text, flags=re.MULTILINE)
    return {int(number): Level(int(number), lines.strip('\n').splitlines())
            for number, lines in zip(parts[1::2], parts[2::2])}
