#!/usr/bin/env python3
"""The level author's desk; README.md beside this file tells how it is used.

    author.py todo 131-160          the rows that are not drawn yet, each with its letters and an outline
    author.py draw < BOARDS         checks drawings, keeps the sound ones and plays them a little
    author.py show 131 135          rows and drawings
    author.py trade 131 135 [WORD]  two rows exchange their goals and all they hold, or only these codes or marks,
                                    or with the word "open" their open cells
    author.py target 131 jam 65     sets a target that is no count of the board
    author.py sheet 131-160         contact sheets in build/
    author.py balance 131-200       deals out moves, colours, move-adds, targets and stars, and proves
    author.py status [131-200]      what is not drawn or not proved; fails for a drawn level without a proof
"""

import argparse
import re
import subprocess
import sys
import tempfile
from dataclasses import replace

import balance
from board import ALWAYS, Slip, legend
from faults import board_faults, contract_faults, returning_outlines, twins
from lines import Level, levels_text
from plan import HERE, file_of, outline_board, outlines, pool_of, read_plan, write_rows
from proofs import proof_fault, read_proofs
from rules import exchanged, row_faults
from source import read_boards, read_catalogue, read_drawings, write_boards

BUILD = HERE.parent / 'build'
MARK_NAMES = {**dict.fromkeys('XYZ', 'falls'), **dict.fromkeys('TUVS', 'belt'), 'u': 'fence', 't': 'fence', 'v': 'post'}


def described(row):
    """A row in one line, as far as it matters to its board."""
    letters = [f'{letter} {MARK_NAMES[code] if layer == "xf" else code}'
               for letter, (layer, code) in legend(row.codes.split(), row.marks.split()).items()
               if letter not in ALWAYS]
    carrots = row.codes.count('tedd')
    links = [mark for mark in row.marks.split() if mark in 'wxz']
    spawns = [line.split()[1] for line in row.spawns]
    parts = [f'{row.level}{" HARD" * row.hard}{" boss" * ("boss" in row.more)} {row.goals}',
             '  '.join(letters), f'{carrots} carrots' * bool(carrots), f'links {" ".join(links)}' * bool(links),
             f'entries at {" ".join(spawns)}' * bool(spawns), f'open {row.open}', row.note]
    return ' ; '.join(filter(None, parts))


def todo(rows, numbers):
    drawn = read_boards()
    for row in (rows[number] for number in numbers if number not in drawn):
        shape = ' '.join('.' if not line.strip('.') else line for line in outlines()[row.outline])
        print(described(row), f'    {len(outline_board(row.outline, row.height).open)}: {shape}', sep='\n')


def show(rows, numbers):
    drawn = read_boards()
    for number in numbers:
        print(described(rows[number]), drawn[number].text if number in drawn else 'not drawn', sep='\n')


def failed_facts(catalogue, *options):
    with tempfile.NamedTemporaryFile('w') as file:
        file.write(levels_text(catalogue))
        file.flush()
        checker = subprocess.run([sys.executable, HERE.parent / 'tests/levels/check_levels.py', *options, file.name],
                                 stdout=subprocess.PIPE, text=True, check=False)
    return [line[5:] for line in checker.stdout.splitlines() if line.startswith('FAIL')]


def draw(rows, text, jobs, held):
    """Boards with a fault are not kept, so whatever stands in boards/ is sound."""
    drawings, levels, faults = read_drawings(text), {}, []
    for number, drawing in drawings.items():
        try:
            if number not in rows or not drawing.idea:
                raise Slip(f'level {number}: ' + ('lacks its idea' if number in rows else 'has no row in the plan'))
            levels[number] = level = Level(number, drawing.lines(rows[number]))
            faults += [(number, fault) for fault in [*contract_faults(level, rows[number]), *board_faults(level)]]
        except Slip as slip:
            faults.append((number, str(slip).partition(': ')[2]))
    every = {number: Level(number, lines) for number, lines in read_catalogue().items() if number in rows} | levels
    theirs = {number: outline_board(row.outline, row.height).open for number, row in rows.items()
              if number not in every and file_of(number) not in map(file_of, levels)}    # others may be drawing these
    faults += twins(every.values())
    faults += returning_outlines(theirs | {level.number: level.open for level in every.values()})
    facts = failed_facts({number: level.lines for number, level in levels.items()},
                         '--part', '--only', 'numbers,grammar,order,flags,goals,layers,patterns,text')
    faults += [(number, fact) for fact in facts for number in levels
               if str(number) in re.findall(r'\d+', fact.partition(': found')[0] if fact.startswith('level ')
                                            else fact.partition(': found')[2])]
    refused = {number for number, _ in faults if number in drawings}
    for number in sorted(refused):
        print(f'{number} NOT KEPT:', '; '.join(fault for other, fault in faults if other == number))
    sound = {number: drawing for number, drawing in drawings.items() if number not in refused}
    write_boards(sound)
    balance.draft(sound, jobs, held)


