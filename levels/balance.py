"""Brings drawn levels into their bands without touching their boards.

The rows of a pool exchange their moves, colours and move-add lists, and targets that the refill feeds are scaled.  What
a setting does to a level is estimated from all games that were played on its board; the best guess is then played on
fresh seeds, and two hundred games in the band are its proof.
"""

import re
from collections import defaultdict
from concurrent.futures import ThreadPoolExecutor
from dataclasses import replace
from itertools import combinations
from math import exp, log, sqrt
from statistics import NormalDist, mean, median
from typing import NamedTuple

from facts import BEGIN, SOME_LINES, TARGET_SPANS, TO_THE_LETTER
from lines import Level, read_levels
from plan import HERE, mystery_lists, pool_of, read_plan, read_table, write_rows
from proofs import (GAMES, LAST_WINS, Proof, band, gentle, hash_of, play, proof_fault, read_proofs, write_proof,
                    writing)

NOTEBOOK = HERE.parent / 'build/level-games.tsv'                   # every game so far; only this working copy needs it
DRAFT_GAMES, STINT, ROUNDS = 24, 25, 8
SCALES = (0.5, 0.6, 0.7, 0.8, 0.87, 0.94, 1, 1.06, 1.13, 1.25, 1.4, 1.6, 2)
# What the log-odds of a win are expected to be and to gain, each with its doubt: as first played, for the logarithm of
# the moves, for a colour less, for one more of the first move-add, and for the logarithm of the targets.
EXPECTED = ((0, 2.5), (5.5, 2), (1.4, 0.6), (0.14, 0.07), (-5.5, 2.5))
HALF_BAND = 0.5                                                    # in log-odds
EXCHANGED = ('moves', 'colours', 'refill')
FIXED_LINES = read_levels(SOME_LINES)


class Setting(NamedTuple):
    moves: str
    colours: str
    refill: str
    goals: str

    def measures(self):
        colours = int(self.colours) if self.colours.isdigit() else len(self.colours)
        targets = sum(map(int, re.findall(r' (\d+)', self.goals)))
        return log(int(self.moves)), -colours, min(max(int(self.refill.split()[0]), -7), 4), log(targets or 1)


def chance(odds):
    return 1 / (1 + exp(-odds))


def solved(matrix, vector):
    """x with matrix times x = vector, for a positive definite matrix."""
    rows = [[*row, value] for row, value in zip(matrix, vector)]
    for i in range(len(rows)):
        rows[i] = [value / rows[i][i] for value in rows[i]]
        rows = [row if j == i else [a - row[i] * b for a, b in zip(row, rows[i])] for j, row in enumerate(rows)]
    return [row[-1] for row in rows]


def dot(one, other):
    return sum(a * b for a, b in zip(one, other))


