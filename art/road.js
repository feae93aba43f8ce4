// The path of the level buttons over the map: twelve levels, 400 points high, again and again.
const sideways = [0, 52, 104, 130, 104, 52];
const upwards = [15, 20, 25, 60, 60, 20];

// The centre of each level button up to the given height, in map coordinates (upwards).
function levelPoints(top) {
  const points = [];
  for (let level = 0, height = 65; height < top; level++) {
    height += upwards[level % 6];
    points.push([160 + (level % 12 < 6 ? 1 : -1) * sideways[level % 6], height]);
  }
  return points;
}

// A smooth line through the points, as far as it runs between the heights `top` and `bottom` of a picture.
function smoothPath(points, top, bottom = Infinity) {
  let path = '';
  for (let i = 0; i + 1 < points.length; i++) {
    const from = points[i], to = points[i + 1];
    const before = points[Math.max(0, i - 1)], after = points[Math.min(points.length - 1, i + 2)];
    if (Math.max(from[1], to[1]) < top || Math.min(from[1], to[1]) > bottom) continue;
    const bend = (near, a, b, sign) => near.map((value, k) => (value + (sign * (b[k] - a[k])) / 6).toFixed(2));
    path += `${path ? '' : `M${from}`}C${bend(from, before, to, 1)} ${bend(to, from, after, -1)} ${to}`;
  }
  return path;
}

// Level buttons of the event worlds, counted from the middle of the lower edge.
const eventLevels = {
  1: [[0, 36], [75, 53], [106, 127], [22, 143], [-58, 149], [-131, 183], [-134, 258], [-72, 316], [-8, 345], [32, 391]],
  2: [[0, 36], [86, 76], [79, 171], [0, 227], [-94, 238], [-125, 316], [-66, 371], [27, 374], [88, 429], [0, 492]],
  3: [[47, 36], [3, 83], [-58, 116], [-41, 184], [29, 190], [103, 211], [73, 271], [38, 319], [-6, 364], [12, 430]],
  4: [[38, 30], [21, 95], [76, 127], [23, 166], [33, 222], [-11, 268], [46, 303], [94, 345], [67, 395], [-2, 404]],
  5: [[47, 70], [8, 120], [-39, 75], [-92, 120], [-50, 220], [0, 275], [48, 225], [85, 279], [54, 385], [18, 435],
    [-32, 385], [-74, 435], [-45, 543], [-2, 592], [45, 544], [85, 592], [-78, 720]],
  6: [[5, 40], [70, 85], [100, 152], [58, 218], [-17, 200], [-73, 250], [-43, 316], [22, 348], [60, 405], [3, 450]],
  7: [[0, 200], [40, 260], [-50, 285], [0, 340], [0, 550], [40, 610], [-50, 635], [0, 690], [0, 900],
    [40, 960], [-50, 985], [0, 1040], [0, 1240], [40, 1300], [-50, 1345], [0, 1390], [0, 1700]],
  8: [[0, 58], [-55, 120], [22, 145], [48, 215], [-4, 275], [-76, 310], [-83, 378], [-1, 390], [61, 442], [5, 500]],
};

// The way through the buttons of an event world and on to the height where the prize stands; for a picture of the
// given height whose lower edge lies at `bottom`. The line always begins at the first button, so that its dots go on
// from one picture to the next.
export function eventPath(event, bottom, height, prize) {
  const [first] = eventLevels[event];
  const points = [[first[0], -40], ...eventLevels[event], [0, +prize]]
    .map(([x, y]) => [160 + x, +height - (y - bottom)]);
  return smoothPath(points, -20);
}

// The way that a tile shows whose lower edge lies at `bottom` in the world, in the tile's coordinates.
export function levelPath(bottom, height) {
  const points = [[160, -40], ...levelPoints(bottom + height + 300)].map(([x, y]) => [x, height - (y - bottom)]);
  return smoothPath(points, -20, height + 20);
}
