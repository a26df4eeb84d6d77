import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createThreadSearchStore } from './threadSearch.ts'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const advanceTime = (ms: number) => vi.advanceTimersByTimeAsync(ms)

/** A search whose first response arrives after the second one. */
function createSearchWithSlowFirstResponse() {
  const sentTexts: string[] = []
  const search = createThreadSearchStore(async (text) => {
    sentTexts.push(text)
    await new Promise((done) => setTimeout(done, 1000 - 400 * sentTexts.length))
    return [{ id: sentTexts.length, title: text }]
  })
  return { asked: sentTexts, search }
}

test('thread search sends the text once after a pause in typing, and only if it has two or more characters', async () => {
  const { asked, search } = createSearchWithSlowFirstResponse()
  for (const text of [' ', ' r', ' ro', ' roo']) {
    search.setText(text)
    await advanceTime(200)
  }
  await advanceTime(100)
  expect(asked).toEqual([' roo'])
  expect(search.getState()).toMatchObject({ status: 'searching', results: [] })
  search.setText('r')
  await advanceTime(2000)
  expect(asked).toHaveLength(1)
  expect(search.getState()).toEqual({ text: 'r', status: 'idle', results: [] })
})

test('thread search ignores the response to an earlier text if it arrives after the response to the current text', async () => {
  const { search } = createSearchWithSlowFirstResponse()
  search.setText('roof')
  await advanceTime(300)
  search.setText('roof tiles')
  await advanceTime(500)
  expect(search.getState()).toMatchObject({ status: 'done', results: [{ title: 'roof tiles' }] })
  await advanceTime(1000)
  expect(search.getState().results).toEqual([{ id: 2, title: 'roof tiles' }])
})
