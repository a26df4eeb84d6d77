import type { ActivityEntry } from '../../engine/records.ts'

export type VoicePhase = 'idle' | 'transcribing' | 'working' | 'audio' | 'playing' | 'failed'

export interface VoicePresentation {
  /** The status text. Null if the component should display its default text. */
  status: string | null
  notice: string | null
  failed: boolean
}

/** Time without an update from the service after which a notice explains the long wait. */
const LONG_WAIT_MS = 45_000

const AT_START = {
  lastSignalAt: 0,
  modelGroup: '',
  answerComplete: false,
  error: '',
  connectionLost: false,
  activeTool: false,
  lastProgressKey: '',
}

/** The status of a spoken answer, and the text that is displayed while waiting for it. */
export class VoiceStatus {
  phase: VoicePhase = 'idle'
  startedAt = 0
  model = ''
  /**
   * The model's group, which `useVoiceStatus` sets once it has loaded. "thinking" models may take
   * longer to respond.
   */
  modelGroup = ''
  /** When the service last sent an update. 0 until it has responded. */
  lastSignalAt = 0
  answerComplete = false
  error = ''
  connectionLost = false
  activeTool = false
  lastProgressKey = ''

  constructor(readonly onChange: () => void) {}

  get isWaiting(): boolean {
    return this.phase === 'transcribing' || this.phase === 'working' || this.phase === 'audio'
  }

  get isVisible(): boolean {
    return this.isWaiting || this.phase === 'failed'
  }

  begin(phase: VoicePhase, model: string, now = Date.now()): void {
    this.#change({ ...AT_START, phase, model, startedAt: now })
  }

  reset(): void {
    this.#change({ phase: 'idle' })
  }

  reportActivity(now = Date.now()): void {
    if (!this.isWaiting) return
    this.lastSignalAt = now
    this.connectionLost = false
  }

  reportProgress(entry: ActivityEntry, now = Date.now()): void {
    if (!this.isWaiting) return
    const { sequence, stepId, status, state, ts } = entry
    const key = JSON.stringify([sequence, stepId, status, state, ts])
    if (key === this.lastProgressKey) return
    const at = Number.isFinite(ts) ? Math.min(now, ts) : now
    if (at >= this.lastSignalAt) this.reportActivity(at)
    this.#change({ lastProgressKey: key, activeTool: isToolActive(entry) ?? this.activeTool })
  }

  /** Called when the text of the answer has started. */
  textStarted(): void {
    if (this.isWaiting) this.#change({ phase: 'audio' })
  }

  /** Called when the text of the answer is complete, even if its sound is still loading. */
  textCompleted(): void {
    this.#change({ answerComplete: true })
  }

  disconnected(): void {
    if (this.isWaiting) this.#change({ connectionLost: true })
  }

  playbackStarted(): void {
    if (this.isWaiting) this.#change({ phase: 'playing' })
  }

  fail(message: string): void {
    if (this.isVisible) this.#change({ phase: 'failed', error: message })
  }

  getPresentation(now: number, isOnline = true): VoicePresentation {
    const buildStatusAndNotice = (status: string | null, notice: string | null = null) => ({
      status,
      notice,
      failed: this.phase === 'failed',
    })
    const isLong = now - this.startedAt >= LONG_WAIT_MS
    const isAlive = this.lastSignalAt > 0 && now - this.lastSignalAt < LONG_WAIT_MS
    const isTranscribing = this.phase === 'transcribing'

    if (this.phase === 'failed') return buildStatusAndNotice(this.error)
    if (!this.isWaiting) return buildStatusAndNotice(null)
    if (this.connectionLost || (!isOnline && this.phase !== 'audio'))
      return buildStatusAndNotice('Connection interrupted…', 'Switch to text or stop.')
    if (this.phase === 'audio')
      return buildStatusAndNotice(
        this.answerComplete
          ? 'Your answer is ready. Preparing the audio…'
          : 'Preparing your voice response…',
        isLong ? 'Read the answer in text.' : null,
      )
    if (!isLong) return buildStatusAndNotice(isTranscribing ? 'Transcribing your message…' : null)
    if (isAlive) {
      const isThinking = this.modelGroup === 'thinking' && !this.activeTool
      return buildStatusAndNotice(null, isThinking ? 'Still thinking…' : 'Still working…')
    }
    return buildStatusAndNotice(
      isTranscribing ? 'Waiting for transcription…' : 'Waiting for an update…',
      'Switch to text or keep waiting.',
    )
  }

  #change(facts: Partial<VoiceStatus>): void {
    Object.assign(this, facts)
    this.onChange()
  }
}

const TOOLS = ['tool', 'web_research', 'document', 'documents', 'email', 'calendar']
const WRITING = ['model', 'generation', 'synthesis']
const ENDED = ['completed', 'failed', 'blocked', 'cancelled']

/**
 * Whether a progress step means that a tool is running. Undefined if the step has nothing to do
 * with tools.
 */
function isToolActive({ toolName, category = '', state = '' }: ActivityEntry): boolean | undefined {
  const kind = category.toLowerCase()
  if (toolName || TOOLS.includes(kind)) return !ENDED.includes(state.toLowerCase())
  return WRITING.includes(kind) ? false : undefined
}
