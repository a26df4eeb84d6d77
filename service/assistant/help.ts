/*
 * Builds replies that show users what they can ask: general help, a fallback for requests that
 * weren't understood, and a table of demo commands. Examples are read from the skill, topic and
 * small talk definitions, and entries without an `example` are left out. Each reply is built
 * afresh from these lists.
 */
import type { Answer, Turn } from './answer.ts'
import { DEMOS } from './demos.ts'
import { isTopicShownInPanel, findTopicsInSentence } from './lookUp.ts'
import { SKILLS } from './skills.ts'
import smallTalk from './smallTalk.ts'
import { TOPICS } from './topics.ts'

const MAX_EXAMPLES = 20

/** Lists example requests from all parts of the app. */
export function createHelpAnswer(): Answer {
  const allExamples = [...SKILLS, ...TOPICS, ...smallTalk].flatMap(({ example }) => example ?? [])
  // Rounding up keeps the list within the maximum: 45 examples give a step of 3, so 15 are shown,
  // spread over all sources.
  const step = Math.ceil(allExamples.length / MAX_EXAMPLES)
  const shownExamples = allExamples.filter((_example, index) => index % step === 0)
  return {
    text: `I’m the local assistant. I can look up your company’s records and do simple tasks for you. Try one of these:

${shownExamples.map((example) => `- ${example}`).join('\n')}

To learn about a tool, ask “How does … work?” To see every kind of answer, type **demo**.`,
  }
}

/**
 * Says that the request wasn't understood, and suggests other requests about the same topic or the
 * open panel.
 */
export function answerUnknownRequest({ panel }: Turn, sentence: string): Answer {
  const relatedTopics = [
    ...findTopicsInSentence(sentence),
    ...TOPICS.filter((it) => isTopicShownInPanel(it, panel)),
  ]
  const examples = relatedTopics.flatMap(({ example }) => example ?? [])
  // The set drops repeats but keeps the order, so related examples come before the defaults, which
  // ensure that there are three suggestions.
  const suggestions = [...new Set([...examples, ...DEFAULT_EXAMPLES])].slice(0, 3)
  return {
    steps: ['Thinking that over.'],
    text: `That’s more than a local assistant knows. Try one of these:

${suggestions.map((example) => `- ${example}`).join('\n')}

For more examples, type **help**.`,
  }
}

const DEFAULT_EXAMPLES = ['Open my tasks', 'Add a task: order paint', 'Which quotes are open?']

export function listDemoCommands(): Answer {
  const rows = Object.entries(DEMOS).map(([command, { shows }]) => `| \`${command}\` | ${shows} |`)
  return { text: `| type | to see |\n| --- | --- |\n${rows.join('\n')}` }
}
