/** The id of an email review, when the value has the form of one. */
export const readRunId = (value: unknown): string | null =>
  typeof value === 'string' && /^[\da-f-]{36}$/i.test(value) ? value : null
