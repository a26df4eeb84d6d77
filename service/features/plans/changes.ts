import { refuse } from '../../world/world.ts'
import {
  blankEntry,
  getWithDescendants,
  type StoredComponent,
  type StoredEntry,
  type StoredSupply,
} from './storedEntries.ts'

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

/** The entries of a plan after one step of a change set. */
export function applyOperation(entries: Entries, step: Operation, nextId: () => number): Entries {
  const get = (uuid: string) => {
    const found = entries.find((entry) => entry.uuid === uuid)
    if (!found) throw refuse(422, 'This plan doesn’t have this entry.')
    return found
  }
  const change = (input: (entry: StoredEntry) => Partial<StoredEntry>) => {
    const changed = get(step.node_id)
    return entries.map((entry) => (entry === changed ? { ...entry, ...input(entry) } : entry))
  }
  switch (step.type) {
    case 'add_node': {
      const { id: uuid, ...node } = step.node
      if (entries.some((entry) => entry.uuid === uuid))
        throw refuse(422, 'This entry is already there.')
      if (node.parent_id) get(node.parent_id)
      return [...entries, { ...blankEntry(), ...node, id: nextId(), uuid } as StoredEntry]
    }
    case 'update_node':
      return change(() => step.changes)
    case 'move_node': {
      const inside = getWithDescendants(get(step.node_id), entries).map(({ uuid }) => uuid)
      if (step.parent_id && inside.includes(step.parent_id))
        throw refuse(422, 'An entry can’t go inside itself.')
      return change(() => ({ parent_id: step.parent_id, position: step.position }))
    }
    case 'remove_node': {
      const removedEntries = getWithDescendants(get(step.node_id), entries)
      return entries.filter((entry) => !removedEntries.includes(entry))
    }
    case 'set_node_status':
      return change(() => ({ status: step.status }))
    case 'add_supply': {
      const { id: uuid, name, quantity, unit, component_id } = step.supply
      const supply = { id: nextId(), uuid, name, quantity, unit, notes: null, component_id }
      return change(({ supplies }) => ({ supplies: [...supplies, supply] }))
    }
    case 'update_supply':
      return change(({ supplies }) => ({
        supplies: supplies.map((supply) =>
          supply.uuid === step.supply_id ? { ...supply, ...step.changes } : supply,
        ),
      }))
    case 'remove_supply':
      return change(({ supplies }) => ({
        supplies: supplies.filter(({ uuid }) => uuid !== step.supply_id),
      }))
    case 'add_component':
      return change(({ components }) => ({ components: [...components, step.component] }))
    case 'update_component':
      return change(({ components }) => ({
        components: components.map((component) =>
          component.id === step.component_id ? { ...component, ...step.changes } : component,
        ),
      }))
    case 'remove_component':
      return change((entry) => withoutComponent(entry, step.component_id))
    default:
      throw refuse(422, `Plans don’t support the operation “${step.type}”.`)
  }
}

/** Removes a component together with its supplies. */
export const withoutComponent = ({ components, supplies }: StoredEntry, id: string) => ({
  components: components.filter((component) => component.id !== id),
  supplies: supplies.filter(({ component_id }) => component_id !== id),
})
