import { describe, expect, test, vi } from 'vitest'
import type { ChatStore } from '../contract.ts'
import { createChatEngine } from '../createChatEngine.ts'
import { answerStream, frame, pass, shown, setUpFakeService } from '../fakeService.ts'
import { NO_VOICE } from '../defaultPorts.ts'

const world = setUpFakeService()
const APOLOGY =
  '⚠️ Something went wrong on our end. Try again — if it keeps happening, let us know.'

/** A message whose answer comes in pieces. */
async function ask(chat: ChatStore = createChatEngine()) {
  const stream = answerStream()
  world.service.on('send', stream.answer)
  const { done } = chat.send({ text: 'Hello' })
  await pass(0)
  const answer = () => chat.getState().messages.at(-1)!
  const finish = async () => {
    stream.send('[DONE]')
    stream.close()
    await pass(5000)
    await done
    return answer()
  }
  return { chat, stream, answer, finish }
}

/** Serves this as the stored answer to whatever was sent. */
function store(message: object, status = 'completed') {
  const { service } = world
  service.on('GET /api/chat/history', () => {
    const client_request_id = service.received('send').at(-1)?.form.get('client_request_id')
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

describe('a stream that is cut at any of its bytes', () => {
  const bytes = new TextEncoder().encode(
    frame({ type: 'content', content: 'Grüße ' }) +
      'event: note\n\n' +
      'data: {"content":\ndata: "👋🏽"}\n\n' +
      frame('not json') +
      frame('[DONE]'),
  )
  const expected = ['user: Hello', 'assistant: Grüße 👋🏽']

  test('reads the same when it goes on', async () => {
    for (let cut = 1; cut < bytes.length; cut++) {
      const { chat, stream } = await ask()
      stream.bytes(bytes.slice(0, cut))
      await pass(0)
      stream.bytes(bytes.slice(cut))
      stream.close()
      await pass(500)
      expect(shown(chat)).toEqual(expected)
    }
  })

  test('reads the same when it breaks off', async () => {
    store({ message: 'Grüße 👋🏽' })
    for (let cut = 0; cut <= bytes.length; cut++) {
      const { chat, stream } = await ask()
      stream.bytes(bytes.slice(0, cut))
      await pass(100)
      stream.breakOff()
      await pass(500)
      expect(shown(chat)).toEqual(expected)
      expect(chat.getState().isSending).toBe(false)
    }
  })
})

describe('an answer that breaks off', () => {
  test('is looked for until the service has it, and keeps its place', async () => {
    const { chat, stream, answer } = await ask()
    const place = answer().id
    stream.send({ type: 'travel_route', route: { from: 'A' } }, { content: 'The roof is' })
    stream.close()
    await pass(2000)
    expect(shown(chat)[1]).toBe('assistant: The roof is…')
    store({ message: 'The roof is slate.', created_at: '2026-12-22T09:00:00Z', model: 'deep' })
    await pass(1000)
    expect(chat.getState()).toMatchObject({ isSending: false })
    expect(answer()).toMatchObject({
      id: place,
      storedId: 22,
      content: 'The roof is slate.',
      isStreaming: false,
      servedByModel: 'deep',
      toolMeta: { travel_route: { from: 'A' } },
    })
    expect(world.service.received('GET /api/chat/history')).toHaveLength(3)
  })

  test('is whole when it comes back, though the history had its beginning before', async () => {
    const { chat, stream } = await ask()
    store({ message: 'The roof' }, 'running')
    stream.send({ content: 'The roof is' })
    stream.breakOff()
    await pass(60_000)
    expect(shown(chat)[1]).toBe('assistant: The roof is…')
    store({ message: 'The roof is slate.' })
    await pass(5000)
    expect(shown(chat)[1]).toBe('assistant: The roof is slate.')
  })

  test('ends with a word about it when the service has none; looks that hang come to an end', async () => {
    world.service.on('GET /api/chat/history', () => new Promise(() => {}))
    const { chat, stream } = await ask()
    stream.send({ content: 'The roof is' }, 'data: [DONE]\n')
    stream.close()
    await pass(60_000)
    expect(shown(chat)[1]).toBe('assistant: The roof is…')
    await pass(2000)
    expect(shown(chat)[1]).toBe(`assistant: The roof is\n\n${APOLOGY}`)
    expect(chat.getState().isSending).toBe(false)
  })

  test.each([
    ['Stop', (chat: ChatStore) => chat.stop(), ['user: Hello', 'assistant: The']],
    ['another conversation', (chat: ChatStore) => chat.startNew(), []],
  ])('is given up with %s', async (_what, end, expected) => {
    store({ message: 'The roof is slate.' })
    const { chat, stream } = await ask()
    stream.send({ content: 'The' })
    stream.close()
    await pass(300)
    end(chat)
    await pass(20_000)
    expect(shown(chat)).toEqual(expected)
  })

  test('is looked for once after a lost request, and longer if the page was hidden meanwhile', async () => {
    const page = Object.assign(new EventTarget(), { hidden: false, querySelector: () => null })
    vi.stubGlobal('document', page)
    for (const hides of [false, true]) {
      world.service.on('GET /api/chat/history', () => ({}))
      setTimeout(store, 300, { message: 'Slate.' })
      world.service.on(
        'send',
        () => new Promise((_, fail) => setTimeout(fail, 50, new TypeError())),
      )
      const chat = createChatEngine()
      void chat.send({ text: 'Hello' })
      await pass(10)
      page.hidden = hides
      page.dispatchEvent(new Event('visibilitychange'))
      await pass(1000)
      expect(shown(chat)[1]).toBe(`assistant: ${hides ? 'Slate.' : APOLOGY}`)
    }
  })
})

test('a whole answer that arrives in part is looked for as well', async () => {
  store({ message: 'On it.' })
  const headers = { 'Content-Type': 'application/json' }
  world.service.on('send', () => new Response('{"response":"On', { headers }))
  const chat = createChatEngine()
  void chat.send({ text: 'Hello' })
  await pass(500)
  expect(shown(chat)[1]).toBe('assistant: On it.')
})

test('an answer that ends without its text gets the stored one', async () => {
  const { stream, answer, finish } = await ask()
  store({ message: '', content: 'A slate roof.' })
  stream.send({ type: 'tool_meta', tool_meta: { db_message_id: 22 } })
  expect((await finish()).content).toBe('A slate roof.')
  expect(answer()).toMatchObject({ storedId: 22, isStreaming: false })
})

test.each(['breaks', 'stays open'])(
  'a connection that %s after the mark does no harm',
  async (how) => {
    const { chat, stream } = await ask()
    stream.send({ content: 'Yes.' }, '[DONE]')
    await pass(0)
    stream.send({ content: ' Or no.' })
    await pass(100)
    if (how === 'breaks') stream.breakOff()
    await pass(2000)
    expect(shown(chat)[1]).toBe('assistant: Yes. Or no.')
    expect(chat.getState().isSending).toBe(false)
  },
)

test('text is shown at an even pace, and faster when much of it waits', async () => {
  const { chat, stream } = await ask()
  const length = () => chat.answer(chat.getState().messages[1]!.id)!.getText().length
  stream.send({ content: 'x'.repeat(203) })
  await pass(16)
  expect(length()).toBe(12)
  await pass(16)
  expect(length()).toBe(15)
})

test('a hidden page has its answer ready when the user comes back', async () => {
  const page = Object.assign(new EventTarget(), { hidden: false, querySelector: () => null })
  vi.stubGlobal('document', page)
  vi.stubGlobal('requestAnimationFrame', () => {})
  const { finish, stream } = await ask()
  stream.send({ content: 'x'.repeat(5000) })
  await pass(0)
  page.hidden = true
  page.dispatchEvent(new Event('visibilitychange'))
  stream.send({ content: 'y'.repeat(5000) })
  expect((await finish()).content).toHaveLength(10_000)
})

test('while an answer grows, the list of messages stands still', async () => {
  const { chat, stream, answer } = await ask()
  const bubble = vi.fn()
  const list = vi.fn()
  chat.answer(answer().id)!.subscribe(bubble)
  let before = chat.getState().messages
  chat.subscribe(() => {
    const { messages } = chat.getState()
    if (messages !== before) list()
    before = messages
  })
  for (let piece = 0; piece < 50; piece++) {
    stream.send({ content: 'word ' })
    await pass(32)
  }
  expect(bubble.mock.calls.length).toBeGreaterThan(80)
  expect(list).not.toHaveBeenCalled()
})

test('what the service tells about an answer ends up on its message', async () => {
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
  expect(finished.toolMeta).not.toHaveProperty('travel_route')
})

const listening = () => ({ ...NO_VOICE, isOn: () => true, feed: vi.fn(), stop: vi.fn() })

test('a corrected text replaces all that came before it', async () => {
  const voice = listening()
  const { feed, stop } = voice
  const { stream, finish } = await ask(createChatEngine({ voice }))
  stop.mockClear()
  stream.send(
    { content: `${'x'.repeat(99)}😀 wrong` },
    { type: 'corrected_content', content: 'Right' },
  )
  stream.send({ content: ', and more.' })
  expect((await finish()).content).toBe('Right, and more.')
  expect(feed.mock.calls).toEqual([
    [`${'x'.repeat(99)}😀`, false],
    [' wrong', false],
  ])
  expect(stop).toHaveBeenCalledOnce()
})

test('a corrected text is heard when nothing was heard before', async () => {
  const voice = listening()
  const { stream, finish } = await ask(createChatEngine({ voice }))
  stream.send({ type: 'corrected_content', content: 'Right' }, { content: ', and more.' })
  await finish()
  expect(voice.feed.mock.calls).toEqual([
    ['Right', false],
    [', and more.', false],
    ['', true],
  ])
})

describe('the steps of the work', () => {
  const step = { type: 'agent_status', request_id: 'r', step_id: 's', state: 'started' }

  test('each is told once, whichever way it comes', async () => {
    const { service } = world
    service.on('GET /api/v2/chat/progress', () => ({
      events: [
        { ...step, status: 'Reading', sequence: 7 },
        { ...step, status: 'Writing', sequence: 8 },
      ],
      latest_sequence: 9,
    }))
    const { stream, finish } = await ask()
    stream.send(
      { type: 'agent_status', status: 'Routing to a model' },
      { ...step, status: 'Reading', sequence: 7 },
      { ...step, status: 'Reading' },
      { ...step, status: 'Reading', state: 'completed' },
    )
    await pass(800)
    const { activityLog = [] } = await finish()
    expect(activityLog.map(({ status, state }) => `${status} ${state}`)).toEqual([
      'Reading started',
      'Reading completed',
      'Writing started',
    ])
    const [first, second] = service.received('GET /api/v2/chat/progress')
    expect([first, second].map((request) => request?.query.get('after'))).toEqual(['0', '9'])
  })

  test('each is told once, though the progress was quicker', async () => {
    const { service } = world
    const known = { type: 'agent_status', status: 'Reading', sequence: 7 }
    service.on('GET /api/v2/chat/progress', () => ({ events: [known] }))
    const { stream, finish } = await ask()
    await pass(500)
    stream.send(known, { ...known, status: 'Writing', sequence: 8 })
    const { activityLog = [] } = await finish()
    expect(activityLog.map(({ status }) => status)).toEqual(['Reading', 'Writing'])
  })

  test('a poll that hangs holds a finished answer up for two seconds at most', async () => {
    world.service.on('GET /api/v2/chat/progress', () => new Promise(() => {}))
    const { chat, stream } = await ask()
    stream.send({ content: 'Yes.' }, '[DONE]')
    stream.close()
    await pass(1900)
    expect(chat.getState().isSending).toBe(true)
    await pass(200)
    expect(chat.getState().isSending).toBe(false)
  })

  test('stay hidden in a shared conversation until the assistant answers', async () => {
    const { service } = world
    service.on('GET /api/chat/threads', () => ({ threads: [{ id: 5, is_shared: true }] }))
    service.on('GET /api/chat/history', () => ({ messages: [] }))
    service.on('GET /api/v2/chat/progress', () => ({ events: [{ ...step, status: 'Reading' }] }))
    const chat = createChatEngine()
    await chat.open(5)
    service.on('send', () => new Promise(() => {}))
    void chat.send({ text: 'Hello' })
    await pass(500)
    const bubble = () => chat.getState().messages.at(-1)!
    expect(bubble().awaitingParticipation).toBe(true)
    expect(chat.answer(bubble().id)!.getActivity()).toEqual([])
    service.on('GET /api/v2/chat/progress', () => ({
      events: [{ step_id: 'team-participation-answer' }, { ...step, status: 'Reading' }],
    }))
    await pass(400)
    expect(bubble().awaitingParticipation).toBe(false)
    expect(chat.answer(bubble().id)!.getActivity()).toHaveLength(1)
  })
})

describe('an answer in one piece', () => {
  test('brings its instructions along', async () => {
    const handleUiEvent = vi.fn()
    const track = vi.fn()
    const chat = createChatEngine({ handleUiEvent, background: { track, restore: () => {} } })
    const ui_events = [
      { type: 'panel_refresh', panel: 'goals' },
      { type: 'travel_route', route: { from: 'A' } },
      { type: 'web_research_background_queued', operation_uuid: 'u' },
    ]
    world.service.on('send', () => ({
      response: 'On it.',
      status: 'queued',
      operation_uuid: 'm',
      tool_meta: { db_message_id: 5 },
      ui_events,
    }))
    void chat.send({ text: 'Hello' })
    await pass(50)
    expect(chat.getState().messages[1]).toMatchObject({
      content: 'On it.',
      storedId: 5,
      toolMeta: { travel_route: { from: 'A' } },
    })
    expect(handleUiEvent.mock.calls.flat()).toEqual(ui_events)
    expect(track.mock.calls).toEqual([['research', ui_events[2]]])
  })

  test('a person who answers takes the place of the assistant', async () => {
    world.service.on('send', () => ({ human_message: { id: 1 } }))
    const chat = createChatEngine()
    void chat.send({ text: 'Hello' })
    await pass(50)
    expect(shown(chat)).toEqual(['user: Hello'])
  })
})

describe('Stop', () => {
  test('keeps exactly what was seen, and ends the work at the service', async () => {
    const { service } = world
    const { chat, stream } = await ask()
    stream.send({ cancellable: true, operation_id: 'op/1', content: 'Three quotes are waiting' })
    await pass(16)
    chat.stop()
    expect(shown(chat)).toEqual(['user: Hello', 'assistant: Thr'])
    expect(chat.getState()).toMatchObject({ isSending: false, activity: null })
    await pass(1000)
    chat.stop()
    expect(shown(chat)[1]).toBe('assistant: Thr')
    expect(service.received('stop')).toHaveLength(1)
    expect(service.received('POST /api/web-research/background/op%2F1/cancel')).toHaveLength(1)
    expect(service.received('send')[0]?.signal.aborted).toBe(true)
  })

  test('learns under which id the service keeps the answer', async () => {
    store({ message: 'Three quotes' })
    const { chat, stream, answer } = await ask()
    stream.send({ content: 'Three quotes are waiting' })
    await pass(16)
    chat.stop()
    await pass(1000)
    expect(answer()).toMatchObject({ storedId: 22, content: 'Thr' })
  })

  test('leaves the answer of another conversation alone', async () => {
    const { chat, stream } = await ask()
    stream.send({ cancellable: true, operation_id: 'op' })
    await pass(0)
    chat.startNew()
    chat.stop()
    expect(world.service.received('stop')).toEqual([])
    expect(world.service.received('POST /api/web-research/background/op/cancel')).toEqual([])
  })

  test('takes away an answer of which nothing was seen', async () => {
    const { chat } = await ask()
    chat.stop()
    expect(shown(chat)).toEqual(['user: Hello'])
  })
})
