import { expect, test, vi } from 'vitest'
import { createOutcomes } from './outcomes.ts'

test('an error goes with the next success, not with one that was under way', () => {
  const outcomes = createOutcomes()
  const isOver = outcomes.begin()
  const clear = vi.fn()
  const forget = outcomes.follow(clear)
  isOver()
  expect(clear).not.toHaveBeenCalled()
  outcomes.begin()()
  expect(clear).toHaveBeenCalledOnce()
  outcomes.leaveView()
  forget()
  outcomes.leaveView()
  expect(clear).toHaveBeenCalledTimes(2)
})
