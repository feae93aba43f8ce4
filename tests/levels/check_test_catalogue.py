"""The facts of the test catalogue, as check_levels.py --test-catalogue checks them."""

import re
from collections import Counter

from board import LAYERS
from facts import BLOCKS, STRIPES
from faults import turning_faults
from judge import check_whole, one_cell
from test_facts import (TEST_CODES, TEST_GOALS, TEST_KEYS, TEST_L1, TEST_MARKS, TEST_ORDERS, TEST_SEMT, TEST_VALUES,
                        TEST_WHOLE, TESTS, pairs)


def check_tests(facts):
    """Every fact of the test catalogue."""
    levels = facts.pick(TESTS)
    lines = [(level, line, line.split(' ')) for level in levels for line in level.lines]
    facts.same('level numbers', set(facts.levels), set(TESTS) & (set(facts.levels) if facts.part else set(TESTS)))
    forms = {}
    for row in TEST_KEYS.strip().splitlines():
        key, count, carriers, form = row.split(' ', 3)
        codes = TEST_L1.split() if key == 'l1' else pairs(TEST_CODES.get(key, ''))
        form = form.replace('CODE', f"(?:{'|'.join(map(re.escape, codes))}) [0-8],[0-8](?: [0-8],[0-8]| [<>v^]+)*")
        forms[key] = re.compile(key if form == '-' else f'{key} (?:{form})')
        found = [level.number for level, _, words in lines if words[0] == key]
        facts.same(f'"{key}": lines and levels', (len(found), len(set(found))), (int(count), int(carriers)), TESTS)
    facts.none('lines that break the grammar', [
        f'level {level.number}: "{line}"' for level, line, words in lines
        if words[0] not in forms or not forms[words[0]].fullmatch(line)])

    lengths = {level.number: len(level.lines) for level in levels}
    facts.same('lines in all', sum(lengths.values()), 9930, TESTS)
    facts.same('levels of 14 to 18, 19 to 23, 24 to 29 and 30 to 38 lines', tuple(
        sum(low <= n <= high for n in lengths.values()) for low, high in ((14, 18), (19, 23), (24, 29), (30, 38))),
        (5, 316, 105, 15), TESTS)
    for number, length in ((441, 14), (240, 38)):
        for level in facts.pick([number]):
            facts.same(f'level {number}: lines', len(level.lines), length)
            facts.same(f'levels as long or short as level {number}',
                       [n for n, found in lengths.items() if found == length], [number], TESTS)
    facts.same('the longest line', max((len(line) for _, line, _ in lines), default=0), 524, TESTS)
    facts.members('levels with a line of 91 words', TESTS,
                  lambda level: any(line.count(' ') == 90 for line in level.lines), [82, 86])

    found = Counter(line for _, line, words in lines)
    for line, count in re.findall(r'(\S.*?) = (\d+)', TEST_VALUES):
        facts.same(f'lines "{line}"', found[line], int(count), TESTS)
    goals = [(level.number, *words[1:]) for level, _, words in lines if words[0] == 'goal']
    facts.same('goal lines by their second word', dict(Counter(goal[1] for goal in goals)), TEST_GOALS, TESTS)
    facts.none('levels without exactly one "goal moves" line, 15 to 50, before the other goals', [
        level.number for level in levels if [15 <= int(goal[2]) <= 50 if goal[1] == 'moves' else None
                                             for goal in goals
                                             if goal[0] == level.number][:1] != [True]
        or sum(goal[:2] == (level.number, 'moves') for goal in goals) != 1])
    facts.none('targets that are too high', [f'{goal[0]} {goal[1]}' for goal in goals if (
        goal[1] == 'gold' and int(goal[2]) > 16 or goal[1] == 'order' and int(goal[3]) > 100)])
    orders = Counter(goal[0] for goal in goals if goal[1] == 'order')
    facts.same('levels with none to four goal orders',
               tuple(sum(orders[level.number] == n for level in levels) for n in range(5)),
               (68, 321, 29, 14, 9), TESTS)
    facts.same('goal orders by code', dict(Counter(goal[2] for goal in goals if goal[1] == 'order')),
               pairs(TEST_ORDERS), TESTS)

    def lacking(*key):
        return lambda level: not any(line.split(' ')[:len(key)] == list(key) for line in level.lines)
    for key, wanted in ((('init',), [204]), (('philemon',), [361]), (('semt',), [74, 441]),
                        (('goal', 'score'), [222, 441]),
                        (('msepr',), [20, 31, 75, 79, 96, 219, 222, 230, 244, 441])):
        facts.members(f'levels without a "{" ".join(key)}" line', TESTS, lacking(*key), wanted)
    for key, wanted in (('semt', [190, 273]), ('icegrow', [241]), ('mystery', [74])):
        facts.members(f'levels with two "{key}" lines', TESTS,
                      lambda level: sum(line.startswith(f'{key} ') for line in level.lines) == 2, wanted)
    facts.members('levels that begin with "FILEDATA"', TESTS, lambda level: level.lines[:1] == ['FILEDATA'], [198])
    facts.members('levels with an "available" line', TESTS, lambda level: 'available 72' in level.lines, [441])

    lists = [(level.number, tuple(map(int, words[1:]))) for level, _, words in lines if words[0] == 'semt'
             and all(map(str.isdigit, words[1:]))]
    runs = Counter(run for _, run in lists)
    for run, count in TEST_SEMT.items():
        facts.same(f'semt lines from {run[0]} to 100 by {run[1] - run[0]}', runs[run], count, TESTS)
    facts.same('semt lines that end with 100', sum(run[-1] == 100 for _, run in lists), 434, TESTS)
    facts.same('semt lines of a single number', {number: run[0] for number, run in lists if len(run) == 1},
               {number: value for number, value in {1: 0, 2: 30, 51: 0, 200: 100, 201: 0}.items()
                if number in facts.levels})
    facts.members('levels whose semt line does not rise throughout', TESTS, lambda level: any(
        number == level.number and any(a >= b for a, b in zip(run, run[1:])) for number, run in lists),
        [3, 5, 222, 236, 295])
    facts.none('semt numbers above 100', [number for number, run in lists if max(run) > 100])
    mysteries = Counter(words[1] for _, _, words in lines if words[0] == 'mystery' and len(words) == 2)
    facts.same('different mystery lists, those of the common one, and the shortest',
               (len(mysteries), mysteries[STRIPES + '?<+^'], min(mysteries, key=len, default='')),
               (50, 147, '?<-?<|'), TESTS)

    for layer, codes in {'l1': None, **TEST_CODES}.items():
        used = Counter(words[1] for _, _, words in lines if words[0] == layer and len(words) > 1)
        if codes:
            facts.same(f'{layer} lines by code', dict(used), pairs(codes), TESTS)
        else:
            facts.same('l1 codes, the most used first', [used[code] for code in TEST_L1.split()],
                       sorted((used[code] for code in TEST_L1.split()), reverse=True), TESTS)
            facts.same('l1 codes in use', set(used), set(TEST_L1.split()), TESTS)
            facts.same('levels with "l1 ?"', len({level.number for level, line, _ in lines
                                                  if line.startswith('l1 ? ')}), 435, TESTS)

    marks, crossed, links = Counter(), [], []
    for level, line, words in lines:
        if words[0] == 'xf':
            marks.update(''.join(words[2::2]))
            anchors, targets = words[20::4], words[22::4]
            links.append(len(targets))
            if words[1:19:2] != BLOCKS or any(len(re.findall(r'[^<](?:<[^<])*', pattern)) != 9
                                              for pattern in words[2:19:2]) \
                    or set(targets) - {'*'} or set(anchors) - set('wxyz') or not len(anchors) == len(targets) <= 18 \
                    or not all(map(one_cell, words[19::2])):
                crossed.append(level.number)
    facts.none('levels whose xf line is not nine blocks of nine entries and then links', crossed)
    facts.same('xf lines with links', sum(map(bool, links)), 105, TESTS)
    with facts.loosely():
        facts.same('pattern characters', dict(marks), pairs(TEST_MARKS), TESTS)

    wrong, ends, shapes = [], Counter(), Counter()
    for level in levels:
        keys = [line.split(' ')[0] for line in level.lines]
        shape = [key for i, key in enumerate(keys) if i == 0 or keys[i - 1] != key]
        shapes[' '.join(shape)] += 1
        ends[keys[-1] if keys else ''] += 1
        board = [key for key in shape if key in (*LAYERS, 'xf', 'spec')]
        stars = [int(line.split(' ')[1]) for line in level.lines if re.fullmatch(r'star[123] \d+', line)]
        if (shape[-len(board):] != board or board != sorted(set(board), key=[*LAYERS, 'xf', 'spec'].index)
                or 'star1 star2 star3' not in ' '.join(keys) or stars != sorted(stars)
                or keys[:1] != ['init'] and level.number not in (198, 204)):
            wrong.append(level.number)
    facts.none('levels whose lines are out of order or whose star scores fall', wrong)
    facts.same('levels that end with xf and with spec', (ends['xf'], ends['spec']), (395, 46), TESTS)
    usual = 'init flags semt goal msepr mystery star1 star2 star3 colors philemon l1 l2 l4 xf'
    facts.same('levels with the usual order of keys, and any order that is more common', (shapes[usual], [
        shape for shape, count in shapes.items() if count > shapes[usual]]), (74, []), TESTS)
    scores = [[int(line.split(' ')[1]) for level in levels for line in level.lines
               if re.fullmatch(rf'star{n} \d+', line)] or [0] for n in (1, 2, 3)]
    facts.same('least and most of the three star scores', [(min(one), max(one)) for one in scores],
               [(0, 90000), (0, 120000), (0, 200000)], TESTS)
    facts.none('boards that turn', [f'{level.number}: {fault}' for level in levels for fault in turning_faults(level)])
    check_whole(facts, TEST_WHOLE)
