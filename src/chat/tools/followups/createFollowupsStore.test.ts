/*
 * Exercises the follow-ups store together with a chat engine and, where text input matters, a
 * composer, all talking to a fake service. The tests register a handler for each route, move time
 * forward by hand, and then check the stored state, the displayed messages and the requests that
 * the service has received. `ask` brings most of them to the same starting point: a message is
 * sent, its answer is pending, and the service lists it as a run. Handlers usually read local
 * variables such as `status` or `runs`, so a test changes what the service reports by assigning to
 * them and then advancing the timers.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { createTestChatEngine } from '../../engine/fakePorts.ts'
import {
  createFakeAnswerStream,
  resolveAfter,
  advanceTimers,
  setUpFakeServiceForTests,
  getDisplayedMessageTexts,
} from '../../engine/fakeService.ts'
import type { ChatStore } from '../../engine/contract.ts'
import { toTextOrEmpty } from '../../../lib/read.ts'
import { createComposerStore } from '../../composer/state/createComposerStore.ts'
import { createFollowupsStore } from './createFollowupsStore.ts'

const context = setUpFakeServiceForTests()
const RUNS = 'GET /api/chat/followups'
const ADD = 'POST /api/chat/followups'

beforeEach(() => {
  // One event target stands in for both `window` and `document`, so an event dispatched on
  // `window` also reaches listeners registered on `document`.
  const page = Object.assign(new EventTarget(), {
    Quorvin: { user: { id: 1 }, csrfToken: 't' },
    hidden: false,
  })
  vi.stubGlobal('window', page)
  vi.stubGlobal('document', page)
})

/**
 * The store and the chat need each other, so the store gets a function that returns the chat.
 * Calling it before the next line has run would throw, because `chat` isn't initialized yet. The
 * short wait lets the first list of runs arrive. Without it, `recordSentMessage` could still find
 * follow-ups disabled and wouldn't record the run.
 */
async function startTestChat() {
  const followups = createFollowupsStore(() => chat)
  const chat: ChatStore = createTestChatEngine({ followups })
  const leave = followups.startAutoRefresh()
  await advanceTimers(10)
  return { chat, followups, leave }
}

/** Sends a message whose answer is pending. The service lists it as a run. */
async function ask(runs: (runId: string) => object[] = (run_id) => [createRun(run_id)]) {
  const { service } = context
  // The run's ID is the `client_request_id` that the chat generates, so it's unknown until the
  // message is sent. Until then the list is empty. Both handlers share this variable, and it's
  // returned only after the wait below, when it has been filled.
  let runId = ''
  service.on(RUNS, () => ({ enabled: true, runs: runId ? runs(runId) : [] }))
  const stream = createFakeAnswerStream()
  service.on('send', (request) => {
    runId = toTextOrEmpty(request.form.get('client_request_id'))
    return stream.respond(request)
  })
  const app = await startTestChat()
  void app.chat.send({ text: 'Which offer?' })
  // Long enough for the list of runs to be requested again after the send, so tests that call
  // `ask` start with the run already in the store.
  await advanceTimers(2600)
  return { ...app, runId, stream }
}

/**
 * The voice input is permanently idle and never notifies its subscribers, so it can't influence
 * what the composer does with typed text.
 */
function createTestComposer(chat: ChatStore) {
  const voice = { getState: () => ({ input: 'idle' }) as never, subscribe: () => () => {} }
  const composer = createComposerStore({ chat, voice })
  composer.start()
  return composer
}

/**
 * The `facts` come last and therefore override the defaults. `thread_id` must match the open
 * conversation, because runs of other conversations are dropped when a list is read. The default
 * fits conversation 7.
 */
const createRun = (run_id: string, facts: object = {}) => ({
  run_id,
  thread_id: '7',
  status: 'running',
  phase: 'working',
  items: [],
  ...facts,
})

