import type { UiEvent } from '../../src/lib/uiEvents.ts'
import type { World } from '../world/world.ts'
import type { Answer, Turn } from './answer.ts'
import type { Request } from './request.ts'

interface Money {
  amount: number
  currency?: string | null
}

/** A record, as the assistant describes it. */
export interface Entry {
  id: number | string
  title: string
  /**
   * The record's state, kind and external service, as a question would name them: "overdue",
   * "QuickBooks".
   */
  is?: readonly (string | false | null | undefined)[]
  /** The day of the record, which questions about "this week" or "on Friday" refer to. */
  on?: string | null | undefined
  /** The last day of a record that takes several days. */
  until?: string | null | undefined
  /** When the record was last changed. Needed for questions such as "What is new since Monday?". */
  changed?: string | null | undefined
  /** Other names, places and numbers by which users can refer to the record. */
  about?: readonly (string | null | undefined)[]
  /** Why the record needs attention, for example "Nine days overdue, and no reminder was sent." */
  needs?: string | null | undefined
  /** The value or cost of the record. Lists show the total. */
  money?: Money | null
  /** Details of the record, by name. Lists only show the first three. */
  facts?: Readonly<Record<string, string | number | null | undefined>>
  /** The full text of the record, such as that of a document, for questions about its content. */
  text?: string | null | undefined
  /** URL of the record, for example "/api/files/2181/download" or "/v2/chat?thread=2586". */
  link?: string
  /**
   * Text of the next step that the assistant suggests for the record. Actions that it can perform
   * are defined in `acts`.
   */
  next?: string | null | undefined
}

/**
 * An action that the assistant can perform on a record, such as "draft a reminder" or "mark as
 * won".
 */
export interface Act {
  pattern: RegExp
  /** Whether the action changes nothing, so that questions can trigger it, too. */
  isReadOnly?: true
  answer: (turn: Turn, entry: Entry, request: Request) => Answer | null
}

/** The records of a tool, and the words that people use for them. */
export interface Topic {
  /** The plural name of the records, for answers: "invoices". */
  called: string
  /** Matches the words for these records: `/\binvoices?\b/i`. */
  pattern: RegExp
  /**
   * The external services that the records come from. A sentence that names one of them is about
   * this topic.
   */
  from?: readonly string[]
  /**
   * Whether the records only exist in an external service. A question is only about them if it
   * names the service or is asked in the service's panel, because the same words can refer to other
   * tools.
   */
  isOutside?: boolean
  /** All states by which a question can filter the records, even if no record is in that state. */
  states?: readonly string[]
  /** The service's name for the panel that shows the records, such as "purchasing". */
  panel?: string
  /**
   * Returns the event that opens the panel with a single record. Only some panels support this,
   * such as plans and email reviews.
   */
  opens?: (turn: Turn, entry: Entry) => UiEvent
  /** Returns all records. The most important ones come first. */
  entries: (world: World) => readonly Entry[]
  /** Returns why the records aren't available, as a sentence: "Jira isn’t connected yet." */
  missing?: (world: World, question?: string) => string | null
  /** Returns how recent and complete the records are. This is shown below each answer. */
  asOf?: (world: World) => string
  acts?: readonly Act[]
  /**
   * Creates a record if the user asks for one, as in "write a … about [title]". Without this
   * function, the assistant only drafts a text.
   */
  make?: (turn: Turn, title: string, request: Request) => Answer | null
  /** An example request that the assistant suggests if it doesn't understand a message. */
  example?: string
}

/** Each feature defines its own topics, in `topics.ts` or `<tool>.topics.ts`. */
export const TOPICS = Object.values(
  import.meta.glob<readonly Topic[]>('../features/*/{topics,*.topics}.ts', {
    eager: true,
    import: 'topics',
  }),
).flat()
