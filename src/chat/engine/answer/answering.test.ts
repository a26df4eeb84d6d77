/*
 * Runs a whole chat engine against a fake service and checks what the user sees while an answer
 * streams, breaks off, is corrected or is stopped. `ask` sends a question and hands back the open
 * stream, through which a test feeds events piece by piece. `mockStoredAnswer` decides what the
 * history returns when the engine looks for an answer there. Time passes only through
 * `advanceTimers`, so the order of sending, advancing and checking is part of each test: text that
 * was sent isn't displayed until enough frames have passed.
 */
import { describe, expect, test, vi } from 'vitest'
import type { ChatStore } from '../contract.ts'
import { createTestChatEngine } from '../fakePorts.ts'
import {
  createFakeAnswerStream,
  formatSseEvent,
  advanceTimers,
  getDisplayedMessageTexts,
  setUpFakeServiceForTests,
} from '../fakeService.ts'
import { NO_VOICE } from '../defaultPorts.ts'

const context = setUpFakeServiceForTests()
const APOLOGY =
  '⚠️ Something went wrong on our end. Try again — if it keeps happening, let us know.'

/** Sends a message whose answer is streamed. */
async function ask(chat: ChatStore = createTestChatEngine()) {
  const stream = createFakeAnswerStream()
  context.service.on('send', stream.respond)
  const { done } = chat.send({ text: 'Hello' })
  await advanceTimers(0)
  const answer = () => chat.getState().messages.at(-1)!
  // Advances the time before awaiting `done`, since displaying the remaining text and looking into
  // the history both wait for timers. Five seconds also cover the pause of 500 ms in
  // `completeAnswerFromHistory`.
  const finish = async () => {
    stream.send('[DONE]')
    stream.close()
    await advanceTimers(5000)
    await done
    return answer()
  }
  return { chat, stream, answer, finish }
}

/** Makes the service return this message as the stored answer to the last question. */
function mockStoredAnswer(message: object, status = 'completed') {
  const { service } = context
  service.on('GET /api/chat/history', () => {
    // Looked up when the history is requested, not when the mock is set up. That's why tests can
    // call this function before they send the question, and why one call serves many questions in
    // a loop. The other two messages are decoys: one has the role of an answer but another request
    // ID, the other has the right ID but is the question.
    const client_request_id = service.getRequests('send').at(-1)?.form.get('client_request_id')
    return {
      messages: [
        { id: 20, role: 'assistant', message: 'Earlier', client_request_id: 'other' },
        { id: 21, role: 'user', message: 'Hello', client_request_id },
        { id: 22, role: 'assistant', client_request_id, ...message },
      ],
      followup_runs: [{ run_id: client_request_id, status }],
    }
  })
}

describe('an answer stream that is split at any byte', () => {
  // Contains what is easily broken by a cut: letters of two bytes, an emoji made of two surrogate
  // pairs, an event without data, JSON spread over two `data:` lines, and data that isn't JSON.
  // Only the two pieces of content may show up in the answer.
  const bytes = new TextEncoder().encode(
    formatSseEvent({ type: 'content', content: 'Grüße ' }) +
      'event: note\n\n' +
      'data: {"content":\ndata: "👋🏽"}\n\n' +
      formatSseEvent('not json') +
      formatSseEvent('[DONE]'),
  )
  const expected = ['user: Hello', 'assistant: Grüße 👋🏽']

  test('an answer stream that is split at any byte is read correctly', async () => {
    for (let cut = 1; cut < bytes.length; cut++) {
      const { chat, stream } = await ask()
      stream.sendBytes(bytes.slice(0, cut))
      // Lets the engine read the first part on its own. Otherwise, both parts could be read
      // together and the cut would test nothing.
      await advanceTimers(0)
      stream.sendBytes(bytes.slice(cut))
      stream.close()
      await advanceTimers(500)
      expect(getDisplayedMessageTexts(chat)).toEqual(expected)
    }
  })

  test('if the connection breaks after any byte of an answer, the answer is completed from the history', async () => {
    mockStoredAnswer({ message: 'Grüße 👋🏽' })
    // Unlike above, the range includes both ends: a connection that breaks before the first byte,
    // and one that breaks after the end marker.
    for (let cut = 0; cut <= bytes.length; cut++) {
      const { chat, stream } = await ask()
      stream.sendBytes(bytes.slice(0, cut))
      // Enough for all ten UTF-16 units of the text, which take three frames: 3, 6, then 10
      // instead of 9, because a cut at 9 would split the emoji. The recovered text must therefore
      // replace what is displayed, not be appended to it.
      await advanceTimers(100)
      stream.failConnection()
      await advanceTimers(500)
      expect(getDisplayedMessageTexts(chat)).toEqual(expected)
      expect(chat.getState().isSending).toBe(false)
    }
  })
})

