import type { ReactNode } from 'react'
import type { WorkspaceProvider } from '../../../lib/panels.ts'
import type { ActionForm } from './actionForm.ts'
import type { Descriptor, WorkspaceRecord } from './records.ts'
import type { ActivityEntry } from './requests.ts'
import type { ViewOption, WorkspaceView } from './views.ts'

/**
 * Everything that is specific to an external service. All other code in this folder is shared by the
 * services.
 */
export interface WorkspaceConfig
  extends
    ServiceConfig,
    ViewsConfig,
    FiltersConfig,
    RecordsConfig,
    ActionsConfig,
    AssistantConfig {}

interface ServiceConfig {
  provider: WorkspaceProvider
  title: string
  note: string
  help: string
  /**
   * Default URL of the external service's website, used if the loaded data doesn't contain one.
   * Null if there is no default.
   */
  websiteUrl: string | null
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
}

/** The views that exist, and the tabs and menus that open them. `views.ts` explains what a view is. */
interface ViewsConfig {
  /** The view that opens until the user has chosen another one. */
  defaultView: ViewOption
  /** IDs of the views that always exist. */
  fixedViewIds: readonly string[]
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
}

interface FiltersConfig {
  search: Search
  /** Filter for a property of the records, such as the section or the workflow. */
  groupFilter?: GroupFilter | undefined
  /** Whether there is a filter for records that are due within a day. */
  hasDueFilter?: boolean
  /** Returns the date of a record that is used if the list is sorted by "Last updated". */
  getUpdatedAt?: (record: WorkspaceRecord) => unknown
}

/** What the list shows of each record. */
interface RecordsConfig {
  /** Returns the heading of the first column, which contains the names of the records. */
  getNameHeading: (view: WorkspaceView) => string
  getColumnHeadings: (view: WorkspaceView) => ColumnHeadings
  getRowTexts: (record: WorkspaceRecord, view: WorkspaceView) => RowTexts
  /** Whether each record has an icon that shows the type of the file. */
  hasFileIcons?: boolean
  /** Returns the details of an expanded record, in order. Empty ones aren't displayed. */
  getDetails: (record: WorkspaceRecord, view: WorkspaceView) => Detail[]
  missingFieldsHelp: string
}

/** The actions that the user can run, and how they are described before and afterwards. */
interface ActionsConfig {
  getRecordActions: (record: WorkspaceRecord, view: WorkspaceView) => RecordAction[]
  /** Returns the form for the toolbar's button that creates a record. */
  getCreateForm?: (view: WorkspaceView) => ActionForm | null
  /** Question before the panel closes while the form for an action is open. */
  leaveQuestion: string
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
  /** Texts in the list of recent activity, if they differ from those of other services. */
  historyTexts?: {
    getTitle: (entry: ActivityEntry) => string
    /** Returns the name of a changed record. */
    getName: (record: WorkspaceRecord) => string
    /** Returns a note about a changed record, such as its status. */
    getNote: (record: WorkspaceRecord) => string
  }
}

interface AssistantConfig {
  /** Tells the assistant how it may read and change the records. */
  guidance: string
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
