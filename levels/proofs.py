"""Levels played by the engine, the bands in which their wins must lie, and the record of it in proofs/."""

import os
import subprocess
import zlib
from functools import cache
from math import comb
from statistics import median
from typing import NamedTuple

from board import Slip
from plan import FILES, FLOOR_COLOURS, HERE, file_of, floor_goals, gift_of, read_table, write_table

GAMES = 200                                                        # at the last attempt, and at least at the first
SEED = 1000                                                        # of every proof, so none is tried until it is lucky
CLOSE = 3                                                          # wins from an edge of the band
EARLIEST = 4                                                       # move of the median win; before it luck decides
THREE_STARS = 1 / 20                                               # of the wins at the first attempt, at least


class Game(NamedTuple):
    won: int
    moves: int
    score: int
    gifts: list                                                    # collected, by colour


class Proof(NamedTuple):
    level: int
    hash: str                                                      # of the lines that were played
    seed: int                                                      # with which the latest run began
    first: int                                                     # wins with the help of the first attempt
    games: int                                                     # all that were played to prove these lines
    last: int                                                      # wins of GAMES with the help of the last attempt
    moves: int                                                     # of the median win at the first attempt
    score: int                                                     # of the same
    reach: int                                                     # a score that THREE_STARS of such wins surely reach
    gifts: int = 0                                                 # that the median replay collects for its floor


class Band(NamedTuple):
    """Wins in a hundred."""
    least: int                                                     # at the first attempt
    most: int
    last: int = 60                                                 # at least, at the last attempt
    rare_star: bool = False                                        # the third star need not be within reach

    def side(self, wins, games):
        """-1 for too few wins, 1 for too many, else 0."""
        return (100 * wins > self.most * games) - (100 * wins < self.least * games)


@cache
def exceptions():
    return {int(level): rest for level, *rest in read_table(HERE / 'plan/exceptions.tsv')}


def band_of(row):
    band = Band(80, 100) if row.level <= 10 else Band(10, 25) if row.hard else Band(35, 60)
    if row.level not in exceptions():
        return band
    try:
        first, last, star, _reason = exceptions()[row.level]
        least, most = band[:2] if first == '-' else map(int, first.split('-'))
        return Band(least, most, band.last if last == '-' else int(last), {'-': False, 'rare': True}[star])
    except (ValueError, KeyError):
        raise Slip(f'plan/exceptions.tsv: level {row.level} needs five columns, parted by tabs') from None


def hash_of(lines):
    """Stars are left out: they change no game."""
    return f'{zlib.crc32(" ".join(line for line in lines if not line.startswith("star")).encode()):08x}'


def proof_fault(proof, row, lines):
    """Why the proof does not hold for the level as it stands; None when it does."""
    band = band_of(row)
    if not proof or proof.hash != hash_of(lines):
        return 'is not proved as it stands'
    if band.side(proof.first, proof.games):
        return f'is won {proof.first} times of {proof.games} at the first attempt, not {band.least} to {band.most} %'
    if 100 * proof.last < band.last * GAMES:
        return f'is won only {proof.last} times of {GAMES} at the last attempt'
    if proof.first and proof.moves < EARLIEST:
        return f'is won on move {proof.moves} at the median, by luck'
    if int(row.stars.split()[-1]) > proof.reach and not band.rare_star:
        return f'has its third star above {proof.reach}, the most that is proved to be within reach'
    return None


def poor_floors(proofs):
    """(level, fault) for the floors of events that stay shut to a player who wins each of their levels once more."""
    for event in FLOOR_COLOURS:
        for floor, (goal, _) in enumerate(floor_goals()):
            last = 10000 * event + 4 * floor + 3
            gifts = sum(proofs[number].gifts for number in range(last - 2, last + 1) if number in proofs)
            if gifts < goal:
                yield last, f'its floor asks for {goal} gifts, and replays of its three levels bring {gifts}'


def reach_of(scores):
    """The highest score that so many of these wins reached that chance would do it only once in 200 times, were their
    true share below THREE_STARS.  0 for too few wins."""
    count, chance = len(scores), 1
    for better, score in enumerate(sorted(scores, reverse=True)):
        chance -= comb(count, better) * THREE_STARS ** better * (1 - THREE_STARS) ** (count - better)
        if chance <= 1 / 200:
            return score
    return 0


def stars_within(stars, reach):
    """The column "stars" with a third star that is not above this score, and the other two well below it."""
    first, second, third = map(int, stars.split())
    if third <= reach or reach < 2000:
        return stars
    top = reach // 500 * 500
    return f'{min(first, top // 1000 * 500)} {min(second, top * 3 // 2000 * 500)} {top}'


def play(lines, attempt, seed, games):
    """`attempt` is "first", "last" or "replay"."""
    programs = sorted(HERE.parent.glob('build/*/tools/prove'), key=os.path.getmtime)
    if not programs:
        raise Slip('the program "prove" is not built: ninja -C build/release prove')
    played = subprocess.run(['nice', programs[-1], attempt, str(seed), str(games)], input='\n'.join(lines),
                            stdout=subprocess.PIPE, text=True, check=True)
    return [Game(won, moves, score, gifts)
            for won, moves, score, *gifts in (map(int, line.split()) for line in played.stdout.splitlines())]


def wins_of(games):
    return sum(game.won for game in games)


def prove(row, lines):
    """A run that ends near an edge of the band, on either side, is pooled with a second one."""
    band, games = band_of(row), play(lines, 'first', SEED, GAMES)
    if any(abs(wins_of(games) - edge * GAMES / 100) <= CLOSE for edge in {band.least, band.most} - {0, 100}):
        games += play(lines, 'first', SEED + GAMES, GAMES)
    wins, gift = [game for game in games if game.won], gift_of(row.level)
    replays = play(lines, 'replay', SEED, GAMES) if gift else []
    return Proof(row.level, hash_of(lines), SEED, len(wins), len(games), wins_of(play(lines, 'last', SEED, GAMES)),
                 middle(game.moves for game in wins), middle(game.score for game in wins),
                 reach_of([game.score for game in wins]),
                 middle(game.gifts['abcdef'.index(gift)] for game in replays if game.won))


def middle(values):
    return int(median([*values] or [0]))


def read_proofs():
    return {int(level): Proof(int(level), hash, *map(int, rest))
            for name in FILES for level, hash, *rest in read_table(HERE / f'proofs/{name}.tsv')}


def write_proof(proof):
    proofs, name = read_proofs() | {proof.level: proof}, file_of(proof.level)
    write_table(HERE / f'proofs/{name}.tsv', Proof._fields,
                [(*proofs[number][:-1], proofs[number].gifts or '')
                 for number in sorted(proofs) if file_of(number) == name])
