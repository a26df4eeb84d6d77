import {
  flag,
  idAsIs,
  list,
  number,
  object,
  oneOf,
  optional,
  text,
  type Read,
} from '../../../../lib/read.ts'

const readRuleAction = object({
  /**
   * What the rule does with an email: `skip`, `alert`, or an action in the mailbox, such as
   * `archive`.
   */
  action: text,
  folder: optional(text),
  instructions: optional(text),
})
type StoredRuleAction = Read<typeof readRuleAction>
export type RuleAction = Pick<StoredRuleAction, 'action'> & Partial<StoredRuleAction>

export const readCriteria = object({
  meaning: text,
  example: text,
  sender: text,
  domain: text,
  company: text,
  topic: text,
  contact_id: number,
})

export const readRule = object({
  id: idAsIs,
  name: text,
  active: flag,
  /** Whether the rule applies to this inbox or to all inboxes. Null until the user has chosen. */
  scope: optional(oneOf('selected', 'all')),
  criteria: readCriteria,
  actions: list(readRuleAction),
})

/** A rule for incoming emails. A new one has no id yet. */
export interface EmailRule extends Omit<Read<typeof readRule>, 'id' | 'actions'> {
  id?: number | string
  actions: readonly RuleAction[]
}
