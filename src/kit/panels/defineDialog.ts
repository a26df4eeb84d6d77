import type { ComponentType } from 'react'
import type { PanelHost } from './panelHost.ts'

/** The dialogs that open over the app, with the data that each one needs. */
export interface DialogTargets {
  logout: object
  new_folder: object
  move_thread: { threadId: number }
  share_thread: { threadId: number; title: string }
  related_work: { threadId: number }
  project_note: { assistantMessageId: number }
  share_response: { assistantMessageId: number }
  /** The ids are null for an answer that isn't stored yet. */
  save_to_campaign: { content: string; messageId: number | null; threadId: number | null }
  bug_report: { description: string }
  voice_settings: object
  /**
   * The complete answer for which the user wants a second opinion, with its question and its model.
   */
  second_opinion: {
    messageId: string
    question: string
    answer: string
    originalModel: string
    threadId: number | null
  }
  prompt_library: { onSelect: (entry: ReadyPrompt) => void }
  setup_wizard: object
  creatives_notice: object
}

/** A prompt that is sent immediately, or first completed in the composer. */
export interface ReadyPrompt {
  prompt: string
  mode: 'send' | 'edit'
}

export type DialogName = keyof DialogTargets

/** A dialog with its data: `{ name: 'move_thread', threadId }`. */
export type Dialog<Name extends DialogName = DialogName> = {
  [Each in Name]: { name: Each } & DialogTargets[Each]
}[Name]

export interface DialogProps<Name extends DialogName> {
  dialog: Dialog<Name>
  onClose: () => void
  host: PanelHost
}

export interface RegisteredDialog<Name extends DialogName = DialogName> {
  name: Name
  /** Loads the dialog's chunk. The dialog is open as long as it is mounted. */
  load: () => Promise<{ default: ComponentType<DialogProps<Name>> }>
}

/**
 * Registers a dialog that opens over the app. The app finds it automatically if it is in a file
 * named `dialog.ts`.
 */
export const defineDialog = <Name extends DialogName>(dialog: RegisteredDialog<Name>) =>
  dialog as unknown as RegisteredDialog
