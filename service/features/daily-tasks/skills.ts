/*
 * Lets the user read and change the daily task list in plain sentences. Each skill pairs a pattern
 * with an answer function, which receives the turn and then the pattern's capture groups in order.
 * New tasks reach the table through createTaskFromText, which separates a due date from the title,
 * while renaming, completing and deleting go through performActionOnTask to find the task that was
 * meant. Answers that change the list also return events naming the changed tasks. An answer of
 * null means that the skill doesn't handle the sentence after all.
 */
import { formatCountWithNoun } from '../../../src/lib/text.ts'
import { formatDate } from '../../../src/lib/time.ts'
import type { Answer, Turn } from '../../assistant/answer.ts'
import { createResourceChangedEvent, createOpenPanelEvent } from '../../assistant/events.ts'
import { answerFromRecords, findTopicsInSentence } from '../../assistant/lookUp.ts'
import { askForDetails, addYesNoQuestion } from '../../assistant/next.ts'
import type { Skill } from '../../assistant/skills.ts'
import {
  parseUpcomingDateRange,
  removeDateException,
  removeTimePhrases,
} from '../../assistant/spans.ts'
import { toEntryChoices, describeEntry } from '../../assistant/answerAboutEntries.ts'
import { dateFromNow } from '../../company/dates.ts'
import { findPointsInLastAnswer } from './findPointsInLastAnswer.ts'
import { TASKS } from './topics.ts'
import dailyTasks, { type DailyTask } from './tasks.ts'