describe('an interrupted answer', () => {
  test('an interrupted answer is loaded from the history as soon as it’s stored, and keeps its position', async () => {
    const { chat, stream, answer } = await ask()
    // Remembered to show that recovery changes the existing message. The ID from the history goes
    // to `storedId`, while `id` stays the same.
    const place = answer().id
    stream.send({ type: 'travel_route', route: { from: 'A' } }, { content: 'The roof is' })
    stream.close()
    await advanceTimers(2000)
    // The ellipsis marks an answer that is still being recovered. It's gone once the stored text
    // is there, or once recovery is given up.
    expect(getDisplayedMessageTexts(chat)[1]).toBe('assistant: The roof is…')
    mockStoredAnswer({
      message: 'The roof is slate.',
      created_at: '2026-12-22T09:00:00Z',
      model: 'deep',
    })
    await advanceTimers(1000)
    expect(chat.getState()).toMatchObject({ isSending: false })
    expect(answer()).toMatchObject({
      id: place,
      storedId: 22,
      content: 'The roof is slate.',
      isStreaming: false,
      servedByModel: 'deep',
      toolMeta: { travel_route: { from: 'A' } },
    })
    // Lookups are repeated while nothing is stored. The exact count would also reveal additional
    // requests after the answer was found.
    expect(context.service.getRequests('GET /api/chat/history')).toHaveLength(3)
  })

  test('an interrupted answer isn’t replaced by an unfinished version from the history', async () => {
    const { chat, stream } = await ask()
    // The stored text is shorter than the displayed one and its run is still `running`, so using
    // it would take text away from the user. Even after a minute of this, the engine must keep
    // looking, since the completed answer is picked up below.
    mockStoredAnswer({ message: 'The roof' }, 'running')
    stream.send({ content: 'The roof is' })
    stream.failConnection()
    await advanceTimers(60_000)
    expect(getDisplayedMessageTexts(chat)[1]).toBe('assistant: The roof is…')
    mockStoredAnswer({ message: 'The roof is slate.' })
    await advanceTimers(5000)
    expect(getDisplayedMessageTexts(chat)[1]).toBe('assistant: The roof is slate.')
  })

  test('an interrupted answer ends with an error message if it can’t be recovered, even if requests hang', async () => {
    // These requests never settle by themselves. `findStoredAnswer` sets a time limit of 10
    // seconds for its request, without which a single lookup could block the recovery for good.
    context.service.on('GET /api/chat/history', () => new Promise(() => {}))
    const { chat, stream } = await ask()
    // The end marker is followed by one newline only. `parseSseEvents` needs an empty line to
    // recognize the end of an event, so the answer still counts as interrupted.
    stream.send({ content: 'The roof is' }, 'data: [DONE]\n')
    stream.close()
    // Checks both sides of the limit: recovery is still going on after 60 seconds, and has been
    // given up after 62.
    await advanceTimers(60_000)
    expect(getDisplayedMessageTexts(chat)[1]).toBe('assistant: The roof is…')
    await advanceTimers(2000)
    expect(getDisplayedMessageTexts(chat)[1]).toBe(`assistant: The roof is\n\n${APOLOGY}`)
    expect(chat.getState().isSending).toBe(false)
  })

  test.each([
    ['Stop', (chat: ChatStore) => chat.stop(), ['user: Hello', 'assistant: The']],
    ['another conversation', (chat: ChatStore) => chat.startNew(), []],
  ])(
    'an interrupted answer is no longer recovered after the user has chosen %s',
    async (_what, end, expected) => {
      mockStoredAnswer({ message: 'The roof is slate.' })
      const { chat, stream } = await ask()
      stream.send({ content: 'The' })
      stream.close()
      // Long enough to display the three letters, which takes one frame, but too short for the
      // stored answer to have replaced them. The 20 seconds after `end` would give a recovery that
      // wasn't cancelled plenty of time to do so.
      await advanceTimers(300)
      end(chat)
      await advanceTimers(20_000)
      expect(getDisplayedMessageTexts(chat)).toEqual(expected)
    },
  )

  test('after sending fails, the history is searched for an answer once, or repeatedly if the page was hidden', async () => {
    const page = Object.assign(new EventTarget(), { hidden: false, querySelector: () => null })
    vi.stubGlobal('document', page)
    for (const hides of [false, true]) {
      // Undoes the mock of the previous round, whose stored answer would otherwise be found at the
      // first lookup.
      context.service.on('GET /api/chat/history', () => ({}))
      // The answer is stored 250 ms after sending has failed, so a single early lookup misses it
      // and only repeated ones find it.
      setTimeout(mockStoredAnswer, 300, { message: 'Slate.' })
      context.service.on(
        'send',
        () => new Promise((_, fail) => setTimeout(fail, 50, new TypeError())),
      )
      const chat = createTestChatEngine()
      void chat.send({ text: 'Hello' })
      // The page is hidden at 10 ms, before the request fails at 50 ms. The engine has to remember
      // this or check it when the failure arrives.
      await advanceTimers(10)
      page.hidden = hides
      page.dispatchEvent(new Event('visibilitychange'))
      await advanceTimers(1000)
      expect(getDisplayedMessageTexts(chat)[1]).toBe(`assistant: ${hides ? 'Slate.' : APOLOGY}`)
    }
  })
})

