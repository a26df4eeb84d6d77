import { afterEach, expect, test, vi } from 'vitest'
import { RequestError } from './http.ts'
import { getErrorMessage } from './getErrorMessage.ts'

afterEach(() => vi.unstubAllGlobals())

test('getErrorMessage returns messages that are meant for users, and reports programming errors', () => {
  const reportError = vi.fn()
  vi.stubGlobal('reportError', reportError)
  expect(getErrorMessage(new RequestError('This name is taken.', 'http', 422))).toBe(
    'This name is taken.',
  )
  expect(getErrorMessage('no such file')).toBe('no such file')
  expect(reportError).not.toHaveBeenCalled()

  const fault = new TypeError("Cannot read properties of undefined (reading 'name')")
  expect(getErrorMessage(fault)).toMatch(/^Something went wrong/)
  expect(reportError).toHaveBeenCalledWith(fault)
})
