#!/usr/bin/env python3
"""Makes boards/test.txt, the older levels that only the engine's test loader asks for.

Each of them takes the main board that suits its wish best, mirrored or turned, and lays the old codes where that board
has its walls, covers, nests and jelly.  The result is checked in; it need not follow later changes of the main boards.
"""

import re
from collections import Counter, defaultdict
from dataclasses import replace
from itertools import product
from math import dist

from board import BELTS, CELLS, FALLS, LAYERS, LINKS, SIDE, Board, Slip, add_flow, area, at, hide, kind_of, step
from draw import source_of
from faults import belt_faults, fixed_colours, flow_faults, item_faults, piece_faults, shape_at
from lines import Level, board_lines
from plan import HERE
from source import read_catalogue
from test_wishes import FIXED, LONGEST, MOST_LINKED, PAINTS, dealt, lot

LAST = SIDE - 1
# Where a cell goes; the turns are named by where pieces fall afterwards.
TURNS = {'mirror': lambda x, y: (LAST - x, y), 'right': lambda x, y: (y, LAST - x),
         'left': lambda x, y: (LAST - y, x), 'up': lambda x, y: (LAST - x, LAST - y)}
WALLS = {'u': (-1, 0), 't': (0, -1), 'v': (-1, -1)}                # each stands between its cell and this neighbour
# Codes that can stand for each other, and how many cells one of them may take.  They choose in this order.
FAMILIES = {
    'gold': ('k', 4), 'hive': ('hiv.*', 12), 'bee': ('bee.*', 12), 'box': (r'v\d?', 8), 'whirl': ('whi.*', 4),
    'floor': ('l.?|patb|tedd', 81), 'bear': ('tede.*', 81), 'nest': ('egg.*|iccr.*', 14), 'ghost': (r'#\d?', 18),
    'post': (r'pump.*|\$\d?|tote|magn|mosh|home', 7), 'snail': ('.[@%&_]', 8),
    'cover': ('/1?|s[0-9,]*|web.*|ice.*', 24), 'wall': (r'[!g]\d?|gol[mw]\d?|berr|jam', 16),
    'prize': (r'[?a-f]([-|+]|\d\d)|\^|o|q.*', 4), 'colour': ('[a-f]', 6)}
BOUND = ('gold', 'hive', 'bee', 'box', 'whirl', 'floor')           # these lie only where the main board has their like
# The orders of the header lines, the usual one first; "order" is a goal order, and other keys come last.
ORDERS = ['FILEDATA init ' + keys + ' star1 star2 star3 colors philemon' for keys in (
    'flags semt goal order msepr mystery', 'semt goal msepr mystery flags order',
    'icegrow goal msepr snail snailtypes mystery semt flags order', 'flags icegrow goal order msepr snail mystery semt',
    'goal order flags msepr snail mystery semt', 'semt flags goal msepr mystery order')]
SPAWNS = ['?????????gg', '???????o', '???????????g<o<l<m', '?????????????gg', '???????????????????<+', '??????g']


def family_of(code):
    return next((name for name, (pattern, _) in FAMILIES.items() if re.fullmatch(pattern, code)), None)


