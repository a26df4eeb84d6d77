import { componentKindOfItem } from '../componentLabels.ts'
import type { PlanComponent } from '../componentRecords.ts'
import type { PlanItem } from '../entryRecords.ts'
import { entryNodeTypeName, isCompletedEntryStatus, isTextEntryType } from '../kinds.ts'
import type { PlanNode } from '../treeRecords.ts'
import type { EntryInput } from './requestBuilders.ts'

/**
 * Returns the fields in which an entry is stored as a node of the plan's tree. `node` is its stored
 * version, or null for a new entry.
 */
export function getNodeFieldsOfEntry(entry: EntryInput, node: PlanNode | null) {
  const { item, entryType, log } = entry
  const role = entryNodeTypeName(entryType.type)
  const componentKind = componentKindOfItem(item ?? { role, components: [] })
  const { notes, ...body } = isTextEntryType(entryType.type)
    ? getTextFieldsOfNoteOrLog(entry.notes, node)
    : getTextFieldsOfOtherEntry(entry.notes, item, node)
  return {
    title: entry.title,
    role,
    status: entryType.checkable ? getCompletedStatusOrPending(node) : null,
    schedule: {
      weekday: entry.weekday || null,
      item_date: entry.item_date || null,
      item_time: entry.item_time || null,
    },
    components: entry.components.map((component) =>
      toStoredComponent(component, componentKind, item, node),
    ),
    fields: { ...node?.fields, notes, ...(log && { log }) },
    ...body,
  }
}

// Each entry has two fields for text: the `body` of its node, and the `notes`. Its type decides which
// one is used, but some stored entries have the same text in both. Saving one field must not leave an
// outdated copy in the other.

/** Notes and logs store their text as the `body`. */
function getTextFieldsOfNoteOrLog(text: string, node: PlanNode | null) {
  const storedNotes = node?.fields['notes']
  const areNotesCopyOfBody = storedNotes === node?.body
  return { body: text || null, notes: areNotesCopyOfBody ? null : storedNotes || null }
}

/** Other entries store their text as `notes`. Without `body`, the stored one stays unchanged. */
function getTextFieldsOfOtherEntry(text: string, item: PlanItem | null, node: PlanNode | null) {
  const notes = text || null
  const isBodyCopyOfNotes = Boolean(item?.notes) && item?.notes === node?.body
  const hasTextChanged = item?.notes !== text
  // Delete the copy. Otherwise, the old text would reappear when the user deletes the notes.
  return isBodyCopyOfNotes && hasTextChanged ? { notes, body: null } : { notes }
}

const getCompletedStatusOrPending = (node: PlanNode | null) =>
  node && isCompletedEntryStatus(node.status) ? node.status : 'pending'

function toStoredComponent(
  component: PlanComponent,
  componentKind: string,
  item: PlanItem | null,
  node: PlanNode | null,
) {
  const storedComponent = node?.components.find(({ id }) => id === component.id)
  // If the URL of the component has changed, the service has to read the new web page, so reset the
  // status of reading it.
  const hasNewUrl = component.url !== (storedComponent?.url ?? '')
  const enrichment = hasNewUrl ? null : item?.component_enrichment_states[component.id]
  return {
    ...storedComponent,
    ...component,
    type: component.type || componentKind,
    enrichment: enrichment ?? { state: component.url ? 'ready' : 'not_applicable' },
    fields: storedComponent?.fields ?? {},
  }
}
