"""Levels played by the engine, and the record of it in proofs/."""

import os
import subprocess
import threading
import zlib
from typing import NamedTuple

from board import Slip
from facts import TO_THE_LETTER
from plan import FILES, HERE, file_of, read_table, write_table

GAMES = 200                                                        # of a proof, at the first attempt and at the last
LAST_WINS = 120
writing = threading.Lock()


class Proof(NamedTuple):
    level: int
    hash: str                                                      # of the lines that were played
    seed: int                                                      # of the first game; nothing was tuned on these games
    first: int                                                     # wins with the help of the first attempt
    last: int                                                      # wins with the help of the last
    moves: int                                                     # of the median win at the first attempt
    score: int                                                     # of the same


def gentle(level):
    """The first ten levels, and the first of the fireworks, whose fixed numbers let the refill win it on any board."""
    return level <= 10 or level == 50001


def band(row):
    """The fewest and the most wins of a proof at the first attempt."""
    if row.level in TO_THE_LETTER:
        return 0, GAMES
    return (160, GAMES) if gentle(row.level) else (20, 50) if row.hard else (70, 120)


def hash_of(lines):
    """Stars are left out: they change no game."""
    return f'{zlib.crc32(" ".join(line for line in lines if not line.startswith("star")).encode()):08x}'


def proof_fault(proof, row, lines):
    """Why the proof does not hold for the level as it stands; None when it does."""
    least, most = band(row)
    if not proof or proof.hash != hash_of(lines):
        return 'is not proved as it stands'
    if not least <= proof.first <= most:
        return f'is won {proof.first} times of {GAMES} at the first attempt, not {least} to {most}'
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
