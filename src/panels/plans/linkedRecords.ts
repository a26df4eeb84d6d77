import {
  anyId,
  dictionary,
  flag,
  id,
  list,
  number,
  object,
  optional,
  text,
  textId,
  withDefault,
  type Read,
  type Reader,
} from '../../lib/read.ts'

// What is linked to a plan: attached files and links, and records of other panels.

const readLinkedFile = object({
  /** Id of the attached file. Null if the file no longer exists. */
  id: optional(id),
  title: text,
  name: text,
  mime: withDefault(textId, 'application/octet-stream'),
  size: number,
  status: withDefault(textId, 'stored'),
  available: flag,
  preview_url: text,
})
export type LinkedFile = Read<typeof readLinkedFile>

/** A file, web page or conversation that is linked to a plan or an entry. */
const readPlanResource = object({
  id: anyId,
  resource_type: text,
  link_role: text,
  label: text,
  external_url: text,
  revision: number,
  position: (place: unknown) => place ?? null,
  created_at: text,
  file: optional(readLinkedFile),
  thread: optional(object({ title: text, available: flag, open_url: text })),
})
export type PlanResource = Read<typeof readPlanResource>

const readStoredResources = object({
  available: withDefault(flag, true),
  plan_resources: list(readPlanResource),
  /**
   * Files and links that are attached to each entry of the plan. The keys are node ids or, for
   * entries without a node, "item:" and the id of the entry.
   */
  node_resources: dictionary(list(readPlanResource)),
})

/**
 * Reads the attachments of a plan. If the response doesn't contain any data about them, the service
 * doesn't support attachments.
 */
export const readPlanResources = (value: unknown) =>
  readStoredResources(value ?? { available: false })

export const LINKED_GROUPS = ['calendar', 'reminders', 'supplies', 'documents'] as const
export type LinkedGroup = (typeof LINKED_GROUPS)[number]

export const readLinkedGroups = <Value>(read: Reader<Value>) =>
  object({ calendar: read, reminders: read, supplies: read, documents: read })

/** A calendar event, reminder, supply or document that is linked to a plan. */
const readPlanLinkedAction = object({ id: anyId, action_label: text, fire_at: text, status: text })
export type PlanLinkedAction = Read<typeof readPlanLinkedAction>

export const readLinkedActions = readLinkedGroups(list(readPlanLinkedAction))
export type PlanLinkedActions = Read<typeof readLinkedActions>
