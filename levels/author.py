#!/usr/bin/env python3
"""The level author's desk; README.md beside this file tells how it is used.

    author.py show 440 131-135            rows, letters, drawings and proofs
    author.py sheet 131-160               contact sheets in build/
    author.py set 440 moves=31            changes columns of a row
    author.py draw [codes=...] < DRAWING  changes a board and columns of its row, or adds a level
    author.py adopt 500 < LOG             takes the board that the game's editor saved last
    author.py prove [440 ...]             plays these levels, or all whose proof does not hold; lowers their stars
    author.py tune 440 [--by refill]      finds the moves, refill or targets that bring levels into their bands
    author.py census                      renews census.txt
    author.py check                       rules, proofs and census; says nothing when all is well
"""

import argparse
import difflib
import os
import re
import subprocess
import sys
from concurrent.futures import ThreadPoolExecutor
from dataclasses import asdict, replace

from board import ALWAYS, Slip, legend
from census import RECORD, census
from draw import drawing_of, last_export
from lines import Level, levels_text
from plan import COLUMNS, HERE, Row, read_plan, write_rows
from proofs import GAMES, band_of, poor_floors, proof_fault, prove, read_proofs, stars_within, write_proof
from rules import catalogue_faults, old_level_faults
from source import Drawing, read_boards, read_catalogue, read_drawings, read_tests, write_boards
from tune import LEVERS, tuned

BUILD = HERE.parent / 'build'


def as_levels(catalogue):
    return {number: Level(number, lines) for number, lines in catalogue.items()}


def outcome(row, proof):
    band = band_of(row)
    return (f'won {proof.first / proof.games:.0%} at the first attempt (band {band.least}-{band.most}%) and '
            f'{proof.last / GAMES:.0%} at the last; median score {proof.score}, stars {row.stars}')


def show(rows):
    drawings, proofs = read_boards(), read_proofs()
    for row in rows:
        lines, proof = drawings[row.level].lines(row), proofs.get(row.level)
        letters = legend(row.codes.split(), row.marks.split())
        facets = asdict(row) | {
            'letters': '   '.join(f'{letter} {code}' for letter, (_, code) in letters.items() if letter not in ALWAYS),
            'proof': proof_fault(proof, row, lines) or outcome(row, proof)}
        print(drawings[row.level].text, *(f'{name:9}{text}' for name, text in list(facets.items())[1:] if text), '',
              sep='\n')


def sheet(rows):
    drawings = read_boards()
    BUILD.mkdir(exist_ok=True)
    (BUILD / 'sheet.txt').write_text(levels_text({row.level: drawings[row.level].lines(row) for row in rows}))
    subprocess.run(['node', HERE.parent / 'tools/sheet.mjs', BUILD / 'sheet.txt', BUILD / 'sheet.png'], check=True)


def keep(rows, drawings):
    """Writes these rows, and the drawings that are given for them, unless that breaks a rule."""
    rows, every = {row.level: row for row in rows}, read_boards() | drawings
    changed = {number: every[number].lines(row) for number, row in rows.items()}
    faults = catalogue_faults(as_levels(read_catalogue() | changed), read_plan() | rows, rows.keys())
    if faults:
        raise Slip('\n'.join([*(f'level {number}: {fault}' for number, fault in faults), 'Nothing was changed.']))
    write_rows(rows.values())
    write_boards(drawings)
    print('Kept. Next: levels/author.py prove, or tune', *rows)


def draw(columns, text):
    plan, drawings = read_plan(), read_drawings(text)
    if not drawings or not all(drawing.idea for drawing in drawings.values()):
        raise Slip('a drawing begins with "level", its number and its idea in a sentence')
    keep([replace(plan.get(number, Row(number)), **columns) for number in drawings], drawings)


def adopt(row, columns, log):
    level = last_export(log, row.level)
    codes, marks = (' '.join(sorted(words)) for words in level.held)
    drawing = Drawing('\n'.join([f'level {row.level} {read_boards()[row.level].idea}', *drawing_of(level)]))
    keep([replace(row, **{'codes': codes, 'marks': marks} | columns)], {row.level: drawing})


