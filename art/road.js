// The path of the level buttons over the map: twelve levels, 400 points high, again and again.
const sideways = [0, 52, 104, 130, 104, 52];
const upwards = [15, 20, 25, 60, 60, 20];

// The centre of each level button up to the given height, in map coordinates (upwards).
export function levelPoints(top) {
  const points = [];
  for (let level = 0, height = 65; height < top; level++) {
    height += upwards[level % 6];
    points.push([160 + (level % 12 < 6 ? 1 : -1) * sideways[level % 6], height]);
  }
  return points;
}

// A smooth line through the points, as far as it runs between the heights `top` and `bottom` of a picture.
function smoothPath(points, top, bottom) {
  let path = '';
  for (let i = 0; i + 1 < points.length; i++) {
    const before = points[Math.max(0, i - 1)], from = points[i], to = points[i + 1], after = points[Math.min(points.length - 1, i + 2)];
    if (Math.max(from[1], to[1]) < top || Math.min(from[1], to[1]) > bottom) continue;
    const bend = (near, a, b, sign) => near.map((value, k) => (value + (sign * (b[k] - a[k])) / 6).toFixed(2));
    path += `${path ? '' : `M${from}`}C${bend(from, before, to, 1)} ${bend(to, from, after, -1)} ${to}`;
  }
  return path;
}

// The way that a tile shows whose lower edge lies at `bottom` in the world, in the tile's coordinates.
export function levelPath(bottom, height) {
  const points = [[160, -40], ...levelPoints(bottom + height + 300)].map(([x, y]) => [x, height - (y - bottom)]);
  return smoothPath(points, -20, height + 20);
}
