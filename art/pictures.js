// Makes all pictures of the game from the recipes: node pictures.js BUILD_FOLDER
// Sheets and loose pictures go to BUILD_FOLDER/assets/hd-png, overviews to BUILD_FOLDER/art.
import {fork} from 'node:child_process';
import {createHash} from 'node:crypto';
import {existsSync, mkdirSync, readFileSync, writeFileSync} from 'node:fs';
import {join} from 'node:path';
import {overviews} from './overview.js';
import {artFolder, buildFolder, openGallery, workers} from './gallery.js';
import {mascotFiles} from './skeleton.js';

// What has to be written: a sheet with its frames, or one picture.
function listFiles(gallery, build) {
  const assets = join(build, 'assets/hd-png');
  const files = gallery.sheets().map(([sheet, rows]) => ({
    file: join(assets, sheet),
    result: join(assets, `${sheet}.png`),
    frames: rows.map(({name}) => ({name, svg: gallery.painter.picture(name)})),
  }));
  const picture = (file, svg) => files.push({file, result: file, svg});
  for (const {name} of gallery.loosePictures()) picture(join(assets, name), gallery.painter.picture(name));
  for (const [name, svg] of overviews(gallery)) picture(join(build, 'art', `${name}.png`), svg);
  for (const [name, svg] of mascotFiles(gallery).pictures) picture(join(build, name), svg);
  return files;
}

// Renders the files on all cores, the largest first. Processes and not threads: the renderer aborts on some faults, and
// then `tell` names the picture that it was at.
async function make(files, tell) {
  const size = ({frames, svg}) => (svg ?? frames.map((frame) => frame.svg).join('')).length;
  const waiting = [...files].sort((a, b) => size(b) - size(a));
  const errors = [];
  const work = () => new Promise((done) => {
    const renderer = fork(join(artFolder, 'render.js'));
    let drawing = '';
    const next = () => {
      drawing = '';
      if (waiting.length) renderer.send(waiting.shift());
      else renderer.disconnect();
    };
    renderer.on('message', (message) => {
      if (message.drawing) drawing = message.drawing;
      else next();
      if (message.error) errors.push(message.error);
    });
    renderer.on('exit', () => {
      if (drawing) errors.push(`${tell(drawing)}: the renderer gave up`);
      done();
    });
    next();
  });
  await Promise.all(Array.from({length: Math.min(workers, files.length)}, work));
  if (errors.length) throw new Error(errors.join('\n'));
}

async function main(build) {
  const gallery = openGallery();
  const record = join(build, 'art/made.json');
  const made = existsSync(record) ? JSON.parse(readFileSync(record, 'utf8')) : {};
  const tools = readFileSync(join(artFolder, 'render.js')) + readFileSync(join(artFolder, 'package-lock.json'));
  const files = listFiles(gallery, build);
  const inBuild = (text) => text.replaceAll(build, '');  // a build folder may be moved or copied
  const mark = (file) => createHash('sha256').update(tools).update(inBuild(JSON.stringify(file))).digest('hex');
  const marks = Object.fromEntries(files.map((file) => [inBuild(file.result), mark(file)]));
  const changed = files.filter(({result}) => made[inBuild(result)] !== marks[inBuild(result)] || !existsSync(result));
  await make(changed, (name) => gallery.placeOf(name));
  mkdirSync(join(build, 'art'), {recursive: true});
  for (const [name, text] of mascotFiles(gallery).texts) writeFileSync(join(build, name), text);
  writeFileSync(record, JSON.stringify(marks, null, 1));
  writeFileSync(join(build, 'art/report.txt'), gallery.report());
  console.log(`${changed.length} of ${files.length} picture files made; ${gallery.summary()}`);
}

main(buildFolder()).catch((error) => {
  console.error(error.message);
  process.exitCode = 1;
});
