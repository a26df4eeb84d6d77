/**
 * Splits the description of a checklist step into the menu path that leads to it, and a note. For
 * example, "Dashboard (top) > Help Guide - when needed" has two places and the note "when needed".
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
