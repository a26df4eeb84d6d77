/**
 * Matches link definitions, such as `[a]: https://…`, at the start of a block. Footnotes, such as
 * `[^a]: …`, don't match.
 */
const DEFINITIONS = /(?<=^|\n[ \t]*\n)(?: {0,3}\[[^\]\n^][^\]\n]*\]:[ \t]+\S.*(?:\n|$))+/g

/**
 * Returns the link definitions of a part of an answer. They are added before later parts, which are
 * parsed separately, so that links there can use them.
 */
export function getMarkdownLinkDefinitions(text: string): string {
  if (!text.includes(']:')) return ''
  return [...text.matchAll(DEFINITIONS)].map(([found]) => `${found.trimEnd()}\n\n`).join('')
}
