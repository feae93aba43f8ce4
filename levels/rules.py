"""What makes a row of the plan one that can be drawn: whole devices, nothing before its time, plain first meetings."""

import re
from dataclasses import replace
from functools import cache

from facts import CODES, GHOSTS_WITHOUT_GOAL, LESSONS, MARKS, ORDERS, goal_family, rows, set_of
from plan import groups

# The codes that stand on a board if and only if its goals ask for them.
GOAL_CODES = {
    'gold': 'k', 'eegg': 'egg.*', 'eiccr': 'iccr.*', 'emosh': 'mosh|home|pata|patb', 'pumpkin': 'pump2',
    'ebee': 'hiv.*|bee.*', 'jam': 'berr', 'etede': 'tede.*', 'ftedd': 'tedd.', 'e@': '.@', 'e%': '.%', 'elA': 'l[A-E]'}
# What the player must reckon with besides the goal, by name.  Marks are written with "xf" before them.
ELEMENTS = {
    'wall': r'!\d?', 'falling wall': r'g\d?', 'golden wall': r'golw\d?', 'falling golden wall': r'golm\d?',
    'lock': '/1?', 'cage': r's\d?(,2)?', 'web': r'web\d?', 'ice': r'ice\d?,\d', 'grave': r'\$', 'whirl': 'whi.*',
    'time bomb': r'.\d\d', 'belt': 'xf[TUVS]', 'turned falling': 'xf[XYZ]', 'fence': 'xf[tuv]', 'jam': 'jam'}
# A new thing comes in three levels running: the first of them, and the goal and the code that all three have.
RUNS = {110: ('', 'golw.?'), 117: ('', 'golm.?'), 131: ('', 'web.?'), 141: ('ghost', r'\$'), 181: ('ebee', 'hive'),
        201: ('eice', ''), 211: ('eiccr', ''), 231: ('', 'whi.*'), 241: ('ftedd', ''), 271: ('emosh', ''),
        301: ('pumpkin', ''), 331: ('ebee', 'hivg.*'), 391: ('jam', ''), 421: ('etede', 'dama'), 657: ('jam', 'jam')}
# Levels whose given lines decide their marks.
FIXED_MARKS = {131: set(), 818: set(), 380: {'xfT', 'xfx'}, 50013: {'xfw'}, 591: set(), 50017: set(), 70017: set()}
BELT_MARKS = [set(marks) for marks in ('', 'Tx', 'Vz', 'TVxz', 'Sw', 'TUVS')]
FALL_MARKS = [set(marks) for marks in ('', 'X', 'Y', 'Z', 'XZ', 'XY', 'XYZ')]

FIRST = {code: first or 10000 for codes in CODES.values() for code, (_, first) in codes.items()}
FIRST.update({f'xf{mark}': int(first) for mark, *_, first in rows(MARKS) if mark.isalpha()})
FIRST_GOAL = {kind: int(first) for kind, _, first in zip(*[iter(ORDERS.split())] * 3)}
FIRST_GOAL.update(gold=22, ghost=91, pumpkin=301)
TEACHING = {int(row[0]) for row in rows(LESSONS)}


def words_of(row):
    return frozenset([*row.codes.split(), *(f'xf{mark}' for mark in row.marks.split())])


def with_words(row, words):
    return replace(row, codes=' '.join(sorted(word for word in words if not word.startswith('xf'))),
                   marks=' '.join(sorted(word[2:] for word in words if word.startswith('xf'))))


@cache
def fitting(pattern):
    return frozenset(word for word in FIRST if re.fullmatch(pattern, word))


@cache
def due(number):
    """The words that are first seen in this level."""
    return frozenset(word for word, first in FIRST.items() if first == number) - {'?', ':'}


