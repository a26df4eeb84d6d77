import { expect, test } from 'vitest'
import { splitEmoji } from './emoji.ts'

test.each([
  ['✅ Done', [{ icon: 'check' }, ' Done']],
  ['⚠️ Late', [{ icon: 'warning' }, ' Late']],
  ['a 🔒🔓 b', ['a ', { icon: 'lock' }, { icon: 'unlock' }, ' b']],
  ['📝 note', ['📝 note']],
  ['👋🏽 hello', ['👋🏽 hello']],
  ['👤🏽', [{ icon: 'person' }, '🏽']],
  ['', []],
])('the text “%s” is split into icons and text', (text, pieces) => {
  expect(splitEmoji(text)).toEqual(pieces)
})
