import remend from 'remend'

/** These would change more than the end. */
const LEFT_ALONE = { singleTilde: false, comparisonOperators: false, katex: false, htmlTags: false }

/**
 * Closes what is still open at the end of a text that grows: bold words are bold from their first
 * letter, and a link shows its words alone. What stands before `from` is left as it is.
 */
export const closeSigns = (text: string, from = 0): string =>
  text.slice(0, from) + remend(text.slice(from), LEFT_ALONE)
