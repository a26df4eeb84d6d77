const COMMENT = /<!--[\s\S]*?-->/g
const LINK = /!?\[([^[\]]*)\]\((?:[^()]|\([^()]*\))*\)/g
/** An underscore inside a word isn't formatting: "crew_plan.csv". */
const MARKS = /[*`#]|~~|(?<![\p{L}\p{N}])_+|_+(?![\p{L}\p{N}])/gu
const QUOTED = /^[ \t]*(?:>[ \t]?)+/gm
/** The parts of a table: the line below its header, and the bars between its cells. */
const TABLE_LINE = /^[ \t:|-]+$/gm
const STROKES = /(?<=\s|^)\||\|(?=\s|$)/gm
/** The only way to break a line within a table cell. */
const BREAK = /<br\s*\/?>/gi
const PICTURES = /\p{Extended_Pictographic}|\p{Emoji_Modifier}|[\ufe0f\u200d]/gu

/** Returns the plain text of Markdown on a single line, for excerpts. */
export const plainMarkdown = (text: string): string =>
  text
    .replaceAll(COMMENT, '')
    // A link may contain an image, so this is done twice.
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
