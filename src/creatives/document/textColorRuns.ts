import type { TextColorRun } from './records.ts'

/** Letters are code points: an emoji counts as one. */
const lettersOf = (text: string) => Array.from(text)

type Colours = readonly (string | null)[]

/** The colour of each letter, null where it has none of its own. A later run lies over an earlier one. */
export function expandColors(text: string, runs: readonly TextColorRun[] = []): (string | null)[] {
  const colours: (string | null)[] = lettersOf(text).map(() => null)
  for (const { start, end, color } of runs)
    colours.fill(color, Math.max(0, start), Math.max(0, Math.min(colours.length, end)))
  return colours
}

/** As few runs as say the same. */
export function compressColors(colours: Colours): TextColorRun[] {
  const runs: TextColorRun[] = []
  for (const [at, color] of colours.entries()) {
    if (!color) continue
    const last = runs.at(-1)
    if (last?.end === at && last.color === color) last.end = at + 1
    else runs.push({ start: at, end: at + 1, color })
  }
  return runs
}

/** Gives letters a colour, or takes theirs. */
export const setColorRange = (
  text: string,
  runs: readonly TextColorRun[] | undefined,
  start: number,
  end: number,
  color: string | null,
): TextColorRun[] =>
  compressColors(
    expandColors(text, runs).map((known, at) => (at >= start && at < end ? color : known)),
  )

/** After a text was edited: what stands before and behind the change keeps its colours. */
export function remapColors(
  before: string,
  after: string,
  runs: readonly TextColorRun[] | undefined,
): TextColorRun[] {
  const [old, now] = [lettersOf(before), lettersOf(after)]
  const shorter = Math.min(old.length, now.length)
  let leading = 0
  while (leading < shorter && old[leading] === now[leading]) leading++
  let trailing = 0
  while (trailing < shorter - leading && old.at(-1 - trailing) === now.at(-1 - trailing)) trailing++
  const colours = expandColors(before, runs)
  return compressColors(
    now.map((_letter, at) => {
      if (at < leading) return colours[at] ?? null
      if (at >= now.length - trailing) return colours[at + old.length - now.length] ?? null
      return null
    }),
  )
}

/** A selection as fields give it, counted in letters. */
export const codePointRange = (text: string, start: number, end: number): [number, number] => [
  lettersOf(text.slice(0, start)).length,
  lettersOf(text.slice(0, end)).length,
]
