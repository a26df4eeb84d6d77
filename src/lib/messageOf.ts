/**
 * A failure in words for people. What broke off with a fault of ours has none: it is reported like
 * any uncaught error, and the user reads a plain sentence.
 */
export function toReadableError(failure: unknown): Error {
  if (!(failure instanceof Error)) return new Error(String(failure))
  if (!FAULTS.some((Fault) => failure instanceof Fault)) return failure
  globalThis.reportError?.(failure)
  return new Error('Something went wrong here. Please try again.', { cause: failure })
}

/** What a failure says about itself, whatever was thrown. */
export const messageOf = (failure: unknown): string => toReadableError(failure).message

const FAULTS = [TypeError, ReferenceError, RangeError]
