"""Slips in a level source are reported where they are."""

import sys
import tempfile
import unittest
from pathlib import Path

sys.path.insert(0, str(Path(__file__).parents[2] / 'levels'))
from source import SourceError, read_file  # noqa: E402

ROW = '. . . . . . . . .\n'
LEVEL = 'level 5\ninit 9 9 4\nl1\n'


class Slips(unittest.TestCase):
    def test_place(self):
        for text, message in (
                (LEVEL + ROW * 2 + '. . . x . . . . .\n' + ROW * 6, ':6: cell 3,2 of l1 holds "x"'),
                (LEVEL + ROW + '. . .\n' + ROW * 7, ':5: row 1 of l1 has 3 cells'),
                (LEVEL + ROW * 8, ':1: the drawing l1 of level 5 has 8 rows'),
                (LEVEL + ROW * 9 + 'goal moves 20\n', ':13: "goal" must stand before the drawings'),
                (LEVEL + ROW * 9 + 'link 0,2 w 0,9\n', ':13: "0,9" is no cell'),
                ('level 5\ngaol moves 20\n', ':2: "gaol" is no key of a level')):
            with self.subTest(message), tempfile.TemporaryDirectory() as folder:
                path = Path(folder) / 'slip.txt'
                path.write_text(text)
                with self.assertRaises(SourceError) as caught:
                    read_file(path)
                self.assertTrue(str(caught.exception).endswith(f'slip.txt{message}'), str(caught.exception))


if __name__ == '__main__':
    unittest.main()