test('a truncated JSON answer is recovered from the history', async () => {
  mockStoredAnswer({ message: 'On it.' })
  const headers = { 'Content-Type': 'application/json' }
  // The body ends in the middle of a string, so it can't be parsed as JSON although the response
  // itself succeeded.
  context.service.on('send', () => new Response('{"response":"On', { headers }))
  const chat = createTestChatEngine()
  void chat.send({ text: 'Hello' })
  await advanceTimers(500)
  expect(getDisplayedMessageTexts(chat)[1]).toBe('assistant: On it.')
})

test('an answer without text is loaded from the history', async () => {
  const { stream, answer, finish } = await ask()
  mockStoredAnswer({ message: '', content: 'A slate roof.' })
  // Metadata arrives but no text does, so the message is still empty at the end of the stream.
  // `completeAnswerFromHistory` then fetches the stored answer, which `isAnswerToTurn` accepts by
  // this ID or by the request ID.
  stream.send({ type: 'tool_meta', tool_meta: { db_message_id: 22 } })
  expect((await finish()).content).toBe('A slate roof.')
  expect(answer()).toMatchObject({ storedId: 22, isStreaming: false })
})

test.each(['breaks', 'stays open'])(
  'an answer is complete after its end marker, even if the connection %s',
  async (how) => {
    const { chat, stream } = await ask()
    stream.send({ content: 'Yes.' }, '[DONE]')
    await advanceTimers(0)
    // Text that follows the end marker shortly afterwards is still appended. The marker only
    // settles that a later break isn't an interruption, and that an open connection doesn't keep
    // the chat in the sending state.
    stream.send({ content: ' Or no.' })
    await advanceTimers(100)
    if (how === 'breaks') stream.failConnection()
    await advanceTimers(2000)
    expect(getDisplayedMessageTexts(chat)[1]).toBe('assistant: Yes. Or no.')
    expect(chat.getState().isSending).toBe(false)
  },
)

test('the text of an answer is displayed at an even pace, and faster if much text is waiting', async () => {
  const { chat, stream } = await ask()
  const length = () => chat.getLiveAnswer(chat.getState().messages[1]!.id)!.getText().length
  // 203 characters are just above `LONG_BACKLOG`, so the first frame displays 12. That leaves 191,
  // and the second frame displays only 3, which makes 15.
  stream.send({ content: 'x'.repeat(203) })
  await advanceTimers(16)
  expect(length()).toBe(12)
  await advanceTimers(16)
  expect(length()).toBe(15)
})

