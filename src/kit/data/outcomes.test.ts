import { expect, test, vi } from 'vitest'
import { createOutcomes, READ_MS } from './outcomes.ts'

test('an error goes with the next success after it was read, not with one that was under way', () => {
  vi.useFakeTimers()
  const outcomes = createOutcomes()
  const isOver = outcomes.begin()
  const clear = vi.fn()
  const forget = outcomes.follow(clear)
  outcomes.begin()()
  vi.advanceTimersByTime(READ_MS)
  isOver()
  expect(clear).not.toHaveBeenCalled()
  outcomes.begin()()
  expect(clear).toHaveBeenCalledOnce()
  outcomes.leaveView()
  forget()
  outcomes.leaveView()
  expect(clear).toHaveBeenCalledTimes(2)
  vi.useRealTimers()
})
