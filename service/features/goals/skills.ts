/*
 * Answers chat sentences about goals: adding them, reporting and recording progress, linking
 * plans, and choosing or scheduling the next step. A sentence that matches a pattern reaches
 * `answer` with its captured words. Skills that name a goal pass through
 * `findGoalAndPerformAction`, which finds the goal or asks which one is meant before the action
 * runs. Changes go through the goals table or the goal actions, and the answers to them carry
 * events that name the changed goal. Some answers leave a follow-up that runs in a later turn,
 * with that turn's own `world`.
 */
import { WELCOME } from '../../../src/panels/goals/intro.ts'
import type { Answer, Turn } from '../../assistant/answer.ts'
import { createResourceChangedEvent, createOpenPanelEvent } from '../../assistant/events.ts'
import { findRowsByName, performOrAskWhichRow } from '../../assistant/findRowsByName.ts'
import { addYesNoQuestion } from '../../assistant/next.ts'
import type { Skill } from '../../assistant/skills.ts'
import { parseDateRange } from '../../assistant/spans.ts'
import { capitalize } from '../../assistant/words.ts'
import { parseNumberOrNaN } from '../../company/numbers.ts'
import { proposeAppointmentTimes } from '../calendar/planning.ts'
import { dateFromNow } from '../../company/dates.ts'
import dailyTasks from '../daily-tasks/tasks.ts'
import plans from '../plans/plans.ts'
import goalActions from './actions.ts'
import goals, { type StoredGoal } from './goals.ts'
import { isGoalBehindSchedule, describeGoalProgress } from './describeGoalProgress.ts'

/**
 * The parameters after `turn` stand for the capture groups in order, so a new capturing group
 * shifts them. Use `(?:…)` for groups that are only there for matching.
 */
