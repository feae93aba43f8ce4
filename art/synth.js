// Renders the scores: instruments through the synthesizer, noises, cuts and loudness through the sound editor.
import {execFile} from 'node:child_process';
import {existsSync, rmSync, writeFileSync} from 'node:fs';
import {join} from 'node:path';
import {promisify} from 'node:util';
import {workers} from './gallery.js';
import {MidiTrack, drumChannel, instruments} from './midi.js';
import {RecipeError} from './recipe.js';
import {beatsPerBar} from './score.js';

// The font that many systems have by default is not free to ship sounds from; this one is.
const soundFont = '/usr/share/sounds/sf3/MuseScore_General_Lite.sf3';
const rate = 44100;
const run = promisify(execFile);

async function sox(...words) {
  const {stderr} = await run('sox', ['-V1', ...words.flat().map(String)]);
  if (stderr) throw new Error(`sox: ${stderr}`);
}

async function play(track, file) {
  if (!existsSync(soundFont)) throw new Error(`there is no ${soundFont}: install musescore-general-soundfont-small`);
  writeFileSync(`${file}.mid`, track.bytes());
  const room = [
    'synth.reverb.room-size=0.45', 'synth.reverb.damp=0.3', 'synth.reverb.level=0.7',
    'synth.polyphony=512', 'synth.dynamic-sample-loading=1',
  ];
  await run('fluidsynth', ['-niq', '-C', '0', '-r', rate, '-g', '0.5', ...room.flatMap((word) => ['-o', word]),
    '-F', `${file}.wav`, soundFont, `${file}.mid`]);
}

const melodicChannels = () =>
  Array.from({length: 16}, (_, channel) => channel).filter((channel) => channel !== drumChannel);

// ---- sounds

const gap = 2;  // seconds between two sounds of the long score

// Plays the voices from `start` on. Each has a channel of its own, so that it can glide alone.
function playVoices(track, sound, start, rounds) {
  const channels = melodicChannels();
  for (const voice of sound.voices.filter(({instrument}) => instrument)) {
    const channel = voice.instrument === 'drum' ? drumChannel : channels.shift();
    if (channel === undefined) throw new RecipeError(sound.line, `sound ${sound.name} has too many voices`);
    track.program(start - 0.05, channel, instruments[voice.instrument]);
    track.control(start - 0.05, channel, 91, 30);
    for (let round = 0; round < rounds; round++) {
      for (const note of voice.notes) {
        const offset = voice.at + note.at, time = start + round * sound.seconds + offset;
        const length = note.length || Math.max(0.05, sound.seconds - offset);
        if (voice.slide || voice.scoop) glide(track, channel, time, length, voice);
        for (const key of note.keys) track.note(time, channel, key, voice.loud, length);
      }
    }
  }
}

// From `scoop` semitones below quickly up to the note, as singers do, or steadily on to `slide` semitones away.
function glide(track, channel, time, length, {slide, scoop}) {
  const steps = 24;
  for (let i = 0; i <= steps; i++) {
    const part = i / steps;
    track.bend(time + part * length * 0.95, channel, slide * part - scoop * Math.max(0, 1 - (part * length) / 0.09));
  }
}

// An input of the sound editor that another one makes; `nothing` begins one that is not cut from a file.
const nothing = ['-n', '-r', rate, '-c', 1, '-p'];
const madeBy = (...words) =>
  `|sox -V1 ${words.flat().map((word) => `'${String(word).replaceAll("'", "'\\''")}'`).join(' ')}`;

// The sound editor's command for one burst of noise or one tone, as an input of another command. Struck ones ring
// out; those that rise first fall again as evenly.
function madeInput(voice, burst, lead) {
  const length = voice.for, skip = burst * 0.37;  // each burst is another piece of the noise
  const band = ['highpass', voice.from, 'lowpass', voice.to];
  const sweep = voice.slide ? ['bend', `0,${voice.slide * 100},${length}`] : [];
  const source = voice.made === 'noise'
    ? ['synth', length + skip, 'whitenoise', 'trim', skip, ...band, ...band, ...sweep]
    : ['synth', length, voice.made, `${voice.from}/${voice.to}`];
  const ringOut = ['fade', 't', 0.001, length, length - 0.002];
  const shape = voice.rise
    ? ['fade', 'h', voice.rise, length, length - voice.rise]
    : [ringOut, ringOut, ringOut].flat();
  const delay = voice.at + burst * voice.every + lead;
  return ['-v', voice.loud / 100, madeBy(nothing, source, 'gain', '-n', shape, 'pad', delay)];
}

// Cuts off the silence in front of what is louder than `level`.
const fromFirst = (level) => ['silence', 1, '1s', level];

// Sounds start at once and end without a click; loops are the second of two rounds, in which the first still rings.
async function finishSound(sound, start, score, file) {
  const rounds = sound.loops ? 2 : 1, length = sound.seconds - sound.lead;
  const whole = sound.seconds * rounds + 0.3;
  const inputs = [madeBy(nothing, 'trim', 0, whole)];  // makes the mix long enough
  if (sound.voices.some(({instrument}) => instrument)) {
    inputs.push('-v', 1, madeBy(score, '-p', 'trim', start, whole, 'remix', '-', 'gain', '-n'));
  }
  for (const voice of sound.voices.filter(({made}) => made)) {
    for (let round = 0; round < rounds; round++) {
      for (let burst = 0; burst < voice.times; burst++) inputs.push(...madeInput(voice, burst, round * sound.seconds));
    }
  }
  const cut = sound.loops
    ? ['trim', sound.seconds, length]
    : [...fromFirst('0.2%'), 'pad', 0, sound.seconds, 'trim', 0, length];
  const fade = ['fade', 'h', 0.002, length, sound.loops ? 0.002 : Math.min(0.25, length * 0.4)];
  await sox('-m', inputs, '-C', 3, '-c', 1, file, 'gain', -6, cut, fade,
    sound.backwards ? ['reverse', ...fromFirst('3%')] : [], 'gain', '-n', sound.peak,
    sound.lead ? ['pad', sound.lead] : []);
}

