import type { Answer } from './answer.ts'
import { DEMOS } from './demos.ts'
import { SKILLS } from './skills.ts'

export const help = (): Answer => ({
  text: `I am the local assistant, and know a few sentences. Try one of these:

${SKILLS.flatMap(({ example }) => (example ? [`- ${example}`] : [])).join('\n')}

Type **demo** to see every way in which an answer can come.`,
})

export const lost = (): Answer => ({
  steps: ['Thinking that over.'],
  text: 'That is more than a local assistant knows. Try “Open my tasks”, “Add a task: order paint” or “Which quotes are open?”. Type **help** for the rest.',
})

export function demoList(): Answer {
  const rows = Object.entries(DEMOS).map(([typed, { shows }]) => `| \`${typed}\` | ${shows} |`)
  return { text: `| type | to see |\n| --- | --- |\n${rows.join('\n')}` }
}