test('retrying a follow-up after a connection error sends it with the same ID', async () => {
  const { followups, runId } = await ask()
  const { service } = context
  expect(service.getRequests('send')[0]?.form.get('followup_mode')).toBe('1')
  // A connection error leaves open whether the service has received the follow-up, which is why
  // the retry must be recognizable as the same one.
  service.on(ADD, () => Promise.reject(new TypeError('offline')))
  expect(await followups.send('It must be slate.')).toBe(false)
  expect(followups.getState()).toMatchObject({
    error: 'Could not save that change. Your text has been kept. Please retry.',
    isPosting: false,
  })
  service.on(ADD, () => ({}))
  for (const text of ['It must be slate.', 'It must be slate.', 'In grey.'])
    expect(await followups.send(text)).toBe(true)
  const sent = service.getRequests(ADD).map(({ json }) => json)
  expect(sent.map(({ run_id }) => run_id)).toEqual(Array(4).fill(runId))
  // Four requests were made: the failed one, its retry, the same text again, and another text. The
  // retry reuses the first ID. Once it has succeeded, the ID is used up, so even identical text
  // gets a new one. That leaves three different IDs among the last three requests.
  const [first, second, third, fourth] = sent.map(({ client_id }) => client_id)
  expect(second).toBe(first)
  expect(new Set([second, third, fourth]).size).toBe(3)
})

test.each([
  ['stays in the text field if it was lost', () => new TypeError('offline'), 'It is slate.'],
  ['is removed from the text field if the service has received it', () => ({}), ''],
])(
  'a pending follow-up %s, even if the user has sent another message since',
  async (_what, answer, left) => {
    let status = 'running'
    const { chat } = await ask((run_id) => [createRun(run_id, { status })])
    const composer = createTestComposer(chat)
    // `resolveAfter` delivers the error as an ordinary value, and it's thrown only afterwards.
    // That way the connection fails after 1000 ms, not immediately, and the follow-up is still
    // pending while the next message is sent.
    context.service.on(ADD, async () => {
      const found = await resolveAfter(1000, answer())
      if (found instanceof Error) throw found
      return found
    })
    composer.onTypedChange('It is slate.')
    composer.submitMessage()
    await advanceTimers(100)
    // Changed before `stop`, so that any list requested from then on already reports the run as
    // stopped.
    status = 'stopped'
    chat.stop()
    await advanceTimers(100)
    composer.insertInput({ text: 'Which roof?' })
    composer.submitMessage()
    await advanceTimers(100)
    // About 300 ms have passed, so the follow-up is still undecided. “Which roof?” went out as a
    // message of its own, and the pending text must remain in the field until the outcome is
    // known.
    expect(context.service.getRequests('send')).toHaveLength(2)
    expect(composer.getState().text).toBe('It is slate.')
    await advanceTimers(1000)
    expect(composer.getState().text).toBe(left)
  },
)

test('the text of a delivered follow-up is removed from the message field only after the keyboard has finished composing the next word', async () => {
  const { chat } = await ask()
  const composer = createTestComposer(chat)
  context.service.on(ADD, () => resolveAfter(1000, {}))
  composer.handleTextInput('Slate.')
  composer.submitMessage()
  composer.handleTextInput('Slate.A', true)
  await advanceTimers(2000)
  // The follow-up was delivered after 1000 ms, but the second argument says that the keyboard is
  // still composing. Changing the text now would disturb the composition, so “Slate.” stays until
  // the next call, which comes without the flag and leaves “An”.
  composer.handleTextInput('Slate.An', true)
  expect(composer.getState().text).toBe('Slate.An')
  composer.handleTextInput('Slate.An')
  expect(composer.getState().text).toBe('An')
})

test('queued follow-ups aren’t sent after the user has stopped the request', async () => {
  const { chat } = await ask()
  const composer = createTestComposer(chat)
  context.service.on(ADD, () => resolveAfter(1000, {}))
  composer.handleTextInput('Slate.')
  composer.submitMessage()
  // The first follow-up is still in transit, so “A” has to wait in the queue. Stopping must empty
  // that queue without losing the text.
  composer.handleTextInput('Slate.A')
  composer.submitMessage()
  composer.stopAnswer()
  await advanceTimers(2000)
  expect(context.service.getRequests(ADD)).toHaveLength(1)
  // “Slate.” was already on its way and is removed as delivered. “A” was never sent, so it stays
  // in the field for the user.
  expect(composer.getState().text).toBe('A')
})

