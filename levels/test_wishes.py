"""Shares the figures of the test catalogue out among its levels: goals, codes and header lines, but no cells."""

import random
import re
from collections import Counter
from dataclasses import dataclass, field

from board import Slip, kind_of
from facts import STRIPES
from lines import read_levels
from test_facts import TEST_CODES, TEST_L1, TEST_ORDERS, TEST_SEMT, TEST_VALUES, TEST_WHOLE, TESTS, pairs

FIXED = read_levels(TEST_WHOLE)
LONGEST, MOST_LINKED = 240, (82, 86)
# How many lines the codes of the first layer have, in the order of TEST_L1; all the rest have one.
L1_LINES = [435, 80, 70, 60, 48, 43, 41, 36, 34, 32, 30, 30, 29, 26, 25, 24, 22, 21, 20, 19, 18, 17, 16, 15, 15, 14, 13,
            13, 12, 12, 12, 12, 12, 10, 9, 9, 8, 7, 7, 7, 7, 6, 6, 6, 6, 5, 5, 5, 4, 4, *[3] * 7, *[2] * 5]
# Codes that belong to a goal and lie only in its levels.
HOMES = {'k': 'gold', r'[#$]1?': 'ghost', 'pump': 'pumpkin', 'hive|bee': 'ebee', 'egg.*': 'eegg', 'iccr.*': 'eiccr',
         r'\?@|magn': 'e@', 'a@': 'ea@', '.%': 'e%', '.&': 'e&', '._': 'e_', 'tede.*': 'etede',
         **{f'l{colour}': f'el{colour}' for colour in 'ABCDEF'}}
PAINTS = list('abcde')
PLAIN_GOALS = 'e[a-f]|eegg|eiccr|eice'                             # these go with any belt or whirl
MYSTERIES = [*('?<-?<|' * times + end for times in range(1, 12) for end in ('', '?<+', '?<+^', '?<+?<+')),
             *(f'{colour}<-{colour}<|?<-?<|?<+' for colour in 'abcd'), STRIPES + '?<+']
ODD_REFILLS = {2: [30], 51: [0], 201: [0], 3: [0, 0, 50, 100], 5: [20, 20, 40, 60, 100], 222: [50, 40, 30, 20],
               236: [10, 30, 30, 90], 295: [60, 80, 100, 80]}
WITHOUT = {'init': [204], 'philemon': [361], 'semt': [74], 'goal score': [222],
           'msepr': [20, 31, 75, 79, 96, 219, 222, 230, 244]}
LENGTHS = [(4, 15, 18), (315, 19, 23), (104, 24, 29), (13, 30, 37)]    # so many levels have from, to lines

lot = random.Random(441)


@dataclass(eq=False)
class Wish:
    """All that a test level is to hold."""
    number: int
    goals: list = field(default_factory=list)
    codes: list = field(default_factory=list)
    lines: list = field(default_factory=list)                      # the header without moves, stars and real goals
    spawns: int = 0
    turn: str = 'mirror'
    usual: bool = False                                            # has only the commonest keys, in their usual order
    linked: bool = False
    low: bool = False                                              # the last row is void, before the board is turned
    full: bool = False                                             # has no void cell
    painted: bool = False                                          # has fixed colours in place of random pieces

    def asks(self, pattern):
        return any(re.fullmatch(pattern, goal) for goal in self.goals)

    def holds(self, pattern):
        return sum(bool(re.fullmatch(pattern, code)) for code in self.codes)

    def on(self, layer):
        return sum(kind_of(code)[0] == layer for code in self.codes)

    def says(self, start):
        return any(line.startswith(start) for line in self.lines)

    @property
    def length(self):
        """Moves, three stars and the pattern line are in every level."""
        return (5 + len(self.goals) + len(self.codes) + len(self.lines) + self.spawns
                + (not self.full) + (not self.painted))


def some(wishes, count, load=lambda wish: 0):
    """So many of the wishes: those with the least load, and among equals by lot."""
    wishes = list(wishes)
    return sorted(lot.sample(wishes, len(wishes)), key=load)[:count]


def left(start, wanted):
    """How many of the wanted lines with this beginning are not in the levels that are fixed to the letter."""
    return wanted - sum(len(level.all(*start.split())) for level in FIXED.values())


def deal_goals(wishes):
    orders = {kind: left(f'goal order {kind}', count) for kind, count in pairs(TEST_ORDERS).items()}
    free = some(wishes, len(wishes), lambda wish: wish.number not in MOST_LINKED)
    several = (('e[a-f!/^o]', [2] * 9 + [3] * 14 + [4] * 9), ('el[A-F]', [2] * 19))
    for pattern, sizes in several:
        room = {free.pop(0): size for size in sizes}
        for kind in [kind for kind in orders if re.fullmatch(pattern, kind)]:
            for wish in some(room, orders.pop(kind), lambda wish: len(wish.goals) - room[wish]):
                wish.goals.append(kind)
    for wish, kind in zip(free, Counter(orders, gold=41, ghost=14, pumpkin=13).elements(), strict=True):
        wish.goals.append(kind)


