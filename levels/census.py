"""The figures of the catalogue as a text.  census.txt records it, so that no level changes unnoticed."""

import zlib
from collections import defaultdict
from statistics import median

from board import LAYERS
from lines import levels_text
from plan import FILES, HERE, file_of, set_of

RECORD = HERE / 'census.txt'
SETS = ('main', 'event', 'side', 'test')
HEAD = '''The census of the levels, written by "levels/author.py census". A span is least/median/most.
The checksum changes with any line of any level of the file; "first" is the first level of the main road.
'''


def span(values):
    values = list(values)
    return f'{min(values)}/{median(values):g}/{max(values)}' if values else '-'


def table(rows):
    """Columns of fixed width, so that one changed figure is one changed line."""
    return ''.join((f'{name:<18}' + ''.join(f'{cell:>{width}}' for cell, width in cells)).rstrip() + '\n'
                   for name, cells in rows)


def files(levels, tests):
    def figures(some):
        played = [level for level in some if 'xf' in level.keys]
        return [len(played), sum(bool(level.all('flags', 'hard')) for level in played),
                span(level.number_of('goal', 'moves') for level in played),
                span(len(level.colours) for level in played), span(len(level.open) for level in played),
                span(level.number_of('star3') for level in played),
                f'{zlib.crc32(levels_text({level.number: level.lines for level in some}).encode()):08x}']
    widths = 6, 6, 12, 9, 12, 22, 10
    rows = {'file': ['levels', 'hard', 'moves', 'colours', 'open cells', 'third star', 'checksum'],
            **{name: figures([level for level in levels if file_of(level.number) == name]) for name in FILES},
            'test': figures(tests)}
    return table((name, zip(cells, widths)) for name, cells in rows.items())


def carriers(title, things_of, levels, tests):
    """How many levels of each set have each thing.  `things_of` gives {thing: its target or None} of a level."""
    found, targets = defaultdict(lambda: {name: [] for name in SETS}), defaultdict(list)
    for name, level in [*((set_of(level.number), level) for level in levels), *(('test', level) for level in tests)]:
        for thing, target in things_of(level).items():
            found[thing][name].append(level.number)
            targets[thing] += [target] if target and target > 0 and name != 'test' else []
    widths, asked = (6, 6, 6, 6, 7, 14), any(targets.values())
    rows = [(title, [*SETS, 'first', 'target' * asked])] + [
        (thing, [*map(len, sets.values()), min(sets['main'], default='-'), span(targets[thing]) * asked])
        for thing, sets in sorted(found.items())]
    return table((name, zip(cells, widths)) for name, cells in rows)


def goals_of(level):
    goals = {kind: target for kind, target in level.goals.items() if target}
    return goals | {'pumpkin': level.number_of('supp', 'pumpkin')} if 'pumpkin' in goals else goals


def codes_of(level):
    return {' '.join(words[:2]): None for words in level.words if words[0] in LAYERS}


def marks_of(level):
    return dict.fromkeys(set(''.join(pattern for _, pattern in level.patterns)) - set(',<*'))


def keys_of(level):
    return {' '.join(words[:3 if words[1:2] == ['reskin'] else 2 if words[0] == 'flags' else 1]): None
            for words in level.words if words[0] not in (*LAYERS, 'xf')}


def census(levels, tests):
    """Both are lists of Level."""
    counted = {'levels with goal': goals_of, 'levels with code': codes_of, 'levels with mark': marks_of,
               'levels with line': keys_of}
    return '\n'.join([HEAD, files(levels, tests),
                      *(carriers(title, things_of, levels, tests) for title, things_of in counted.items())])
