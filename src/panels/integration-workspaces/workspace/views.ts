import type { Descriptor, Snapshot } from './records.ts'

/*
 * Our service saves the records of an external service, so that they open immediately. Each saved
 * list is a view, such as all contacts or the files in a folder. For example, the folder "Photos":
 *
 *     ID          'files:photos' (called `scope` in requests and responses)
 *     type        'files'
 *     descriptor  { view: 'files', folder_id: 'photos' } (the type, and where the records are)
 *     snapshot    the saved records
 *
 * A fixed view always exists, such as all contacts. Its ID is the same as its type: 'contacts'. Other
 * views, such as a folder, exist once the user has opened them.
 */

/** The view that is open. */
export interface WorkspaceView {
  id: string
  /** Type of the view, such as "files". It's the field `view` of the descriptor. */
  type: string
  /** May be incomplete until the records have loaded. */
  descriptor: Descriptor
  /**
   * Name of the displayed folder, board or other location at the external service. May be empty.
   */
  name: string
  snapshot: Snapshot | undefined
  /** Whether the view shows sample records, because the service can't be connected yet. */
  isSample: boolean
  /** Id of the selected account. Empty if the service can't have several accounts. */
  accountId: string
}

/** A view, as far as it is known before its records have loaded. */
export interface KnownView {
  id: string
  descriptor?: Descriptor | null | undefined
  name?: string | undefined
}

/** A view that the user can choose in a menu. */
export interface ViewOption extends KnownView {
  /** Text of the menu option. It can contain more than the name, for example the type. */
  label: string
}
