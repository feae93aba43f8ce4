// The worlds of the eight events, each as high as it is, side by side.
import {eventLevels} from './road.js';

// Where bag and shelf of an event stand and how large they are drawn.
const stands = {
  1: {scale: 1, bag: [0, 500], shelf: ['vippasRoom/shelf.png', 0, 380]},
  2: {scale: 0.9, bag: [0, 595], shelf: ['flowerTower/shelf.png', 0, 595]},
  3: {scale: 0.8, bag: [0, 575], shelf: ['flowerTower/shelf.png', 0, 575], sky: ['sugarHills/sugarHillsSky.png', 0.48, 0]},
  4: {scale: 0.8, bag: [0, 565]},
  5: {},
  6: {scale: 0.86, bag: [0, 614], sky: ['TreasureIsland/tresureIslandSky.png', 1, 0.95]},
  7: {},
  8: {scale: 0.86, bag: [-4, 662], bagScale: 0.8, shelf: ['airship/airship.png', 20, 705]},
};
const grounds = ['vippasRoom', 'flowerTower', 'sugarHills', 'magicForest', 'firework', 'TreasureIsland', 'moon', 'airship'].map((name) => `${name}/background.png`);

const groups = {
  5: {
    folder: 'firework', icons: ['objectb', 'objectd', 'objecta', 'objectf'], colours: ['blue', 'orange', 'green', 'pink'],
    boards: [[113, 128], [-113, 282], [113, 437], [-113, 593]], rewards: [[-105, 35], [100, 195], [-105, 348], [100, 505]],
    cannons: [[112, 36], [-112, 196], [112, 349], [-112, 506]],
    rows: Array(4).fill([[20, 41], [20, 21]]),
  },
  7: {
    folder: 'moon', icons: ['objectf', 'objecta', 'objectd', 'objectb'], colours: ['pink', 'green', 'orange', 'blue'],
    boards: [[0, 425], [0, 775], [0, 1110], [0, 1490]], rewards: [[100, 425], [100, 775], [100, 1110], [100, 1490]],
    rows: [[[20, 66], [20, 43]], [[20, 69], [20, 45]], [[24, 78], [24, 55]], [[20, 69], [20, 46]]],
  },
};

export function worlds(recipes) {
  const size = (name) => recipes.pictures.get(name);
  const height = 2013, gap = 324, lines = [];
  let column = 0;
  const up = (y) => height - y;
  const put = (name, x, y, scale = 1, anchor = 0.5) => {
    const {width, height: h} = size(name);
    lines.push(`group move ${column * gap + 160 + x},${up(y)} scale ${scale} at 0,0`, `  show ${name} 0 ${h * (anchor - 0.5)}`);
  };
  const write = (text, x, y, size, look) => lines.push(`text "${text}" ${column * gap + 160 + x} ${up(y) + size * 0.36} ${size} ${look}`);

  const stand = ({scale, bag, bagScale = 1, shelf}, event) => {
    if (!bag) return;
    put(event === 6 ? 'TreasureIsland/rewardBag.png' : 'vippasRoom/rewardBag.png', bag[0] * scale, bag[1] * scale, scale * bagScale, 0);
    if (shelf) put(shelf[0], shelf[1] * scale, shelf[2] * scale, scale);
    if (event === 8) put('airship/airballoon.png', (20 - 115 + 0.43 * 230) * scale, (705 - 55 + 0.83 * 110) * scale, scale, 0.1);
  };

  const board = ({folder, icons, colours, boards, rewards, cannons, rows}, k) => {
    const colour = colours[k], name = `${folder}/board_${colour}.png`, [x, y] = boards[k], {width, height: h} = size(name);
    const moon = folder === 'moon';
    put(name, x, y);
    rows[k].forEach(([dx, dy], row) => {
      put(row ? `${moon ? 'moon/' : ''}keysObjective.png` : `${icons[k]}.png`, x - width / 2 + dx, y - h / 2 + dy, 0.5);
      write(row ? '2/6' : '35/120', x - width / 2 + dx + 26, y - h / 2 + dy, 9, 'fill #935c3d');
    });
    put(`${folder}/${colour}-reward.png`, ...rewards[k], moon ? 0.8 : 1, 0);
    if (moon) put(`moon/${colour}-reward-base.png`, ...rewards[k], 0.8, 0.85);
    if (!cannons) return;
    const [cx, cy] = cannons[k], open = k < 2;
    put(`firework/${colour}-hole.png`, cx, cy + 36, 1, 0);
    if (open) put(`firework/${colour}_open.png`, cx, cy + 42, 1, 0);
    if (open) for (const side of [-20, 0, 20]) put(`${icons[k]}.png`, cx + side, cy + 36, 0.6);
    put(`firework/${colour}_base.png`, cx, cy, 1, 0);
    if (!open) put(`firework/${colour}_close.png`, cx, cy + 33, 1, 0);
  };

  for (const event of [1, 2, 3, 4, 5, 6, 8, 7]) {
    const {sky, ...prize} = stands[event], name = grounds[event - 1];
    const before = lines.length;
    if (sky) put(sky[0], 0, sky[1] * 800, 320 / 240, sky[2]);
    if (event === 3) stand(prize, event);
    if (event === 7) [4, 3, 2, 1].forEach((part, i) => put(`moon/background${part}.png`, 0, i * 503.33, 320 / 240, 0));
    else put(name, 0, 0, 320 / size(name).width, 0);
    if (event !== 3) stand(prize, event);
    if (groups[event]) [0, 1, 2, 3].forEach((k) => board(groups[event], k));
    if (event === 5) {
      put('firework/big-reward.png', 5, 714, 1, 0);
      put('firework/reward-front.png', 0, 697);
    }
    if (event === 7) {
      put('moon/big-reward.png', -1, 1780, 1.27, 0);
      put('moon/reward-front.png', -1, 1776, 1.27);
    }
    eventLevels[event].forEach(([x, y], i) => {
      const last = groups[event] && i % 4 === 3;
      const bubble = groups[event] ? `${groups[event].folder}/${last ? 'hard' : 'normal'}Level.png` : event === 3 || event === 6 ? 'sugarHills/sugarbubble.png' : 'vippasRoom/questBubbles.png';
      put(bubble, x, y, 0.8);
      if (!groups[event] && i < 6) for (const star of [1, 2, 3]) put(`level_bubble${star}.png`, x, y, 0.8);
      if (groups[event]) {
        put(last ? 'keysObjective.png' : `${groups[event].icons[Math.min(3, i >> 2)]}.png`, x - 7.2, y - 15.2 - (last ? 4 : 0), 0.28);
        write('12', x + 5, y - 16 - (last ? 4 : 0), 8, `fill ${last ? '#910044' : '#604db4'}`);
      }
      write(i + 1, x - 0.8, y + (groups[event] ? 4.8 : 2.4) - (last ? 2.4 : 0), 20, `edge ${last ? '#910044' : groups[event] ? '#604db4' : '#8c003e'} 1`);
    });
    lines.splice(before, lines.length - before, `inside box ${column * gap} 0 320 ${height}`, ...lines.slice(before).map((line) => `  ${line}`));
    column++;
  }
  return {width: 8 * gap - 4, height, lines, scale: 1};
}