test('a message submitted while a follow-up is pending is sent after the follow-up', async () => {
  const { chat, stream } = await ask()
  const composer = createTestComposer(chat)
  context.service.on(ADD, () => resolveAfter(3000, {}))
  composer.handleTextInput('Slate.')
  composer.submitMessage()
  composer.handleTextInput('Slate.A')
  composer.submitMessage()
  // The answer ends while the follow-up is still in transit. “A” was submitted as an addition to
  // this request, but now has to become a message of its own.
  stream.send({ content: 'Tin.' }, { type: 'tool_meta', tool_meta: { db_message_id: 9 } }, '[DONE]')
  stream.close()
  await advanceTimers(100)
  // Submitting again while waiting must not create duplicates. “A” is submitted three times in
  // total, but is sent once, after the follow-up has been answered at 3000 ms.
  composer.submitMessage()
  composer.submitMessage()
  expect(context.service.getRequests('send')).toHaveLength(1)
  await advanceTimers(4000)
  expect(context.service.getRequests('send').map(({ form }) => form.get('message'))).toEqual([
    'Which offer?',
    'A',
  ])
  expect(composer.getState().text).toBe('')
})

test('a rejected follow-up returns to the composer, and text typed next starts on a new line', async () => {
  const { chat } = await ask()
  const composer = createTestComposer(chat)
  context.service.on(ADD, () =>
    resolveAfter(5000, Response.json({ message: 'No.' }, { status: 422 })),
  )
  composer.handleTextInput('Slate.')
  composer.submitMessage()
  await advanceTimers(7000)
  // The text field reports its whole content, so the new character arrives directly behind the
  // returned text. The composer inserts the line break between the two.
  composer.handleTextInput('Slate.T')
  expect(composer.getState().text).toBe('Slate.\nT')
  composer.submitMessage()
  await advanceTimers(9000)
  // The line break isn't inserted a second time: the text that already contains one is kept
  // exactly as typed.
  composer.handleTextInput('Slate.\nTin')
  expect(composer.getState().text).toBe('Slate.\nTin')
})

test('after “Stop”, text is sent as a new message, even if the service still lists the old request as running', async () => {
  const item = { id: 3, client_id: 'c', text: 'In grey.', status: 'pending', revision: 1 }
  const { chat, followups } = await ask((run_id) => [createRun(run_id, { items: [item] })])
  const composer = createTestComposer(chat)
  const { service } = context
  // The request to stop fails, and only after a second. The message must not wait for it, and the
  // run remains listed as running with a pending item.
  service.on('POST /api/chat/followups/stop', () =>
    resolveAfter(1000, new Response(null, { status: 500 })),
  )
  composer.handleTextInput('Which nails?')
  composer.stopAnswer()
  composer.submitMessage()
  await advanceTimers(500)
  // The run still looks active in the list, yet the text must not be added to it. The user's
  // “Stop” counts more than the status from the service.
  expect(service.getRequests(ADD)).toEqual([])
  expect(service.getRequests('send')[1]?.form.get('message')).toBe('Which nails?')
  await advanceTimers(1000)
  // Because stopping has failed, the run becomes active again. Otherwise the user would have no
  // way to repeat the attempt.
  expect(followups.getState(), 'whether the user can stop the request again').toMatchObject({
    isActive: true,
  })
})

test('a delivered follow-up is removed from the text field after the user has switched conversations, but text typed since then stays', async () => {
  const { chat } = await ask()
  const composer = createTestComposer(chat)
  context.service.on(ADD, () => resolveAfter(1000, {}))
  composer.handleTextInput('Slate.')
  composer.submitMessage()
  await advanceTimers(100)
  // The follow-up is answered 1000 ms after it was submitted, so its conversation is no longer
  // open when the confirmation arrives. The composer's text isn't tied to the conversation, so
  // “Slate.” must still be removed from it.
  void chat.open(8)
  await advanceTimers(100)
  composer.handleTextInput('Slate.A')
  await advanceTimers(1000)
  expect(composer.getState().text).toBe('A')
})

