// Writes what the synthesizer plays: timed messages as a MIDI file.

// General MIDI programs under the names that the scores use.
export const instruments = {
  celesta: 8, glockenspiel: 9, musicbox: 10, vibraphone: 11, marimba: 12, xylophone: 13, bells: 14,
  guitar: 24, bass: 32, cello: 42, tremolo: 44, pizzicato: 45, harp: 46, timpani: 47, strings: 48,
  choir: 52, hum: 53, hit: 55,
  trumpet: 56, trombone: 57, tuba: 58, muted: 59, horn: 60, brass: 61, synthbrass: 62,
  bassoon: 70, clarinet: 71, piccolo: 72, flute: 73, recorder: 74, whistle: 78, ocarina: 79,
  kalimba: 108, agogo: 113, woodblock: 115, taiko: 116, tom: 117,
};

// Keys of the drum channel.
export const drums = {
  kick: 36, stick: 37, snare: 38, clap: 39, hat: 42, openhat: 46, tom: 47, cymbal: 49, ride: 51, tambourine: 54,
  bongo: 60,
  maracas: 70, guiro: 73, claves: 75, highblock: 76, lowblock: 77, triangle: 81,
};
export const drumChannel = 9;

const ticksPerSecond = 3840;
const bendRange = 24;  // semitones each way

export class MidiTrack {
  #messages = [];

  #send(seconds, ...bytes) {
    this.#messages.push({tick: Math.round(seconds * ticksPerSecond), order: this.#messages.length, bytes});
  }

  control(seconds, channel, controller, value) {
    this.#send(seconds, 0xb0 | channel, controller, value);
  }

  // Gives a channel its instrument; whatever it still played falls silent.
  program(seconds, channel, program) {
    this.control(seconds, channel, 120, 0);
    if (channel !== drumChannel) this.#send(seconds, 0xc0 | channel, program);
    for (const [controller, value] of [[101, 0], [100, 0], [6, bendRange]]) {
      this.control(seconds, channel, controller, value);
    }
    this.bend(seconds, channel, 0);
  }

  bend(seconds, channel, semitones) {
    const value = Math.min(16383, Math.max(0, Math.round(8192 + (semitones / bendRange) * 8192)));
    this.#send(seconds, 0xe0 | channel, value & 127, value >> 7);
  }

  // `loud` is per cent.
  note(seconds, channel, key, loud, length) {
    const velocity = Math.min(127, Math.max(1, Math.round(loud * 1.27)));
    this.#send(seconds, 0x90 | channel, key, velocity);
    this.#send(seconds + length, 0x80 | channel, key, 0);
  }

  bytes() {
    const variableLength = (value) => {
      const bytes = [value & 127];
      while ((value >>= 7)) bytes.unshift((value & 127) | 128);
      return bytes;
    };
    // 960 ticks a quarter note of 250,000 microseconds
    const track = [0, 0xff, 0x51, 3, 0x03, 0xd0, 0x90];
    let last = 0;
    for (const {tick, bytes} of this.#messages.sort((a, b) => a.tick - b.tick || a.order - b.order)) {
      track.push(...variableLength(tick - last), ...bytes);
      last = tick;
    }
    track.push(0, 0xff, 0x2f, 0);
    const header = Buffer.alloc(22);
    header.write('MThd');
    header.writeUInt32BE(6, 4);
    header.writeUInt16BE(0, 8);
    header.writeUInt16BE(1, 10);
    header.writeUInt16BE(960, 12);
    header.write('MTrk', 14);
    header.writeUInt32BE(track.length, 18);
    return Buffer.concat([header, Buffer.from(track)]);
  }
}
