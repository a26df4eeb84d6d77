import { expect, test } from 'vitest'
import { findDesignFormatInBrief } from './formats.ts'

test.each([
  ['A welcoming flyer for our open house', 'flyer'],
  ['We are moving and need a poster about it', 'poster'],
  ['For our open house: an invitation', 'invitation'],
  ['Design our new menu', 'menu'],
  ['A business card with our logo', 'card'],
  ['An Instagram post with our logo and 20 % off', 'social'],
  ['A social post about our new menu', 'social'],
  ['A post with a big logo', 'social'],
  ['A set of business cards', 'card'],
  ['A deck of slides', 'presentation'],
  ['50 copies of our menu', 'menu'],
  ['A picture of a roof, with logo and phone number', undefined],
  ['Something for Facebook: 20 % off and our logo', undefined],
])('findDesignFormatInBrief finds the format in: %s', (brief, key) => {
  expect(findDesignFormatInBrief(brief)?.key).toBe(key)
})
