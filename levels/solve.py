#!/usr/bin/env python3
"""Solves the rows of the plan that are not drawn yet: the codes and marks of each, and the outline it is offered.

    solve.py [STEPS]

Goals first move to where a run of three or a player's progress wants them.  Then whole devices are added, taken away
and exchanged, by simulated annealing from the rows as they stand, until every row keeps rules.py and all together keep
the totals of facts.py.  No cell is decided here.
"""

import re
import sys
from collections import Counter
from dataclasses import replace
from functools import cache
from math import exp
from random import Random

from board import LAYERS, area, extent, gaps, kind_of, step
from facts import (CODES, GHOSTS_WITHOUT_GOAL, KEYS, LAST_GOAL, LESSONS, MAIN_CODES, MAIN_DESIGN, MAIN_OF, MARKS,
                   POINTED, SOME_LINES, TARGET_SPANS, code_family, goal_family, rows, set_of)
from faults import NEAR, outline_of
from lines import Level, read_levels, trace
from plan import outline_board, outlines, pool_of, read_plan, write_rows
from rules import (BELT_MARKS, ELEMENTS, FALL_MARKS, FIRST, FIRST_GOAL, GOAL_CODES, RUNS, TEACHING, due, elements_of,
                   exchanged, fitting, place_of, row_faults, with_words, words_of)
from source import read_boards, read_catalogue, sketched_lines

FAULT = 50                                                         # the cost of a broken rule
SETS = ('main', 'event', 'side')
MIXES = {'l1 l3 l4': 305, 'l1 l2 l4': 213, 'l1 l2 l3 l4': 146, 'l1 l4': 136, 'l1': 13}
FAMILIES = list(zip(*[iter(MAIN_CODES.split())] * 4))
RANGE_OF = {number: name for name, numbers in MAIN_OF.items() for number in numbers}
MEDIAN_LINES = {name: float(row[10]) for name, row in zip(MAIN_OF, rows(MAIN_DESIGN))}
FIXED_LINES = read_levels(SOME_LINES)
GOAL_WORDS = fitting('|'.join([*GOAL_CODES.values(), '#1?']))
SETTLED = fitting(r'k|tedd.|mosh|home|pat.|pump2|berr|.[@%]|l[A-E]|tede,,3.*|ice1?,1,.|tede,,,(1,2|2,1|,1|1)')
PINNED_OUTLINES = {380: 'anvil', 50013: 'decks', 50017: 'cap', 70017: 'clipped', 591: 'lowarch', 818: 'stem'}


# ---------------------------------------------------------------- goals

def may_take(row, partner, drawn):
    """Whether the row may give its goals for the partner's."""
    number = row.level
    tied = (number in drawn or number in FIXED_LINES or number in GHOSTS_WITHOUT_GOAL or number in LAST_GOAL.values()
            or number in FIRST_GOAL.values() or due(number) & GOAL_WORDS or row.spawns or row.colours == '4'
            or 'reskin' in row.flags and set_of(number) != 'side' or 'pumpkin' in row.targets and number > 100000)
    return not tied and all(FIRST_GOAL[kind] <= place_of(number) and (
        number > 10000 or number <= LAST_GOAL.get(goal_family(kind), number)) for kind in partner.targets)


def move_goals(plan, drawn):
    in_runs = {first + i: goal for first, (goal, _) in RUNS.items() for i in range(3) if goal}
    for number in sorted(plan.keys() - drawn):
        row, goal = plan[number], in_runs.get(number)
        early = set_of(number) == 'side' and any(FIRST_GOAL[kind] > place_of(number) for kind in row.targets)
        if not early and (not goal or goal in row.targets):
            continue
        near = [other for other in plan.values() if (set_of(other.level) == 'side' if early else
                                                     goal in other.targets and pool_of(other.level) == pool_of(number))]
        partners = [other for other in near
                    if other.level not in in_runs and may_take(other, row, drawn) and may_take(row, other, drawn)]
        if partners:
            other = min(partners, key=lambda other: abs(other.level - number))
            plan[number], plan[other.level] = exchanged(row, other)


# ---------------------------------------------------------------- what is counted

def totals():
    wanted = {('code', code): lines for codes in CODES.values()
              for code, (lines, _) in codes.items() if code not in '?:'}
    wanted.update({('family', layer, family): int(levels) for layer, family, levels, _ in FAMILIES})
    wanted.update({('mix', mix): levels for mix, levels in MIXES.items()} | {('links',): 295})
    for key, *counts in (row for row in rows(KEYS) if row[0] in LAYERS):
        for i, name in enumerate(SETS):
            wanted.update({('levels', key, name): int(counts[2 * i]), ('lines', key, name): int(counts[2 * i + 1])})
    for mark, _, *counts, _ in (row for row in rows(MARKS) if row[0] not in ',.&'):
        wanted.update({('mark', mark, name): int(levels) for name, levels in zip(SETS, counts)})
    return wanted


@cache
def about(code):
    """(layer, the families of the code)."""
    layer = {'?': 'l1', ':': 'l4'}.get(code) or kind_of(code)[0]
    return layer, [('family', layer, family) for own, family, _, _ in FAMILIES
                   if own == layer and re.fullmatch(family, code_family(code))]


