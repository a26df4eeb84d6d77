/**
 * Splits the description of a checklist step into the places in the app where it can be found, and
 * a note. Example: "Dashboard (top) > Help Guide - when needed".
 */
export function stepPathParts(description: string): { places: string[]; note: string } {
  const [path = '', ...notes] = description.split(' - ')
  const places = path
    .split(' > ')
    .map((place) =>
      place
        .replaceAll(/\([^)]*\)/g, ' ')
        .replaceAll(/\s+/g, ' ')
        .trim(),
    )
    .filter(Boolean)
  return { places, note: notes.join(' - ') }
}
