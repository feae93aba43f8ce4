// Mock-ups of popups. Lines inside `frame` count from the middle of the popup.

const pattern = (columns, rows) =>
  Array.from({length: columns * rows}, (_, i) => `  show patstar.png ${40 * ((i % columns) - (columns - 1) / 2)} ${40 * (Math.floor(i / columns) - (rows - 1) / 2)} fade 70`);

// A popup of the given size round (160, y) over the darkened map.
const over = (map, width, height, y, scale, [columns, rows], text) => [
  ...map(), 'box 0 0 320 568 fill black/70',
  `group move 160,${y} scale ${scale} at 0,0`, `  stretch box7.png 0 0 ${width} ${height}`, ...pattern(columns, rows),
  ...text.split('\n').filter((line) => line.trim()),
];

const starRow = `
  show yellow_strar.png -62 -80 scale .7 turn -28
  show yellow_strar.png 0 -95 scale .7
  show grey_star.png 62 -80 scale .7 turn 28`;

const goals = [['objecta@', 12], ['objectl', 20], ['egg', 3], ['object^', 5]].map(([name, count], i) => `
  show ${name}.png ${-78 + 52 * i} 0 scale .9
  show text_box_objectives.png ${-78 + 52 * i} 28
  text "${count}" ${-78 + 52 * i} 32.4 12 font body`).join('');

const boosters = ['boosterStripped', 'boosterBomb', 'booster_lock'].map((name, i) => `
  show booster_plate.png ${-57 + 57 * i} 91 scale 1.05
  show ${name}.png ${-57 + 57 * i} 91 scale .84
  show booster_cover.png ${-57 + 57 * i} 91 scale 1.05
  ${['show booster_selected.png -35 113', 'show booster_select.png 22 113', 'text "18" 56 102 10 fill #c18e70'][i]}
  ${i === 1 ? 'text "2" 21 116.6 11' : ''}`).join('');

function start(map) {
  const friends = [['me', '1. You', '18 450'], ['pandaProfile', '2. Bao', '17 920'], ['f_default', '3. Tom', '-']].flatMap(([picture, name, score], i) => [
    `show ${picture}.png ${120 + 80 * i} 491 scale .61`, `show white_frame.png ${120 + 80 * i} 492 scale .9`,
    `text "${name}" ${120 + 80 * i} 528 10 fill #b3445e`, `text "${score}" ${120 + 80 * i} 541 11 edge #b3445e 1`]);
  return [...over(map, 320, 390, 259.25, 0.95, [7, 9], `
  vippa 0 -149 1
  stretch box9.png 0 -145 195.5 42
  text "Level 24" 0 -139 17 fill brown
  group move -121.6,-155
    show WoodenChestPop.png 0 0
    text "Unlocks" 6 24 12 edge #854f30 2 turn -11
    text "next!" 8 36 12 edge #854f30 2 turn -11
${starRow}
  show obj_play_repeat.png 0 12
  show goal_ba.png 0 -46.8
  text "Goal" 0 -32 25 edge #854f30 2
${goals}
  text "Start with:" 0 61 10 font body fill brown
${boosters}
  show green_button.png 0 155
  text "Play!" 0 161 22 edge forest 1
  show x_button.png 138 -173 scale 1.1`),
    'stretch box1.png 160 550 400 130',
    'show inviterobix.png 45 505', 'text "Invite" 45 524 10 edge navy 1', 'text "Friends!" 45 534 10 edge navy 1', ...friends];
}

const win = (map) => over(map, 320, 390, 259.25, 0.95, [7, 9], `
  vippa 0 -149 1 laughing 128 128
  stretch box9.png 0 -145 195.5 42
  text "Level 24" 0 -139 17 fill brown
${starRow}
  show obj_play_repeat.png 0 35
  show goal_ba.png 0 -23.8
  text "You Win!" 0 -10 22 edge #854f30 2
  text "18 450" 0 42 30 fill brown
  show rpl_btn.png -80 132 scale 1.2
  show fbs_btn.png 0 132 scale 1.2
  text "Share!" 0 162 16 edge #0d3b85 2
  show fwd_btn.png 80 132 scale 1.2
  show x_button.png 138 -173 scale 1.1`);

