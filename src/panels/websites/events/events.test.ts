/*
 * Checks how drafts become dated events, how their text is parsed, and when a failed request may
 * be repeated. The batch tests run the real store with mocked ports. Several call
 * `createVerifiedEvents` twice, because what the second call sends depends on the occurrences,
 * images and uncertain results that the first left behind. The response tests stub `fetch`
 * instead, so that replies pass through the real request code.
 */
import { expect, test, vi } from 'vitest'
import { RequestError } from '../../../lib/http.ts'
import { parseEventMarkdown } from './markdown.ts'
import { createEventBatchStore, type BatchDependencies } from './createEventBatchStore.ts'
import { eventOccurrences, createEventPayload, buildEventDraft, type EventDraft } from './draft.ts'
import { getErrorWithDetails, mayHaveCreatedEvent } from './eventErrors.ts'
import { createWebsiteEvent, verifyOperationReply, type WordPressEvent } from './requests.ts'

/**
 * A valid draft that expands to four dates. With `copy_mode` "own", it can be sent without
 * generated and approved text.
 */
const FRIDAYS: Partial<EventDraft> = {
  title: 'Open mic',
  description: 'Bring a song.',
  start: '2026-10-23T19:00',
  repeat: 'weekly',
  count: 4,
  copy_mode: 'own',
}

// Only the date part is moved: the third start is 2026-10-23 plus 14 days, with "T19:00" appended
// unchanged.
test('repeated events keep their time of day when daylight saving time ends', () => {
  const starts = eventOccurrences(buildEventDraft(FRIDAYS)).map(({ start }) => start)
  expect(starts).toEqual([
    '2026-10-23T19:00',
    '2026-10-30T19:00',
    '2026-11-06T19:00',
    '2026-11-13T19:00',
  ])
})

// An end equal to the start is already too early. The malformed end would also sort before the
// start as text, so its message shows that the format is checked first. A count of null is treated
// as 0.
test.each([
  [{ title: ' ' }, 'Each event needs a title and start date/time.'],
  [{ end: '2026-10-23T19:00' }, 'Each end date/time must be later than its start date/time.'],
  [{ end: '10/24/202' }, 'Choose a valid date and time.'],
  [{ count: 53 }, 'Choose between 1 and 52 occurrences.'],
  [{ count: null }, 'Choose between 1 and 52 occurrences.'],
])('a new website event with %j is rejected', (change, message) => {
  expect(() => eventOccurrences(buildEventDraft({ ...FRIDAYS, ...change }))).toThrow(message)
})

test('the text of a website event supports headings, lists and bold text, but no other markup', () => {
  // A heading needs a space after its marks, so "#no" ends the list and starts a paragraph, which
  // the next line joins with a space. Bold marks that are never closed stay in the text, as do
  // HTML tags.
  expect(parseEventMarkdown('A **fine** <b>day</b>\n\n## When\n- one\n* two\n#no\n**open')).toEqual(
    [
      {
        kind: 'paragraph',
        texts: [
          { text: 'A ', isBold: false },
          { text: 'fine', isBold: true },
          { text: ' <b>day</b>', isBold: false },
        ],
      },
      { kind: 'heading', texts: [{ text: 'When', isBold: false }] },
      {
        kind: 'list',
        items: [[{ text: 'one', isBold: false }], [{ text: 'two', isBold: false }]],
      },
      { kind: 'paragraph', texts: [{ text: '#no **open', isBold: false }] },
    ],
  )
})

/**
 * The sender takes 77 as the ID of the uploaded image and reuses it for later dates that share the
 * image.
 */
const createdEvents = { message: 'Made.', events: [{ id: 5, media_id: 77 } as WordPressEvent] }

/**
 * Entries in `ports` replace the defaults. A test that passes its own `createEvent` has to inspect
 * that mock, because the returned one is then never called.
 */
function createTestBatch(ports: Partial<BatchDependencies> = {}) {
  const createEvent = vi.fn<BatchDependencies['createEvent']>(async () => createdEvents)
  const makeImage = vi.fn<BatchDependencies['makeImage']>(async () => new File(['x'], 'event.png'))
  const batch = createEventBatchStore({
    createEvent,
    makeImage,
    prepareImage: async (image) => image,
    onCreated: () => {},
    ...ports,
  })
  batch.add(buildEventDraft(FRIDAYS))
  const [draft] = batch.getState().drafts
  return { batch, createEvent, makeImage, uid: draft!.uid }
}

test('a shared event image is generated, reviewed and uploaded once for all dates', async () => {
  const { batch, createEvent, makeImage, uid } = createTestBatch()
  batch.edit(uid, { image_mode: 'generate_shared' })
  await batch.generateEventImages(uid)
  // The image exists but isn't accepted yet, so this attempt has to fail before the first request.
  await batch.createVerifiedEvents()
  expect(batch.getState().error).toContain('Choose Use this image')
  expect(createEvent).not.toHaveBeenCalled()

  // There is one key for all four dates, because it contains "shared" in place of the date.
  const [key] = Object.keys(batch.getState().generatedImages)
  batch.acceptImage(key!)
  await batch.createVerifiedEvents()
  expect(makeImage).toHaveBeenCalledTimes(1)
  // Only the first request carries the file, with media ID 0. The other three send the ID from its
  // reply and no file.
  expect(createEvent.mock.calls.map(([event, image]) => [event.media_id, image !== null])).toEqual([
    [0, true],
    [77, false],
    [77, false],
    [77, false],
  ])
  // The finished draft is gone, and since no other was left, a blank one has taken its place.
  expect(batch.getState().drafts[0]?.title).toBe('')
})

