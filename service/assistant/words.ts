import { ellipsis } from '../../src/lib/text.ts'

/** Whole words, whatever stands between them: "the Harbor-Street roof" says "harbor street". */
export const mentions = (text: string, words: string) => wordMatcher(text)(words)

/** The same for many words in one text. */
export function wordMatcher(text: string): (words: string) => boolean {
  const heard = spaced(text)
  return (words) => heard.includes(spaced(words))
}

/** "Ladders" and "ladder" are one word. */
const spaced = (text: string) =>
  ` ${text
    .toLowerCase()
    .replaceAll(/[^\p{L}\d]+/gu, ' ')
    .replaceAll(/(?<=\p{L}{4})s(?= |$)/gu, '')
    .trim()} `

/** What a sentence is about, without the words that stand in any. */
export const wordsOf = (text: string): string[] =>
  [...new Set(text.toLowerCase().match(/\p{L}{4,}/gu))].filter((word) => !COMMON.has(word))

export const COMMON: ReadonlySet<string> = new Set(
  'about added after also anything attention been before here could does each find first five four from give have help into just last later like list long look looks make many more most much need needs next only other over please read record records review saved scope should show some still summarize tell than that their them then there these they this those three using view want were what when where which will with work workspace would write your'.split(
    ' ',
  ),
)

/** How many of these words each has, the most first. */
export const byFit = <Row>(
  rows: readonly Row[],
  words: readonly string[],
  textOf: (row: Row) => string,
) =>
  rows
    .map((row) => ({ row, score: words.filter(wordMatcher(textOf(row))).length }))
    .toSorted((one, other) => other.score - one.score)

export const quotedIn = (sentence: string): string[] =>
  [...sentence.matchAll(/[“"]([^”"]+)[”"]/g)].map(([, words = '']) => words)

/** What is said in quotation marks, and the names of people, places and jobs. */
export function namesIn(sentence: string): string[] {
  const names = [...(sentence.match(NAMES) ?? []), ...(sentence.match(FILES) ?? [])]
  return [...quotedIn(sentence), ...names.filter((name) => !TIMES.test(name))]
}

/** Words with a capital that don't begin the sentence. */
const NAMES = /(?<=[\p{L}\d,:’'] |\()\p{Lu}\p{L}+(?:[ ’'-]\p{Lu}\p{L}+)*(?![\p{L}\d-])/gu
const FILES = /[\w-]+\.(?:csv|docx?|jpe?g|md|pdf|png|pptx?|txt|xlsx?)\b/gi
const TIMES =
  /^(?:(?:mon|tues|wednes|thurs|fri|satur|sun)day|january|february|march|april|may|june|july|august|september|october|november|december|quorvin)$/i

export const asksForSum = (question: string) =>
  /\bhow much\b|\b(?:costs?|prices?|worth)\b/i.test(question)
export const hasSum = (text: string) => /[$€]\d/.test(text)

/** What a longer text says to a question, in one sentence. */
export function sentenceAbout(text: string, question: string): string | undefined {
  const words = wordsOf(question)
  const [best] = text
    .split(/\n+|(?<=[.!?]) /)
    // A card stands by itself.
    .filter((sentence) => !sentence.startsWith('[['))
    .map((sentence) => {
      const shared = words.filter(wordMatcher(sentence)).length
      const isSum = shared > 0 && asksForSum(question) && hasSum(sentence)
      return { sentence, score: shared + (isSum ? 2 : 0) }
    })
    .toSorted((a, b) => b.score - a.score)
  if (!best || best.score === 0) return undefined
  return best.sentence.replace(/^(?:[-#>*]+\s+|[|\s]+)+|[|\s]+$/g, '').replaceAll(/\s*\|\s*/g, ', ')
}

/** A long wish as a name: it ends where a thought does. */
export function headline(wish: string): string {
  const isLong = wish.split(' ').length > 8
  const head = isLong ? (HEAD.exec(wish)?.[0] ?? ellipsis(wish, 60)) : wish
  return capitalized(head.replace(/[,;:.]$/, ''))
}

const HEAD =
  /^\S+(?: \S+){2,7}(?= (?:and|or|but|so|that|which|who|whether|if|when|while|with|for|to|of|in|on|at|from|by|about) )/i

/** A file is called without its extension. */
export const withoutEnding = (title: string) => title.replace(/\.[a-z]\w{1,3}$/i, '')

export const capitalized = (text: string) => text.replace(/^./u, (first) => first.toUpperCase())
