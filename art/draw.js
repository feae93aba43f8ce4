// Turns recipes into SVG. Lengths are points; the origin is the upper left corner.
import {readColour, recolour} from './colour.js';
import {RecipeError, fillIn, readTree, split} from './recipe.js';
import {eventPath, levelPath} from './road.js';

// What follows each option, a letter a word: n is a number, p one or two numbers (3 or 3,4), w any word. Options may
// stand on any line.
const optionWords = {
  fill: 'w', edge: 'wn', cap: 'w', dash: 'w', font: 'w', align: 'w',
  round: 'n', ry: 'n', points: 'n', deep: 'n', soft: 'n',
  turn: 'n', flip: 'w', scale: 'p', move: 'p', at: 'p',
  fade: 'n', blur: 'n', glow: 'wn', shadow: 'wn',
  swap: 'ww', reach: 'n', grey: '', pale: 'n',
};

// The words that `name` takes from the front of `words`, checked against the letters above.
function take(name, letters, words) {
  if (words.length < letters.length) throw new Error(`${name} needs ${letters.length} values`);
  return words.slice(0, letters.length).map((word, i) => {
    const numbers = {n: [word], p: word.split(',')}[letters[i]] ?? [];
    if (numbers.length > 2 || numbers.some((number) => number === '' || Number.isNaN(+number))) {
      throw new Error(`${name} has ${word} where a number belongs`);
    }
    return word;
  });
}

const fonts = {title: 'font-family="Lilita One"', body: 'font-family="Fredoka" font-weight="600"'};

