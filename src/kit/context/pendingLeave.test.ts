import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { replaceAsker } from '../page/ask.ts'
import { createTypedText, type TypedFacts } from './typedText.ts'
import { createTypedPart } from './typedPart.ts'
import { createTypedTexts } from './typedTexts.ts'

const asked: string[] = []
let answer = true
let restore = () => {}

beforeEach(() => {
  vi.useFakeTimers()
  asked.length = 0
  answer = true
  restore = replaceAsker({
    alert: () => {},
    prompt: () => null,
    confirm(question) {
      asked.push(question)
      return answer
    },
  })
})
afterEach(() => {
  vi.useRealTimers()
  restore()
})

/** A panel with a form whose text is being saved, in a part of it. */
function setUp() {
  const panel = createTypedTexts(() => true)
  const part = createTypedPart(panel)
  const gone: string[] = []
  const add = (facts: Partial<TypedFacts> = {}) => {
    let isSaving = facts.delaysLeaving !== undefined
    const text = createTypedText()
    text.update({
      isDirty: () => true,
      isSaving: () => isSaving,
      ...facts,
      ...(facts.delaysLeaving && { delaysLeaving: () => isSaving }),
    })
    part.add(text)
    return {
      text,
      async end(hasWorked: boolean) {
        isSaving = false
        if (hasWorked) text.discard()
        part.saveEnded(text, hasWorked)
        await vi.advanceTimersByTimeAsync(0)
      },
    }
  }
  const leave = (way: string, from = panel) => from.confirmLeave(() => gone.push(way))
  return { panel, part, gone, add, leave }
}

const SAVED = { delaysLeaving: () => true }

test('nothing on its way: one goes at once, and is asked about what is typed', () => {
  const { part, gone, add, leave } = setUp()
  leave('first')
  add({ question: 'Discard this trip?' })
  answer = false
  leave('second', part)
  expect(gone).toEqual(['first'])
  expect(asked).toEqual(['Discard this trip?'])
})

test.each([
  ['goes once that is saved', true, ['back']],
  ['stays when that fails', false, []],
])('whoever leaves during a save %s', async (_, hasWorked, then) => {
  const { gone, add, leave } = setUp()
  const trip = add(SAVED)
  leave('back')
  expect(gone).toEqual([])
  await trip.end(hasWorked)
  expect(gone).toEqual(then)
  expect(asked).toEqual([])
})

test('the latest way counts, also one that had nothing to wait for', async () => {
  const { panel, gone, add, leave } = setUp()
  const trip = add(SAVED)
  leave('back')
  leave('other')
  await trip.end(true)
  expect(gone).toEqual(['other'])

  const next = add(SAVED)
  leave('back')
  leave('tab', createTypedPart(panel))
  await next.end(true)
  expect(gone).toEqual(['other', 'tab'])
})

test('of several saves it waits for all, and what follows from them comes first', async () => {
  const { gone, add, leave } = setUp()
  const [trip, sign] = [add(SAVED), add(SAVED)]
  leave('back')
  await trip.end(true)
  expect(gone).toEqual([])
  const ended = sign.end(true)
  gone.push('saved')
  await ended
  expect(gone).toEqual(['saved', 'back'])
})

test('what is typed meanwhile is asked about then', async () => {
  const { gone, add, leave } = setUp()
  const trip = add(SAVED)
  leave('back')
  add()
  answer = false
  await trip.end(true)
  expect(gone).toEqual([])
  expect(asked).toHaveLength(1)
})

test('after a while it is told why, and then one may go without the answer', async () => {
  const { panel, gone, add, leave } = setUp()
  const trip = add(SAVED)
  const { store, goNow } = panel.pendingLeave
  leave('back')
  vi.advanceTimersByTime(399)
  expect(store.getState().waiting).toBeNull()
  vi.advanceTimersByTime(1)
  expect(store.getState().waiting).toBe('told')
  vi.advanceTimersByTime(7600)
  expect(store.getState().waiting).toBe('long')
  goNow()
  expect(gone).toEqual(['back'])
  expect(store.getState().waiting).toBeNull()
  await trip.end(false)
  expect(gone).toEqual(['back'])
})

test('whoever goes without the answer is still asked about what was typed since', () => {
  const { panel, gone, add, leave } = setUp()
  add({ delaysLeaving: () => true, isSaving: () => false })
  leave('back')
  answer = false
  panel.pendingLeave.goNow()
  expect(gone).toEqual([])
  expect(asked).toHaveLength(1)
})

test('nobody is asked about words that are kept, until what keeps them goes', () => {
  const { panel, part, gone, add, leave } = setUp()
  const keptIn = {}
  add({ keptIn })
  leave('other form', part)
  expect(gone).toEqual(['other form'])
  expect(asked).toEqual([])

  const kept = createTypedText()
  kept.update({ isDirty: () => false, container: keptIn })
  panel.add(kept)
  answer = false
  leave('list')
  expect(gone).toEqual(['other form'])
  expect(asked).toHaveLength(1)
})
