"""A board as it is drawn: letters in, the cells of all layers out, with everything that follows by rule.

README.md beside this file teaches the form.
"""

import re
from functools import cache

SIDE = 9
CELLS = [(x, y) for y in range(SIDE) for x in range(SIDE)]
LAYERS = ('l1', 'l2', 'l3', 'l4')
CAKE = 'tede,,3,1,1'
STAYING = re.compile(r'ston|home|hiv[eg].*|pump\d?|\$\d?|v\d?')    # pieces that never leave their cell

# Layer, codes, and the letters that a level's codes of this kind get, the weakest first.
KINDS = [
    *(('l1', colour, colour) for colour in 'abcdef'),
    *(('l1', f'{colour}[@%&_]', colour.upper()) for colour in 'abcdef'),
    ('l1', r'\?[@%&_]', '@'), ('l1', '[?a-f]-', '-'), ('l1', r'[?a-f]\|', '|'), ('l1', r'[?a-f]\+', '+'),
    ('l1', r'\^', '*'), ('l1', 'o', 'o'), ('l1', r'[?a-f]\d\d?', '0'), ('l1', 'k', 'k'),
    ('l1', r'!\d?', 'wW'), ('l1', r'g\d?', 'gG'), ('l1', r'golw\d?', 'mM'), ('l1', r'golm\d?', 'nN'),
    ('l1', r'#\d?', 'xX'), ('l1', r'\$\d?', '$'), ('l1', r'egg@\d?(,4)?', 'qQ'), ('l1', r'iccr\d?(,2)?', 'yY'),
    ('l1', 'mosh', 'u'), ('l1', 'home', 'U'), ('l1', 'hiv[eg](,,1)?', 'h'), ('l1', 'pump2?', 'p'),
    ('l1', r'v\d?', 'vV'), ('l1', r'ston(,,\d)?|dama|tote|magn', ''),
    ('l2', 'l1?', 'jJ'), *(('l2', f'l{colour}', digit) for colour, digit in zip('ABCDEF', '123456')),
    ('l2', 'pata', ':'), ('l2', 'patb', ';'), ('l2', 'berr', ''), ('l2', 'jam', 'Z'),
    ('l3', '/1?', 'lL'), ('l3', r's\d?(,2)?', 'sS'), ('l3', r'web\d?', '#'), ('l3', r'icec?\d?(,\d)?', 'iI'),
    ('l3', 'ice1,1,[5-8]', 'K'), ('l3', 'ice,1,[5-8]', 'P'), ('l3', 'bee(,,1)?', 'H'),
    ('l4', r'tede,,,\d?(,\d)?', 'tT'), ('l4', CAKE, ''), ('l4', r'tedd\d', 'r'),
    ('l4', r'whil\d?,\d?,1', '('), ('l4', r'whir\d?,\d?,1', ')'), ('l4', r'q(\d(,\d)?)?', ''),
]
SPARE = '789654321ZYXWVUTSQNMLJIGFEDCBA'                           # for codes that find no letter of their own
MARK_LETTERS = {'X': '>', 'Z': '<', 'Y': '^', 'T': '}', 'V': '{', 'U': "'", 'S': ',', 'u': '[]', 't': '=!', 'v': '`',
                'O': '"'}
ALWAYS = {'_': ('l4', ':'), '~': ('l1', ''), '?': ('xf', '.'), '&': ('xf', '&')}
BEYOND = {']': (1, 0), '!': (0, 1)}                                # these walls are kept by the next cell
LEFT_RIGHT = dict(zip('><}{[]()vV', '<>{}][)(Vv'))
UP_DOWN = dict(zip("=!',", "!=,'"))

RIGHT, UP, LEFT, DOWN = (1, 0), (0, -1), (-1, 0), (0, 1)
FALLS = {'X': RIGHT, 'Y': UP, 'Z': LEFT}
BELTS = {'T': RIGHT, 'U': UP, 'V': LEFT, 'S': DOWN}
LINKS = {'x': RIGHT, 'y': UP, 'z': LEFT, 'w': DOWN}
LINK_OF = {way: letter for letter, way in LINKS.items()}


class Slip(Exception):
    """What is wrong with a source, said so that its author can mend it."""


def at(cell):
    return f'{cell[0]},{cell[1]}'


def step(cell, way, times=1):
    return cell[0] + way[0] * times, cell[1] + way[1] * times


@cache
def kind_of(code):
    kind = next((kind for kind in KINDS if re.fullmatch(kind[1], code)), None)
    if kind is None:
        raise Slip(f'"{code}" is no code')
    return kind


