#!/usr/bin/env python3
"""Turn the level sources into constant tables.

    compile.py TABLES.cpp CATALOGUE.txt TESTS.txt

The two texts hold the same levels as lines, to be read, compared and laid out on sheets.
"""

import sys
from pathlib import Path

from board import Slip
from lines import levels_text
from source import read_catalogue, read_tests

MOST_WORDS = 96                                   # a line is handed on with this many arguments (catalogue.cpp)
LONGEST = 1023                                    # what the engine reads of a line


def word_tables(catalogues):
    """All words once, and every level as numbers of words; the empty word 0 ends a line."""
    numbers, tables = {'': 0}, []
    words = []
    for catalogue in catalogues:
        levels = []
        for number, lines in catalogue.items():
            levels.append((number, len(words), len(lines)))
            for line in lines:
                parts = line.split(' ')
                if len(parts) >= MOST_WORDS or len(line) > LONGEST or '' in parts:
                    raise Slip(f'level {number}: this line is too long or has an empty word: {line}')
                words += [numbers.setdefault(part, len(numbers)) for part in parts] + [0]
        tables.append(levels)
    if len(numbers) > 65535:
        raise Slip('the catalogue has more different words than its tables can number')
    return list(numbers), words, tables


def numbers_text(values):
    texts = [str(value) for value in values]
    return ',\n'.join(','.join(texts[i:i + 32]) for i in range(0, len(texts), 32))


def write_tables(path, catalogues):
    names, words, (levels, tests) = word_tables(catalogues)
    starts, at = [], 0
    for name in names:
        starts.append(at)
        at += len(name) + 1
    text = '\n'.join('"' + name.replace('\\', '\\\\').replace('"', '\\"').replace('?', '\\?') + '\\0"'
                     for name in names)
    rows = ['\n'.join(f'{{{number}, {first}, {count}}},' for number, first, count in table) or '{},'
            for table in (levels, tests)]
    path.write_text(f'''// Written by compile.py from the level sources.
#include "levels/tables.h"

const char levelText[] =
{text};
const uint32_t wordStarts[] = {{
{numbers_text(starts)}}};
const uint16_t levelWords[] = {{
{numbers_text(words)}}};
const LevelRow levelRows[] = {{
{rows[0]}
}};
const int levelCount = {len(levels)};
const LevelRow testRows[] = {{
{rows[1]}
}};
const int testCount = {len(tests)};
''')


def main():
    if len(sys.argv) != 4:
        sys.exit(__doc__)
    tables, text, tests = map(Path, sys.argv[1:4])
    try:
        catalogues = read_catalogue(), read_tests()
        write_tables(tables, catalogues)
    except Slip as error:
        sys.exit(str(error))
    text.write_text(levels_text(catalogues[0]))
    tests.write_text(levels_text(catalogues[1]))


if __name__ == '__main__':
    main()
