// Plays screenshots.txt and lays its pictures side by side as art/game.webp: node tools/screenshots.mjs [PROGRAM]
// PROGRAM is a desktop program that is built already; without it ./play builds one.
import {execFileSync} from 'node:child_process';
import {existsSync, mkdtempSync, readFileSync, readdirSync, rmSync, writeFileSync} from 'node:fs';
import {tmpdir} from 'node:os';
import {join, resolve} from 'node:path';
import {fileURLToPath} from 'node:url';

const inProject = (path) => fileURLToPath(new URL(`../${path}`, import.meta.url));
const width = 450, height = 800, gap = 16;

function sideBySide(files) {
  const screens = files.map((file, i) => `<image transform="translate(${i * (width + gap)})" width="${width}" ` +
    `height="${height}" clip-path="url(#round)" href="data:image/png;base64,${readFileSync(file, 'base64')}"/>`);
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${files.length * (width + gap) - gap}" height="${height}">` +
    `<clipPath id="round"><rect width="${width}" height="${height}" rx="22"/></clipPath>${screens.join('')}</svg>`;
}

const words = process.argv.slice(2);
if (words.length > 1 || words[0]?.startsWith('-') || (words[0] && !existsSync(words[0]))) {
  console.error('node tools/screenshots.mjs [PROGRAM], a desktop program that is built already');
  process.exit(2);
}
const program = resolve(words[0] ?? inProject('play'));
const folder = mkdtempSync(join(tmpdir(), 'screenshots-'));
const run = (command, ...words) => execFileSync(command, words, {cwd: folder, stdio: 'inherit'});
try {
  run(program, '--size', `${2 * width}x${2 * height}`, '--script', inProject('tools/screenshots.txt'));
  const {render} = await import('../art/pixels.js');  // not sooner: the first build installs what it needs
  const shots = readdirSync(folder).filter((name) => name.endsWith('.png')).sort().map((name) => join(folder, name));
  writeFileSync(join(folder, 'all.png'), render(sideBySide(shots)).asPng());
  run('cwebp', '-quiet', '-q', '85', '-sharp_yuv', 'all.png', '-o', inProject('art/game.webp'));
} catch (error) {
  console.error(error.message);
  process.exitCode = 1;
} finally {
  rmSync(folder, {recursive: true});
}
