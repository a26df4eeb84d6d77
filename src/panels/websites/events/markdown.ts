/** Part of an event's text. It is either completely bold or not bold at all. */
export interface CopyText {
  text: string
  isBold: boolean
}

export type CopyBlock =
  | { kind: 'heading' | 'paragraph'; texts: CopyText[] }
  | { kind: 'list'; items: CopyText[][] }

/**
 * Parses the text that is published for an event. The only markup is "## Heading", "- item" and
 * "**bold**".
 */
export function parseEventMarkdown(markdown: string): CopyBlock[] {
  const blocks: CopyBlock[] = []
  let lines: string[] = []
  let items: string[] = []
  const finishParagraphOrList = () => {
    if (lines.length > 0) blocks.push({ kind: 'paragraph', texts: parseBoldText(lines.join(' ')) })
    if (items.length > 0) blocks.push({ kind: 'list', items: items.map(parseBoldText) })
    lines = []
    items = []
  }
  for (const line of markdown.split(/\r\n|\r|\n/).map((each) => each.trim())) {
    const [, heading] = /^#{1,3}\s+(.+)$/.exec(line) ?? []
    const [, item] = /^[-*]\s+(.+)$/.exec(line) ?? []
    if (!line || heading) finishParagraphOrList()
    if (heading) blocks.push({ kind: 'heading', texts: parseBoldText(heading) })
    else if (item) {
      if (lines.length > 0) finishParagraphOrList()
      items.push(item)
    } else if (line) {
      if (items.length > 0) finishParagraphOrList()
      lines.push(line)
    }
  }
  finishParagraphOrList()
  return blocks
}

/**
 * Splits a text into bold and normal parts. `split` returns the text between two `**` at the odd
 * indexes.
 */
const parseBoldText = (text: string): CopyText[] =>
  text
    .split(/\*\*(.+?)\*\*/)
    .map((part, index) => ({ text: part, isBold: index % 2 === 1 }))
    .filter((part) => part.text !== '')
