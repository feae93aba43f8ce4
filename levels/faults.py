"""What a board needs to be played and won, what its row asks of it, and that it is like no other."""

import re
from collections import Counter, defaultdict

from board import CELLS, DOWN, LAYERS, LINK_OF, SIDE, area, at, group, kind_of, legend, step
from lessons import LESSONS, POINTED, rows
from lines import trace
from plan import set_of

AROUND = [(x, y) for x in (-1, 0, 1) for y in (-1, 0, 1) if x or y]
COLOURED = r'[a-f]([-|+@%]|\d\d)?'
NEAR = 15                                                          # no outline returns within so many levels


def board_faults(level):
    """Sentences, each naming one thing to mend."""
    checks = [flow_faults, belt_faults, item_faults, piece_faults, goal_faults, turning_faults, lesson_faults]
    return [fault for check in checks for fault in check(level)]


def listed(what, cells):
    return [f'{what}: {" ".join(map(at, sorted(cells)))}'] if cells else []


def flow_faults(level):
    board = level.board
    cells, entries, straight = board.open, board.marked('.') & board.open, board.ways(sliding=False)
    reached = board.reached(entries)
    yield from listed('no new piece can reach', cells - board.staying - reached)
    yield from listed('marks on void cells', {
        cell for cell in CELLS if cell not in cells and board.marks[cell] & set('&TUVS')})
    yield from listed('fences on the rim', {(x, y) for x, y in board.marked('u') if x == 0}
                      | {(x, y) for x, y in board.marked('t') if y == 0})
    yield from listed('links begin or end on void cells', {cell for link in board.links for cell in link[::2]} - cells)
    yield from listed('links where nothing leaves in their direction', {
        start for start, letter, _ in board.links
        if letter not in map(LINK_OF.get, (board.fall(start), board.belt(start)))})
    circling = set(cells)
    for _ in cells:                                                # what still falls after so many steps never stops
        circling = set().union(*(straight.get(cell, ()) for cell in circling))
    yield from listed('pieces fall into each other or in a circle',    # the engine stops the round of a downward belt
                      {cell for cell in circling if board.belt(cell) != DOWN})
    yield from listed('spawn lists where no piece enters', set(trace(cell for cell, _ in level.all('spec'))) - entries)
    if 'gold' in level.goals:
        exits = board.marked('&') & reached - entries
        yield from listed('gold finds no exit from', {
            cell for cell in board.holding('l1', 'k') if not board.reached({cell} | belt_of(board, cell)) & exits})
        yield from listed('gold begins on an exit', board.holding('l1', 'k') & board.marked('&'))
        if not exits:
            yield 'gold has no exit that pieces can reach and that is no entry'


def belt_of(board, cell):
    """The cells that follow this one on its belt."""
    found = set()
    while board.belt(cell) and (cell := board.onward(cell, board.belt(cell))) not in found:
        found.add(cell)
    return found


def belt_faults(level):
    board = level.board
    belts = {cell for cell in CELLS if board.belt(cell)}
    yield from listed('belts that do not lead back to', {cell for cell in belts if cell not in belt_of(board, cell)})
    yield from listed('belts under what must stay in its place', belts & (
        board.staying | board.holding('l1', 'mosh|dama') | set(board.layers['l3'])))
    boxes = board.holding('l1', r'v\d?')
    yield from listed('belt boxes that touch no belt', {
        cell for cell in boxes if not any(step(box, way) in belts for box in group(boxes, cell) for way in LINK_OF)})


def item_faults(level):
    board = level.board
    cells, items = board.open, board.layers['l4']
    covered = set(board.layers['l3']) | board.holding('l2', 'l.*')
    hidden = [area(cell, items[cell]) for cell in board.holding('l4', 'tede.*')]
    hidden += [board.holding('l4', code) for code in set(items.values()) if code.startswith('tedd')]
    yield from listed('bears over void cells or the edge', {min(item) for item in hidden if set(item) - cells})
    yield from listed('bears or carrots with nothing on them',
                      {min(item) for item in hidden if not covered & set(item)})
    yield from listed('bears or carrots overlap', {
        cell for cell, times in Counter(cell for item in hidden for cell in item).items() if times > 1})
    yield from listed('bears or carrots under pieces that never go', set().union(*hidden) & board.staying)
    yield from listed('jelly or covers where a piece never goes', board.staying & (
        board.holding('l2', 'l.*|berr|patb') | board.holding('l3', '(?!bee).*')))
    rings = {cell: {step(cell, way) for way in AROUND} for cell in board.holding('l4', 'whi.*')}
    still = board.staying | set(board.layers['l3']) | board.holding('l1', 'mosh|dama')
    yield from listed('whirls need eight open cells around them, without covers or pieces that stay', {
        cell for cell, ring in rings.items() if ring - cells or ring & still or any(map(board.belt, ring))})
    yield from listed('the rings of two whirls share cells', {
        one for one in rings for other in rings if one != other and rings[one] & rings[other]})


