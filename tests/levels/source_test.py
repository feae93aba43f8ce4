"""Drawings become the boards that their authors mean, and every slip or fault is told with its place."""

import re
import sys
import unittest
from dataclasses import replace
from pathlib import Path

sys.path.insert(0, str(Path(__file__).parents[2] / 'levels'))
from board import Slip  # noqa: E402
from draw import source_of  # noqa: E402
from faults import board_faults, contract_faults, returning_outlines, twins  # noqa: E402
from lines import Level  # noqa: E402
from plan import Row, read_plan  # noqa: E402
from proofs import Proof, hash_of, poor_floors, proof_fault, reach_of, read_proofs, stars_within  # noqa: E402
from rules import level_faults, numbering_faults, old_level_faults  # noqa: E402
from source import Drawing, read_catalogue, read_tests  # noqa: E402

PLAN, CATALOGUE = read_plan(), read_catalogue()


def row_with(codes='', marks='', goals='ea 20'):
    return Row(500, codes=codes, marks=marks, goals=goals, colours='5')


def level_of(drawing, *row, number=500):
    """`drawing` has ";" between its lines."""
    return Level(number, Drawing('level 500\n' + drawing.replace('; ', '\n')).lines(row_with(*row)))


class Drawings(unittest.TestCase):
    def test_what_follows_by_rule(self):
        for drawing, row, wanted in (
                ('w...W; .; .; .; .', ['! !2'], ['l1 ! 0,0 8,0 0,8 8,8', 'l1 !2 4,0 4,8']),
                ('w........; .; .; .; .; turn', ['!'], ['l1 ! 0,0 8,8']),
                ('.; .; .; .; _....', ['', 'w'], ['0,3,1,4 w 0,5,1,6 * 8,3,9,4 w 8,5,9,6 *']),
                ('.; .; .; .; _', [], ['0,3,3,6 ,,,,,,...']),
                ('.; .; .; .; v}}}}', ['v v2', 'T x'], ['l1 v 0,4', 'l1 v2 8,4', '7,4,8,5 x 1,4,2,5 *']),
                ('.; .; .; .; ....k', ['k', 'X', 'gold 3'], ['0,0,3,3 .<XXX.<XXX.<XXX', '6,0,9,3 XX&<XXX&<XXX&<X']),
                ('.; .; .; .; .; all <<<<.', ['', 'X Z'], ['3,3,6,6 .<Z,.<X.<Z,.<X.<Z,.<X']),
                ('.; .; .; tt...; tt...; .; .; .; .', ['l tede,,,1,1', '', 'etede ~'],
                 ['goal order etede 2', 'l4 tede,,,1,1 0,3 7,3', 'l2 l 0,3 v>^ 7,3 v>^']),
                ('KP.......; KK.......; .; .; .; .; .; .; .', ['dama tede,,3,1,1 ice1,1,5 ice,1,6 ice1,1,7 ice1,1,8'],
                 ['l1 dama 0,0 v>^', 'l3 ice,1,6 1,0', 'l3 ice1,1,8 1,1', 'l4 tede,,3,1,1 0,0']),
                ('.; .; .; .; rrRR....r', ['ice,2 tedd1', '', 'ftedd ~'], ['goal order ftedd 3', 'l4 tedd2 2,4 >']),
                ('.; .; .; .; .(...', ['ston whil2,2,1 whir2,2,1'], ['l1 ston 1,4 7,4', 'l4 whir2,2,1 7,4']),
                ('.; .; .; .; H...h; all j', ['hive bee l', '', 'el ~'], ['l1 hive 0,4 4,4 8,4', 'goal order el 78'])):
            text = '\n'.join(level_of(drawing, *row).lines)
            for part in wanted:
                with self.subTest(drawing):
                    self.assertIn(part, text)

    def test_slips(self):
        for drawing, row, message in (
                ('.; .; ...x.; .; .', [], '"x" at 3,2 is no letter of this level'),
                ('.; ...; .; .; .', [], 'row 1 has "...": 3 letters'), ('.; .; .', [], 'has 3 rows'),
                ('.; .; .; .; ....w ....g', ['! g'], 'cell 4,4 has both "!" and "g"'),
                ('.; .; .; .; tt...', ['l tede,,,1,1'], 'the item at 0,4 must fill 2 columns and 2 rows'),
                ('.; .; .; .; .', ['', 'Q'], '"Q" is no mark'),
                ('.; .; .; .; .', ['', '', 'ea 5, ea 6'], 'each kind once'),
                ('.; .; .; .; .; link 0,2 w 0,9', [], 'a link reads')):
            with self.subTest(message), self.assertRaises(Slip) as caught:
                level_of(drawing, *row)
            self.assertIn(message, str(caught.exception))

    def test_lines_turn_back_into_drawings(self):
        for number, lines in list(CATALOGUE.items())[:73]:
            self.assertEqual(Drawing(source_of(Level(number, lines))).lines(), lines)


