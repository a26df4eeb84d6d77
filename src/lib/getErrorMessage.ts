/**
 * Converts anything that was thrown to an error with a message for the user. Programming errors,
 * such as a `TypeError`, get a general message and are reported like any uncaught error.
 */
export function toReadableError(failure: unknown): Error {
  if (!(failure instanceof Error)) return new Error(String(failure))
  if (!PROGRAMMING_ERRORS.some((Fault) => failure instanceof Fault)) return failure
  globalThis.reportError?.(failure)
  return new Error('Something went wrong here. Please try again.', { cause: failure })
}

/** Returns the message that the user sees for an error, whatever was thrown. */
export const getErrorMessage = (failure: unknown): string => toReadableError(failure).message

const PROGRAMMING_ERRORS = [TypeError, ReferenceError, RangeError]