const escape = (text) => text.replace(/[&<>"]/g, (sign) => `&#${sign.charCodeAt(0)};`);
const pair = (word) => (word.includes(',') ? word.split(',').map(Number) : [+word, +word]);

// A closed line through the points whose corners are cut and rounded over the length `soft`.
function softPolygon(points, soft) {
  const towards = (from, to) => {
    const length = Math.hypot(to[0] - from[0], to[1] - from[1]);
    const part = Math.min(soft, length / 2) / length;
    return from.map((value, i) => (value + (to[i] - value) * part).toFixed(2));
  };
  return points.map((corner, i) => {
    const before = points.at(i - 1), after = points[(i + 1) % points.length];
    return `${i ? 'L' : 'M'}${towards(corner, before)}` +
      `Q${corner.map((value) => value.toFixed(2))} ${towards(corner, after)}`;
  }).join('') + 'Z';
}

function star(x, y, radius, {points = 5, deep = 0.5, soft = 2}) {
  const corners = Array.from({length: 2 * points}, (_, i) => {
    const angle = (i * Math.PI) / points - Math.PI / 2, reach = i % 2 ? radius * deep : radius;
    return [x + reach * Math.cos(angle), y + reach * Math.sin(angle)];
  });
  return softPolygon(corners, +soft);
}

// What can be filled and edged: the words it takes and the SVG element, with the point that it turns about.
// `open` lines are never filled; `zoom` is the scale of the element's own coordinates.
const outlines = {
  box: ['nnnn', (x, y, w, h, o) => ({
    svg: `rect x="${x}" y="${y}" width="${w}" height="${h}" rx="${o.round ?? 0}"`,
    centre: [+x + w / 2, +y + h / 2],
  })],
  disc: ['nnn', (x, y, r, o) => ({svg: `ellipse cx="${x}" cy="${y}" rx="${r}" ry="${o.ry ?? r}"`, centre: [+x, +y]})],
  star: ['nnn', (x, y, r, o) => ({svg: `path d="${star(+x, +y, +r, o)}"`, centre: [+x, +y]})],
  path: ['w', (d) => ({svg: `path d="${d}"`, centre: [0, 0]})],
  line: ['w', (d) => ({svg: `path d="${d}"`, centre: [0, 0], open: true})],
  road: ['nn', (bottom, height) => ({svg: `path d="${levelPath(+bottom, +height)}"`, centre: [0, 0], open: true})],
  trail: ['nnnn', (event, bottom, height, prize) =>
    ({svg: `path d="${eventPath(event, bottom, height, prize)}"`, centre: [0, 0], open: true})],
  shape: ['wnnn', (name, x, y, size, o, recipes) => {
    if (!recipes.shapes.has(name)) throw new Error(`unknown shape ${name}`);
    const own = `translate(${x - size / 2} ${y - size / 2}) scale(${size / 100})`;
    return {svg: `path d="${recipes.shapes.get(name)}"`, centre: [+x, +y], own, zoom: size / 100};
  }],
};

const valueWords = {
  group: '', pic: 'wnnn', show: 'wnn', text: 'wnnn',
  ...Object.fromEntries(Object.entries(outlines).map(([name, [letters]]) => [name, letters])),
};

export class Painter {
  // `pictures` is the picture set: bodies of SVG, 32 x 32, by name.
  constructor(recipes, pictures) {
    this.recipes = recipes;
    this.pictures = pictures;
    this.ids = 0;
  }

  // The SVG of a whole picture; `scale` is pixels a point. The next picture counts its ids anew, so that a change
  // in one leaves the others as they are.
  svg(width, height, markup, scale = 2) {
    this.ids = 0;
    return `<svg xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink" ` +
      `width="${width * scale}" height="${height * scale}" viewBox="0 0 ${width} ${height}">${markup}</svg>`;
  }

  // A picture of lines that stand in no recipe; errors give its title in place of a file.
  page(title, width, height, lines, scale) {
    return this.svg(width, height, this.draw(readTree(lines.join('\n'), title)), scale);
  }

  picture(name) {
    const {width, height} = this.recipes.pictures.get(name);
    return this.svg(width, height, this.inside(name));
  }

  // The inner markup of another picture.
  inside(name) {
    const picture = this.recipes.pictures.get(name);
    if (!picture) throw new Error(`unknown frame ${name}`);
    if (this.nesting > 12) throw new Error(`${name} shows itself`);
    this.nesting = (this.nesting ?? 0) + 1;
    const markup = this.draw(picture.lines, picture.values);
    this.nesting--;
    return markup;
  }

  draw(lines, values = {}) {
    return lines.map((line) => {
      try {
        return this.#line(line, split(fillIn(line, values)), values);
      } catch (error) {
        throw error instanceof RecipeError ? error : new RecipeError(line, error.message);
      }
    }).join('');
  }

  #line(line, [verb, ...words], values) {
    const recipes = this.recipes;
    if (recipes.parts.has(verb)) return this.#part(recipes.parts.get(verb), verb, words, values);
    if (verb === 'if') {
      const [value, relation, other] = words;
      if (relation !== 'is' && relation !== 'not') throw new Error('expected: if A is B, or: if A not B');
      return (value === other) === (relation === 'is') ? this.draw(line.lines, values) : '';
    }
    if (verb === 'repeat') {
      const [name, count] = words;
      return Array.from({length: +count}, (_, i) => this.draw(line.lines, {...values, [name]: String(i)})).join('');
    }
    if (verb === 'inside' || verb === 'outside' || verb === 'mask') return this.#cut(verb, words, line, values);
    const [given, options] = this.#read(verb, words);
    if (outlines[verb]) return this.#outline(verb, given, options);
    const [, x = 0, y = 0] = given;
    return this.#finish(this.#content(verb, given, options, line, values), [+x, +y], options);
  }

  #part(part, verb, words, values) {
    const given = {...values};
    for (const [name, standard] of part.values) given[name] = standard;
    let next = 0;
    for (const word of words) {
      const named = /^([a-z]\w*)=(.*)$/i.exec(word);
      const name = named && part.values.some(([known]) => known === named[1]) ? named[1] : part.values[next++]?.[0];
      if (!name) throw new Error(`${verb} takes only ${part.values.length} values`);
      given[name] = named?.[1] === name ? named[2] : word;
    }
    const missing = part.values.find(([name]) => given[name] === undefined);
    if (missing) throw new Error(`${verb} needs the value ${missing[0]}`);
    return this.draw(part.lines, given);
  }

  // The values that the word needs, and the options behind them.
  #read(verb, words) {
    if (!Object.hasOwn(valueWords, verb)) throw new Error(`unknown word ${verb}`);
    const given = take(verb, valueWords[verb], words);
    return [given, this.#options(words.slice(given.length))];
  }

  #options(words) {
    const options = {swaps: []};
    for (let i = 0; i < words.length;) {
      const name = words[i++];
      if (!Object.hasOwn(optionWords, name)) throw new Error(`unknown option ${name}`);
      const given = take(name, optionWords[name], words.slice(i));
      i += given.length;
      if (name === 'swap') options.swaps.push(given.map((word) => (word === 'all' ? word : this.#colour(word).hex)));
      else options[name] = given.length === 0 ? true : given.length === 1 ? given[0] : given;
    }
    return options;
  }

  #colour(word) { return readColour(word, this.recipes.colours); }
  #id() { return `i${this.ids++}`; }

  // A colour or gradient as an attribute, and what has to stand before the element that uses it.
  #paint(attribute, word) {
    if (word === 'none') return {before: '', attribute: ` ${attribute}="none"`};
    const [, kind, text] = /^(?:(halo|side):)?(.*)$/.exec(word);
    const ball = text.includes('>>');
    const stops = text.split(/>>?/).map((stop) => stop.split('@'));
    if (stops.length === 1) {
      const {hex, opacity} = this.#colour(text);
      const faded = opacity < 1 ? ` ${attribute}-opacity="${opacity}"` : '';
      return {before: '', attribute: ` ${attribute}="${hex}"${faded}`};
    }
    const id = this.#id();
    const marks = stops.map(([stop, place], i) => {
      const {hex, opacity} = this.#colour(stop);
      const offset = place ? place / 100 : +(i / (stops.length - 1)).toFixed(3);
      return `<stop offset="${offset}" stop-color="${hex}" stop-opacity="${opacity}"/>`;
    }).join('');
    const before = kind === 'halo' ? `<radialGradient id="${id}">${marks}</radialGradient>`
      : ball ? `<radialGradient id="${id}" cx=".5" cy=".28" r=".78">${marks}</radialGradient>`
      : `<linearGradient id="${id}"${kind === 'side' ? '' : ' x2="0" y2="1"'}>${marks}</linearGradient>`;
    return {before, attribute: ` ${attribute}="url(#${id})"`};
  }

  #transform(centre, o) {
    const around = o.at ? pair(o.at) : centre;
    let text = o.move ? `translate(${pair(o.move).join(' ')}) ` : '';
    if (o.turn || o.flip || o.scale) {
      text += `translate(${around.join(' ')}) `;
      if (o.turn) text += `rotate(${o.turn}) `;
      if (o.flip) text += `scale(${o.flip.includes('x') ? -1 : 1} ${o.flip.includes('y') ? -1 : 1}) `;
      if (o.scale) text += `scale(${pair(o.scale).join(' ')}) `;
      text += `translate(${around.map((value) => -value).join(' ')})`;
    }
    return text.trim();
  }

  #outline(verb, given, o) {
    const {svg, centre, own = '', zoom = 1, open} = outlines[verb][1](...given, o, this.recipes);
    const fill = this.#paint('fill', open ? 'none' : o.fill ?? (o.edge ? 'none' : 'black'));
    let before = fill.before, attributes = fill.attribute;
    if (o.edge) {
      const edge = this.#paint('stroke', o.edge[0]);
      before += edge.before;
      attributes += `${edge.attribute} stroke-width="${o.edge[1] / zoom}" ` +
        `stroke-linejoin="round" stroke-linecap="${o.cap ?? 'round'}"`;
      if (o.dash) attributes += ` stroke-dasharray="${o.dash}"`;
    }
    const transform = `${this.#transform(centre, o)} ${own}`.trim();
    const markup = `${before}<${svg}${attributes}${transform ? ` transform="${transform}"` : ''}/>`;
    return this.#finish(markup, centre, {...o, turn: 0, flip: 0, scale: 0, move: 0});
  }

  // inside SHAPE, outside SHAPE: shows the lines below only there. mask SHAPE: as far as the shape's paint is opaque.
  #cut(verb, words, line, values) {
    const [kind, ...rest] = words;
    if (!outlines[kind]) throw new Error(`expected: ${verb} SHAPE`);
    const id = this.#id(), markup = this.draw(line.lines, values);
    const [given, options] = this.#read(kind, rest);
    if (verb === 'inside') {
      const {svg, centre, own = ''} = outlines[kind][1](...given, options, this.recipes);
      return `<clipPath id="${id}"><${svg} transform="${this.#transform(centre, options)} ${own}"/></clipPath>` +
        `<g clip-path="url(#${id})">${markup}</g>`;
    }
    const whole = '<rect x="-999" y="-999" width="2999" height="2999" fill="#ffffff"/>';
    const shape = verb === 'outside'
      ? whole + this.#outline(kind, given, {fill: 'black', ...options})
      : this.#outline(kind, given, {fill: 'white', ...options});
    return `<mask id="${id}" maskUnits="userSpaceOnUse" x="-999" y="-999" width="2999" height="2999">${shape}</mask>` +
      `<g mask="url(#${id})">${markup}</g>`;
  }

  #content(verb, given, options, line, values) {
    if (verb === 'group') return this.draw(line.lines, values);
    if (verb === 'pic') return this.#pic(given);
    if (verb === 'show') return this.#show(given);
    return this.#text(given, options);
  }

  #pic([name, x, y, size]) {
    const body = this.pictures[name]?.body;
    if (!body) throw new Error(`unknown picture ${name}`);
    const prefix = this.#id();
    // Inner shadows as cut-outs: the renderer aborts on sums of two pictures whose sizes it rounds differently.
    const safe = body.replace(/<(fe\w+)([^>]*)\/><feComposite in2="hardAlpha" k2="-1" k3="1" operator="arithmetic"\/>/g,
      '<$1 result="soft"$2/><feComposite in="hardAlpha" in2="soft" operator="out"/>');
    const own = safe.replace(/id="([^"]+)"/g, `id="${prefix}$1"`)
      .replace(/url\(#([^)]+)\)/g, `url(#${prefix}$1)`)
      .replace(/href="#([^"]+)"/g, `href="#${prefix}$1"`);
    return `<g transform="translate(${x - size / 2} ${y - size / 2}) scale(${size / 32})">${own}</g>`;
  }

  #show([name, x, y]) {
    const markup = this.inside(name);
    const {width, height} = this.recipes.pictures.get(name);
    return `<svg x="${x - width / 2}" y="${y - height / 2}" width="${width}" height="${height}" ` +
      `viewBox="0 0 ${width} ${height}">${markup}</svg>`;
  }

  #text([text, x, y, size], o) {
    const font = fonts[o.font ?? 'title'];
    if (!font) throw new Error(`unknown font ${o.font}`);
    const place = `x="${x}" y="${y}" ${font} font-size="${size}" text-anchor="${o.align ?? 'middle'}"`;
    const fill = this.#paint('fill', o.fill ?? 'white');
    if (!o.edge) return `${fill.before}<text ${place}${fill.attribute}>${escape(text)}</text>`;
    const edge = this.#paint('stroke', o.edge[0]);
    return `${fill.before}${edge.before}<text ${place} fill="none"${edge.attribute} ` +
      `stroke-width="${o.edge[1] * 2}" stroke-linejoin="round">${escape(text)}</text>` +
      `<text ${place}${fill.attribute}>${escape(text)}</text>`;
  }

  // Recolouring, place, blur, shadows and opacity, in this order. Shadows fall downwards whatever the turn.
  #finish(markup, centre, o) {
    if (o.swaps?.length || o.grey || o.pale) {
      markup = recolour(markup, {swaps: o.swaps, reach: +(o.reach ?? 32), grey: !!o.grey, pale: +(o.pale ?? 0)});
    }
    const transform = this.#transform(centre, o);
    if (transform) markup = `<g transform="${transform}">${markup}</g>`;
    let steps = o.blur ? `<feGaussianBlur stdDeviation="${o.blur}"/>` : '';
    for (const [name, down] of [['glow', 0], ['shadow', 1]]) {
      if (!o[name]) continue;
      const {hex, opacity} = this.#colour(o[name][0]), size = +o[name][1];
      steps += `<feDropShadow dx="0" dy="${down * size}" stdDeviation="${down ? size * 0.6 : size}" ` +
        `flood-color="${hex}" flood-opacity="${opacity}"/>`;
    }
    if (!steps && !o.fade) return markup;
    const id = steps && this.#id();
    const area = 'x="-50%" y="-50%" width="200%" height="200%"';
    return (steps ? `<filter id="${id}" ${area} color-interpolation-filters="sRGB">${steps}</filter>` : '') +
      `<g${steps ? ` filter="url(#${id})"` : ''}${o.fade ? ` opacity="${o.fade / 100}"` : ''}>${markup}</g>`;
  }
}
