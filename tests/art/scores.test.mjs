import assert from 'node:assert/strict';
import {test} from 'node:test';
import {readScore} from '../../art/score.js';

test('a fault in a score is told with file and line', () => {
  const faults = [
    ['sound pop .2\n  banjolele C4', 2, 'unknown instrument banjolele'],
    ['sound pop .2\n  marimba C5 H5', 2, 'unknown note H5'],
    ['sound pop .2\n  marimba C5 loud much', 2, 'loud needs a number'],
    ['sound pop .2\n  noise 400', 2, 'expected: noise LOW-HIGH in hertz'],
    ['sound pop .2\n  as plop', 2, 'no sound plop above this line'],
    ['sound pop .2\n  harp C4\nsound pop .3', 3, 'sound pop is there already'],
    ['music song 120\n  harmony C | Am\n  tune harp C4/4 | C4 E4 G4', 3, 'bar 2 ("C4 E4 G4") holds 3 beats'],
    ['music song 120\n  harmony C | Am\n  tune harp C4/4', 3, '1 bars of tune over 2 bars of harmony'],
    ['music song 120\n  harmony C | Hm', 2, 'unknown chord Hm'],
    ['music song 120\n  harmony C\n  drum kick x..y', 3, '"y" is no sign of a pattern; there are .xX'],
  ];
  for (const [text, line, message] of faults) {
    assert.throws(() => readScore(text, 'some.txt'), {message: `some.txt:${line}: ${message}`});
  }
});