def place_of(number):
    """How far a player has come on the main road who meets this level; events are open to all."""
    return groups()[number // 1000 - 100][0] if set_of(number) == 'side' else number


def elements_of(words):
    return {name for name, pattern in ELEMENTS.items() if words & fitting(pattern)}


def exchanged(one, other, words=()):
    """Two rows with these codes and marks on the other side, or without words with goals and all that they hold."""
    mine, yours = words_of(one), words_of(other)
    if words:
        moved = {word if word in FIRST else f'xf{word}' for word in words} & (mine ^ yours)
        return with_words(one, mine ^ moved), with_words(other, yours ^ moved)

    def taking(row, partner):
        looks = re.findall(r'reskin \d', partner.flags) if set_of(row.level) == 'side' else None
        flags = row.flags if looks is None else ', '.join(looks + re.findall(r'(?:size \d|chest_type) \d', row.flags))
        order = row.order.replace('p', '')
        if 'p' in partner.order:                                   # the pumpkin count keeps its place from the end
            place = len(order) - len(partner.order.partition('p')[2])
            order = f'{order[:place]}p{order[place:]}'
        return replace(row, goals=partner.goals, codes=partner.codes, marks=partner.marks, colours=partner.colours,
                       flags=flags, order=order)
    return taking(one, other), taking(other, one)


def row_faults(row, words=None):
    """Sentences on why the row, or the row with these words, makes no board."""
    words = words_of(row) if words is None else words
    return [*goal_faults(row, words), *device_faults(row, words), *order_faults(row, words)]


def goal_faults(row, words):
    def has(pattern):
        return words & fitting(pattern)
    kinds = row.targets
    families = {goal_family(kind) for kind in kinds}
    for family, pattern in GOAL_CODES.items():
        if bool(has(pattern)) != (family in families):
            yield f'has the goal {family} or its pieces, but not both'
    if bool(has('#1?')) != ('ghost' in kinds or row.level in GHOSTS_WITHOUT_GOAL):
        yield 'has ghosts where none belong, or lacks them'
    hidden, jelly = families & {'etede', 'ftedd'} and not has('tede,,3.*'), has('l1?')
    if jelly and not hidden and 'el' not in kinds or 'el' in kinds and not jelly:
        yield 'has jelly or a use for it, but not both'
    if hidden and not jelly and not has(r'/1?|s\d?(,2)?|ice\d?,\d'):
        yield 'has nothing to cover its bears or carrots'
    if 'eice' in kinds and not has(ELEMENTS['ice']):
        yield 'has an ice goal without ice'
    if has('jam') and 'jam' not in kinds or has(r'\$') and not has('#1?'):
        yield 'has jam without its goal, or graves without ghosts'
    if has('hive|bee') and has('hivg.*|bee,,1') or len(has('hiv.*|bee.*')) == 1:
        yield 'mixes bees and fireflies'
    if row.colours != '6' and has('f[-|+@%]?' if row.colours != '4' else '[ef][-|+@%]?'):
        yield 'has a fixed colour that is not in play'


def device_faults(row, words):
    def has(pattern):
        return words & fitting(pattern)
    marks, elements = {word[2:] for word in has('xf.')}, elements_of(words)
    belts, falls, links = marks & set('TUVS'), marks & set('XYZ'), marks & set('wxz')
    closing = next((kit & set('wxz') for kit in BELT_MARKS if kit - set('wxz') == belts), None)
    bridging = {link for fall, link in ('Xx', 'Zz') if falls == {fall}}
    if closing is None or closing - links or falls not in FALL_MARKS:
        yield 'has a belt without its link, or belts or falls that make no whole'
    elif (gaps := links - closing) and (row.open == '81' or gaps - (bridging if falls else {'w'})):
        yield 'has a link with nothing to close or to bridge'
    if has(r'v\d?') and not (belts and belts <= set('TV')) or has('v1') and len(has('v2?')) < 2:
        yield 'has belt boxes without a belt across'
    if 'v' in marks and not marks & set('tu'):
        yield 'has posts without fences'
    moving = elements & {'belt', 'turned falling', 'whirl'}
    if len(moving) > 1 or moving and has('mosh|tede,,3.*') or falls and row.spawns:
        yield 'has things that move its pieces in ways that do not go together'
    if not has('tede,,3.*') and len(has('ston|dama')) != bool(has('whi.*')) or has('tede,,3.*') and has('ston'):
        yield 'has whirls or what they stand on, but not both'
    if len(has('[a-f]')) in range(1, 3 if row.level in TEACHING else 2) or row.level in TEACHING and not has('[a-f]'):
        yield 'has too few fixed colours for a pattern or a lesson'
    if len(words - has('xf.')) > 14 or has('tede,,3.*') and has('tede,,,.*'):
        yield 'has too many codes, or bears beside cakes'
    if has('egg@.?') and has('egg@.?,4') or len(has('egg.*')) > 3 or len(has('tede.*|whi.*')) > 2:
        yield 'has too many sorts of eggs, bears or whirls'
    if any(len(has(pattern)) > 2 for name, pattern in ELEMENTS.items()
           if name not in ('belt', 'turned falling', 'ice')):
        yield 'has more than two strengths of one thing'
    if row.level in FIXED_MARKS and has(r'xf.|v\d?') != FIXED_MARKS[row.level] or 'mixed' in row.more and not (
            has(r'/1?|s\d?(,2)?|ice\d?,\d') and row.open != '81'):
        yield 'does not fit the lines that are given for it'


def order_faults(row, words):
    number, place = row.level, place_of(row.level)
    for word in due(number) - words:
        yield f'must be the first to show "{word}"'
    early = {word for word in words if FIRST[word] > place}
    if set_of(number) == 'side':
        early -= fitting('|'.join(GOAL_CODES.values()) + '|#1?|ice.*' * ('eice' in row.targets))
    for word in early:
        yield f'shows "{word}" before level {FIRST[word]}'
    first = next((first for first in (number, number - 1, number - 2) if first in RUNS), None)
    goal, pattern = RUNS.get(first, ('', ''))
    if goal and goal not in row.targets or pattern and not words & fitting(pattern):
        yield f'belongs to the run of three that begins at {first}'
    others = elements_of(words - due(number) - fitting(pattern or '-')) - ({'ice'} if goal == 'eice' else set())
    if goal == 'ftedd' or 'etede' in row.targets and not words & fitting('l1?|dama'):
        others = set(sorted(others)[1:])                           # one of them is the cover
    for _ in range(len(others) - (0 if number == first else 1 if first else 2 if number in TEACHING else 3)):
        yield 'holds too much at once'
