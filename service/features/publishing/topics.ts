/*
 * Lets the assistant talk about publishing programs and their single issues. Each topic turns the
 * stored plans into entries, and its actions change the plans through the same store in the turn's
 * world. The answers then carry events that name the panel and the changed program. Helpers
 * defined as constants below the topics can be used in them because they are called only from
 * callbacks, after the module has loaded.
 */
import { formatDate } from '../../../src/lib/time.ts'
import { createResourceChangedEvent, createOpenPanelEvent } from '../../assistant/events.ts'
import { addYesNoQuestion } from '../../assistant/next.ts'
import type { Entry, Topic } from '../../assistant/topics.ts'
import { dateTimeFromNow } from '../../company/dates.ts'
import type { World } from '../../world/world.ts'
import blogSites from '../blog/sites.ts'
import audiences from './audiences.ts'
import publishingPlans, {
  isOccurrenceUpcoming,
  TOPICS,
  WAITING_STATUSES,
  type Occurrence,
  type Program,
} from './plans.ts'

/**
 * The keys are the channel values of a program. The labels serve both as the sources of the
 * schedules topic and as words describing each entry, so the two stay equal.
 */
const SERVICES = { mailchimp: 'Mailchimp', wordpress: 'WordPress' }
const getPanelName = ({ channel }: Program) =>
  channel === 'mailchimp' ? 'newsletters' : 'website_manager'

export const topics: readonly Topic[] = [
  {
    called: 'schedules',
    pattern:
      /\b(?:programs?|schedules|next topics|topics are coming up|recurring (?:\w+ ){0,2}(?:newsletters?|campaigns?|e?mails?|posts?|articles?)|(?:newsletters?|posts?|articles?) every (?:week|month))\b/i,
    from: Object.values(SERVICES),
    states: ['active', 'paused', 'completed'],
    example: 'What are the next topics of our newsletter?',
    entries: (world) =>
      world
        .use(publishingPlans)
        .all()
        .map((it) => toPublishingProgramEntry(world, it)),
    // The entry's id is the program's id, so the program is looked up again to find the panel for
    // its channel.
    opens: (turn, { id }) =>
      createOpenPanelEvent(turn, getPanelName(turn.world.use(publishingPlans).get(id))),
    acts: [
      {
        pattern: /\b(?:pause|resume)\b/i,
        answer(turn, { id, title }, { sentence }) {
          const plans = turn.world.use(publishingPlans)
          // The action's pattern has already matched “pause” or “resume”, so a sentence without
          // “pause” means resume. If both words occur, pausing wins.
          const status = /\bpause\b/i.test(sentence) ? 'paused' : 'active'
          const { response } = plans.setStatus(id, status).tool_result.legacy_response
          const panel = getPanelName(plans.get(id))
          return {
            text: `**${title}**: ${response}`,
            events: [
              createOpenPanelEvent(turn, panel),
              createResourceChangedEvent(panel, Number(id)),
            ],
          }
        },
      },
    ],
    // Creates a program from one sentence, with defaults for what it leaves open. “Blog posts
    // every week” gives a weekly WordPress program; a sentence with none of the website words
    // gives a newsletter, and one without a word starting with “week” gives a monthly cadence.
    make(turn, title, { sentence }) {
      const { world } = turn
      const isForWebsite = /\b(?:wordpress|blog|posts?|articles?|site)\b/i.test(sentence)
      // The first site or audience is chosen. The id that doesn't apply to the channel, or has
      // nothing to point to, is 0 or an empty string. The closing promise in the answer below
      // rests on the approve_each mode, so change them together.
      const program = world.use(publishingPlans).createProgram(
        {
          channel: isForWebsite ? 'wordpress' : 'mailchimp',
          site_id: isForWebsite ? (world.use(blogSites).all()[0]?.id ?? 0) : 0,
          list_id: isForWebsite ? '' : String(world.use(audiences).all()[0]?.id ?? ''),
          brief: title,
          timezone: 'America/New_York',
          cadence: {
            frequency: /\bweek/i.test(sentence) ? 'weekly' : 'monthly',
            weekday: 2,
            time: '09:00',
          },
          approval_mode: 'approve_each',
          ends: dateTimeFromNow(180),
        },
        TOPICS,
      )
      const days = program.occurrences.map(
        ({ scheduled_for, topic }) => `- ${formatDate(scheduled_for)}: ${topic}`,
      )
      return {
        steps: ['Looking for topics…', 'Setting up the schedule…'],
        text: `“${program.name}” is set up. Here are its first topics:\n\n${days.join('\n')}\n\nNothing is published until you approve it.`,
        events: [
          createOpenPanelEvent(turn, getPanelName(program)),
          createResourceChangedEvent(getPanelName(program), program.id),
        ],
      }
    },
  },
  {
    called: 'issues',
    pattern:
      /\b(?:issues? (?:that|which)|approve(?! (?:the |my |our )?newsletter)|waits? for (?:my )?approval)\b/i,
    states: ['planned', 'scheduled', 'failed', 'waiting'],
    // Issues that need something come first: true counts as 1 and false as 0, so the comparison is
    // positive when only the second one has needs. The sort is stable, so the others keep the
    // order of their programs.
    entries: (world) =>
      world
        .use(publishingPlans)
        .all()
        .flatMap((program) =>
          program.occurrences.map((issue) => toScheduledPublicationEntry(issue, program)),
        )
        .toSorted((one, other) => Number(Boolean(other.needs)) - Number(Boolean(one.needs))),
    acts: [
      {
        pattern: /\bapprove\b/i,
        // An entry holds only the id of the issue, so its program is found by searching the
        // occurrences. An issue that isn't awaiting approval gives null instead of a question.
        answer({ world }, { id, title }) {
          const plans = world.use(publishingPlans)
          const program = plans
            .all()
            .find(({ occurrences }) => occurrences.some((it) => it.id === id))
          const issue = program?.occurrences.find((it) => it.id === id)
          if (!program || issue?.status !== 'awaiting_approval') return null
          const when = formatDate(issue.scheduled_for)
          const answer = {
            text: `**${title}** is scheduled for ${when} as part of “${program.name}”.`,
          }
          // The approval happens inside the callback, so asking the question changes nothing yet.
          // The date in the confirmation is the one worked out before the question.
          return addYesNoQuestion(answer, 'Should I approve it?', () => {
            plans.approveIssue(program.id, id)
            return {
              text: `“${title}” is approved and will be published on ${when}.`,
              events: [createResourceChangedEvent(getPanelName(program), program.id)],
            }
          })
        },
      },
    ],
  },
]

