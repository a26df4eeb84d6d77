/** Whether `ids` contains the ID or its beginning: "calendar" includes "calendar-today". */
export const covers = (ids: string, id: string): boolean =>
  ids.split(' ').some((named) => id === named || id.startsWith(`${named}-`))