test('an answer streamed to a hidden page is complete when the user returns', async () => {
  const page = Object.assign(new EventTarget(), { hidden: false, querySelector: () => null })
  vi.stubGlobal('document', page)
  // Frames are requested but never drawn, as on a hidden page. The first 5000 characters can
  // therefore only appear through the `visibilitychange` event, and the second 5000 because `push`
  // displays text at once while the page is hidden.
  vi.stubGlobal('requestAnimationFrame', () => {})
  const { finish, stream } = await ask()
  stream.send({ content: 'x'.repeat(5000) })
  await advanceTimers(0)
  page.hidden = true
  page.dispatchEvent(new Event('visibilitychange'))
  stream.send({ content: 'y'.repeat(5000) })
  expect((await finish()).content).toHaveLength(10_000)
})

test('streaming text only updates its message bubble, not the message list', async () => {
  const { chat, stream, answer } = await ask()
  const bubble = vi.fn()
  const list = vi.fn()
  chat.getLiveAnswer(answer().id)!.subscribe(bubble)
  let before = chat.getState().messages
  chat.subscribe(() => {
    const { messages } = chat.getState()
    // The chat may notify its subscribers of other changes too. Only a new `messages` array would
    // make the list render again, so arrays are compared by identity.
    if (messages !== before) list()
    before = messages
  })
  for (let piece = 0; piece < 50; piece++) {
    stream.send({ content: 'word ' })
    await advanceTimers(32)
  }
  // Each piece of 5 characters takes two frames, 3 and then 2, so 50 pieces give about 100
  // updates. The limit of 80 leaves some room.
  expect(bubble.mock.calls.length).toBeGreaterThan(80)
  expect(list).not.toHaveBeenCalled()
})

test('metadata from the stream is added to the finished message', async () => {
  const { stream, answer, finish } = await ask()
  const place = answer().id
  stream.send(
    { type: 'travel_route', route: { from: 'A' } },
    { type: 'tool_meta', tool_meta: { db_message_id: 812, served_by_model: 'deep' } },
    { type: 'travel_location_required', original_request: 'Route?' },
    { type: 'recalled_files', files: [{ id: 3, name: 'roof.png', type: 'image/png', size: 1 }] },
    { type: 'tool_meta' },
    { content: 'Here.' },
  )
  const finished = await finish()
  expect(finished).toMatchObject({
    id: place,
    storedId: 812,
    content: 'Here.',
    servedByModel: 'deep',
    attachments: [{ name: 'roof.png' }],
    toolMeta: {
      db_message_id: 812,
      travel_location_required: { original_request: 'Route?', approximate_label: null },
    },
  })
  // The order of the events matters: the route came before the `tool_meta` event and is gone,
  // while the location request came after it and is kept. The second `tool_meta` event has no
  // content and must not erase anything.
  expect(finished.toolMeta).not.toHaveProperty('travel_route')
})

const createSpeakingVoice = () => ({ ...NO_VOICE, isOn: () => true, feed: vi.fn(), stop: vi.fn() })

test('if the service corrects an answer, the new text replaces the streamed text, and reading aloud stops', async () => {
  const voice = createSpeakingVoice()
  const { feed, stop } = voice
  const { stream, finish } = await ask(createTestChatEngine({ voice }))
  // Forgets calls made while the question was being sent, so that the count at the end covers the
  // correction alone.
  stop.mockClear()
  stream.send(
    { content: `${'x'.repeat(99)}😀 wrong` },
    { type: 'corrected_content', content: 'Right' },
  )
  stream.send({ content: ', and more.' })
  expect((await finish()).content).toBe('Right, and more.')
  // The first chunk has 101 UTF-16 units instead of 100, because a cut at 100 would split the
  // emoji. There's no closing call with `true`, since the pacer was cancelled rather than
  // finished, and neither the correction nor the text after it is read.
  expect(feed.mock.calls).toEqual([
    [`${'x'.repeat(99)}😀`, false],
    [' wrong', false],
  ])
  expect(stop).toHaveBeenCalledOnce()
})

