/*
 * Sends a voice recording to an emotion analysis over a WebSocket and combines the answers into
 * one result. `start` connects while chunks are collected, and `finalize` then joins and decodes
 * them, sends them as WAV slices and waits for the answers. Incoming messages add to shared scores
 * and bursts, and count towards the number of slices sent. An instance handles one recording:
 * after `finalize` or `abort` it accepts no more chunks. Failures are logged at debug level, and
 * the result is null if no scores or bursts arrived.
 */
import type { EmotionBurst, VocalEmotionResult } from '../../../engine/contract.ts'
import { blobToBase64 } from '../../../../lib/blobToBase64.ts'
import { isObjectWithFields, toArrayOrEmpty, parseJsonObjectOrNull } from '../../../../lib/read.ts'
import { loadEmotionAnalysisUrl } from './access.ts'
import { EmotionScoreAggregator, roundToDecimals, type EmotionScore } from './scores.ts'
import { sliceToWavBlob } from './wav.ts'

const SAMPLE_RATE = 16_000
const SLICE_SECONDS = 4.5
/**
 * Applies to the encoded recording before it's decoded, not to the WAV slices.
 */
const MAX_BYTES = 5 * 1024 * 1024
const MIN_BURST_SCORE = 0.3
const MAX_WAIT_MS = 5000

/**
 * Analyzes how the user sounds while speaking. This is optional: if anything fails, the message is
 * sent without it.
 */
export class VocalEmotionCapture {
  readonly #scores = new EmotionScoreAggregator()
  readonly #bursts: EmotionBurst[] = []
  readonly #chunks: Blob[] = []
  #socket: WebSocket | null = null
  /**
   * Stays null until the connection is open. `#socket` is set earlier, while still connecting, so
   * `#analyze` has to check both.
   */
  #openedAt: number | null = null
  /**
   * Set once and never reset. `start` checks it after each wait, because the recording can end
   * while the URL is loading or the socket is connecting.
   */
  #isFinal = false
  #expected = 0
  #answered = 0
  /**
   * Ends the wait in `#send`. It does nothing until `#send` replaces it, so the socket handlers
   * can call it at any time.
   */
  #whenAnswered = () => {}

