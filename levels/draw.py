#!/usr/bin/env python3
"""Turn level lines into drawings, for a level that was changed in the game's own editor.

    draw.py LOG.txt N     the last board that the editor exported into the game's log, as level N
    draw.py LINES.txt     levels as the compiler writes them: "level N", then the lines
"""

import re
import sys
from itertools import product
from pathlib import Path

from board import CELLS, LAYERS, LEFT_RIGHT, SIDE, Slip, area, at, drawn, legend, unfold
from lines import Level, board_lines, read_levels


def planes_of(board, letters):
    """{cell: letter} for each layer and each mark, without what the compiler adds by itself."""
    names = {part: letter for letter, part in reversed(letters.items())}
    planes, carrots = {layer: {} for layer in ('void', 'l1', 'l3', 'l4', 'l2')}, {}
    for layer in LAYERS:
        for cell, code in board.layers[layer].items():
            letter = names.get((layer, code)) or names.get((layer, code[:-1])) if code != '?' else None
            if code.startswith('tedd'):
                letter = carrots.setdefault(code, 'rR'[len(carrots) % 2])
            for part in area(cell, code) if code.startswith('tede') else [cell]:
                planes['void' if code == ':' else layer].update({part: letter} if letter else {})
    for cell in CELLS:
        if cell not in board.layers['l1'] and cell not in planes['void']:
            planes['l1'][cell] = '~'
        stack = [planes[layer].get(cell, '') for layer in LAYERS]
        for layer, implied in (('l1', 'hH'), ('l2', '[uU]:'), ('l2', '[^lLsSiI#]?j[tT]')):
            if re.fullmatch(implied, ''.join(stack)):
                del planes[layer][cell]
    marks = sorted(set().union(*board.marks.values()) - set('.&'))
    return [*planes.values(), *(dict.fromkeys(board.marked(mark), names['xf', mark]) for mark in marks)]


def grids_of(planes, letters):
    """The planes on as few grids as keep each of them whole, as halves where they are symmetric."""
    merged, grids = [], []
    for plane in filter(None, planes):
        free = next((other for other in merged if not other.keys() & plane.keys()), None)
        if free is None:
            merged.append(dict(plane))
        else:
            free.update(plane)
    for plane in merged or [{}]:
        rows = [''.join(plane.get((x, y), '.') for x in range(SIDE)) for y in range(SIDE)]
        halves = [row[:5] for row in rows]
        symmetric = unfold(halves, letters) == rows and not set(''.join(rows)) & set(LEFT_RIGHT)
        grids.append(halves if symmetric else rows)
    return grids


def drawing_of(level):
    """The rows and links of a level's board, with entries, exits and links only where the rules would set others."""
    board, (codes, marks) = level.board, level.held
    letters = legend(codes, marks)
    for entries, exits, links in sorted(product((False, True), repeat=3), key=sum):
        shown = [dict.fromkeys(board.marked(mark), letter) for letter, mark in ['?.'] * entries + ['&&'] * exits]
        grids, links = grids_of(planes_of(board, letters) + shown, letters), board.links if links else []
        if board_lines(drawn(grids, [], links, codes, marks, board.height)) == board_lines(board):
            return ['  '.join(rows) for rows in zip(*grids)] + [
                f'link {at(start)} {letter} {at(to)}' for start, letter, to in links]
    raise Slip(f'level {level.number}: no drawing gives these lines')


def source_of(level):
    """The whole source of a level that has no row in the plan."""
    codes, marks = level.held
    written = [line for line, key in zip(level.lines, level.keys) if key not in (*LAYERS, 'xf', '//')]
    held = [' '.join([name, *sorted(words)]) for name, words in (('codes', codes), ('marks', marks)) if words]
    return '\n'.join([f'level {level.number}', *written, *held, *drawing_of(level), ''])


def source_or_lines(level):
    """A half-built board, such as a whirl without its stone, has no drawing: its source is its lines."""
    try:
        return source_of(level)
    except (Slip, KeyError) as slip:
        print(f'Level {level.number} keeps its lines, because it cannot be drawn: {slip}', file=sys.stderr)
        return '\n'.join([f'level {level.number}', *(line for line in level.lines if not line.startswith('//')), ''])


def last_export(log, number):
    exports = re.findall(r'FILEDATA\n (init .*?)\n// the end', log, flags=re.DOTALL)
    if not exports:
        sys.exit('The log holds no exported level.')
    return Level(number, [line.strip() for line in exports[-1].splitlines()])


def main(path, number=None):
    try:
        text = Path(path).read_text(errors='replace')
    except OSError as error:
        sys.exit(f'{path} cannot be read: {error.strerror}.')
    levels = [last_export(text, int(number))] if number else read_levels(text).values()
    if not levels:
        sys.exit(f'{path} holds no levels.')
    print('\n'.join(map(source_or_lines, levels)), end='')


if __name__ == '__main__':
    if len(sys.argv) not in (2, 3) or sys.argv[1].startswith('-') or not all(map(str.isdigit, sys.argv[2:])):
        sys.exit(__doc__)
    main(*sys.argv[1:])