def piece_faults(level):
    board = level.board
    colours = fixed_colours(board)
    yield from listed('fixed colours match before the first move',
                      {cell for cell in colours if shape_at(colours, cell)[0]})
    yield from listed('colours that are not in play', {
        cell for cell in board.holding('l1', COLOURED) if board.layers['l1'][cell][0] in 'abcdef'[len(level.colours):]})
    path, homes = board.holding('l2', 'pat[ab]'), board.holding('l1', 'home')
    blocked = board.staying - homes
    yield from listed('mushrooms without a path to a home', {
        cell for cell in board.holding('l1', 'mosh') if not group(path - blocked, cell) & homes})
    yield from listed('mushrooms whose path is open from the start', {
        cell for cell in board.holding('l1', 'mosh') if group(board.holding('l2', 'pata'), cell) & homes})
    loose = board.open - board.staying
    yield from listed('no match can be made beside', {
        cell for cell in board.holding('l1', 'pump.*|hiv.*') if not any(step(cell, way) in loose for way in LINK_OF)})
    if len(board.holding('l1', rf'{COLOURED}|\?.*') - set(board.layers['l3'])) < 12:
        yield 'fewer than twelve pieces can be swapped at the start'


def goal_faults(level):
    board = level.board
    for kind, target in level.goals.items():
        target = level.number_of('supp', 'pumpkin') if kind == 'pumpkin' else target
        held = board.count(kind)
        if held is not None and target > held:
            yield f'asks for {target} "{kind}" and holds {held}'
        colour = re.fullmatch('e([a-f])[@%]?|el([A-F])', kind)
        if colour and colour[colour.lastindex].lower() not in level.colours:
            yield f'asks for "{kind}", a colour that is not in play'
    if 'jam' in level.goals:                                       # berries are invisible, so they must not decide
        yield from listed('asks for jam and has no berries in',
                          board.open - board.staying - board.holding('l2', 'berr|jam'))
    if 'pumpkin' in level.goals and len(level.goals) > 1:
        yield 'has pumpkins beside a second goal'


def turning_faults(level):
    """Nothing on a board may recall a swastika: not the whole, nor its outline, a layer, a kind of piece or a code."""
    board, shapes = level.board, defaultdict(set)
    shapes['the outline'] = board.open
    for layer in LAYERS:
        for cell in board.holding(layer, r'(?!\?$).+'):
            code = board.layers[layer][cell]
            for name in ('what lies on the board', f'layer {layer}', f'the kind "{kind_of(code)[1]}"', f'"{code}"'):
                shapes[name].update(area(cell, code) if code.startswith('tede') else [cell])
    turning = [name for name, cells in shapes.items() if turns(cells)]
    if turning:
        yield f'the same after a quarter turn but not in a mirror: {", ".join(turning)}'


def turns(cells):
    """Whether a quarter turn round their own middle leaves these cells as they are, and a mirror does not."""
    across, down = (min(axis) + max(axis) for axis in zip(*cells))
    shape = {(2 * x - across, 2 * y - down) for x, y in cells}
    return shape == {(-y, x) for x, y in shape} != {(-x, y) for x, y in shape}


def contract_faults(level, row):
    """Where a board departs from its row of the plan."""
    codes, marks = level.held
    letters = {part: letter for letter, part in reversed(legend(row.codes.split(), row.marks.split()).items())}
    names = {code: letter for (_, code), letter in letters.items()}
    carrots, wanted = (sum(code.startswith('tedd') for code in some) for some in (codes, row.codes.split()))
    if carrots != wanted:
        yield f'has {carrots} carrots and its row {wanted}; carrots that touch need "r" and "R"'
    for word in sorted(set(row.codes.split()) - codes):
        if not word.startswith('tedd'):
            letter = names.get(word) or names.get(word[:-1])
            yield f'lacks "{word}", letter {letter}' if letter else f'lacks "{word}"'
    for mark in sorted(set(row.marks.split()) - marks):
        yield (f'lacks a link "{mark}": a gap of void cells to fall over, a belt to close, or a "link" line'
               if mark in 'wxyz'
               else f'lacks the mark "{mark}", letter {letters["xf", mark]}')
    for word in sorted(codes - set(row.codes.split())) + sorted(marks - set(row.marks.split())):
        if not word.startswith('tedd'):
            yield f'has "{word}", which its row does not name'


