/*
 * Builds prepared answers for messages that start with “demo”. A demo receives the turn and
 * returns an `Answer`, which describes the delivery as data: the final text, the pieces to stream,
 * steps, events, a refusal, or a message that follows later. Some demos first create records in
 * the stores of `turn.world` and put their ids into the answer, so that links and cards have
 * something to refer to. The functions for pictures and web research and the sample route are also
 * exported for use outside the table.
 */
import { randomUUID } from 'node:crypto'
import { PEOPLE } from '../company/company.ts'
import { dateTimeFromNow } from '../company/dates.ts'
import { VIDEO } from '../company/video.ts'
import assistantAlerts from '../features/chat/alerts.ts'
import backgroundWork from '../features/chat/backgroundWork.ts'
import conversations from '../features/chat/conversations.ts'
import emailExports from '../features/chat/emailExports.ts'
import webResearch from '../features/chat/webResearch.ts'
import files from '../features/files/files.ts'
import reminders from '../features/reminders/reminders.ts'
import documentReviews from '../features/review/library.ts'
import type { Answer, Turn } from './answer.ts'
import { OFFER_PAGE } from './offerPage.ts'
import { CODE, PICTURE, createMarkdownSampleAnswer, ROUTE_MAP } from './samples.ts'

/**
 * `answer` is a function and not a finished value, because several demos create records or ids for
 * the turn in which they are called.
 */
interface Demo {
  shows: string
  answer: (turn: Turn) => Answer
}

/**
 * The demos that break off send the first words of this text as their pieces. If its beginning
 * changes, change those pieces too, or the partial text no longer matches the full answer.
 */
const SHORT_ANSWER =
  'The crew is on Oak Lane until four. Milton Bakery called twice: call back before two.'

