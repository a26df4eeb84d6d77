import { expect, test, vi } from 'vitest'
import { createPanelFeedback, MIN_ERROR_MS } from './panelFeedback.ts'

test('an error is cleared by the next successful action, but not by one that began before it was read', () => {
  vi.useFakeTimers()
  const outcomes = createPanelFeedback()
  const isOver = outcomes.startAction()
  const clear = vi.fn()
  const forget = outcomes.trackError(clear)
  outcomes.startAction()()
  vi.advanceTimersByTime(MIN_ERROR_MS)
  isOver()
  expect(clear).not.toHaveBeenCalled()
  outcomes.startAction()()
  expect(clear).toHaveBeenCalledOnce()
  outcomes.clearErrors()
  forget()
  outcomes.clearErrors()
  expect(clear).toHaveBeenCalledTimes(2)
  vi.useRealTimers()
})
