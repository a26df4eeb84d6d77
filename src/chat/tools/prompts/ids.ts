/** Whether `ids` names the entry, or what its id begins with: "calendar" names "calendar-today". */
export const covers = (ids: string, id: string): boolean =>
  ids.split(' ').some((named) => id === named || id.startsWith(`${named}-`))
