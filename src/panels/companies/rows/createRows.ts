import { createStore, type StoreApi } from 'zustand/vanilla'
import { changedFields } from '../../../kit/data/changedFields.ts'
import type { Unsaved } from '../../../kit/data/index.ts'
import { reloadIfStale } from '../../../kit/data/shownLists.ts'
import { confirmAction } from '../../../kit/page/ask.ts'
import type { TableSort } from '../../../kit/ui/index.ts'
import { messageOf } from '../../../lib/messageOf.ts'
import { sameJsonContent } from '../../../lib/sameJsonContent.ts'
import { createSaver, type SaverOptions } from '../createSaver.ts'

/** 0 for a row that hasn't been saved yet. */
export interface Stored {
  id: number
}

/** Identifies a row on the client. It stays the same when the row is saved, moved or reloaded. */
export type RowKey = number

export interface RowState<Row> {
  /** The saved values, or the initial ones of a new row. */
  saved: Row
  typed: Partial<Row>
  saving: boolean
  removing: boolean
  /** Why the row couldn't be saved or deleted. */
  error: string | null
}

export interface RowsState<Row> {
  /** In display order. */
  keys: readonly RowKey[]
  rows: ReadonlyMap<RowKey, RowState<Row>>
  sort: TableSort | null
  /**
   * Incremented by all changes except typing, so that expensive selectors can cache their results.
   */
  version: number
}

export interface RowsOptions<Row> {
  blank: () => Row
  /** Returns an error message if a required value is missing. */
  check: (row: Row) => string | null
  /**
   * Returns the stored values. For a new row they must include the id, otherwise it still counts as
   * new.
   */
  save: (row: Row, key: RowKey, typed: Partial<Row>) => Promise<Partial<Row>>
  /** Confirmation before a saved row is deleted. */
  question: string
  remove: (row: Row) => Promise<unknown>
  /** Called after each successful save or deletion. */
  onWrite?: () => void
  /** Fields that are sorted by number. */
  numbers?: readonly (keyof Row & string)[]
}

export type Rows<Row extends Stored> = ReturnType<typeof createRows<Row>>

/**
 * Rows that are edited in a list and saved one by one. Unsaved input is stored separately from the
 * saved values, so that saving, sorting and reloading never lose it.
 */
