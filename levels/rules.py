"""What makes the lines of any level sound: their grammar, their order, and that they agree with one another.

Each check yields sentences that name one thing to mend.  The rules of the board itself are in faults.py.
"""

import re
from collections import Counter
from itertools import groupby

from board import CAKE, CELLS, KINDS, LAYERS, area, at
from faults import board_faults, contract_faults, listed, returning_outlines, turning_faults, twins
from lessons import DEBUTS, LESSONS, rows
from lines import UNIT, trace
from plan import FLOOR_COLOURS, floor_goals, gift_of, groups, set_of

MAP_LEVELS = 780                                                   # SharedGameData::mainLevels
BLOCKS = [f'{x},{y},{x + 3},{y + 3}' for y in (0, 3, 6) for x in (0, 3, 6)]

CELL, NUMBERS, ITEMS = '[0-8],[0-8]', r'-?\d+( -?\d+)*', r'([^\s<](<[^\s<])*)+'
PATH = rf'{CELL}( [<>v^]+)?( {CELL}( [<>v^]+)?)*'
ORDERS = r'e[a-f]?[@%]|e[a-f]|el[A-E]?|eo|e\^|eegg|eiccr|eice|etede|ftedd|emosh|ebee|jam'
OLD_CODES = r'tote|magn|[?a-f][&_]|lF|q(\d.*)?|icec.*'             # left to the test levels
MARKS = '[,.&XYZTUVStuvO]'
# The arguments that may follow each key.
GRAMMAR = {
    'init': '9 [89] 4', 'colors': '[456]|[a-f]{4,6}', 'philemon': '[01]', 'msepr': '[123]', 'goldmax': r'\d',
    'flags': r'reskin [123]|size 9 [78]|hard 1|noplay 1|chest_type [123]|depend 0( main:\d+(-\d)?)+'
             r'|reward( (crystals|hammer|hor_rocket|vert_rocket|unlimited_lives):\d+)+',
    'goal': rf'(moves|gold|order ({ORDERS})) [1-9]\d*|ghost -1|pumpkin auto', 'supp': r'pumpkin \d+',
    'star1': r'\d+', 'star2': r'\d+', 'star3': r'\d+',
    'G1': 'emtflags 1', 'G!1': 'emtflags 2', 'noobjective': '1', 'boss': r'\d \d [1-9] \d [1-9]',
    'semtmoveadd': r'-?\d+( -?\d+)+', 'semtbegin': '[12]',
    'semtoffset': NUMBERS, 'semtfunnelstart': NUMBERS, 'semtfunnelend': NUMBERS,
    'mystery': r'([?a-f](<[-|+])?|\^){2,}', 'spec': f'{CELL} {ITEMS}',
    'xf': rf'({CELL},\d,\d (({MARKS}(<{MARKS})*)+|[wxyz*]) ?)+',
    **{layer: '({}) {}'.format('|'.join([*plain, *(kind[1] for kind in KINDS if kind[0] == layer)]), PATH)
       for layer, plain in zip(LAYERS, ([r'\?'], [], [], [':']))}}
# What the test levels may say besides.
OLD_GRAMMAR = {
    'flags': 'objfix [01]|size 8 9', 'semt': r'((100|\d\d?)( |$))+', 'mystery': '[?a-f<|+^-]+', 'FILEDATA': '',
    'goal': r'(score|gold|ghost|pumpkin) 0|order (elF|e[&_!/]) \d+',
    **dict.fromkeys('available boss gold icegrow snail snailtypes spider timebombs totemmax'.split(), NUMBERS)}

# A level has these goals if and only if its board has these codes.
GOAL_CODES = {
    'gold': 'k', 'eegg': 'egg.*', 'eiccr': 'iccr.*', 'emosh': 'mosh', 'pumpkin': 'pump.*', 'ebee': 'bee.*',
    'jam': 'berr|jam', 'etede': 'tede.*', 'ftedd': 'tedd.', 'e.?@': '.@', 'e.?%': '.%', 'el[A-E]': 'l[A-E]'}
# A board has all of these codes or none.
KITS = [{'mosh', 'home', 'pata', 'patb'}, {'hive', 'bee'}, {'hivg,,1', 'bee,,1'}]