test('an answer that was interrupted by another message is loaded completely, and displayed below its own question', async () => {
  const { chat, runId } = await ask()
  const { service } = context
  const turn = { client_request_id: runId }
  // Changes the list of runs and the history together, so that both report the same status.
  // `client_request_id` connects the two stored messages with the run.
  const mockStoredAnswer = (message: string, status: string) => {
    const runs = [createRun(runId, { status })]
    service.on(RUNS, () => ({ enabled: true, runs }))
    service.on('GET /api/chat/history', () => ({
      messages: [
        { ...turn, id: 1, role: 'user', message: 'Which offer?' },
        { ...turn, id: 2, role: 'assistant', message },
      ],
      followup_runs: runs,
    }))
  }
  mockStoredAnswer('The', 'running')
  // The second message is refused, so it brings no answer of its own. It still interrupts the
  // first one and stays on display below it.
  service.on('send', () => Response.json({}, { status: 422 }))
  void chat.send({ text: 'And when?' })
  await advanceTimers(1000)
  // Loads the incomplete answer “The” while the run is still going. When the run is completed,
  // this partial text must be replaced, not kept or shown twice.
  await chat.refresh()
  mockStoredAnswer('The first.', 'completed')
  await advanceTimers(10_000)
  expect(getDisplayedMessageTexts(chat).slice(1, 4)).toEqual([
    'user: Which offer?',
    'assistant: The first.',
    'user: And when?',
  ])
})

test('follow-ups are rejected if no request has started yet, or if they are too long', async () => {
  const { chat, followups } = await startTestChat()
  context.service.on(RUNS, () => ({ enabled: true }))
  // Returning to the window requests the list again. This response enables follow-ups but contains
  // no runs, so there is nothing a follow-up could belong to.
  window.dispatchEvent(new Event('focus'))
  await advanceTimers(0)
  expect(await followups.send('Too early')).toBe(false)
  expect(followups.getState().error).toMatch(/^Wait for the current request/)
  chat.startNew()

  const { followups: busy } = await ask()
  // The limit is inclusive: 5000 characters pass and 5001 don't. The single request at the end
  // shows that the longer text was turned down before reaching the service.
  expect(await busy.send('x'.repeat(5001))).toBe(false)
  expect(busy.getState().error).toMatch(/^Keep each addition under 5,000/)
  expect(await busy.send('x'.repeat(5000))).toBe(true)
  expect(context.service.getRequests(ADD)).toHaveLength(1)
})

test('if a follow-up is rejected because the service doesn’t know the original request yet, it can be sent again', async () => {
  // The service lists no run, but the chat knows which message it has sent, so the follow-up is
  // posted anyway. A 404 must not mark the run as closed for good, or the second attempt would
  // fail too.
  const { followups } = await ask(() => [])
  const refusal = { message: 'This request does not take additions.' }
  context.service.on(ADD, () => Response.json(refusal, { status: 404 }))
  expect(await followups.send('It is slate.')).toBe(false)
  expect(followups.getState().error).toMatch(/^Wait for the current request/)
  context.service.on(ADD, () => ({}))
  expect(await followups.send('It is slate.')).toBe(true)
})

test('a request accepts follow-ups as soon as its answer begins', async () => {
  const { service } = context
  let runs: object[] = []
  service.on(RUNS, () => ({ enabled: true, runs }))
  const stream = createFakeAnswerStream()
  service.on('send', (request) => {
    runs = [createRun(toTextOrEmpty(request.form.get('client_request_id')))]
    return stream.respond(request)
  })
  const { chat, followups } = await startTestChat()
  void chat.send({ text: 'Which offer?' })
  // Much shorter than the time between two status requests, so the run can only be known if the
  // list is requested when the answer begins.
  await advanceTimers(100)
  expect(followups.getState().isActive).toBe(true)
})

test('the status of requests is only polled while one of them is running', async () => {
  const { chat, followups, stream } = await ask()
  const countStatusRequests = () => context.service.getRequests(RUNS).length
  const before = countStatusRequests()
  await advanceTimers(5000)
  // Within 5 seconds, the list is requested twice while the run is active.
  expect(countStatusRequests()).toBe(before + 2)
  const { runs } = followups.getState()
  expect(followups.getState().isActive).toBe(true)

  stream.send({ content: 'Slate.' }, { type: 'tool_meta', tool_meta: { db_message_id: 9 } })
  stream.send('[DONE]')
  stream.close()
  await advanceTimers(100)
  expect(chat.getState().isSending).toBe(false)
  // The service still lists the request, but the user can send the next message.
  expect(followups.getState()).toMatchObject({ isActive: false, runs })
  context.service.on(RUNS, () => ({
    enabled: true,
    runs: [createRun(runs[0]!.run_id, { status: 'done' })],
  }))
  // The list still said “running” when the answer ended, so polling continues until a response
  // reports the run as done. After that, a whole minute passes without another request.
  await advanceTimers(2500)
  const after = countStatusRequests()
  await advanceTimers(60_000)
  expect(countStatusRequests()).toBe(after)
  // The run had no follow-ups, so its answer can't have been rewritten and there is no reason to
  // reload the history.
  expect(context.service.getRequests('GET /api/chat/history')).toEqual([])
})