def counted(row, words, other_lines):
    """What the row adds to the totals when it holds these words."""
    name, marks = set_of(row.level), {word[2:] for word in words if word.startswith('xf')}
    codes = [word for word in words if not word.startswith('xf')] + ['?'] + [':'] * (row.open != '81')
    layers = sorted({about(code)[0] for code in codes})
    marks |= {'*'} if marks & set('wxz') else set()
    marks |= {'<'} if marks & set('XYZ') and row.level > 1 else set()
    found = [('code', code) for code in codes] + [('lines', about(code)[0], name) for code in codes]
    found += [('levels', layer, name) for layer in layers] + [('mark', mark, name) for mark in marks]
    found += [('links',)] * ('*' in marks)
    if name == 'main':
        lines, middle = other_lines + len(codes), MEDIAN_LINES[RANGE_OF[row.level]]
        found += {family for code in codes for family in about(code)[1]} | {('mix', ' '.join(layers))}
        found += [('longer' if lines > middle else 'shorter', RANGE_OF[row.level])] * (lines != middle)
    return Counter(found)


def distaste(row, words):
    """A row that keeps the rules is better the more evenly it is filled: never bare, a little richer when hard."""
    extras = words - GOAL_WORDS - fitting('l1?|xf[wxz]|ston|dama|ice1?,1,.')
    load = len(elements_of(words)) + len(extras) / 3 + len(words & fitting('[a-f][-|+]')) / 6
    return FAULT * len(row_faults(row, words)) + 0.5 * (load - 2 - 0.6 * row.hard) ** 2 + 3 * (not extras)


# ---------------------------------------------------------------- devices

def changes():
    """(words to take away, words to add)."""
    def marks(letters):
        return frozenset(f'xf{letter}' for letter in letters)
    single = [word for word in FIRST if word not in SETTLED and word not in '?:']
    found = [change for word in single for change in (({word}, set()), (set(), {word}))]
    for pattern in (*ELEMENTS.values(), 'l1?', 'egg.*', 'iccr.*', 'tede,,,(1,1|2,2|3,3)'):
        found += [(fitting(pattern), {word}) for word in sorted(fitting(pattern))] + [(fitting(pattern), set())] * 3
    found += [(fitting('[a-f]'), set(colours)) for colours in ('', '', '', '', 'ab', 'abc', 'abcd', 'abcde')]
    found += [(marks('TUVSxzXYZ') | fitting(r'v\d?'), marks(kit)) for kit in [*BELT_MARKS, *FALL_MARKS] * 2]
    found += [(marks('XYZxzw'), marks(kit)) for kit in ('Xx', 'Zz', 'X', 'XZ', 'Y')]
    found += [(fitting(r'v\d?'), boxes) for boxes in ({'v', 'v2'}, {'v', 'v1', 'v2'}, set())]
    found += [(fitting('hiv.*|bee.*'), pair) for pair in ({'hive', 'bee'}, {'hivg,,1', 'bee,,1'})]
    found += [(fitting('whi.*|ston'), whirl) for whirl in ({'whil2,2,1', 'ston'}, {'whir2,2,1', 'ston'}, set(), set())]
    return found


