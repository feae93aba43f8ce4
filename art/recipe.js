// Reads the recipe files: colours, shapes, parts and pictures as trees of lines.
import {readFileSync, readdirSync} from 'node:fs';
import {join} from 'node:path';
import {readColour} from './colour.js';

// An error that says where in the recipes it lies.
export class RecipeError extends Error {
  constructor(line, message) {
    super(`${line.file}:${line.number}: ${message}`);
  }
}

// Words of a line; a text in quotes is one word.
export const split = (text) => (text.match(/"[^"]*"|\S+/g) ?? []).map((word) => word.replace(/^"|"$/g, ''));

// Lines as a tree: a line holds the deeper indented lines that follow it.
export function readTree(text, file) {
  const root = {indent: -1, lines: []};
  const open = [root];
  text.split('\n').forEach((raw, index) => {
    const bare = raw.replace(/(^|\s)#(\s.*)?$/, '').trimEnd();
    if (!bare.trim()) return;
    const line = {text: bare.trim(), file, number: index + 1, indent: bare.search(/\S/), lines: []};
    while (open.at(-1).indent >= line.indent) open.pop();
    open.at(-1).lines.push(line);
    open.push(line);
  });
  return root.lines;
}

// Puts values into a line: {name}, {Name in capitals} or a small sum such as {w-4}.
export function fillIn(line, values) {
  return line.text.replace(/\{([^}]+)\}/g, (_, inside) => {
    if (Object.hasOwn(values, inside)) return values[inside];
    const lower = inside.toLowerCase();
    if (/^[A-Z]$/.test(inside) && Object.hasOwn(values, lower)) return values[lower].toUpperCase();
    const sum = inside.replace(/[a-z]\w*/gi, (name) => {
      if (!Object.hasOwn(values, name)) throw new RecipeError(line, `unknown value {${name}}`);
      return `(${values[name]})`;
    });
    if (!/^[\d\s.()+*/%-]+$/.test(sum)) throw new RecipeError(line, `{${inside}} is no sum of numbers`);
    return String(+Function(`return ${sum}`)().toFixed(3));
  });
}

// `for k in a:#fff b:#000` gives the values k and c (d, e for further colons) of one picture after the other.
export function eachValue(line, words) {
  if (!words.length) return [{}];
  const [keyword, name, within, ...choices] = words;
  if (keyword !== 'for' || within !== 'in' || !choices.length) {
    throw new RecipeError(line, 'expected: for NAME in A B C');
  }
  return choices.map((choice) => {
    const [value, ...colours] = choice.split(':');
    return Object.fromEntries([[name, value], ...colours.map((colour, i) => ['cde'[i], colour])]);
  });
}

export class Recipes {
  colours = new Map([['white', '#ffffff'], ['black', '#000000']]);
  shapes = new Map();
  parts = new Map();
  pictures = new Map();

  constructor(folder) {
    for (const file of readdirSync(folder).filter((name) => name.endsWith('.txt')).sort()) {
      for (const line of readTree(readFileSync(join(folder, file), 'utf8'), join(folder, file))) this.#define(line);
    }
  }

  #define(line) {
    const [kind, name, ...rest] = split(line.text);
    const add = (map, key, value) => {
      if (map.has(key)) throw new RecipeError(line, `${kind} ${key} is there already`);
      map.set(key, value);
    };
    if (kind === 'colour') {
      try {
        add(this.colours, name, readColour(rest[0], this.colours).hex);
      } catch (error) {
        throw new RecipeError(line, error.message);
      }
    } else if (kind === 'shape') {
      add(this.shapes, name, rest[0]);
    } else if (kind === 'part') {
      add(this.parts, name, {lines: line.lines, values: rest.map((word) => word.split('='))});
    } else if (kind === 'frame') {
      const [width, height] = rest.map(Number);
      for (const values of eachValue(line, rest.slice(2))) {
        const full = fillIn({...line, text: name}, values);
        add(this.pictures, full, {name: full, width, height, line, lines: line.lines, values});
      }
    } else {
      throw new RecipeError(line, `unknown word ${kind}; a block begins with colour, shape, part or frame`);
    }
  }
}