test('an answer that was rewritten to include follow-ups is loaded once', async () => {
  const item = { id: 3, client_id: 'c', text: 'In grey.', status: 'applied', revision: 1 }
  let status = 'running'
  const { chat, runId } = await ask((run_id) => [createRun(run_id, { status, items: [item] })])
  const { service } = context
  const display = { run_id: runId, item_ids: [3], response: 'Grey slate.', assistant_id: 9 }
  // The first attempt to load the rewritten answer fails, which must not count as having loaded
  // it.
  let isDown = true
  service.on('GET /api/chat/history', () => {
    if (isDown) throw new TypeError('offline')
    return {
      messages: [
        { id: 8, role: 'user', message: 'Which offer?', client_request_id: runId },
        {
          id: 9,
          role: 'assistant',
          message: 'Slate.',
          client_request_id: runId,
          followup_display: display,
        },
      ],
    }
  })
  chat.stop()
  // The run is done and has an applied item, so the displayed answer may be outdated. This is what
  // triggers the reload.
  status = 'done'
  await advanceTimers(100)
  expect(service.getRequests('GET /api/chat/history')).toHaveLength(1)
  isDown = false
  chat.prefill('Thanks')
  await advanceTimers(100)
  expect(chat.getState().messages.at(-1)).toMatchObject({ storedId: 9, followupDisplay: display })
  await advanceTimers(10_000)
  window.dispatchEvent(new Event('focus'))
  await advanceTimers(100)
  // One failed and one successful request. Neither the passing time nor the returning user may
  // load the same answer a third time.
  expect(service.getRequests('GET /api/chat/history')).toHaveLength(2)
})

test('a message sent from another device appears while it’s being answered, even if the first attempt to load it fails', async () => {
  const { service } = context
  let runs: object[] = []
  service.on(RUNS, () => ({ enabled: true, runs }))
  service.on('GET /api/chat/history', () => ({ messages: [] }))
  const { chat } = await startTestChat()
  // The timers have to advance while the conversation is opening, because the fake service may
  // need them to respond.
  await Promise.all([chat.open(7), advanceTimers(100)])
  const countHistoryRequests = () => service.getRequests('GET /api/chat/history').length
  const before = countHistoryRequests()

  // No run was active until now, so the list isn't being polled. The new run is noticed only
  // because the event below requests the list.
  runs = [createRun('elsewhere')]
  service.on('GET /api/chat/history', () => {
    if (countHistoryRequests() === before + 1) throw new TypeError('offline')
    const question = { id: 8, role: 'user', message: 'Which offer?' }
    return { messages: [{ ...question, client_request_id: 'elsewhere' }] }
  })
  // Simulates a user who returns to a window that was visible all the time.
  window.dispatchEvent(new Event('quorvin:user-returned'))
  await advanceTimers(10_000)
  expect(getDisplayedMessageTexts(chat)).toContain('user: Which offer?')
  // The failed attempt and its successful repetition. Once the question is displayed, the history
  // isn't loaded again, although the run is still listed as running.
  expect(countHistoryRequests()).toBe(before + 2)
})

test('follow-ups that load after the user has switched conversations are ignored, and shared conversations don’t support follow-ups', async () => {
  const { service } = context
  const threads = [{ id: 1 }, { id: 2 }, { id: 3, has_collaborators: true }]
  service.on('GET /api/chat/threads', () => ({ threads }))
  service.on('GET /api/chat/history', () => ({ messages: [] }))
  service.on(RUNS, async ({ query }) => {
    const thread_id = query.get('thread_id')
    // The list for conversation 1 takes 500 ms and the one for conversation 2 only 100 ms.
    // Conversation 2 is opened 50 ms later, so its list arrives at about 150 ms and the outdated
    // one at about 500 ms, when it could overwrite the newer runs.
    await new Promise((done) => setTimeout(done, thread_id === '1' ? 500 : 100))
    return { enabled: true, runs: [createRun(`run of ${thread_id}`, { thread_id })] }
  })
  const { chat, followups } = await startTestChat()
  await chat.threads.load()
  void chat.open(1)
  await advanceTimers(50)
  void chat.open(2)
  await advanceTimers(1000)
  expect(followups.getState().runs.map(({ run_id }) => run_id)).toEqual(['run of 2'])
  void chat.open(3)
  await advanceTimers(1000)
  expect(followups.getState()).toMatchObject({ enabled: false, runs: [] })
  // The first request is made at the start, before a conversation is open. There is none for
  // conversation 3: it's shared, so its runs aren't even requested.
  expect(service.getRequests(RUNS).map(({ query }) => query.get('thread_id'))).toEqual([
    null,
    '1',
    '2',
  ])
})

