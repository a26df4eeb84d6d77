import type { ReactNode } from 'react'
import type { WorkspaceProvider } from '../../../lib/panels.ts'
import type { Descriptor, Snapshot, WorkspaceRecord } from './records.ts'
import type { ActivityEntry } from './requests.ts'

/**
 * Everything that is specific to an external service: its views, what a list shows and which
 * actions exist. All other code in this folder is shared by the services.
 *
 * Our service saves the records of an external service, so that they open immediately. Each saved
 * list is a view, such as all contacts or the files in a folder:
 *
 * - Its ID, such as "contacts" or "files:photos", is called `scope` in requests and responses.
 * - Its type, such as "files", says what kind of records it contains.
 * - Its descriptor consists of its type and its location at the external service: `{ view: 'files',
 *   folder_id: 'photos' }`.
 * - Its snapshot contains the saved records.
 *
 * A fixed view always exists, such as all contacts. Other views, such as a folder, exist once the
 * user has opened them.
 */
export interface WorkspaceConfig {
  provider: WorkspaceProvider
  title: string
  note: string
  help: string
  /**
   * Default URL of the external service's website, used if the loaded data doesn't contain one.
   * Null if there is no default.
   */
  websiteUrl: string | null

  // Views

  /** The view that opens until the user has chosen another one. */
  defaultView: ViewOption
  /**
   * IDs of the fixed views, which are the same as their types. Our service creates the IDs of all
   * other views when they are first opened.
   */
  fixedViewIds: readonly string[]
  /**
   * HTTP statuses that mean that the user has lost access, so that the records are no longer
   * displayed. If not set, they stay visible after all errors.
   */
  lostAccessStatuses?: readonly number[]
  /**
   * Whether the app stops checking for the result of a refresh after an error, until a request
   * succeeds.
   */
  pausesPollingAfterError?: boolean
  /** Tells the assistant how it may read and change the records. */
  guidance: string
  /** Question before the panel closes while the form for an action is open. */
  leaveQuestion: string

  getTabs: (view: WorkspaceView) => Tab[]
  /** Returns the value of the selected tab. */
  getSelectedTab: (view: WorkspaceView) => string
  /**
   * Returns the name of the current location, such as a folder, and the saved views to which the
   * user can switch. Not set if all views are tabs.
   */
  getLocation?: (view: WorkspaceView) => { name: string; saved: ViewOption[] }
  /** Returns the views that the user can select in a menu of the toolbar. */
  getViewMenu?: (view: WorkspaceView) => { label: string; options: ViewOption[] } | null
  /** Returns the views that the user can select for automatic updates. */
  getUpdatableViews: (view: WorkspaceView) => ViewOption[]
  updatesHelp: string

  // Search and filters

  search: Search
  /** Filter for a property of the records, such as the section or the workflow. */
  groupFilter?: GroupFilter | undefined
  /** Whether there is a filter for records that are due within a day. */
  hasDueFilter?: boolean
  /** Returns the date of a record that is used if the list is sorted by "Last updated". */
  getUpdatedAt?: (record: WorkspaceRecord) => unknown

  // Rows, details and actions of the records

  /** Returns the heading of the first column, which contains the names of the records. */
  getNameHeading: (view: WorkspaceView) => string
  getColumnHeadings: (view: WorkspaceView) => ColumnHeadings
  getRowTexts: (record: WorkspaceRecord, view: WorkspaceView) => RowTexts
  /** Whether each record has an icon that shows the type of the file. */
  hasFileIcons?: boolean
  /** Returns the details of an expanded record, in order. Empty ones aren't displayed. */
  getDetails: (record: WorkspaceRecord, view: WorkspaceView) => Detail[]
  getRecordActions: (record: WorkspaceRecord, view: WorkspaceView) => RecordAction[]
  /** Returns the form for the toolbar's button that creates a record. */
  getCreateForm?: (view: WorkspaceView) => ActionForm | null

  // Questions to the assistant

