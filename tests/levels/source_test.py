"""Drawings become the boards that their authors mean, and every slip or fault is told with its place."""

import sys
import unittest
from dataclasses import replace
from pathlib import Path

sys.path.insert(0, str(Path(__file__).parents[2] / 'levels'))
from board import Slip  # noqa: E402
from draw import source_of  # noqa: E402
from faults import board_faults, contract_faults, returning_outlines, twins  # noqa: E402
from lines import Level  # noqa: E402
from plan import read_plan  # noqa: E402
from proofs import Proof, hash_of, proof_fault  # noqa: E402
from rules import row_faults  # noqa: E402
from source import Drawing, read_boards, read_catalogue  # noqa: E402

PLAN = read_plan()


def row_with(codes='', marks='', goals='ea 20'):
    return replace(PLAN[500], codes=codes, marks=marks, goals=goals, colours='5', open='61-81', more='', flags='')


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
                ('.; .; .; tt...; tt...; .; .; .; .', ['l tede,,,1,1', '', 'etede ~9'],
                 ['goal order etede 2', 'l4 tede,,,1,1 0,3 7,3', 'l2 l 0,3 v>^ 7,3 v>^']),
                ('KP.......; KK.......; .; .; .; .; .; .; .', ['dama tede,,3,1,1 ice1,1,5 ice,1,6 ice1,1,7 ice1,1,8'],
                 ['l1 dama 0,0 v>^', 'l3 ice,1,6 1,0', 'l3 ice1,1,8 1,1', 'l4 tede,,3,1,1 0,0']),
                ('.; .; .; .; rrRR....r', ['ice,2 tedd1', '', 'ftedd ~1'], ['goal order ftedd 3', 'l4 tedd2 2,4 >']),
                ('.; .; .; .; .(...', ['ston whil2,2,1 whir2,2,1'], ['l1 ston 1,4 7,4', 'l4 whir2,2,1 7,4']),
                ('.; .; .; .; H...h; all j', ['hive bee l', '', 'el ~9'], ['l1 hive 0,4 4,4 8,4', 'goal order el 78'])):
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
                ('.; .; .; .; .; link 0,2 w 0,9', [], 'a link reads')):
            with self.subTest(message), self.assertRaises(Slip) as caught:
                level_of(drawing, *row)
            self.assertIn(message, str(caught.exception))

    def test_lines_turn_back_into_drawings(self):
        for number, lines in list(read_catalogue().items())[:73]:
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
                ('.; .; .; .; p....', ['pump2', '', 'pumpkin ~2, ea 20'], 'pumpkins beside a second goal'),
                ('.; .; .; .; [[...', ['', 'u'], 'fences on the rim: 0,4'),
                ('.; .; .; .; ...aa', ['a'], 'match before the first move'),
                ('.; .; .; .; f....', ['f'], 'not in play: 0,4 8,4'),
                ('.._......; .; ........_; .; .; .; _........; .; ......_..', [], 'not in a mirror: the outline'),
                ('.w.......; ...w.....; w........; ..w......; .; .; .; .; g', ['! g'], 'not in a mirror: the kind'),
                ('.; .; .; .; q....', ['egg@1,4', '', 'eegg 5'], 'asks for 5 "eegg" and holds 2')):
            with self.subTest(fault):
                self.assertIn(fault, ' '.join(board_faults(level_of(drawing, *row))))

    def test_the_row_is_a_contract(self):
        self.assertEqual(list(contract_faults(level_of('_; _; .; .; w....', '! !2'), row_with('! !2'))),
                         ['lacks "!2", letter W', 'has 45 open cells and its row 61-81'])

    def test_no_two_alike(self):
        levels = [level_of(f'{row}; .; .; .; .', 'a b', number=number)
                  for number, row in ((500, '_a.......'), (515, '.......b_'), (516, '_.a......'))]
        self.assertEqual(twins(levels), [(500, 'has the board of level 515'), (515, 'has the board of level 500')])
        outlines = {number: {(0, number)} for number in range(501, 515)}
        pairs = returning_outlines(outlines | {level.number: level.open for level in levels})
        self.assertEqual([number for number, _ in pairs], [500, 515, 515, 516])

    def test_proofs_hold_only_in_the_band_and_for_the_same_lines(self):
        lines = ['goal moves 20', 'star1 5']
        proof = Proof(500, hash_of(lines), 1000, 100, 200, 190, 18, 50000)
        self.assertIsNone(proof_fault(proof, row_with(), ['goal moves 20', 'star1 6']))
        for wrong, now in ((proof, ['goal moves 21']), (proof._replace(first=121), lines),
                           (proof._replace(first=139, games=400), lines), (proof._replace(last=119), lines)):
            self.assertTrue(proof_fault(wrong, row_with(), now))

    def test_rows_that_wait_can_be_drawn(self):
        self.assertEqual([(number, row_faults(PLAN[number])) for number in PLAN.keys() - read_boards().keys()
                          if row_faults(PLAN[number])], [])


if __name__ == '__main__':
    unittest.main()
