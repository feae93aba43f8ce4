// Colours as the recipes write them: a name or #rrggbb, then +n lighter, -n darker, /n opacity in per cent.

const hexToRgb = (hex) => {
  const digits = hex.length === 4 ? [...hex.slice(1)].map((digit) => digit + digit).join('') : hex.slice(1);
  return [0, 2, 4].map((i) => parseInt(digits.slice(i, i + 2), 16));
};

const rgbToHex = (rgb) =>
  '#' + rgb.map((part) => Math.round(Math.min(255, Math.max(0, part))).toString(16).padStart(2, '0')).join('');

function rgbToHsl(rgb) {
  const [r, g, b] = rgb.map((part) => part / 255);
  const high = Math.max(r, g, b), low = Math.min(r, g, b), spread = high - low;
  const lightness = (high + low) / 2;
  if (spread === 0) return [0, 0, lightness];
  const sixth = high === r ? (g - b) / spread : high === g ? (b - r) / spread + 2 : (r - g) / spread + 4;
  return [(sixth * 60 + 360) % 360, spread / (1 - Math.abs(2 * lightness - 1)), lightness];
}

function hslToRgb([hue, saturation, lightness]) {
  const reach = saturation * Math.min(lightness, 1 - lightness);
  return [0, 8, 4].map((start) => {
    const place = (start + (((hue % 360) + 360) % 360) / 30) % 12;
    return 255 * (lightness - reach * Math.max(-1, Math.min(place - 3, 9 - place, 1)));
  });
}

// Shadows of warm colours lean towards orange, those of cold ones towards blue; plain darkening looks dirty.
function darker(rgb, part) {
  const [hue, saturation, lightness] = rgbToHsl(rgb);
  const lean = hue < 75 ? -14 : hue < 250 ? 12 : hue < 330 ? -6 : 0;
  return hslToRgb([hue + lean * part, Math.min(1, saturation * 1.05), lightness * (1 - part)]);
}

const lighter = (rgb, part) => rgb.map((value) => value + (255 - value) * part);

// The colour that a word of a recipe stands for, as {hex, opacity}.
export function readColour(word, names) {
  const match =
    /^([a-z][a-z0-9]*|#(?:[0-9a-f]{6}|[0-9a-f]{3}))((?:[+-]\d+(?:\.\d+)?)*)(?:\/(\d+(?:\.\d+)?))?$/i.exec(word);
  const hex = match && (match[1][0] === '#' ? match[1] : names.get(match[1]));
  if (!hex) throw new Error(`unknown colour ${word}`);
  let rgb = hexToRgb(hex);
  for (const step of match[2].match(/[+-][\d.]+/g) ?? []) {
    const part = Math.abs(step) / 100;
    rgb = step[0] === '+' ? lighter(rgb, part) : darker(rgb, part);
  }
  return {hex: rgbToHex(rgb), opacity: match[3] === undefined ? 1 : match[3] / 100};
}

const hueDistance = (a, b) => Math.abs(((a - b + 540) % 360) - 180);

// Changes all colours of finished SVG. `swaps` are pairs of hex colours (the first may be "all"): what is near the
// first moves to the second. `grey` takes the colour out, `pale` mixes in so many per cent of white.
export function recolour(svg, {swaps = [], reach = 32, grey = false, pale = 0}) {
  const change = (rgb) => {
    let [hue, saturation, lightness] = rgbToHsl(rgb);
    for (const [from, to] of swaps) {
      const target = rgbToHsl(hexToRgb(to));
      if (from === 'all') {
        [hue, saturation, lightness] = [target[0], target[1], lightness * 0.55 + target[2] * 0.45];
        break;
      }
      const source = rgbToHsl(hexToRgb(from));
      if (saturation <= 0.12 || hueDistance(hue, source[0]) >= reach) continue;
      hue += target[0] - source[0];
      saturation = Math.min(1, (saturation * target[1]) / Math.max(0.05, source[1]));
      lightness = Math.min(1, Math.max(0, lightness + (target[2] - source[2]) * 0.8));
      break;
    }
    if (grey) [saturation, lightness] = [saturation * 0.08, 0.35 + lightness * 0.5];
    return lighter(hslToRgb([hue, saturation, lightness]), pale / 100);
  };
  return svg
    .replace(/(fill|stroke|stop-color|flood-color)="(#[0-9a-f]{3,6})"/gi,
      (_, name, hex) => `${name}="${rgbToHex(change(hexToRgb(hex)))}"`)
    .replace(/values="0 0 0 0 ([\d.]+) 0 0 0 0 ([\d.]+) 0 0 0 0 ([\d.]+) /g, (_, ...parts) => {
      const changed = change(parts.slice(0, 3).map((part) => part * 255));
      return `values="${changed.map((part) => `0 0 0 0 ${(part / 255).toFixed(3)} `).join('')}`;
    });
}
