/*
 * Turns a plan’s list of entries and one operation into a new list. The entries form a tree
 * through `parent_id` but are stored flat, so adding, moving and removing work on the list and
 * follow these links. The list passed in is never modified, and a refused operation throws before
 * returning anything, so the caller still has the old state.
 */
import { refuse } from '../../world/world.ts'
import {
  createBlankPlanEntry,
  getEntryWithDescendants,
  type StoredComponent,
  type StoredEntry,
  type StoredSupply,
} from './storedEntries.ts'

/**
 * One shape serves all types of operation, and a case of `applyPlanOperation` reads just the
 * fields it needs. Entries and supplies are addressed by their uuid here, not by their numeric id.
 */
export interface Operation {
  type: string
  node_id: string
  parent_id: string | null
  position: string
  status: string
  node: Omit<Partial<StoredEntry>, 'id'> & { id: string }
  changes: Record<string, unknown>
  supply: Omit<StoredSupply, 'id' | 'uuid'> & { id: string }
  supply_id: string
  component: StoredComponent
  component_id: string
  node_ids: string[]
}

type Entries = readonly StoredEntry[]

/**
 * Applies one operation of a set of changes to a plan. Returns all entries of the plan after this
 * change.
 */
export function applyPlanOperation(
  entries: Entries,
  operation: Operation,
  nextId: () => number,
): Entries {
  // Throws instead of returning undefined, so an operation on an unknown entry is refused and
  // doesn’t pass as a change without effect.
  const getPlanEntryOrThrow = (uuid: string) => {
    const matchingEntry = entries.find((entry) => entry.uuid === uuid)
    if (!matchingEntry) throw refuse(422, 'This plan doesn’t have this entry.')
    return matchingEntry
  }
  // The changes are merged at the top level only, so a callback that changes supplies or
  // components must return the whole new array.
  const getEntriesAfterChange = (getChanges: (entry: StoredEntry) => Partial<StoredEntry>) => {
    const changed = getPlanEntryOrThrow(operation.node_id)
    return entries.map((entry) => (entry === changed ? { ...entry, ...getChanges(entry) } : entry))
  }
  switch (operation.type) {
    case 'add_node': {
      // The `id` in the request is the entry’s uuid. The numeric id comes from `nextId`.
      const { id: uuid, ...node } = operation.node
      if (entries.some((entry) => entry.uuid === uuid))
        throw refuse(422, 'This entry is already there.')
      // The parent must already be in the list, so a parent has to be added before its children.
      // Without a parent, the entry is at the top level.
      if (node.parent_id) getPlanEntryOrThrow(node.parent_id)
      // `id` and `uuid` come last so that neither the blank entry nor the request can override
      // them.
      return [...entries, { ...createBlankPlanEntry(), ...node, id: nextId(), uuid } as StoredEntry]
    }
    case 'update_node':
      return getEntriesAfterChange(() => operation.changes)
    case 'move_node': {
      // Moving an entry below one of its own descendants would form a loop that is cut off from
      // the rest of the tree.
      const inside = getEntryWithDescendants(getPlanEntryOrThrow(operation.node_id), entries).map(
        ({ uuid }) => uuid,
      )
      if (operation.parent_id && inside.includes(operation.parent_id))
        throw refuse(422, 'An entry can’t go inside itself.')
      return getEntriesAfterChange(() => ({
        parent_id: operation.parent_id,
        position: operation.position,
      }))
    }
    case 'remove_node': {
      // Descendants go as well, because their `parent_id` would otherwise lead to an entry that is
      // gone.
      const removedEntries = getEntryWithDescendants(
        getPlanEntryOrThrow(operation.node_id),
        entries,
      )
      return entries.filter((entry) => !removedEntries.includes(entry))
    }
    case 'set_node_status':
      return getEntriesAfterChange(() => ({ status: operation.status }))
    case 'add_supply': {
      const { id: uuid, name, quantity, unit, component_id } = operation.supply
      const supply = { id: nextId(), uuid, name, quantity, unit, notes: null, component_id }
      return getEntriesAfterChange(({ supplies }) => ({ supplies: [...supplies, supply] }))
    }
    case 'update_supply':
      // Unlike an unknown entry, an unknown `supply_id` isn’t refused: the supplies simply stay as
      // they are.
      return getEntriesAfterChange(({ supplies }) => ({
        supplies: supplies.map((supply) =>
          supply.uuid === operation.supply_id ? { ...supply, ...operation.changes } : supply,
        ),
      }))
    case 'remove_supply':
      return getEntriesAfterChange(({ supplies }) => ({
        supplies: supplies.filter(({ uuid }) => uuid !== operation.supply_id),
      }))
    case 'add_component':
      return getEntriesAfterChange(({ components }) => ({
        components: [...components, operation.component],
      }))
    case 'update_component':
      return getEntriesAfterChange(({ components }) => ({
        components: components.map((component) =>
          component.id === operation.component_id
            ? { ...component, ...operation.changes }
            : component,
        ),
      }))
    case 'remove_component':
      return getEntriesAfterChange((entry) => removeEntryComponent(entry, operation.component_id))
    default:
      throw refuse(422, `Plans don’t support the operation “${operation.type}”.`)
  }
}

/** Removes a component of a plan's entry, together with the supplies that it needs. */
export const removeEntryComponent = ({ components, supplies }: StoredEntry, id: string) => ({
  components: components.filter((component) => component.id !== id),
  supplies: supplies.filter(({ component_id }) => component_id !== id),
})
