import type { Answer, Turn } from './answer.ts'
import { DEMOS } from './demos.ts'
import { demoList, help } from './help.ts'
import { SKILLS } from './skills.ts'

/** The local assistant knows a few sentences, and says which. */
export function think(turn: Turn): Answer {
  const answer = answerTo(turn)
  return turn.missingFiles.length > 0 ? withMissing(answer, turn) : answer
}

function answerTo(turn: Turn): Answer {
  const text = turn.text.trim()
  const demo = DEMOS[text.toLowerCase()]
  if (demo) return demo.answer(turn)
  if (text.toLowerCase() === 'demo') return demoList()
  for (const skill of SKILLS) {
    const heard = skill.hears.exec(text)
    const answer = heard && skill.answer(turn, ...heard.slice(1))
    if (answer) return answer
  }
  return turn.files.length > 0 ? received(turn.files) : help()
}

const received = (files: string[]): Answer => ({
  steps: ['Reviewing your documents…'],
  text: `I have ${files.join(' and ')}. Here on the local service I can keep files, but not read them.`,
})

function withMissing(answer: Answer, { files, missingFiles }: Turn): Answer {
  const failed = missingFiles.map((name) => ({ name, status: 'failed' }))
  const stored = files.map((name) => ({ name, status: 'indexed' }))
  const summary = { indexed: files.length, extracted: 0, partial: 0, failed: failed.length }
  return {
    ...answer,
    text: `${missingFiles.join(' and ')} did not arrive: attach it again.\n\n${answer.text}`,
    events: [
      { type: 'upload_status', summary, files: [...failed, ...stored] },
      ...(answer.events ?? []),
    ],
  }
}
