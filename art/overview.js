// Pages that show pictures with their names, to look them over.
import {readTree} from './recipe.js';

const pageWidth = 800, pageHeight = 800;

const label = (painter, text, x, y, fill) =>
  painter.draw(readTree(`text "${text}" ${x} ${y} 7 font body fill ${fill}`, 'overview'));

// Pages of the named pictures at the given scale; stand-ins have an orange name. Gives the SVG of each page.
export function pages({painter, recipes}, names, scale = 1) {
  const full = [];
  let markup = '', x = 4, y = 4, row = 0;
  const close = () => {
    const ground = `<rect width="${pageWidth}" height="${y + row}" fill="#4d6f9e"/>`;
    full.push(painter.svg(pageWidth, y + row, ground + markup));
    [markup, x, y, row] = ['', 4, 4, 0];
  };
  for (const name of names) {
    const {width, height, standIn} = recipes.pictures.get(name);
    const shown = Math.min(scale, (pageWidth - 8) / width, (pageHeight - 20) / height);
    // Whole points: the renderer fails on some filters that begin between two pixels.
    const w = Math.round(width * shown), h = Math.round(height * shown);
    const cell = Math.ceil(Math.max(w, name.length * 3.7)) + 8;
    if (x + cell > pageWidth) [x, y, row] = [4, y + row, 0];
    if (y + h + 14 > pageHeight) close();
    markup += `<rect x="${x}" y="${y}" width="${w}" height="${h}" fill="#5d82b5"/>` +
      `<svg x="${x}" y="${y}" width="${w}" height="${h}" viewBox="0 0 ${width} ${height}">` +
      `${painter.inside(name)}</svg>` +
      label(painter, name, x + Math.max(w, name.length * 3.7) / 2, y + h + 7, standIn ? '#ffb347' : 'white');
    x += cell;
    row = Math.max(row, h + 14);
  }
  if (markup) close();
  return full;
}

export function overviews(gallery) {
  const groups = [...gallery.sheets(), ['loose', gallery.loosePictures().filter(({sheet}) => !sheet)]];
  return groups.flatMap(([group, rows]) =>
    pages(gallery, rows.map(({name}) => name)).map((svg, i) => [`${group}-${i + 1}`, svg]));
}