class Faults(unittest.TestCase):
    def test_boards(self):
        for drawing, row, fault in (
                ('.; .; .; .; }; link 0,0 w 0,2', ['', 'T w'], 'belts that do not lead back'),
                ('.; .; .; .; u;;.U', ['mosh home pata patb'], 'without a path to a home: 0,4 8,4'),
                ('.; .; .; tt...; tt...; .; .; .; .', ['tede,,,1,1'], 'nothing on them: 0,3 7,3'),
                ('.; .; .; .; .', ['', '', 'jam 40'], 'has no berries'),
                ('.; .; .; .; j...Z', ['berr jam l', '', 'jam 40'], 'has no berries in: 0,4 8,4'),
                ('?....  &....; .; .; .; k....; .; .; .; .', ['k', '', 'gold 3'], 'gold has no exit'),
                ('.; .; .; .; (....', ['ston whil2,2,1'], 'whirls need eight open cells'),
                ('.; .; .; .; ...(.', ['ston whil2,2,1'], 'rings of two whirls'),
                ('.; .; .; .; ...><....', ['', 'X Z'], 'fall into each other or in a circle: 3,4 4,4'),
                ('.; .; .; .; ...._ ....&', ['k', '', 'gold 3'], 'marks on void cells: 4,4'),
                ('.; .; .; .; p....', ['pump2', '', 'pumpkin ~, ea 20'], 'pumpkins beside a second goal'),
                ('.; .; .; .; [[...', ['', 'u'], 'fences on the rim: 0,4'),
                ('.; .; .; .; ...aa', ['a'], 'match before the first move'),
                ('.; .; .; .; f....', ['f'], 'not in play: 0,4 8,4'),
                ('.._......; .; ........_; .; .; .; _........; .; ......_..', [], 'not in a mirror: the outline'),
                ('.w.......; ...w.....; w........; ..w......; .; .; .; .; g', ['! g'], 'not in a mirror: the kind'),
                ('.; .; .; .; q....', ['egg@1,4', '', 'eegg 5'], 'asks for 5 "eegg" and holds 2')):
            with self.subTest(fault):
                self.assertIn(fault, ' '.join(board_faults(level_of(drawing, *row))))

    def test_the_row_is_a_contract(self):
        self.assertEqual(list(contract_faults(level_of('.; .; .; .; w....', '! !2'), row_with('! !2'))),
                         ['lacks "!2", letter W'])

    def test_no_two_alike(self):
        levels = [level_of(f'{row}; .; .; .; .', 'a b', number=number)
                  for number, row in ((500, '_a.......'), (515, '.......b_'), (516, '_.a......'))]
        self.assertEqual(twins(levels), [(500, 'has the board of level 515'), (515, 'has the board of level 500')])
        outlines = {number: {(0, number)} for number in range(501, 515)}
        pairs = returning_outlines(outlines | {level.number: level.open for level in levels})
        self.assertEqual([number for number, _ in pairs], [500, 515, 515, 516])


