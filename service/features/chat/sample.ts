/*
 * Builds the sample conversations as plain data while the module loads. Each has a title and a
 * list of exchanges, and each exchange is a list of messages. Except for the morning notice, which
 * is an answer without a question, the exchanges come from `createSampleQuestionAndAnswer`, which
 * gives both messages one request id and works out when the answer was ready. Times are counted
 * back from the moment of loading, so the samples look recent after a restart and age while the
 * process runs.
 */
import { randomUUID } from 'node:crypto'
import type { HistoryMessage, MessageSource } from '../../../src/chat/engine/records.ts'
import { createWorkHistory } from '../../assistant/activity.ts'
import { PEOPLE } from '../../company/company.ts'
import { dateTimeFromNow, getIsoTimeMinutesAgo } from '../../company/dates.ts'
import { OPEN_QUOTES, OPEN_QUOTES_SUM } from '../../company/openQuotes.ts'
import type { Conversation } from './conversations.ts'
import { NOTICE } from './notice.ts'

/**
 * The fields of `Conversation` are optional here, so an entry states only what sets it apart, such
 * as its `readers` or `source`. The outer array of `exchanges` runs from the earliest to the
 * latest, and each inner array holds the messages of one exchange: two as a rule, one for the
 * notice.
 */
interface SampleConversation extends Partial<Conversation> {
  title: string
  exchanges: HistoryMessage[][]
}

/**
 * Names people by position, so a new order in `PEOPLE` would give the sample messages other
 * authors and readers.
 */
const [maya, tom, priya] = PEOPLE

/** Creates a question and its answer. */
function createSampleQuestionAndAnswer(
  at: string,
  question: string,
  answer: string,
  { steps, sources, author }: { steps?: string[]; sources?: MessageSource[]; author?: Person } = {},
): HistoryMessage[] {
  // Both messages get this id, which marks them as one request. A new random value for each call
  // keeps the exchanges apart.
  const client_request_id = randomUUID()
  // An answer takes three seconds, plus two for each step. Without steps that is 3, and with the
  // four steps of the open quotes it is 3 + 2 × 4 = 11.
  const seconds = 3 + 2 * (steps?.length ?? 0)
  // Counts in milliseconds, hence the factor of 1000. `at` must be a date that `Date.parse`
  // understands: otherwise the result is NaN, and `toISOString` below throws while the module
  // loads.
  const answeredAt = Date.parse(at) + seconds * 1000
  // Author, work history and sources are spread in only when they are given. Spreading undefined
  // adds no key, so a message without them lacks the fields altogether. The work history receives
  // the same start and end as the two `created_at` values, so the steps fit between the question
  // and its answer.
  return [
    {
      role: 'user',
      message: question,
      created_at: at,
      client_request_id,
      ...(author && { author_id: author.id, author_name: author.name }),
    },
    {
      role: 'assistant',
      message: answer,
      created_at: new Date(answeredAt).toISOString(),
      client_request_id,
      requested_model: 'balanced',
      served_by_model: 'balanced',
      served_by_model_display: 'Balanced',
      ...(steps && { work_history: createWorkHistory(steps, Date.parse(at), answeredAt) }),
      ...(sources && { sources }),
    },
  ]
}

/**
 * Derived from the array, so a new field on the people reaches this type without a change here.
 */
type Person = (typeof PEOPLE)[number]

/**
 * The saved date lies four days back, one day before the question whose answer cites these
 * sources.
 */
const createWebSource = (host: string, path: string, title: string): MessageSource => ({
  link: `https://${host}/${path}`,
  title,
  host,
  saved_at: dateTimeFromNow(-4),
})

/**
 * Has to stand above `SAMPLE_CONVERSATIONS`, which reads it while the module loads; a `const`
 * further down would not be initialized yet. The sample answer refers to this same array, so
 * changing it in place would change that answer too.
 */
export const WEB_SOURCES = [
  createWebSource('northyard.example', 'shingles', 'Winter price list'),
  createWebSource('roofersweekly.example', 'prices-december', 'Material prices in December'),
  createWebSource('calderbuilding.example', 'asphalt', 'Asphalt shingles, all colors'),
]

