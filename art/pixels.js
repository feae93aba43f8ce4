// SVG to pixels.
import {createRequire} from 'node:module';

const require = createRequire(import.meta.url);
const {Resvg} = require('@resvg/resvg-js');
const fontFiles = ['lilita-one/400Regular/LilitaOne_400Regular.ttf', 'fredoka/600SemiBold/Fredoka_600SemiBold.ttf']
  .map((file) => require.resolve(`@expo-google-fonts/${file}`));

export const render = (svg) =>
  new Resvg(svg, {font: {loadSystemFonts: false, fontFiles: svg.includes('<text') ? fontFiles : []}}).render();
