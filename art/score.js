// Reads the scores: sounds of a few voices, and pieces of music over a row of chords.
import {drums, instruments} from './midi.js';
import {RecipeError, eachValue, fillIn, readTree, split} from './recipe.js';

const naturals = {C: 0, D: 2, E: 4, F: 5, G: 7, A: 9, B: 11};
const pentatonic = [0, 2, 4, 7, 9];
const chordTones = {
  '': [0, 4, 7], m: [0, 3, 7], sus: [0, 5, 7],
  6: [0, 4, 7, 9], 7: [0, 4, 7, 10], m7: [0, 3, 7, 10], maj7: [0, 4, 7, 11],
};

const signs = {'#': 1, b: -1, '': 0};

// "F#5" is a MIDI key; "p7" the seventh note of C major pentatonic, counted from C4.
function readKey(word) {
  const note = /^([A-G])([#b]?)(\d)$/.exec(word);
  if (note) return naturals[note[1]] + signs[note[2]] + 12 * (+note[3] + 1);
  const step = /^p(-?\d+)$/.exec(word);
  if (!step) throw new Error(`unknown note ${word}`);
  const index = step[1] - 1;
  return 60 + 12 * Math.floor(index / 5) + pentatonic[((index % 5) + 5) % 5];
}

// "Am7/G" as the pitch classes of its tones and of its bass.
function readChord(word) {
  const match = /^([A-G])([#b]?)([^/]*)(?:\/([A-G])([#b]?))?$/.exec(word);
  const tones = match && chordTones[match[3]];
  if (!tones) throw new Error(`unknown chord ${word}`);
  const root = naturals[match[1]] + signs[match[2]];
  return {root, tones, bass: match[4] ? naturals[match[4]] + signs[match[5]] : root};
}

// Separates `keyword value` pairs, which may stand anywhere, from the other words.
function readOptions(words, standard) {
  const options = {...standard}, rest = [];
  for (let i = 0; i < words.length; i++) {
    if (!Object.hasOwn(standard, words[i])) {
      rest.push(words[i]);
      continue;
    }
    const name = words[i], value = words[++i];
    options[name] = Number(value);
    if (Number.isNaN(options[name])) throw new Error(`${name} needs a number`);
  }
  return {options, rest};
}

// A line with what is indented below it, as words.
const wordsOf = (line, values) => [line, ...line.lines].flatMap((part) => split(fillIn(part, values)));

// ---- sounds

const playedOptions = {at: 0, every: 0, ending: 0, times: 1, hold: NaN, loud: 80, slide: 0, scoop: 0};
const madeOptions = {at: 0, every: 0, times: 1, for: 0.2, rise: 0, loud: 80, slide: 0};
const waves = ['sine', 'triangle', 'square'];

function readVoice(words) {
  const [verb, ...others] = words;
  if (verb === 'noise' || waves.includes(verb)) {
    const {options, rest} = readOptions(others, madeOptions);
    const range = /^(\d+)-(\d+)$/.exec(rest[0]);
    if (!range || rest.length > 1) throw new Error(`expected: ${verb} LOW-HIGH in hertz`);
    return {made: verb, from: +range[1], to: +range[2], ...options};
  }
  if (verb !== 'drum' && !Object.hasOwn(instruments, verb)) throw new Error(`unknown instrument ${verb}`);
  const {options, rest} = readOptions(others, playedOptions);
  if (!rest.length) throw new Error(`${verb} has nothing to play`);
  const row = rest.flatMap((word) => word.split(','))
    .map((word) => readNote(word, verb === 'drum' ? readDrum : readKey));
  const notes = Array(options.times).fill(row).flat();
  // The steps grow evenly from `every` to `ending`, as a wheel slows down.
  const growth = options.ending ? (options.ending / options.every) ** (1 / (notes.length - 2)) : 1;
  let start = 0, step = options.every;
  const timed = notes.map(({keys, units}) => {
    const note = {keys, at: start, length: options.hold * units};
    start += step * units;
    step *= growth;
    return note;
  });
  const {at, loud, slide, scoop} = options;
  return {instrument: verb, notes: timed, at, loud, slide, scoop};
}

// "C5+E5/1.5": keys that sound together and how many steps they take; "-" is a rest.
function readNote(word, read) {
  const [keys, units = '1'] = word.split('/');
  if (!(+units > 0)) throw new Error(`${word} has no length`);
  return {keys: keys === '-' ? [] : keys.split('+').map(read), units: +units};
}

function readDrum(word) {
  if (!Object.hasOwn(drums, word)) throw new Error(`unknown drum ${word}`);
  return drums[word];
}

const soundOptions = {peak: -4, lead: 0};

function readSound(line, sounds) {
  const words = split(line.text), start = words.indexOf('for');
  const [, name, seconds, ...others] = start < 0 ? words : words.slice(0, start);
  for (const values of eachValue(line, start < 0 ? [] : words.slice(start))) {
    const full = fillIn({...line, text: name}, values);
    if (sounds.has(full)) throw new RecipeError(line, `sound ${full} is there already`);
    const {options, rest} = readOptions(others, soundOptions);
    const sound = {
      kind: 'sound', name: full, line, seconds: +seconds, ...options, loops: false, backwards: false, voices: [],
    };
    if (!(sound.seconds > 0)) throw new RecipeError(line, 'expected: sound NAME SECONDS');
    for (const word of rest) {
      if (word !== 'loops' && word !== 'backwards') throw new RecipeError(line, `unknown word ${word}`);
      sound[word] = true;
    }
    for (const voice of line.lines) sound.voices.push(...at(voice, () => readVoices(wordsOf(voice, values), sounds)));
    sounds.set(full, sound);
  }
}

// `as NAME` takes over the voices of a sound further up, `up` semitones higher.
function readVoices(words, sounds) {
  if (words[0] !== 'as') return [readVoice(words)];
  const {options, rest} = readOptions(words.slice(1), {at: 0, up: 0, loud: 100});
  const model = sounds.get(rest[0]);
  if (!model) throw new Error(`no sound ${rest[0]} above this line`);
  return model.voices.map((voice) => ({
    ...voice,
    at: voice.at + options.at,
    loud: (voice.loud * options.loud) / 100,
    ...(voice.notes && voice.instrument !== 'drum' && {
      notes: voice.notes.map((note) => ({...note, keys: note.keys.map((key) => key + options.up)})),
    }),
  }));
}

// Errors inside `read` tell the line.
function at(line, read) {
  try {
    return read();
  } catch (error) {
    throw error instanceof RecipeError ? error : new RecipeError(line, error.message);
  }
}

// ---- music

export const beatsPerBar = 4;
const partOptions = {loud: 70, pan: 0, hold: NaN, above: 0, echo: 40};

// Bars between "|"; a bar line at the end closes the last bar and opens none.
function readBars(words) {
  const bars = words.join(' ').split('|').map((bar) => bar.trim());
  return bars.at(-1) === '' ? bars.slice(0, -1) : bars;
}

// "C5/1.5 E5 -/.5": notes with their beats, 1 where none are told; "-" alone is an empty bar.
function readTune(bars) {
  let beat = 0;
  return bars.flatMap((bar, index) => {
    const notes = (bar === '-' ? `-/${beatsPerBar}` : bar).split(/\s+/).map((word) => {
      const {keys, units} = readNote(word, readKey);
      beat += units;
      return {keys, beat: beat - units, beats: units};
    });
    if (Math.abs(beat - (index + 1) * beatsPerBar) > 0.001) {
      throw new Error(`bar ${index + 1} ("${bar}") holds ${beat - index * beatsPerBar} beats`);
    }
    return notes;
  });
}

// "x..x" or "1..5": what happens on each of equal steps; x is struck, X louder, a digit is a tone of the chord.
function readPattern(bars, signs) {
  const beats = bars.flatMap((bar, index) => {
    const steps = [...bar.replaceAll(' ', '')];
    return steps.map((sign, step) => {
      if (!signs.includes(sign)) throw new Error(`"${sign}" is no sign of a pattern; there are ${signs}`);
      return {beat: (index + step / steps.length) * beatsPerBar, sign};
    });
  });
  const length = bars.length * beatsPerBar;
  const struck = beats.filter(({sign}) => sign !== '.');
  return {length, steps: struck.map((step, i) => ({...step, beats: (struck[i + 1]?.beat ?? length) - step.beat}))};
}

// One part, or as many as instruments are joined by "+".
function readParts(line, bars) {
  const [verb, ...others] = wordsOf(line, {});
  const {options, rest: [names, ...content]} = readOptions(others, partOptions);
  const ours = readBars(content);
  if (verb === 'drum') return [{verb, key: readDrum(names), ...options, ...readPattern(ours, '.xX')}];
  if (!Object.hasOwn(partReaders, verb)) throw new Error(`unknown part ${verb}; there are tune, chords, bass and drum`);
  return names.split('+').map((instrument) => {
    if (!Object.hasOwn(instruments, instrument)) throw new Error(`unknown instrument ${instrument}`);
    return {verb, instrument, ...options, ...partReaders[verb](ours, bars)};
  });
}

const partReaders = {
  tune: (ours, bars) => {
    if (ours.length !== bars) throw new Error(`${ours.length} bars of tune over ${bars} bars of harmony`);
    return {notes: readTune(ours)};
  },
  chords: (ours) => readPattern(ours, '.xX'),
  bass: (ours) => readPattern(ours, '.1358'),
};

function readMusic(line) {
  const [, name, ...others] = split(line.text);
  const {options, rest} = readOptions(others, {swing: 50});
  const tempo = +rest[0];
  if (!(tempo > 0)) throw new RecipeError(line, 'expected: music NAME BEATS-A-MINUTE');
  const [harmony, ...parts] = line.lines;
  if (!harmony?.text.startsWith('harmony')) throw new RecipeError(line, 'music begins with its harmony');
  const chords = at(harmony, () =>
    readBars(wordsOf(harmony, {}).slice(1)).map((bar) => bar.split(/\s+/).map(readChord)));
  return {
    kind: 'music', name, line, tempo, ...options, chords,
    parts: parts.flatMap((part) => at(part, () => readParts(part, chords.length))),
  };
}

// All sounds and pieces of music of one score text.
export function readScore(text, file) {
  const sounds = new Map(), music = [];
  for (const line of readTree(text, file)) {
    const [kind] = split(line.text);
    if (kind === 'sound') readSound(line, sounds);
    else if (kind === 'music') music.push(at(line, () => readMusic(line)));
    else throw new RecipeError(line, `unknown word ${kind}; a block begins with sound or music`);
  }
  return [...sounds.values(), ...music];
}
