/**
 * Whether `ids` contains the ID of a prompt, or the beginning of that ID. For example, "calendar"
 * matches "calendar-today".
 */
export const matchesPromptId = (ids: string, id: string): boolean =>
  ids.split(' ').some((idOrPrefix) => id === idOrPrefix || id.startsWith(`${idOrPrefix}-`))
