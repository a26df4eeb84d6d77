import type { HistoryMessage, ToolMeta } from '../../src/chat/engine/records.ts'
import type { UiEvent } from '../../src/lib/uiEvents.ts'
import type { StoredFile } from '../features/files/files.ts'
import type { World } from '../world/world.ts'
import type { FollowUpContext } from './next.ts'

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
   * A token that the app sends with each message. Events that open a panel return it, so that the
   * app can ignore them if the user has navigated since.
   */
  navigationToken: string
  /** Whether the device has sent the user's location. */
  isLocated?: boolean
  /** The panel that is open next to the conversation, by the name that the service uses for it. */
  panel?: string | undefined
  /**
   * The kind of record, such as "appointments", that "it" refers to in the user's message. Only set
   * if "it" was replaced with the title of that record.
   */
  about?: string | undefined
}

/** An answer of the assistant, and how it is sent. Only `text` is required. */
export interface Answer {
  /** The complete answer, as stored in the conversation. */
  text: string
  /**
   * Does asynchronous work before the answer is sent, such as reading a document. The returned
   * fields replace those of this answer.
   */
  read?: () => Promise<Partial<Answer>>
  /** Status messages about the assistant's work that are sent before the text of the answer. */
  steps?: string[]
  /** How long each status message in `steps` takes, in milliseconds. */
  stepMs?: number
  /** How long the assistant works before it sends the text. Tests can finish this immediately. */
  takesMs?: number
  /** The parts in which the answer is streamed, if they differ from the stored `text`. */
  pieces?: string[]
  /** Pause after each streamed part, in milliseconds. */
  everyMs?: number
  /** Events that the app receives before the text of the answer, such as one that opens a panel. */
  events?: UiEvent[]
  /** Events that the app receives after the text of the answer. */
  lastEvents?: UiEvent[]
  meta?: ToolMeta
  /** Additional fields of the message that stores this answer in the conversation. */
  stored?: Partial<HistoryMessage>
  /** Sends the whole answer as one JSON object, with these additional fields. */
  json?: Record<string, unknown>
  /**
   * Simulates a stream that fails: `cut` omits the last frame, `lost` also doesn't store the
   * answer, `reset` breaks the connection, and `never` continues until the user stops it.
   */
  end?: 'cut' | 'lost' | 'reset' | 'never'
  /** Rejects the message with this response instead of answering it. */
  refusal?: { status: number; body: object }
  /** What the user's next message can refer to, such as "it" for the record in this answer. */
  next?: FollowUpContext
  /** A result that is sent later, as a separate message. */
  later?: { afterMs: number; message: Omit<HistoryMessage, 'id'> }
}
