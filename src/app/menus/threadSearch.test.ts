import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createThreadSearch } from './threadSearch.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms)

/** A search whose first response arrives after the second one. */
function slowAtFirst() {
  const asked: string[] = []
  const search = createThreadSearch(async (text) => {
    asked.push(text)
    await new Promise((done) => setTimeout(done, 1000 - 400 * asked.length))
    return [{ id: asked.length, title: text }]
  })
  return { asked, search }
}

test('thread search sends the text once after a pause in typing, and only if it has two or more characters', async () => {
  const { asked, search } = slowAtFirst()
  for (const text of [' ', ' r', ' ro', ' roo']) {
    search.type(text)
    await pass(200)
  }
  await pass(100)
  expect(asked).toEqual([' roo'])
  expect(search.getState()).toMatchObject({ status: 'searching', results: [] })
  search.type('r')
  await pass(2000)
  expect(asked).toHaveLength(1)
  expect(search.getState()).toEqual({ text: 'r', status: 'idle', results: [] })
})

test('thread search ignores the response to an earlier text that arrives last', async () => {
  const { search } = slowAtFirst()
  search.type('roof')
  await pass(300)
  search.type('roof tiles')
  await pass(500)
  expect(search.getState()).toMatchObject({ status: 'done', results: [{ title: 'roof tiles' }] })
  await pass(1000)
  expect(search.getState().results).toEqual([{ id: 2, title: 'roof tiles' }])
})
