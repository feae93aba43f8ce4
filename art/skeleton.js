// The moving mascot: joints, pictures on them and animations, from mascot.txt. Writes what the game's skeleton reads.
import {readFileSync} from 'node:fs';
import {join, relative} from 'node:path';
import {artFolder} from './gallery.js';
import {RecipeError, readTree, split} from './recipe.js';

const unitsPerPoint = 10;  // the game shows the skeleton at a tenth of its size
const pixelsPerPoint = 3;  // and sometimes larger than the other pictures
const easeSteps = 6;

// What a line of an animation may move, and the value at rest.
const moves = {turn: 0, x: 0, y: 0, wide: 1, high: 1, fade: 100, picture: null};

class Skeleton {
  bones = new Map();
  slots = new Map();
  animations = new Map();

  constructor(file, known) {
    this.known = known;  // all pictures, by name
    for (const line of readTree(readFileSync(file, 'utf8'), file)) {
      const [kind, name, ...words] = split(line.text);
      if (kind === 'bone') this.#bone(line, name, words);
      else if (kind === 'slot') this.#slot(line, name, words);
      else if (kind === 'anim') this.animations.set(name, this.#animation(line, words));
      else throw new RecipeError(line, `unknown word ${kind}; a block begins with bone, slot or anim`);
    }
  }

  #bone(line, name, [parent, x, y]) {
    if (parent !== '-' && !this.bones.has(parent)) throw new RecipeError(line, `no bone ${parent} above this line`);
    this.bones.set(name, {parent: this.bones.get(parent), parentName: parent, x: +x, y: +y});
  }

  #slot(line, name, [bone, picture, x, y, ...options]) {
    if (!this.bones.has(bone)) throw new RecipeError(line, `unknown bone ${bone}`);
    this.#need(line, picture);
    const turn = options.includes('turn') ? +options[options.indexOf('turn') + 1] : 0;
    const place = {x: +x, y: +y, turn, flip: options.includes('flip') ? -1 : 1};
    this.slots.set(name, {bone, picture, ...place, pictures: new Set(picture === '-' ? [] : [picture])});
  }

  #need(line, picture) {
    if (picture !== '-' && !this.known.has(picture)) throw new RecipeError(line, `unknown picture ${picture}`);
  }

  #animation(line, [seconds, end]) {
    const tracks = line.lines.map((track) => {
      const [name, what, ...keys] = split(track.text);
      const ofSlot = what === 'picture' || what === 'fade';
      if (!Object.hasOwn(moves, what)) {
        throw new RecipeError(track, `cannot move ${what}; there are ${Object.keys(moves).join(', ')}`);
      }
      if (!(ofSlot ? this.slots : this.bones).has(name)) {
        throw new RecipeError(track, `unknown ${ofSlot ? 'slot' : 'bone'} ${name}`);
      }
      const read = keys.map((key) => {
        const [time, value] = key.split(':');
        return {time: +time, value: what === 'picture' ? value : +value};
      });
      const misplaced = ({time}, i) => !(time >= (read[i - 1]?.time ?? 0)) || time > +seconds;
      if (read.some(({value}) => Number.isNaN(value)) || read.some(misplaced)) {
        throw new RecipeError(track, `expected TIME:VALUE in order, up to ${seconds}`);
      }
      if (end === 'loop' && read.at(-1).value !== read[0].value) {
        throw new RecipeError(track, 'a loop must end as it begins');
      }
      if (what === 'picture') {
        read.forEach(({value}) => this.#need(track, value));
        read.filter(({value}) => value !== '-').forEach(({value}) => this.slots.get(name).pictures.add(value));
      }
      return {name, what, keys: read};
    });
    return {seconds: +seconds, tracks};
  }

  pictures() {
    return [...new Set([...this.slots.values()].flatMap(({pictures}) => [...pictures]))];
  }
}

// The value of a track: eased between its keys, pictures change at once.
function valueAt({what, keys}, time) {
  const next = keys.findIndex((key) => key.time > time);
  if (next === 0) return keys[0].value;
  if (next < 0 || what === 'picture') return keys.at(next < 0 ? -1 : next - 1).value;
  const from = keys[next - 1], to = keys[next];
  const part = (time - from.time) / (to.time - from.time);
  return from.value + (to.value - from.value) * part * part * (3 - 2 * part);
}

const find = (animation, name, what) => animation.tracks.find((track) => track.name === name && track.what === what);
const value = (animation, name, what, time) => {
  const track = find(animation, name, what);
  return track ? valueAt(track, time) : moves[what];
};

const round = (number) => +number.toFixed(3);

// The game moves evenly from key to key, so that an eased way becomes several keys.
function easedTimes(tracks) {
  const times = [...new Set(tracks.flatMap(({keys}) => keys.map(({time}) => time)))].sort((a, b) => a - b);
  const between = times.slice(1).flatMap((time, i) =>
    Array.from({length: easeSteps}, (_, k) => times[i] + ((time - times[i]) * (k + 1)) / easeSteps));
  return [times[0], ...between];
}