class Candidate:
    """A drawn level, its present setting, and what its games so far say about other settings."""

    def __init__(self, row, drawing, proof, notes):
        self.row, self.drawing, self.proof = row, drawing, proof
        # A hard level that must help from its first attempt on helps as little as it can, or all attempts are alike.
        refill = re.sub(r'^[1-9]\d*', '1', row.refill) if row.hard else row.refill
        self.setting = Setting(row.moves, row.colours, refill, row.goals)
        level = Level(row.level, self.lines())
        self.board = level.board
        self.key = hash_of([str(row.level), *(line for line in level.lines if re.match('l[1-4]|xf|spec', line))])
        self.samples = [(Setting(*note[:4]), int(note[4]), int(note[5])) for note in notes.get(self.key, [])]
        self.proved = self.setting if not proof_fault(proof, row, level.lines) else None
        if self.proved and not self.samples:
            self.samples = [(self.setting, proof.first, GAMES)]
        self.aim = 2.6 if gentle(row.level) else -1.6 if row.hard else -0.1
        self.trouble = ''
        self.fit()

    @property
    def done(self):
        return self.setting == self.proved

    def lines(self, setting=None):
        return self.drawing.lines(replace(self.row, **(setting or self.setting)._asdict()))

    def fixed(self, *start):
        number = self.row.level
        return number in TO_THE_LETTER or number in FIXED_LINES and bool(FIXED_LINES[number].all(*start))

    def takes(self, column, value):
        """Whether the level may give its value of this column for that one."""
        own, number = getattr(self.setting, column), self.row.level
        if column == 'moves':
            return not self.fixed('goal', 'moves') and int(own) <= 36
        if column == 'refill':
            return not self.fixed('semtmoveadd') and int(own.split()[0]) <= 0 and not 43 <= number <= 50
        named = ' '.join([self.row.codes, self.row.goals, *self.row.spawns, mystery_lists().get(self.row.mystery, '')])
        needs_six = re.search(r'(?<![a-z])e?f(?![a-z])|[de]f', named)
        teaches = number in BEGIN
        return own in ('5', '6') and not teaches and not self.fixed('colors') and not (value == '5' and needs_six)

    def scaled_goals(self):
        """The goals with their fed targets made smaller and larger."""
        def scaled(kind, target, scale):
            if not target.isdigit() or self.fixed('goal', 'order') or self.fixed('goal', 'gold'):
                return target
            least, most = TARGET_SPANS[kind]
            return min(max(round(int(target) * scale), least), most, self.board.count(kind) or most)
        targets = replace(self.row, goals=(self.samples[0][0] if self.samples else self.setting).goals).targets
        return {', '.join(f'{kind} {scaled(kind, target, scale)}' for kind, target in targets.items())
                for scale in SCALES} | {self.proved.goals if self.proved else None} - {None}

    def note(self, setting, games):
        sample = setting, sum(won for won, _, _ in games), len(games)
        self.samples.append(sample)
        with writing, NOTEBOOK.open('a') as file:
            print(self.key, *setting, *sample[1:], sep='\t', file=file)
        self.fit()

    def terms(self, measures):
        return [1, *(now - first for now, first in zip(measures, self.origin))]

    def fit(self):
        """Logistic regression by Newton's method, drawn towards what is expected."""
        self.origin = (self.samples[0][0] if self.samples else self.setting).measures()
        self.goals, self.costs = sorted(self.scaled_goals()), {}
        weights = [usual for usual, _ in EXPECTED]
        for _ in range(30):
            slope = [(usual - weight) / doubt ** 2 for weight, (usual, doubt) in zip(weights, EXPECTED)]
            bend = [[(i == j) / doubt ** 2 for j in range(5)] for i, (_, doubt) in enumerate(EXPECTED)]
            for setting, wins, games in self.samples:
                terms = self.terms(setting.measures())
                share = chance(dot(weights, terms))
                slope = [old + (wins - games * share) * term for old, term in zip(slope, terms)]
                bend = [[old + games * share * (1 - share) * a * b for old, b in zip(line, terms)]
                        for line, a in zip(bend, terms)]
            change = solved(bend, slope)
            weights = [weight + part / max(1, *map(abs, change)) for weight, part in zip(weights, change)]
        self.weights = weights
        self.doubts = [solved(bend, [i == j for j in range(5)]) for i in range(5)]

    def odds(self, setting):
        """The log-odds of a win at the first attempt, and their variance."""
        terms = self.terms(setting.measures())
        return dot(self.weights, terms), dot(terms, [dot(line, terms) for line in self.doubts])

    def miss(self, odds):
        return min(odds - self.aim, 0) if gentle(self.row.level) else odds - self.aim

    def best(self, setting):
        """(cost, setting) with the best targets for the setting's other columns.  A proof is worth keeping."""
        def cost(tried):
            odds, variance = self.odds(tried)
            error = self.miss(odds) ** 2 + variance / 2 + 0.8 * (abs(self.miss(odds)) > HALF_BAND)
            return -0.4 if tried == self.proved else error / (1 + error / 8) + self.terms(tried.measures())[4] ** 2
        if setting[:3] not in self.costs:
            self.costs[setting[:3]] = min((cost(tried := setting._replace(goals=goals)), tried) for goals in self.goals)
        return self.costs[setting[:3]]