def strength(code):
    """Sorts the codes of one kind: fewer hits and smaller items first, "?" before fixed colours."""
    return [int(number or 0) for number in re.sub(r'[^\d,]', '', code).split(',')], code


def legend(codes, marks):
    """{letter: (layer, code)} for a level that holds these codes and marks."""
    letters, left = dict(ALWAYS), []
    for mark in set(marks) - {*MARK_LETTERS, *LINKS}:
        raise Slip(f'"{mark}" is no mark')
    letters.update({letter: ('xf', mark) for mark in marks for letter in MARK_LETTERS.get(mark, '')})
    for kind in KINDS:
        layer, _, own = kind
        found = sorted((code for code in codes if kind_of(code) is kind), key=strength)
        if own in ('K', 'P', 'r'):                                 # quarters and carrots are numbered by rule
            letters.update({letter: (layer, found[0][:-1]) for letter in own.replace('r', 'rR') if found})
            continue
        found = [code for code in found if code not in ('ston', 'dama', 'berr', CAKE)]
        if len(found) > len(own) == 2:                             # the capital is the strongest
            found.insert(1, found.pop())
        letters.update({letter: (layer, code) for letter, code in zip(own, found)})
        left += [(layer, code) for code in found[len(own):]]
    letters.update(zip((letter for letter in SPARE if letter not in letters), left))
    return letters


def extent(code):
    """The columns and rows that a bear or a cake spans."""
    fields = [*code.split(','), '', '']
    return int(fields[3] or 0) + 1, int(fields[4] or 0) + 1


def area(corner, code):
    width, height = extent(code)
    return [step(corner, (x, y)) for y in range(height) for x in range(width)]


def group(cells, start):
    """The cells that hang together with the first one by their sides."""
    found, todo = {start}, [start]
    while todo:
        here = todo.pop()
        near = {step(here, way) for way in LINK_OF} & cells - found
        found |= near
        todo += near
    return found


class Board:
    """The cells of a level: codes by layer, marks and links."""

    def __init__(self, height=SIDE):
        self.height = height
        self.layers = {layer: {} for layer in LAYERS}
        self.marks = {cell: set() for cell in CELLS}
        self.links = []                                            # (from, letter, to)

    @property
    def open(self):
        return {cell for cell in CELLS if cell[1] < self.height and self.layers['l4'].get(cell) != ':'}

    @property
    def staying(self):
        whirls = {cell for cell, code in self.layers['l4'].items() if code.startswith('whi')}
        bees = {cell for cell, code in self.layers['l3'].items() if code.startswith('bee')}
        return whirls | bees | {cell for cell, code in self.layers['l1'].items() if STAYING.fullmatch(code)}

    def marked(self, mark):
        return {cell for cell, marks in self.marks.items() if mark in marks}

    def holding(self, layer, pattern):
        """The open cells whose code on this layer fits the pattern."""
        cells = self.open
        return {cell for cell, code in self.layers[layer].items() if cell in cells and re.fullmatch(pattern, code)}

    def fall(self, cell):
        return next((FALLS[mark] for mark in self.marks[cell] if mark in FALLS), DOWN)

    def belt(self, cell):
        return next((BELTS[mark] for mark in self.marks.get(cell, ()) if mark in BELTS), None)

    def cut(self, here, there):
        """Whether walls part two neighbours."""
        def wall(x, y, side):
            return side in self.marks.get((x, y), ())
        (x, y), (u, v) = here, there
        if y == v:
            return wall(max(x, u), y, 'u')
        if x == u:
            return wall(x, max(y, v), 't')
        x, y, slopes = max(x, u), max(y, v), (x < u) == (y < v)    # they pass the top left corner of x, y
        up, down, left, right = wall(x, y - 1, 'u'), wall(x, y, 'u'), wall(x - 1, y, 't'), wall(x, y, 't')
        return (wall(x, y, 'v') or up and down or left and right
                or (up and left or down and right if slopes else up and right or down and left))

    def onward(self, cell, way):
        """Where a piece arrives that leaves the cell in this direction."""
        return next((to for start, letter, to in self.links if (start, LINKS[letter]) == (cell, way)), step(cell, way))

    def ways(self, sliding=True):
        """{cell: the cells to which its piece may fall}."""
        cells, found = self.open, {}
        for cell in cells:
            way = self.fall(cell)
            ahead, straight = step(cell, way), self.onward(cell, way)
            near = [step(ahead, way[::-1], side) for side in (1, -1) if sliding] + [ahead] * (straight == ahead)
            found[cell] = {to for to in near if to in cells and not self.cut(cell, to)} | {straight} - {ahead}
        return found

    def reached(self, start):
        """The cells to which pieces from these cells can fall."""
        ways, staying = self.ways(), self.staying
        found, todo = set(start), list(set(start) - staying)
        while todo:
            fresh = ways.get(todo.pop(), set()) - found - staying
            found |= fresh
            todo += fresh
        return found

    def count(self, goal):
        """How much the board holds for a goal; None for goals that the refill feeds."""
        if goal == 'ftedd':
            return len({code for code in self.layers['l4'].values() if code.startswith('tedd')})
        if goal == 'jam':
            return len(self.open - self.staying - self.holding('l2', 'jam'))
        counted = {'etede': ('l4', 'tede.*'), 'eegg': ('l1', 'egg.*'), 'eiccr': ('l1', 'iccr.*'),
                   'emosh': ('l1', 'mosh'), 'pumpkin': ('l1', 'pump.*'), 'eice': ('l3', 'ice.*'), 'el': ('l2', 'l.*'),
                   **{f'el{colour}': ('l2', f'l{colour}') for colour in 'ABCDEF'}}
        return len(self.holding(*counted[goal])) if goal in counted else None


