import type { Loaded, RefreshGroup } from '../../../kit/data/index.ts'
import type { PublishingProgram } from '../../../publishing/index.ts'
import type { Reviewing } from '../review/useReviewing.ts'
import type { Audience, Desk, View } from '../newsletters.ts'

/** What the panel gives each of its views. */
export interface DeskProps {
  /** What there is for the chosen audience. */
  desk: Desk
  /** None while all are chosen. */
  audience: Audience | undefined
  list: Loaded<Desk>
  /** What the panel's "Refresh" loads again, beside the desk. */
  refreshes: RefreshGroup
  canWork: boolean
  /** Puts a request into the composer and leaves the panel. */
  ask: (text: string) => void
  show: (view: View) => void
  /** What is remembered of the drafts. */
  reviewing: Reviewing
  /** A draft was made: it shows where drafts are looked over. */
  onDraft: (draftId: number | string, message: string) => void
  onOpenProgram: (program: PublishingProgram) => void
}

/** For buttons that start work: `<Button {...workOnly(canWork)}>`. */
export const workOnly = (canWork: boolean) =>
  canWork ? {} : { disabled: true, title: 'View only — ask an administrator for Work access' }
