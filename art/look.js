import {mkdirSync, writeFileSync} from 'node:fs';
import {basename, dirname, join, relative} from 'node:path';
import {artFolder, openGallery} from './gallery.js';
import {pages} from './overview.js';
import {render} from './pixels.js';

const usage = `node look.js PATTERN [SCALE] [FILE.png] draws some pictures large on one page.
PATTERN is a regular expression on the names; what has a recipe in a file of that name is shown as well.`;

const standard = relative(process.cwd(), join(artFolder, '../build/look.png'));
const [pattern = '--help', scale = '2', file = standard, ...more] = process.argv.slice(2);
if (pattern.startsWith('-') || !(scale > 0) || !file.endsWith('.png') || more.length) {
  console.error(usage);
  process.exit(pattern === '--help' && process.argv.length > 2 ? 0 : 2);
}
try {
  const gallery = openGallery();
  const wanted = (name) =>
    new RegExp(pattern).test(name) || basename(gallery.recipes.pictures.get(name).line?.file ?? '', '.txt') === pattern;
  const names = gallery.rows.map(({name}) => name).filter(wanted);
  if (!names.length) throw new Error(`No picture is called ${pattern}.`);
  mkdirSync(dirname(file), {recursive: true});
  const svgs = pages(gallery, names, +scale);
  svgs.forEach((svg, i) => {
    const page = i ? file.replace(/\.png$/, `-${i + 1}.png`) : file;
    writeFileSync(page, render(svg).asPng());
    console.log(page);
  });
} catch (error) {
  console.error(error.message);
  process.exitCode = 1;
}
