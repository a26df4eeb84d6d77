/*
 * Tests the chat endpoints by sending requests to a world and comparing the replies with the
 * messages that were stored. Each test starts with a new world and one empty conversation, which
 * the helpers use unless a test overrides it. Timers are fake, so an answer that pauses only
 * continues when a test advances the clock.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createWorld, type World } from '../../world/world.ts'
import dailyTasks from '../daily-tasks/tasks.ts'
import conversations from './conversations.ts'
import chat from './sending.ts'

let world: World
let threadId: number

// The fake clock is installed before the world is created, so that timers set during creation are
// also under the control of the test.
beforeEach(() => {
  vi.useFakeTimers()
  world = createWorld([chat])
  threadId = world.use(conversations).threads.add({ title: 'New Chat' }).id
})
afterEach(() => vi.useRealTimers())

const headers = () => ({
  'X-CSRF-TOKEN': world.csrfToken,
  Accept: 'text/event-stream, application/json',
})

/**
 * The message text doubles as the request ID, so sending the same text twice repeats the ID.
 * `fields` comes last in the spread and can replace any of the defaults.
 */
async function send(message: string, fields: Record<string, string | File> = {}) {
  const form = new FormData()
  const all = { message, thread_id: String(threadId), client_request_id: message, ...fields }
  for (const [name, value] of Object.entries(all)) form.append(name, value)
  return world.answer(new Request(SEND, { method: 'POST', headers: headers(), body: form }))
}

/**
 * Sends JSON instead of a form, because the endpoint reads `turn_control` from the JSON body.
 */
async function sendControl(body: object) {
  const json = { ...headers(), 'Content-Type': 'application/json' }
  const request = new Request(SEND, { method: 'POST', headers: json, body: JSON.stringify(body) })
  return (await world.answer(request)).json() as Promise<Record<string, unknown>>
}

const SEND = 'http://local/api/v2/chat/send'

/**
 * Reads a streamed answer to its end and returns its frames. If the connection breaks, the last
 * frame is "broken".
 */
async function readFrames(response: Response): Promise<string[]> {
  // Reading starts, with its catch attached, before the clock moves. Otherwise a connection that
  // breaks during the advance would cause an unhandled rejection.
  const text = response.text().catch(() => 'broken')
  await vi.advanceTimersByTimeAsync(20_000)
  // A blank line ends each frame, so the split leaves an empty string at the end, which the filter
  // drops.
  return (await text).split('\n\n').filter(Boolean)
}

const getStoredAnswers = () =>
  world
    .use(conversations)
    .getMessages(threadId)
    .filter(({ role }) => role === 'assistant')

// `keeps` is what the stored answer must match, or null if nothing may be stored. "demo cut" and
// "demo lost" end with the same frame, so only the stored messages tell them apart.
test.each([
  { text: 'demo stream', last: 'data: [DONE]', keeps: /Milton Bakery/ },
  { text: 'demo cut', last: 'data: {"content":"Oak Lane"}', keeps: /Milton Bakery/ },
  { text: 'demo lost', last: 'data: {"content":"Oak Lane"}', keeps: null },
  { text: 'demo reset', last: 'broken', keeps: /Milton Bakery/ },
  { text: 'demo empty', last: 'data: [DONE]', keeps: /Milton Bakery/ },
])('sending "$text" ends the stream with $last', async ({ text, last, keeps }) => {
  const received = await readFrames(await send(text))
  expect(received.at(-1)).toBe(last)
  expect(getStoredAnswers().map((message) => message.message)).toEqual(
    keeps ? [expect.stringMatching(keeps)] : [],
  )
})

test('the stream of an answer includes the ID of the stored message, and the message keeps the request ID', async () => {
  const received = await readFrames(
    await send('Which quotes are open?', { client_request_id: 'r7' }),
  )
  const [answer] = getStoredAnswers()
  // The last frame is the [DONE] marker, so the ID is expected in the frame before it.
  expect(received.at(-2)).toContain(`"db_message_id":${answer?.id}`)
  expect(answer).toMatchObject({ client_request_id: 'r7', work_history: { version: 1 } })
  expect(received.every((frame) => frame.startsWith('data: '))).toBe(true)
})

