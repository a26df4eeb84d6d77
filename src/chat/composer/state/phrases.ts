// A follow-up that is being sent is a phrase of a longer text in the message field. "blue" is a
// phrase of "Use blue paint", but not of "Use bluebells".

/** Whether `text` contains the phrase, and not as a part of longer words. */
export function containsPhrase(text: string, phrase: string): boolean {
  const start = text.indexOf(phrase)
  const isWordBefore = /\S$/.test(text.slice(0, start))
  const isWordAfter = /^\S/.test(text.slice(start + phrase.length))
  return start >= 0 && !isWordBefore && !isWordAfter
}

/** Removes the phrase and the whitespace after it, if the text contains it. */
export function removePhrase(text: string, phrase: string): string {
  if (!containsPhrase(text, phrase)) return text
  const start = text.indexOf(phrase)
  return text.slice(0, start) + text.slice(start + phrase.length).trimStart()
}
