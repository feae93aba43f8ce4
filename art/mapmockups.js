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
  const chests = [[940, 'wooden'], [1340, 'pink'], [1740, 'golden'], [2140, 'wooden'], [2540, 'pink']].filter(([y]) => shown(y, 60)).flatMap(([y, kind]) => [
    `group at 160,${at(y)} scale .6`, `  show shine.png 160 ${at(y)}`,
    ...[[-22, 3], [22, 2], [0, 1]].map(([x, n]) => `  show balloon_${n}_bright.png ${160 + x} ${at(y) - 30 - (n % 2) * 8}`), `  show ${kind}_chest_map.png 160 ${at(y)}`]);
  const places = levelPoints(high + 40).map(([x, y], i) => ({x, height: y, level: i + 1})).filter(({height}) => shown(height, 40));
  const buttons = places.reverse().flatMap(({x, height, level}) => {
    const y = at(height), hard = level % 9 === 8 ? 'hard/' : '', open = level < 130;
    return [
      `group at ${x},${y} scale .8`, `  show ${hard}level_bubble${open ? '' : '_inactive2'}.png ${x} ${y}${open ? '' : ' fade 59'}`,
      ...(open ? [1, 2, 3].slice(0, 1 + (level * 7) % 3).map((star) => `  show ${hard}level_bubble${star}.png ${x} ${y}`) : []),
      level % 12 === 5 && level > 20 ? `  show map_level_balloons.png ${x + 28} ${y - 14}` : '',
      `  text "${level}" ${x - 1} ${y + (hard ? 8 : 5)} ${level < 100 ? 25 : 22} edge ${hard ? '#910044' : '#001974'} 1${open ? '' : ' fade 40'}`];
  });
  return [...tiles, ...chests, ...buttons];
}

// The plates over the map; the numbers are what the player might have.
const hud = [
  'show lives_status_btn.png 58.5 20', 'text "5" 28 25 14 edge #791419 1', 'text "FULL" 79 25 14 edge #854f30 1',
  'show inbox_status_btn.png 58.5 64', 'text "3" 79 69 14 edge #854f30 1',
  'show gem_status_btn.png 261.5 20', 'text "120" 241 25 14 edge #854f30 1',
  'show ach_status_btn.png 261.5 65', 'text "4/24" 241 64 14 edge #854f30 1', 'show notification.png 303 49',
  'group at 40,118 scale .9', '  show newPops/salesIconMap.png 40 118', 'show newPops/salesIconTitleBox.png 64 148 scale .9', 'text "SALE!" 64 152 12 edge #6e0505 1',
  'group at 275,160 scale .8', '  show vippasRoom/back.png 275 183', '  show vippasRoom/timerBase.png 275 160',
  '  text "Cosy Room" 275 154 14 edge #854f30 1', '  text "2d 14h" 275 176 12 font body fill #935c3d',
  'show settings/button.png 27 543 scale .84',
];

export function map(recipes) {
  const low = 905, at = (height) => 568 - (height - low);
  return [...world(recipes, low, low + 568, at), ...hud];
}

// The gate that ends an episode, and the end of the map.
export function gates(recipes) {
  const low = 700, at = (height) => 568 - (height - low), gate = 1080;
  return {width: 644, height: 568, lines: [
    'inside box 0 0 320 568', ...world(recipes, low, low + 568, at).map((line) => `  ${line}`),
    `show portalClouds.png 160 ${at(gate + 10 + 95)}`, `show portal_lock.png 160 ${at(gate + 80 + 36)}`, `show info.png 210 ${at(gate + 115)}`,
    'inside box 324 0 320 568', '  group move 324,0', ...world(recipes, 2200, 2768, (height) => 568 - (height - 2200)).map((line) => `    ${line}`),
    '    show portalClouds.png 160 225', '    box 0 0 320 170 fill white', '    show moreLevels.png 160 90',
    '    text "More Levels" 150 158 18 edge #0092c8 2', '    text "Coming Soon!" 150 179 18 edge #0092c8 2',
    '    show portalClouds.png 160 440', '    show unlockBalloonFlipped.png 156 470 scale .9', '    text "Unlock Now!" 156 469 14 edge #015f04 1',
    '    show map_clock.png 160 410', '    show map_diktis.png 160 403 scale .9', '    show level_gialada.png 160 410', '    show info.png 210 410',
  ]};
}

// The tiles one after the other, from below, in four columns.
export function lands(recipes) {
  const rows = 690;
  const lines = [0, 1, 2, 3].flatMap((column) => [
    `inside box ${column * 324} 0 320 ${rows}`, `  group move ${column * 324},0`,
    ...world(recipes, column * rows, (column + 1) * rows, (y) => rows - (y - column * rows)).map((line) => `    ${line}`)]);
  return {width: 4 * 324 - 4, height: rows, lines};
}
