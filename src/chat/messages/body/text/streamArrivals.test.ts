import { isValidElement } from 'react'
import { expect, test } from 'vitest'
import { createStreamArrivalPlugin } from './streamArrivals.tsx'

/**
 * Returns a function that renders a text `at` milliseconds after the start. In its result, "plain"
 * is fully visible, and "[new 20]" has been fading in for 20 ms.
 */
function createTestRenderer(seen = 0) {
  let now = 1000
  const plugin = createStreamArrivalPlugin(seen, () => now)
  return (text: string, at: number) => {
    now = 1000 + at
    plugin.begin()
    const node = { text, start: 0, end: text.length }
    if (!plugin.appliesTo(node)) return text
    return [plugin.render(node)]
      .flat()
      .map((part) =>
        isValidElement<{ age: number; children: string }>(part)
          ? `[${part.props.children} ${part.props.age}]`
          : (part as string),
      )
      .join('')
  }
}

test('new words of a streaming answer fade in once, from the moment they arrive', () => {
  const draw = createTestRenderer()
  expect(draw('One', 0)).toBe('[One 0]')
  expect(draw('One two', 100)).toBe('[One 100][ two 0]')
  expect(draw('One two', 339)).toBe('[One 339][ two 239]')
  expect(draw('One two', 340)).toBe('One[ two 240]')
  expect(draw('One two', 500)).toBe('One two')
})

test('text of a streaming answer that was displayed before doesn’t fade in again', () => {
  const draw = createTestRenderer(3)
  expect(draw('One', 0)).toBe('One')
  expect(draw('One two', 10)).toBe('One[ two 0]')
})