def record(rows, jobs, lever=None):
    """Proves the levels as they stand, or tunes them by the lever.  True when all end in their bands."""
    def played(row):
        drawing = drawings[row.level]
        return tuned(row, drawing, lever) if lever else (row, prove(row, drawing.lines(row)))

    drawings, sound = read_boards(), True
    with ThreadPoolExecutor(jobs) as workers:
        for row, proof in workers.map(played, rows):
            if not band_of(row).rare_star:
                row = replace(row, stars=stars_within(row.stars, proof.reach))
            fault = proof_fault(proof, row, drawings[row.level].lines(row))
            print(f'level {row.level} with {row.moves} moves, {row.goals}, refill {row.refill}:',
                  fault or outcome(row, proof), flush=True)
            sound &= not fault
            if fault and lever:
                print(f'Its {lever} alone will not do it; nothing was changed.')
                continue
            write_proof(proof)
            if not fault:
                write_rows([row])
    return sound


def unproved(plan, catalogue):
    """{number: why its proof does not hold}."""
    proofs = read_proofs()
    return {number: fault for number, row in plan.items()
            if (fault := proof_fault(proofs.get(number), row, catalogue[number]))}


def renew_census():
    RECORD.write_text(census(as_levels(read_catalogue()).values(), as_levels(read_tests()).values()))


def check():
    plan, catalogue = read_plan(), read_catalogue()
    levels, tests = as_levels(catalogue), as_levels(read_tests())
    faults = [f'level {number}: {fault}' for number, fault in catalogue_faults(levels, plan)]
    faults += [f'test level {number}: {fault}' for number, level in tests.items() for fault in old_level_faults(level)]
    if not faults:                                                 # unsound levels cannot be counted
        faults += [f'level {number}: {fault}'
                   for number, fault in [*unproved(plan, catalogue).items(), *poor_floors(read_proofs())]]
        changes = [line for line in difflib.ndiff(RECORD.read_text().splitlines(),
                                                  census(levels.values(), tests.values()).splitlines())
                   if line[0] in '+-']
        faults += [*changes, 'The census has changed. If that is meant: levels/author.py census'] if changes else []
    if faults:
        raise Slip('\n'.join(faults))


def named_rows(spans):
    plan, rows = read_plan(), {}
    for span in spans:
        ends = re.fullmatch(r'(\d+)(?:-(\d+))?', span)
        found = ends and {number: row for number, row in plan.items()
                          if int(ends[1]) <= number <= int(ends[2] or ends[1])}
        if not found:
            raise Slip(f'There is no level {span}. Levels are named like 131 or 131-160, and "draw" adds one.')
        rows |= found
    return list(rows.values())


def main():
    parser = argparse.ArgumentParser(description=__doc__, formatter_class=argparse.RawDescriptionHelpFormatter)
    parser.add_argument('command', choices='show sheet set draw adopt prove tune census check'.split())
    parser.add_argument('words', nargs='*', help='levels, spans of levels, and COLUMN=VALUE')
    parser.add_argument('--by', choices=LEVERS, default='moves', help='what "tune" changes')
    parser.add_argument('-j', type=int, default=os.cpu_count(), help='levels played at a time')
    options = parser.parse_intermixed_args()
    command, rows = options.command, named_rows(word for word in options.words if '=' not in word)
    columns = dict(word.split('=', 1) for word in options.words if '=' in word)
    if columns.keys() - COLUMNS[1:]:
        parser.error(f'the columns are {", ".join(COLUMNS[1:])}')
    if columns and command not in ('set', 'draw', 'adopt'):
        parser.error(f'"{command}" changes no column')
    if command in ('show', 'sheet', 'set', 'tune') and not rows or command == 'adopt' and len(rows) != 1:
        parser.error(f'"{command}" needs a level')
    if command == 'prove' and not rows:
        plan = read_plan()
        rows = [plan[number] for number in unproved(plan, read_catalogue())]
    return {'show': lambda: show(rows), 'sheet': lambda: sheet(rows), 'census': renew_census, 'check': check,
            'set': lambda: keep([replace(row, **columns) for row in rows], {}),
            'draw': lambda: draw(columns, sys.stdin.read()),
            'adopt': lambda: adopt(rows[0], columns, sys.stdin.buffer.read().decode(errors='replace')),
            'prove': lambda: record(rows, options.j), 'tune': lambda: record(rows, options.j, options.by)}[command]()


if __name__ == '__main__':
    try:
        sys.exit(main() is False)
    except Slip as slip:
        sys.exit(str(slip))