# ---------------------------------------------------------------- from letters to cells

def unfold(rows, letters, turned=False):
    """Nine rows of nine letters: rows of five are mirrored to the right, five rows downwards or turned round."""
    def flipped(row, table):
        return ''.join(table[letter] if table.get(letter) in letters else letter for letter in row)
    rows = [row * SIDE if len(row) == 1 else row + flipped(row[3::-1], LEFT_RIGHT) if len(row) == 5 else row
            for row in rows]
    for y, row in enumerate(rows):
        if len(row) != SIDE:
            raise Slip(f'row {y} has "{row}": {len(row)} letters, not 1, 5 or 9')
    if len(rows) == 5:
        rows += [flipped(flipped(row[::-1], LEFT_RIGHT) if turned else row, UP_DOWN) for row in rows[3::-1]]
    if len(rows) != SIDE:
        raise Slip(f'the drawing has {len(rows)} rows, not 5 or 9')
    return rows


def drawn(grids, everywhere, links, codes, marks, height=SIDE, turned=False):
    """The board of a drawing.  `grids` lie on one another; the rows of `everywhere` fill what is still free."""
    letters, board = legend(codes, marks), Board(height)
    where = {}                                                     # letter: its cells
    for grid in grids:
        for (x, y), letter in zip(CELLS, ''.join(unfold(grid, letters, turned))):
            if letter != '.':
                where.setdefault(letter, set()).add((x, y))
    for letter, cells in where.items():
        place(board, letters, letter, cells)
    for row in everywhere:
        spread(board, letters, unfold([row] * SIDE, letters)[0])
    add_parts(board, letters, codes)
    add_flow(board, links, marks, 'k' in codes)
    return board


def put(board, layer, cell, code):
    if board.layers[layer].setdefault(cell, code) != code:
        raise Slip(f'cell {at(cell)} has both "{board.layers[layer][cell]}" and "{code}"')


def place(board, letters, letter, cells):
    if letter not in letters:
        raise Slip(f'"{letter}" at {at(min(cells))} is no letter of this level')
    layer, code = letters[letter]
    if layer == 'xf':
        for cell in cells:
            board.marks.get(step(cell, BEYOND.get(letter, (0, 0))), set()).add(code)
    elif code.startswith('tede'):
        for corner in corners(cells, code):
            put(board, layer, corner, code)
    elif code == 'tedd':                                           # numbered when all are known
        while cells:
            carrot = group(cells, min(cells))
            cells = cells - carrot
            for cell in carrot:
                put(board, layer, cell, f'tedd{letter}{min(carrot)}')
    else:
        for cell in cells:
            put(board, layer, cell, code)


def corners(cells, code):
    """The upper left cells of the items that fill these cells."""
    cells = set(cells)
    for corner in CELLS:
        if corner in cells:
            if not cells.issuperset(area(corner, code)):
                raise Slip('the item at {} must fill {} columns and {} rows'.format(at(corner), *extent(code)))
            cells.difference_update(area(corner, code))
            yield corner


