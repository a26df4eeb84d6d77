/*
 * Searches the other readable conversations for the assistant message that shares the most
 * distinct keywords with the user's text, and quotes it in full. Each candidate is scored on its
 * conversation title, the message just before it and its own text.
 */
import conversations from '../features/chat/conversations.ts'
import type { Answer, Turn } from './answer.ts'

/** What the company has talked about already: the answer with the most words of this question. */
export function recall({ world, threadId, text }: Turn): Answer | null {
  const { readable, messages } = world.use(conversations)
  const wanted = wordsOf(text)
  const exchanges = readable()
    .filter(({ id }) => id !== threadId)
    .flatMap(({ id, title }) =>
      messages(id).flatMap(({ role, message }, place, all) =>
        role === 'assistant' ? [{ title, question: all[place - 1]?.message ?? '', message }] : [],
      ),
    )
    .map(({ title, question, message }) => {
      const known = wordsOf(`${title} ${question} ${message}`)
      return { title, message, shared: wanted.filter((word) => known.includes(word)).length }
    })
  const [best] = exchanges.toSorted((one, other) => other.shared - one.shared)
  // At least two keywords, and at least half of those in the question, must match: of five
  // keywords, two shared give 4 < 5 and return null, but three pass. On a tie, the stable sort
  // keeps the earlier exchange.
  if (!best || best.shared < 2 || best.shared * 2 < wanted.length) return null
  return {
    steps: ['Looking through your conversations…'],
    text: `We have talked about this in “${best.title}”:\n\n${best.message}`,
  }
}

const wordsOf = (text: string): string[] => {
  const words = text.toLowerCase().match(/[a-z]{4,}/g) ?? []
  return [...new Set(words)].filter((word) => !COMMON.includes(word))
}

const COMMON =
  'about could does from have help make many more much need please should show tell that their there they this want what when where which will with would write your'.split(
    ' ',
  )