test('the steps of an answer are also available by polling for progress', async () => {
  const response = await send('demo stream', { progress_id: 'p1' })
  await vi.advanceTimersByTimeAsync(400)
  const poll = async (id: string, after: number) => {
    const url = `http://local/api/v2/chat/progress?progress_id=${id}&after=${after}`
    return (await world.answer(new Request(url))).json()
  }
  // `after=1` leaves out the event with sequence 1. After 400 ms only the second step has been
  // added, so it is both the single event and the latest sequence.
  expect(await poll('p1', 1)).toMatchObject({
    events: [{ sequence: 2, state: 'running' }],
    latest_sequence: 2,
  })
  // An unknown progress ID gives an empty list instead of an error.
  expect(await poll('unknown', 0)).toEqual({ events: [], latest_sequence: 0 })
  await response.body?.cancel()
})

test('an answer continues after the client has disconnected, and Stop keeps the text that was already written', async () => {
  // Cancelling the body ends only the client's side. The run must still write all 20 pieces and
  // store them.
  await (await send('demo slow')).body?.cancel()
  await vi.advanceTimersByTimeAsync(10_000)
  expect(getStoredAnswers().at(-1)?.message).toContain('Piece 20 of 20')

  const response = await send('demo slow', { client_request_id: 'second' })
  // Three pieces have been written after 700 ms. The pattern below ends with `$`, so it fails if a
  // later piece is stored after Stop.
  await vi.advanceTimersByTimeAsync(700)
  await sendControl({ turn_control: 'stop', client_request_id: 'second' })
  expect((await readFrames(response)).at(-1)).toContain('Piece 3')
  expect(getStoredAnswers().at(-1)?.message).toMatch(/Piece 3 of 20\. $/)
})

test('preparing a message twice creates one conversation, and sending it twice is rejected', async () => {
  const body = { turn_control: 'prepare', client_request_id: 'a', message: 'Hello' }
  const first = await sendControl(body)
  // The conversation is looked up by request ID alone, so a different model still gets the same
  // `thread_id`.
  expect(await sendControl({ ...body, model: 'quick' })).toEqual(first)
  // sendMessage records the request ID before anything can refuse the message. The second attempt
  // therefore gets 409 whether or not the first one succeeded.
  for (const text of ['Hello', 'demo 500']) {
    await send(text)
    expect((await send(text)).status).toBe(409)
  }
})

// The last two rows check the opposite case: quotation marks or parentheses alone don't make a
// subject, so the whole message becomes the title.
test.each([
  [
    'Create a new editable Creatives design in Flyer format, 816 × 1056 pixels. My brief: Roofs, 10% off. Keep text and layout editable. Use labeled placeholders.',
    'Roofs, 10% off',
  ],
  ['Analyze my "Spring gutters" campaign and give me recommendations.', 'Spring gutters'],
  ['Review campaign #12, "Spring gutters", for the last 30 days.', 'Spring gutters'],
  ['Use the Mailchimp template 4 (Monthly news) as the starting point.', 'Monthly news'],
  ['Write "Closed on Monday" for the door', 'Write "Closed on Monday" for the door'],
  ['Add a task (urgent): order paint', 'Add a task (urgent): order paint'],
])('a new conversation is named after its subject: %s', async (message, title) => {
  // Preparing creates and names the conversation without starting an answer, so no clock is needed
  // here.
  const body = { turn_control: 'prepare', client_request_id: 'a', message }
  const { thread_id } = await sendControl(body)
  expect(world.use(conversations).threads.get(thread_id).title).toBe(title)
})

test('the message “add a task: …” creates a task and opens the Daily Tasks panel', async () => {
  // The token must come back unchanged in the `workspace_open` event. `panels` is left out, which
  // parsePanelContext accepts.
  const panel_context = JSON.stringify({ navigation_token: '4' })
  const received = await readFrames(await send('add a task: order paint', { panel_context }))
  const tasks = world.use(dailyTasks).all()
  expect(tasks.map(({ title }) => title)).toContain('order paint')
  expect(received.join()).toContain(
    `{"type":"workspace_open","thread_id":${threadId},"panel":"daily_tasks","navigation_token":"4"}`,
  )
  expect(received.join()).toContain('"type":"resource_changed"')
})

test('a message that requests an image is answered at once, and the image arrives later as a separate message', async () => {
  // Not awaited yet: a JSON reply is returned only after its run has played, and the clock stands
  // still until the next line advances it.
  const response = send('demo media')
  await vi.advanceTimersByTimeAsync(2000)
  const { operation_uuid } = (await (await response).json()) as { operation_uuid: string }
  await vi.advanceTimersByTimeAsync(5000)
  // Both messages carry the same `operation_uuid`, which links the finished image to the reply
  // that announced it.
  expect(getStoredAnswers()).toMatchObject([
    { operation_uuid, media_generation_status: 'queued' },
    { operation_uuid, media_generation_status: 'succeeded' },
  ])
})