def deal_codes(wishes):
    def asking(pattern):
        return [wish for wish in wishes if wish.asks(pattern)]
    def lacks(wish, code):
        stem = code.rstrip('0123456789,')
        if kind_of(code)[1] in 'abcdef':
            return wish.painted and code in PAINTS
        return f'e{stem}' in wish.goals and not wish.holds(rf'{re.escape(stem)}[\d,]*')
    for wish in some((wish for wish in asking('el') if wish.number not in named()), 74):
        wish.usual = True
    for wish in some((wish for wish in asking('e[a-f]') if wish.number not in named()), 6):
        wish.painted = True
    bears = some(asking('etede'), 57)
    covered = asking('eice|e/') + bears[39:]
    covered += some((wish for wish in wishes if wish not in covered and not wish.usual and not wish.asks('ebee')), 85)
    plain = some((wish for wish in asking(PLAIN_GOALS) if wish.number not in MOST_LINKED), 32)
    belted, whirling = plain[:20], plain[20:]
    carriers = {'l1?': asking('el') + bears[:39], r'v\d?': belted, 'ston|whi.*': whirling,
                **{pattern: asking(re.escape(goal)) for pattern, goal in HOMES.items()}}
    stock = {'l1': dict(zip(TEST_L1.split(), L1_LINES + [1] * 99)),
             **{layer: pairs(codes) for layer, codes in TEST_CODES.items()}}
    lots = [(layer, code, next((found for pattern, found in carriers.items() if re.fullmatch(pattern, code)),
                               covered if layer == 'l3' else wishes))
            for layer in stock for code in stock[layer] if code not in '?:']
    for layer, code, among in sorted(lots, key=lambda one: one[2] is wishes):
        for wish in some(among, left(f'{layer} {code}', stock[layer][code]),
                         lambda wish: (not lacks(wish, code), wish.holds(kind_of(code)[1]), wish.on(layer))):
            wish.codes.append(code)


def named():
    """The levels that have a peculiarity of their own."""
    return {LONGEST, 190, 198, 241, 273, *MOST_LINKED, *(number for group in WITHOUT.values() for number in group)}


def deal_shapes(wishes):
    """Links, void cells and turns."""
    for wish in some(wishes, 105, lambda wish: (wish.number not in MOST_LINKED and not wish.holds(r'v\d?'),
                                                wish.holds('whi.*|hive'))):
        wish.linked = True
    loose = [wish for wish in wishes if not wish.linked and not wish.usual]
    for wish in (some((wish for wish in loose if wish.on('l4')), 17)
                 + some((wish for wish in loose if not wish.on('l4')), 42)):
        wish.full = True
    low = some((wish for wish in loose if not wish.full and wish.asks('e[a-f]|eice') and not wish.on('l4')), 10)
    for wish in low:
        wish.low = True
        wish.lines.append('flags size 8 9' if wish is low[0] else 'flags size 9 8')
    low[0].turn = 'right'
    turns = ['right'] * 39 + ['up'] * 29 + ['left'] * 21
    turning = some((wish for wish in wishes if not wish.low and wish.number not in MOST_LINKED), len(turns))
    for wish, turn in zip(turning, turns):
        wish.turn = turn


def hand_out(lines, wishes, load=lambda wish: 0):
    """One line to a level."""
    for wish, line in zip(some(wishes, len(lines), load), lines, strict=True):
        wish.lines.append(line)


def deal_settings(wishes):
    """The lines of which nearly every level has one."""
    values = {line: left(line, int(count)) for line, count in re.findall(r'(\S.*?) = (\d+)', TEST_VALUES)}
    def counted(start):
        return [line for line, count in values.items() if line.startswith(start) for _ in range(count)]
    def having(key):
        return [wish for wish in wishes if wish.number not in WITHOUT[key]]
    for key, lines in (('init', ['init 9 9 4'] * 436), ('goal score', counted('goal score')),
                       ('philemon', counted('philemon')), ('msepr', counted('msepr'))):
        hand_out(lines, having(key))
    hand_out(counted('colors'), wishes, lambda wish: not (wish.asks('el?[a-fA-F]') or wish.holds('[e-f].?')))
    for goal in ('gold', 'ghost', 'pumpkin'):
        hand_out(counted(f'goal {goal} 0'), [wish for wish in wishes if goal not in wish.goals])
    hand_out(counted('flags reskin 1'), [wish for wish in wishes if wish.asks('eegg')])
    hand_out(counted('flags reskin 2'), [wish for wish in wishes if wish.asks('etede')])
    flagged = [wish for wish in wishes if wish.says('flags')]
    fixing = some(flagged, 31) + some((wish for wish in wishes if wish not in flagged), 322, lambda one: not one.usual)
    hand_out(counted('flags objfix'), fixing)

    by_number = {wish.number: wish for wish in wishes}
    runs = [run for run, count in TEST_SEMT.items() for _ in range(count - (run[0] == 0))]
    runs += [range(first, 101, 3) for first in range(1, 76, 3)]
    texts = [f'semt {" ".join(map(str, run))}' for run in [*runs, *ODD_REFILLS.values()]]
    for number, text in zip([190, 273, *ODD_REFILLS], texts[:2] + texts[len(runs):]):
        by_number[number].lines.append(text)
    hand_out(texts[2:len(runs)], [wish for wish in having('semt') if wish.number not in ODD_REFILLS])
    lists = [STRIPES + '?<+^'] * 146 + MYSTERIES + lot.choices(MYSTERIES[:24], k=437 - 146 - len(MYSTERIES))
    hand_out([f'mystery {text}' for text in lists], wishes)
    by_number[74].lines.append('mystery ?<-?<|')
    by_number[198].lines.append('FILEDATA')


