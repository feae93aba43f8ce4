// Makes all sounds and music of the game from the scores: node sounds.js BUILD_FOLDER
// The files go to BUILD_FOLDER/assets/hd-png; only what changed is made again.
import {createHash} from 'node:crypto';
import {copyFileSync, existsSync, mkdirSync, readFileSync, readdirSync, writeFileSync} from 'node:fs';
import {dirname, join, relative} from 'node:path';
import {artFolder, buildFolder, readList} from './gallery.js';
import {RecipeError} from './recipe.js';
import {readScore} from './score.js';
import {makeEffects, makeMusic} from './synth.js';

const folders = {sound: 'sound_effects_android', music: 'music_android'};

function readScores() {
  const folder = relative(process.cwd(), join(artFolder, 'scores'));
  return readdirSync(folder).filter((name) => name.endsWith('.txt')).sort()
    .flatMap((name) => readScore(readFileSync(join(folder, name), 'utf8'), join(folder, name)));
}

// The sounds that the list wants: each from its score, or a copy of another one's file.
function sortOut(rows, scores) {
  const listed = new Set(rows.map(({kind, name}) => `${kind} ${name}`));
  const stray = scores.filter(({kind, name}) => !listed.has(`${kind} ${name}`));
  const complaints = stray.map(({kind, name, line}) => new RecipeError(line, `assets.tsv has no ${kind} ${name}`));
  if (complaints.length) throw new Error(complaints.map(({message}) => message).join('\n'));
  const written = new Set(scores.map(({name}) => name));
  const others = rows.filter(({name, idea}) => !written.has(name) && !idea.startsWith('none'));
  const model = ({idea}) => /^same file as (\S+)/.exec(idea)?.[1];
  return {copies: others.filter(model).map((row) => [row, model(row)]), missing: others.filter((row) => !model(row))};
}

async function main(build) {
  const rows = readList(join(artFolder, 'assets.tsv')).filter(({kind}) => kind in folders), scores = readScores();
  const {copies, missing} = sortOut(rows, scores);
  const fileOf = ({kind, name}) => join(build, 'assets/hd-png', folders[kind], `${name}.ogg`);
  for (const row of rows) mkdirSync(dirname(fileOf(row)), {recursive: true});

  const work = join(build, 'art/sounds'), record = join(work, 'made.json');
  mkdirSync(work, {recursive: true});
  const made = existsSync(record) ? JSON.parse(readFileSync(record, 'utf8')) : {};
  const tools = readFileSync(join(artFolder, 'synth.js')) + readFileSync(join(artFolder, 'midi.js'));
  const mark = ({line, ...score}) => createHash('sha256').update(tools).update(JSON.stringify(score)).digest('hex');
  const marks = Object.fromEntries(scores.map((score) => [fileOf(score), mark(score)]));
  const changed = scores.filter((score) => made[fileOf(score)] !== marks[fileOf(score)] || !existsSync(fileOf(score)));
  const effects = changed.filter(({kind}) => kind === 'sound'), music = changed.filter(({kind}) => kind === 'music');
  await Promise.all([
    effects.length && makeEffects(effects, work, fileOf),
    ...music.map((piece) => makeMusic(piece, work, fileOf(piece))),
  ]);
  for (const [row, model] of copies) copyFileSync(fileOf({...row, name: model}), fileOf(row));
  writeFileSync(record, JSON.stringify(marks, null, 1));
  const silent = missing.length ? `; without a score and silent: ${missing.map(({name}) => name).join(', ')}` : '';
  console.log(`${changed.length} of ${scores.length} sounds made${silent}`);
}

main(buildFolder()).catch((error) => {
  console.error(error.message);
  process.exitCode = 1;
});
