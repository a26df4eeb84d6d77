import type { TextColorRun } from './records.ts'

/** Splits a text into code points, so that an emoji counts as one letter. */
const splitIntoCharacters = (text: string) => Array.from(text)

type Colors = readonly (string | null)[]

/**
 * Returns the color of each letter of a text, or null for letters without a color of their own.
 * Later color runs override earlier ones.
 */
export function expandColors(text: string, runs: readonly TextColorRun[] = []): (string | null)[] {
  const colors: (string | null)[] = splitIntoCharacters(text).map(() => null)
  for (const { start, end, color } of runs)
    colors.fill(color, Math.max(0, start), Math.max(0, Math.min(colors.length, end)))
  return colors
}

/**
 * Converts the colors of single letters to color runs. Adjacent letters of the same color share a
 * run.
 */
function compressColors(colors: Colors): TextColorRun[] {
  const runs: TextColorRun[] = []
  for (const [index, color] of colors.entries()) {
    if (!color) continue
    const last = runs.at(-1)
    if (last?.end === index && last.color === color) last.end = index + 1
    else runs.push({ start: index, end: index + 1, color })
  }
  return runs
}

/**
 * Colors the letters of a text from `start` to `end`, which is exclusive. Null removes their color.
 */
export const setColorRange = (
  text: string,
  runs: readonly TextColorRun[] | undefined,
  start: number,
  end: number,
  color: string | null,
): TextColorRun[] =>
  compressColors(
    expandColors(text, runs).map((currentColor, index) =>
      index >= start && index < end ? color : currentColor,
    ),
  )

/**
 * Updates the color runs of a text after it was edited. Letters before and after the edited part
 * keep their colors.
 */
export function remapColors(
  before: string,
  after: string,
  runs: readonly TextColorRun[] | undefined,
): TextColorRun[] {
  const [old, now] = [splitIntoCharacters(before), splitIntoCharacters(after)]
  const shorter = Math.min(old.length, now.length)
  let leading = 0
  while (leading < shorter && old[leading] === now[leading]) leading++
  let trailing = 0
  while (trailing < shorter - leading && old.at(-1 - trailing) === now.at(-1 - trailing)) trailing++
  const colors = expandColors(before, runs)
  return compressColors(
    now.map((_letter, index) => {
      if (index < leading) return colors[index] ?? null
      if (index >= now.length - trailing) return colors[index + old.length - now.length] ?? null
      return null
    }),
  )
}

/** Converts the selection of a text field from UTF-16 units to code points. */
export const codePointRange = (text: string, start: number, end: number): [number, number] => [
  splitIntoCharacters(text.slice(0, start)).length,
  splitIntoCharacters(text.slice(0, end)).length,
]
