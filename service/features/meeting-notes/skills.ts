/*
 * Answers three kinds of chat request about one meeting: turning its action items into tasks,
 * recapping what was agreed, and drafting a follow-up email. All three answers start from the same
 * lookup and give null if no meeting has action items. After that, the first adds records, the
 * second only reads and opens the panel, and the third hands over to the email code.
 */
import type { World } from '../../world/world.ts'
import { createResourceChangedEvent, createOpenPanelEvent } from '../../assistant/events.ts'
import type { Skill } from '../../assistant/skills.ts'
import dailyTasks from '../daily-tasks/tasks.ts'
import { showDraftAndOfferToSave } from '../email/writing.ts'
import meetings from './meetings.ts'

/**
 * The answers use a const that is declared below this array. That works because they run only
 * after the module has loaded.
 */
const skills: Skill[] = [
  {
    example: 'Turn the next steps into tasks',
    pattern: /^turn (?:the |its |all )?(?:next steps|action items)\b.*\binto tasks$/i,
    answer({ world }) {
      const meeting = getLatestMeetingWithActionItems(world)
      if (!meeting) return null
      const { add } = world.use(dailyTasks)
      // The tasks are added before the reply is built, because its text and events need the titles
      // and ids of the new records. Only the title is passed on, so assignee and deadline stay
      // with the meeting.
      const tasks = meeting.action_items.map(({ task }) => add({ title: task }))
      return {
        steps: ['Reading the notes…'],
        text: `I’ve added these tasks from “${meeting.title}” to your list:\n\n${tasks.map(({ title }) => `- ${title}`).join('\n')}`,
        events: tasks.map(({ id }) => createResourceChangedEvent('daily_tasks', id)),
      }
    },
  },
  {
    example: 'What did we agree on in the last meeting, and who does what?',
    pattern: /^what did we (?:(?:agree|decide) on\b(?! with\b)|promise\b.*\bmeeting$)/i,
    answer(turn) {
      const meeting = getLatestMeetingWithActionItems(turn.world)
      if (!meeting) return null
      const steps = meeting.action_items.map(({ assignee, task }) => `- ${assignee}: ${task}`)
      return {
        steps: ['Reading the notes…'],
        text: `**${meeting.title}**\n\n${meeting.summary}\n\n${steps.join('\n')}`,
        events: [createOpenPanelEvent(turn, 'meeting_notes')],
      }
    },
  },
  {
    example: 'Write a follow-up email to everyone who was there',
    pattern:
      /^(?:write|draft|send) (?:a|the) follow-?up (?:e-?mail )?to (?:everybody|everyone|all)\b/i,
    answer(turn) {
      const meeting = getLatestMeetingWithActionItems(turn.world)
      if (!meeting) return null
      // Two attendees become “A and B”, and three become “A and B and C”.
      const { title, attendees, follow_up_email: text } = meeting
      return showDraftAndOfferToSave(turn, { to: attendees.join(' and '), subject: title, text })
    },
  },
]
export default skills

/** Returns the latest meeting that has action items. */
const getLatestMeetingWithActionItems = (world: World) =>
  world
    .use(meetings)
    .all()
    .find(({ action_items }) => action_items.length > 0)
