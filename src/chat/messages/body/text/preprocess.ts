import { findFencedCode } from './fences.ts'

/**
 * Converts the assistant's text to Markdown: removes tool calls and the markers of drafts, and
 * converts icons to images. Code isn't changed.
 */
export const preprocessMessageMarkdown = (message: string): string =>
  cleanMessageMarkdown(message, (prose) =>
    prose
      .replace(ICON, (_token, name: string) => {
        const icon = `qv-icon-${name.toLowerCase()}`
        return `![${icon}](#${icon})`
      })
      // Add a blank line before a list, quote or table that directly follows a line of text.
      // Without it, Markdown may not recognize them.
      .replace(/^(.*[^|\n])\n(?=(- |\d+\. |> |\| ))/gm, (line, words: string, next: string) =>
        '>|'.includes(next[0] ?? '') && words.startsWith(next[0] ?? '') ? line : `${line}\n`,
      ),
  )

/**
 * Like `preprocessMessageMarkdown`, but removes icons instead of converting them, and keeps the
 * assistant's line breaks.
 */
export const removeInternalMarkupForCopy = (message: string): string =>
  cleanMessageMarkdown(message, (prose) => prose.replace(new RegExp(`${ICON.source} ?`, 'gi'), ''))

const ICON = /:qv-icon:([a-z\d-]+):/gi

function cleanMessageMarkdown(message: string, convertProse: (prose: string) => string): string {
  const text = removeToolCalls(message.replaceAll('\r\n', '\n'))
  const removeDraftMarkers = createWritingBlockMarkerRemover()
  let result = ''
  let from = 0
  for (let code = findFencedCode(text); code; code = findFencedCode(text, from)) {
    const prose = removeToolMarkup(removeDraftMarkers(text.slice(from, code.start)))
    result += convertProse(prose) + text.slice(code.start, code.end)
    from = code.end
  }
  return result + convertProse(removeToolMarkup(removeDraftMarkers(text.slice(from))))
}

/**
 * Removes tool calls, including any code blocks inside them. An unfinished call extends to the end
 * of the text.
 */
function removeToolCalls(text: string): string {
  let result = text
  let from = 0
  for (;;) {
    const call = result.slice(from).search(/<function_calls\b/i) + from
    if (call < from) return result
    const code = findFencedCode(result, from)
    if (code && code.start < call) from = code.end
    else {
      const [end] = /<\/function_calls\s*>/i.exec(result.slice(call)) ?? []
      const rest = end ? result.slice(result.indexOf(end, call) + end.length) : ''
      result = result.slice(0, call) + rest
      from = call
    }
  }
}

/**
 * Returns a function that removes the lines that mark the start and end of a draft: ":::writing"
 * and ":::".
 */
function createWritingBlockMarkerRemover(): (text: string) => string {
  let isInside = false
  return (text) => {
    if (!text.includes(':::')) return text
    return text
      .split('\n')
      .filter((line) => {
        const isWritingBlockMarker = (
          isInside ? /^\s*:::\s*$/ : /^\s*:::writing(?:\{.*\})?\s*$/
        ).test(line)
        if (isWritingBlockMarker) isInside = !isInside
        return !isWritingBlockMarker
      })
      .join('\n')
  }
}

const removeToolMarkup = (text: string): string =>
  removeMatchesUpToClosingCharacter(
    removeMatchesUpToClosingCharacter(text, TOOL_TAG, '>'),
    TOOL_NOTE,
    ']',
  ).replace(/\n{3,}/g, '\n\n')

const TOOL_TAG = /<\/?(?:function_calls|invoke|parameter)\b[^>]*>/gi
const TOOL_NOTE = /\[Used:[^\]]*\]/gi

/**
 * Removes everything that matches the pattern. Only searches up to the last closing character.
 * Otherwise, each unclosed tag would scan the rest of the text.
 */
function removeMatchesUpToClosingCharacter(
  text: string,
  pattern: RegExp,
  closingCharacter: string,
): string {
  const last = text.lastIndexOf(closingCharacter) + 1
  return text.slice(0, last).replace(pattern, '') + text.slice(last)
}