/**
 * Runs from the newest conversation to the oldest. Other code depends on the wording: the sample
 * folders find their conversations by title, and the search test expects certain titles as well as
 * phrases such as “drip edge” and “moss”. Change them together.
 */
export const SAMPLE_CONVERSATIONS: SampleConversation[] = [
  {
    title: 'Open quotes this week',
    exchanges: [
      createSampleQuestionAndAnswer(
        getIsoTimeMinutesAgo(42),
        'Which quotes are still open, and what should I do about them today?',
        `Three quotes are still open, worth **${OPEN_QUOTES_SUM}** in total. Call Dana about the Harbor Street roof first. Her quote expires this week, and she opened it twice yesterday.

${OPEN_QUOTES}

I’ve added the call to your tasks for this morning.`,
        {
          steps: [
            'Checking your open quotes…',
            'Checking your email…',
            'Checking your calendar…',
            'Adding a task…',
          ],
        },
      ),
      createSampleQuestionAndAnswer(
        getIsoTimeMinutesAgo(38),
        'What did we charge per square for the last steep roof?',
        'For the chapel on Dunmore Hill, it was **$640 per square**, not including scaffolding. That roof has a 10/12 pitch, similar to Harbor Street.',
        { steps: ['Reviewing your documents…'] },
      ),
    ],
  },
  {
    title: 'Crew schedule for next week',
    user_id: tom.id,
    readers: [maya.id],
    exchanges: [
      createSampleQuestionAndAnswer(
        dateTimeFromNow(-1, '15:10'),
        'Can we finish Oak Lane on Tuesday if it rains on Monday?',
        'Only with four people. With three, you’d have to finish the ridge on Wednesday morning. Priya is free on Tuesday.',
        { author: tom, steps: ['Checking your calendar…', 'Looking at the forecast…'] },
      ),
      createSampleQuestionAndAnswer(
        dateTimeFromNow(-1, '15:22'),
        'Then put Priya on Oak Lane, please. I can take the bakery visit.',
        'Done. On Tuesday, Priya starts on Oak Lane at 7:30 AM, and you visit Milton Bakery at 2 PM.',
        { author: maya },
      ),
    ],
  },
  {
    title: 'Harbor Street: order list',
    exchanges: [
      createSampleQuestionAndAnswer(
        dateTimeFromNow(-1, '09:05'),
        'What do we need to order for Harbor Street?',
        `For 18.5 squares, with 10% waste:

- 61 bundles of shingles, slate gray
- 9 rolls of underlayment
- 140 ft of drip edge
- 4 pipe boots, 3 in

The chimney flashing is made to order. **Order it by Thursday** to have it on site by the 4th.`,
        { author: maya, steps: ['Reviewing your documents…', 'Working out the quantities…'] },
      ),
      createSampleQuestionAndAnswer(
        dateTimeFromNow(-1, '09:31'),
        'We still have 12 bundles in the yard from the Dunmore job.',
        'Then 49 bundles are enough. The ones in the yard are the same color but from a different batch, so keep them together on the rear slope.',
        { author: priya },
      ),
    ],
  },
  {
    title: 'Reply to a two-star review',
    exchanges: [
      createSampleQuestionAndAnswer(
        dateTimeFromNow(-2, '11:48'),
        'A customer left two stars because we came a day late. Help me answer, short and without excuses.',
        `> Thank you for telling us, Mr. Hale. We said Tuesday and came on Wednesday, and we should have called you on Monday. The garage roof is under warranty for ten years; if anything about it bothers you, my number is on your invoice.
>
> Maya Lindqvist`,
      ),
      createSampleQuestionAndAnswer(
        dateTimeFromNow(-2, '11:52'),
        'Good. A little warmer at the end?',
        'Change the last sentence to: *“I’d be glad to stop by and look at it with you.”*',
      ),
    ],
  },
  {
    title: 'Shingle prices compared',
    exchanges: [
      createSampleQuestionAndAnswer(
        dateTimeFromNow(-3, '14:20'),
        'Are architectural shingles getting cheaper this winter?',
        'Slightly. Two of the three suppliers near you have lowered their prices by 3% to 4% since October, and the third expects to follow in January. For Harbor Street, that would save about **$130**, so it’s not worth the wait.',
        {
          steps: [
            'Searching the web…',
            'Reviewing the most relevant results…',
            'Comparing the prices…',
          ],
          sources: WEB_SOURCES,
        },
      ),
    ],
  },
  {
    title: 'Milton Bakery: insurance papers',
    readers: [priya.id],
    exchanges: [
      createSampleQuestionAndAnswer(
        dateTimeFromNow(-5, '10:02'),
        'What paperwork does the bakery need from us before we start?',
        `Their landlord needs three documents:

1. the certificate of liability insurance, naming Milton Bakery
2. the workers’ compensation certificate
3. a copy of your contractor license

The first two are in your files. The license there expired in November.`,
        { steps: ['Checking your email…', 'Reviewing your documents…'] },
      ),
    ],
  },
  {
    title: 'Morning mail',
    exchanges: [
      [
        {
          role: 'assistant',
          message: NOTICE,
          render_mode: 'system_notification_html',
          created_at: dateTimeFromNow(-6, '07:00'),
        },
      ],
    ],
  },
  {
    title: 'Ladder safety talk',
    exchanges: [
      createSampleQuestionAndAnswer(
        dateTimeFromNow(-8, '17:35'),
        'I need five minutes on ladder safety for Monday morning.',
        `**Four questions before anyone climbs**

1. Is it on firm, level ground?
2. Is it one foot out for every four feet up?
3. Does it extend three feet above the edge, and is it tied off?
4. Are both hands free?

End with the near miss at Dunmore Hill. The ladder was fine, but the gutter it leaned on wasn’t.`,
      ),
    ],
  },
  {
    title: 'Winter maintenance newsletter',
    exchanges: [
      createSampleQuestionAndAnswer(
        dateTimeFromNow(-13, '13:15'),
        'Write a short newsletter about checking a roof before the first snow.',
        `**Before the first snow: ten minutes for your roof**

Look up from the street, with binoculars if you have them. Missing shingles, a sagging gutter, or moss on the north side are worth a call. Leave the ladder in the shed. Our roof checks are free until the holidays.`,
        { steps: ['Reviewing the relevant information…'] },
      ),
    ],
  },
  {
    title: 'Names for the new van',
    source: 'gemini',
    exchanges: [
      createSampleQuestionAndAnswer(
        dateTimeFromNow(-24, '18:40'),
        'We have a new white van. What should we call it?',
        'Gable. Or, for the way it climbs Dunmore Hill, *Eventually*.',
      ),
    ],
  },
  createSiteDiaryConversation(),
]