def anneal(plan, drawn, steps, dice):
    wanted, options, free = totals(), changes(), sorted(plan.keys() - drawn)
    words = {number: words_of(row) for number, row in plan.items()}
    other_lines = {number: sum(not line.startswith(LAYERS) for line in sketched_lines(replace(row, outline='full')))
                   for number, row in plan.items()}
    adds = {number: counted(row, words[number], other_lines[number]) for number, row in plan.items()}
    costs, have = {number: distaste(plan[number], words[number]) for number in free}, sum(adds.values(), Counter())

    def off(total, count):
        if total[0] in ('longer', 'shorter'):
            return 8 * max(0, count - (len(MAIN_OF[total[1]]) - 1) // 2)
        miss = abs(count - wanted.get(total, count))
        return 0.7 * miss + 15 * max(0, miss - max(1, int(0.03 * wanted.get(total, 0))))

    for done in range(steps):
        heat = 1.5 * (1 - done / steps) + 0.05
        if done % 2000 == 0:
            faulty = [number for number in free if costs[number] >= FAULT] or free
        number = dice.choice(faulty if dice.random() < 0.2 else free)
        away, added = dice.choice(options)
        tried = {number: words[number] - away | added}
        if tried[number] == words[number]:
            continue
        if dice.random() < 0.5:                                    # another row gives what this one takes
            gone, come = words[number] - tried[number], tried[number] - words[number]
            other = next((other for other in dice.sample(free, 30) if other != number
                          and come <= words[other] and not gone & words[other]), None)
            tried.update({other: words[other] - come | gone} if other else {})
        new_adds, shift = {n: counted(plan[n], new, other_lines[n]) for n, new in tried.items()}, Counter()
        for n in tried:
            shift.update(new_adds[n])
            shift.subtract(adds[n])
        new_costs = {n: distaste(plan[n], new) for n, new in tried.items()}
        worse = sum(new_costs[n] - costs[n] for n in tried) + sum(
            off(total, have[total] + by) - off(total, have[total]) for total, by in shift.items() if by)
        if worse <= 0 or dice.random() < exp(-worse / heat):
            for table, news in ((words, tried), (adds, new_adds), (costs, new_costs)):
                table.update(news)
            have.update(shift)
    plan.update({number: with_words(plan[number], words[number]) for number in free})


# ---------------------------------------------------------------- outlines and targets

def needed_cells(row):
    """The cells that a lesson or a given line of the level names."""
    paths = [row_[1:3] for row_ in rows(LESSONS) if int(row_[0]) == row.level]
    cells = {step(cell, (x, y)) for path in paths for cell in trace(path) for x in (-1, 0, 1) for y in (0, 1)}
    paths = [row_[3:] for row_ in rows(POINTED) if int(row_[0]) == row.level]
    paths += [path for _, *path in FIXED_LINES.get(row.level, Level(0)).all('l4')]
    return cells | {cell for path in paths for cell in trace(path)}


@cache
def shape(name, height):
    """(open cells, the cells where a column begins, whether a column has a gap, whether a row has one)."""
    board = outline_board(name, height)
    down, heads = bool(gaps(board)), {min(cell for cell in board.open if cell[0] == x) for x, _ in board.open}
    for cell in board.open:
        board.marks[cell].add('X')
    return frozenset(board.open), heads, down, bool(gaps(board))


def suits(row, name):
    (cells, heads, gaps_down, gaps_across), marks = shape(name, row.height), set(row.marks.split())
    shown = int((re.findall(r'size 9 (\d)', row.flags) or [row.height])[0])
    lines = {y for _, y in cells}
    room = max([extent(code) for code in row.codes.split() if code.startswith('tede')] + [(3, 3)])
    return (row.span[0] <= len(cells) <= row.span[1] and needed_cells(row) <= cells
            and (lines == set(range(shown)) or shown == 9 and len(cells) < 61 and lines >= {1, 7}
                 or row.level in PINNED_OUTLINES)
            and set(trace(line.split()[1] for line in row.spawns)) <= heads
            and (gaps_down or 'w' not in marks or 'S' in marks)
            and (gaps_across or not marks & set('xz') or marks & set('TV'))
            and any(cells.issuperset(area(cell, f'tede,,,{room[0] - 1},{room[1] - 1}')) for cell in cells))


def offer_outlines(plan, drawn):
    """Every row gets the least used outline that suits it and that no level near it has; choosy rows first."""
    numbers, catalogue, uses = sorted(plan), read_catalogue(), Counter()
    shapes = {number: outline_of(Level(number, catalogue[number]).open) for number in drawn}
    choices = {number: [name for name in outlines() if PINNED_OUTLINES.get(number, name) == name
                        and suits(plan[number], name)] for number in plan.keys() - drawn}
    for number in sorted(choices, key=lambda number: (len(choices[number]), number)):
        row, place = plan[number], numbers.index(number)
        near = {shapes.get(other) for other in numbers[max(0, place - NEAR):place + NEAR + 1]
                if set_of(other) == set_of(number)} - {None}
        name = min(choices[number] or outlines(), key=lambda name: (
            outline_of(shape(name, row.height)[0]) in near,
            uses[name] + 4 * (shape(name, row.height)[2] and 'w' not in row.marks)))
        shapes[number] = outline_of(shape(name, row.height)[0])
        if shapes[number] in near or not choices[number]:
            print(f'level {number}: no outline suits it')
        uses[name] += 1
        plan[number] = replace(row, outline=name)


def fitted_targets(row):
    """The row with no target that its outline has no room for."""
    cells, codes = len(shape(row.outline, row.height)[0]), row.codes.split()
    bears = [len(area((0, 0), code)) for code in codes if code.startswith('tede')] or [1]
    room = {'el': cells - 8, 'jam': cells - 4, 'eegg': cells // 2,
            'etede': len(bears) + max(0, cells * 4 // 5 - sum(bears)) // min(bears)}
    least = {'etede': len(bears), 'eegg': 2 * len(words_of(row) & fitting('egg.*'))}
    goals = []
    for kind, target in row.targets.items():
        count = int(target.lstrip('~'))
        if kind in room:
            count = max(min(count, room[kind]), least.get(kind, 0), TARGET_SPANS[kind][0])
        goals.append(f'{kind} {"~" * target.startswith("~")}{count}')
    return replace(row, goals=', '.join(goals))


def main():
    plan, drawn = read_plan(), set(read_boards())
    move_goals(plan, drawn)
    anneal(plan, drawn, int(sys.argv[1]) if len(sys.argv) > 1 else 400000, Random(1))
    offer_outlines(plan, drawn)
    undrawn = [fitted_targets(plan[number]) for number in sorted(plan.keys() - drawn)]
    for row in undrawn:
        for fault in row_faults(row):
            print(f'level {row.level}: {fault}')
    write_rows(undrawn)


if __name__ == '__main__':
    main()