test('if the service corrects an answer before any of it was read aloud, the new text is read aloud', async () => {
  const voice = createSpeakingVoice()
  const { stream, finish } = await ask(createTestChatEngine({ voice }))
  stream.send({ type: 'corrected_content', content: 'Right' }, { content: ', and more.' })
  await finish()
  // Nothing had been passed to the voice yet, so it's safe to start with the corrected text. The
  // empty last chunk tells the voice that the answer is complete.
  expect(voice.feed.mock.calls).toEqual([
    ['Right', false],
    [', and more.', false],
    ['', true],
  ])
})

describe('progress steps', () => {
  const step = { type: 'agent_status', request_id: 'r', step_id: 's', state: 'started' }

  test('progress steps are listed once, whether they arrive by stream or by polling', async () => {
    const { service } = context
    service.on('GET /api/v2/chat/progress', () => ({
      events: [
        { ...step, status: 'Reading', sequence: 7 },
        { ...step, status: 'Writing', sequence: 8 },
      ],
      latest_sequence: 9,
    }))
    const { stream, finish } = await ask()
    // Four streamed and two polled events result in three entries. The routing status isn't
    // listed, and a repeated step is dropped with or without its sequence number, but a new
    // `state` of the same step counts as a new entry.
    stream.send(
      { type: 'agent_status', status: 'Routing to a model' },
      { ...step, status: 'Reading', sequence: 7 },
      { ...step, status: 'Reading' },
      { ...step, status: 'Reading', state: 'completed' },
    )
    await advanceTimers(800)
    const { activityLog = [] } = await finish()
    expect(activityLog.map(({ status, state }) => `${status} ${state}`)).toEqual([
      'Reading started',
      'Reading completed',
      'Writing started',
    ])
    // The second request continues after `latest_sequence`, which is 9, and not after the last
    // event received, which is 8.
    const [first, second] = service.getRequests('GET /api/v2/chat/progress')
    expect([first, second].map((request) => request?.query.get('after'))).toEqual(['0', '9'])
  })

  test('progress steps are listed once, even if polling was faster than the stream', async () => {
    const { service } = context
    // Has no `step_id`, unlike the outer `step`, so the polled and the streamed event have to be
    // matched by their other fields.
    const step = { type: 'agent_status', status: 'Reading', sequence: 7 }
    service.on('GET /api/v2/chat/progress', () => ({ events: [step] }))
    const { stream, finish } = await ask()
    await advanceTimers(500)
    stream.send(step, { ...step, status: 'Writing', sequence: 8 })
    const { activityLog = [] } = await finish()
    expect(activityLog.map(({ status }) => status)).toEqual(['Reading', 'Writing'])
  })

  test('if the request for progress steps hangs, a finished answer is delayed by two seconds at most', async () => {
    context.service.on('GET /api/v2/chat/progress', () => new Promise(() => {}))
    const { chat, stream } = await ask()
    stream.send({ content: 'Yes.' }, '[DONE]')
    stream.close()
    await advanceTimers(1900)
    expect(chat.getState().isSending).toBe(true)
    await advanceTimers(200)
    expect(chat.getState().isSending).toBe(false)
  })

  test('in a shared conversation, progress steps are hidden until the assistant starts to answer', async () => {
    const { service } = context
    service.on('GET /api/chat/threads', () => ({ threads: [{ id: 5, is_shared: true }] }))
    service.on('GET /api/chat/history', () => ({ messages: [] }))
    service.on('GET /api/v2/chat/progress', () => ({ events: [{ ...step, status: 'Reading' }] }))
    const chat = createTestChatEngine()
    await chat.open(5)
    // The request stays open without a response, so the change below can only come from polling.
    service.on('send', () => new Promise(() => {}))
    void chat.send({ text: 'Hello' })
    await advanceTimers(500)
    const bubble = () => chat.getState().messages.at(-1)!
    expect(bubble().awaitingParticipation).toBe(true)
    expect(chat.getLiveAnswer(bubble().id)!.getActivity()).toEqual([])
    // The first event only signals that the assistant takes part. It isn't listed itself, which is
    // why the log has one entry and not two.
    service.on('GET /api/v2/chat/progress', () => ({
      events: [{ step_id: 'team-participation-answer' }, { ...step, status: 'Reading' }],
    }))
    await advanceTimers(400)
    expect(bubble().awaitingParticipation).toBe(false)
    expect(chat.getLiveAnswer(bubble().id)!.getActivity()).toHaveLength(1)
  })
})