export function createRows<Row extends Stored>(options: RowsOptions<Row>, first: readonly Row[]) {
  const { check, question, onWrite, numbers = [] } = options
  const savers = new Map<RowKey, () => Promise<boolean>>()
  const saves = new Map<RowKey, Promise<boolean>>()
  const removals = new Map<RowKey, Promise<boolean>>()
  let lastKey = 0
  let serviceVersion = 0
  /** Rows that were loaded while a new row was waiting for its id. One of them may be that row. */
  let unplaced: readonly Row[] = []
  /** Ids of the rows that were deleted here. */
  const deleted = new Set<number>()
  let send: Unsaved['save'] = async (work) => work()

  const made = (saved: Row, typed: Partial<Row> = UNTOUCHED): [RowKey, RowState<Row>] => [
    ++lastKey,
    { saved, typed, saving: false, removing: false, error: null },
  ]
  const store: StoreApi<RowsState<Row>> = createStore(() => {
    const rows = new Map(first.map((row) => made(row)))
    return { keys: [...rows.keys()], rows, sort: null, version: 0 }
  })
  const find = (key: RowKey) => store.getState().rows.get(key)
  /**
   * A row from the service can lack an id, but it's always complete. A new row that isn't complete
   * can't be one of those.
   */
  const isBegun = (row: RowState<Row>) => isNew(row) && check(row.saved) !== null
  const set = (part: Partial<RowsState<Row>>) =>
    store.setState(({ version }) => ({ ...part, version: version + 1 }))

  /** Ignores responses for rows that were removed in the meantime. */
  function update(key: RowKey, change: (row: RowState<Row>) => Partial<RowState<Row>>) {
    const row = find(key)
    if (!row) return
    const changed = withoutUnchanged({ ...row, ...change(row) })
    const rows = new Map(store.getState().rows).set(key, changed)
    if (changed.saved === row.saved) store.setState({ rows })
    else set({ rows })
  }

  function drop(key: RowKey) {
    const { keys, rows } = store.getState()
    const others = new Map(rows)
    others.delete(key)
    set({ keys: keys.filter((other) => other !== key), rows: others })
  }

  /**
   * If the response for a new row was lost, reloading adds it a second time. As soon as its id is
   * known, removes the duplicate and returns its unsaved input.
   */
  function absorbDuplicate(key: RowKey, id: number | undefined): Partial<Row> {
    for (const [other, { saved, typed }] of store.getState().rows)
      if (id && saved.id === id && other !== key) {
        drop(other)
        return typed
      }
    return {}
  }

  /** Adds rows that aren't in the list yet. */
  function append(list: readonly Row[]) {
    serviceVersion++
    const { keys, rows } = store.getState()
    const known = new Set([...rows.values()].map(({ saved }) => nameOf(saved)))
    const added = list.filter((row) => !known.has(nameOf(row))).map((row) => made(row))
    set({
      keys: [...keys, ...added.map(([key]) => key)],
      rows: new Map([...rows, ...added]),
    })
  }

  async function save(key: RowKey): Promise<boolean> {
    const row = find(key)
    if (!row) return false
    const sent = currentRow(row)
    const complaint = check(sent)
    update(key, () => ({ error: complaint, saving: complaint === null }))
    if (complaint !== null) return false
    try {
      let stored = await send(() => options.save(sent, key, row.typed), row.typed)
      // A repeated request returns the row that it created before. If the user has deleted that
      // one, the next request creates a new one.
      if (!sent.id && stored.id && deleted.has(stored.id))
        stored = await send(() => options.save(sent, key, row.typed), row.typed)
      serviceVersion++
      const typedThere = absorbDuplicate(key, stored.id)
      update(key, ({ typed }) => ({
        saved: { ...sent, ...stored },
        typed: { ...typedThere, ...typedSince(typed, sent) },
        saving: false,
      }))
      onWrite?.()
      return true
    } catch (failure) {
      refused(key, failure, { saving: false })
      return false
    }
  }

  const saverOf = (key: RowKey): SaverOptions => ({
    read() {
      const row = find(key)
      return row && !row.removing && hasTyped(row) && row.typed
    },
    save: () =>
      once(saves, key, async () => {
        const isSaved = await save(key)
        if (unplaced.length > 0 && !someRow(store.getState(), isBeingCreated)) {
          append(unplaced)
          unplaced = []
        }
        return isSaved
      }),
    keep: (work) => send(work, find(key)?.typed),
  })

  function refused(key: RowKey, failure: unknown, end: Partial<RowState<Row>>) {
    update(key, () => ({ ...end, error: messageOf(failure) }))
    void reloadIfStale(failure)
  }

  async function remove(key: RowKey): Promise<boolean> {
    update(key, () => ({ removing: true }))
    // If the row is being created, wait for its id.
    await saves.get(key)
    const row = find(key)
    if (row && !isNew(row)) {
      deleted.add(row.saved.id)
      try {
        await options.remove(row.saved)
      } catch (failure) {
        deleted.delete(row.saved.id)
        refused(key, failure, { removing: false })
        return false
      }
      serviceVersion++
    }
    drop(key)
    if (row && !isNew(row)) onWrite?.()
    return true
  }

  return {
    getState: store.getState,
    subscribe: store.subscribe,
    find,

    /** `values` count as unsaved input, unlike the initial values in `begins`. */
    add(
      values: Partial<Row> = {},
      place: 'first' | 'last' = 'last',
      begins: Partial<Row> = {},
    ): RowKey {
      const { keys, rows } = store.getState()
      const [key, row] = made({ ...options.blank(), ...begins }, values)
      set({
        keys: place === 'first' ? [key, ...keys] : [...keys, key],
        rows: new Map(rows).set(key, row),
      })
      return key
    },

    change: (key: RowKey, values: Partial<Row>) =>
      update(key, ({ typed }) => ({ typed: { ...typed, ...values } })),

    /** Sets the function that wraps each save, so that its input isn't reported as unsaved. */
    saveWith(save: Unsaved['save']) {
      send = save
    },

    /** Discards the input of a row. A new row is removed. */
    restore(key: RowKey) {
      const row = find(key)
      if (row && isNew(row) && !row.saving) drop(key)
      else update(key, () => ({ typed: {}, error: null }))
    },

    /** Returns whether it worked. */
    save(key: RowKey): Promise<boolean> {
      const press = savers.get(key) ?? createSaver(() => saverOf(key))
      savers.set(key, press)
      return press()
    },

    /** Asks for confirmation, unless the row was never saved. */
    async remove(key: RowKey): Promise<boolean> {
      const row = find(key)
      if (!row) return false
      if ((!isNew(row) || row.saving) && !confirmAction(question)) return false
      return once(removals, key, () => remove(key))
    },

    clearError: (key: RowKey) => update(key, () => ({ error: null })),

    /**
     * Sorts saved rows by their saved values and puts new ones last. Rows aren't sorted again after
     * later changes.
     */
    sort(sort: TableSort) {
      const { keys, rows } = store.getState()
      const isNumber = numbers.some((name) => name === sort.by)
      const entries = keys.map((key) => {
        const row = rows.get(key)
        const value = row?.saved[sort.by as keyof Row]
        return {
          key,
          isNew: !row || isNew(row),
          number: isNumber ? Number.parseFloat(String(value)) || 0 : 0,
          text: isNumber ? '' : String(value ?? '').toLowerCase(),
        }
      })
      const way = sort.dir === 'asc' ? 1 : -1
      const saved = entries
        .filter((entry) => !entry.isNew)
        .sort((a, b) => way * (a.number - b.number || collator.compare(a.text, b.text)))
      set({
        sort,
        keys: [...saved, ...entries.filter((entry) => entry.isNew)].map(({ key }) => key),
      })
    },

    /**
     * Replaces the saved values with a new list. Rows keep their position and their unsaved input,
     * even if a colleague has deleted them. Rows that are new in the list are appended.
     */
    load(list: readonly Row[]) {
      serviceVersion++
      const { keys, rows } = store.getState()
      /** Rows without an id can have the same content, so there can be several for one key. */
      const latest = new Map<number | string, Row[]>()
      for (const row of list) {
        const same = latest.get(nameOf(row))
        if (same) same.push(row)
        else latest.set(nameOf(row), [row])
      }
      const next = new Map<RowKey, RowState<Row>>()
      for (const key of keys) {
        const row = rows.get(key)
        if (!row) continue
        const saved = latest.get(nameOf(row.saved))?.shift()
        if (saved)
          next.set(
            key,
            sameJsonContent(saved, row.saved) ? row : withoutUnchanged({ ...row, saved }),
          )
        else if (isBegun(row) || row.saving || hasTyped(row)) next.set(key, row)
      }
      const others = [...latest.values()].flat()
      if (someRow(store.getState(), isBeingCreated)) unplaced = others
      else for (const row of others) next.set(...made(row))
      set({ keys: [...next.keys()], rows: next })
    },

    /** Adds rows that the service has imported. Existing rows aren't changed. */
    append,

    /**
     * Incremented whenever rows from the service arrive. A list that was requested before is
     * outdated.
     */
    serviceVersion: () => serviceVersion,
  }
}

