/*
 * Checks how leaving a panel waits for pending saves, when the user is asked about unsaved text,
 * and when the waiting notice changes. `setUp` puts forms into a part nested in a panel, and a
 * departure that goes through adds its name to `destinations`. The faked confirm dialog records
 * its questions in `asked` and replies with `answer`, so a test sets `answer` before the step that
 * may ask. The clock is faked and moves only when a test advances it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { replaceBrowserDialogs } from '../page/browserDialogs.ts'
import { createUnsavedInput, type UnsavedInputFacts } from './unsavedInput.ts'
import { createNestedUnsavedInputTracker } from './createNestedUnsavedInputTracker.ts'
import { createUnsavedInputTracker } from './unsavedInputTracker.ts'

const asked: string[] = []
let answer = true
let restore = () => {}

beforeEach(() => {
  vi.useFakeTimers()
  asked.length = 0
  answer = true
  restore = replaceBrowserDialogs({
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

/** Creates a panel with forms in one part of it. Forms with `delaysLeaving` are being saved. */
function setUp() {
  const panel = createUnsavedInputTracker(() => true)
  const part = createNestedUnsavedInputTracker(panel)
  const destinations: string[] = []
  const add = (facts: Partial<UnsavedInputFacts> = {}) => {
    // Passing `delaysLeaving` at all marks the form as being saved. The passed function itself
    // isn't used: the last spread below replaces it with one that follows `isSaving`, so that
    // `end` can finish the save.
    let isSaving = facts.delaysLeaving !== undefined
    const text = createUnsavedInput()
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
        // `handleSaveEnd` checks `delaysLeaving` again before it leaves, so the save must count as
        // ended by then. Discarding the text after a success keeps the confirm dialog from asking
        // about it.
        isSaving = false
        if (hasWorked) text.discard()
        part.handleSaveEnd(text, hasWorked)
        // Advancing by 0 ms lets the promise callbacks run that `handleSaveEnd` waits for, without
        // bringing the notices closer.
        await vi.advanceTimersByTimeAsync(0)
      },
    }
  }
  const leave = (destination: string, from = panel) =>
    from.confirmLeave(() => destinations.push(destination))
  return { panel, part, destinations, add, leave }
}

const SAVED = { delaysLeaving: () => true }

test('if no save is pending, the user can leave immediately, and is only asked about unsaved input', () => {
  const { part, destinations, add, leave } = setUp()
  leave('first')
  add({ question: 'Discard this trip?' })
  answer = false
  leave('second', part)
  expect(destinations).toEqual(['first'])
  expect(asked).toEqual(['Discard this trip?'])
})

test.each([
  ['happens once it has succeeded', true, ['back']],
  ['is canceled if it fails', false, []],
])('leaving during a save %s', async (_, hasWorked, then) => {
  const { destinations, add, leave } = setUp()
  const trip = add(SAVED)
  leave('back')
  expect(destinations).toEqual([])
  await trip.end(hasWorked)
  expect(destinations).toEqual(then)
  expect(asked).toEqual([])
})

test('a second attempt to leave replaces the first, even if the second one doesn’t have to wait for a save', async () => {
  const { panel, destinations, add, leave } = setUp()
  const trip = add(SAVED)
  leave('back')
  leave('other')
  await trip.end(true)
  expect(destinations).toEqual(['other'])

  const next = add(SAVED)
  leave('back')
  // The new tracker holds no forms, so this leaves at once. `runWhenSaved` alone wouldn't cancel
  // the waiting "back" in that case, and it would still happen when the save ends.
  leave('tab', createNestedUnsavedInputTracker(panel))
  await next.end(true)
  expect(destinations).toEqual(['other', 'tab'])
})

test('leaving waits until all pending saves have ended and the code that awaited them has run', async () => {
  const { destinations, add, leave } = setUp()
  const [trip, sign] = [add(SAVED), add(SAVED)]
  leave('back')
  await trip.end(true)
  expect(destinations).toEqual([])
  // Not awaited yet: `end` runs up to its first `await`, so "saved" is pushed before any promise
  // callback. Leaving directly inside `handleSaveEnd` would put "back" first.
  const ended = sign.end(true)
  destinations.push('saved')
  await ended
  expect(destinations).toEqual(['saved', 'back'])
})

test('if the user types while a pending save delays leaving, they are asked before the new text is discarded', async () => {
  const { destinations, add, leave } = setUp()
  const trip = add(SAVED)
  leave('back')
  add()
  answer = false
  await trip.end(true)
  expect(destinations).toEqual([])
  expect(asked).toHaveLength(1)
})

test('leaving during a slow save shows a notice, and later offers to leave without waiting', async () => {
  const { panel, destinations, add, leave } = setUp()
  const trip = add(SAVED)
  const { store, leaveNow } = panel.pendingLeave
  leave('back')
  vi.advanceTimersByTime(399)
  expect(store.getState().waiting).toBeNull()
  vi.advanceTimersByTime(1)
  expect(store.getState().waiting).toBe('saving')
  // Both timers start with the attempt to leave, so 400 + 7600 reaches the 8000 ms of the second
  // one.
  vi.advanceTimersByTime(7600)
  expect(store.getState().waiting).toBe('canLeave')
  leaveNow()
  expect(destinations).toEqual(['back'])
  expect(store.getState().waiting).toBeNull()
  // The attempt is already over, so the late end of the save must neither leave a second time nor
  // bring the user back.
  await trip.end(false)
  expect(destinations).toEqual(['back'])
})

test('leaving without waiting for a save still asks about text that was typed during the save', () => {
  const { panel, destinations, add, leave } = setUp()
  // The form delays leaving but reports no save of its own, so its text still counts as unsaved
  // after `leaveNow` has stopped the waiting.
  add({ delaysLeaving: () => true, isSaving: () => false })
  leave('back')
  answer = false
  panel.pendingLeave.leaveNow()
  expect(destinations).toEqual([])
  expect(asked).toHaveLength(1)
})

test('if a form’s unsaved text is kept by another view, the user is asked about it only when that view is closed, too', () => {
  const { panel, part, destinations, add, leave } = setUp()
  const keeper = {}
  add({ keptBy: keeper })
  leave('other form', part)
  expect(destinations).toEqual(['other form'])
  expect(asked).toEqual([])

  const container = createUnsavedInput()
  // The container has no unsaved text itself. It only links the panel to the kept form through the
  // same `keeper` object, and that is enough for the question.
  container.update({ isDirty: () => false, hiddenFormsOf: keeper })
  panel.add(container)
  answer = false
  leave('list')
  expect(destinations).toEqual(['other form'])
  expect(asked).toHaveLength(1)
})
