import { truncateWithEllipsis } from '../../src/lib/text.ts'

/**
 * Returns whether a text contains these whole words, with any separators: "the Harbor-Street roof"
 * contains "harbor street".
 */
export const containsWords = (text: string, words: string) => createWordMatcher(text)(words)

/** Like `containsWords`, but for checking many words in the same text. */
export function createWordMatcher(text: string): (words: string) => boolean {
  const heard = normalizeForWordComparison(text)
  return (words) => heard.includes(normalizeForWordComparison(words))
}

/**
 * Prepares a text for comparing whole words: in lowercase, without punctuation, and with "ladder"
 * for "ladders".
 */
const normalizeForWordComparison = (text: string) =>
  ` ${text
    .toLowerCase()
    .replaceAll(/[^\p{L}\d]+/gu, ' ')
    .replaceAll(/(?<=\p{L}{4})s(?= |$)/gu, '')
    .trim()} `

/** Returns the keywords of a text: its longer words, without common ones such as "about". */
export const getKeywords = (text: string): string[] =>
  [...new Set(text.toLowerCase().match(/\p{L}{4,}/gu))].filter((word) => !COMMON_WORDS.has(word))

export const COMMON_WORDS: ReadonlySet<string> = new Set(
  'about added after also anything attention been before here could does each find first five four from give have help into just last later like list long look looks make many more most much need needs next only other over please read record records review saved scope should show some still summarize tell than that their them then there these they this those three using view want were what when where which will with work workspace would write your'.split(
    ' ',
  ),
)

/** Sorts rows by how many of these words they contain. */
export const rankByMatch = <Row>(
  rows: readonly Row[],
  words: readonly string[],
  getText: (row: Row) => string,
) =>
  rows
    .map((row) => ({ row, score: words.filter(createWordMatcher(getText(row))).length }))
    .toSorted((one, other) => other.score - one.score)

export const findQuotedTexts = (sentence: string): string[] =>
  [...sentence.matchAll(/[“"]([^”"]+)[”"]/g)].map(([, words = '']) => words)

/** Finds quoted text, and the names of people, places, projects and files. */
export function findNamesAndQuotedTexts(sentence: string): string[] {
  const names = [...(sentence.match(NAMES) ?? []), ...(sentence.match(FILES) ?? [])]
  return [...findQuotedTexts(sentence), ...names.filter((name) => !TIMES.test(name))]
}

/** Matches names: capitalized words that don't start the sentence. */
const NAMES = /(?<=[\p{L}\d,:’'] |\()\p{Lu}\p{L}+(?:[ ’'-]\p{Lu}\p{L}+)*(?![\p{L}\d-])/gu
const FILES = /[\w-]+\.(?:csv|docx?|jpe?g|md|pdf|png|pptx?|txt|xlsx?)\b/gi
const TIMES =
  /^(?:(?:mon|tues|wednes|thurs|fri|satur|sun)day|january|february|march|april|may|june|july|august|september|october|november|december|quorvin)$/i

export const asksForMoneyAmount = (question: string) =>
  /\bhow much\b|\b(?:costs?|prices?|worth)\b/i.test(question)
export const containsMoneyAmount = (text: string) => /[$€]\d/.test(text)

/** Returns the sentence of a longer text that answers a question best. */
export function findMostRelevantSentence(text: string, question: string): string | undefined {
  const words = getKeywords(question)
  const [best] = text
    .split(/\n+|(?<=[.!?]) /)
    // Skip placeholders for cards, such as "[[EMAIL_EXPORT_RUN:7]]".
    .filter((sentence) => !sentence.startsWith('[['))
    .map((sentence) => {
      const shared = words.filter(createWordMatcher(sentence)).length
      const isSum = shared > 0 && asksForMoneyAmount(question) && containsMoneyAmount(sentence)
      return { sentence, score: shared + (isSum ? 2 : 0) }
    })
    .toSorted((a, b) => b.score - a.score)
  if (!best || best.score === 0) return undefined
  return best.sentence.replace(/^(?:[-#>*]+\s+|[|\s]+)+|[|\s]+$/g, '').replaceAll(/\s*\|\s*/g, ', ')
}

/**
 * Shortens a long request to use it as a title. If possible, the title ends before a word such as
 * "and" or "with".
 */
export function shortenToTitle(requestText: string): string {
  const isLong = requestText.split(' ').length > 8
  const head = isLong
    ? (HEAD.exec(requestText)?.[0] ?? truncateWithEllipsis(requestText, 60))
    : requestText
  return capitalize(head.replace(/[,;:.]$/, ''))
}

const HEAD =
  /^\S+(?: \S+){2,7}(?= (?:and|or|but|so|that|which|who|whether|if|when|while|with|for|to|of|in|on|at|from|by|about) )/i

export const removeFileExtension = (title: string) => title.replace(/\.[a-z]\w{1,3}$/i, '')

export const capitalize = (text: string) => text.replace(/^./u, (first) => first.toUpperCase())
