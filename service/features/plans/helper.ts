/*
 * Builds a suggestion from fixed sentences around the user’s own words, either as a request for
 * the assistant or as a finished checklist.
 */
import { refuse, type World } from '../../world/world.ts'

interface HelperRequest {
  field: 'content' | 'instructions'
  action: 'prompt' | 'draft'
  request: string
  context: { name?: string; start_date?: string | null }
}

/** Endpoint that suggests texts for the form fields of a plan. Nothing is saved. */
export default function plansHelper(world: World) {
  world.on('POST /api/plans/prompt-helper', ({ json }) => {
    const { field, action, request = '', context = {} } = json<HelperRequest>()
    // The sentences below add their own period, so one at the end is removed. The length is
    // checked after that: “Roof.” has four characters left and is refused.
    const idea = request.trim().replace(/\.$/, '')
    if (idea.length < 5) throw refuse(422, 'Tell Quorvin a little more about what you want.')
    const questions = context.start_date ? [] : ['When does it start?']
    if (action === 'draft')
      return {
        text: buildPlanText(idea),
        questions,
        notes: ['Change anything that doesn’t fit.'],
        saved: false,
      }
    const text =
      field === 'instructions'
        ? `Always keep in mind: ${idea}.`
        : `Make a plan for this: ${idea}. Put the steps in order, and say who does what.`
    return { text, questions, notes: [], saved: false }
  })
}

const buildPlanText = (request: string): string => {
  // The request may be a text that the 'prompt' action returned. “Make a plan for this: Fix the
  // roof. Put the steps in order…” gives the subject “Fix the roof”.
  const subject = request.replace(/^Make a plan for this: /, '').split('. ')[0] ?? request
  return `Before:
- Agree on the goal of “${subject}”
- Ask who on the crew is free
- List what you need to buy
On the day:
- Walk through the list together
- Take photos of the finished work
Afterwards:
- Note what to improve next time`
}