test('if a network error leaves it unclear whether an event was created, the event isn’t sent again', async () => {
  let calls = 0
  const createEvent = vi.fn<BatchDependencies['createEvent']>(async () => {
    // The first date succeeds and the second is lost, so `uid:1` becomes uncertain and the loop
    // ends before the third.
    if (++calls === 2) throw new RequestError('Lost.', 'network')
    return createdEvents
  })
  const { batch, uid } = createTestBatch({ createEvent })
  await batch.createVerifiedEvents()
  expect(batch.getState()).toMatchObject({ createdOccurrenceIds: [`${uid}:0`], runningStep: null })
  expect(batch.getState().error).toMatch(/^Lost\. Your entries are retained\./)
  // Occurrence IDs consist of the draft's `uid` and an index, so a new title doesn't make the
  // uncertain date look like a new event.
  batch.edit(uid, { title: 'Open mic night' })
  await batch.createVerifiedEvents()
  expect(batch.getState().error).toContain('uncertain result')
  expect(createEvent).toHaveBeenCalledTimes(2)
})

test('after the user has stopped creating events, another click continues with the remaining dates', async () => {
  const createEvent = vi.fn<BatchDependencies['createEvent']>(async () => {
    // The call being handled is already counted, so this stops during the second request. That
    // request still finishes and is recorded; the third never starts. `batch` is declared further
    // down, but is only read once requests run.
    if (createEvent.mock.calls.length === 2) batch.stop()
    return createdEvents
  })
  const { batch } = createTestBatch({ createEvent })
  await batch.createVerifiedEvents()
  expect(batch.getState().createdOccurrenceIds).toHaveLength(2)
  expect(batch.getState().status).toMatch(/^Stopped/)
  // The two recorded dates are left out, so this adds two calls to the first two.
  await batch.createVerifiedEvents()
  expect(createEvent).toHaveBeenCalledTimes(4)
})

test('an event draft without a title isn’t created as an event, but stays in the list of drafts', async () => {
  const { batch } = createTestBatch()
  // With neither title nor description, the draft is skipped instead of failing the whole batch.
  // Its venue and start differ from a blank draft, so the cleanup keeps it.
  batch.add(buildEventDraft({ venue: 'Harbor hall', start: '2026-11-01T10:00' }))
  await batch.createVerifiedEvents()
  expect(batch.getState().drafts.map(({ venue }) => venue)).toEqual(['Harbor hall'])
})

// What counts is whether the reply says anything: a 502 page without fields leaves the result
// open, while a 500 with a JSON message counts as a definite failure. A partial result may exist
// despite its details.
test.each<[string, () => Response, boolean]>([
  ['an HTML page (may exist)', () => new Response('<html>', { status: 502 }), true],
  ['an empty response (may exist)', () => new Response('', { status: 200 }), true],
  [
    'a partial result (may exist)',
    () => Response.json({ success: false, result: { status: 'partial' } }),
    true,
  ],
  [
    'an error message (doesn’t exist)',
    () => Response.json({ message: 'Server Error' }, { status: 500 }),
    false,
  ],
  ['a rejection (doesn’t exist)', () => Response.json({ success: false, error: 'No.' }), false],
])(
  'if creating an event fails, the app detects whether it may exist anyway: response with %s',
  async (_what, answer, isThere) => {
    vi.stubGlobal('fetch', async () => answer())
    const payload = createEventPayload(
      buildEventDraft(FRIDAYS),
      eventOccurrences(buildEventDraft(FRIDAYS))[0]!,
      0,
    )
    const failure: unknown = await createWebsiteEvent(1, payload, null).catch((why: unknown) => why)
    // Restored before the assertion, so that a failing case doesn't leave the stub to later tests.
    vi.unstubAllGlobals()
    expect(mayHaveCreatedEvent(failure)).toBe(isThere)
  },
)

test('if creating an event is only partly completed, the error lists what to check, and the event isn’t sent again', () => {
  // ID 0 isn't a usable event ID, so only #9 is listed.
  const answer = {
    success: false,
    status: 'partial',
    response: 'Half of it.',
    result: { operation_id: 'op-1', provider: { events: [{ id: 0 }, { id: 9 }] } },
  }
  expect(() => verifyOperationReply(answer)).toThrow('Half of it.')
  const failure = getErrorWithDetails(new RequestError('No.', 'http', 502, answer))
  expect(failure).toHaveProperty(
    'message',
    'Half of it. Reported event IDs to inspect: #9. Check WordPress or My Files before starting a new request; part of this request may already exist. Reference: op-1.',
  )
  // The error with the new message must keep its type and body. Its details alone would mean that
  // nothing was created; only the partial status in the body makes this true.
  expect(mayHaveCreatedEvent(failure)).toBe(true)
})
