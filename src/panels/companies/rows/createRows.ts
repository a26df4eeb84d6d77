import { createStore, type StoreApi } from 'zustand/vanilla'
import { changedFields } from '../../../kit/data/changedFields.ts'
import type { Unsaved } from '../../../kit/data/index.ts'
import { reloadIfStale } from '../../../kit/data/shownLists.ts'
import { confirmAction } from '../../../kit/page/browserDialogs.ts'
import type { TableSort } from '../../../kit/ui/index.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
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
export function createRows<Row extends Stored>(
  options: RowsOptions<Row>,
  initialRows: readonly Row[],
) {
  const { check, question, onWrite, numbers = [] } = options
  const saveHandlers = new Map<RowKey, () => Promise<boolean>>()
  const saves = new Map<RowKey, Promise<boolean>>()
  const removals = new Map<RowKey, Promise<boolean>>()
  let lastKey = 0
  let serviceVersion = 0
  /** Rows that were loaded while a new row was waiting for its id. One of them may be that row. */
  let unmatchedRows: readonly Row[] = []
  /** Ids of the rows that were deleted here. */
  const deleted = new Set<number>()
  let wrapSave: Unsaved['save'] = async (work) => work()

  const createEntry = (saved: Row, typed: Partial<Row> = NO_INPUT): [RowKey, RowState<Row>] => [
    ++lastKey,
    { saved, typed, saving: false, removing: false, error: null },
  ]
  const store: StoreApi<RowsState<Row>> = createStore(() => {
    const rows = new Map(initialRows.map((row) => createEntry(row)))
    return { keys: [...rows.keys()], rows, sort: null, version: 0 }
  })
  const find = (key: RowKey) => store.getState().rows.get(key)
  /**
   * A row from the service can lack an id, but it's always complete. A new row that isn't complete
   * can't be one of those.
   */
  const isIncomplete = (row: RowState<Row>) => isNew(row) && check(row.saved) !== null
  const set = (part: Partial<RowsState<Row>>) =>
    store.setState(({ version }) => ({ ...part, version: version + 1 }))

  /** Ignores responses for rows that were removed in the meantime. */
  function update(key: RowKey, change: (row: RowState<Row>) => Partial<RowState<Row>>) {
    const row = find(key)
    if (!row) return
    const changed = dropUnchangedInput({ ...row, ...change(row) })
    const rows = new Map(store.getState().rows).set(key, changed)
    if (changed.saved === row.saved) store.setState({ rows })
    else set({ rows })
  }

  function dropRow(key: RowKey) {
    const { keys, rows } = store.getState()
    const others = new Map(rows)
    others.delete(key)
    set({ keys: keys.filter((other) => other !== key), rows: others })
  }

  /**
   * If the response for a new row was lost, reloading adds it a second time. As soon as its id is
   * known, removes the duplicate and returns its unsaved input.
   */
  function removeDuplicate(key: RowKey, id: number | undefined): Partial<Row> {
    for (const [other, { saved, typed }] of store.getState().rows)
      if (id && saved.id === id && other !== key) {
        dropRow(other)
        return typed
      }
    return {}
  }

  /** Adds rows that aren't in the list yet. */
  function append(list: readonly Row[]) {
    serviceVersion++
    const { keys, rows } = store.getState()
    const existingIds = new Set([...rows.values()].map(({ saved }) => getIdentity(saved)))
    const added = list
      .filter((row) => !existingIds.has(getIdentity(row)))
      .map((row) => createEntry(row))
    set({
      keys: [...keys, ...added.map(([key]) => key)],
      rows: new Map([...rows, ...added]),
    })
  }

  async function save(key: RowKey): Promise<boolean> {
    const row = find(key)
    if (!row) return false
    const sent = getCurrentRow(row)
    const validationError = check(sent)
    update(key, () => ({ error: validationError, saving: validationError === null }))
    if (validationError !== null) return false
    try {
      let stored = await wrapSave(() => options.save(sent, key, row.typed), row.typed)
      // A repeated request returns the row that it created before. If the user has deleted that
      // one, the next request creates a new one.
      if (!sent.id && stored.id && deleted.has(stored.id))
        stored = await wrapSave(() => options.save(sent, key, row.typed), row.typed)
      serviceVersion++
      const duplicateInput = removeDuplicate(key, stored.id)
      update(key, ({ typed }) => ({
        saved: { ...sent, ...stored },
        typed: { ...duplicateInput, ...getInputSince(typed, sent) },
        saving: false,
      }))
      onWrite?.()
      return true
    } catch (failure) {
      showFailure(key, failure, { saving: false })
      return false
    }
  }

  const getSaverOptions = (key: RowKey): SaverOptions => ({
    getUnsavedInput() {
      const row = find(key)
      return row && !row.removing && hasUnsavedInput(row) && row.typed
    },
    save: () =>
      runOnce(saves, key, async () => {
        const isSaved = await save(key)
        if (unmatchedRows.length > 0 && !someRow(store.getState(), isBeingCreated)) {
          append(unmatchedRows)
          unmatchedRows = []
        }
        return isSaved
      }),
    trackSave: (work) => wrapSave(work, find(key)?.typed),
  })

  function showFailure(key: RowKey, failure: unknown, end: Partial<RowState<Row>>) {
    update(key, () => ({ ...end, error: getErrorMessage(failure) }))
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
        showFailure(key, failure, { removing: false })
        return false
      }
      serviceVersion++
    }
    dropRow(key)
    if (row && !isNew(row)) onWrite?.()
    return true
  }

  return {
    getState: store.getState,
    subscribe: store.subscribe,
    find,

    /** `values` count as unsaved input, unlike the initial values in `defaults`. */
    add(
      values: Partial<Row> = {},
      position: 'first' | 'last' = 'last',
      defaults: Partial<Row> = {},
    ): RowKey {
      const { keys, rows } = store.getState()
      const [key, row] = createEntry({ ...options.blank(), ...defaults }, values)
      set({
        keys: position === 'first' ? [key, ...keys] : [...keys, key],
        rows: new Map(rows).set(key, row),
      })
      return key
    },

    change: (key: RowKey, values: Partial<Row>) =>
      update(key, ({ typed }) => ({ typed: { ...typed, ...values } })),

    /** Sets the function that wraps each save, so that its input isn't reported as unsaved. */
    setSaveWrapper(save: Unsaved['save']) {
      wrapSave = save
    },

    /** Discards the input of a row. A new row is removed. */
    restore(key: RowKey) {
      const row = find(key)
      if (row && isNew(row) && !row.saving) dropRow(key)
      else update(key, () => ({ typed: {}, error: null }))
    },

    /** Returns whether it worked. */
    save(key: RowKey): Promise<boolean> {
      const handleSave = saveHandlers.get(key) ?? createSaver(() => getSaverOptions(key))
      saveHandlers.set(key, handleSave)
      return handleSave()
    },

    /** Asks for confirmation, unless the row was never saved. */
    async remove(key: RowKey): Promise<boolean> {
      const row = find(key)
      if (!row) return false
      if ((!isNew(row) || row.saving) && !confirmAction(question)) return false
      return runOnce(removals, key, () => remove(key))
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
      const direction = sort.dir === 'asc' ? 1 : -1
      const saved = entries
        .filter((entry) => !entry.isNew)
        .sort((a, b) => direction * (a.number - b.number || collator.compare(a.text, b.text)))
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
        const same = latest.get(getIdentity(row))
        if (same) same.push(row)
        else latest.set(getIdentity(row), [row])
      }
      const next = new Map<RowKey, RowState<Row>>()
      for (const key of keys) {
        const row = rows.get(key)
        if (!row) continue
        const saved = latest.get(getIdentity(row.saved))?.shift()
        if (saved)
          next.set(
            key,
            sameJsonContent(saved, row.saved) ? row : dropUnchangedInput({ ...row, saved }),
          )
        else if (isIncomplete(row) || row.saving || hasUnsavedInput(row)) next.set(key, row)
      }
      const others = [...latest.values()].flat()
      if (someRow(store.getState(), isBeingCreated)) unmatchedRows = others
      else for (const row of others) next.set(...createEntry(row))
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
const NO_INPUT = {}

/**
 * Drops input that equals the saved value, because it would hide later changes by colleagues. All
 * input is kept while the row is being saved.
 */
function dropUnchangedInput<Row extends Stored>(row: RowState<Row>): RowState<Row> {
  if (row.saving || row.typed === NO_INPUT) return row
  const typed = changedFields(row.typed, row.saved)
  const count = Object.keys(typed).length
  if (count === Object.keys(row.typed).length) return row
  return { ...row, typed: count > 0 ? typed : NO_INPUT }
}

/** Returns the row with its unsaved input. */
export const getCurrentRow = <Row extends Stored>({ saved, typed }: RowState<Row>): Row => ({
  ...saved,
  ...typed,
})

export const isNew = <Row extends Stored>({ saved }: RowState<Row>): boolean => !saved.id

/** The service may list rows without an id. They are identified by their content. */
const getIdentity = <Row extends Stored>(row: Row): number | string => row.id || JSON.stringify(row)

/** The row is being created and has no id yet. */
const isBeingCreated = <Row extends Stored>(row: RowState<Row>): boolean => isNew(row) && row.saving

/** Returns one field of a row, including unsaved input. */
export const getCurrentValue = <Row extends Stored, Name extends keyof Row>(
  { saved, typed }: RowState<Row>,
  name: Name,
): Row[Name] => (name in typed ? (typed as Row)[name] : saved[name])

/**
 * Returns whether a row has unsaved input. Every keystroke calls this for thousands of rows, so
 * those without any must be fast.
 */
export const hasUnsavedInput = <Row extends Stored>({ saved, typed }: RowState<Row>): boolean =>
  typed !== NO_INPUT && Object.keys(changedFields(typed, saved)).length > 0

/** Returns whether there is something to save. */
export const isUnsaved = <Row extends Stored>(row: RowState<Row>): boolean =>
  isNew(row) || hasUnsavedInput(row)

export function someRow<Row>(
  { rows }: RowsState<Row>,
  test: (row: RowState<Row>) => boolean,
): boolean {
  for (const row of rows.values()) if (test(row)) return true
  return false
}

function runOnce<Result>(
  running: Map<RowKey, Promise<Result>>,
  key: RowKey,
  work: () => Promise<Result>,
): Promise<Result> {
  const pendingResult = running.get(key)
  if (pendingResult) return pendingResult
  const result = work().finally(() => running.delete(key))
  running.set(key, result)
  return result
}

/** Input that differs from what was sent was typed during the save. */
const getInputSince = <Row extends object>(typed: Partial<Row>, sent: Row): Partial<Row> =>
  Object.fromEntries(
    Object.entries(typed).filter(([name, value]) => value !== sent[name as keyof Row]),
  ) as Partial<Row>

const collator = new Intl.Collator()
