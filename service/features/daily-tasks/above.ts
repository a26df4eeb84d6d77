import type { Turn } from '../../assistant/answer.ts'
import conversations from '../chat/conversations.ts'

const MAX = 12

/** The items in the last answer, or else its first sentence. Needed for "Put this on my list". */
export function pointsAbove({ world, threadId }: Turn): string[] {
  const said = world.use(conversations).messages(threadId)
  const answer = said.findLast(({ role }) => role === 'assistant')?.message ?? ''
  const lines = [...answer.matchAll(/^(?:[-*•]|\d+[.)]) +(.+)$/gm)].map(([, line = '']) => line)
  const [sentence = ''] = answer.split(/\n|(?<=[.!?]) /)
  return (lines.length > 0 ? lines : [sentence]).map(titleIn).filter(Boolean).slice(0, MAX)
}

/** The name at the beginning of a line is enough. Links and formatting are removed. */
const titleIn = (line: string) =>
  (/^\*\*(.+?)\*\*:/.exec(line)?.[1] ?? line)
    .replaceAll(/\[([^\]]*)\]\([^)]*\)/g, '$1')
    .replaceAll(/[*_`>#]/g, '')
    .replace(/[.:]$/, '')
    .trim()
    .slice(0, 200)