function gameAnimation(skeleton, animation) {
  const bones = {}, slots = {};
  const add = (into, name, key, whats, make) => {
    const tracks = whats.map((what) => find(animation, name, what)).filter(Boolean);
    if (!tracks.length) return;
    (into[name] ??= {})[key] = easedTimes(tracks).map((time) =>
      ({time: round(time), ...make((what) => value(animation, name, what, time))}));
  };
  for (const name of skeleton.bones.keys()) {
    add(bones, name, 'rotate', ['turn'], (at) => ({angle: round(at('turn'))}));
    add(bones, name, 'translate', ['x', 'y'], (at) =>
      ({x: round(at('x') * unitsPerPoint), y: round(at('y') * unitsPerPoint)}));
    add(bones, name, 'scale', ['wide', 'high'], (at) => ({x: round(at('wide')), y: round(at('high'))}));
  }
  for (const name of skeleton.slots.keys()) {
    add(slots, name, 'color', ['fade'], (at) =>
      ({color: `ffffff${Math.round(at('fade') * 2.55).toString(16).padStart(2, '0')}`}));
    const pictures = find(animation, name, 'picture');
    if (pictures) {
      (slots[name] ??= {}).attachment = pictures.keys.map(({time, value}) =>
        ({time, name: value === '-' ? null : value}));
    }
  }
  return {bones, slots};
}

function gameSkeleton(skeleton, {recipes}) {
  const scaled = ({x, y}) => ({x: x * unitsPerPoint, y: y * unitsPerPoint});
  const attachment = (slot, name) => {
    const {width, height} = recipes.pictures.get(name);
    return {
      ...scaled(slot), rotation: slot.turn, scaleX: slot.flip,
      width: width * unitsPerPoint, height: height * unitsPerPoint,
    };
  };
  return {
    bones: [...skeleton.bones].map(([name, bone]) =>
      ({name, ...(bone.parent && {parent: bone.parentName}), ...scaled(bone)})),
    slots: [...skeleton.slots].map(([name, {bone, picture}]) =>
      ({name, bone, ...(picture !== '-' && {attachment: picture})})),
    skins: {default: Object.fromEntries([...skeleton.slots].map(([name, slot]) =>
      [name, Object.fromEntries([...slot.pictures].map((picture) => [picture, attachment(slot, picture)]))]))},
    animations: Object.fromEntries([...skeleton.animations].map(([name, animation]) =>
      [name, gameAnimation(skeleton, animation)])),
  };
}

// One page with all pictures of the skeleton, as {svg, atlas}: the atlas tells their places in pixels.
function skeletonPage(skeleton, {painter, recipes}, pictureFile) {
  const pageWidth = 170, gap = 2;
  const names = skeleton.pictures().sort((a, b) => recipes.pictures.get(b).height - recipes.pictures.get(a).height);
  let x = gap, y = gap, row = 0, markup = '', atlas = `${pictureFile}\n`;
  for (const name of names) {
    const {width, height} = recipes.pictures.get(name);
    if (x + width + gap > pageWidth) [x, y, row] = [gap, y + row + gap, 0];
    markup += `<svg x="${x}" y="${y}" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}">` +
      `${painter.inside(name)}</svg>`;
    atlas += `${name}\n  xy: ${x * pixelsPerPoint}, ${y * pixelsPerPoint}\n` +
      `  size: ${width * pixelsPerPoint}, ${height * pixelsPerPoint}\n`;
    x += width + gap;
    row = Math.max(row, height);
  }
  return {svg: painter.svg(pageWidth, y + row + gap, markup, pixelsPerPoint), atlas};
}

function pose(skeleton, animation, time, {painter, recipes}) {
  const places = new Map();
  const at = (name, what) => value(animation, name, what, time);
  for (const [name, {parentName, x, y}] of skeleton.bones) {
    places.set(name, `${places.get(parentName) ?? ''}translate(${x + at(name, 'x')} ${-y - at(name, 'y')}) ` +
      `rotate(${-at(name, 'turn')}) scale(${at(name, 'wide')} ${at(name, 'high')}) `);
  }
  return [...skeleton.slots].map(([name, slot]) => {
    const picture = at(name, 'picture') ?? slot.picture;
    if (picture === '-') return '';
    const {width, height} = recipes.pictures.get(picture);
    return `<g opacity="${at(name, 'fade') / 100}" transform="${places.get(slot.bone)}` +
      `translate(${slot.x} ${-slot.y}) rotate(${-slot.turn}) scale(${slot.flip} 1)">` +
      `<svg x="${-width / 2}" y="${-height / 2}" width="${width}" height="${height}" ` +
      `viewBox="0 0 ${width} ${height}">${painter.inside(picture)}</svg></g>`;
  }).join('');
}

// A page to look at: each animation as a row of poses.
function poses(skeleton, gallery, columns = 10) {
  const width = 104, height = 150, {painter} = gallery;
  let markup = '';
  [...skeleton.animations].forEach(([name, animation], row) => {
    for (let column = 0; column < columns; column++) {
      const time = (animation.seconds * column) / columns;
      markup += `<g transform="translate(${column * width + 46} ${row * height + 136})">` +
        `${pose(skeleton, animation, time, gallery)}</g>` +
        painter.draw(readTree(`text "${column ? '' : `${name} `}${round(time)} s" ` +
          `${column * width + 50} ${row * height + 147} 8 font body fill navy`, 'poses'));
    }
  });
  const full = [columns * width, skeleton.animations.size * height];
  return painter.svg(...full, `<rect width="${full[0]}" height="${full[1]}" fill="#cfe6ff"/>${markup}`, 1.5);
}

// What the build holds of the mascot, as [name, SVG] and [name, text]: the game's files and a page of poses.
export function mascotFiles(gallery) {
  const skeleton = new Skeleton(relative(process.cwd(), join(artFolder, 'mascot.txt')), gallery.recipes.pictures);
  const file = 'assets/hd-png/SpineAnimation/vippi/Final-Vippa';
  const {svg, atlas} = skeletonPage(skeleton, gallery, 'Final-Vippa.png');
  return {
    pictures: [[`${file}.png`, svg], ['art/mascot.png', poses(skeleton, gallery)]],
    texts: [[`${file}.atlas`, atlas], [`${file}.json`, JSON.stringify(gameSkeleton(skeleton, gallery))]],
  };
}
