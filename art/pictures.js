// Makes all pictures of the game from the recipes: node pictures.js BUILD_FOLDER
// Sheets and loose pictures go to BUILD_FOLDER/assets/hd-png, overviews and mock-ups to BUILD_FOLDER/art.
import {createHash} from 'node:crypto';
import {existsSync, mkdirSync, readFileSync, writeFileSync} from 'node:fs';
import {availableParallelism} from 'node:os';
import {join, resolve} from 'node:path';
import {Worker} from 'node:worker_threads';
import {mockups} from './mockups.js';
import {overviews} from './overview.js';
import {artFolder, openGallery} from './gallery.js';
import {mascotFiles} from './skeleton.js';

// What has to be written: a sheet with its frames, or one picture.
function listFiles(gallery, build) {
  const assets = join(build, 'assets/hd-png');
  const files = gallery.sheets().map(([sheet, rows]) => ({
    file: join(assets, sheet), result: join(assets, `${sheet}.png`), frames: rows.map(({name}) => ({name, svg: gallery.painter.picture(name)})),
  }));
  const picture = (file, svg) => files.push({file, result: file, svg});
  for (const {name} of gallery.loosePictures()) picture(join(assets, name), gallery.painter.picture(name));
  for (const [name, svg] of [...overviews(gallery), ...mockups(gallery)]) picture(join(build, 'art', `${name}.png`), svg);
  for (const [name, svg] of mascotFiles(gallery).pictures) picture(join(build, name), svg);
  return files;
}

// Renders the files on all cores, the largest first.
async function make(files) {
  const size = ({frames, svg}) => (svg ?? frames.map((frame) => frame.svg).join('')).length;
  const waiting = [...files].sort((a, b) => size(b) - size(a));
  const errors = [];
  const work = () => new Promise((done, fail) => {
    const worker = new Worker(join(artFolder, 'render.js'));
    const next = () => (waiting.length ? worker.postMessage(waiting.shift()) : worker.terminate().then(done));
    worker.on('message', ({error}) => {
      if (error) errors.push(error);
      next();
    });
    worker.on('error', fail);
    next();
  });
  await Promise.all(Array.from({length: Math.min(availableParallelism(), files.length)}, work));
  if (errors.length) throw new Error(errors.join('\n'));
}

async function main(folder) {
  if (!folder) throw new Error('usage: node pictures.js BUILD_FOLDER');
  const build = resolve(folder);
  const gallery = openGallery();
  const record = join(build, 'art/made.json');
  const made = existsSync(record) ? JSON.parse(readFileSync(record, 'utf8')) : {};
  const tools = readFileSync(join(artFolder, 'render.js')) + readFileSync(join(artFolder, 'package-lock.json'));
  const files = listFiles(gallery, build);
  const mark = (file) => createHash('sha256').update(tools).update(JSON.stringify(file)).digest('hex');
  const marks = Object.fromEntries(files.map((file) => [file.result, mark(file)]));
  const changed = files.filter(({result}) => made[result] !== marks[result] || !existsSync(result));
  await make(changed);
  mkdirSync(join(build, 'art'), {recursive: true});
  for (const [name, text] of mascotFiles(gallery).texts) writeFileSync(join(build, name), text);
  writeFileSync(record, JSON.stringify(marks, null, 1));
  writeFileSync(join(build, 'art/report.txt'), gallery.report());
  console.log(`${changed.length} of ${files.length} picture files made; ${gallery.summary()}`);
}

main(process.argv[2]).catch((error) => {
  console.error(error.message);
  process.exitCode = 1;
});
