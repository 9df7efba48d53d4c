// Makes the client's sounds anew: node scripts/sounds.mjs. Needs the program "lame"; its files are committed.
import { spawnSync } from 'node:child_process';
import { cpSync, mkdirSync } from 'node:fs';
import { dirname } from 'node:path';

const RATE = 22_050;
const FOLDER = 'public/assets/audio';

/** Struck notes, as [start in s, pitch in Hz, time to fade in s], and the whole length in s. */
const SOUNDS = {
  notification: {
    length: 0.7,
    notes: [
      [0, 784, 0.16],
      [0.12, 1175, 0.22],
    ],
  },
  ringtone: {
    length: 3,
    notes: [0, 0.6].flatMap((start) => [
      [start, 659, 0.2],
      [start + 0.14, 831, 0.2],
      [start + 0.28, 988, 0.34],
    ]),
  },
  outgoing_call: {
    length: 4,
    notes: [
      [0, 440, 0.5],
      [0.5, 440, 0.5],
    ],
  },
  // This is a sound of the widgets app. Its connection test plays it before it listens.
  '../../widgets/static/assets/audio/mic-test-message': {
    length: 0.4,
    notes: [
      [0, 659, 0.1],
      [0.1, 988, 0.1],
    ],
  },
};

/** The note at `time` after its start: soft at first, then fading like a bell with its octave. */
function note(time, pitch, fade) {
  if (time < 0) return 0;
  const turn = 2 * Math.PI * pitch * time;
  const strength = Math.min(1, time / 0.008) * Math.exp(-time / fade);
  return strength * (Math.sin(turn) + 0.25 * Math.sin(2 * turn));
}

function draw({ length, notes }) {
  const samples = new Int16Array(length * RATE);
  for (const index of samples.keys()) {
    const time = index / RATE;
    const sum = notes.reduce((total, [start, pitch, fade]) => total + note(time - start, pitch, fade), 0);
    samples[index] = Math.max(-1, Math.min(1, sum * 0.42)) * 32_767;
  }
  return Buffer.from(samples.buffer);
}

for (const [name, sound] of Object.entries(SOUNDS)) {
  const file = `${FOLDER}/${name}.mp3`;
  mkdirSync(dirname(file), { recursive: true });
  const format = ['-r', '-s', String(RATE / 1000), '-m', 'm', '--signed', '--bitwidth', '16'];
  const { error, status } = spawnSync('lame', ['--quiet', ...format, '-b', '32', '-', file], {
    input: draw(sound),
    stdio: ['pipe', 'inherit', 'inherit'],
  });
  if (error || status) throw error ?? new Error(`lame ended with ${status}.`);
}
// A message in a call sounds like any other, from among the widgets app's own files.
cpSync(`${FOLDER}/notification.mp3`, 'public/widgets/src/static/assets/audio/new-message-notification.mp3');
