import type { UploadPolicy } from '../../../files/index.ts'
import type { ChatStore, QuickAction } from '../../engine/contract.ts'
import type { VoiceStore } from '../../voice/engine/createVoice.ts'

export interface ComposerState {
  text: string
  /** Text drafted by the app. Until the user edits it, it can be replaced and isn't saved. */
  preparedText: string
  /** Whether the last change of the text was made by the user, not by the app. */
  isTyped: boolean
  /**
   * Additions that were submitted while another one was pending. Their text is still in the field.
   */
  queuedAdditions: readonly string[]
  files: readonly File[]
  /** How the service should process the message. */
  mode: QuickAction | null
  /** Upload limits and accepted formats. Null until they have loaded. */
  policy: UploadPolicy | null
  /** Whether the text field is higher than one line. */
  isExpanded: boolean
  /** Where to set focus in the text field. Each request is a new object. */
  caret: Caret | null

  /** Whether a suggestion of the prompt builder is pending. */
  isImproving: boolean
  /** The original text and the text that has replaced it, to restore the original. */
  undo: { original: string; rewritten: string } | null
  /**
   * The user's draft, while text inserted by the app is in the field. It's restored as soon as that
   * text is sent.
   */
  stashedText: string
  /** Files and mode of the stashed draft. */
  stashedFiles: Pick<ComposerState, 'files' | 'mode'> | null
  /**
   * The stashed draft was restored a moment ago. Until this is reset, "Send" is ignored because of
   * double clicks.
   */
  hasUnstashed: boolean
  notice: string
  /** Whether to ask before edits of the suggestion are discarded. */
  isConfirmingRestore: boolean

  /** The following flags are reset after a few seconds. */
  hint: boolean
  promptAdded: boolean
  promptAttention: boolean
}

/** Without `start`, the selection stays as it is. */
interface Caret {
  start?: number
  end?: number
}

/** Dependencies of the composer. */
export interface ComposerPorts {
  chat: ChatStore
  voice: Pick<VoiceStore, 'getState' | 'subscribe'>
}