describe('after a reload during an answer', () => {
  const question = { id: 21, role: 'user', message: 'Which offer?' }
  const beginning = { id: 22, role: 'assistant', message: 'The sl' }
  test.each([
    ['the user’s message', [question]],
    ['the beginning of the answer', [question, beginning]],
    ['nothing', []],
  ])(
    'after a page reload during an answer, the complete answer appears even if the service had stored %s until then',
    async (_what, soFar) => {
      let status = 'running'
      const { leave, runId } = await ask((run_id) => [createRun(run_id, { status })])
      // Ends the automatic refresh of the first chat, as a reload would. The chat created below
      // starts with new stores, while the service keeps its handlers and the run.
      leave()
      const whole = [question, { ...beginning, message: 'The slate one.' }]
      context.service.on('GET /api/chat/history', () => ({
        messages: (status === 'running' ? soFar : whole).map((message) => ({
          ...message,
          client_request_id: runId,
        })),
        followup_runs: [createRun(runId, { status })],
      }))
      const { chat, followups } = await startTestChat()
      const getChatMessages = () =>
        getDisplayedMessageTexts(chat).filter((text) => !text.startsWith('system'))
      await Promise.all([chat.resume(), advanceTimers(5000)])
      // If nothing has been stored yet, neither the history nor the list of runs contains the
      // question, so the chat has to restore it from elsewhere.
      expect(getChatMessages()[0]).toBe('user: Which offer?')
      expect(
        followups.getState().isActive,
        'whether the user can stop the request and send follow-ups',
      ).toBe(true)
      status = 'completed'
      await advanceTimers(3000)
      expect(getChatMessages()).toEqual(['user: Which offer?', 'assistant: The slate one.'])
      // The question has reached the service, so it must not be handed back as unsent input, which
      // would invite the user to send it twice.
      expect(chat.takeReturnedInputs()).toEqual([])
      const reads = context.service.getRequests('GET /api/chat/history').length
      await advanceTimers(10_000)
      // The complete answer is there, so the history must not be requested any further.
      expect(context.service.getRequests('GET /api/chat/history')).toHaveLength(reads)
    },
  )
})

test('an answer is recovered from the history if its connection died without an error', async () => {
  let status = 'running'
  const { chat, runId, stream } = await ask((run_id) => [createRun(run_id, { status })])
  stream.send({ content: 'The slate ' })
  // The stream stays open but delivers nothing more, neither an end marker nor an error. The chat
  // keeps waiting as long as the run is listed as running.
  await advanceTimers(20_000)
  expect(chat.getState().isSending).toBe(true)
  context.service.on('GET /api/chat/history', () => ({
    messages: [{ id: 22, role: 'assistant', message: 'The slate one.', client_request_id: runId }],
  }))
  // The list of runs is the only sign that the answer is finished. The stored answer then replaces
  // the fragment “The slate ”.
  status = 'completed'
  await advanceTimers(10_000)
  expect(getDisplayedMessageTexts(chat).at(-1)).toBe('assistant: The slate one.')
})

test('an answer that was stopped on another device also ends here, and keeps its text', async () => {
  let status = 'running'
  const { chat, stream } = await ask((run_id) => [createRun(run_id, { status })])
  stream.send({ content: 'The slate' })
  await advanceTimers(100)
  status = 'stopped'
  // The stream closes without its end marker, which alone could also be a lost connection. The
  // status “stopped” is what tells the chat to end the answer, keep the partial text and show no
  // further message.
  stream.close()
  await advanceTimers(100)
  expect(getDisplayedMessageTexts(chat)).toEqual(['user: Which offer?', 'assistant: The slate'])
  expect(chat.getState().isSending).toBe(false)
})
