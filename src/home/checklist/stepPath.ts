/**
 * Splits the description of a step, such as "Dashboard (top) > Help Guide - when needed", into
 * places and a note.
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
