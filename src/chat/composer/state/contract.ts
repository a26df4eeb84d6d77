import type { UploadPolicy } from '../../../files/index.ts'
import type { ChatStore, QuickAction } from '../../engine/contract.ts'
import type { VoiceStore } from '../../voice/engine/createVoiceStore.ts'

export interface ComposerState {
  /** Text in the message field. */
  text: string
  /**
   * The text that the app has drafted and put into the field. As long as `text` is still the same,
   * it can be replaced and isn't saved.
   */
  preparedText: string
  /** Whether the last change of the text was made by the user, not by the app. */
  isTyped: boolean
  /**
   * Follow-ups to the running request that the user submitted while another follow-up was being
   * sent. Their text is still in the field.
   */
  queuedFollowups: readonly string[]
  files: readonly File[]
  /**
   * The quick action that is selected for the message, such as "web_search". Null for a normal
   * message.
   */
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
  /** Notice of the prompt builder, such as "Original text restored." */
  notice: string
  /**
   * Whether the composer asks the user to confirm that the original text is restored, which
   * discards their edits of the suggestion.
   */
  isConfirmingRestore: boolean
  /**
   * The text that "Restore original text" puts back into the field, and the text that has replaced
   * it: a suggestion of the prompt builder, or a text inserted by the app.
   */
  replacement: { original: string; rewritten: string } | null

  /**
   * The user's own unsent text, while a text inserted by the app is in the field. It returns to the
   * field as soon as the inserted text is sent.
   */
  stashedText: string
  /** The attached files and the mode that belong to `stashedText`. */
  stashedFilesAndMode: Pick<ComposerState, 'files' | 'mode'> | null
  /**
   * Whether the stashed text has just returned to the field. "Send" is ignored for a moment, so
   * that a double click doesn't send both texts.
   */
  wasDraftJustRestored: boolean

  /**
   * Each of these is true for a few seconds: `hint` shows a tip about the prompt builder,
   * `promptAdded` shows the notice "Prompt added", and `promptAttention` highlights the composer
   * after a prompt was inserted.
   */
  hint: boolean
  promptAdded: boolean
  promptAttention: boolean
}

/**
 * Request to focus the text field and select this range. Without `start`, the current selection is
 * kept.
 */
interface Caret {
  start?: number
  end?: number
}

/** Dependencies of the composer. */
export interface ComposerPorts {
  chat: ChatStore
  voice: Pick<VoiceStore, 'getState' | 'subscribe'>
}