/** Messages that users can type to try every way in which an answer can arrive or fail. */
export const DEMOS: Record<string, Demo> = {
  'demo stream': {
    shows: 'steps, then text, over two seconds',
    answer: () => ({
      steps: [
        'Checking your calendar…',
        'Reviewing the relevant information…',
        'Writing it up now…',
      ],
      text: `${SHORT_ANSWER} The shingles for Harbor Street arrive on Thursday between eight and ten.`,
      everyMs: 50,
    }),
  },
  'demo long': {
    shows: 'twelve seconds of work; with voice on, phones read the progress aloud',
    // Six steps of 2,000 ms each make up the twelve seconds. Adding or removing a step changes the
    // total.
    answer: () => ({
      steps: [
        'Let me think that through.',
        'Checking your calendar…',
        'Reviewing your documents…',
        'Searching: slate roofs',
        'Slate search found 3 results — building the answer…',
        'Writing it up now…',
      ],
      stepMs: 2000,
      text: SHORT_ANSWER,
    }),
  },
  'demo json': {
    shows: 'the whole answer at once, as JSON',
    // The empty object selects JSON without adding fields. Other demos put fields such as `status`
    // or `human_message` there.
    answer: () => ({ text: SHORT_ANSWER, json: {} }),
  },
  'demo slow': {
    shows: 'twenty pieces, one every 300 ms',
    answer: () => {
      // Each piece ends with a space so that the pieces don't run together. `text` is trimmed, so
      // it lacks the last space. Twenty pieces at 300 ms take about six seconds.
      const chunks = Array.from({ length: 20 }, (_, index) => `Piece ${index + 1} of 20. `)
      return { text: chunks.join('').trim(), pieces: chunks, everyMs: 300 }
    },
  },
  'demo details': {
    shows: '30 seconds of work, during which you can add to your request',
    answer: () => ({
      steps: ['Comparing the three offers…'],
      takesMs: 30_000,
      text: 'Go with Alder Roofing Supply: $11,900, delivered on Thursday.',
    }),
  },
  'demo code': { shows: 'a block of twenty lines', answer: () => ({ text: CODE }) },
  'demo page': {
    shows: 'a page to try next to the conversation',
    // The page is embedded in a fenced code block, so it must not contain a line of three
    // backticks itself, which would end the block early.
    answer: () => ({
      text: `Here is the page for the spring offer:\n\n\`\`\`html\n${OFFER_PAGE}\n\`\`\`\n\nTry it next to our conversation, and tell me what to change.`,
    }),
  },
  'demo rich': {
    shows: 'every kind of formatting, link, and card',
    answer({ world, threadId }) {
      const storedFiles = world.use(files)
      const table = new File(['slope,squares\nfront,8.5\nrear,10'], 'roof-sizes.csv', {
        type: 'text/csv',
      })
      // The sample's links and cards need ids that exist, so the files and the export are created
      // while the text is built. Each use of this demo therefore adds records again. Without a
      // sample review, the id falls back to 0.
      return {
        text: createMarkdownSampleAnswer({
          table: storedFiles.add({ content: table }).id,
          video: storedFiles.add({ content: VIDEO }).id,
          conversation: threadId,
          collection: world.use(emailExports).start(),
          review:
            world
              .use(documentReviews)
              .all()
              .find(({ sample }) => sample)?.id ?? 0,
        }),
      }
    },
  },
  'demo collect': {
    shows: 'email exports: running, paused, and with graded results',
    answer({ world }) {
      // `start` is taken out of its object and called on its own, so it must not rely on `this`.
      const { start } = world.use(emailExports)
      const runs = [start(), start({ paused: true }), start({ graded: true })]
      // The blank line between the markers puts each export in a paragraph of its own.
      return { text: runs.map((id) => `[[EMAIL_EXPORT_RUN:${id}]]`).join('\n\n') }
    },
  },
  'demo files': {
    shows: 'the status of three attached files: read, partly read, and failed',
    // The counts in `summary` must agree with the list of files, and the text with both: one
    // indexed and one partial file make the two that can be read.
    answer: () => ({
      text: 'I can read two of the three files.',
      events: [
        {
          type: 'upload_status',
          summary: { indexed: 1, extracted: 0, partial: 1, failed: 1 },
          files: [
            { status: 'indexed', name: 'roof-sizes.csv', file_id: 71 },
            { status: 'partial', name: 'shingle-prices.pdf', file_id: 72 },
            { status: 'failed', name: 'scan-of-the-chimney.tiff', file_id: 73 },
          ],
        },
      ],
    }),
  },
  'demo library': {
    shows: '10,000 more photos in My Files',
    answer({ world }) {
      const storedFiles = world.use(files)
      // All photos are added before the answer is returned, so the message doesn't appear until
      // the loop is done. Using the demo again adds the same names once more.
      for (let place = 1; place <= 10_000; place++) {
        const photo = new File([PICTURE], `roof-${place}.svg`, { type: 'image/svg+xml' })
        storedFiles.add({ content: photo, origin: 'uploads', created_at: dateTimeFromNow(-20) })
      }
      return { text: 'I’ve added 10,000 photos to My Files.' }
    },
  },
  'demo corrected': {
    shows: 'a text that is corrected at the end',
    // The pieces end with $81,240, while `text` and the last event say $18,420. Both use the same
    // constant, so the correction shown at the end can't differ from the final answer.
    answer: () => {
      const text = 'The three open quotes are worth $18,420.'
      const chunks = ['The three open quotes ', 'are worth $81,240.']
      return { text, pieces: chunks, lastEvents: [{ type: 'corrected_content', content: text }] }
    },
  },
  'demo route': {
    shows: 'a route on a map',
    answer: createSampleRouteAnswer,
  },
  'demo origin': {
    shows: 'a question about the starting point',
    // Without a location, the event carries the user's message along. When the same message
    // arrives again with `isLocated` set, it reaches the first branch and gets the route.
    answer: ({ text, isLocated }) =>
      isLocated
        ? createSampleRouteAnswer()
        : {
            text: 'Where do you want to start?',
            lastEvents: [
              {
                type: 'travel_location_required',
                original_request: text,
                approximate_label: 'Port Alder',
              },
            ],
          },
  },
  'demo media': { shows: 'an image that appears later', answer: startPictureGeneration },
  'demo letters': {
    shows: 'a background task, listed in the tools menu',
    answer: ({ world, threadId }) => {
      world.use(backgroundWork).start(threadId)
      return { text: 'I’m reading the letters. You can follow along in the tools menu.' }
    },
  },
  'demo research': {
    shows: 'a long search with progress, then its report',
    answer: startWebResearch,
  },
  'demo person': {
    shows: 'a teammate who answers instead',
    answer({ world, threadId }) {
      const { threads } = world.use(conversations)
      // A teammate is added only if the conversation has no readers yet, so existing readers are
      // never replaced.
      if (threads.get(threadId).readers.length === 0)
        threads.change(threadId, { readers: [PEOPLE[1].id] })
      // The immediate answer has no text and only signals that a person will reply. The teammate's
      // message follows after two seconds with the role `user`, and the author fields tell whose
      // it is.
      return {
        text: '',
        json: { human_message: true },
        later: {
          afterMs: 2000,
          message: {
            role: 'user',
            message: 'I can take that one.',
            author_id: PEOPLE[1].id,
            author_name: PEOPLE[1].name,
          },
        },
      }
    },
  },
  'demo reminder': {
    shows: 'a reminder that is due a few seconds later',
    answer({ world, threadId }) {
      const { presentDueReminder } = world.use(reminders)
      // The job runs three seconds later, so the answer below is returned before the reminder is
      // presented.
      world.job(3000, () => presentDueReminder(threadId, 'Call Milton Bakery back.'))
      return { text: 'I’ll remind you in a moment.' }
    },
  },
  'demo alert': {
    shows: 'a message that the assistant sends without being asked',
    answer({ world, threadId }) {
      world.use(assistantAlerts).queueAlert(threadId, 'The permit for Harbor Street has arrived.')
      return { text: 'I’ll let you know as soon as the permit arrives.' }
    },
  },
  'demo silent': {
    shows: 'no answer until you stop it',
    // No pieces and no end: nothing arrives, and the request stays open until the user stops it.
    answer: () => ({ text: '', pieces: [], end: 'never' }),
  },
  'demo empty': {
    shows: 'a stream without any text; the conversation has the answer',
    // An empty list differs from leaving `pieces` out: it streams nothing, although `text` still
    // holds the answer for the conversation.
    answer: () => ({ text: SHORT_ANSWER, pieces: [] }),
  },
  'demo cut': {
    shows: 'two pieces, then a broken stream; the conversation has the rest',
    // This demo and the next two have the same text and pieces. Only `end` decides how the stream
    // breaks and whether the full text can still be found afterwards.
    answer: () => ({ text: SHORT_ANSWER, pieces: ['The crew is on ', 'Oak Lane'], end: 'cut' }),
  },
  'demo lost': {
    shows: 'two pieces, then a broken stream; the answer isn’t stored',
    answer: () => ({ text: SHORT_ANSWER, pieces: ['The crew is on ', 'Oak Lane'], end: 'lost' }),
  },
  'demo reset': {
    shows: 'two pieces, then a lost connection',
    answer: () => ({ text: SHORT_ANSWER, pieces: ['The crew is on ', 'Oak Lane'], end: 'reset' }),
  },
  'demo busy': {
    shows: 'an error, because another answer is still running',
    // This error and the next one share status 409, so only the body tells them apart: a `message`
    // here, a `reason` there. The helper and the message are constants declared further down,
    // which works because this function runs only after the module has loaded.
    answer: () => createHttpErrorAnswer(409, { message: BUSY_MESSAGE }),
  },
  'demo pending': {
    shows: 'an error, because an attached file is still being processed',
    answer: () => createHttpErrorAnswer(409, { reason: 'attachment_processing_pending' }),
  },
  'demo 500': {
    shows: 'a server error',
    answer: () => createHttpErrorAnswer(500, { error: 'Server error' }),
  },
  'demo 401': {
    shows: 'an expired session',
    answer: () => createHttpErrorAnswer(401, { error: 'Unauthenticated.' }),
  },
}

