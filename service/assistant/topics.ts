import type { UiEvent } from '../../src/lib/uiEvents.ts'
import type { World } from '../world/world.ts'
import type { Answer, Turn } from './answer.ts'
import type { Request } from './request.ts'

interface Money {
  amount: number
  currency?: string | null
}

/** A record as the assistant tells it. */
export interface Entry {
  id: number | string
  title: string
  /** Its state, kind and service, each as a question would say it: "overdue", "QuickBooks". */
  is?: readonly (string | false | null | undefined)[]
  /** The day that "this week" and "on Friday" are about. */
  on?: string | null | undefined
  /** The last one, if it takes several. */
  until?: string | null | undefined
  /** When it was last changed, for "What is new since Monday?" */
  changed?: string | null | undefined
  /** Names, places and numbers by which it is found, beside its title. */
  about?: readonly (string | null | undefined)[]
  /** Why somebody should look at it: "Nine days overdue, and no reminder was sent." */
  needs?: string | null | undefined
  /** What it is worth or costs: a list says what all of them come to. */
  money?: Money | null
  /** The columns of a table, and the lines of the record alone. */
  facts?: Readonly<Record<string, string | number | null | undefined>>
  /** Its own words, for whoever asks what it says. */
  text?: string | null | undefined
  /** Where an answer can lead to it: "/api/files/2181/download", "/v2/chat?thread=2586". */
  link?: string
  /** The next sensible step. It offers nothing: that is what `acts` are for. */
  next?: string | null | undefined
}

/** What can be done with a record that is named: "draft a reminder", "mark as won". */
export interface Act {
  pattern: RegExp
  /** It changes nothing, so that questions mean it too. */
  tells?: true
  answer: (turn: Turn, entry: Entry, request: Request) => Answer | null
}

/** What a tool holds, as people speak of it. */
export interface Topic {
  /** Several of them, in answers: "invoices". */
  called: string
  /** In sentences: `/\binvoices?\b/i`. */
  pattern: RegExp
  /** The outside services that it comes from. Who names one of them means this topic. */
  from?: readonly string[]
  /** Its records are there alone: without the service's name, its words mean other tools. */
  isOutside?: boolean
  /** All states that a question can choose by, also those that no record is in. */
  states?: readonly string[]
  /** The panel that shows it, by the name that the service has for it. */
  panel?: string
  /** Opens it on one record, where the app can: plans, reviews of email. */
  opens?: (turn: Turn, entry: Entry) => UiEvent
  /** Those that matter most come first. */
  entries: (world: World) => readonly Entry[]
  /** Why they can't be read now, as a sentence: "Jira isn’t connected yet." */
  missing?: (world: World, question?: string) => string | null
  /** Of when they are, and how many: stands below each answer. */
  asOf?: (world: World) => string
  acts?: readonly Act[]
  /** Makes one, from "write a … about [title]". Without it the answer holds a draft. */
  make?: (turn: Turn, title: string, request: Request) => Answer | null
  /** A sentence to try, where the assistant knows no answer. */
  example?: string
}

/** Each feature has its own, in `topics.ts` or `<tool>.topics.ts`. */
export const TOPICS = Object.values(
  import.meta.glob<readonly Topic[]>('../features/*/{topics,*.topics}.ts', {
    eager: true,
    import: 'topics',
  }),
).flat()
