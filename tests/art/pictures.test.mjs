import assert from 'node:assert/strict';
import {mkdirSync, mkdtempSync, readFileSync, writeFileSync} from 'node:fs';
import {tmpdir} from 'node:os';
import {join} from 'node:path';
import {test} from 'node:test';
import {openGallery} from '../../art/gallery.js';
import {render} from '../../art/pixels.js';
import {writeSheet} from '../../art/render.js';

const list = `kind\tname\tsheet\twidth\theight\tshows\tidea\tneed
frame\tball&<|.png\tpieces\t20\t20\t\t\t1
frame\tempty.png\tpieces\t12\t9\t\t\t1
frame\ttile.png\tpieces\t10\t10\t\t\t1
frame\tlater.png\tpieces\t30\t10\t\tpic teddy-bear\t1
`;

function gallery(recipes) {
  const folder = mkdtempSync(join(tmpdir(), 'art-'));
  mkdirSync(join(folder, 'recipes'));
  writeFileSync(join(folder, 'assets.tsv'), list);
  writeFileSync(join(folder, 'recipes/some.txt'), recipes);
  return openGallery(folder);
}

test('a fault in a recipe is told with file and line', () => {
  const faults = [
    ['frame tile.png 10 10\n  blob 1 2 3', 2, 'unknown word blob'],
    ['frame tile.png 10 10\n  box 0 0 10 10 fill leef', 2, 'unknown colour leef'],
    ['frame tile.png 10 10\n  group\n    pic no-such-toy 5 5 10', 3, 'unknown picture no-such-toy'],
    ['part dot x\n  disc {x} {y} 3\nframe tile.png 10 10\n  dot 4', 2, 'unknown value {y}'],
    ['frame tile.png 10 10\n  box 0 0 10', 2, 'box needs 4 values'],
    ['frame tile.png 10 10\n  box 0 O 10 10', 2, 'box has O where a number belongs'],
    ['frame tile.png 10 10\n  disc 5 5 5 move 1,', 2, 'move has 1, where a number belongs'],
    ['frame tile.png 10 10\n  disc 5 5 5 colour white', 2, 'unknown option colour'],
    ['frame tile.png 10 10\n  show tile.png 5 5', 2, 'tile.png shows itself'],
    ['# a comment\nframe tile.png 10 12', 2, 'tile.png is 10 x 12, in assets.tsv 10 x 10'],
    ['frame stranger.png 10 10', 1, 'stranger.png is not in assets.tsv'],
    ['frame tile.png 10 10\nframe tile.png 10 10', 2, 'frame tile.png is there already'],
  ];
  for (const [recipes, line, message] of faults) {
    assert.throws(() => gallery(recipes).painter.picture('tile.png'),
      ({message: told}) => told.endsWith(`some.txt:${line}: ${message}`), message);
  }
});

test('a sheet holds every frame at the place that its list tells', () => {
  const {painter, rows} = gallery('frame ball&<|.png 20 20\n  box 6 4 8 10 fill #ff0000\nframe empty.png 12 9\n' +
    'frame tile.png 10 10\n  box 0 0 10 10 fill #0000ff/50');
  const file = join(mkdtempSync(join(tmpdir(), 'sheet-')), 'pieces');
  writeSheet(file, rows.map(({name}) => ({name, svg: painter.picture(name)})));

  const data = `data:image/png;base64,${readFileSync(`${file}.png`).toString('base64')}`;
  const [width, height] = [16, 20].map((offset) => readFileSync(`${file}.png`).readUInt32BE(offset));
  const sheet = render(`<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}">` +
    `<image href="${data}" width="${width}" height="${height}"/></svg>`).pixels;
  const at = (x, y) => [...sheet.subarray((y * width + x) * 4, (y * width + x) * 4 + 4)];
  const entries = [...readFileSync(`${file}.plist`, 'utf8').matchAll(/<key>(.*)<\/key><string>(.*)<\/string>/g)];
  const frames = new Map(entries.map(([, name, row]) => [name, row.split(' ').map(Number)]));

  // Clear borders are cut off but for one pixel; the list keeps the place in the whole picture.
  const [x, y, ...ball] = frames.get('ball&amp;&lt;|.png');
  assert.deepEqual(ball, [18, 22, 11, 7, 40, 40]);
  assert.deepEqual([at(x, y), at(x + 1, y + 1), at(x + 16, y + 20), at(x + 17, y + 21)],
    [[0, 0, 0, 0], [255, 0, 0, 255], [255, 0, 0, 255], [0, 0, 0, 0]]);
  assert.deepEqual(frames.get('empty.png').slice(2), [24, 18, 0, 0, 24, 18]);
  // Tiles repeat their outermost pixels, so that neighbours join without a seam.
  const [left, top, ...tile] = frames.get('tile.png');
  assert.deepEqual(tile, [20, 20, 0, 0, 20, 20]);
  assert.deepEqual([at(left - 1, top - 1), at(left + 20, top + 20), at(left - 2, top)],
    [[0, 0, 128, 128], [0, 0, 128, 128], [0, 0, 0, 0]]);
});
