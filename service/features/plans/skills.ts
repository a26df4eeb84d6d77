/*
 * Answers chat requests about plans, such as creating one, adding a step, logging a value or
 * making a PDF. Each skill has a pattern whose captured parts are handed to its `answer` function,
 * which finds the plan, works on it through the plans feature and returns a text, often with
 * events for the app. Returning null leaves the request to other skills. Where a step or a value
 * has to go into a plan that can't be found, the user is asked to choose one, and the same action
 * then runs for that choice.
 */
import { formatCountWithNoun } from '../../../src/lib/text.ts'
import { WELCOME } from '../../../src/panels/plans/intro.ts'
import type { Answer, Turn } from '../../assistant/answer.ts'
import { createResourceChangedEvent, createOpenPanelEvent } from '../../assistant/events.ts'
import type { Skill } from '../../assistant/skills.ts'
import { parseDateRange } from '../../assistant/spans.ts'
import { capitalize } from '../../assistant/words.ts'
import { createPdf } from '../../company/pdf.ts'
import files from '../files/files.ts'
import plans, { type Plan } from './plans.ts'
import plansResources from './resources.ts'
import { getPlanText } from './storedEntries.ts'
import { getOpenPlanStepTitles, openPlan } from './topics.ts'

/**
 * The captured groups become the parameters of `answer` in the same order, so adding a group to a
 * pattern shifts them. Groups that only serve the matching are written as (?:…) to avoid this.
 */