def rank(cell):
    """Cells of one rank are each other's mirror images."""
    return cell[1], abs(cell[0] - LAST // 2)


def cut(cells, most):
    """The upper cells of a figure, in whole ranks."""
    ordered = sorted(cells, key=rank)
    return {cell for cell in cells if len(cells) <= most or rank(cell) < rank(ordered[most])} or {ordered[0]}


class Model:
    """A main level, seen as figures: the cells of each of its codes."""

    def __init__(self, level):
        self.level, self.board, self.uses = level, level.board, 0
        cells = defaultdict(set)
        for layer in LAYERS:
            for cell, code in self.board.layers[layer].items():
                cells[code[:4] if code.startswith('tedd') else code].update(
                    area(cell, code) if code.startswith('tede') else [cell])
        self.figures = [(family_of(code), found & level.open) for code, found in cells.items()
                        if family_of(code) and found & level.open]

    def suits(self, wish):
        links, cells = len(self.board.links), self.level.open
        if wish.number in MOST_LINKED:
            return links == 18 and not self.level.held[1] - {'w'}
        linked = 3 < links < 14 or 0 < links < 14 and any(map(self.board.belt, cells))
        return (self.board.height == SIDE and (len(cells) == len(CELLS)) == wish.full
                and (linked or not wish.linked) and not (wish.low and any(y == LAST for _, y in cells)))

    def shared(self, codes):
        """(how badly the figures suit these (code, family), {code: cells}); None if they will not do."""
        free, given, cost = list(self.figures), {}, 1.5 * self.uses
        for code, family in codes:
            def allowed(other):
                return other == family or family not in BOUND and other not in BOUND[:-1]
            if family == 'bear':
                given[code] = set().union(*(cells for other, cells in self.figures if other == 'bear'))
                cost += 3 * (not given[code])
            elif choice := [figure for figure in free if allowed(figure[0])]:
                figure = max(choice, key=lambda one: (one[0] == family, min(len(one[1]), FAMILIES[family][1])))
                free.remove(figure)
                given[code], cost = figure[1], cost + (figure[0] != family) * (3 if len(given) < 2 else 1)
            elif taken := [other for other, its in codes if other in given and allowed(its) and len(given[other]) > 1]:
                other = max(taken, key=lambda one: len(given[one]))    # two codes share a figure
                given[code] = cut(given[other], len(given[other]) // 2)
                given[other], cost = given[other] - given[code], cost + 2
            else:
                return None
        return cost + len(free) / 2, given


def turned_flow(model, wish):
    """An empty board with the model's outline, falling and fences, and its belts and links if they are wished."""
    turn, board = TURNS[wish.turn], Board()
    def turned_way(way):
        return step(turn(*way), turn(0, 0), -1)
    def mark(ways, way):
        return {letter for letter, other in ways.items() if other == turned_way(way)}
    for cell in CELLS:
        if cell not in model.level.open:
            board.layers['l4'][turn(*cell)] = ':'
        else:
            board.marks[turn(*cell)] |= mark(FALLS, model.board.fall(cell))
            if wish.linked and model.board.belt(cell):
                board.marks[turn(*cell)] |= mark(BELTS, model.board.belt(cell))
        for wall in model.board.marks[cell] & WALLS.keys():
            way = turned_way(WALLS[wall])
            keeper = step(turn(*cell), (max(way[0], 0), max(way[1], 0)))
            board.marks.get(keeper, set()).update(
                letter for letter, other in WALLS.items() if other == (-abs(way[0]), -abs(way[1])))
    if wish.linked:
        board.links = [(turn(*start), *mark(LINKS, LINKS[letter]), turn(*to))
                       for start, letter, to in model.board.links]
    return board


def lay_bears(board, code, near, taken):
    """Bears of one size, on as many of the cells `near` as can be."""
    size = len(area((0, 0), code))
    for _ in range(min(max(12 // size, 1), 4)):
        free = {cell for cell in board.open - board.staying - taken - board.layers['l4'].keys() if not board.belt(cell)}
        corners = [corner for corner in CELLS if free.issuperset(area(corner, code))]
        if corners:
            corner = max(corners, key=lambda one: (len(near.intersection(area(one, code))), one[1]))
            board.layers['l4'][corner] = code
            taken.update(area(corner, code))


def lay(board, code, cells):
    layer, pieces = kind_of(code)[0], board.layers['l1']
    if code == 'bee':
        cells = cells & board.holding('l1', 'hive')
    elif layer == 'l2':
        cells = cells - board.staying
    elif layer == 'l3':
        cells = {cell for cell in cells if len(pieces.get(cell, '?')) == 1 and not board.belt(cell)} - board.staying
    for cell in cells - board.layers[layer].keys():
        board.layers[layer][cell] = code
        if code.startswith('whi'):
            pieces[cell] = 'ston'


def fill(board, painted):
    """Random pieces in all cells that are still free, or fixed colours that do not match."""
    pieces = board.layers['l1']
    for cell in sorted(board.open - pieces.keys()):
        colours = (colour for colour in lot.sample(PAINTS, len(PAINTS))
                   if not shape_at(fixed_colours(board) | {cell: colour}, cell)[0])
        pieces[cell] = next(colours) if painted else '?'


def board_of(model, wish, figures):
    board, turn, bears = turned_flow(model, wish), TURNS[wish.turn], set()
    figures = {code: {turn(*cell) for cell in cut(cells, FAMILIES[family_of(code)][1])} if cells else set()
               for code, cells in figures.items()}
    for code in sorted(figures, key=lambda code: (not code.startswith('whi'), kind_of(code)[0],
                                                  -len(area((0, 0), code)) if code.startswith('tede') else 0)):
        if code.startswith('tede'):
            lay_bears(board, code, figures[code], bears)
        else:
            lay(board, code, figures[code])
    hide(board, bears, sorted((kind_of(code)[0], code) for code in wish.codes if kind_of(code)[0] in ('l2', 'l3')))
    fill(board, wish.painted)
    add_flow(board, board.links, [], 'k' in wish.codes)
    return board


def goal_lines(model, wish, board):
    """Targets are what the board holds, or else about what main levels ask."""
    for kind in wish.goals:
        if kind in ('gold', 'ghost', 'pumpkin'):
            target = {'gold': min(model.level.goals.get('gold', 0), 16), 'ghost': -1, 'pumpkin': 'auto'}[kind]
            yield f'goal {kind} {target}'
        elif re.fullmatch('e[a-f]|ebee', kind):
            yield f'goal order {kind} {model.level.goals.get(kind, 20)}'
        else:
            stem = re.escape(kind[1:])
            held = board.count(kind) or sum(len(board.holding(layer, rf'.?{stem}\d?')) for layer in ('l1', 'l3'))
            yield f'goal order {kind} {held}'


def header_of(model, wish, board):
    top = (90000, 120000, 200000)
    stars = top if wish.number == LONGEST else [min(model.level.number_of(f'star{i + 1}'), top[i]) for i in range(3)]
    moves = 15 if wish.number == 2 else min(max(model.level.number_of('goal', 'moves'), 15), 50)
    pumpkins = f'supp pumpkin {board.count("pumpkin")}'
    lines = [f'goal moves {moves}', *(pumpkins if line.startswith('supp') else line for line in wish.lines),
             *goal_lines(model, wish, board), *(f'star{i + 1} {score}' for i, score in enumerate(stars))]
    keys = (ORDERS[0] if wish.usual else ORDERS[1 + wish.number % (len(ORDERS) - 1)]).split()
    def place(line):
        key = 'order' if line.startswith('goal order') else line.split()[0]
        return keys.index(key) if key in keys else len(keys)
    return sorted(lines, key=place)


def doomed(board):
    """Whether a duck begins so near to a magnet that the level is lost at once."""
    return any(dist(duck, magnet) < 4 for duck in board.holding('l1', '.@') for magnet in board.holding('l1', 'magn'))


def level_of(model, wish, figures):
    """None if this model gives no sound board with all that is wished."""
    board = board_of(model, wish, figures)
    header, entries = header_of(model, wish, board), sorted(board.marked('.'))
    tried = Level(wish.number, [line for line in header if not line.endswith(' 0')] + board_lines(board))
    if (tried.held[0] != set(wish.codes) or len(entries) < wish.spawns or doomed(board)
            or any(any(check(tried)) for check in (flow_faults, belt_faults, item_faults, piece_faults))):
        return None
    entries.sort(key=lambda cell: abs(cell[0] - LAST // 2) + abs(cell[1] - LAST // 2))
    spawns = [f'spec {at(cell)} {SPAWNS[wish.number % len(SPAWNS)]}' for cell in sorted(entries[:wish.spawns])]
    return Level(wish.number, header + board_lines(board) + spawns)


def source_for(wish, models, known):
    """The drawing of a test level, with a board that is not among the known ones."""
    families = list(FAMILIES)
    implied = ['ston', *PAINTS * wish.painted]
    codes = sorted(((code, family_of(code)) for code in wish.codes if code not in implied),
                   key=lambda one: families.index(one[1]))
    offers = [(*offer, model) for model in lot.sample(models, len(models))
              if model.suits(wish) and (offer := model.shared(codes))]
    turns = [wish.turn] if wish.low else [wish.turn, *TURNS]      # few boards have boxes, so they serve in every turn
    for turn, (_, figures, model) in product(turns, sorted(offers, key=lambda offer: offer[0])):
        level = level_of(model, replace(wish, turn=turn), figures)
        if level and (lines := tuple(board_lines(level.board))) not in known:
            known.add(lines)
            model.uses += 1
            return source_of(level).replace('\n', f' After main level {model.level.number}\n', 1)
    raise Slip(f'no main board suits {wish}')


def main():
    levels = [Level(number, lines) for number, lines in read_catalogue().items()]
    models = [Model(level) for level in levels if 'xf' in level.keys]
    known = {tuple(board_lines(model.board)) for model in models}
    sources = {number: source_of(level) for number, level in FIXED.items()}
    sources |= {wish.number: source_for(wish, models, known) for wish in dealt()}
    (HERE / 'boards/test.txt').write_text('\n'.join(sources[number] for number in sorted(sources)))
    uses = Counter(model.uses for model in models if model.uses)
    print(', '.join(f'{count} main boards serve {times} times' for times, count in sorted(uses.items())))


if __name__ == '__main__':
    main()
