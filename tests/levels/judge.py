"""Holds what is found against what is wanted, and counts how that went."""

from contextlib import contextmanager
from statistics import median

from lines import read_levels


def show(value, most=12):
    """A value for a message, long lists cut."""
    if isinstance(value, (set, frozenset)):
        value = sorted(value)
    if isinstance(value, (list, tuple)) and len(value) > most:
        return f"{', '.join(map(str, value[:most]))} ... ({len(value)} in all)"
    if isinstance(value, (list, tuple)):
        return ', '.join(map(str, value)) or 'none'
    return str(value)


def close(found, wanted):
    """Whether numbers, or tuples or tables of them, are within three in a hundred or differ by one."""
    if isinstance(wanted, dict):
        return all(close(found.get(key, 0), wanted.get(key, 0)) for key in found.keys() | wanted.keys())
    if isinstance(wanted, tuple):
        return all(map(close, found, wanted))
    if isinstance(wanted, (int, float)) and not isinstance(wanted, bool):
        return abs(found - wanted) <= max(1, 0.03 * abs(wanted))
    return found == wanted


class Facts:
    """A fact about a level, a range or a group holds exactly.  Totals over one of the `wholes` are proportions."""

    def __init__(self, levels, part, wholes):
        self.levels, self.part, self.wholes = levels, part, wholes
        self.passed = self.inexact = self.failed = 0
        self.loose = False

    @contextmanager
    def loosely(self):
        """For the strokes in which boards are written: they are told, and never fail."""
        self.loose = True
        yield
        self.loose = False

    def same(self, what, found, wanted, over=()):
        """One fact.  A fact that counts over levels is left out when only part of them is in the file."""
        if self.part and not all(number in self.levels for number in over):
            return
        if found == wanted:
            self.passed += 1
            return
        near = self.loose or any(over is whole for whole in self.wholes) and close(found, wanted)
        self.inexact += near
        self.failed += not near
        if isinstance(found, dict) and isinstance(wanted, dict):
            keys = sorted(key for key in found.keys() | wanted.keys() if found.get(key) != wanted.get(key))
            found, wanted = ([f'{key}: {side.get(key, "none")}' for key in keys] for side in (found, wanted))
        elif isinstance(found, set) and isinstance(wanted, set):
            found, wanted = found - wanted, wanted - found
            what += ' (only what differs)'
        print(f'{"near" if near else "FAIL"} {what}: found {show(found)}; wanted {show(wanted)}')

    def none(self, what, offenders, over=()):
        """One fact that holds when nothing offends against it."""
        self.same(what, list(offenders), [], over)

    def members(self, what, over, test, wanted):
        """One fact: of these levels, those in the file that pass the test are the wanted ones."""
        found = {level.number for level in self.pick(over) if test(level)}
        self.same(what, found, {number for number in wanted if number in self.levels})

    def near(self, what, found, wanted, slack, over):
        """One fact about a figure that is fixed only to within the slack."""
        self.same(what, wanted if abs(found - wanted) <= slack + 1e-9 else round(found, 2), wanted, over)

    def pick(self, over):
        return [self.levels[number] for number in over if number in self.levels]


def spread(values):
    """Least, median and most."""
    values = list(values) or [0]
    return min(values), median(values), max(values)


def one_cell(rectangle):
    x0, y0, x1, y1 = map(int, rectangle.split(','))
    return (x1, y1) == (x0 + 1, y0 + 1)


def check_whole(facts, text):
    """Levels that are fixed to the letter."""
    for number, wanted in read_levels(text).items():
        for level in facts.pick([number]):
            at = next((at for at, (one, two) in enumerate(zip(level.lines, wanted.lines)) if one != two), None)
            if at is None:
                facts.same(f'level {number}: its number of lines', len(level.lines), len(wanted.lines))
            else:
                facts.same(f'level {number}, line {at + 1}', level.lines[at], wanted.lines[at])