/** Shared by all rows without unsaved input, so that comparing references is enough. */
const UNTOUCHED = {}

/**
 * Drops input that equals the saved value, because it would hide later changes by colleagues. All
 * input is kept while the row is being saved.
 */
function withoutUnchanged<Row extends Stored>(row: RowState<Row>): RowState<Row> {
  if (row.saving || row.typed === UNTOUCHED) return row
  const typed = changedFields(row.typed, row.saved)
  const count = Object.keys(typed).length
  if (count === Object.keys(row.typed).length) return row
  return { ...row, typed: count > 0 ? typed : UNTOUCHED }
}

/** Returns the row with its unsaved input. */
export const currentRow = <Row extends Stored>({ saved, typed }: RowState<Row>): Row => ({
  ...saved,
  ...typed,
})

export const isNew = <Row extends Stored>({ saved }: RowState<Row>): boolean => !saved.id

/** The service may list rows without an id. They are identified by their content. */
const nameOf = <Row extends Stored>(row: Row): number | string => row.id || JSON.stringify(row)

/** The row is being created and has no id yet. */
const isBeingCreated = <Row extends Stored>(row: RowState<Row>): boolean => isNew(row) && row.saving

/** Returns one field of a row, including unsaved input. */
export const currentValue = <Row extends Stored, Name extends keyof Row>(
  { saved, typed }: RowState<Row>,
  name: Name,
): Row[Name] => (name in typed ? (typed as Row)[name] : saved[name])

/**
 * Returns whether a row has unsaved input. Every keystroke calls this for thousands of rows, so
 * those without any must be fast.
 */
export const hasTyped = <Row extends Stored>({ saved, typed }: RowState<Row>): boolean =>
  typed !== UNTOUCHED && Object.keys(changedFields(typed, saved)).length > 0

/** Returns whether there is something to save. */
export const isUnsaved = <Row extends Stored>(row: RowState<Row>): boolean =>
  isNew(row) || hasTyped(row)

export function someRow<Row>(
  { rows }: RowsState<Row>,
  test: (row: RowState<Row>) => boolean,
): boolean {
  for (const row of rows.values()) if (test(row)) return true
  return false
}

function once<Result>(
  running: Map<RowKey, Promise<Result>>,
  key: RowKey,
  work: () => Promise<Result>,
): Promise<Result> {
  const known = running.get(key)
  if (known) return known
  const result = work().finally(() => running.delete(key))
  running.set(key, result)
  return result
}

/** Input that differs from what was sent was typed during the save. */
const typedSince = <Row extends object>(typed: Partial<Row>, sent: Row): Partial<Row> =>
  Object.fromEntries(
    Object.entries(typed).filter(([name, value]) => value !== sent[name as keyof Row]),
  ) as Partial<Row>

const collator = new Intl.Collator()
