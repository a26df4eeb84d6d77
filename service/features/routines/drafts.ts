import { removeTimePhrases } from '../../assistant/spans.ts'
import { shortenToTitle } from '../../assistant/words.ts'

/**
 * Drafts a routine for a task that the user has described. If the task mentions "compare", the
 * routine has several steps. To test a rejection, mention a "password".
 */
export function buildRoutineDraftResponse(task: string, mode: string): object {
  if (/\b(spy|password|hack)/i.test(task))
    return {
      success: false,
      invalid: true,
      reason: 'That would need access to accounts that aren’t yours.',
      alternatives: [
        { label: 'Tell me when a competitor changes its prices' },
        { label: 'Summarize new customer emails every evening' },
      ],
    }
  const isMulti =
    mode === 'multi' || (mode === 'auto' && /\b(each supplier|all suppliers|compare)\b/i.test(task))
  const words = task.trim().replace(/[.!?]+$/, '')
  const draft = {
    name: createName(words),
    description: `${words}.`,
    system_prompt: `${words}.\n\nStart with the most important finding. Include names, amounts, and dates. If there’s nothing new, say so.`,
  }
  if (!isMulti) return { ...draft, allowed_tools: chooseToolsForTask(task) }
  return {
    shape: 'multi',
    parent: {
      ...draft,
      decomposition_prompt: 'Give each step its part of the request and the relevant date.',
      synthesis_prompt: 'Compare the findings, and answer {{user_request}} first.',
    },
    steps: [
      createRoutineStep('gather', 'Gather the facts', chooseToolsForTask(task)),
      createRoutineStep('look_back', 'Compare with the last run', ['thread_search']),
      {
        ...createRoutineStep('check', 'Check the findings', []),
        step_role: 'reviewer',
        depends_on: ['gather', 'look_back'],
        reviews: ['gather', 'look_back'],
      },
    ],
  }
}

const createRoutineStep = (task_key: string, name: string, allowed_tools: string[]) => ({
  task_key,
  name,
  description: `${name}.`,
  system_prompt: `${name}, and include the source for each one.`,
  allowed_tools,
  depends_on: [] as string[],
  reviews: [] as string[],
})

/**
 * Returns the name of a new routine for a task: "Every Monday, list the quotes that expire" becomes
 * "List the quotes that expire".
 */
const createName = (task: string) =>
  shortenToTitle(removeTimePhrases(task.replace(/^(every|each|on|once)\b[^,]*,\s*/i, '')) || task)

const TOOLS: [about: RegExp, tools: string[]][] = [
  [/weather|storm|rain|wind|forecast/i, ['weather_forecast', 'weather_alerts']],
  [/quote|customer|call/i, ['contact_lookup']],
  [/price|news|competitor/i, ['web_search']],
  [/email/i, ['read_my_email']],
]

function chooseToolsForTask(task: string): string[] {
  const tools = TOOLS.flatMap(([about, keys]) => (about.test(task) ? keys : []))
  return tools.length > 0 ? tools : ['web_search']
}
