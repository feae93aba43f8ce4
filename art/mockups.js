// The level screen, some popups and the map, put together from the pictures as the game does it.
import {gates, lands, map} from './mapmockups.js';
import {invitations, worlds} from './worldmockups.js';
import {popups} from './popups.js';

const screen = {width: 320, height: 568};

// A cell names its pictures from the floor upwards; "." is no cell.
const board = `
. objecta objectb objectl+objectc objectl+objecte objectl+objectd objectf objectb .
objectf objectc objecta@ objectllayer1+objectb objectllayer1+objecta| objectl+objectf objectc objectb%+objectb%open_eyes objectd
objecta objecte objectb object^ objectd objectb objecte- objecta objectc
objectc+ice objectb+ice1 objectf objecte objecto+objecto_pano objectdbomb objecta+ice2 objectd+web objectb+web2
choco+objectd choco+objecta objectc objectb . objecta objectf objectlB+objectb objectlE+objecte
choco+objecte choco+objectf%+objectf%open_eyes objectd objectc+ objectb objectd objecte@ objectlC+objectc objectlA+objecta
object! object!g objectb objecta object$ objectc objecta+objects objectg objectgg
egg1 objectd objectc+enslaved+enslaved_1+enslaved_2 objectf objectebomb objectb carrot carrot creature+ice1
. objecta objectk objectb objectd pump3 robix_box_back+robix+robix_box_one objecte .`.trim().split('\n').map((row) => row.split(' '));

const corners = [[[1, 0], [0, -1]], [[0, -1], [-1, 0]], [[-1, 0], [0, 1]], [[0, 1], [1, 0]]];

// The line round the board: middle pieces on open sides, an elbow or two ends at each corner.
function rim(column, row, x, y) {
  const open = (dx, dy) => (board[row + dy]?.[column + dx] ?? '.') === '.';
  const pieces = [];
  corners.forEach(([side, next], i) => {
    const piece = (kind) => pieces.push(`show Mpeikon/mpeikon${i + 1}${kind}.png ${x} ${y}`);
    const beyond = open(side[0] + next[0], side[1] + next[1]);
    if (open(0, 0)) return !open(...side) && !open(...next) && piece(3);
    if (open(...side)) piece(0);
    if (open(...side) && open(...next)) piece(3);
    else if (beyond && open(...side)) piece(1);
    else if (beyond && open(...next)) piece(2);
  });
  return pieces;
}

function level(recipes) {
  const back = ['show background.png 160 284 scale 1,1.184'], lines = [], pieces = [];
  board.forEach((cells, row) => cells.forEach((cell, column) => {
    const x = 20 + 35 * column, y = 172 + 35 * row;
    lines.push(...rim(column, row, x, y));
    if (cell === '.') return;
    back.push(`box ${x - 17.5} ${y - 17.5} 35 35 fill black/57`, `box ${x - 17} ${y - 17} 34 34 round 5 fill black/23`);
    pieces.push(...cell.split('+').reduce((names, name) => (name ? [...names, name] : [...names.slice(0, -1), `${names.at(-1)}+`]), [])
      .map((name) => `show ${name}.png ${x} ${y} scale ${recipes.pictures.get(`${name}.png`)?.width === 35 ? 1 : 0.85}`));
  }));
  const boosters = [['hammer 0 0'], ['undo 0 0', 'undo-arrows 0 0'], ['blueRocket 17 0', 'blueRocket -17 0 flip x'],
    ['rocketred 0 -17', 'rocketred 0 17 flip y'], ['grapple 0 0']];
  return [
    ...back, ...lines, ...pieces,
    'show backgroundHud.png 160 42', 'show scoreBoard.png 55 68', 'show scoreProgressBack.png 55 78',
    'inside box 17 68 45 20', '  show scoreBar.png 55 78',
    'show starScore.png 52 78', 'show starBase.png 72 78', 'show starBase.png 92 78', 'text "18 450" 55 71 10 edge #5b2a86 1',
    'show movesBoard.png 55 24', 'text "24" 55 43 20 edge #5a0f3c 1.4',
    'group at 160,66 scale .75 move 0,19', '  show vippa/tail.png 188 36 turn 14', '  show vippa/torso.png 160 44', '  show vippa/head.png 160 -9',
    ...['happy_eye_brows', 'nose', 'happy_mouth'].map((part) => `  show vippa/${part}.png 160 -9`),
    '  show vippa/eye.png 147.5 5', '  show vippa/eye.png 172.5 5',
    'show shelf.png 160 84', 'show vippa/hand.png 145 66 scale .6', 'show vippa/hand.png 175 66 scale .6', 'show objectivesBoard.png 262.5 39',
    ...[['objecta@', 12, 0, 0], ['objectl', 20, 1, 0], ['egg', 3, 0, 1], ['object^', 5, 1, 1]].flatMap(([name, count, column, row]) => [
      `show ${name}.png ${248 + 35 * column} ${23 + 30 * row} scale .75`, `text "${count}" ${259 + 35 * column} ${38 + 30 * row} 12 edge #8f1f63 1.2`]),
    ...Array.from({length: 15}, (_, i) => `show powerUpsBoard.png ${6 + 22 * i} 545`), 'show settings/button.png 27 543 scale .84',
    ...boosters.flatMap((icons, i) => [`show activeBooster.png ${95 + 40 * i} 544`, `group at 0,0 move ${95 + 40 * i},541 scale .46`,
      ...icons.map((icon) => `  show ${icon.replace(' ', '.png ')}`),
      `text "${i + 1}" ${108 + 40 * i} 559 11 edge #0d3b85 1.2`]),
    'show lockedBooster.png 295 544', 'text "26" 295 557 10 edge #3f4663 1',
  ];
}