def candidates(drawings):
    rows, proofs, notes = read_plan(), read_proofs(), defaultdict(list)
    if not NOTEBOOK.exists():
        NOTEBOOK.write_text('board\tmoves\tcolours\trefill\tgoals\twins\tgames\n')
    for key, *note in read_table(NOTEBOOK):
        notes[key].append(note)
    return [Candidate(rows[number], drawing, proofs.get(number), notes) for number, drawing in sorted(drawings.items())]


def each(action, levels, jobs):
    with ThreadPoolExecutor(jobs) as workers:
        return list(workers.map(action, levels))


# ---------------------------------------------------------------- a first look

def offered(level, rows, ease):
    """The setting that the level's pool has for it at this place between its hardest (0) and its easiest (1)."""
    setting = level.setting
    for i, column in enumerate(EXCHANGED):
        values = [getattr(row, column) for row in rows.values() if pool_of(row.level) == pool_of(level.row.level)]
        settings = sorted((setting._replace(**{column: value}) for value in values if level.takes(column, value)
                           and (column != 'colours' or value in ('5', '6'))), key=lambda one: one.measures()[i])
        setting = settings[round(ease * (len(settings) - 1))] if settings else setting
    return setting


def glance(level, rows):
    """A few games on a board that has had none; if they all end alike, some more with a setting from the other end."""
    if level.samples or level.row.level in TO_THE_LETTER:
        return
    level.note(level.setting, play(level.lines(), 'first', 1, DRAFT_GAMES))
    wins = level.samples[0][1]
    if wins <= 1 or wins >= DRAFT_GAMES - 1:
        other = level.best(offered(level, rows, 0.9 if wins <= 1 else 0.1))[1]
        level.note(other, play(level.lines(other), 'first', 1 + DRAFT_GAMES, DRAFT_GAMES * 2 // 3))


def verdict(level, rows):
    """(by how many log-odds the board is too easy, a sentence on it)."""
    def odds(ease):
        return level.odds(level.best(offered(level, rows, ease))[1])[0]
    def reach(ease):
        setting = offered(level, rows, ease)
        tried = (setting._replace(goals=goals) for goals in level.goals)
        return [level.odds(one)[0] for one in tried if abs(level.terms(one.measures())[4]) < 0.3] or [odds(ease)]
    hardest, easiest = min(reach(0.12)), max(reach(0.88))
    lean = level.miss(mean(map(odds, (0.1, 0.3, 0.5, 0.7, 0.9))))
    word = ('REDRAW easier' if level.miss(easiest) < -0.3 else 'REDRAW harder' if level.miss(hardest) > 0.3
            else 'fits, rather hard' if lean < -0.8 else 'fits, rather easy' if lean > 0.8 else 'fits')
    return lean, (f'{level.row.level} {word}: wins {chance(hardest):.0%} to {chance(easiest):.0%} by its settings, '
                  f'aim {chance(level.aim):.0%}')


def draft(drawings, jobs):
    """Tells of each board whether the settings of its pool can bring it into its band."""
    rows, levels = read_plan(), candidates(drawings)
    each(lambda level: glance(level, rows), levels, jobs)
    verdicts = [verdict(level, rows) for level in levels]
    fitting = [level.row.level for level, (_, text) in zip(levels, verdicts) if 'fits:' in text]
    print(*(text for _, text in verdicts if 'fits:' not in text), f'fit: {" ".join(map(str, fitting))}', sep='\n')
    leans = [lean for lean, text in verdicts if 'REDRAW' not in text]
    if len(leans) > 4:
        print(f'those that fit lean {mean(leans):+.1f} (below 0 hard, above easy; a pool must end within 0.3 of 0)')


# ---------------------------------------------------------------- dealing and proving

def deal(levels):
    """Pairs of levels exchange columns for as long as that brings them nearer to their aims."""
    for level in levels:
        level.setting = level.best(level.setting)[1]
    exchanges = [some for count in (1, 2, 3) for some in combinations(EXCHANGED, count)]
    gained = True
    while gained:
        gained = False
        for one, other in combinations(levels, 2):
            for columns in exchanges if not (one.done and other.done) else ():
                mine, yours = ({column: getattr(level.setting, column) for column in columns} for level in (one, other))
                if any(mine[column] == yours[column] for column in columns):
                    continue
                (cost, new), (other_cost, other_new) = (one.best(one.setting._replace(**yours)),
                                                        other.best(other.setting._replace(**mine)))
                if cost + other_cost < one.best(one.setting)[0] + other.best(other.setting)[0] - 0.02 and all(
                        one.takes(column, yours[column]) and other.takes(column, mine[column]) for column in columns):
                    one.setting, other.setting, gained = new, other_new, True


def hope(row, share, variance, wins=0, played=0):
    """The chance that a proof ends in the band when the games to come are won at about this share."""
    (least, most), left = band(row), GAMES - played
    final = NormalDist(wins + share * left, sqrt(left * share * (1 - share) + left ** 2 * variance) + 0.01)
    return final.cdf(most + 0.5) - final.cdf(least - 0.5)


def promising(level):
    odds, variance = level.odds(level.setting)
    share = chance(odds)
    return not level.trouble and hope(level.row, share, variance * (share * (1 - share)) ** 2) > 0.15


def prove(level):
    """Plays the level's setting on seeds that it has not met, and gives up as soon as the band is out of sight."""
    lines, games = level.lines(), []
    seed = max(1000 * (len(level.samples) + 1), level.proof.seed + 1000 if level.proof else 0)
    while len(games) < GAMES:
        games += play(lines, 'first', seed + len(games), STINT)
        wins, played = sum(won for won, _, _ in games), len(games)
        share = (wins + 1) / (played + 2)
        if hope(level.row, share, share * (1 - share) / played, wins, played) < 0.15:
            return level.note(level.setting, games)
    level.note(level.setting, games)
    last = sum(won for won, _, _ in play(lines, 'last', seed, GAMES))
    won = [game for game in games if game[0]] or [(0, 0, 0)]
    _, moves, score = (int(median(column)) for column in zip(*won))
    proof = Proof(level.row.level, hash_of(lines), seed, wins, last, moves, score)
    if last < LAST_WINS and proof_fault(proof, level.row, lines):
        level.trouble = f'REDRAW: won only {last} times of {GAMES} at the last attempt, so luck decides too much'
        return None
    level.proof, level.proved = proof, level.setting
    level.fit()
    return write_proof(proof)


def deal_stars(levels):
    """{level: stars}: the higher a level's scores, the higher the stars that it gets of those in its pool."""
    levels = sorted((level for level in levels if level.done and not level.fixed('star1')),
                    key=lambda level: level.proof.score)
    stars = sorted((level.row.stars for level in levels), key=lambda text: [*map(int, text.split())][::-1])
    return {level.row.level: text for level, text in zip(levels, stars)}


def balance(drawings, jobs):
    """True when all of these levels are proved."""
    rows, levels, pools = read_plan(), candidates(drawings), defaultdict(list)
    for level in levels:
        pools[pool_of(level.row.level)].append(level)
    each(lambda level: glance(level, rows), levels, jobs)
    for _ in range(ROUNDS):
        for pool in pools.values():
            deal([level for level in pool if level.row.level not in TO_THE_LETTER])
        rows = read_plan()
        write_rows(replace(rows[level.row.level], **level.setting._asdict()) for level in levels)
        waiting = [level for level in levels if not level.done and promising(level)]
        print(f'{sum(level.done for level in levels)} of {len(levels)} proved; playing {len(waiting)}', flush=True)
        if not waiting:
            break
        each(prove, waiting, jobs)
    rows = read_plan()
    write_rows(replace(rows[number], stars=stars)
               for pool in pools.values() for number, stars in deal_stars(pool).items())
    for level in (level for level in levels if not level.done):
        odds = level.odds(level.setting)[0]
        advice = 'balance again' if promising(level) else f'REDRAW {"easier" if odds < level.aim else "harder"}'
        print(level.row.level, level.trouble or f'{advice}: wins {chance(odds):.0%}, aim {chance(level.aim):.0%}')
    return all(level.done for level in levels)
