// Draws boards, thirty on a page, with the game's own pictures: node tools/sheet.mjs LINES.txt PAGE.png
// LINES.txt holds levels as the level compiler writes them. Random pieces are left out, so that the design shows.
import {existsSync, readFileSync, writeFileSync} from 'node:fs';
import {artFolder, openGallery} from '../art/gallery.js';
import {render} from '../art/pixels.js';

const cell = 35, board = {width: 9 * cell + 20, height: 9 * cell + 44};
const onPage = 30, columns = 6;

// For each layer: a pattern of codes and the frames that show it. The first pattern that fits counts.
const looks = {
  l2: [
    [/^l1$/, () => ['objectl', 'objectllayer1']], [/^l.?$/, (code) => [`object${code}`]],
    [/^pata/, () => ['mosh']], [/^patb/, () => ['moshClose']], [/^jam/, () => ['choco']]],
  l1: [
    [/^(\?|dama|ston)$/, () => []], [/^[?a-f]\d/, () => ['objectabomb']],
    [/^[?a-f][-|+@%]?$/, (code) => [`object${code.replace('?', 'e')}`]],
    [/^golw/, () => ['object!g']], [/^golm/, () => ['objectgg']], [/^egg/, () => ['egg', 'egg1']],
    [/^#/, () => ['earL', 'earR', 'body', 'head', 'open_eyes'].map((part) => `evilBunny/${part}`)],
    [/^pump/, () => ['pump2']], [/^iccr/, () => ['creature']], [/^home/, () => ['moshHome']],
    [/^mosh/, () => ['objectiveMosh']], [/^hive/, () => ['beebase']], [/^hivg/, () => ['beaver_nest']],
    [/^v/, (code) => [`conv/box${{v: '_l', v2: '_r', v3: '_s'}[code] ?? ''}`]],
    [/^o$/, () => ['objecto', 'objecto_pano']], [/^[!g$k^]/, (code) => [`object${code[0]}`]]],
  l3: [
    [/^\//, () => ['enslaved']], [/^s/, () => ['objects']], [/^web/, (code) => [code]],
    [/^ice1?,1,[5-8]/, (code) => [`cake${code.at(-1)}`]], [/^ice/, () => ['ice']],
    [/^bee,/, () => ['beaver']], [/^bee/, () => ['beeobj']]],
};
const falls = {X: [1, 0], Y: [0, -1], Z: [-1, 0]};
const belts = {T: [1, 0], U: [0, -1], V: [-1, 0], S: [0, 1]};
const ways = {x: [1, 0], y: [0, -1], z: [-1, 0], w: [0, 1]};

function readLevels(file) {
  const levels = new Map();
  let lines = [];
  for (const line of readFileSync(file, 'utf8').split('\n')) {
    if (line.startsWith('level ')) levels.set(+line.slice(6), lines = []);
    else if (line) lines.push(line.split(' '));
  }
  return [...levels].filter(([, lines]) => lines[0]?.[0] === 'init');
}

function* trace(path) {
  let x = 0, y = 0;
  const steps = {'>': [1, 0], '<': [-1, 0], 'v': [0, 1], '^': [0, -1]};
  for (const word of path) {
    if (/^\d/.test(word)) yield [x, y] = word.split(',').map(Number);
    else for (const step of word) yield [x, y] = [x + steps[step][0], y + steps[step][1]];
  }
}

// [column, row, characters] of every cell that the xf line paints; the two ends of a link follow one another.
function* marksOf(words) {
  for (let i = 0; i < words.length; i += 2) {
    const [x, y, right] = words[i].split(',').map(Number), width = right - x;
    for (const [at, unit] of words[i + 1].match(/[^<](<[^<])*/g).entries()) {
      yield [x + (at % width), y + Math.floor(at / width), unit];
    }
  }
}

// The lines of the recipe language that draw one level with its upper left corner here.
function draw(number, lines, left, top) {
  const all = (key) => lines.filter((line) => line[0] === key).map((line) => line.slice(1));
  const stamps = (layer) => all(layer).flatMap(([code, ...path]) => [...trace(path)].map(([x, y]) => [x, y, code]));
  const at = (x, y) => `${left + 10 + cell * (x + 0.5)} ${top + 36 + cell * (y + 0.5)}`;
  const out = [];
  const stroke = (points, colour, width) =>
    out.push(`line "M${points.map(([x, y], i) => at(x + i / 1000, y + i / 1000)).join('L')}" edge ${colour} ${width}`);
  const arrow = (x, y, [u, v], size, colour) => stroke(
    [[x - (u + v) * size, y - (v + u) * size], [x, y], [x - (u - v) * size, y - (v - u) * size]], colour, 2.5);
  const side = (x, y, [u, v], colour) =>
    stroke([[x + u / 2 - v * 0.42, y + v / 2 - u * 0.42], [x + u / 2 + v * 0.42, y + v / 2 + u * 0.42]], colour, 4);
  const layer = (name, scale) => {
    for (const [x, y, code] of stamps(name)) {
      const frames = looks[name].find(([pattern]) => pattern.test(code))?.[1](code) ?? [];
      out.push(...frames.map((frame) => `show ${frame}.png ${at(x, y)} scale ${scale}`));
      const hits = name !== 'l2' && code[0] !== 'v' && code.match(/^[^\d,]+(\d+)/)?.[1];
      if (hits) out.push(`text "${hits}" ${at(x + 0.28, y + 0.42)} 13 edge #402050 2`);
    }
  };

  const [[, moves], ...goals] = all('goal'), hard = all('flags').some(([flag]) => flag === 'hard');
  const caption = `${moves}/${all('colors')[0]}: ${goals.map((goal) => goal.slice(-2).join(' ')).join('  ')}`;
  out.push(`text "${number}${hard ? '!' : ''}" ${left + 10} ${top + 24} 19 align start`,
    `text "${caption}" ${left + 90} ${top + 23} 13 font body align start`);
  const voids = new Set(stamps('l4').filter(([, , code]) => code === ':').map(([x, y]) => x + 9 * y));
  for (let i = 0; i < 9 * all('init')[0][1]; i++) {
    if (!voids.has(i)) out.push(`box ${at((i % 9) - 0.48, Math.floor(i / 9) - 0.48)} 34 34 round 5 fill #16386f`);
  }
  layer('l2', 1);
  layer('l1', 0.78);
  layer('l3', 0.85);
  for (const [x, y, code] of stamps('l4')) {
    const [, , , w = 0, h = 0] = code.split(',').map(Number), size = `${cell * (w + 1) - 8} ${cell * (h + 1) - 8}`;
    const frame = `box ${at(x - 0.39, y - 0.39)} ${size} round 12 fill #ff5fb0/25 edge #e03080 3`;
    if (code.startsWith('tede')) out.push(frame);
    if (code.startsWith('tedd')) out.push(`disc ${at(x, y)} 8 fill ${code.at(-1) % 2 ? '#ff7a10' : '#d04000'}`);
    if (code.startsWith('whi')) out.push(`show whirl.png ${at(x, y)} scale 0.35`);
  }
  let linked;
  for (const [x, y, unit] of marksOf(all('xf')[0])) {
    const [u, v] = falls[unit.match(/[XYZ]/)] ?? [0, 1];
    if (unit in ways) side(x, y, linked = ways[unit], '#30d0ff');
    if (unit === '*') side(x, y, linked.map((part) => -part), '#ff9020');
    if (unit.includes('.')) arrow(x - u * 0.36, y - v * 0.36, [u, v], 0.18, '#70ff70');
    if (/[XYZ]/.test(unit)) arrow(x + u * 0.1, y + v * 0.1, [u, v], 0.12, '#90b8f0');
    if (/[TUVS]/.test(unit)) arrow(x, y, belts[unit.match(/[TUVS]/)], 0.28, '#ffe060');
    if (unit.includes('&')) side(x, y, [u, v], '#ff3030');
    if (unit.includes('u')) side(x, y, [-1, 0], '#ffffff');
    if (unit.includes('t')) side(x, y, [0, -1], '#ffffff');
    if (unit.includes('v')) out.push(`disc ${at(x - 0.5, y - 0.5)} 4 fill #ffffff`);
  }
  return out;
}

const [file, page] = process.argv.slice(2);
if (!page || !existsSync(file)) {
  console.error('node tools/sheet.mjs LINES.txt PAGE.png');
  process.exit(2);
}
const levels = readLevels(file);
if (!levels.length) {
  console.error(`${file} holds no levels.`);
  process.exit(1);
}
const {painter} = openGallery(artFolder);
for (let first = 0; first < levels.length; first += onPage) {
  const some = levels.slice(first, first + onPage);
  const [width, height] = [columns * board.width, Math.ceil(some.length / columns) * board.height];
  const lines = some.flatMap(([number, lines], i) =>
    draw(number, lines, (i % columns) * board.width, Math.floor(i / columns) * board.height));
  const svg = painter.page('contact sheet', width, height, [`box 0 0 ${width} ${height} fill #5a8fd0`, ...lines], 1);
  const name = page.replace(/\.png$/, `-${some[0][0]}.png`);
  writeFileSync(name, render(svg).asPng());
  console.log(name);
}
