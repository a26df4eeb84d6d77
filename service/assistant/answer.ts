import type { HistoryMessage, ToolMeta } from '../../src/chat/engine/records.ts'
import type { UiEvent } from '../../src/lib/uiEvents.ts'
import type { StoredFile } from '../features/files/files.ts'
import type { World } from '../world/world.ts'
import type { Next } from './next.ts'

/** A message from the user to the assistant. */
export interface Turn {
  world: World
  text: string
  threadId: number
  /** The action that was chosen in the composer's menu, such as "deep_research". */
  quickAction: string
  /** The attached files. */
  files: readonly StoredFile[]
  /** Names of attached files that weren't received. */
  missingFiles: string[]
  /**
   * Sent back with an instruction to open a panel. The app ignores the instruction if the user has
   * navigated since.
   */
  navigationToken: string
  /** Whether the device has sent the user's location. */
  isLocated?: boolean
  /** The panel that is open next to the conversation, by the service's name for it. */
  panel?: string | undefined
  /** The kind of record whose title has replaced "it" in the text, such as "appointments". */
  about?: string | undefined
}

/** An answer of the assistant, and how it is sent. Only `text` is required. */
export interface Answer {
  /** The complete answer, as stored in the conversation. */
  text: string
  /**
   * Reads something before answering, such as a document. The result replaces fields of this
   * answer.
   */
  read?: () => Promise<Partial<Answer>>
  /** Status messages that are sent before the text. */
  steps?: string[]
  /** Duration of each step. */
  stepMs?: number
  /** How long the assistant works before it sends the text. Tests can finish this immediately. */
  takesMs?: number
  /** The streamed parts, if they differ from the text. */
  pieces?: string[]
  /** The pause after each part. */
  everyMs?: number
  /** Events for the app, sent before the text. */
  events?: UiEvent[]
  /** Events for the app, sent after the text. */
  lastEvents?: UiEvent[]
  meta?: ToolMeta
  /** Additional fields of the stored message. */
  stored?: Partial<HistoryMessage>
  /** Sends the whole answer as one JSON object, with these additional fields. */
  json?: Record<string, unknown>
  /**
   * Simulates a stream that fails: `cut` omits the last frame, `lost` also doesn't store the
   * answer, `reset` breaks the connection, and `never` continues until the user stops it.
   */
  end?: 'cut' | 'lost' | 'reset' | 'never'
  /** Rejects the message. */
  refusal?: { status: number; body: object }
  /** How the next message can refer to this answer. */
  next?: Next
  /** A result that is sent later, as a separate message. */
  later?: { afterMs: number; message: Omit<HistoryMessage, 'id'> }
}
