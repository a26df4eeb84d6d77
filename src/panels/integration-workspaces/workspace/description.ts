import type { ReactNode } from 'react'
import type { WorkspaceProvider } from '../../../lib/panels.ts'
import type { ActivityEntry, Descriptor, Snapshot, WorkspaceRecord } from './records.ts'

/**
 * What is true of one outside service: which views its records have, what a list shows of them, and
 * what can be done. The shared screen draws it without asking which service it is.
 */
export interface Description {
  provider: WorkspaceProvider
  title: string
  note: string
  help: string
  /** Where the service is, unless its records say so. */
  home: string | null
  /** The view that it opens with until another one is chosen. */
  root: SavedView
  /** Saved views that are called like what they show; the service names all others. */
  fixed: readonly string[]
  /** Answers after which nothing of the records stays on screen. */
  lostStatuses: readonly number[]
  /** Any error ends the following of a refresh, until a load succeeds. */
  stopsAtErrors: boolean
  guidance: string
  leaveQuestion: string

  tabs: (place: Place) => Tab[]
  /** The value of the tab that is open. */
  tab: (place: Place) => string
  /** Where the user is, and the saved views that lead elsewhere; without it all views are tabs. */
  location?: (place: Place) => { name: string; saved: SavedView[] }
  /** Views that stand in a select of the toolbar. */
  choice?: (place: Place) => { label: string; options: SavedView[] } | null
  /** The views that can be kept updated. */
  updated: (place: Place) => SavedView[]
  aboutUpdates: string

  search: Search
  /** One of these values can be chosen: the section, the workflow. */
  filter?: Filter | undefined
  /** Offers those that are due within a day. */
  hasDue?: boolean
  /** By what "Last updated" sorts. */
  updatedAt?: (record: WorkspaceRecord) => unknown

  heading: (place: Place) => string
  columns: (place: Place) => Columns
  row: (record: WorkspaceRecord, place: Place) => RowWords
  icon?: (record: WorkspaceRecord) => ReactNode
  /** What an open record tells, in its order; what is empty isn't shown. */
  facts: (record: WorkspaceRecord, place: Place) => Fact[]
  recordActions: (record: WorkspaceRecord, place: Place) => RecordAction[]
  /** What the toolbar's button makes. */
  create?: (place: Place) => ActionForm | null
  question: (place: Place, record?: WorkspaceRecord, request?: string) => string
  /** What goes with a question, so that the assistant finds the very same thing. */
  selection?: (place: Place, record?: WorkspaceRecord) => object

  /** What the review says of an argument; null keeps it to itself. */
  argument: (
    name: string,
    value: unknown,
    place: Place,
    all: Record<string, unknown>,
  ) => Fact | null
  aboutBlanks: string
  entryTitle?: (entry: ActivityEntry) => string
  /** How a record is called in the activity, and what stands below it. */
  entryRecord?: {
    nameOf: (record: WorkspaceRecord) => string
    noteOf: (record: WorkspaceRecord) => string
  }
}

/** A saved view as it is on screen. */
export interface Place {
  scope: string
  /** Until the records are there, what is known without them. */
  descriptor: Descriptor
  /** As the service calls it, also before the records are there; it may have no name. */
  name: string
  snapshot: Snapshot | undefined
  /** Invented records, for a service that can't be connected yet. */
  isSample: boolean
  /** Of several accounts, the one that is used. */
  connection: string
}

export interface SavedView {
  scope: string
  label: string
}

interface Tab {
  value: string
  label: string
  disabled?: boolean
  /** A view that the service has by name, or one that it is asked for. Without it, the tab is open. */
  to?: string | Descriptor
}

interface Search {
  label: string
  placeholder: string
  texts: (record: WorkspaceRecord) => unknown[]
  /** Blanks around the words don't count. */
  trims: boolean
}

interface Filter {
  label: string
  all: string
  valueOf: (record: WorkspaceRecord) => string | null | undefined
}

/** The headings of the columns after the name; a missing one isn't drawn. */
export interface Columns {
  status?: string | undefined
  person?: string | undefined
  date?: string | undefined
}

interface RowWords {
  note?: string | null | undefined
  status?: string | null | undefined
  person?: string | null | undefined
  /** Below the person. */
  personNote?: string | null | undefined
  date?: string | undefined
}

export type Fact = readonly [name: string, value: ReactNode]

/** A button of an open record. */
export type RecordAction =
  | { label: string; browse: Descriptor }
  | { label: string; read: 'details' | 'thread' }
  | { label: string; form: ActionForm }
  /** Asks the assistant; without a request, for help in general. */
  | { label: string; ask: string | undefined }

/** Some services take no more than this. */
export const MAX_LINE_LENGTH = 250
export const MAX_TEXT_LENGTH = 12_000

/** A write as the user fills it in, before the service shows what it would do. */
export interface ActionForm {
  action: string
  /** The dialog's heading, and the button that leads to it. */
  label: string
  /** What it is done to. */
  target: string
  fields: ActionField[]
  values: Record<string, string>
  /** What it is done to, for the service: it goes along as it came. */
  given?: Record<string, unknown>
  /** The field that begins with today's date. */
  today?: string
  /** What is sent, where it isn't simply the values. */
  toArguments?: (values: Record<string, string>) => Record<string, unknown>
}

export interface ActionField {
  name: string
  label: string
  /** A line of text, unless told otherwise. */
  type?: 'area' | 'date' | 'datetime-local' | 'number' | 'fixed'
  /** Makes it a select; the empty choice asks for one. */
  options?: (values: Record<string, string>) => { value: string; label: string }[]
  /** What the empty choice says. */
  choose?: string
  optional?: boolean
  maxLength?: number
  help?: string
  /** Another field, which begins anew when this one changes. */
  clears?: string
}
