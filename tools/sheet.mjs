// Draws boards as the player meets them, thirty on a page: node tools/sheet.mjs LINES.txt PAGE.png 1-30 101001 ..
// LINES.txt is what the level compiler writes (build/release/levels/catalogue.txt).
import {readFileSync, writeFileSync} from 'node:fs';
import {openGallery} from '../art/gallery.js';
import {render} from '../art/pixels.js';

const cell = 35, board = {width: 9 * cell + 20, height: 9 * cell + 40};
const onPage = 30, columns = 6;

// The pictures of a piece, from the floor upwards; the first pattern that fits counts.
const looks = {
  l1: [
    [/^\?(.*)$/, (mark, colour) => piece(`${colour}${mark}`)],
    [/^[a-f]([^g]|$)/, (_, colour, code) => piece(code)],
    [/^(!|g)(\d?)$/, (kind, colour, code, hits) => [`object${kind}.png`, ...(hits ? [`"${+hits + 1}"`] : [])]],
    [/^(golw|golm)(\d?)$/, (kind, colour, code, hits) => [kind === 'golw' ? 'object!g.png' : 'objectgg.png', ...(hits ? [`"${+hits + 1}"`] : [])]],
    [/^egg@(\d?)/, (hits) => ['egg.png', `egg${+hits + 1}.png`, `"${+hits + 1}"`]],
    [/^#/, () => ['evilBunny/earL.png', 'evilBunny/earR.png', 'evilBunny/body.png', 'evilBunny/head.png', 'evilBunny/open_eyes.png']],
    [/^pump/, () => ['pump2.png']], [/^iccr/, () => ['creature.png']], [/^home/, () => ['moshHome.png']],
    [/^hive/, () => ['beebase.png']], [/^hivg/, () => ['beaver_nest.png']], [/^(mosh|dama|ston)/, () => []],
    [/^v/, () => ['conv/box.png']], [/^o$/, () => ['objecto.png', 'objecto_pano.png']], [/^(.)$/, (letter) => [`object${letter}.png`]]],
  l2: [[/^l1$/, () => ['objectl.png', 'objectllayer1.png']], [/^(l.?)$/, (code) => [`object${code}.png`]],
    [/^pata/, () => ['mosh.png']], [/^patb/, () => ['moshClose.png']], [/./, () => ['choco.png']]],
  l3: [[/^\/(1?)/, (more) => ['enslaved.png', ...(more ? ['enslaved_1.png', 'enslaved_2.png'] : [])]],
    [/^s(\d?)/, (hits) => ['objects.png', ...(hits ? [`"${+hits + 1}"`] : [])]], [/^web(\d?)/, (hits) => [`web${hits}.png`]],
    [/^ice1?,1,([5-8])/, (quarter) => [`cake${quarter}.png`]], [/^ice(\d?)/, (hits) => ['ice.png', ...(hits ? [`"${+hits + 1}"`] : [])]],
    [/^bee,/, () => ['beaver.png']], [/^bee/, () => ['beeobj.png']]],
};
const arrows = {X: [0, '▸'], Y: [270, '▴'], Z: [180, '◂'], T: [0, '»'], U: [0, '^'], V: [0, '«'], S: [0, 'v']};

const piece = (code) => (/\d/.test(code) ? [`object${code[0]}bomb.png`, `"${code.slice(1)}"`] : [`object${code}.png`]);

// A colour for every cell, the same on every page: no three in a line and no square of four.
function mix(colours) {
  const found = Array.from({length: 9}, () => []);
  let dice = 7;
  for (let y = 0; y < 9; y++) {
    for (let x = 0; x < 9; x++) {
      const twice = (a, b) => a !== undefined && a === b && a;
      const taken = [twice(found[y][x - 1], found[y][x - 2]), twice(found[y - 1]?.[x], found[y - 2]?.[x]), twice(found[y][x - 1], found[y - 1]?.[x])];
      const free = [...colours].filter((colour) => !taken.includes(colour));
      dice = (dice * 48271) % 2147483647;
      found[y][x] = free[dice % free.length];
    }
  }
  return found;
}

function readLevels(file) {
  const levels = new Map();
  let lines;
  for (const line of readFileSync(file, 'utf8').split('\n')) {
    if (line.startsWith('level ')) levels.set(+line.slice(6), lines = []);
    else if (line) lines.push(line.split(' '));
  }
  return levels;
}

function* trace(path) {
  let x = 0, y = 0;
  const steps = {'>': [1, 0], '<': [-1, 0], 'v': [0, 1], '^': [0, -1]};
  for (const word of path) {
    if (/^\d/.test(word)) yield [x, y] = word.split(',').map(Number);
    else for (const step of word) yield [x, y] = [x + steps[step][0], y + steps[step][1]];
  }
}

function marksOf(words) {
  const marks = [], links = [];
  for (let i = 0; i < words.length; i += 2) {
    const [x0, y0, x1] = words[i].split(',').map(Number);
    if (x1 === x0 + 1) links.push([x0, y0]);
    else words[i + 1].match(/[^<](<[^<])*/g).forEach((unit, at) => marks.push([x0 + (at % 3), y0 + Math.floor(at / 3), unit]));
  }
  return {marks, links};
}

function draw(number, lines, left, top) {
  const value = (...start) => lines.filter((line) => start.every((word, i) => line[i] === word)).map((line) => line.slice(start.length));
  const word = value('colors')[0]?.[0] ?? '6', colours = /\d/.test(word) ? 'abcdef'.slice(0, +word) : word;
  const dice = mix(colours);
  const at = (x, y) => `${left + 10 + cell * (x + 0.5)} ${top + 34 + cell * (y + 0.5)}`;
  const layers = Object.fromEntries(['l1', 'l2', 'l3', 'l4'].map((layer) => [layer, new Map()]));
  for (const [layer, code, ...path] of lines.filter(([key]) => key in layers)) for (const cell of trace(path)) layers[layer].set(cell.join(), code);
  const goals = value('goal').filter(([kind]) => kind !== 'moves').map((goal) => goal.slice(goal[0] === 'order').join(' ')).join('  ');
  const hard = value('flags', 'hard').length ? ' !' : '';
  const out = [`text "${number}${hard}" ${left + 10} ${top + 24} 20 align start`,
    `text "${value('goal', 'moves')[0]}:  ${goals}" ${left + 90} ${top + 23} 13 font body align start`];
  const show = (pictures, x, y, scale) => pictures.forEach((name) => out.push(name.startsWith('"')
    ? `text ${name} ${at(x, y).split(' ').map((n, i) => +n + [9, 14][i]).join(' ')} 13 edge #402050 2` : `show ${name} ${at(x, y)} scale ${scale}`));
  const look = (layer, x, y, scale) => {
    const code = layers[layer].get(`${x},${y}`) ?? (layer === 'l1' && !layers.l3.has(`${x},${y}`) ? '?' : '');
    for (const [pattern, pictures] of code ? looks[layer] : []) {
      const found = code.match(pattern);
      if (found) return show(pictures(found[1], dice[y][x], code, found[2]), x, y, scale);
    }
  };
  const cells = Array.from({length: 81}, (_, i) => [i % 9, Math.floor(i / 9)]).filter((cell) => layers.l4.get(cell.join()) !== ':');
  for (const [x, y] of cells) out.push(`box ${at(x, y).split(' ').map((n) => n - 17).join(' ')} 34 34 round 5 fill #0b2c66/70`);
  for (const [x, y] of cells) look('l2', x, y, 1);
  for (const [place, code] of layers.l4) {
    const [x, y] = place.split(',').map(Number), [, , , w = 0, h = 0] = code.split(',').map(Number);
    if (code.startsWith('tede')) out.push(`pic ${code.startsWith('tede,,3') ? 'birthday-cake' : 'doughnut'} ${at(x + w / 2, y + h / 2)} ${cell * (Math.min(w, h) + 1) * 0.95} fade 60`);
    if (code.startsWith('tedd')) show(['carrot.png'], x, y, 0.9);
    if (code.startsWith('whi')) show(['whirl.png'], x, y, 1);
  }
  for (const [x, y] of cells) look('l1', x, y, layers.l2.has(`${x},${y}`) ? 0.68 : 0.78);
  for (const [x, y] of cells) look('l3', x, y, 0.85);
  const {marks, links} = marksOf(value('xf')[0] ?? []);
  for (const [x, y, unit] of marks) {
    if (unit.includes('&')) show(['emitters/emitter_out.png'], x, y, 0.8);
    const [cx, cy] = at(x, y).split(' ').map(Number);
    if (unit.includes('u')) out.push(`line "M${cx - 17.5} ${cy - 16}l0.01 32" edge #ffd040 4`);
    if (unit.includes('t')) out.push(`line "M${cx - 16} ${cy - 17.5}l32 0.01" edge #ffd040 4`);
    for (const [letter, [, arrow]] of Object.entries(arrows)) if (unit.includes(letter)) out.push(`text "${arrow}" ${cx + 10} ${cy - 5} 13 edge #203050 2`);
  }
  links.forEach(([x, y], i) => {
    const [cx, cy] = at(x, y).split(' ').map(Number);
    out.push(`line "M${cx - 13} ${cy + (i % 2 ? -16 : 16)}l26 0.01" edge ${i % 2 ? '#ff9020' : '#30b0ff'} 4`);
  });
  return out;
}

const [file, page, ...wanted] = process.argv.slice(2);
if (!wanted.length) {
  console.error('node tools/sheet.mjs LINES.txt PAGE.png 1-30 101001 ..');
  process.exit(2);
}
const levels = readLevels(file);
const numbers = wanted.flatMap((word) => {
  const [first, last = first] = word.split('-').map(Number);
  return [...levels.keys()].filter((number) => number >= first && number <= last && levels.get(number)[0][0] === 'init');
});
const {painter} = openGallery(new URL('../art', import.meta.url).pathname);
for (let first = 0; first < numbers.length; first += onPage) {
  const some = numbers.slice(first, first + onPage), rows = Math.ceil(some.length / columns);
  const lines = some.flatMap((number, i) => draw(number, levels.get(number), (i % columns) * board.width, Math.floor(i / columns) * board.height));
  const [width, height] = [columns * board.width, rows * board.height];
  const svg = painter.page('contact sheet', width, height, [`box 0 0 ${width} ${height} fill #3a6fb0`, ...lines], 1);
  const name = first ? page.replace(/\.png$/, `-${first / onPage + 1}.png`) : page;
  writeFileSync(name, render(svg).asPng());
  console.log(name);
}
