/** Addresses that links name, `[a]: https://…`, at the start of a block. Notes have a `^`. */
const DEFINITIONS = /(?<=^|\n[ \t]*\n)(?: {0,3}\[[^\]\n^][^\]\n]*\]:[ \t]+\S.*(?:\n|$))+/g

/** What a text defines for all that follows it, as a text of its own. */
export function definitionsIn(text: string): string {
  if (!text.includes(']:')) return ''
  return [...text.matchAll(DEFINITIONS)].map(([found]) => `${found.trimEnd()}\n\n`).join('')
}
