"""Brings drawn levels into their bands without touching their boards.

The rows of a pool exchange their moves, colours and move-add lists, and targets that the refill feeds are scaled.  What
a setting does to a level is estimated from all games that were played on its board; the best guess is then played on
fresh seeds.  Every such game counts towards the proof of that setting, so none is played until it is lucky.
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
from proofs import (GAMES, LAST_WINS, Proof, band, close_call, gentle, hash_of, in_band, play, proof_fault,
                    read_proofs, write_proof, writing)

NOTEBOOK = HERE.parent / 'build/level-games.tsv'                   # every game so far; only this working copy needs it
DRAFT_GAMES, STINT, ROUNDS = 24, 25, 8
SCALES = (0.5, 0.6, 0.7, 0.8, 0.87, 0.94, 1, 1.06, 1.13, 1.25, 1.4, 1.6, 2)
# What the log-odds of a win are expected to be and to gain, each with its doubt: as first played, for the logarithm of
# the moves, for a colour less, for one more of the first move-add, and for the logarithm of the targets.
EXPECTED = ((0, 2.5), (5.5, 2), (1.4, 0.6), (0.14, 0.07), (-5.5, 2.5))
HALF_BAND = 0.5                                                    # in log-odds
HOPELESS = 4                                                       # the cost of a setting that has failed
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


class Run(NamedTuple):
    setting: Setting
    wins: int
    games: int
    purpose: str = 'draft'                                         # or "proof", or "last" at the last attempt


def wins_of(games):
    return sum(won for won, _, _ in games)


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

    def __init__(self, row, drawing, proof, notes, held):
        self.row, self.drawing, self.proof, self.held = row, drawing, proof, held
        # A hard level that must help from its first attempt on helps as little as it can, or all attempts are alike.
        refill = re.sub(r'^[1-9]\d*', '1', row.refill) if row.hard else row.refill
        self.setting = Setting(row.moves, row.colours, refill, row.goals)
        level = Level(row.level, self.lines())
        self.board = level.board
        self.key = hash_of([str(row.level), *(line for line in level.lines if re.match('l[1-4]|xf|spec', line))])
        self.runs = [Run(Setting(*note[:4]), int(note[4]), int(note[5]), *note[6:]) for note in notes.get(self.key, [])]
        self.proved = self.setting if not proof_fault(proof, row, level.lines) else None
        if proof and proof.hash == hash_of(level.lines):           # it may come from another working copy
            for purpose, wins, games in ('proof', proof.first, proof.games), ('last', proof.last, GAMES):
                known_wins, known = self.tally(self.setting, purpose)
                if known < games:
                    self.keep(Run(self.setting, wins - known_wins, games - known, purpose))
        self.aim = 2.6 if gentle(row.level) else -1.6 if row.hard else -0.1
        self.fit()

    @property
    def first(self):
        """The setting with which the board was first played."""
        return self.runs[0].setting if self.runs else self.setting

    @property
    def done(self):
        return self.setting == self.proved

    def tally(self, setting, purpose='proof'):
        """(wins, games) of all runs with this setting and purpose."""
        runs = [run for run in self.runs if (run.setting, run.purpose) == (setting, purpose)]
        return sum(run.wins for run in runs), sum(run.games for run in runs)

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
            if kind in self.held:
                return self.row.targets[kind]
            if not target.isdigit() or self.fixed('goal', 'order') or self.fixed('goal', 'gold'):
                return target
            least, most = TARGET_SPANS[kind]
            return min(max(round(int(target) * scale), least), most, self.board.count(kind) or most)
        targets = replace(self.row, goals=self.first.goals).targets
        return {', '.join(f'{kind} {scaled(kind, target, scale)}' for kind, target in targets.items())
                for scale in SCALES} | {self.proved.goals if self.proved else None} - {None}

    def keep(self, run):
        self.runs.append(run)
        with writing, NOTEBOOK.open('a') as file:
            print(self.key, *run.setting, *run[1:], sep='\t', file=file)

    def note(self, setting, games, purpose):
        self.keep(Run(setting, wins_of(games), len(games), purpose))
        self.fit()

    def terms(self, measures):
        return [1, *(now - first for now, first in zip(measures, self.origin))]

    def fit(self):
        """Logistic regression by Newton's method, drawn towards what is expected."""
        self.origin = self.first.measures()
        self.goals, self.costs = sorted(self.scaled_goals()), {}
        weights = [usual for usual, _ in EXPECTED]
        for _ in range(30):
            slope = [(usual - weight) / doubt ** 2 for weight, (usual, doubt) in zip(weights, EXPECTED)]
            bend = [[(i == j) / doubt ** 2 for j in range(5)] for i, (_, doubt) in enumerate(EXPECTED)]
            for setting, wins, games, _ in (run for run in self.runs if run.purpose != 'last'):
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

    def lost_at_last(self, setting):
        """Whether too few games would be won at the last attempt, whose help is the same with every move-add list."""
        def gain(run):
            return self.odds(setting._replace(refill=run.setting.refill))[0] - self.odds(run.setting)[0]
        run = min((run for run in self.runs if run.purpose == 'last'), key=lambda run: abs(gain(run)), default=None)
        return bool(run) and chance(log((run.wins + 0.01) / (GAMES - run.wins + 0.01)) + gain(run)) * GAMES < LAST_WINS

    def failed(self, setting):
        wins, games = self.tally(setting)
        return games >= GAMES and not in_band(self.row, wins, games) or self.lost_at_last(setting)

    def best(self, setting):
        """(cost, setting) with the best targets for the setting's other columns.  A proof is worth keeping."""
        def cost(tried):
            if tried == self.proved:
                return -0.4
            odds, variance = self.odds(tried)
            error = self.miss(odds) ** 2 + variance / 2 + 0.8 * (abs(self.miss(odds)) > HALF_BAND)
            return error / (1 + error / 8) + self.terms(tried.measures())[4] ** 2 + HOPELESS * self.failed(tried)
        if setting[:3] not in self.costs:
            self.costs[setting[:3]] = min((cost(tried := setting._replace(goals=goals)), tried) for goals in self.goals)
        return self.costs[setting[:3]]