const skills: Skill[] = [
  {
    example: 'Add a goal: answer every call within an hour',
    pattern:
      /^(?:add|create|make|set|new)(?: me)?(?: an?)?(?: new)? goal\b[:,]?(?: to| of)? (.+)$/i,
    answer: (turn, title = '') => addGoalAndAnswer(turn, { title: capitalize(title) }),
  },
  {
    example: 'I want 20 new customers by June',
    pattern: /^i want (\d[\d.,]*) (.+?)(?: by (.+))?$/i,
    answer: (turn, target = '', unit = '', day = '') =>
      addGoalAndAnswer(turn, {
        title: `${target} ${unit}${day && ` by ${day}`}`,
        tracking_type: 'number',
        metric_unit: unit,
        metric_start: 0,
        metric_target: parseNumberOrNaN(target),
        target_date: parseDateRange(`by ${day}`)?.to ?? parseDateRange(`in ${day}`)?.to ?? '',
      }),
  },
  {
    // Matches any text, but only answers the examples that the Goals panel suggests.
    pattern: /^(.+)$/,
    // Because the pattern matches everything, returning null for other text is essential: without
    // it, any sentence would become a goal. The comparison with existing titles is exact and
    // ignores status, so choosing the same suggestion twice doesn't add a second goal.
    answer(turn, idea = '') {
      const isKnown = turn.world
        .use(goals)
        .all()
        .some(({ title }) => title === idea)
      const isIdea = WELCOME.examples?.includes(idea)
      return isIdea && !isKnown ? addGoalAndAnswer(turn, { title: idea }) : null
    },
  },
  {
    example: 'How close am I to my goal of 10 new customers?',
    pattern:
      /^how (?:(?:am i|are we) doing (?:with|on)|close (?:am i|are we) to) (?:my |the |our )?goal(?: of| to)? (.+)$/i,
    answer: (turn, goalName) =>
      findGoalAndPerformAction(turn, goalName, (goal) => ({
        steps: ['Reading your goal…'],
        text: `${getGoalProgressText(turn, goal)}${getNextGoalStepText(goal)}`,
        events: [createOpenPanelEvent(turn, 'goals')],
      })),
  },
  {
    example: 'Update my customer goal to 7',
    pattern: /^(?:update|set) (?:my |the |our )?(.+?) goal to (\d[\d.,]*)/i,
    // “Update my customer goal to 7” looks for a goal by the name “customer” and passes on “7”.
    answer: (turn, goalName, value) =>
      findGoalAndPerformAction(turn, goalName, (goal) =>
        recordGoalProgressOrNote(turn, goal, value),
      ),
  },
  {
    pattern:
      /^(?:record|log|add) (.+?) as (?:today[’']s )?progress (?:on|for|towards?) (?:my |the |our )?goal (.+)$/i,
    // The value can be any words here, not just a number, so “finished the quote” ends up as a
    // note.
    answer: (turn, value, goalName) =>
      findGoalAndPerformAction(turn, goalName, (goal) =>
        recordGoalProgressOrNote(turn, goal, value),
      ),
  },
  {
    example: 'Which of my goals are on track, and which need attention?',
    pattern: /^(?:which|are|any)\b.*\bgoals\b.*\b(?:on track|attention|behind)\b/i,
    answer(turn) {
      const activeGoals = turn.world
        .use(goals)
        .all()
        .filter(({ status }) => status === 'active')
      // Returns a heading and a list, or nothing at all, so that spreading the result leaves out
      // an empty section together with its heading.
      const formatGoalList = (title: string, found: readonly StoredGoal[]) =>
        found.length > 0
          ? [`**${title}**`, found.map((goal) => `- ${getGoalProgressText(turn, goal)}`).join('\n')]
          : []
      const lateGoals = activeGoals.filter((goal) => isGoalBehindSchedule(turn.world, goal))
      // `includes` compares by identity, which works because both lists hold the same objects from
      // `activeGoals`. Each active goal therefore lands in exactly one section.
      const goalsOnTrack = activeGoals.filter((goal) => !lateGoals.includes(goal))
      return {
        steps: ['Reading your goals…'],
        text: [
          ...formatGoalList('Need attention', lateGoals),
          ...formatGoalList('On track', goalsOnTrack),
        ].join('\n\n'),
        events: [createOpenPanelEvent(turn, 'goals')],
      }
    },
  },
  {
    pattern: /^link the plan (.+?) to (?:my |our )?goal (.+?)(?:, so that .+)?$/i,
    answer: (turn, name, goalName) =>
      findGoalAndPerformAction(turn, goalName, (goal) => {
        // Takes the first plan found without asking, unlike goals, where several matches can lead
        // to a question.
        const [plan] = findRowsByName(turn.world.use(plans).all(), name ?? '', (it) => it.name)
        if (!plan) return { text: `I couldn’t find a plan called “${name}”.` }
        turn.world.use(goals).addLink(goal.id, 'plan', plan.id)
        return {
          text: `“${plan.name}” is now linked to “${goal.title}”.`,
          events: [createResourceChangedEvent('goals', goal.id)],
        }
      }),
  },
  {
    pattern: /^which (?:of (?:my|our) )?goals? does the plan (.+?) support\b/i,
    answer(turn, name = '') {
      const [plan] = findRowsByName(turn.world.use(plans).all(), name, (it) => it.name)
      // If no plan was found, this list is computed with an undefined id and then discarded by the
      // check below.
      const served = turn.world
        .use(goals)
        .all()
        .filter(({ outputs }) =>
          outputs.some(({ kind, resource_id }) => kind === 'plan' && resource_id === plan?.id),
        )
      if (!plan) return { text: `I couldn’t find a plan called “${name}”.` }
      return {
        text:
          served.length > 0
            ? `“${plan.name}” supports:\n\n${served.map((goal) => `- ${getGoalProgressText(turn, goal)}`).join('\n')}`
            : `“${plan.name}” isn’t linked to a goal yet. Say “link the plan ${plan.name} to my goal …” to link it.`,
        events: [createOpenPanelEvent(turn, 'goals')],
      }
    },
  },
  {
    pattern: /^help me decide the next useful step toward my goal "(.+?)"/i,
    answer: (turn, goalName) =>
      findGoalAndPerformAction(turn, goalName, (goal) => {
        // A step with a `task_id` has already been turned into a task, so it is skipped even while
        // it's open. If step 1 is completed, step 2 has a task and step 3 has neither, step 3 is
        // suggested.
        const next = goal.steps.find(({ completed, task_id }) => !completed && task_id === null)
        const steps = ['Reading your goal…', 'Checking the next steps…']
        // The user's reply becomes the title of a new task. No step id is passed, so the task is
        // linked to the goal but the steps stay as they are.
        if (!next) {
          const text = `${getGoalProgressText(turn, goal)}\n\nIt doesn’t have any open steps. What could you do this week that takes less than an hour?`
          return {
            steps,
            text,
            next: { reply: (nextTurn, title) => addGoalTask(nextTurn, goal, title), isToDo: true },
          }
        }
        const text = `${getGoalProgressText(turn, goal)}\n\nYour next step is “${next.title}”.`
        return addYesNoQuestion({ steps, text }, 'Should I add it to today’s tasks?', (nextTurn) =>
          addGoalTask(nextTurn, goal, next.title, next.id),
        )
      }),
  },
  {
    pattern: /^help me schedule my saved goal "(.+?)"/i,
    answer: (turn, goalName) =>
      findGoalAndPerformAction(turn, goalName, (goal) => {
        // Takes the first open step even if it already has a task, because that work may still
        // need a time. Without open steps, the goal's own title is scheduled.
        const title = goal.steps.find(({ completed }) => !completed)?.title ?? goal.title
        const link = { link_kind: 'goal', link_id: String(goal.id) } as const
        return proposeAppointmentTimes(
          turn,
          [title],
          { from: dateFromNow(1), to: dateFromNow(14) },
          link,
        )
      }),
  },
]
export default skills

function addGoalAndAnswer(turn: Turn, input: Partial<StoredGoal>): Answer {
  // Reads the values back from the stored goal, so the advice depends on whether a numeric target
  // was really saved.
  const { id, title, metric_target } = turn.world.use(goals).add(input)
  const how = metric_target
    ? 'Tell me your progress from time to time, and I’ll keep track.'
    : 'Next, tell me how you want to measure it, or add the first steps.'
  return {
    steps: ['Adding your goal…'],
    text: `“${title}” is in your goals. ${how}`,
    events: [createOpenPanelEvent(turn, 'goals'), createResourceChangedEvent('goals', id)],
  }
}

/**
 * The task is created first because both the step and the link need its id. `goal` may come from
 * an earlier turn, so the step is changed in the `steps` that `saveGoalChange` passes in, not in
 * that older copy.
 */
function addGoalTask({ world }: Turn, { id }: StoredGoal, title: string, stepId?: number): Answer {
  const table = world.use(goals)
  const task = world.use(dailyTasks).add({ title })
  if (stepId)
    table.saveGoalChange(id, ({ steps }) => ({
      steps: steps.map((it) => (it.id === stepId ? { ...it, task_id: task.id } : it)),
    }))
  table.addLink(id, 'daily_task', task.id)
  return {
    text: `“${task.title}” is on your list for today.`,
    events: [
      createResourceChangedEvent('daily_tasks', task.id),
      createResourceChangedEvent('goals', id),
    ],
  }
}

/**
 * Records what the user says about a goal: a number is saved as progress, and anything else as a
 * note.
 */
function recordGoalProgressOrNote({ world }: Turn, goal: StoredGoal, words = ''): Answer {
  const act = world.use(goalActions)
  // Only the first number counts, and only for goals tracked by number: “3.5 hours today” is saved
  // as 3.5. For a goal tracked as text, “133/86” is kept whole as a note.
  const [value] = /\d[\d.,]*/.exec(words) ?? []
  const isReading = value !== undefined && goal.tracking_type === 'number'
  // The text below is built from `saved`, the goal that the action returns, not from the `goal`
  // passed in.
  const [saved, message] = isReading
    ? act('progress', goal, { value: parseNumberOrNaN(value) })
    : act('note', goal, { note: words })
  return {
    text: `${message} ${getGoalProgressText({ world }, saved)}`,
    events: [createResourceChangedEvent('goals', goal.id)],
  }
}

function findGoalAndPerformAction(
  turn: Turn,
  goalName = '',
  act: (goal: StoredGoal) => Answer,
): Answer {
  const existingGoals = turn.world
    .use(goals)
    .all()
    .filter(({ status }) => status !== 'deleted')
  const getGoalTitle = ({ title }: StoredGoal) => title
  const called = findRowsByName(existingGoals, goalName, getGoalTitle)
  // Active goals take precedence, so a paused goal with a similar name doesn't cause a question.
  // If no active goal matches, the others are still offered.
  const activeGoals = called.filter(({ status }) => status === 'active')
  const titles = existingGoals.slice(0, 4).map(({ title }) => `- ${title}`)
  return (
    performOrAskWhichRow(
      turn,
      activeGoals.length > 0 ? activeGoals : called,
      getGoalTitle,
      (_later, goal) => act(goal),
    ) ?? {
      text: `I couldn’t find a goal called “${goalName}”. Here are your goals:\n\n${titles.join('\n')}`,
    }
  )
}

const getGoalProgressText = ({ world }: Pick<Turn, 'world'>, goal: StoredGoal) =>
  `“${goal.title}” is at ${describeGoalProgress(world, goal) ?? 'the beginning'}.`

/**
 * The text starts with a space so that it can follow another sentence directly, and it's empty
 * when no step is open.
 */
function getNextGoalStepText({ steps }: StoredGoal): string {
  const next = steps.find(({ completed }) => !completed)
  return next ? ` The next step is “${next.title}”.` : ''
}
