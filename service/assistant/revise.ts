/** Changes a text as requested. Returns null if the local assistant can't do this. */
export function reviseText(text: string, instruction: string): string | null {
  const parts = text.split('\n\n')
  // The first and last paragraphs count as greeting and closing only if there are at least three
  // paragraphs and the first ends with a comma. They are set aside so that adding, cutting and
  // shortening affect only the body.
  const isLetter = parts.length > 2 && /,$/.test(parts[0] ?? '')
  const [greeting = '', closing = ''] = isLetter ? [parts[0], parts.at(-1)] : []
  const body = isLetter ? parts.slice(1, -1) : parts
  const joinWithGreetingAndClosing = (paragraphs: string[]) =>
    [greeting, ...paragraphs, closing].filter(Boolean).join('\n\n')

  // This has to come first: the words to add are free text and could otherwise match a later
  // pattern, such as “shorter”.
  const added = ADD_PATTERN.exec(instruction)?.[1]
  if (added) return joinWithGreetingAndClosing([...body, toSentence(added)])
  if (CUT_PATTERN.test(instruction)) {
    const rest = joinWithGreetingAndClosing(
      body.length > 1 ? body.slice(0, -1) : body.map(removeLastSentence),
    )
    // The instruction can ask for more, as in "friendlier, and without the last paragraph".
    return reviseText(rest, instruction.replace(CUT_PATTERN, '')) ?? rest
  }
  // Rounding up keeps at least one piece: three body paragraphs become two, and a single paragraph
  // of five sentences keeps three.
  if (/\bshorter\b|\bkeep it short\b/i.test(instruction))
    return joinWithGreetingAndClosing(
      body.length > 1
        ? body.slice(0, Math.ceil(body.length / 2))
        : body.map(keepFirstHalfOfSentences),
    )
  if (/\b(?:friendlier|warmer|nicer)\b/i.test(instruction))
    return [
      greeting.replace(/^Dear/, 'Hello'),
      'I hope you’re doing well.',
      ...body,
      closing.replace(/^(?:Kind|Best) regards/, 'Thanks and warm regards'),
    ]
      .filter(Boolean)
      .join('\n\n')
  return null
}

const CUT_PATTERN =
  /\b(?:without|cut|delete|drop|leave out|remove) (?:the|its) last (?:paragraph|sentence)\b/i

const ADD_PATTERN = /^(?:please )?(?:add|mention|say|include)(?: that| in it that)?:? (.+)$/i

const toSentence = (words: string) =>
  `${words.charAt(0).toUpperCase()}${words.slice(1).replace(/[.!?]*$/, '.')}`

const splitSentences = (text: string) => text.split(/(?<=[.!?]) /)
/**
 * For a lone sentence, the slice leaves an empty string, so the text is returned unchanged instead
 * of vanishing.
 */
const removeLastSentence = (text: string) => splitSentences(text).slice(0, -1).join(' ') || text
const keepFirstHalfOfSentences = (text: string) => {
  const sentences = splitSentences(text)
  return sentences.slice(0, Math.ceil(sentences.length / 2)).join(' ')
}
