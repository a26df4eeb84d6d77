/** Whether `ids` contains the ID or its beginning: "calendar" includes "calendar-today". */
export const matchesPromptId = (ids: string, id: string): boolean =>
  ids.split(' ').some((idOrPrefix) => id === idOrPrefix || id.startsWith(`${idOrPrefix}-`))
