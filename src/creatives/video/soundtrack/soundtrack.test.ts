/*
 * Pins the limits that keep a soundtrack inside its movie. Each case builds a small movie record
 * with a chosen delivered length and passes it to the pure helpers, so no studio or network
 * request is involved.
 */
import { expect, test } from 'vitest'
import { readRender } from '../renderRecords.ts'
import {
  getSoundtrackAudioChoices,
  canSaveSoundtrackMix,
  getMusicLengthForMovie,
  buildTimedSoundEffect,
  NO_MIX,
} from './soundtrack.ts'
import type { SoundtrackMix } from './soundtrackMix.ts'

const createMovie = (delivered_seconds: number | null) =>
  readRender({ id: 9, status: 'completed', file_id: 70, delivered_seconds })!

// The cases cover rounding (12.6 to 13), the cap of 60, the minimum of 3, and the fallback of 8
// when neither a delivered nor a preview length is known.
test.each([
  [12.6, 13],
  [90, 60],
  [2, 3],
  [null, 8],
])('soundtrack: a movie of %s s gets %d s of music', (seconds, music) =>
  expect(getMusicLengthForMovie(createMovie(seconds))).toBe(music),
)

const effect = { file_id: 5, at: 2, volume: 0.35 }

// An effect at 12 fails in a 12 s movie because the start must be strictly earlier than the end.
// One invalid effect also blocks a mix that has music.
test.each<[Partial<SoundtrackMix>, boolean]>([
  [{}, false],
  [{ music_file_id: 5 }, true],
  [{ native_shots: [2] }, true],
  [{ effects: [effect] }, true],
  [{ effects: [effect, { ...effect, at: 12 }] }, false],
  [{ music_file_id: 5, effects: [{ ...effect, file_id: 0 }] }, false],
])('soundtrack: canSaveSoundtrackMix for a mix with %o returns %s', (change, can) =>
  expect(canSaveSoundtrackMix({ ...NO_MIX, ...change }, createMovie(12))).toBe(can),
)

test('soundtrack: an effect always starts before the end of the movie', () =>
  expect([
    buildTimedSoundEffect(5, 12, createMovie(12)).at,
    buildTimedSoundEffect(5, 3.14, createMovie(12)).at,
  ]).toEqual([11.9, 3.1]))

// File 5 is in both lists and keeps the user's name because uploads come first. The `mix` item is
// left out.
test('soundtrack: the user’s audio files and the video’s generated audio can be selected, without duplicates', () => {
  const readyItem = { id: 1, status: 'ready', model: 'lyria', message: '' } as const
  expect(
    getSoundtrackAudioChoices(
      [{ id: 5, name: 'Gulls' }],
      [
        { ...readyItem, kind: 'music', file_id: 6 },
        { ...readyItem, id: 2, kind: 'sfx', file_id: 5 },
        { ...readyItem, id: 3, kind: 'mix', file_id: 7 },
      ],
    ),
  ).toEqual([
    { id: 5, name: 'Gulls' },
    { id: 6, name: 'Generated music · lyria · #1' },
  ])
})