const skills: Skill[] = [
  {
    example: 'Draft a plan for opening a second location this fall',
    pattern:
      /^(?:draft|write|make|create|add)(?: me)? an? (?:[\w-]+ )?(?:plan|checklist) (?:for|to|about)[: ]+(.+)$/i,
    answer: (turn, subject = '') => createPlan(turn, subject),
  },
  {
    example: 'Make a packing list for three days in Port Alder',
    pattern:
      /^(?:plan|make) ((?:the |our |an? )?(?:(?:day|week) of )?(?:meals|menu|packing list|trip|party|move)\b.*)$/i,
    // The pattern captures the article too, so it is removed here: "a packing list for three days"
    // becomes "packing list for three days" before it is used as the name.
    answer: (turn, subject = '') => createPlan(turn, subject.replace(/^an? /, '')),
  },
  {
    // Matches any text, but only answers the examples that the Plans panel suggests.
    pattern: /^(.+)$/,
    answer: (turn, idea = '') => (WELCOME.examples?.includes(idea) ? createPlan(turn, idea) : null),
  },
  {
    example: 'Add a step to Storm season: check the gutters',
    pattern: /^add a step to (?:my |the )?(?:plan )?(.+?)(?: plan)?: (.+)$/i,
    answer: (turn, name, title) => addPlanStep(turn, name, title),
  },
  {
    example: 'Add everything from the Storm season plan to the shopping list',
    pattern:
      /^(?:add|put) everything (?:from|for|in) (?:my |the )?(.+?)(?: plan)? (?:to|on) (?:my|the) (?:shopping )?list$/i,
    answer(turn, name = '') {
      const { getEntries, addSuppliesToShoppingList } = turn.world.use(plans)
      const plan = findPlanByNameOrEntryTitle(turn, name)
      if (!plan) return null
      // The list of entries is flat, so this reaches all levels of the plan. Counting and adding
      // happen in the same call, so running it twice would also add the supplies twice.
      const count = getEntries(plan.id).reduce(
        (sum, entry) => sum + addSuppliesToShoppingList(plan, entry),
        0,
      )
      return {
        text:
          count > 0
            ? `I’ve added ${formatCountWithNoun(count, 'item')} for “${plan.name}” to the shopping list.`
            : `There’s nothing to buy for “${plan.name}”.`,
        events: [createOpenPanelEvent(turn, 'purchasing')],
      }
    },
  },
  {
    example: 'Log a reading in Storm season: 2.5 hours',
    pattern: /^log a reading in (?:my |the )?(?:plan )?(.+?)(?: plan)?: (.+)$/i,
    answer(turn, name = '', words = '') {
      const { getEntries, addReading } = turn.world.use(plans)
      // Splits "2.5 hours" into the value "2.5" and the unit "hours". If the words don't begin
      // with a number, nothing matches, and the whole text becomes the value without a unit.
      const [, value = words, unit = ''] = /^([\d.,]+) ?(.*)$/.exec(words) ?? []
      return performOrAskWhichPlan(turn, name, (plan) => {
        // A plan can have several logs. The value goes into the first one in stored order.
        const log = getEntries(plan.id).find(({ role }) => role === 'log')
        if (!log)
          return { text: `“${plan.name}” doesn’t have a log yet.`, events: [openPlan(plan.id)] }
        addReading(plan.id, log.uuid, { value, unit })
        return { text: `I’ve added ${words} to “${log.title}”.`, events: [openPlan(plan.id)] }
      })
    },
  },
  {
    pattern: /^add (.+) to (?:my |the )?plan (.+)$/i,
    // In this wording the step comes before the plan, so the parameters are swapped compared with
    // "add a step to".
    answer: (turn, title, name) => addPlanStep(turn, name, title),
  },
  {
    pattern:
      /^(?:generate a print-friendly pdf containing the full saved (?:plan|content for) "|make a pdf of (?:the |my )?)(.+?)(?:"(?: on the saved plan "([^"]+)")?| plan\b|$)/i,
    answer(turn, title = '', planName = title) {
      const { world } = turn
      // The request can name an entry and its plan, or just one title. In the second case planName
      // equals the title, which may then belong to either a plan or an entry.
      const plan = findPlanByNameOrEntryTitle(turn, planName)
      // Requests such as "make a PDF of this answer" aren't about a plan, so other skills answer
      // them.
      if (!plan)
        return /^make\b/i.test(turn.text)
          ? null
          : { text: `I couldn’t find “${title}” in your plans.` }
      const all = world.use(plans).getEntries(plan.id)
      // The title refers to an entry if a different plan name was given, or if the plan was found
      // through one of its entries and so has another name. If a plan and an entry share the
      // title, the plan wins.
      const isEntry = planName !== title || !isSameName(plan.name, title)
      const entry = isEntry ? all.find((it) => isSameName(it.title, title)) : undefined
      // Without an entry, the second argument is undefined and the text covers the whole plan.
      // Plans without entries, such as those stored as plain text, fall back to their full text.
      const text = getPlanText(all, entry && [entry]) || plan.full_text
      // Turns each run of other characters into one hyphen, so "Storm season" becomes
      // "storm-season.pdf".
      const name = `${title.toLowerCase().replaceAll(/[^a-z0-9]+/g, '-')}.pdf`
      const content = createPdf(name, `# ${entry ? plan.name : title}\n\n${text}`)
      const file = world.use(files).add({ content, title, origin: 'outputs' })
      world.use(plansResources).linkCreatedFile(file.id)
      return {
        steps: ['Reading the plan…', 'Laying out the pages…'],
        text: `Here it is: [${name}](/api/files/${file.id}/download). It’s linked to the plan, too.`,
        events: [
          createResourceChangedEvent('plans', plan.id),
          createResourceChangedEvent('files', file.id),
        ],
      }
    },
  },
  {
    example: 'What is left in Storm season?',
    pattern: /^what(?: is|['’]s) (?:left|open|next) (?:in|on|of) (?:my |the )?(?:plan )?(.+)$/i,
    answer(turn, title = '') {
      const plan = findPlanByNameOrEntryTitle(turn, title)
      if (!plan) return null
      const open = getOpenPlanStepTitles(turn.world, plan.id)
      return {
        steps: ['Reading the plan…'],
        text:
          open.length === 0
            ? `Everything in “${plan.name}” is done.`
            : `Here’s what’s left in “${plan.name}”:\n\n${open.map((step) => `- ${step}`).join('\n')}`,
        events: [createOpenPanelEvent(turn, 'plans')],
      }
    },
  },
]
export default skills

/**
 * Gives each plan from the chat the same first steps. The plans feature parses them into three
 * sections with two tasks each.
 */
function createPlan({ world }: Turn, subject: string): Answer {
  const name = capitalize(subject)
  const plan = world.use(plans).createPlan({ name, plan_type: 'project', full_text: FIRST_STEPS })
  return {
    steps: ['Looking at similar plans…', 'Writing the plan…'],
    text: `“${name}” is in your plans with its first steps. Change anything that doesn’t fit.`,
    events: [openPlan(plan.id)],
  }
}

function addPlanStep(turn: Turn, planName = '', stepTitle = ''): Answer {
  const { addEntries, savePlanChange } = turn.world.use(plans)
  const step = capitalize(stepTitle)
  // If the step mentions a date, the step is scheduled for it. Of a range, only the first day is
  // used. The words stay in the title.
  const day = parseDateRange(stepTitle)?.from
  const schedule = day ? { item_date: day } : {}
  return performOrAskWhichPlan(turn, planName, ({ id, name: found, row_version }) => {
    // addEntries alone wouldn't raise the version, and a client with an older copy of the plan
    // could then save over it unnoticed.
    savePlanChange(id, row_version, () =>
      addEntries(id, [{ title: step, role: 'task', status: 'pending', schedule }]),
    )
    return { text: `I’ve added “${step}” to “${found}”.`, events: [openPlan(id)] }
  })
}

/**
 * Runs the action for the plan with this name. If there is none, asks the user to choose a plan.
 */
function performOrAskWhichPlan(turn: Turn, name: string, action: (plan: Plan) => Answer): Answer {
  const plan = findPlanByNameOrEntryTitle(turn, name)
  if (plan) return action(plan)
  // Finished and archived plans aren't suggested, but they can still be reached by name, because
  // the search above covers all plans.
  const openPlans = turn.world
    .use(plans)
    .all()
    .filter(({ status }) => status !== 'archived' && status !== 'completed')
  return {
    text: `I couldn’t find a plan called “${name}”. Which of these do you mean?\n\n${openPlans.map((it) => `- ${it.name}`).join('\n')}`,
    next: { choices: openPlans.map((it) => ({ title: it.name, answer: () => action(it) })) },
  }
}

/** Returns the plan with this name, or the one that contains an entry with this title. */
function findPlanByNameOrEntryTitle({ world }: Turn, title: string): Plan | undefined {
  // Looks at the names of all plans before any entry, so a plan wins even if an earlier one
  // contains an entry with the same title. Both functions are called without their object, so they
  // can't depend on `this`.
  const { all, getEntries } = world.use(plans)
  return (
    all().find(({ name }) => isSameName(name, title)) ??
    all().find(({ id }) => getEntries(id).some((entry) => isSameName(entry.title, title)))
  )
}

/**
 * Ignores case, but compares the whole name: "storm season" finds "Storm season", while "storm"
 * doesn't.
 */
const isSameName = (name: string, phrase: string) => name.toLowerCase() === phrase.toLowerCase()

/**
 * Follows the format that parsePlanEntries reads: a line that ends with a colon starts a section,
 * and the lines below become its tasks, without their dashes. A colon at the end of a task would
 * turn it into a section.
 */
const FIRST_STEPS = `Plan ahead:
- Set a budget
- Ask who’s available to help
Get ready:
- List what you need to buy
- Add the dates to the calendar
Do it:
- Walk through the list with the crew
- Note what to improve next time`
