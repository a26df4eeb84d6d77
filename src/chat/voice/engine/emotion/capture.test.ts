/*
 * Tests the emotion capture from connecting to the combined result, with a fake socket, a fake
 * audio decoder and a fake access endpoint in place of the real ones. The tests share
 * `FakeSocket.all` and `seconds`, which are reset before each test. Most tests open a connection
 * through `startTestCapture`, then drive the answers and the clock by hand. They compare the sent
 * slices, the result and the reason given for closing.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { advanceTimers, setUpFakeServiceForTests } from '../../../engine/fakeService.ts'
import { createEmotionAnalysisUrl } from './access.ts'
import { VocalEmotionCapture } from './capture.ts'

const context = setUpFakeServiceForTests()

/**
 * Records what the capture sends and the arguments of the latest `close`. Closing doesn't dispatch
 * a `close` event here, so tests have to dispatch the events they need themselves.
 */
class FakeSocket extends EventTarget {
  static all: FakeSocket[] = []
  sent: { data: string }[] = []
  closed: unknown[] | null = null
  constructor(readonly address: string) {
    super()
    FakeSocket.all.push(this)
  }
  send = (text: string) => void this.sent.push(JSON.parse(text))
  close = (...reason: unknown[]) => void (this.closed = reason)
  tell = (answer: object | string) =>
    this.dispatchEvent(
      Object.assign(new Event('message'), {
        data: typeof answer === 'string' ? answer : JSON.stringify(answer),
      }),
    )
}

let seconds = 10

beforeEach(() => {
  FakeSocket.all = []
  seconds = 10
  vi.spyOn(console, 'debug').mockImplementation(() => {})
  vi.stubGlobal('WebSocket', FakeSocket)
  vi.stubGlobal(
    'AudioContext',
    class {
      /**
       * Ignores the requested sample rate and reports 100 Hz, which keeps the slices small: 10
       * seconds are 1000 samples per channel. `seconds` is read when decoding, so a test can
       * change it beforehand.
       */
      decodeAudioData = async () => ({
        sampleRate: 100,
        length: seconds * 100,
        duration: seconds,
        numberOfChannels: 2,
        // Fills the first channel with -1 and the second with 0, so a mix of both has the mean
        // -0.5.
        getChannelData: (channel: number) => new Float32Array(seconds * 100).fill(channel - 1),
      })
      close = async () => {}
    },
  )
  context.service.on('GET /api/hume/access-token', () => ({
    api_key: 'k&y',
    endpoint: 'wss://emotion.example/stream',
  }))
})

async function startTestCapture() {
  const capture = new VocalEmotionCapture()
  const started = capture.start()
  // Lets the access request finish, because the socket is only created afterwards. `start` then
  // waits for the `open` event below.
  await advanceTimers(0)
  const socket = FakeSocket.all[0]!
  socket.dispatchEvent(new Event('open'))
  await started
  capture.pushChunk(new Blob(['sound']))
  return { capture, socket }
}