# ---------------------------------------------------------------- lessons

def fixed_colours(board):
    """The cells whose piece has a colour of its own and may match."""
    cells = board.holding('l1', COLOURED) - board.holding('l3', '(s|ice|bee).*')
    return {cell: board.layers['l1'][cell][0] for cell in cells}


def shape_at(colours, cell):
    """The best shape that the piece in a cell completes, and its cells."""
    colour, lines = colours.get(cell), []
    if not colour:
        return '', set()
    for way in ((1, 0), DOWN):
        along = {step(cell, way, far) for far in range(-SIDE, SIDE)}
        line = group({other for other in along if colours.get(other) == colour}, cell)
        lines.append(line if len(line) > 2 else set())
    squares = [{step(cell, (x + i, y + j)) for i in (0, 1) for j in (0, 1)} for x in (0, -1) for y in (0, -1)]
    squares = [square for square in squares if all(colours.get(other) == colour for other in square)]
    longest = max(map(len, lines))
    name = ('five' if longest > 4 else 'corner' if all(lines) else 'square' if squares
            else 'four' if longest == 4 else 'three' if longest == 3 else '')
    return name, set().union(*lines, *squares)


def lesson_faults(level):
    """The swap that a lesson forces must be legal and show what the lesson speaks of."""
    board = level.board
    for _, layer, code, *path in rows(POINTED, level.number):
        yield from listed(f'its lesson points at {code} on {layer} in',
                          set(trace(path)) - board.holding(layer, f'{code}.*'))
    for row in rows(LESSONS, level.number):
        _, *swap, shape, where, layer, code = [*row, '-', '-'][:7]
        (here, there), colours = trace(swap), fixed_colours(board)
        yield from listed('its lesson cannot swap', {here, there} - (board.open - set(board.layers['l3'])))
        colours[here], colours[there] = colours.get(there), colours.get(here)
        shapes = [shape_at(colours, cell) for cell in (here, there)]
        names, cells = {name for name, _ in shapes} - {''}, set().union(*(cells for _, cells in shapes))
        if shape not in names and not (shape == 'three' and names):
            yield f'the swap of {at(here)} and {at(there)} in its lesson makes no {shape} of fixed colours'
        if where == 'by':
            cells = {step(cell, way) for cell in cells for way in LINK_OF}
        if where != '-' and not any(not re.match('l[A-E]', found := board.layers[layer][cell])
                                    or found[1].lower() == colours.get(cell)
                                    for cell in cells & board.holding(layer, f'{code}.*')):
            yield f'the match of its lesson does not hit {code} on {layer}'


# ---------------------------------------------------------------- no two alike

def mirrored(cell):
    return SIDE - 1 - cell[0], cell[1]


def outline_of(cells):
    """The same for an outline and its mirror image; None for the full square, which may return at any time."""
    return min(tuple(sorted(cells)), tuple(sorted(map(mirrored, cells)))) if len(cells) < len(CELLS) else None


def likeness(board):
    """The same for boards that differ only in their colours or by a mirror."""
    def seen(turn):
        codes = {(layer, turn(part)): re.sub('^[a-f](?=$|[-|+@%0-9])|(?<=^l)[A-F]|(?<=^tedd)\\d', '*', code)
                 for layer in LAYERS for cell, code in board.layers[layer].items()
                 for part in (area(cell, code) if code.startswith('tede') else [cell])}
        return tuple(sorted(codes.items()))
    return min(seen(lambda cell: cell), seen(mirrored))


def twins(levels):
    """(level, fault) for boards that another level has too."""
    alike = defaultdict(list)
    for level in levels:
        alike[likeness(level.board)].append(level.number)
    return [(number, f'has the board of level {other}') for numbers in alike.values()
            for number in numbers for other in numbers if other != number]


def returning_outlines(cells):
    """(level, fault) for outlines that return too soon.  `cells` is {level: its open cells}."""
    shapes = [(number, outline_of(cells[number])) for number in sorted(cells)]
    return [fault for i, (number, shape) in enumerate(shapes) for other, again in shapes[i + 1:i + 1 + NEAR]
            if shape and shape == again and set_of(number) == set_of(other)
            for fault in ((number, f'has the outline of level {other}'), (other, f'has the outline of level {number}'))]