// Plays all sounds in one long score, which is many times faster than one after the other, and cuts it.
// `work` is a folder for what lies between; `fileOf` names the file of a sound.
export async function makeEffects(sounds, work, fileOf) {
  const track = new MidiTrack(), starts = new Map();
  let time = gap;
  for (const sound of sounds) {
    starts.set(sound, time);
    playVoices(track, sound, time, sound.loops ? 2 : 1);
    time += sound.seconds * (sound.loops ? 2 : 1) + gap;
  }
  track.control(time, 0, 120, 0);
  const score = join(work, 'effects');
  await play(track, score);
  await inParallel(sounds, (sound) => finishSound(sound, starts.get(sound), `${score}.wav`, fileOf(sound)));
  rmSync(`${score}.wav`);
}

async function inParallel(items, work) {
  const waiting = [...items];
  await Promise.all(Array.from({length: workers}, async () => {
    while (waiting.length) await work(waiting.shift());
  }));
}

// ---- music

// The key of that pitch in the octave that begins with the key `lowest`.
const lift = (pitch, lowest) => lowest + ((((pitch - lowest) % 12) + 12) % 12);
const lowestBass = 28, lowestChord = 55;

function bassKey({root, tones, bass}, sign) {
  const key = lift(bass, lowestBass);
  return {1: key, 3: lift(root + tones[1], key), 5: lift(root + tones[2], key), 8: key + 12}[sign];
}

// What a step of a pattern plays: the keys, and for how many of its beats they are held.
const patterns = {
  drum: ({key}) => ({keys: [key], beats: 0.1}),
  // Chord tones stay in one octave, so that neighbouring chords move little.
  chords: ({above}, chord, step) =>
    ({keys: chord.tones.map((tone) => lift(chord.root + tone, above || lowestChord)), beats: step.beats * 0.95}),
  bass: (part, chord, step) => ({keys: [bassKey(chord, step.sign)], beats: Math.min(1, step.beats) * 0.9}),
};

function playPart(track, piece, part, channel, start) {
  const secondsPerBeat = 60 / piece.tempo, end = piece.chords.length * beatsPerBar;
  // Off-beat quavers come a little late when the piece swings.
  const swing = (beat) => (Math.abs((beat % 1) - 0.5) < 0.01 ? beat + (piece.swing - 50) / 100 : beat);
  const play = (beat, {keys, beats}, loud) => {
    for (const key of keys) {
      track.note(start + swing(beat) * secondsPerBeat, channel, key, loud, (part.hold || beats) * secondsPerBeat);
    }
  };
  if (part.verb === 'tune') {
    for (const {beat, beats, keys} of part.notes) {
      const accent = beat % beatsPerBar === 0 ? 1.08 : beat % 1 ? 0.88 : 1;
      play(beat, {keys, beats: beats * 0.92}, part.loud * accent);
    }
    return;
  }
  const chordAt = (beat) => {
    const bar = piece.chords[Math.floor(beat / beatsPerBar)];
    return bar[Math.floor(((beat % beatsPerBar) / beatsPerBar) * bar.length)];
  };
  for (let first = 0; first < end; first += part.length) {
    for (const step of part.steps.filter(({beat}) => first + beat < end)) {
      const beat = first + step.beat;
      play(beat, patterns[part.verb](part, chordAt(beat), step), part.loud * (step.sign === 'X' ? 1.25 : 1));
    }
  }
}

// Plays the piece twice and keeps the second round: the echo of the end then lies under the beginning, without a seam.
export async function makeMusic(piece, work, file) {
  const track = new MidiTrack(), lead = 0.5;
  const seconds = (piece.chords.length * beatsPerBar * 60) / piece.tempo;
  const channels = melodicChannels();
  for (const part of piece.parts) {
    const channel = part.verb === 'drum' ? drumChannel : channels.shift();
    if (channel === undefined) throw new RecipeError(piece.line, `music ${piece.name} has too many parts`);
    track.program(0, channel, instruments[part.instrument]);
    track.control(0, channel, 10, 64 + Math.round(part.pan * 0.63));
    track.control(0, channel, 91, Math.round(part.echo * 1.27));
    for (const round of [0, 1]) playPart(track, piece, part, channel, lead + round * seconds);
  }
  const score = join(work, piece.name);
  await play(track, score);
  // Cut a little before the beat, so that the first strike is whole.
  const even = ['gain', '-n', -3, 'compand', '0.02,0.25', '6:-60,-60,-24,-18,-12,-10,0,-5', 0, -20, 0.02];
  const cut = ['trim', lead + seconds - 0.008, seconds];
  await sox(`${score}.wav`, '-C', 3, file, piece.parts.length ? [even, cut, 'gain', '-n', -5].flat() : cut);
  rmSync(`${score}.wav`);
}