test('the emotion analysis processes a recording in slices and combines their scores', async () => {
  const { capture, socket } = await startTestCapture()
  expect(socket.address).toBe('wss://emotion.example/stream?api_key=k%26y')
  const result = capture.finalize()
  await advanceTimers(0)
  const sizes = socket.sent.map(({ data }) => atob(data).length)
  // Ten seconds are cut at 4.5 and 9. The slices have 450, 450 and 100 samples of two bytes plus a
  // 44-byte header: 944, 944 and 244 bytes.
  expect(sizes).toEqual([944, 944, 244])
  const wav = new DataView(
    Uint8Array.from(atob(socket.sent[2]!.data), (c) => c.charCodeAt(0)).buffer,
  )
  // Byte 24 of a WAV header holds the sample rate, and the first sample follows at byte 44. The
  // mean of -0.5 becomes -0.5 × 32,768 = -16,384.
  expect([wav.getUint32(24, true), wav.getInt16(44, true)]).toEqual([100, -16_384])

  socket.tell({ prosody: { predictions: [{ emotions: [{ name: 'Joy', score: 0.2 }] }] } })
  // Text that can't be parsed doesn't count as an answer, but the error below does. With the two
  // score messages, that makes three answers for three slices.
  socket.tell('not json')
  socket.tell({ error: 'Too quiet.' })
  socket.tell({
    prosody: { predictions: [{ emotions: [{ name: 'joy', score: 0.5 }, { name: 3 }] }] },
    burst: {
      predictions: [
        { emotions: [null, { name: 'Sigh', score: 0.29 }] },
        {
          emotions: [
            { name: 'Gasp', score: 0.1 },
            { name: 'Laugh', score: 0.3004 },
          ],
          time: { begin: 1.2 },
        },
      ],
    },
  })
  // Joy is the mean of 0.2 and 0.5, regardless of case. The sigh is below the minimum of 0.3,
  // while the laugh passes with 0.3004 before it's rounded.
  expect(await result).toMatchObject({
    prosody: { joy: 0.35 },
    bursts: [{ type: 'laugh', score: 0.3, at_ms: 1200 }],
    model_version: 'hume-stream-v0',
  })
  expect(socket.closed).toEqual([1000, 'finalize'])
})

test('a message waits five seconds at most for missing results of the emotion analysis', async () => {
  seconds = 0.3
  const { capture, socket } = await startTestCapture()
  const settled = vi.fn()
  void capture.finalize().then(settled)
  await advanceTimers(4900)
  // A recording of 0.3 seconds still makes one slice. It gets no answer, so the wait ends between
  // 4900 and 5100 ms, and without scores the result is null.
  expect(socket.sent).toHaveLength(1)
  expect(settled).not.toHaveBeenCalled()
  await advanceTimers(200)
  expect(settled).toHaveBeenCalledWith(null)
})

test('if the device can’t decode the audio for the emotion analysis, the message isn’t delayed', async () => {
  const { capture, socket } = await startTestCapture()
  // The class still exists, so the capture gets past its check for `AudioContext` and fails only
  // when it creates one.
  vi.stubGlobal(
    'AudioContext',
    class {
      constructor() {
        throw new DOMException('No more of them.', 'NotSupportedError')
      }
    },
  )
  expect(await capture.finalize()).toBeNull()
  expect(socket.closed).toEqual([1000, 'finalize-decode-failed'])
})

test('a canceled recording isn’t sent to the emotion analysis', async () => {
  const { capture, socket } = await startTestCapture()
  capture.abort()
  expect(await capture.finalize()).toBeNull()
  expect([socket.sent, socket.closed]).toEqual([[], [1000, 'abort']])
})

test('if the user has no access to the emotion analysis, no connection is opened and nothing is logged', async () => {
  context.service.on('GET /api/hume/access-token', () => new Response('', { status: 403 }))
  await new VocalEmotionCapture().start()
  expect([FakeSocket.all, vi.mocked(console.debug).mock.calls]).toEqual([[], []])
})

test('a message doesn’t wait for an emotion analysis that is still connecting', async () => {
  const capture = new VocalEmotionCapture()
  void capture.start()
  await advanceTimers(0)
  capture.pushChunk(new Blob(['sound']))
  expect(await capture.finalize()).toBeNull()
  // The `open` event was never dispatched, so nothing may be sent although a chunk was recorded.
  const [socket] = FakeSocket.all
  expect([socket!.sent, socket!.closed]).toEqual([[], [1000, 'finalize-no-data']])
})

test.each([
  ['wss://a.example/x?y=1', 'wss://a.example/x?y=1&api_key=k'],
  ['ws://localhost:9000/x', 'ws://localhost:9000/x?api_key=k'],
  ['ws://a.example/x', null],
  ['https://a.example/x', null],
  ['ws://localhost.example/x', null],
  ['nowhere', null],
])('the emotion analysis at %s is accessed with the URL %s', (endpoint, address) => {
  expect(createEmotionAnalysisUrl(endpoint, 'k')).toBe(address)
})