function toPublishingProgramEntry(world: World, program: Program): Entry {
  const { id, name, status, channel, occurrences, objective } = program
  // Takes the first match in array order, so it is the nearest issue only if the occurrences are
  // in chronological order. Without a match, the Next fact is undefined.
  const next = occurrences.find(isOccurrenceUpcoming)
  const audience = world.use(audiences).find(program.list_id)?.name
  return {
    id,
    title: name,
    is: [status, SERVICES[channel]],
    needs: getRequiredActionText(occurrences.find((it) => WAITING_STATUSES.includes(it.status))),
    facts: {
      For: audience ?? world.use(blogSites).find(program.site_id)?.site_name,
      Next: next && `${formatDate(next.scheduled_for)}: ${next.topic}`,
      Approval: program.approval_mode === 'standing' ? 'none needed' : 'yours, each time',
    },
    text: objective,
  }
}

/**
 * The first word groups the waiting statuses under “waiting”, one of the states of the issues
 * topic, and the second keeps the exact status. For a planned issue both are “planned”.
 */
const toScheduledPublicationEntry = (occurrence: Occurrence, { name }: Program): Entry => ({
  id: occurrence.id,
  title: occurrence.topic,
  is: [
    WAITING_STATUSES.includes(occurrence.status) ? 'waiting' : occurrence.status,
    occurrence.status,
  ],
  on: occurrence.scheduled_for,
  needs: getRequiredActionText(occurrence),
  facts: { Schedule: name },
  next:
    occurrence.status === 'awaiting_approval'
      ? 'Say “approve it” to publish it on schedule.'
      : null,
})

/**
 * An error takes precedence over a request for input. Without an occurrence or a message the
 * result is null, which the sorting of issues relies on to tell which ones need attention.
 */
const getRequiredActionText = (occurrence: Occurrence | undefined) =>
  occurrence && (occurrence.error_message ?? occurrence.input_request)
    ? `“${occurrence.topic}”: ${occurrence.error_message ?? occurrence.input_request}`
    : null
