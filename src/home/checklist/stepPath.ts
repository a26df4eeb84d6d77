/** The way that a step’s description tells: "Dashboard (top) > Help Guide - when needed". */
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
