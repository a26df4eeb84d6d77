import type { TextElement } from '../document/records.ts'
import { expandColors } from '../document/textColorRuns.ts'

export interface ColorRun {
  text: string
  color: string
}

/** Splits each line of a text into parts of the same color. */
export function lineColorRuns(
  { text, text_colors, fill }: Pick<TextElement, 'text' | 'text_colors' | 'fill'>,
  lines: readonly string[],
): ColorRun[][] {
  const colors = expandColors(text, text_colors)
  let from = 0
  return lines.map((line) => {
    const at = text.indexOf(line, from)
    // The line doesn't occur in the text, because the stored lines are outdated. The colors of its
    // letters are therefore unknown, so use the main color of the text object.
    if (at < 0) return [{ text: line, color: fill }]
    const first = Array.from(text.slice(0, at)).length
    from = at + line.length
    if (text[from] === '\n') from++
    return mergeLettersIntoColorRuns(
      Array.from(line, (letter, index) => ({
        text: letter,
        color: colors[first + index] ?? fill,
      })),
    )
  })
}

function mergeLettersIntoColorRuns(letters: readonly ColorRun[]): ColorRun[] {
  const runs: ColorRun[] = []
  for (const letter of letters) {
    const last = runs.at(-1)
    if (last?.color === letter.color) last.text += letter.text
    else runs.push({ ...letter })
  }
  return runs
}
