"""Levels played by the engine, and the record of it in proofs/."""

import os
import subprocess
import threading
import zlib
from typing import NamedTuple

from board import Slip
from facts import TO_THE_LETTER
from plan import FILES, HERE, file_of, read_table, write_table

GAMES = 200                                                        # at the last attempt, and at least at the first
LAST_WINS = 120
CLOSE = 3                                                          # wins of GAMES from an edge of the band
writing = threading.Lock()


class Proof(NamedTuple):
    level: int
    hash: str                                                      # of the lines that were played
    seed: int                                                      # with which the latest run began
    first: int                                                     # wins with the help of the first attempt
    games: int                                                     # all that were played to prove these lines
    last: int                                                      # wins of GAMES with the help of the last attempt
    moves: int                                                     # of the median win at the first attempt
    score: int                                                     # of the same


def gentle(level):
    return level <= 10


def band(row):
    """The fewest and the most wins of GAMES at the first attempt."""
    if row.level in TO_THE_LETTER:
        return 0, GAMES
    return (160, GAMES) if gentle(row.level) else (20, 50) if row.hard else (70, 120)


def in_band(row, wins, games):
    least, most = band(row)
    return least * games <= wins * GAMES <= most * games


def close_call(row, wins, games):
    """Whether one run ended so near an edge of the band, on either side, that a second must be pooled with it."""
    return games < 2 * GAMES and any(abs(wins * GAMES / games - edge) <= CLOSE for edge in set(band(row)) - {0, GAMES})


def hash_of(lines):
    """Stars are left out: they change no game."""
    return f'{zlib.crc32(" ".join(line for line in lines if not line.startswith("star")).encode()):08x}'


def proof_fault(proof, row, lines):
    """Why the proof does not hold for the level as it stands; None when it does."""
    if not proof or proof.hash != hash_of(lines):
        return 'is not proved as it stands'
    if not in_band(row, proof.first, proof.games):
        least, most = band(row)
        return f'is won {proof.first} times of {proof.games} at the first attempt, not {least} to {most} of {GAMES}'
    if proof.last < LAST_WINS and row.level not in TO_THE_LETTER:
        return f'is won only {proof.last} times of {GAMES} at the last attempt'
    return None


def read_proofs():
    return {int(level): Proof(int(level), hash, *map(int, rest))
            for name in FILES for level, hash, *rest in read_table(HERE / f'proofs/{name}.tsv')}


def write_proof(proof):
    with writing:
        proofs, name = read_proofs() | {proof.level: proof}, file_of(proof.level)
        write_table(HERE / f'proofs/{name}.tsv', Proof._fields,
                    [proofs[number] for number in sorted(proofs) if file_of(number) == name])


def play(lines, attempt, seed, games):
    """(won, moves, score) of each game; `attempt` is "first" or "last"."""
    programs = sorted(HERE.parent.glob('build/*/tools/prove'), key=os.path.getmtime)
    if not programs:
        raise Slip('the program "prove" is not built')
    played = subprocess.run(['nice', programs[-1], attempt, str(seed), str(games)], input='\n'.join(lines),
                            capture_output=True, text=True, check=True)
    return [tuple(map(int, line.split())) for line in played.stdout.splitlines()]