function store() {
  const cells = [['first', 60, '0.99'], ['second', 105, '1.99'], ['third', 220, '3.99'], ['fourth', 460, '7.99'], ['fifth', 1220, '19.99'], ['sixth', 2500, '39.99']];
  const badges = {third: ['offerPopular', 'Most', 'Popular!', '#106ebe'], sixth: ['popularDeal', 'Best', 'Deal!', '#b60812']};
  const rows = cells.flatMap(([name, amount, price], i) => {
    const y = 198 + 63 * i, badge = badges[name];
    return [`stretch shop/shop_pocket.png 160 ${y} 310 60`, `show gemstore/${name}Option.png ${i < 4 ? 80 : 77.5} ${y} scale ${i < 4 ? 0.8 : 0.75}`,
      `text "x${amount}" 160 ${y + 7} 20 edge #7c482c 1`, `show ${badge ? 'orangeButton' : 'green_button'}.png 266 ${y + 2} scale .7`,
      `text "€${price}" 266 ${y + 6} 14 edge ${badge ? '#854f30' : 'forest'} 1`,
      ...(badge ? [`show gemstore/${badge[0]}.png 33 ${y - 11} scale .9`, `group turn -15 at 33,${y - 14}`,
        `  text "${badge[1]}" 33 ${y - 15} 8.6 edge ${badge[3]} 1`, `  text "${badge[2]}" 33 ${y - 6.6} 8.6 edge ${badge[3]} 1`] : [])];
  });
  const parts = [['armback', 140, 104], ['armback', 180, 104], ['body', 160, 106], ['head', 160, 76], ['nose', 160, 82], ['happy_mouth', 160, 90]];
  const panda = parts.map(([part, x, y]) => `show panda/${part}.png ${x} ${y}`);
  return ['box 0 0 320 568 fill #dcb996', ...Array.from({length: 9}, (_, i) => `show shop/brown_back_top.png ${18 + 36 * i} 84`), ...panda, 'show shop/desk.png 160 147',
    'show gemstore/curtains.png 80 23', 'show gemstore/curtains.png 240 23 flip x', 'text "Gem Store" 160 27 24 edge #6e1e1e 1.5',
    'show shop/gemsbox.png 62 100 scale .8', 'show gemstore/Gem.png 34 100 scale .8',
    'text "85" 66 104 12 font body fill #734b4b', 'show x_button.png 298 24 scale .9', 'show videoButton.png 275 100 scale .7',
    'show gemouli.png 256 103 scale .7', 'text "FREE!" 277 105 8.4 edge black .7', ...rows,
    'show gemstore/bottomBanner.png 80 548', 'show gemstore/bottomBanner.png 240 548 flip x', 'text "No ads after any purchase!" 160 556 12 font body edge #731419 .6'];
}

function wheel(map) {
  const prizes = ['boosterStripped', 'gemIc', 'hammer', 'boosterBomb', 'bigHeart', 'plus5', 'boosterColor', 'gemIc'].map((name, i) =>
    `  group turn ${110 + 45 * i}\n    show ${name}.png 0 -60 scale ${name === 'gemIc' ? 0.4 : 0.58}`).join('\n');
  const days = ['boxRC', 'boxC', 'boxG', 'box', 'boxR'].flatMap((box, i) => [`  show newDaily/${box}.png ${-97 + 48.5 * i} 178${i === 4 ? ' flip x' : ''}`,
    `  show ${['boosterStrippedDis', 'hammerDis', 'bigHeart', 'boosterBomb', 'gemIc'][i]}.png ${-97 + 48.5 * i} 184 scale ${i === 4 ? 0.42 : 0.62}`,
    i < 2 ? `  show newDaily/boxCbanner.png ${-97 + 48.5 * i} 202` : `  text "${i}" ${-86 + 48.5 * i} 204 11 edge #854f30 1`,
    `  show newDaily/daysBack.png ${-97 + 48.5 * i} 151`, `  text "Day ${i + 1}" ${-97 + 48.5 * i} 154 9 fill brown`]);
  return over(map, 280, 470, 290, 1, [6, 11], `
  stretch box9.png 0 -228 195.5 42
  text "Daily Spin" 0 -222 17 fill brown
  show timebar-portal.png 9 -188 scale .8
  show clock-portal2.png -34 -188 scale .45
  group move -34,-186.4 scale .43 at 0,0
    show diktis-portal.png 0 -9.6
  text "11:24:08" 12 -184.6 10 font body fill cocoa
  show daily_spin/platewheel.png -52 -63
  show daily_spin/platewheel.png 52 -63 flip x
  group move 0,-66 turn -110 at 0,0
    show daily_spin/colorfulwheel.png -46 0
    show daily_spin/colorfulwheel.png 46 0 flip x,y
${prizes.replace(/^/gm, '  ')}
  show daily_spin/centreofwheel.png 0 -66 scale .9
  show green_button.png 0 80
  text "Spin" 0 86 22 edge forest 1
${days.join('\n')}
  show x_button.png 124 -224`);
}

export const popups = (map) => ({popup: () => start(map), win: () => win(map), store, wheel: () => wheel(map)});
