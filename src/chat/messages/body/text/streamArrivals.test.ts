import { isValidElement } from 'react'
import { expect, test } from 'vitest'
import { createStreamArrivalPlugin } from './streamArrivals.tsx'

/** Draws a text that begins at 0: "plain" stands as it is, "[new 20]" has been coming for 20 ms. */
function start(seen = 0) {
  let now = 1000
  const plugin = createStreamArrivalPlugin(seen, () => now)
  return (text: string, at: number) => {
    now = 1000 + at
    plugin.begin()
    const node = { text, start: 0, end: text.length }
    if (!plugin.covers(node)) return text
    return [plugin.draw(node)]
      .flat()
      .map((part) =>
        isValidElement<{ age: number; children: string }>(part)
          ? `[${part.props.children} ${part.props.age}]`
          : (part as string),
      )
      .join('')
  }
}

test('words fade in where and when they came, once', () => {
  const draw = start()
  expect(draw('One', 0)).toBe('[One 0]')
  expect(draw('One two', 100)).toBe('[One 100][ two 0]')
  expect(draw('One two', 339)).toBe('[One 339][ two 239]')
  expect(draw('One two', 340)).toBe('One[ two 240]')
  expect(draw('One two', 500)).toBe('One two')
})

test('what was seen before stays plain', () => {
  const draw = start(3)
  expect(draw('One', 0)).toBe('One')
  expect(draw('One two', 10)).toBe('One[ two 0]')
})
