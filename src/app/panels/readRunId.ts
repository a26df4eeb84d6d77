/** Returns the value if it looks like the id of an email review (a UUID), or else null. */
export const readRunId = (value: unknown): string | null =>
  typeof value === 'string' && /^[\da-f-]{36}$/i.test(value) ? value : null
