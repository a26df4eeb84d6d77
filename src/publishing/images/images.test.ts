/*
 * Checks the functions that work on plain values: the scan for SVG markers, the reading and
 * changing of stored image options, and the text of the style instructions. The option helpers
 * return new objects or partial ones, which the tests spread over or compare with the defaults.
 */
import { expect, test } from 'vitest'
import { buildImageStyleInstructions, type ImageStyle } from './buildImageStyleInstructions.ts'
import {
  addReferenceImage,
  getBrandKitChoice,
  toBrandKitFields,
  defaultImageOptions,
  NO_REFERENCES,
  readImageOptions,
  removeReferenceImage,
} from './options.ts'
import { containsSvgMarker } from './prepareUploadImage.ts'

// The scan restarts at each "<", so "<<<sVg" fails twice and matches at the third. Setting bit
// 0x20 turns "S" (0x53) into "s" (0x73), which makes the match ignore case. In "<sv" the byte
// after the end is read as 0 and can't match "g".
test.each([
  ['<svg', true],
  ['\u0000\u00ff<SvG xmlns', true],
  ['<<<sVg', true],
  ['< svg', false],
  ['<sv', false],
  ['svg>', false],
  ['', false],
])('an image that contains %j is mistaken for SVG: %s', (text, isTaken) => {
  expect(containsSvgMarker(Uint8Array.from(text, (letter) => letter.charCodeAt(0)))).toBe(isTaken)
})

test('stored image options are read correctly if values are missing or have another type', () => {
  expect(readImageOptions(null)).toEqual(defaultImageOptions())
  expect(readImageOptions({ image_use_brand: 0, image_brand_id: '17' })).toMatchObject({
    image_use_brand: false,
    image_brand_id: 17,
    image_format: 'jpeg',
  })
  // The service sends an empty object as an empty list.
  expect(readImageOptions({ image_reference_rules: [] }).image_reference_rules).toEqual({})
  // Each call has to build its own list. With a shared one, a caller that changes its list would
  // change the defaults of the others.
  expect(defaultImageOptions().image_reference_ids).not.toBe(
    defaultImageOptions().image_reference_ids,
  )
})

test.each(['auto', 'none', 17] as const)(
  'the selected brand kit %j is restored from the image options',
  (choice) => {
    // Starts with the brand kit switched off, so "auto" and 17 pass only if the new fields also
    // switch it on again.
    const before = { ...defaultImageOptions(), ...toBrandKitFields('none') }
    expect(getBrandKitChoice({ ...before, ...toBrandKitFields(choice) })).toBe(choice)
  },
)

test('adding or removing an inspiration image also adds or removes the rule for when it is used', () => {
  const added = addReferenceImage(NO_REFERENCES, 8)
  expect(added.image_reference_rules).toEqual({ 8: { category: 'style', topics: '' } })
  expect(removeReferenceImage(added, 8)).toEqual(NO_REFERENCES)
})

/**
 * The spaces are deliberate: " Calm " has to be trimmed, and an `avoid` of one space has to count
 * as empty.
 */
const STYLE: ImageStyle = {
  look: 'Illustrations',
  feeling: ' Calm ',
  colours: '',
  variety: 'strong',
  lettering: 'none',
  avoid: ' ',
}

test('image instructions contain the user’s choices and leave out empty fields', () => {
  expect(buildImageStyleInstructions(STYLE, 'post')).toBe(
    'Illustrations. Mood: Calm. Use Brand Kit colors when available. Choose the subject from each article. For food, feature the named dish; for music, use instruments or abstract stage lighting. Never invent real performers, staff or venue details. Vary composition, viewpoint, focal subject and background across dates. Avoid repeating a flyer template or copying reference layouts. No lettering, dates or prices in the artwork. Use references as inspiration, not exact copies.',
  )
  const other = { ...STYLE, feeling: '', colours: 'teal ', avoid: 'people' }
  // Without a purpose, the instructions are worded for events.
  const event = buildImageStyleInstructions({ ...other, variety: 'consistent', lettering: 'title' })
  expect(event).toMatch(
    /^Illustrations. Palette: teal; keep brand colors consistent. Choose the subject from each event\./,
  )
  expect(event).toMatch(/not exact copies. Avoid: people.$/)
})
