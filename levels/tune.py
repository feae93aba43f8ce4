"""Brings a level into its band by one column of its row.  Its board stays as it is."""

from dataclasses import replace

from lines import Level
from proofs import band_of, play, prove, wins_of

TRIAL_GAMES = 60                                                   # on seeds from 1 on, which no proof uses


def by_moves(row, _):
    return [replace(row, moves=str(moves)) for moves in range(15, 46)]


def by_refill(row, _):
    """The help of the first attempt; less than -7 changes nothing."""
    return [replace(row, refill=' '.join([str(first), *row.refill.split()[1:]])) for first in range(-7, 6)]


def by_targets(row, board):
    """From twice to half of the targets that are numbers, but no more than the board holds."""
    def scaled(kind, target, scale):
        if not target.isdigit():
            return target
        target = max(1, round(int(target) * scale))
        return min(target, board.count(kind) or target)
    goals = [', '.join(f'{kind} {scaled(kind, target, 2 ** (step / 12))}' for kind, target in row.targets.items())
             for step in range(12, -13, -1)]
    return [replace(row, goals=text) for text in dict.fromkeys(goals)]


# Each gives the rows that may be tried, the hardest first.
LEVERS = {'moves': by_moves, 'refill': by_refill, 'targets': by_targets}


def tuned(row, drawing, lever):
    """(row, proof) of the last setting that was proved: one in the band, if the lever has any."""
    band, rows = band_of(row), LEVERS[lever](row, Level(row.level, drawing.lines(row)).board)
    low, high = 0, len(rows) - 1
    while low < high:                                              # the first that reaches the middle of the band
        middle = (low + high) // 2
        wins = wins_of(play(drawing.lines(rows[middle]), 'first', 1, TRIAL_GAMES))
        low, high = (middle + 1, high) if 200 * wins < (band.least + band.most) * TRIAL_GAMES else (low, middle)
    place, tried = low, set()
    while place in range(len(rows)) and place not in tried:
        tried.add(place)
        row, proof = rows[place], prove(rows[place], drawing.lines(rows[place]))
        place -= band.side(proof.first, proof.games)
    return row, proof
