import type { HistoryMessage, ToolMeta } from '../../src/chat/engine/records.ts'
import type { UiEvent } from '../../src/lib/uiEvents.ts'
import type { StoredFile } from '../features/files/files.ts'
import type { World } from '../world/world.ts'
import type { Next } from './next.ts'

/** A message of the user, as the assistant reads it. */
export interface Turn {
  world: World
  text: string
  threadId: number
  /** What the user chose in the composer's menu, such as "deep_research". */
  quickAction: string
  /** What is attached. */
  files: readonly StoredFile[]
  /** The names of those that didn't arrive. */
  missingFiles: string[]
  /** Goes back with an instruction to open a panel: it holds only if the user hasn't moved on. */
  navigationToken: string
  /** Its device has told where the user is. */
  isLocated?: boolean
  /** The panel that is open beside the conversation, by the name that the service has for it. */
  panel?: string | undefined
  /** What the record is one of that the text names in the place of "it": "appointments". */
  about?: string | undefined
}

/** What the assistant says, and how it arrives. Only the text is needed. */
export interface Answer {
  /** The finished answer, as the conversation keeps it. */
  text: string
  /** What takes reading first, such as a document. What comes of it replaces the same fields. */
  read?: () => Promise<Partial<Answer>>
  /** What the assistant reports to be doing before it writes. */
  steps?: string[]
  /** How long each of them takes. */
  stepMs?: number
  /** How long the assistant works before it writes. Tests can finish it at once. */
  takesMs?: number
  /** What is streamed, where it differs from the text. */
  pieces?: string[]
  /** The pause after each piece. */
  everyMs?: number
  /** Instructions to the app, sent before the text. */
  events?: UiEvent[]
  /** The same, sent after it. */
  lastEvents?: UiEvent[]
  meta?: ToolMeta
  /** Further fields of the stored message. */
  stored?: Partial<HistoryMessage>
  /** Sends everything at once, as one JSON object with these further fields. */
  json?: Record<string, unknown>
  /**
   * How the stream ends, if not well: without its last frame, the same with nothing stored, with a
   * broken connection, or not before the user stops it.
   */
  end?: 'cut' | 'lost' | 'reset' | 'never'
  /** Refuses the message. */
  refusal?: { status: number; body: object }
  /** What the next message may say to it. */
  next?: Next
  /** A result that comes later, as a message of its own. */
  later?: { afterMs: number; message: Omit<HistoryMessage, 'id'> }
}
