import type { Turn } from '../../assistant/answer.ts'
import conversations from '../chat/conversations.ts'

const MAX_POINTS = 12

/**
 * Returns the list items of the assistant's last answer or, if it has none, its first sentence.
 * "Put this on my list" adds them as tasks.
 */
export function findPointsInLastAnswer({ world, threadId }: Turn): string[] {
  const messages = world.use(conversations).getMessages(threadId)
  const answer = messages.findLast(({ role }) => role === 'assistant')?.message ?? ''
  const lines = [...answer.matchAll(/^(?:[-*•]|\d+[.)]) +(.+)$/gm)].map(([, line = '']) => line)
  const [sentence = ''] = answer.split(/\n|(?<=[.!?]) /)
  return (lines.length > 0 ? lines : [sentence])
    .map(getBulletPointTitle)
    .filter(Boolean)
    .slice(0, MAX_POINTS)
}

/**
 * Returns the title of a list item: the bold text at its start, or else the whole line. Links and
 * formatting are removed.
 */
const getBulletPointTitle = (line: string) =>
  (/^\*\*(.+?)\*\*:/.exec(line)?.[1] ?? line)
    .replaceAll(/\[([^\]]*)\]\([^)]*\)/g, '$1')
    .replaceAll(/[*_`>#]/g, '')
    .replace(/[.:]$/, '')
    .trim()
    .slice(0, 200)