def deal_old_keys(wishes):
    """The lines that only the test catalogue knows, and the spawn lists."""
    rare = [wish for wish in wishes if not wish.usual]
    longest, twice = (next(wish for wish in wishes if wish.number == number) for number in (LONGEST, 241))
    hand_out(['icegrow 1 2 0 81'] * 69, rare, lambda wish: (wish is not twice, not wish.holds('ice.*')))
    twice.lines.append('icegrow 1 2 0 81')
    hand_out(lot.choices(['timebombs 12 0', 'timebombs 0 4', 'timebombs 20 2'], k=42), rare)
    hand_out(lot.choices(['gold 4 1 2 1', 'gold 3 1 2 1', 'gold 5 2 3 1'], k=41), rare,
             lambda wish: not wish.asks('gold'))
    hand_out(['supp pumpkin 0'] * 14, rare, lambda wish: not wish.asks('pumpkin'))
    hand_out(['boss 0 0'] * 3, rare, lambda wish: not wish.asks('e[a-f]'))
    hand_out(['spider 4 2', 'spider 3 4', 'spider 10 2', 'spider 4 2'], rare, lambda wish: not wish.holds('web2'))
    hand_out(['totemmax 1'], rare, lambda wish: not wish.holds('tote'))
    snailed = some(rare, 10, lambda wish: (wish is not longest, not wish.asks('e[%&_]')))
    for wish, kinds in zip(snailed, (6, 4, 3, 2, 2, 1, 1, 1, 1, 1)):
        wish.lines += [f'snail {kind} 1 10' for kind in range(kinds)]
    snailed[1].lines.append('snailtypes 0 0 1')
    spawning = some((wish for wish in rare if wish.number not in MOST_LINKED), 45,
                    lambda wish: (wish is not longest, wish not in snailed[:4]))
    for wish, count in zip(spawning, [9] + [7] * 13 + [3] * 12 + [2] * 19):
        wish.spawns = count


def even_out(wishes):
    """Lines that change nothing in play, and spawn lists, go from level to level until all have a wanted length."""
    spans = [span for count, *span in LENGTHS for _ in range(count)]
    ranked = sorted(wishes, key=lambda wish: (wish.number == LONGEST, wish.spawns > 3, wish.length, not wish.usual))
    wanted = dict(zip(ranked, [*spans, (38, 38)], strict=True))
    def miss(wish, more=0):
        return max(wanted[wish][0] - wish.length - more, wish.length + more - wanted[wish][1], 0)
    for _ in range(10000):
        amiss = [wish for wish in wishes if miss(wish)]
        if not amiss:
            return
        giver, taker = lot.sample([lot.choice(amiss), lot.choice(wishes)], 2)
        if giver is taker or miss(giver, -1) + miss(taker, 1) > miss(giver) + miss(taker):
            continue
        idle = [line for line in giver.lines if (found := re.match('timebombs|goal (gold|ghost|pumpkin)', line))
                and not taker.says(found[0]) and found[1] not in taker.goals and (found[1] or not taker.usual)]
        if giver.spawns > 1 and 0 < taker.spawns < 9:
            giver.spawns, taker.spawns = giver.spawns - 1, taker.spawns + 1
        elif idle:
            giver.lines.remove(line := lot.choice(idle))
            taker.lines.append(line)
    raise Slip(f'these test levels keep a wrong length: {[wish.number for wish in amiss]}')


def dealt():
    """The wishes of all test levels that are not fixed to the letter."""
    wishes = [Wish(number) for number in TESTS if number not in FIXED]
    for deal in (deal_goals, deal_codes, deal_shapes, deal_settings, deal_old_keys, even_out):
        deal(wishes)
    return wishes