def spread(board, letters, row):
    for letter in sorted(set(row) - {'.'}):
        layer = letters.get(letter, ('xf',))[0]
        cells = {cell for cell in board.open if row[cell[0]] == letter}
        if layer != 'xf':
            cells -= board.staying | set(board.layers[layer])
        elif letter in '<>^':
            cells = {cell for cell in cells if board.fall(cell) == DOWN}
        if cells:
            place(board, letters, letter, cells)


def add_parts(board, letters, codes):
    """What belongs to the things drawn: stones, hives, paths, quarters, numbers, covers, berries and pieces."""
    pieces, floor, covers, items = (board.layers[layer] for layer in LAYERS)
    for corner in list(corners({cell for cell, code in covers.items() if re.fullmatch('ice1?,1,', code)}, CAKE)):
        put(board, 'l4', corner, CAKE)
        for cell, quarter in zip(area(corner, CAKE), '5678'):
            covers[cell] += quarter
            put(board, 'l1', cell, 'dama')
    numbers = {}
    for cell in CELLS:
        item = items.get(cell, '')
        if item.startswith('whi'):
            put(board, 'l1', cell, 'ston' if 'ston' in codes else 'dama')
        if covers.get(cell, '').startswith('bee') and 'h' in letters:
            pieces.setdefault(cell, letters['h'][1])
        if pieces.get(cell) in ('mosh', 'home'):
            floor.setdefault(cell, 'pata')
        if item.startswith('tedd'):
            items[cell] = numbers.setdefault(item, f'tedd{len(numbers) + 1}')
            hide(board, [cell], [letters[letter] for letter in 'isl#j' if letter in letters])
        if item.startswith('tede'):
            hide(board, area(cell, item), [letters[letter] for letter in 'jisl#' if letter in letters])
        if item != ':' and not pieces.setdefault(cell, '?'):
            del pieces[cell]
    if 'berr' in codes:                                            # nobody sees them, so they lie everywhere
        for cell in board.open - board.staying:
            floor.setdefault(cell, 'berr')


def hide(board, cells, covers):
    for cell in cells:
        if covers and cell not in board.layers['l2'] and cell not in board.layers['l3']:
            put(board, covers[0][0], cell, covers[0][1])


def add_flow(board, links, marks, gold):
    """Falling, links, entries and exits; of each only what the drawing does not show itself."""
    turned = [mark for mark in marks if mark in FALLS]
    if len(turned) == 1 and not board.marked(turned[0]):
        for cell in board.open:
            board.marks[cell].add(turned[0])
    board.links = list(links) or belt_links(board) + [link for link in gaps(board) if link[1] in marks]
    if not board.marked('.'):
        add_entries(board)
    if gold and not board.marked('&'):
        ways, bridged = board.ways(sliding=False), {start for start, _, _ in gaps(board)}
        for cell in board.open - board.staying - bridged - board.marked('.'):
            if not ways[cell]:
                board.marks[cell].add('&')


def belt_links(board):
    """Every open belt leads from its last cell back to its first."""
    belts = {cell: step(cell, board.belt(cell)) for cell in CELLS if board.belt(cell)}
    links = []
    for first in sorted(belts.keys() - belts.values()):
        path = [first]
        while belts[path[-1]] in belts and belts[path[-1]] not in path:
            path.append(belts[path[-1]])
        if belts[path[-1]] not in belts:
            links.append((path[-1], LINK_OF[board.belt(path[-1])], first))
    return links


def gaps(board):
    """The links that would carry falling pieces over void cells."""
    cells, found = board.open, []
    for cell in sorted(cells):
        way = board.fall(cell)
        beyond = next((step(cell, way, far) for far in range(1, SIDE) if step(cell, way, far) in cells), None)
        if beyond and beyond != step(cell, way) and board.fall(beyond) == way:
            found.append((cell, LINK_OF[way], beyond))
    return found


def add_entries(board):
    """Pieces enter where a line of falling begins, and wherever they could not get otherwise."""
    free = board.open - board.staying
    fed = set().union(*board.ways(sliding=False).values()) | {to for _, _, to in gaps(board)}
    fed -= {to for start, _, to in board.links if board.belt(start) == DOWN}    # such a belt brings nothing new
    walled = {cell for cell in free if step(cell, board.fall(cell), -1) in free
              and board.cut(cell, step(cell, board.fall(cell), -1))}
    entries = free - fed - walled
    while dry := free - board.reached(entries):
        ways = board.ways()
        entries |= dry - set().union(*(ways[cell] for cell in dry)) or {min(dry)}
    for cell in entries:
        board.marks[cell].add('.')