describe('an answer sent as JSON', () => {
  test('if an answer arrives as JSON instead of a stream, its UI events and metadata are still handled', async () => {
    const handleUiEvent = vi.fn()
    const track = vi.fn()
    const chat = createTestChatEngine({ handleUiEvent, background: { track, restore: () => {} } })
    const ui_events = [
      { type: 'panel_refresh', panel: 'goals' },
      { type: 'travel_route', route: { from: 'A' } },
      { type: 'web_research_background_queued', operation_uuid: 'u' },
    ]
    context.service.on('send', () => ({
      response: 'On it.',
      status: 'queued',
      operation_uuid: 'm',
      tool_meta: { db_message_id: 5 },
      ui_events,
    }))
    void chat.send({ text: 'Hello' })
    await advanceTimers(50)
    expect(chat.getState().messages[1]).toMatchObject({
      content: 'On it.',
      storedId: 5,
      toolMeta: { travel_route: { from: 'A' } },
    })
    // The handler gets all UI events in their order, including the route that also ends up in
    // `toolMeta`. Only the research event is tracked, not the operation `m` of the response
    // itself.
    expect(handleUiEvent.mock.calls.flat()).toEqual(ui_events)
    expect(track.mock.calls).toEqual([['research', ui_events[2]]])
  })

  test('if a person answers instead of the assistant, the assistant’s empty message is removed', async () => {
    context.service.on('send', () => ({ human_message: { id: 1 } }))
    const chat = createTestChatEngine()
    void chat.send({ text: 'Hello' })
    await advanceTimers(50)
    expect(getDisplayedMessageTexts(chat)).toEqual(['user: Hello'])
  })
})

describe('“Stop”', () => {
  test('“Stop” keeps exactly the displayed text of an answer, and cancels the request on the service', async () => {
    const { service } = context
    const { chat, stream } = await ask()
    // The slash in the operation ID must be escaped in the path of the cancel request below, or it
    // would address a different path.
    stream.send({ cancellable: true, operation_id: 'op/1', content: 'Three quotes are waiting' })
    // One frame displays three characters, hence “Thr”. The rest has arrived but must be discarded
    // by “Stop”.
    await advanceTimers(16)
    chat.stop()
    expect(getDisplayedMessageTexts(chat)).toEqual(['user: Hello', 'assistant: Thr'])
    expect(chat.getState()).toMatchObject({ isSending: false, activity: null })
    await advanceTimers(1000)
    // A second “Stop” must change nothing: the text stays the same and the service still gets a
    // single stop request.
    chat.stop()
    expect(getDisplayedMessageTexts(chat)[1]).toBe('assistant: Thr')
    expect(service.getRequests('stop')).toHaveLength(1)
    expect(service.getRequests('POST /api/web-research/background/op%2F1/cancel')).toHaveLength(1)
    expect(service.getRequests('send')[0]?.signal.aborted).toBe(true)
  })

  test('a stopped answer gets the ID of the stored answer, but keeps its shorter text', async () => {
    mockStoredAnswer({ message: 'Three quotes' })
    const { chat, stream, answer } = await ask()
    stream.send({ content: 'Three quotes are waiting' })
    await advanceTimers(16)
    chat.stop()
    await advanceTimers(1000)
    expect(answer()).toMatchObject({ storedId: 22, content: 'Thr' })
  })

  test('“Stop” in a new conversation doesn’t cancel the answer of the previous one', async () => {
    const { chat, stream } = await ask()
    stream.send({ cancellable: true, operation_id: 'op' })
    // Lets the operation ID arrive first. Without it, there would be nothing to cancel and the
    // test would pass for the wrong reason.
    await advanceTimers(0)
    chat.startNew()
    chat.stop()
    expect(context.service.getRequests('stop')).toEqual([])
    expect(context.service.getRequests('POST /api/web-research/background/op/cancel')).toEqual([])
  })

  test('“Stop” removes an answer that hasn’t displayed any text yet', async () => {
    const { chat } = await ask()
    chat.stop()
    expect(getDisplayedMessageTexts(chat)).toEqual(['user: Hello'])
  })
})
