import remend from 'remend'

/** These would change more than the end. */
const LEFT_ALONE = { singleTilde: false, comparisonOperators: false, katex: false, htmlTags: false }

/**
 * Closes what is still open at the end of a text that grows: bold words are bold from their first
 * letter, a link shows its words alone, and a picture nothing. What stands before `from` is left as
 * it is.
 */
export function closeSigns(text: string, from = 0): string {
  const end = text.slice(from).replace(UNDECIDED, '')
  const signs = end.replace(NO_SIGN, (letters) => '.'.repeat(letters.length))
  const closed = remend(signs, LEFT_ALONE).replace(HALF_LINK, closeInside).replace(ADDRESS, '')
  let same = 0
  while (same < end.length && closed[same] === signs[same]) same++
  return text.slice(0, from) + end.slice(0, same) + closed.slice(same)
}

/** Only what follows tells whether a star begins a word, a bracket ends a link, or a box a task. */
const UNDECIDED = /(?:(?<=^|[\s(])[*_~`]+|(?<!\\)\]|(?<=[-*+] )\[[ x]?\]? ?)$/i

/** What begins neither a link nor slanted words: "\[", "[^1]", "[a][1]", "a[i](see below", "*.txt". */
const NO_SIGN =
  /\\[[\]]|\[(?=\^)|(?<=\])\[|(?<=\])\((?=[^\s()<]+\s+[^\s"'()])|(?<=^|[\s/(])\*+(?=[./])/g

/** Stands in the place of one that is still on its way. Where no link is read, it would show. */
const ADDRESS = /streamdown:incomplete-(?:link|image)/g
const HALF_LINK = /(!?)\[([^[\]]*)(?=\]\(streamdown:)/

const closeInside = (_link: string, picture: string, words: string) =>
  picture ? '![' : `[${remend(words, LEFT_ALONE)}`
