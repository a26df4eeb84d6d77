import type { UploadPolicy } from '../../../files/index.ts'
import type { ChatStore, QuickAction } from '../../engine/contract.ts'
import type { VoiceStore } from '../../voice/engine/createVoiceStore.ts'

export interface ComposerState {
  text: string
  /** Text drafted by the app. Until the user edits it, it can be replaced and isn't saved. */
  preparedText: string
  /** Whether the last change of the text was made by the user, not by the app. */
  isTyped: boolean
  /**
   * Follow-ups to the running request that the user submitted while another follow-up was being
   * sent. Their text is still in the field.
   */
  queuedFollowups: readonly string[]
  files: readonly File[]
  /** How the service should process the message. */
  mode: QuickAction | null
  /** Upload limits and accepted formats. Null until they have loaded. */
  policy: UploadPolicy | null
  /** Whether the text field is higher than one line. */
  isExpanded: boolean
  /**
   * Setting this moves the focus to the text field and sets its selection. Each request needs a new
   * object, even for the same position.
   */
  caret: Caret | null

  /** Whether a suggestion of the prompt builder is pending. */
  isImproving: boolean
  /**
   * Text that was replaced by a suggestion or by the app, and its replacement. Lets the user
   * restore the original.
   */
  undo: { original: string; rewritten: string } | null
  /**
   * The user's unsent text, while a text inserted by the app is in the field. It is restored as
   * soon as the inserted text is sent.
   */
  stashedText: string
  /** Files and mode that belong to `stashedText`. */
  stashedFiles: Pick<ComposerState, 'files' | 'mode'> | null
  /**
   * Whether the user's own text has just been restored. "Send" is ignored for a moment, so that the
   * second click of a double click doesn't send this text, too.
   */
  hasUnstashed: boolean
  notice: string
  /** Whether the user is asked to confirm that their edits of a suggestion will be discarded. */
  isConfirmingRestore: boolean

  /**
   * `hint`, `promptAdded` and `promptAttention` are true while certain notices and highlights of
   * the composer are displayed. They are reset automatically after a few seconds.
   */
  hint: boolean
  promptAdded: boolean
  promptAttention: boolean
}

/** Selection to set in the text field. Without `start`, the current selection is kept. */
interface Caret {
  start?: number
  end?: number
}

/** Dependencies of the composer. */
export interface ComposerPorts {
  chat: ChatStore
  voice: Pick<VoiceStore, 'getState' | 'subscribe'>
}
