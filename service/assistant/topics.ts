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
  /** Its state, kind and service, in the words of a question: "overdue", "QuickBooks". */
  is?: readonly (string | false | null | undefined)[]
  /** The day that "this week" and "on Friday" refer to. */
  on?: string | null | undefined
  /** The last day, if it takes several. */
  until?: string | null | undefined
  /** When it was last changed, for "What is new since Monday?" */
  changed?: string | null | undefined
  /** Other names, places and numbers by which it can be found. */
  about?: readonly (string | null | undefined)[]
  /** Why it needs attention: "Nine days overdue, and no reminder was sent." */
  needs?: string | null | undefined
  /** Its value or cost. Lists show the total. */
  money?: Money | null
  /** Its details by name. Lists only show the first three. */
  facts?: Readonly<Record<string, string | number | null | undefined>>
  /** Its content, for questions about what it says. */
  text?: string | null | undefined
  /** A link to it: "/api/files/2181/download", "/v2/chat?thread=2586". */
  link?: string
  /** The suggested next step, as text only. Actions are defined in `acts`. */
  next?: string | null | undefined
}

/** An action on a record: "draft a reminder", "mark as won". */
export interface Act {
  pattern: RegExp
  /** The action changes nothing, so questions can trigger it, too. */
  tells?: true
  answer: (turn: Turn, entry: Entry, request: Request) => Answer | null
}

/** The records of a tool, and the words that people use for them. */
export interface Topic {
  /** The plural, for answers: "invoices". */
  called: string
  /** Matches the words for these records: `/\binvoices?\b/i`. */
  pattern: RegExp
  /**
   * The external services that the records come from. A sentence that names one of them is about
   * this topic.
   */
  from?: readonly string[]
  /**
   * The records only exist in an external service. Without its name, the same words refer to other
   * tools.
   */
  isOutside?: boolean
  /** All states that a question can filter by, even if no record has them. */
  states?: readonly string[]
  /** The panel that shows the records, by the service's name for it. */
  panel?: string
  /**
   * Opens the panel with a single record, if the app supports this, as for plans and email reviews.
   */
  opens?: (turn: Turn, entry: Entry) => UiEvent
  /** Returns all records. The most important ones come first. */
  entries: (world: World) => readonly Entry[]
  /** Why the records aren't available, as a sentence: "Jira isn’t connected yet." */
  missing?: (world: World, question?: string) => string | null
  /** How recent and complete the records are. This is shown below each answer. */
  asOf?: (world: World) => string
  acts?: readonly Act[]
  /** Creates a record from "write a … about [title]". Without this, the answer contains a draft. */
  make?: (turn: Turn, title: string, request: Request) => Answer | null
  /** An example that the assistant suggests if it doesn't understand a request. */
  example?: string
}

/** Each feature defines its own topics, in `topics.ts` or `<tool>.topics.ts`. */
export const TOPICS = Object.values(
  import.meta.glob<readonly Topic[]>('../features/*/{topics,*.topics}.ts', {
    eager: true,
    import: 'topics',
  }),
).flat()