const skills: Skill[] = [
  {
    example: 'Add a task: order paint',
    pattern:
      /^(?:add|create|make|new)(?: an?| another| the)?(?: new)?(?: (high|medium|low)[- ]priority)? task\b(?! (?:in|from|out of) | to \w+: )[:,]?(?: to)? (.+?)(?:, priority (high|medium|low))?(, then tell me how many .+)?$/i,
    // The priority may stand before or after the title: "Add a high-priority task: order paint"
    // fills first, and "Add a task: order paint, priority low" fills last. Both are lowercased
    // because the pattern ignores case, but the table accepts only the lowercase names.
    answer(turn, first, title = '', last, asksForCount) {
      const priority = (first ?? last)?.toLowerCase() as DailyTask['priority'] | undefined
      // The priority key is left out when none was named, so that no undefined value is spread
      // into the new task.
      const answer = addTaskAndAnswer(turn, { title, ...(priority && { priority }) })
      // Counted after the task has been added, so the number includes it.
      const open = getOpenTasks(turn).length
      return asksForCount
        ? { ...answer, text: `${answer.text} You have ${formatCountWithNoun(open, 'open task')}.` }
        : answer
    },
  },
  {
    pattern:
      /^(?:add|create|make|new)(?: (?:these|some|two|three|new))* tasks(?: (for [^:]+))?:\s*([^]+)$/i,
    // The time phrase is repeated before each title so that each task gets the date. "Add tasks
    // for Monday: buy tape, call Dana" becomes "for Monday: buy tape" and "for Monday: call Dana",
    // and createTaskFromText then takes the prefix off again.
    answer: (turn, when, titles = '') =>
      addTasksAndAnswer(
        turn,
        titles.split(NEXT_TASK).map((title) => (when ? `${when}: ${title}` : title)),
      ),
  },
  {
    example: 'Put this on my list',
    pattern:
      /^(?:(?:add|put) (?:this|that|it|these|them|the (?:open|next) (?:items|points|steps)\b.*?) (?:to|on) (?:my|the) (?:(?:task |to-?do )?list|(?:daily )?tasks)|turn (?:this|these|the next steps) into tasks|(?:add|create|make) a task (?:from|out of) (?:this|that)\b.*)$/i,
    // The more general "add … to my list" pattern further down also matches "Put this on my list"
    // and would create a task titled "this", so this skill has to come before it.
    answer(turn) {
      const points = findPointsInLastAnswer(turn)
      if (points.length > 0) return addTasksAndAnswer(turn, points)
      // Ignore requests that begin with "turn", such as turning the next steps of a meeting into
      // tasks. Other skills handle them.
      if (/^turn\b/i.test(turn.text)) return null
      // There is no earlier answer to take points from, so the user's reply in the next turn
      // becomes the title.
      return askForDetails(
        ['what should I write down'],
        (nextTurn, title) => addTaskAndAnswer(nextTurn, { title }),
        {
          isToDo: true,
        },
      )
    },
  },
  {
    example: 'Move my unfinished tasks to tomorrow',
    pattern:
      /^move (?:(?:everything|all|what)\b.*\b(?:left|open|tasks)\b.*|(?:my |the )?(?:open |other |remaining |unfinished )?tasks) to tomorrow$/i,
    answer(turn) {
      // This filtered array is a snapshot, so changing the tasks in the loop doesn't affect which
      // ones are visited, counted or reported in the events.
      const open = getOpenTasks(turn)
      const { change } = turn.world.use(dailyTasks)
      for (const { id } of open) change(id, { due_date: dateFromNow(1) })
      return {
        text: `I’ve moved ${formatCountWithNoun(open.length, 'task')} to tomorrow.`,
        events: open.map(({ id }) => createResourceChangedEvent('daily_tasks', id)),
      }
    },
  },
  {
    pattern:
      /^(?:add|put) (?!everything )(.+) (?:to|on) (?:my|the) (?:(?:task |to-?do )?list|(?:daily )?tasks)$/i,
    answer: (turn, title = '') => addTaskAndAnswer(turn, { title }),
  },
  {
    example: 'Rename my task order paint to order white paint',
    pattern: /^rename (?:my |the )?(?:task )?(.+) to (.+)$/i,
    // The first group is greedy, so the sentence is split at its last " to ". This lets the
    // current title contain the word: "rename send papers to Milton to send papers" looks for
    // "send papers to Milton".
    answer: (turn, taskName = '', title = '') =>
      performActionOnTask(turn, taskName, 'Should I rename it?', (task) => {
        turn.world.use(dailyTasks).change(task.id, { title })
        return { steps: ['Renaming the task…'], text: `“${task.title}” is now “${title}”.` }
      }),
  },
  {
    example: 'Complete the task order paint',
    pattern:
      /^(?:complete|finish|(?:check|tick) off|mark) (?:my |the )?(?:task[:,]? )?(.+?)(?: (?:as )?(?:done|completed?))?$/i,
    // The name is matched lazily so that a closing "as done" isn't taken as part of it: "mark
    // order paint as done" looks for "order paint".
    answer: (turn, taskName = '') =>
      performActionOnTask(turn, taskName, 'Should I check it off?', (task) => {
        turn.world.use(dailyTasks).change(task.id, { completed_at: new Date().toISOString() })
        return { steps: ['Checking it off…'], text: `Done: “${task.title}”.` }
      }),
  },
  {
    example: 'Delete the task order paint',
    pattern: /^(?:delete|remove) (?:my |the )?task[:,]? (.+)$/i,
    answer: (turn, taskName = '') =>
      performActionOnTask(turn, taskName, 'Should I delete it?', (task) => {
        turn.world.use(dailyTasks).remove(task.id)
        return { steps: ['Removing the task…'], text: `“${task.title}” is off your list.` }
      }),
  },
  {
    example: 'Which quotes are open, and what comes first today?',
    pattern: /^(.+?),? and what (?:comes|should i do|do i do) first(?: today| this week)?$/i,
    answer(turn, other = '') {
      // Only the first half of the sentence is looked up, here "Which quotes are open". Without an
      // answer to it, or without an open task, the skill returns null instead of half an answer.
      const answer = answerFromRecords(turn, other)
      const [first] = getOpenTasks(turn)
      return answer && first
        ? { ...answer, text: `${answer.text}\n\nThe first task on your list is “${first.title}”.` }
        : null
    },
  },
  {
    example: 'What should I do today?',
    pattern:
      /^(?:what|which|list|read)\b.*\b(?:to do|tasks|list|do first)$|^what(?:[’']s| is(?! new| open| going)| comes| has| do| should| must| can)\b.*\b(?:today|next)$/i,
    answer(turn) {
      const [topic] = findTopicsInSentence(turn.text)
      // The pattern is broad enough to match questions about other things. A recognized topic
      // decides whether the question is about tasks. Only if there is none do the words "shopping"
      // and "set up" rule it out.
      if (topic ? topic.called !== 'tasks' : /\b(?:shopping|set up)\b/i.test(turn.text)) return null
      const lines = getOpenTasks(turn).map(
        ({ title, priority }) => `- ${title}${priority === 'high' ? ' **(first)**' : ''}`,
      )
      // The choices leave out completed tasks, so they offer the same tasks as the text, in the
      // same order.
      return {
        steps: ['Checking your tasks…', 'Checking your calendar…'],
        text:
          lines.length === 0
            ? 'You have nothing left to do today.'
            : `Here’s your list for today:\n\n${lines.join('\n')}`,
        next: toEntryChoices(
          TASKS.entries(turn.world).filter(({ is }) => !is?.includes('done')),
          (nextTurn, entry) => describeEntry(nextTurn, TASKS, entry),
        ),
      }
    },
  },
]
export default skills

/**
 * Filtering keeps the table's order, with high priority first and then the manual order, so the
 * first element is the task to do first.
 */
const getOpenTasks = ({ world }: Turn) =>
  world
    .use(dailyTasks)
    .all()
    .filter(({ completed_at }) => !completed_at)

/**
 * Matches the text between two tasks, such as "and" in "buy tape and buy glue". "Buy tape and glue"
 * is a single task.
 */
const NEXT_TASK = /(?:\s*[,;\n]\s*)+(?:and )?| and (?=\p{Ll}+ \p{L})/u

/**
 * A single title gets the singular reply. Several are created in the order given, which is also
 * their order in the list because each new task goes to the end of its priority group.
 */
function addTasksAndAnswer(turn: Turn, titles: readonly string[]): Answer {
  const [first = '', ...others] = titles
  if (others.length === 0) return addTaskAndAnswer(turn, { title: first })
  const tasks = titles.map((title) => createTaskFromText(turn, { title }))
  // One later due date is enough to drop "for today" from the heading, since it would no longer
  // hold for the whole list. Each row shows its own date.
  const isLater = tasks.some((task) => getDueDateSuffix(task))
  const rows = tasks.map((task) => `- ${task.title}${getDueDateSuffix(task)}`)
  return {
    steps: ['Adding tasks…'],
    text: `These are on your list${isLater ? '' : ' for today'}:\n\n${rows.join('\n')}`,
    events: [
      createOpenPanelEvent(turn, 'daily_tasks'),
      ...tasks.map(({ id }) => createResourceChangedEvent('daily_tasks', id)),
    ],
  }
}

function addTaskAndAnswer(turn: Turn, input: Partial<DailyTask>): Answer {
  const task = createTaskFromText(turn, input)
  return {
    steps: ['Adding a task…'],
    text: `“${task.title}” is on your list${getDueDateSuffix(task) || ' for today'}.`,
    events: [
      createOpenPanelEvent(turn, 'daily_tasks'),
      createResourceChangedEvent('daily_tasks', task.id),
    ],
  }
}

/**
 * Returns an empty string for tasks that are undated, due today or overdue, and callers rely on
 * that to say "for today" instead. The dates are compared as strings, so their format must sort
 * chronologically.
 */
const getDueDateSuffix = ({ due_date }: DailyTask) =>
  due_date && due_date > dateFromNow(0) ? `, due ${formatDate(due_date)}` : ''

function createTaskFromText(
  turn: Turn,
  { title: said = '', ...input }: Partial<DailyTask>,
): DailyTask {
  // The date is read from the whole text, including a prefix that is later removed from the title.
  // For a range, the task is due on its last day.
  const due_date = parseUpcomingDateRange(removeDateException(said))?.to ?? null
  // In "For Monday: call Dana", only the part after the colon is the title.
  const [when = '', words] = said.split(/: (.+)/)
  // The prefix is dropped only if nothing but a time phrase stands before the colon. "Roof: order
  // tiles" keeps its full title because "Roof" remains after the time phrases are removed. Without
  // a colon and a space, words is undefined and the text is used as it is.
  const title = words && !removeTimePhrases(removeDateException(when)) ? words : said
  // The remaining input is spread last, so a due date passed by the caller would win over the one
  // found in the text.
  return turn.world.use(dailyTasks).add({ title, due_date, ...input })
}

/**
 * Runs an action for the task that the user has named. If the name only partly matches, the user is
 * asked first. Returns null if there is no such task, because the request may be about something
 * else.
 */
function performActionOnTask(
  turn: Turn,
  taskName: string,
  confirmationQuestion: string,
  act: (task: DailyTask) => Answer,
): Answer | null {
  const requestedTitle = taskName.trim().toLowerCase()
  const all = turn.world.use(dailyTasks).all()
  // Open tasks come first, so if an open and a completed task have the same title, the open one is
  // chosen.
  const tasks = [...getOpenTasks(turn), ...all.filter(({ completed_at }) => completed_at)]
  const hasRequestedTitle = ({ title }: DailyTask) => title.toLowerCase() === requestedTitle
  // An exact title anywhere wins over a partial match. For "paint", a completed task "Paint" is
  // chosen before an open task "Order paint".
  const task =
    tasks.find(hasRequestedTitle) ??
    tasks.find((it) => it.title.toLowerCase().includes(requestedTitle))
  if (!task) return null
  // Wrapped in a function so that nothing changes until it is called, either right away or after
  // the user's confirmation. The event is added here, so the actions themselves don't need to
  // return one.
  const runTaskAction = (): Answer => ({
    ...act(task),
    events: [createResourceChangedEvent('daily_tasks', task.id)],
  })
  return hasRequestedTitle(task)
    ? runTaskAction()
    : addYesNoQuestion({ text: `This is “${task.title}”.` }, confirmationQuestion, runTaskAction)
}
