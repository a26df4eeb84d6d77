import type { UploadPolicy } from '../../../files/index.ts'
import type { ChatStore, QuickAction } from '../../engine/contract.ts'
import type { VoiceStore } from '../../voice/engine/createVoice.ts'

export interface ComposerState {
  text: string
  /** What the app has prepared for the field: untouched it makes way, and is no loss. */
  prepared: string
  /** The last change of the text came from the user, not from the app. */
  isTyped: boolean
  /** Additions that were pressed while another one was on its way: they are still in the field. */
  waiting: readonly string[]
  files: readonly File[]
  /** How the service shall treat the message. */
  mode: QuickAction | null
  /** What may be attached; null while it isn't known. */
  policy: UploadPolicy | null
  /** The field shows more than one line. */
  isExpanded: boolean
  /** Where the field shall take the focus: a new object for each wish. */
  caret: Caret | null

  /** A suggestion for a clearer text is on its way. */
  isImproving: boolean
  /** The text before the suggestion that was taken, and the suggestion. */
  undo: { original: string; rewritten: string } | null
  /** What was typed before a text from elsewhere came. It is back in the field as soon as that has left. */
  stashedText: string
  /** The files and the mode that belong to it. */
  stashedFiles: Pick<ComposerState, 'files' | 'mode'> | null
  /** They have just come back. */
  hasUnstashed: boolean
  notice: string
  /** Asks before edits of the suggestion are lost. */
  confirmsRestore: boolean

  /** These show for a while. */
  hint: boolean
  promptAdded: boolean
  promptAttention: boolean
}

/** Without a place the caret stays where it is. */
interface Caret {
  start?: number
  end?: number
}

/** What the composer needs around it. */
export interface ComposerPorts {
  chat: ChatStore
  voice: Pick<VoiceStore, 'getState' | 'subscribe'>
}