def trade(rows, one, other, words):
    if pool_of(one) != pool_of(other):
        raise Slip(f'{one} belongs to the pool {pool_of(one)} and {other} to {pool_of(other)}')
    before, drawn = [rows[one], rows[other]], read_boards()
    if words == ['open']:
        after = [replace(row, open=partner.open, outline=partner.outline) for row, partner in (before, before[::-1])]
    else:
        after = exchanged(*before, words)
    faults = [f'{new.level} {fault}' for old, new in zip(before, after) for fault in row_faults(new)
              if fault not in row_faults(old)]
    if not faults:
        catalogue = {number: lines for number, lines in read_catalogue().items() if number not in (one, other)}
        groups = '--only', 'numbers,order,keys,flags,goals,ranges,layers,patterns,events,chests,text'
        known = failed_facts(catalogue, *groups)
        write_rows(after)
        faults = [fact for fact in failed_facts(catalogue, *groups) if fact not in known]
    if faults:
        write_rows(before)
        raise Slip('\n'.join(['no trade:', *faults]))
    for number in {one, other} & drawn.keys():
        print('taken out, to be drawn again:', drawn[number].text, sep='\n')
        write_boards({number: None})
    todo(read_plan(), [one, other])


def target(row, words):
    if len(words) != 2 or not words[1].isdigit() or not row.targets.get(words[0], '').isdigit():
        raise Slip(f'{row.level} has the goals "{row.goals}": name one without "~" and its new target')
    write_rows([replace(row, goals=', '.join(map(' '.join, (row.targets | dict([words])).items())))])


def sheet(numbers):
    catalogue = read_catalogue()
    wanted = {number: catalogue[number] for number in numbers if number in catalogue}
    (BUILD / 'sheet.txt').write_text(levels_text(wanted))
    subprocess.run(['node', HERE.parent / 'tools/sheet.mjs', BUILD / 'sheet.txt', BUILD / 'sheet.png'], check=True)


def status(rows, numbers):
    catalogue, proofs = read_catalogue(), read_proofs()
    faults = {number: proof_fault(proofs.get(number), rows[number], catalogue[number])
              for number in numbers if number in catalogue}
    for number, fault in faults.items():
        if fault:
            print(number, fault)
    undrawn = [number for number in numbers if number not in catalogue]
    print(f'{sum(not fault for fault in faults.values())} proved, {len(undrawn)} not drawn', *undrawn[:30])
    return not any(faults.values())


def main():
    parser = argparse.ArgumentParser(description=__doc__, formatter_class=argparse.RawDescriptionHelpFormatter)
    parser.add_argument('command', choices='todo draw show trade target sheet balance status'.split())
    parser.add_argument('words', nargs='*')
    parser.add_argument('-j', type=int, default=2, help='levels played at a time')
    parser.add_argument('--hold', default='', metavar='KIND,KIND', help='goals whose targets are not to be scaled')
    options, rows = parser.parse_intermixed_args(), read_plan()
    spans, held = options.words[:{'trade': 2, 'target': 1}.get(options.command)], options.hold.split(',')
    if not all(re.fullmatch(r'\d+(-\d+)?', span) for span in spans):
        parser.error('levels are named like 131 or 131-160')
    numbers = [number for span in spans for number in rows
               if int(span.split('-')[0]) <= number <= int(span.split('-')[-1])] if spans else list(rows)
    BUILD.mkdir(exist_ok=True)
    if options.command == 'trade' and len(numbers) != 2:
        parser.error('two levels trade')
    if options.command == 'target' and len(numbers) != 1:
        parser.error('one level gets a target')
    return {'todo': lambda: todo(rows, numbers), 'show': lambda: show(rows, numbers), 'sheet': lambda: sheet(numbers),
            'draw': lambda: draw(rows, sys.stdin.read(), options.j, held), 'status': lambda: status(rows, numbers),
            'trade': lambda: trade(rows, *numbers, options.words[2:]),
            'target': lambda: target(rows[numbers[0]], options.words[1:]),
            'balance': lambda: balance.balance(
                {number: drawing for number, drawing in read_boards().items() if number in numbers}, options.j, held),
            }[options.command]()


if __name__ == '__main__':
    try:
        sys.exit(main() is False)
    except Slip as slip:
        sys.exit(str(slip))
