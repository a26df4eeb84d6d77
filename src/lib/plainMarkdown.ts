const COMMENT = /<!--[\s\S]*?-->/g
const LINK = /!?\[([^[\]]*)\]\((?:[^()]|\([^()]*\))*\)/g
/** Inside a word an underscore is no mark: "crew_plan.csv". */
const MARKS = /[*`#]|~~|(?<![\p{L}\p{N}])_+|_+(?![\p{L}\p{N}])/gu
const QUOTED = /^[ \t]*(?:>[ \t]?)+/gm
/** What draws a table: the line below its headings, and the strokes between its cells. */
const TABLE_LINE = /^[ \t:|-]+$/gm
const STROKES = /(?<=\s|^)\||\|(?=\s|$)/gm
/** Within a cell there is no other way to begin a new line. */
const BREAK = /<br\s*\/?>/gi
const PICTURES = /\p{Extended_Pictographic}|\p{Emoji_Modifier}|[\ufe0f\u200d]/gu

/** What a text in Markdown says, on one line: for excerpts. */
export const plainMarkdown = (text: string): string =>
  text
    .replaceAll(COMMENT, '')
    // A picture may stand in a link.
    .replaceAll(LINK, '$1')
    .replaceAll(LINK, '$1')
    .replaceAll(QUOTED, '')
    .replaceAll(TABLE_LINE, '')
    .replaceAll(STROKES, ' ')
    .replaceAll(BREAK, ' ')
    .replaceAll(MARKS, '')
    .replaceAll(PICTURES, '')
    .replaceAll(/\s+/g, ' ')
    .trim()