// The figures that the game puts together. Places are counted from a part's lower left corner.
function characters({pictures}) {
  const lines = [];
  const figure = (x, y, parts) => {
    const body = pictures.get(parts[0][0]);
    const all = parts.map(([name, dx, dy, anchor = 0.5, flip = false]) => {
      const {width, height} = pictures.get(name);
      return `  show ${name} ${x - body.width / 2 + dx} ${y - dy + height * (anchor - 0.5)}${flip ? ' flip x' : ''}`;
    });
    lines.push(`group at ${x},${y} scale 1.7`, ...all);
  };
  const boss = [41, 30.1];
  figure(90, 146, [
    ['Boss/body.png', 41, 0, 0], ['Boss/sideHand.png', 70.5, 10], ['Boss/sideHand.png', 12, 10, 0.5, true], ['Boss/body.png', 41, 0, 0], ['Boss/head.png', ...boss, 0],
    ['Boss/mouthNormal.png', boss[0], boss[1] + 10], ['Boss/eye.png', boss[0] + 7, boss[1] + 24], ['Boss/eye.png', boss[0] - 7, boss[1] + 24, 0.5, true],
    ['Boss/brow.png', boss[0] + 7, boss[1] + 26], ['Boss/brow.png', boss[0] - 7, boss[1] + 26, 0.5, true],
    ['Boss/hand.png', 68, 4, 0.5, true], ['Boss/hand.png', 14, 4]]);
  const panda = [22, 30];
  figure(240, 146, [
    ['panda/body.png', 22, 0, 0], ['panda/armback.png', 2, 23], ['panda/armback.png', 42, 23, 0.5, true], ['panda/partyhat.png', panda[0], panda[1] + 32, 0],
    ['panda/body.png', 22, 0, 0],
    ['panda/head.png', ...panda, 0], ['panda/nose.png', panda[0], panda[1] + 15], ['panda/happy_mouth.png', panda[0], panda[1] + 7],
    ['panda/hand.png', 45, 16, 0.5, true], ['panda/hand.png', -1, 16]]);
  const fox = [26, 47], face = [fox[0], fox[1] + 33];
  figure(90, 346, [
    ['vippa/torso.png', 26, 0, 0], ['vippa/head.png', ...fox, 0], ['vippa/eye.png', fox[0] - 12.5, fox[1] + 19], ['vippa/eye.png', fox[0] + 12.5, fox[1] + 19],
    ...['happy_eye_brows', 'nose', 'happy_mouth'].map((part) => [`vippa/${part}.png`, ...face]), ['vippa/hand.png', 6, 0, 0.5, true], ['vippa/hand.png', 46, 0]]);
  figure(240, 346, [['foliabunny.png', 20, 0, 0]]);
  return {width: 320, height: 356, lines: ['box 0 0 320 356 fill #3a6fb0', ...lines]};
}

// [name, SVG] of each mock-up. One that is no single screen tells its own size.
export function mockups({painter}) {
  return Object.entries({level, map, lands, gates, worlds, invitations, characters, ...popups(() => map(painter.recipes))}).map(([name, draw]) => {
    const drawn = draw(painter.recipes);
    const {width, height, lines, scale} = Array.isArray(drawn) ? {...screen, lines: drawn} : drawn;
    return [name, painter.page(`mock-up ${name}`, width, height, lines, scale)];
  });
}
