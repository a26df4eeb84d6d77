import type { Call } from './call.ts'
import { checkFields, type Checks } from './checks.ts'
import { refuseStale, revisionOf } from './revisions.ts'
import type { World } from './world.ts'

/** One record without an id, such as a user's settings. */
export interface Single<Value extends object> {
  get(): Value
  change(input: Partial<Value>): Value
}

export interface RecordOptions<Value extends object> {
  /** The name of the record in its answer: `{ settings: { … } }`. Without one it is the answer. */
  item?: string
  sample: Value
  /** Refuses bad input with a 422. The rules see the whole record. */
  check?: Checks<Value>
  /** Counts how often it was written, in its `revision`: a write that expects another one gets a 409. */
  revision?: boolean
}

/** A record with its regular routes: read, and change by whichever method the app uses. */
export function createRecord<Value extends object>(
  world: World,
  path: string,
  { item, sample, check, revision }: RecordOptions<Value>,
): Single<Value> {
  let value = structuredClone(sample)
  const single: Single<Value> = {
    get: () => value,
    change(input) {
      const changed = { ...value, ...input }
      checkFields(changed, check)
      value = revision ? { ...changed, revision: revisionOf(value) + 1 } : changed
      return value
    },
  }

  const answer = () => (item ? { [item]: value } : value)
  const write = ({ json }: Call) => {
    const { expected_revision, ...input } = json<Value & { expected_revision: number }>()
    if (revision) refuseStale(value, expected_revision, item)
    single.change(input as Partial<Value>)
    return { success: true, ...answer() }
  }
  world.on(`GET ${path}`, answer)
  for (const method of ['PUT', 'PATCH', 'POST']) world.on(`${method} ${path}`, write)
  return single
}
