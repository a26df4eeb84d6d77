import type { PanelId } from '../../lib/panels.ts'
import type { SessionData } from '../../lib/session.ts'
import type { AccountMenus, WidthKey } from './appFacts.ts'
import type { Dialog } from './defineDialog.ts'
import type { TargetOf } from './targets.ts'

/** Functions of the app that its panels can call, for example to open another panel. */
export interface PanelHost {
  /**
   * Closes the other panels and opens this one. Asks about unsaved changes first. If this panel is
   * open and has unsaved changes itself, it is only brought to the front.
   */
  open<Id extends PanelId>(panel: Id, target?: Partial<TargetOf<Id>>): void
  /**
   * Returns a function that opens a panel by its dashboard name (see `PanelNames`), optionally with
   * a record. Undefined if the name is unknown or the panel can't be opened, for example because it
   * needs an `id`. Some names accept an `extra` value, such as the text to search for.
   */
  linkTo(name: string, id?: number, extra?: string): (() => void) | undefined
  /**
   * Returns a function that opens a URL from a response or a text of the service. URLs within the
   * app open without a reload. Undefined for unsafe URLs and unknown pages of the app.
   */
  linkToAddress(address: string): (() => void) | undefined
  /** Closes a panel. Returns false if the user keeps it open because of unsaved changes. */
  close(panel: PanelId): boolean
  /** Opens a dialog over the app: `host.showDialog({ name: 'share_thread', threadId, title })`. */
  showDialog(dialog: Dialog): void
  /** Whether the user has access to a panel. If not, don't link to it. */
  hasTool(panel: PanelId): boolean
  /** Puts a text into the composer for the user to send, with the cloud file that it is about. */
  prefill(text: string, driveFile?: object): void
  /**
   * Sends a text as the user's message. Rejects without an error message if the user stays because
   * of unsaved changes. With a `threadId`, the text isn't sent to another conversation that was
   * opened in the meantime.
   *
   * `onFailure` is called if sending the text or its answer fails, even if the service may have
   * received the text. It's no longer called once the user has left the conversation or sent another
   * message.
   */
  sendMessage(text: string, onFailure?: () => void, threadId?: number | null): Promise<void>
  /** Whether the assistant is answering. Sending another message would end that answer. */
  isAnswering(): boolean
  openConversation(threadId: number): void
  /** Starts a new conversation, and shows the dashboard by default. */
  newConversation(view?: 'dashboard' | 'chat'): void
  /**
   * Adds a message about a result of the Creatives panel, such as a video, to the conversation in
   * which the user requested it. If the message's status is "queued", the conversation waits for
   * the result.
   */
  deliverMessage(event: CreativeChatEvent): void
  /** Selects the AI model for the following answers. */
  chooseModel(model: string): void
  /** Opens the preview of a stored file. Returns false if the file doesn't exist. */
  openFile(fileId: number): Promise<boolean>
  /**
   * Whether side panels cover the conversation. If so, a panel should close when it inserts text
   * into the message field.
   */
  isNarrow(): boolean
  /** Updates the app's menus after they were saved. */
  changeMenus(menus: Partial<AccountMenus>): void
  /**
   * Updates the app's session data after it was saved. Everything that uses `useSession`
   * re-renders.
   */
  changeSession(changes: Partial<SessionData>): void
  /**
   * Updates the data that the app keeps about a panel:
   * `onDetailChange: () => host.updatePanelNotes('document_review_library', { widthKey })`.
   */
  updatePanelNotes(panel: PanelId, notes: Partial<PanelNotes>): void
}

/**
 * Functions with which a panel controls itself and the app. They belong to one opening of the
 * panel: if it was reopened in the meantime, a late response can neither close it nor navigate
 * away.
 */
export interface OwnHost<Id extends PanelId = PanelId> extends Omit<PanelHost, 'prefill'> {
  /**
   * Closes this panel and puts a text into the composer for the user to send, with the cloud file
   * that it is about. Does nothing if the user keeps the panel open because of unsaved changes.
   */
  closeAndPrefill(text: string, driveFile?: object): void
  /** Like `closeAndPrefill`, but only closes the panel if it covers the conversation. */
  prefillBeside(text: string): void
  /**
   * Closes this panel and opens a related one, such as a record from a list. `backTo` decides where
   * its back link leads. The texts of these links are in `app/panels/backLinks.ts`.
   */
  openRelated<To extends PanelId>(panel: To, target?: Partial<TargetOf<To>>): void
  /**
   * Navigates like the back link. `goBack('soon')` waits a moment first, so that the user sees that
   * a new record was saved.
   */
  goBack(when?: 'soon'): void
  /** Changes the panel's target, for example to another tab, or after a request was handled. */
  changeTarget(target: Partial<TargetOf<Id>>): void
  /** Expands the panel to the full width, or restores its width. */
  toggleWidth(): void
}

/** What a panel reports to the app about itself. */
export interface PanelNotes {
  /** Key of the stored width to use, for panels that have more than one width. */
  widthKey: WidthKey
}

/**
 * Chat message about something that is generated in Creatives, such as a video. It belongs to the
 * conversation in which the user requested it.
 */
export interface CreativeChatEvent {
  thread_id: number
  /** ID of the message. It is higher than those of earlier messages in the conversation. */
  message_id: number
  operation_uuid: string
  /** The assistant's message. */
  response: string
  model?: string | null
  created_at?: string | null
  /**
   * Status of the video or other item that is being created. It is "queued" while the result is
   * pending.
   */
  status?: string | null
}
