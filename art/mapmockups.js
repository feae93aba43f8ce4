// The map as the game puts it together: one screen with its HUD, and the whole strip of tiles in columns.
import {levelPoints} from './road.js';

// [tile, height of its lower edge], from the start of the map until the tiles repeat.
const strip = [[1, 0], [2, 267], [3, 580], [4, 880], [5, 1180], [6, 1480], [7, 1767], [8, 2080], [9, 2380], [2, 2667], [3, 2980]];

// Tiles, buttons and chests of a part of the map; `at` turns a height in the world into one of the picture.
function world(recipes, low, high, at) {
  const shown = (y, reach) => y > low - reach && y < high + reach;
  const tiles = strip.filter(([, y]) => shown(y + 150, 160)).map(([tile, y]) => {
    const name = `part${tile}.png`;
    return `show ${name} 160 ${at(y + recipes.pictures.get(name).height / 2)}`;
  });
  const chests = [[240 + 700, 'wooden'], [1340, 'pink'], [1740, 'golden'], [2140, 'wooden'], [2540, 'pink']].filter(([y]) => shown(y, 60)).flatMap(([y, kind]) => [
    `group at 160,${at(y)} scale .6`, `  show shine.png 160 ${at(y)}`,
    ...[[-22, 3], [22, 2], [0, 1]].map(([x, n]) => `  show balloon_${n}_bright.png ${160 + x} ${at(y) - 30 - (n % 2) * 8}`), `  show ${kind}_chest_map.png 160 ${at(y)}`]);
  const buttons = levelPoints(high + 40).map(([x, y], i) => [x, at(y), i + 1]).filter((_, i) => shown(levelPoints(high + 40)[i][1], 40)).reverse().flatMap(([x, y, level]) => {
    const hard = level % 9 === 8 ? 'hard/' : '', open = level < 130;
    return [
      `group at ${x},${y} scale .8`, `  show ${hard}level_bubble${open ? '' : '_inactive2'}.png ${x} ${y}${open ? '' : ' fade 59'}`,
      ...(open ? [1, 2, 3].slice(0, 1 + (level * 7) % 3).map((star) => `  show ${hard}level_bubble${star}.png ${x} ${y}`) : []),
      level % 12 === 5 && level > 20 ? `  show map_level_balloons.png ${x + 28} ${y - 14}` : '',
      `  text "${level}" ${x - 1} ${y + (hard ? 8 : 5)} ${level < 100 ? 25 : 22} edge ${hard ? '#910044' : '#001974'} 1${open ? '' : ' fade 40'}`];
  });
  return [...tiles, ...chests, ...buttons];
}

export function map(recipes) {
  const low = 905, at = (height) => 568 - (height - low);
  return [...world(recipes, low, low + 568, at)];
}

// The tiles one after the other, from below, in four columns.
export function lands(recipes) {
  const rows = 690;
  const lines = [0, 1, 2, 3].flatMap((column) => [
    `inside box ${column * 324} 0 320 ${rows}`, `  group move ${column * 324},0`,
    ...world(recipes, column * rows, (column + 1) * rows, (y) => rows - (y - column * rows)).map((line) => `    ${line}`)]);
  return {width: 4 * 324 - 4, height: rows, lines};
}
