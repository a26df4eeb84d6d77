import type { Answer } from './answer.ts'
import { DEMOS } from './demos.ts'
import { SKILLS } from './skills.ts'

export function help(): Answer {
  return {
    steps: ['Thinking that over.'],
    text: `This is the local assistant: it knows a few sentences. Try one of these:

${SKILLS.flatMap(({ example }) => (example ? [`- ${example}`] : [])).join('\n')}

Type **demo** to see every way in which an answer can come.`,
  }
}

export function demoList(): Answer {
  const rows = Object.entries(DEMOS).map(([typed, { shows }]) => `| \`${typed}\` | ${shows} |`)
  return { text: `| type | to see |\n| --- | --- |\n${rows.join('\n')}` }
}
