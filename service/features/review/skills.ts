import type { Answer, Turn } from '../../assistant/answer.ts'
import type { Skill } from '../../assistant/skills.ts'
import documentReviews from './library.ts'

const skills: Skill[] = [
  {
    // What a review hands over, once its findings are settled.
    hears: /^write a redlined version of “([^”]+)” with these decisions:\s*([^]+)$/i,
    answer(_turn, title = '', decisions = '') {
      const clauses = [...decisions.matchAll(/- “([^”]+)”: (.+)/g)].map(
        ([, clause = '', decision = '']) => redline(clause, decision),
      )
      return {
        steps: ['Going through the clauses…'],
        text: `**${title}**, with your changes. What is struck out goes, what is bold takes its place:\n\n${clauses.join('\n\n')}\n\nEverything else stays as it is. Send it to the other side before you sign.`,
      }
    },
  },
  {
    hears: /^review (?:this|the attached|my) (?:document|contract)\b/i,
    answer: reviewDocument,
  },
]
export default skills

function redline(clause: string, decision: string): string {
  if (/^accept(?:ed)?\b.{0,4}$/i.test(decision)) return `${clause} *(stays as it is)*`
  return /^delete\b.{0,4}$/i.test(decision) ? `~~${clause}~~` : `~~${clause}~~ **${decision}**`
}

export function reviewDocument({ world, files: [file] }: Turn): Answer {
  if (!file) return { text: 'Attach the contract or document that I should review.' }
  const title = file.title || file.content.name
  const { id } = world.use(documentReviews).add({
    kind: 'review',
    title,
    status: 'completed',
    happened_at: new Date().toISOString(),
    isOwn: true,
    documents: [{ file: file.id, direction: 'input' }],
    thread_id: null,
  })
  return {
    steps: ['Reviewing your documents…'],
    text: `I have looked through ${title}.\n\n[[REVIEW_CARD:${id}]]`,
  }
}