/** A conversation with a thousand short messages, for working on performance. */
function createSiteDiaryConversation(): SampleConversation {
  // These lists are local because the array above calls this function while the module is still
  // loading. The function itself is hoisted, but module-level constants at this point in the file
  // would not be initialized yet.
  const sites = ['Harbor Street', 'Oak Lane', 'Dunmore Hill', 'Milton Bakery', 'Quarry Road']
  const works = ['stripped the old shingles', 'laid underlayment', 'set the flashing', 'cleaned up']
  const skies = ['dry and cold', 'light rain until ten', 'sunny', 'windy from the west']
  // Each exchange has two messages, so 500 of them make the thousand. The text depends only on the
  // index and is therefore the same on each start.
  const exchanges = Array.from({ length: 500 }, (_, index) => {
    // Shifts the index by 0, 1 and 2 bits, so the site changes with each entry, the work with
    // every second and the sky with every fourth. Index 6 gives sites[6 % 5], 'Oak Lane'; works[3
    // % 4], 'cleaned up'; and skies[1 % 4], 'light rain until ten'. Without the shift, work and
    // sky would change in step, as both lists have four entries.
    const [site, work, sky] = [sites, works, skies].map(
      (list, step) => list[(index >> step) % list.length],
    )
    // One entry per day, from 530 days back to 499 - 530 = -31. The whole log is thus older than
    // the other samples, which go back 24 days at most.
    return createSampleQuestionAndAnswer(
      dateTimeFromNow(index - 530, '17:00'),
      `${site}: ${work}, ${sky}.`,
      `Noted for ${site}, day ${index + 1}.`,
    )
  })
  return { title: 'Site log', exchanges }
}