def catalogue_faults(levels, plan, numbers=None):
    """(number, fault) of these levels, or of all.  `levels` is the whole catalogue with its chest nodes."""
    played = [level for level in levels.values() if level.number in plan]
    faults = [*numbering_faults(levels, plan), *twins(played),
              *returning_outlines({level.number: level.open for level in played})]
    for number in numbers or levels:
        level = levels[number]
        found = level_faults(level, plan[number]) if number in plan else grammar_faults(level, GRAMMAR)
        faults += [(number, fault) for fault in found]
    return sorted(fault for fault in faults if not numbers or fault[0] in numbers)


def level_faults(level, row):
    """The other rules read the lines, so they wait until the grammar holds."""
    checks = [order_faults, header_faults, stamp_faults, pattern_faults, part_faults, agreement_faults, debut_faults,
              floor_faults, board_faults]
    return grammar_faults(level, GRAMMAR) or [
        *(fault for check in checks for fault in check(level)), *contract_faults(level, row)]


def old_level_faults(level):
    """No player meets a level of the test catalogue, so it need not be fair."""
    return grammar_faults(level, GRAMMAR, OLD_GRAMMAR) or [
        *order_faults(level), *stamp_faults(level), *pattern_faults(level), *turning_faults(level)]


def numbering_faults(levels, plan):
    """Only the main levels beyond the map may leave gaps."""
    needed = {*range(1, MAP_LEVELS + 1), *(parent for parent, _, _, _ in groups().values()),
              *(number - 1 for number in levels if set_of(number) != 'main' and number % 1000 > 1)}
    yield from ((number, 'is missing') for number in needed - plan.keys())
    for number in plan:
        if set_of(number) == 'side' and not 0 < number % 1000 < groups()[number // 1000 - 100][1]:
            yield number, 'does not lie before the chest of its group (plan/groups.tsv)'


def grammar_faults(level, *grammars):
    return [f'"{line}" breaks the grammar' for line in level.lines for key, _, arguments in [line.partition(' ')]
            if not any(key in grammar and re.fullmatch(grammar[key], arguments) for grammar in grammars)]


def stars_of(level):
    return [level.number_of(f'star{n}') or 0 for n in (1, 2, 3)]


def order_faults(level):
    parts = ' '.join(part for part, _ in groupby(key if key in (*LAYERS, 'xf', 'spec') else 'header'
                                                 for key in level.keys))
    if not re.fullmatch('header l1( l2)?( l[34])* xf( spec)?', parts):
        yield f'has its lines in the order {parts}'
    goals = [words[0] for words in level.all('goal')]
    if goals[:1] != ['moves'] or goals.count('moves') > 1:
        yield 'needs one "goal moves" line, before its other goals'
    if 'star1 star2 star3' not in ' '.join(level.keys) or stars_of(level) != sorted(stars_of(level)):
        yield 'needs three stars, the lowest first'


def header_faults(level):
    if level.keys[0] != 'init':
        yield 'does not begin with "init"'
    yield from (f'has no "{key}" line' for key in ('semtmoveadd', 'colors') if key not in level.keys)
    subjects = Counter(' '.join(words[:3 if words[1] == 'order' else 2 if words[0] in ('goal', 'flags', 'spec') else 1])
                       for words in level.words if words[0] not in (*LAYERS, 'emtflags'))
    yield from (f'says "{subject}" twice' for subject, times in subjects.items() if times > 1)
    if not 1 <= len(level.goals) <= 4:
        yield f'has {len(level.goals)} goals, not one to four'
    if len({0, *stars_of(level)}) < 4:
        yield 'needs three different stars above 0'
    if any(max(map(int, adds)) <= 0 for adds in level.all('semtmoveadd')):
        yield 'has a refill that never helps'
    if any(len(set(colours)) < len(colours) for colours, in level.all('colors')):
        yield 'names a colour twice'
    flags = {words[0] for words in level.all('flags')}
    if flags & {'reward', 'noplay'}:
        yield 'has the flags of a chest'
    if flags & {'depend', 'chest_type'} and set_of(level.number) != 'side':
        yield 'has the flags of a side level'
    for _, height in level.all('flags', 'size'):
        shown = level.open | {cell for cell, marks in level.board.marks.items() if marks}
        yield from listed('open cells or marks in the rows that its size hides',
                          {cell for cell in shown if cell[1] >= int(height)})


def stamp_faults(level):
    for layer in LAYERS:
        stamps = Counter(cell for _, *path in level.all(layer) for cell in set(trace(path)))
        yield from listed(f'{layer} stamps off the board', stamps.keys() - CELLS)
        yield from listed(f'two {layer} lines stamp', {cell for cell, times in stamps.items() if times > 1})


def pattern_faults(level):
    """The xf line paints the board in nine blocks, and then names the two ends of each link."""
    blocks = [(rectangle, pattern) for rectangle, pattern in level.patterns if pattern not in 'wxyz*']
    links = level.patterns[len(blocks):]
    if [rectangle for rectangle, _ in blocks] not in (BLOCKS, BLOCKS[:-1]):
        yield 'has an xf line that does not begin with the blocks of the board'
    for rectangle, pattern in blocks:                              # a short pattern repeats, so it must be blank
        if len(re.findall(UNIT, pattern)) != 9 and pattern.strip(','):
            yield f'has a pattern that does not fill the block {rectangle}'
    corners = [[*map(int, rectangle.split(','))] for rectangle, _ in links]
    if not re.fullmatch(r'([wxyz]\*)*', ''.join(pattern for _, pattern in links)) or any(
            (right, bottom) != (x + 1, y + 1) for x, y, right, bottom in corners):
        yield 'has a link that does not lead from one cell to one cell'


def part_faults(level):
    """Things that are made of several codes are whole."""
    (codes, _), (pieces, _, covers, items) = level.held, map(level.board.layers.get, LAYERS)
    yield from (f'has {" ".join(sorted(kit & codes))} without {" ".join(sorted(kit - codes))}'
                for kit in KITS if kit & codes and kit - codes)
    yield from listed('whirls without their stone', {
        cell for cell, code in items.items() if code.startswith('whi') and pieces.get(cell) not in ('ston', 'dama')})
    for corner in level.board.holding('l4', CAKE):
        if any((pieces.get(cell), covers.get(cell, '')[-1:]) != ('dama', quarter)
               for cell, quarter in zip(area(corner, CAKE), '5678')):
            yield f'the cake at {at(corner)} lacks a quarter'
    yield from (f'draws the carrot {code} in two lines' for code, times in Counter(
        code for code, *_ in level.all('l4')).items() if times > 1 and code.startswith('tedd'))
    yield from (f'has "{code}", which only test levels may' for code in sorted(codes) if re.fullmatch(OLD_CODES, code))


def agreement_faults(level):
    """The goals and the board speak of the same things."""
    def some(pattern, words):
        return next((word for word in sorted(words) if re.fullmatch(pattern, word)), None)
    board, (codes, _) = level.board, level.held
    for goals, pieces in GOAL_CODES.items():
        goal, code = some(goals, level.goals), some(pieces, codes)
        if bool(goal) != bool(code):
            yield f'has the goal "{goal}" and nothing for it' if goal else f'has "{code}" and no goal for it'
    if 'ghost' in level.goals and not some(r'#\d?', codes):
        yield 'has the goal "ghost" and nothing for it'
    if ('gold' in level.goals) != bool(board.marked('&')):
        yield 'has exits or a gold goal, but not both'
    if (level.number_of('supp', 'pumpkin') or 0) != board.count('pumpkin'):
        yield 'has a "supp pumpkin" line that does not count its pumpkins'


def debut_faults(level):
    """Nothing comes before the level that shows it."""
    words = sorted(set().union(*level.held))
    for first, pattern in rows(DEBUTS):
        yield from (f'has "{word}" before level {first} shows it' for word in words
                    if level.number < int(first) and re.fullmatch(pattern, word))
    first_bomb = next(int(number) for number, _, _, shape, *_ in rows(LESSONS) if shape == 'five')
    if level.number <= first_bomb and any('^' in words[0] for words in level.all('mystery')):
        yield f'has colour bombs in its mystery list before level {first_bomb} has taught them'


def floor_faults(level):
    """Two events have floors: three levels that collect a colour to their last move, then one with keys."""
    event, number = divmod(level.number, 10000)
    gift = gift_of(level.number)
    if event in FLOOR_COLOURS:
        goal = f'e{gift}' if gift else 'etede' if number % 4 == 0 else 'gold'
        if goal not in level.goals:
            yield f'must ask for "{goal}" at its place in the event'
        if goal != 'etede' and 'spec' not in level.keys:
            yield f'has no "spec" lines that bring "{goal}"'
        if goal == 'etede' and level.goals.get(goal) != floor_goals()[number // 4 - 1][1]:
            yield 'must ask for as many keys as its floor names on the map'
    if (level.keys.count('noobjective'), level.keys.count('emtflags')) != ((1, 2) if gift else (0, 0)):
        yield 'only the levels that collect for a floor have "noobjective" and the two "emtflags" lines, and all do'
