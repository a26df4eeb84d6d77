import remend from 'remend'

/** These options would change more than the end of the text. */
const LEFT_ALONE = { singleTilde: false, comparisonOperators: false, katex: false, htmlTags: false }

/**
 * Closes Markdown that is still open at the end of a streaming text: bold text is bold from its
 * first letter, an unfinished link displays only its text, and an unfinished image nothing. Text
 * before `from` isn't changed.
 */
export function closeSigns(text: string, from = 0): string {
  const end = text.slice(from).replace(UNDECIDED, '')
  const signs = end.replace(NO_SIGN, (letters) => '.'.repeat(letters.length))
  const closed = remend(signs, LEFT_ALONE).replace(HALF_LINK, closeInside).replace(ADDRESS, '')
  let same = 0
  while (same < end.length && closed[same] === signs[same]) same++
  return text.slice(0, from) + end.slice(0, same) + closed.slice(same)
}

/**
 * Characters at the end whose meaning depends on what follows: a star may start bold text, a
 * bracket may end a link, and a box may belong to a task.
 */
const UNDECIDED = /(?:(?<=^|[\s(])[*_~`]+|(?<!\\)\]|(?<=[-*+] )\[[ x]?\]? ?)$/i

/**
 * Text that starts neither a link nor emphasis: "\[", "[^1]", "[a][1]", "a[i](see below", "*.txt".
 */
const NO_SIGN =
  /\\[[\]]|\[(?=\^)|(?<=\])\[|(?<=\])\((?=[^\s()<]+\s+[^\s"'()])|(?<=^|[\s/(])\*+(?=[./])/g

/**
 * URL that `remend` inserts for an unfinished link or image. It would be visible where the parser
 * recognizes no link.
 */
const ADDRESS = /streamdown:incomplete-(?:link|image)/g
const HALF_LINK = /(!?)\[([^[\]]*)(?=\]\(streamdown:)/

const closeInside = (_link: string, picture: string, words: string) =>
  picture ? '![' : `[${remend(words, LEFT_ALONE)}`