class Rules(unittest.TestCase):
    def test_faults_planted_in_the_lines_of_sound_levels(self):
        for number, pattern, planted, fault in (
                (1, 'colors 5', 'colors 7', 'breaks the grammar'), (1, 'l1 b ', 'l1 zz ', 'breaks the grammar'),
                (1, 'moves 20', 'moves 0', 'breaks the grammar'), (1, 'l1 b 5,3', 'l1 b 9,3', 'breaks the grammar'),
                (1, 'init 9 9 4\n', '', 'does not begin'), (1, 'colors 5\n', '', 'no "colors"'),
                (1, 'colors 5', 'colors 5\ncolors 5', 'says "colors" twice'), (1, r'\Z', '\ngoldmax 3', 'in the order'),
                (1, 'goal moves 20\n', '', 'one "goal moves"'), (1, 'goal order.*\n', '', 'has 0 goals'),
                (1, 'star1 .*', 'star1 999999', 'lowest first'), (1, 'star1 .*', 'star1 0', 'above 0'),
                (1, 'add 7 20', 'add -1 0', 'never helps'), (1, 'colors 5', 'colors abcdd', 'a colour twice'),
                (1, 'colors', 'flags chest_type 1\ncolors', 'of a side level'),
                (101001, 'colors', 'flags noplay 1\ncolors', 'of a chest'),
                (17, 'flags hard 1', 'flags size 9 8', 'that its size hides'),
                (1, 'l1 b 5,3', 'l1 b 0,0 < 5,3', 'off the board: -1,0'), (1, 'l1 b 5,3', 'l1 b 4,4 5,3', 'stamp: 4,4'),
                (1, 'xf 0,0,3,3', 'xf 0,0,3,2', 'blocks of the board'), (1, 'XXXXXX,', 'XXX,', 'does not fill'),
                (1, r'\Z', ' 1,2,2,3 w', 'from one cell to one cell'), (181, 'l1 hive.*\n', '', 'bee without hive'),
                (870, 'l1 ston.*\n', '', 'without their stone'), (421, 'l1 dama.*\n', '', 'lacks a quarter'),
                (241, 'tedd2', 'tedd1', 'in two lines'), (870, 'l1 o ', 'l1 tote ', 'only test levels'),
                (17, 'eegg', 'ea', 'no goal for it'), (1, 'order eb', 'order eb@', 'nothing for it'),
                (1, 'order eb 10', 'ghost -1', 'nothing for it'), (22, '&', ',', 'exits or a gold goal'),
                (301, 'pumpkin 5', 'pumpkin 4', 'does not count its pumpkins'),
                (17, 'l4 :', 'l3 web 0,0\nl4 :', 'before level 131'), (1, 'mystery ', 'mystery ^', 'has taught them'),
                (50005, 'order ed', 'order ea', 'must ask for "ed"'), (50005, '\nspec.*', '', 'no "spec" lines'),
                (50004, 'etede 4', 'etede 3', 'as many keys as its floor'),
                (50005, 'G!1.*\n', '', 'two "emtflags"'), (1, 'l1 [a-f] .*\n', '', 'makes no three'),
                (301, 'l1 pump2', 'l1 !', 'its lesson points at')):
            with self.subTest(fault):
                lines = re.sub(pattern, planted, '\n'.join(CATALOGUE[number])).splitlines()
                self.assertIn(fault, ' '.join(level_faults(Level(number, lines), PLAN[number])))

    def test_faults_planted_in_a_test_level(self):
        text = '\n'.join(read_tests()[1])
        for sound, planted, fault in (('semt 0', 'semt 101', 'grammar'), ('goal moves', 'goal gold', 'moves'),
                                      ('star1 1', 'star1 99', 'lowest first'), ('XXXXXX', 'X', 'does not fill')):
            self.assertIn(fault, ' '.join(old_level_faults(Level(1, text.replace(sound, planted).splitlines()))))

    def test_no_level_is_missing_or_astray(self):
        plan = {number: row for number, row in PLAN.items() if number not in (700, 30004, 102002)} | {101003: PLAN[1]}
        self.assertEqual(sorted(number for number, _ in numbering_faults(CATALOGUE, plan)),
                         [700, 30004, 101003, 102002])


class Proofs(unittest.TestCase):
    def test_they_hold_only_in_the_band_and_for_the_same_lines(self):
        lines, row = ['goal moves 20', 'star1 5'], replace(row_with(), stars='1 2 60000')
        proof = Proof(500, hash_of(lines), 1000, 100, 200, 190, 18, 50000, 60000)
        self.assertIsNone(proof_fault(proof, row, ['goal moves 20', 'star1 6']))
        self.assertTrue(proof_fault(proof, row, ['goal moves 21']))
        for wrong in {'first': 121}, {'first': 139, 'games': 400}, {'last': 119}, {'moves': 3}, {'reach': 59999}:
            self.assertTrue(proof_fault(proof._replace(**wrong), row, lines))

    def test_a_floor_asks_for_no_more_than_its_levels_bring(self):
        proofs = read_proofs()
        self.assertEqual(list(poor_floors(proofs)), [])
        proofs[50014] = proofs[50014]._replace(gifts=20)
        self.assertEqual([number for number, _ in poor_floors(proofs)], [50015])

    def test_stars_come_within_reach_with_a_margin(self):
        self.assertEqual([reach_of(range(1, wins + 1)) for wins in (0, 1, 20, 100)], [0, 0, 16, 89])
        self.assertEqual(stars_within('9000 31000 60000', 36400), '9000 27000 36000')
        self.assertEqual(stars_within('9000 31000 36400', 36400), '9000 31000 36400')


if __name__ == '__main__':
    unittest.main()
