// Looks through the built assets: everything that the list names is there, in the format that the game reads.
import assert from 'node:assert/strict';
import {existsSync, readFileSync} from 'node:fs';
import {join} from 'node:path';
import {test} from 'node:test';
import {artFolder, readList} from '../../art/gallery.js';

const folder = process.env.ASSETS;
const rows = readList(join(artFolder, 'assets.tsv')).filter(({idea}) => !/^none|^no file/.test(idea));
const read = (name) => readFileSync(join(folder, name));

const signs = {
  png: (data) => data.toString('latin1', 1, 4) === 'PNG',
  webp: (data) => data.toString('latin1', 0, 4) + data.toString('latin1', 8, 12) === 'RIFFWEBP',
  ogg: (data) => data.toString('latin1', 0, 4) === 'OggS' && data.toString('latin1', 29, 35) === 'vorbis',
  ttf: (data) => data.readUInt32BE() === 0x00010000,
  plist: (data) => data.includes('<plist'),
  json: (data) => JSON.parse(data).bones.length > 0,
  atlas: (data) => /^\S+\.png\n\S+\n  xy: \d+, \d+\n  size: \d+, \d+\n/.test(data),
};

const files = {
  image: (name) => name,
  font: (name) => name,
  skeleton: (name) => name,
  particles: (name) => name,
  sound: (name) => `sound_effects_android/${name}.ogg`,
  music: (name) => `music_android/${name}.ogg`,
};

test('every file of the list is there in its format', {skip: !folder && 'ASSETS names no folder'}, () => {
  const faults = rows.flatMap(({kind, name}) => {
    const file = files[kind.replace('frame+', '')]?.(name);
    if (!file) return [];
    return existsSync(join(folder, file)) && signs[file.split('.').at(-1)](read(file)) ? [] : [file];
  });
  assert.deepEqual(faults, []);
});

test('every frame of the list is in its sheet, two pixels a point', {skip: !folder && 'ASSETS names no folder'}, () => {
  const sheets = new Map();
  const frames = (sheet) => {
    if (!sheets.has(sheet)) {
      const entries = [...read(`${sheet}.plist`).toString().matchAll(/<key>(.*)<\/key><string>(.*)<\/string>/g)];
      const plain = (name) => name.replaceAll('&lt;', '<').replaceAll('&gt;', '>').replaceAll('&amp;', '&');
      sheets.set(sheet, new Map(entries.map(([, name, numbers]) => [plain(name), numbers.split(' ')])));
    }
    return sheets.get(sheet);
  };
  const faults = rows.filter(({kind, name, sheet, width, height}) => kind.startsWith('frame') &&
    frames(sheet).get(name)?.slice(6).join(' ') !== `${Math.round(2 * width)} ${Math.round(2 * height)}`)
    .map(({name}) => name);
  assert.deepEqual(faults, []);
});
