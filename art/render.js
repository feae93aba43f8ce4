// Renders SVG to pixels and writes pictures and sheets. As a process of its own it makes one file a message.
import {execFileSync} from 'node:child_process';
import {mkdirSync, rmSync, writeFileSync} from 'node:fs';
import {dirname} from 'node:path';
import {deflateSync} from 'node:zlib';
import {MaxRectsPacker, PACKING_LOGIC} from 'maxrects-packer/dist/maxrects-packer.mjs';
import {render} from './pixels.js';

const largestSheet = 2048;
// Pixels between two frames: each frame repeats its outermost pixels once, so that joined tiles show no seam.
const gap = 4;

// The checksum of a PNG chunk: Debian's node has none of its own.
const checksums = Uint32Array.from({length: 256}, (_, n) => {
  for (let bit = 0; bit < 8; bit++) n = n & 1 ? 0xedb88320 ^ n >>> 1 : n >>> 1;
  return n;
});
function crc32(bytes) {
  let sum = ~0;
  for (const byte of bytes) sum = checksums[(sum ^ byte) & 255] ^ sum >>> 8;
  return ~sum >>> 0;
}

// The smallest part of the picture that holds all visible pixels and one clear pixel around them.
function visibleBox({pixels, width, height}) {
  let left = width, top = height, right = -1, bottom = -1;
  for (let y = 0, i = 3; y < height; y++) {
    for (let x = 0; x < width; x++, i += 4) {
      if (pixels[i] === 0) continue;
      left = Math.min(left, x);
      right = Math.max(right, x);
      top = Math.min(top, y);
      bottom = y;
    }
  }
  if (right < 0) return {left: 0, top: 0, width, height};
  left = Math.max(0, left - 1);
  top = Math.max(0, top - 1);
  return {left, top, width: Math.min(width, right + 2) - left, height: Math.min(height, bottom + 2) - top};
}

function pack(boxes) {
  const tries = [PACKING_LOGIC.MAX_AREA, PACKING_LOGIC.MAX_EDGE].map((logic) => {
    const rules = {smart: true, pot: false, square: false, allowRotation: false, border: 2, logic};
    const packer = new MaxRectsPacker(largestSheet, largestSheet, gap, rules);
    packer.addArray(boxes.map(({width, height}, index) => ({width, height, index})));
    return packer.bins;
  });
  const [best] = tries.filter((bins) => bins.length === 1).map(([bin]) => bin)
    .sort((a, b) => a.width * a.height - b.width * b.height);
  if (!best) throw new Error(`does not fit into ${largestSheet} x ${largestSheet} pixels`);
  for (const {index, x, y} of best.rects) Object.assign(boxes[index], {x, y});
  return best;
}

// Copies the frame into the sheet and repeats its border once on every side.
function place(sheet, {x, y, left, top, width, height, image}) {
  for (let row = -1; row <= height; row++) {
    const from = ((top + Math.min(height - 1, Math.max(0, row))) * image.width + left) * 4;
    const to = ((y + row) * sheet.width + x) * 4;
    sheet.pixels.set(image.pixels.subarray(from, from + width * 4), to);
    sheet.pixels.set(image.pixels.subarray(from, from + 4), to - 4);
    sheet.pixels.set(image.pixels.subarray(from + (width - 1) * 4, from + width * 4), to + width * 4);
  }
}

// The renderer multiplies colours by their opacity; files hold them plain.
function unmultiply(pixels) {
  for (let i = 0; i < pixels.length; i += 4) {
    const opacity = pixels[i + 3];
    if (opacity === 0 || opacity === 255) continue;
    for (let k = i; k < i + 3; k++) pixels[k] = Math.min(255, Math.round((pixels[k] * 255) / opacity));
  }
}

function png({pixels, width, height}) {
  const stride = width * 4;
  const rows = Buffer.alloc((stride + 1) * height);
  for (let y = 0; y < height; y++) {
    const to = y * (stride + 1), from = y * stride;
    rows[to] = 2;  // each row is stored as its difference from the row above
    for (let i = 0; i < stride; i++) rows[to + 1 + i] = pixels[from + i] - (y ? pixels[from + i - stride] : 0);
  }
  const chunk = (name, data) => {
    const body = Buffer.concat([Buffer.from(name, 'latin1'), data]);
    const frame = Buffer.alloc(body.length + 8);
    frame.writeUInt32BE(data.length, 0);
    body.copy(frame, 4);
    frame.writeUInt32BE(crc32(body), body.length + 4);
    return frame;
  };
  const header = Buffer.from([0, 0, 0, 0, 0, 0, 0, 0, 8, 6, 0, 0, 0]);
  header.writeUInt32BE(width, 0);
  header.writeUInt32BE(height, 4);
  return Buffer.concat([
    Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'),
    chunk('IHDR', header), chunk('IDAT', deflateSync(rows)), chunk('IEND', Buffer.alloc(0)),
  ]);
}

function draw(name, svg) {
  process.send?.({drawing: name});
  return render(svg);
}

const escape = (text) => text.replace(/[&<>]/g, (sign) => ({'&': '&amp;', '<': '&lt;', '>': '&gt;'})[sign]);

export function writeSheet(file, frames) {
  const boxes = frames.map(({name, svg}) => {
    const image = draw(name, svg);
    const {width, height} = image;
    const whole = {name, image: {width, height, pixels: image.pixels}};
    return {...whole, ...visibleBox(whole.image)};
  });
  const {width, height} = pack(boxes);
  const sheet = {width, height, pixels: Buffer.alloc(width * height * 4)};
  for (const box of boxes) place(sheet, box);
  unmultiply(sheet.pixels);
  writeFileSync(`${file}.png`, png(sheet));
  const lines = boxes.map(({name, x, y, left, top, width, height, image}) =>
    `<key>${escape(name)}</key>` +
    `<string>${[x, y, width, height, left, top, image.width, image.height].join(' ')}</string>\n`);
  writeFileSync(`${file}.plist`,
    `<?xml version="1.0" encoding="UTF-8"?>\n<plist version="1.0">\n<dict>\n${lines.join('')}</dict>\n</plist>\n`);
}

function writePicture(file, svg) {
  const data = draw(file, svg).asPng();
  if (!file.endsWith('.webp')) return writeFileSync(file, data);
  writeFileSync(`${file}.png`, data);
  execFileSync('cwebp', ['-quiet', '-q', '90', `${file}.png`, '-o', file]);
  rmSync(`${file}.png`);
}

if (process.send) {
  process.on('message', ({file, frames, svg}) => {
    try {
      mkdirSync(dirname(file), {recursive: true});
      if (frames) writeSheet(file, frames);
      else writePicture(file, svg);
      process.send({});
    } catch (error) {
      process.send({error: `${file}: ${error.message}`});
    }
  });
}
