// The asset list and the recipes together: every picture of the game with its size and how it is drawn.
import {readFileSync} from 'node:fs';
import {createRequire} from 'node:module';
import {cpus} from 'node:os';
import {basename, join, relative, resolve} from 'node:path';
import {fileURLToPath} from 'node:url';
import {Painter} from './draw.js';
import {Recipes, readTree} from './recipe.js';

// As many processes as the build may have at a time.
export const workers = Number(process.env.CMAKE_BUILD_PARALLEL_LEVEL) || cpus().length;

export const artFolder = fileURLToPath(new URL('.', import.meta.url));

// The build folder, the only word behind the name of a tool.
export function buildFolder() {
  const [tool, folder = '', ...more] = process.argv.slice(1);
  if (folder && !folder.startsWith('-') && !more.length) return resolve(folder);
  console.error(`node ${basename(tool)} BUILD_FOLDER`);
  process.exit(folder === '--help' ? 0 : 2);
}

// The rows of an asset list; `number` is the line.
export function readList(file) {
  const [names, ...rows] = readFileSync(file, 'utf8').trimEnd().split('\n').map((line) => line.split('\t'));
  return rows.map((row, i) => ({number: i + 2, ...Object.fromEntries(names.map((name, k) => [name, row[k] ?? '']))}));
}

// What stands for a picture without a recipe: the first picture that its row proposes, or a plain plate.
function standIn({name, width, height, idea}) {
  const proposed = idea.match(/\bpic ([a-z0-9-]+)/)?.[1];
  const text = proposed in pictures ? `pic ${proposed} ${width / 2} ${height / 2} ${Math.min(width, height)}`
    : `box 0 0 ${width} ${height} round ${Math.min(width, height) * 0.2} fill #7fb2e5>#4f86c0`;
  return {name, width, height, lines: readTree(text, 'stand-in'), values: {}, standIn: true};
}

let pictures;  // the picture set: large, read once

class Gallery {
  constructor(folder) {
    const pictureSet = createRequire(import.meta.url).resolve('@iconify-json/fluent-emoji/icons.json');
    pictures ??= JSON.parse(readFileSync(pictureSet, 'utf8')).icons;
    this.recipes = new Recipes(relative(process.cwd(), join(folder, 'recipes')));
    this.painter = new Painter(this.recipes, pictures);
    this.rows = readList(join(folder, 'assets.tsv'))
      .filter(({kind, idea}) => /frame|image|^part$/.test(kind) && !idea.startsWith('none'))
      .map((row) => ({...row, width: +row.width, height: +row.height}));
    this.#check();
    for (const row of this.rows) {
      if (!this.recipes.pictures.has(row.name)) this.recipes.pictures.set(row.name, standIn(row));
    }
  }

  #check() {
    const rows = new Map(this.rows.map((row) => [row.name, row]));
    const twice = this.rows.filter((row) => rows.get(row.name) !== row);
    const errors = twice.map(({name, number}) => `assets.tsv:${number}: ${name} stands there twice`);
    for (const {name, width, height} of this.recipes.pictures.values()) {
      const row = rows.get(name);
      if (!row) errors.push(`${this.placeOf(name)} is not in assets.tsv`);
      else if (row.width !== width || row.height !== height) {
        errors.push(`${this.placeOf(name)} is ${width} x ${height}, in assets.tsv ${row.width} x ${row.height}`);
      }
    }
    if (errors.length) throw new Error(errors.join('\n'));
  }

  // The name of a picture behind file and line of its recipe.
  placeOf(name) {
    const line = this.recipes.pictures.get(name)?.line;
    return line ? `${line.file}:${line.number}: ${name}` : name;
  }

  // [sheet, rows] of all sheets.
  sheets() {
    const names = new Set(this.rows.map(({sheet}) => sheet).filter(Boolean));
    return [...names].map((name) => [name, this.rows.filter(({sheet}) => sheet === name)]);
  }

  loosePictures() { return this.rows.filter(({kind}) => kind.includes('image')); }

  #missing() { return this.rows.filter(({name}) => this.recipes.pictures.get(name).standIn); }

  summary() {
    const missing = this.#missing();
    const count = (need) => missing.filter((row) => row.need === need).length;
    return `stand-ins: ${count('1')} of need 1, ${count('2')} of need 2, ${count('3')} of need 3`;
  }

  report() {
    const lines = this.#missing().sort((a, b) => a.need - b.need)
      .map(({need, sheet, name}) => `${need}\t${sheet || 'loose'}\t${name}\n`);
    return `${this.summary()}\n\nneed\tsheet\tname\n${lines.join('')}`;
  }
}

// From the folder with assets.tsv and recipes/.
export const openGallery = (folder = artFolder) => new Gallery(folder);