// What an event adds to the popup that invites to it: picture, anchor, place on the frame, scale, behind the frame.
const decorations = {
  1: [['vippasRoom/vippaRoom.png']],
  2: [['flowerTower/vippaRoom.png'], ['flowerTower/kloni-pano.png', 0, 1, -1.5, 329, 0.9], ['flowerTower/kloni-kato.png', 1, 1, 257.5, 64, 0.9]],
  3: [['sugarHills/vippaRoom.png'], ['sugarHills/sugarTop.png', 0.5, 1, 127, 349], ['sugarHills/bits.png', 0.5, 0.5, 229, 74]],
  4: [['magicForest/vippaRoom.png'], ['magicForest/magicalGrass.png', 0.5, 1, 127, 374]],
  5: [['firework/vippaRoom2.png'], ['firework/fireworkDeco.png', 0.5, 0, 127, 316, 1, true]],
  6: [['TreasureIsland/VippaRoom.png'], ['TreasureIsland/playPopupDeco.png', 0.06, 0.7, -1.5, 324, 0.82]],
  7: [['moon/vippaRoom2.png'], ['moon/moonDeco.png', 0.5, 0, 127, 316, 1, true]],
  8: [['airship/VippaRoom.png']],
};

// The invitations to the eight events.
export function invitations({pictures}) {
  const width = 300, height = 440;
  const lines = Object.values(decorations).flatMap(([[card], ...all], i) => {
    const left = (i % 4) * width + 23, foot = Math.floor(i / 4) * height + 420;
    const drawn = (behind) => all.filter((entry) => !!entry[6] === behind).map(([name, ax, ay, x, y, scale = 1]) => {
      const picture = pictures.get(name);
      return [`group move ${left + x},${foot - y} scale ${scale} at 0,0`, `  show ${name} ${picture.width * (0.5 - ax)} ${picture.height * (ay - 0.5)}`];
    }).flat();
    const at = (x, y) => `${left + x} ${foot - y}`;
    return [
      ...drawn(true), `stretch box7.png ${at(127, 164.5)} 254 329`, ...drawn(false),
      `stretch box9.png ${at(127, 283)} 176 38`, `text "Event" ${at(127, 277)} 16 fill #935c3d`, `show ${card} ${at(127, 174)}`,
      `text "Ends in :" ${at(127, 107)} 12 font body fill #935c3d`, `show vippasRoom/timer.png ${at(127, 88)}`,
      `text "2d 14h" ${at(127, 84)} 12 font body fill #935c3d`,
      `show green_button.png ${at(127, 44)} scale .9`, `text "Let's Play!" ${at(127, 40)} 17 edge #015f04 1`, `show x_button.png ${at(237, 312)} scale .9`];
  });
  return {width: width * 4, height: height * 2, lines: [`box 0 0 ${width * 4} ${height * 2} fill #2b3a5e`, ...lines], scale: 1.5};
}
