import remend from 'remend'

/**
 * Options of `remend`, a library that completes unfinished Markdown. These are disabled, because
 * they would change more than the end of the text.
 */
const REMEND_OPTIONS = {
  singleTilde: false,
  comparisonOperators: false,
  katex: false,
  htmlTags: false,
}

/**
 * Closes Markdown that is still open at the end of a streaming text: bold text is bold from its
 * first letter, an unfinished link displays only its text, and an unfinished image nothing. Text
 * before `startIndex` isn't changed.
 */
export function closeOpenMarkdown(text: string, startIndex = 0): string {
  const end = text.slice(startIndex).replace(UNDECIDED_END, '')
  const maskedEnd = end.replace(NOT_MARKDOWN, (letters) => '.'.repeat(letters.length))
  const closed = remend(maskedEnd, REMEND_OPTIONS)
    .replace(UNFINISHED_LINK, closeUnfinishedLink)
    .replace(PLACEHOLDER_URL, '')
  let sameLength = 0
  while (sameLength < end.length && closed[sameLength] === maskedEnd[sameLength]) sameLength++
  return text.slice(0, startIndex) + end.slice(0, sameLength) + closed.slice(sameLength)
}

/**
 * Matches Markdown characters at the end of a streaming text whose meaning depends on what follows.
 * They are hidden until more text arrives: "*" may start bold text, "]" may be followed by the URL
 * of a link, and "[ ]" may be the checkbox of a task.
 */
const UNDECIDED_END = /(?:(?<=^|[\s(])[*_~`]+|(?<!\\)\]|(?<=[-*+] )\[[ x]?\]? ?)$/i

/**
 * Matches brackets and stars that start neither a link nor emphasis, such as "\[", "[^1]",
 * "a[i](see below" and "*.txt". They are masked, so that `remend` doesn't try to close them.
 */
const NOT_MARKDOWN =
  /\\[[\]]|\[(?=\^)|(?<=\])\[|(?<=\])\((?=[^\s()<]+\s+[^\s"'()])|(?<=^|[\s/(])\*+(?=[./])/g

/**
 * Matches the URL that `remend` inserts for an unfinished link or image. It is removed, because it
 * would be visible as text where the parser recognizes no link.
 */
const PLACEHOLDER_URL = /streamdown:incomplete-(?:link|image)/g
const UNFINISHED_LINK = /(!?)\[([^[\]]*)(?=\]\(streamdown:)/

const closeUnfinishedLink = (_link: string, imageMark: string, text: string) =>
  imageMark ? '![' : `[${remend(text, REMEND_OPTIONS)}`
