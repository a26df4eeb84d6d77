import type { Turn } from '../../assistant/answer.ts'
import conversations from '../chat/conversations.ts'

const MAX = 12

/** What the last answer lists, else its first sentence: for "Put this on my list". */
export function pointsAbove({ world, threadId }: Turn): string[] {
  const said = world.use(conversations).messages(threadId)
  const answer = said.findLast(({ role }) => role === 'assistant')?.message ?? ''
  const lines = [...answer.matchAll(/^(?:[-*•]|\d+[.)]) +(.+)$/gm)].map(([, line = '']) => line)
  const [sentence = ''] = answer.split(/\n|(?<=[.!?]) /)
  return (lines.length > 0 ? lines : [sentence]).map(titleIn).filter(Boolean).slice(0, MAX)
}

/** The name that a line begins with says enough; links and marks are left out. */
const titleIn = (line: string) =>
  (/^\*\*(.+?)\*\*:/.exec(line)?.[1] ?? line)
    .replaceAll(/\[([^\]]*)\]\([^)]*\)/g, '$1')
    .replaceAll(/[*_`>#]/g, '')
    .replace(/[.:]$/, '')
    .trim()
    .slice(0, 200)
