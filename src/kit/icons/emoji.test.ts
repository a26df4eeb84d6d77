/*
 * Checks which emoji become icons, which stay text, and that empty pieces are dropped.
 */
import { expect, test } from 'vitest'
import { splitTextAtEmoji } from './emoji.ts'

// In `👤🏽`, only the base character has an icon, so the skin tone remains as text.
test.each([
  ['✅ Done', [{ icon: 'check' }, ' Done']],
  ['⚠️ Late', [{ icon: 'warning' }, ' Late']],
  ['a 🔒🔓 b', ['a ', { icon: 'lock' }, { icon: 'unlock' }, ' b']],
  ['📝 note', ['📝 note']],
  ['👋🏽 hello', ['👋🏽 hello']],
  ['👤🏽', [{ icon: 'person' }, '🏽']],
  ['', []],
])('the text “%s” is split into icons and text', (text, pieces) => {
  expect(splitTextAtEmoji(text)).toEqual(pieces)
})
