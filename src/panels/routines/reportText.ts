const COMMENT = /<!--[\s\S]*?-->/g
const LINK = /!?\[([^[\]]*)\]\((?:[^()]|\([^()]*\))*\)/g
/** Inside a word an underscore is no mark: "crew_plan.csv". */
const MARKS = /[*`#]|(?<![\p{L}\p{N}])_+|_+(?![\p{L}\p{N}])/gu
const PICTURES = /\p{Extended_Pictographic}|\p{Emoji_Modifier}|[\ufe0f\u200d]/gu

/** A report's words on one line, for excerpts. */
export const plainReportText = (text: string): string =>
  text
    .replaceAll(COMMENT, '')
    // A picture may stand in a link.
    .replaceAll(LINK, '$1')
    .replaceAll(LINK, '$1')
    .replaceAll(MARKS, '')
    .replaceAll(PICTURES, '')
    .replaceAll(/\s+/g, ' ')
    .trim()
