/**
 * Whether `idsOrPrefixes` contains the ID of a prompt, or the beginning of that ID. For example,
 * "calendar" matches "calendar-today".
 */
export const matchesAnyPromptId = (idsOrPrefixes: string, id: string): boolean =>
  idsOrPrefixes
    .split(' ')
    .some((idOrPrefix) => id === idOrPrefix || id.startsWith(`${idOrPrefix}-`))
