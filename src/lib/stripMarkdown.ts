const COMMENT = /<!--[\s\S]*?-->/g
const LINK = /!?\[([^[\]]*)\]\((?:[^()]|\([^()]*\))*\)/g
/** Matches formatting characters. An underscore inside a word isn't one: "crew_plan.csv". */
const FORMATTING = /[*`#]|~~|(?<![\p{L}\p{N}])_+|_+(?![\p{L}\p{N}])/gu
const QUOTE_PREFIX = /^[ \t]*(?:>[ \t]?)+/gm
/**
 * Match the parts of a Markdown table that aren't text: the line below its header, and the bars
 * between its cells.
 */
const TABLE_LINE = /^[ \t:|-]+$/gm
const CELL_SEPARATORS = /(?<=\s|^)\||\|(?=\s|$)/gm
/** Matches `<br>`, the only way to break a line within a table cell. */
const LINE_BREAK = /<br\s*\/?>/gi
const EMOJI = /\p{Extended_Pictographic}|\p{Emoji_Modifier}|[\ufe0f\u200d]/gu

/** Returns the plain text of Markdown on a single line, for excerpts. */
export const stripMarkdown = (text: string): string =>
  text
    .replaceAll(COMMENT, '')
    // A link may contain an image, so this is done twice.
    .replaceAll(LINK, '$1')
    .replaceAll(LINK, '$1')
    .replaceAll(QUOTE_PREFIX, '')
    .replaceAll(TABLE_LINE, '')
    .replaceAll(CELL_SEPARATORS, ' ')
    .replaceAll(LINE_BREAK, ' ')
    .replaceAll(FORMATTING, '')
    .replaceAll(EMOJI, '')
    .replaceAll(/\s+/g, ' ')
    .trim()