def candidates(drawings, held=()):
    rows, proofs, notes = read_plan(), read_proofs(), defaultdict(list)
    if not NOTEBOOK.exists():
        NOTEBOOK.write_text('board\tmoves\tcolours\trefill\tgoals\twins\tgames\tpurpose\n')
    for key, *note in read_table(NOTEBOOK):
        notes[key].append(note)
    return [Candidate(rows[number], drawing, proofs.get(number), notes, held)
            for number, drawing in sorted(drawings.items())]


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
    if level.runs or level.row.level in TO_THE_LETTER:
        return
    level.note(level.setting, play(level.lines(), 'first', 1, DRAFT_GAMES), 'draft')
    wins = level.runs[0].wins
    if wins <= 1 or wins >= DRAFT_GAMES - 1:
        other = level.best(offered(level, rows, 0.9 if wins <= 1 else 0.1))[1]
        level.note(other, play(level.lines(other), 'first', 1 + DRAFT_GAMES, DRAFT_GAMES * 2 // 3), 'draft')


def verdict(level, rows):
    """(by how many log-odds the board is too easy, a sentence on it)."""
    def odds(ease):
        return level.odds(level.best(offered(level, rows, ease))[1])[0]
    def reach(ease):
        setting = offered(level, rows, ease)
        return [level.odds(setting._replace(goals=goals))[0] for goals in level.goals]
    hardest, easiest = min(reach(0.12)), max(reach(0.88))
    lean = level.miss(mean(map(odds, (0.1, 0.3, 0.5, 0.7, 0.9))))
    word = ('REDRAW easier' if level.miss(easiest) < -0.3 else 'REDRAW harder' if level.miss(hardest) > 0.3
            else 'fits, rather hard' if lean < -0.8 else 'fits, rather easy' if lean > 0.8 else 'fits')
    goals = level.best(offered(level, rows, 0.5))[1].goals
    word += f' (with {goals})' * (goals != level.row.goals)
    return lean, (f'{level.row.level} {word}: wins {chance(hardest):.0%} to {chance(easiest):.0%} by its settings, '
                  f'aim {chance(level.aim):.0%}')


def draft(drawings, jobs, held):
    """Tells of each board whether the settings of its pool can bring it into its band."""
    rows, levels = read_plan(), candidates(drawings, held)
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


def hope(row, share, variance, wins, played, left):
    """The chance that a proof ends in the band when the games that are left are won at about this share."""
    least, most = (edge * (played + left) / GAMES for edge in band(row))
    final = NormalDist(wins + share * left, sqrt(left * share * (1 - share) + left ** 2 * variance) + 0.01)
    return final.cdf(most + 0.5) - final.cdf(least - 0.5)


def promising(level):
    odds, variance = level.odds(level.setting)
    share = chance(odds)
    return (level.row.level in TO_THE_LETTER or not level.failed(level.setting)) and hope(
        level.row, share, variance * (share * (1 - share)) ** 2, *level.tally(level.setting), GAMES) > 0.15


def fresh_seed(level):
    return max(1000 * (len(level.runs) + 1), level.proof.seed + 1000 if level.proof else 0)


def record(level, proof):
    """Writes the proof with all games that were played for it, after a second run if the call is close."""
    if close_call(level.row, *level.tally(level.setting)):
        proof = proof._replace(seed=fresh_seed(level))
        level.note(level.setting, play(level.lines(), 'first', proof.seed, GAMES), 'proof')
    wins, games = level.tally(level.setting)
    level.proof = proof._replace(first=wins, games=games)
    level.proved = None if proof_fault(level.proof, level.row, level.lines()) else level.setting
    level.fit()
    write_proof(level.proof)


def prove(level):
    """Plays the level's setting on seeds that it has not met, and gives up as soon as the band is out of sight."""
    lines, seed, games = level.lines(), fresh_seed(level), []
    earlier_wins, earlier = level.tally(level.setting)
    while len(games) < GAMES:
        games += play(lines, 'first', seed + len(games), STINT)
        wins, played, left = earlier_wins + wins_of(games), earlier + len(games), GAMES - len(games)
        share = (wins + 1) / (played + 2)
        if (hope(level.row, share, share * (1 - share) / played, wins, played, left) < 0.15
                and not close_call(level.row, wins, played)):
            return level.note(level.setting, games, 'proof')
    level.note(level.setting, games, 'proof')
    if not level.tally(level.setting, 'last')[1]:
        level.note(level.setting, play(lines, 'last', seed, GAMES), 'last')
    _, moves, score = (int(median(column)) for column in zip(*[game for game in games if game[0]] or [(0, 0, 0)]))
    last = level.tally(level.setting, 'last')[0]
    return record(level, Proof(level.row.level, hash_of(lines), seed, wins, played, last, moves, score))


def deal_stars(levels):
    """{level: stars}: the higher a level's scores, the higher the stars that it gets of those in its pool."""
    levels = sorted((level for level in levels if level.done and not level.fixed('star1')),
                    key=lambda level: level.proof.score)
    stars = sorted((level.row.stars for level in levels), key=lambda text: [*map(int, text.split())][::-1])
    return {level.row.level: text for level, text in zip(levels, stars)}


def balance(drawings, jobs, held):
    """True when all of these levels are proved."""
    rows, levels, pools = read_plan(), candidates(drawings, held), defaultdict(list)
    for level in levels:
        pools[pool_of(level.row.level)].append(level)
    each(lambda level: glance(level, rows), levels, jobs)
    each(lambda level: record(level, level.proof),
         [level for level in levels if level.done and close_call(level.row, *level.tally(level.setting))], jobs)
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
        if level.lost_at_last(level.setting):
            advice = 'REDRAW, as it is lost too often at the last attempt'
        print(level.row.level, f'{advice}: wins {chance(odds):.0%}, aim {chance(level.aim):.0%}')
    return all(level.done for level in levels)