  /**
   * Returns the text that "Ask Quorvin" puts into the chat input. It's about the whole view, or
   * about one record. `request` is what the assistant should do with the record.
   */
  getAssistantPrompt: (view: WorkspaceView, record?: WorkspaceRecord, request?: string) => string
  /**
   * Returns data that is sent with a question about a record, so that the assistant finds exactly
   * this record.
   */
  getSelection?: (view: WorkspaceView, record?: WorkspaceRecord) => object

  // Review of an action, and recent activity

  /**
   * Returns the label and value to display for an argument of an action while the user reviews it,
   * or null to hide the argument.
   */
  describeArgument: (
    name: string,
    value: unknown,
    view: WorkspaceView,
    allArguments: Record<string, unknown>,
  ) => Detail | null
  missingFieldsHelp: string
  /** Texts in the list of recent activity, if they differ from those of other services. */
  historyTexts?: {
    getTitle: (entry: ActivityEntry) => string
    /** Returns the name of a changed record. */
    getName: (record: WorkspaceRecord) => string
    /** Returns a note about a changed record, such as its status. */
    getNote: (record: WorkspaceRecord) => string
  }
}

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

interface Tab {
  value: string
  label: string
  disabled?: boolean
  /**
   * What the tab opens: the ID of a view, or a descriptor of its content. Not set for the tab that
   * is already open.
   */
  to?: string | Descriptor
}

interface Search {
  label: string
  placeholder: string
  getTexts: (record: WorkspaceRecord) => unknown[]
  /** Whether spaces around the search text are ignored. */
  ignoresOuterSpaces?: boolean
}

interface GroupFilter {
  label: string
  allLabel: string
  getValue: (record: WorkspaceRecord) => string | null | undefined
}

/** Headings of the columns after the name. Columns without a heading are left out. */
export interface ColumnHeadings {
  status?: string | undefined
  person?: string | undefined
  date?: string | undefined
}

interface RowTexts {
  note?: string | null | undefined
  status?: string | null | undefined
  person?: string | null | undefined
  /** Additional text below the name of the person. */
  personNote?: string | null | undefined
  date?: string | undefined
}

export type Detail = readonly [name: string, value: ReactNode]

/** A button in the details of a record. */
export type RecordAction =
  | { label: string; browse: Descriptor }
  | { label: string; read: 'details' | 'thread' }
  | { label: string; form: ActionForm }
  /**
   * Asks the assistant about the record. If `ask` is undefined, the question is a general request
   * for help.
   */
  | { label: string; ask: string | undefined }

export const ASK_FOR_HELP: RecordAction = { label: 'Ask Quorvin', ask: undefined }

/**
 * Maximum number of characters in a short and in a long text. Some external services reject longer
 * ones.
 */
export const MAX_LINE_LENGTH = 250
export const MAX_TEXT_LENGTH = 12_000

/** Form for a change at an external service, which the user reviews before it runs. */
export interface ActionForm {
  action: string
  /** Heading of the dialog, and label of the button that opens it. */
  label: string
  /**
   * Name of what the form changes: a record, a location such as a channel, or the external service
   * itself.
   */
  target: string
  fields: ActionField[]
  values: Record<string, string>
  /**
   * Additional request arguments that identify the changed record or location. The user can't edit
   * them.
   */
  fixedArguments?: Record<string, unknown>
  /** Name of the date field that is initially set to today. */
  todayField?: string
  /**
   * Converts the values of the form to request arguments. By default, the values are sent
   * unchanged.
   */
  toArguments?: (values: Record<string, string>) => Record<string, unknown>
}

export interface ActionField {
  name: string
  label: string
  /**
   * Type of the input field. Defaults to a single line of text. `fixed` displays the form's `target`,
   * which the user can't change.
   */
  type?: 'area' | 'date' | 'datetime-local' | 'number' | 'fixed'
  /**
   * Options for a select menu, which starts with an empty option. If not set, the field is a text
   * field.
   */
  options?: (values: Record<string, string>) => { value: string; label: string }[]
  /** Label of the select menu's empty option. */
  emptyLabel?: string
  optional?: boolean
  maxLength?: number
  help?: string
  /** Name of a field whose options depend on this one, so it's cleared when this one changes. */
  fieldToClear?: string
}