/**
 * Keep this a function declaration, like the two exported functions below. `DEMOS` refers to them
 * by name while the module loads, and a `const` declared down here couldn't be read yet at that
 * point.
 */
function createSampleRouteAnswer(): Answer {
  return {
    steps: ['Looking at the traffic…'],
    text: 'Leave by 7:10 to get to Harbor Street by 7:30.',
    lastEvents: [{ type: 'travel_route', route: ROUTE }],
  }
}

/**
 * The file is stored right away, and only the message that links to it is delayed by four seconds.
 * The same `operation_uuid` appears in the JSON, the stored message, and the later one, which
 * connects the queued picture with the finished one.
 */
export function startPictureGeneration({ world }: Turn): Answer {
  const operation_uuid = randomUUID()
  const picture = new File([PICTURE], 'harbor-street.svg', { type: 'image/svg+xml' })
  const file_id = world.use(files).add({ content: picture }).id
  return {
    text: 'I’m drawing it now. It’ll appear here in a moment. The local service can only draw a house, whatever you ask for.',
    json: { status: 'queued', operation_uuid },
    stored: { operation_uuid, media_generation_status: 'queued' },
    later: {
      afterMs: 4000,
      message: {
        role: 'assistant',
        message: `Here it is: [harbor-street.svg](/api/files/${file_id}/download)`,
        operation_uuid,
        media_generation_status: 'succeeded',
        file_id,
      },
    },
  }
}

export function startWebResearch({ world, threadId }: Turn): Answer {
  // The id comes from the started job and isn't made up here, so the event and the stored message
  // both refer to work that exists.
  const operation_uuid = world.use(webResearch).start(threadId).job.id
  return {
    text: 'I’m on it. You can keep working. The report will appear here.',
    events: [{ type: 'web_research_background_queued', operation_uuid, thread_id: threadId }],
    stored: { operation_uuid, web_research_background_status: 'queued' },
  }
}

const BUSY_MESSAGE =
  'Another response is still running. Wait for it or stop it before starting a new request.'

/**
 * Describes a request that is refused with an HTTP status, so there is no text to deliver.
 */
const createHttpErrorAnswer = (status: number, body: object): Answer => ({
  text: '',
  refusal: { status, body },
})

/**
 * The numbers belong together: 13 minutes without traffic plus 5 of delay are 18, and leaving at
 * 7:10 means arriving at 7:28, in time for the 7:30 in the answer's text. `leave_by` is computed
 * once, when the module loads, so it doesn't move on while the process keeps running.
 */
export const ROUTE = {
  map_url: ROUTE_MAP,
  origin_label: 'Yard, 4 Mill Lane',
  destination_label: '12 Harbor Street',
  distance_miles: 6.4,
  embed_url: 'https://www.google.com/maps/embed/v1/directions?origin=4+Mill+Lane',
  mode: 'DRIVE',
  duration_minutes: 18,
  duration_no_traffic_minutes: 13,
  traffic_delay_minutes: 5,
  leave_by: dateTimeFromNow(1, '07:10'),
  warning: 'Quay Road is closed until noon.',
}
