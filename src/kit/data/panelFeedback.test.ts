import { expect, test, vi } from 'vitest'
import { createPanelFeedback, MIN_ERROR_MS } from './panelFeedback.ts'

test('an error message is cleared by a successful action that starts five seconds later, but not by one that started before', () => {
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