  /**
   * Connects to the analysis service while the user is speaking. A recording that ends before the
   * connection is open isn't analyzed.
   */
  async start(): Promise<void> {
    const address = await loadEmotionAnalysisUrl()
    if (!address || this.#isFinal) return
    try {
      this.#socket = new WebSocket(address)
    } catch (error) {
      // Only log the error's name, because its message would contain the URL with the API key.
      return console.debug('[VocalEmotion] WebSocket constructor failed:', getErrorName(error))
    }
    const isOpen = await waitForSocketOpen(this.#socket)
    // If `finalize` or `abort` has already closed the socket, the field is null and this second
    // `#close` has no effect.
    if (!isOpen || this.#isFinal) return this.#close('abort')
    this.#openedAt = performance.now()
    this.#socket.addEventListener('message', ({ data }) => this.#handleMessage(data))
    this.#socket.addEventListener('close', ({ code, reason }) => {
      // `#close` clears the field before it closes the socket, so a socket that is still set here
      // was closed by the other side or by a failure. The call below then ends the wait, as no
      // more answers can come.
      if (this.#socket) console.debug('[VocalEmotion] WebSocket closed unexpectedly', code, reason)
      this.#socket = null
      this.#whenAnswered()
    })
  }

  pushChunk(chunk: Blob): void {
    if (!this.#isFinal && chunk.size > 0) this.#chunks.push(chunk)
  }

  /** Analyzes the whole recording, and waits a few seconds for the results. */
  async finalize(): Promise<VocalEmotionResult | null> {
    // A second call, or one after `abort`, sends nothing and returns what has been collected so
    // far.
    if (!this.#isFinal) {
      this.#isFinal = true
      this.#close(await this.#analyze())
    }
    return this.buildResult()
  }

  abort(): void {
    this.#isFinal = true
    this.#close('abort')
  }

  buildResult(): VocalEmotionResult | null {
    const hasResults = !this.#scores.isEmpty || this.#bursts.length > 0
    if (this.#openedAt === null || !hasResults) return null
    // The bursts are copied, so a later message can't change a result that was already returned.
    return {
      prosody: this.#scores.snapshot(),
      bursts: [...this.#bursts],
      duration_ms: Math.round(performance.now() - this.#openedAt),
      model_version: 'hume-stream-v0',
    }
  }

  /**
   * Sends the recording to the analysis service. Returns the reason for closing the connection
   * afterwards.
   */
  async #analyze(): Promise<string> {
    const isOpen = this.#socket !== null && this.#openedAt !== null
    if (this.#chunks.length === 0 || !isOpen) return 'finalize-no-data'
    // The chunks are joined in the order they arrived and decoded as one file, with the type of
    // the first chunk.
    const sound = new Blob(this.#chunks, { type: this.#chunks[0]!.type || 'audio/webm' })
    if (sound.size > MAX_BYTES) {
      console.debug('[VocalEmotion] Combined blob too large to process:', sound.size)
      return 'finalize-too-large'
    }
    if (!('AudioContext' in globalThis)) {
      console.debug('[VocalEmotion] AudioContext not available in this browser')
      return 'finalize-no-audiocontext'
    }
    const audio = await decodeAudio(sound)
    if (!audio) return 'finalize-decode-failed'
    try {
      // If sending fails, the reason is still `finalize`, and scores that have already arrived are
      // kept.
      await this.#send(splitIntoWavSlices(audio))
    } catch (error) {
      console.debug('[VocalEmotion] finalize send/await failed:', getErrorName(error))
    }
    return 'finalize'
  }

  async #send(slices: readonly Blob[]): Promise<void> {
    this.#expected = slices.length
    this.#answered = 0
    // The promise has to exist before the first slice is sent, because answers can arrive while
    // later slices are still being encoded. `#expected` already holds the full number, so early
    // answers can't end the wait too soon.
    const answered = new Promise<void>((done) => {
      this.#whenAnswered = done
    })
    for (const slice of slices) {
      const data = await blobToBase64(slice)
      this.#socket?.send(JSON.stringify({ data, models: { prosody: {}, burst: {} } }))
    }
    // Without this check, a connection lost during sending would cost the full waiting time. It
    // also covers an empty list of slices, as 0 answers are then enough.
    if (!this.#socket || this.#answered >= this.#expected) return
    // The limit starts after the last slice was sent. It resolves the promise instead of rejecting
    // it, so partial results are still used.
    const limit = setTimeout(this.#whenAnswered, MAX_WAIT_MS)
    await answered
    clearTimeout(limit)
  }

  #handleMessage(data: unknown): void {
    const answer = parseJsonObjectOrNull(String(data))
    if (!answer) return console.debug('[VocalEmotion] Failed to parse message')
    const { prosody, burst, error } = answer
    if (error) console.debug('[VocalEmotion] Hume error:', error)
    const frames = readEmotionPredictions(prosody)
    for (const { emotions } of frames) this.#scores.addFrame(emotions)
    const bursts = readEmotionPredictions(burst).flatMap(readStrongestEmotion)
    this.#bursts.push(...bursts)
    // Only a message with an error, speech predictions or a strong enough burst counts as the
    // answer to a slice. Errors count so that a rejected slice doesn't hold up the message.
    if (!error && frames.length === 0 && bursts.length === 0) return
    this.#answered++
    if (this.#expected > 0 && this.#answered >= this.#expected) this.#whenAnswered()
  }

  #close(reason: string): void {
    const socket = this.#socket
    this.#socket = null
    socket?.close(1000, reason)
  }
}

function waitForSocketOpen(socket: WebSocket): Promise<boolean> {
  // The first event or the timeout decides, since a promise ignores later calls of `resolve`. It
  // never rejects, and the caller closes the socket if the result is false.
  return new Promise((resolve) => {
    const limit = setTimeout(() => {
      console.debug('[VocalEmotion] WebSocket open timed out')
      resolve(false)
    }, MAX_WAIT_MS)
    const createSocketResultHandler = (isOpen: boolean) => () => {
      clearTimeout(limit)
      resolve(isOpen)
    }
    socket.addEventListener('open', createSocketResultHandler(true))
    socket.addEventListener('error', createSocketResultHandler(false))
    socket.addEventListener('close', createSocketResultHandler(false))
  })
}

async function decodeAudio(sound: Blob): Promise<AudioBuffer | null> {
  let context: AudioContext | null = null
  try {
    // `decodeAudioData` resamples to the rate of its context, so the slices get this rate whatever
    // the recording used.
    context = new AudioContext({ sampleRate: SAMPLE_RATE })
    return await context.decodeAudioData(await sound.arrayBuffer())
  } catch (error) {
    console.debug('[VocalEmotion] decodeAudioData failed:', getErrorName(error))
    return null
  } finally {
    // Runs after failures too, because browsers can limit the number of open contexts. The context
    // is null if its constructor threw. Closing isn't awaited, and its errors are ignored.
    void context?.close().catch(() => {})
  }
}

function splitIntoWavSlices(audio: AudioBuffer): Blob[] {
  // For example, 10 seconds give ceil(10 / 4.5) = 3 slices: 0 to 4.5, 4.5 to 9 and 9 to 10. The
  // last one ends with the audio. Empty blobs are dropped, so `#send` doesn't expect answers for
  // them.
  const count = Math.max(1, Math.ceil(audio.duration / SLICE_SECONDS))
  return Array.from({ length: count }, (_, index) =>
    sliceToWavBlob(
      audio,
      index * SLICE_SECONDS,
      Math.min((index + 1) * SLICE_SECONDS, audio.duration),
    ),
  ).filter(({ size }) => size > 0)
}

interface Prediction {
  emotions: EmotionScore[]
  time: unknown
}

/** Reads the results of one of the service's models, for speech or for sounds such as a laugh. */
function readEmotionPredictions(modelOutput: unknown): Prediction[] {
  const { predictions } = isObjectWithFields(modelOutput) ? modelOutput : {}
  return toArrayOrEmpty<unknown>(predictions).flatMap((prediction) => {
    if (!isObjectWithFields(prediction) || !Array.isArray(prediction['emotions'])) return []
    const { emotions, time } = prediction
    // Only entries that aren't objects are removed. Names and scores can still have any type, so
    // they're checked where they're used.
    return { emotions: toArrayOrEmpty<unknown>(emotions).filter(isObjectWithFields), time }
  })
}

/** Returns the strongest emotion in a sound such as a laugh or a sigh, if it's strong enough. */
function readStrongestEmotion({ emotions, time }: Prediction): EmotionBurst[] {
  const getScore = ({ score }: EmotionScore) => (typeof score === 'number' ? score : 0)
  const [top] = emotions.toSorted((a, b) => getScore(b) - getScore(a))
  // The unrounded score is compared: 0.3004 passes and is reported as 0.3, while 0.2996 is dropped
  // although it would round to 0.3.
  if (!top || getScore(top) < MIN_BURST_SCORE) return []
  const { begin } = isObjectWithFields(time) ? time : {}
  return [
    {
      type: typeof top.name === 'string' ? top.name.toLowerCase() : '',
      score: roundToDecimals(getScore(top), 3),
      at_ms: typeof begin === 'number' ? Math.round(begin * 1000) : 0,
    },
  ]
}

const getErrorName = (error: unknown) => (error instanceof Error ? error.name : 'unknown')
