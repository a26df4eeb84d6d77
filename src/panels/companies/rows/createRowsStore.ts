import { createStore, type StoreApi } from 'zustand/vanilla'
import { getChangedFields } from '../../../kit/data/changedFields.ts'
import type { Unsaved } from '../../../kit/data/index.ts'
import { reloadAfterNotFoundOrConflict } from '../../../kit/data/shownLists.ts'
import { confirmAction } from '../../../kit/page/browserDialogs.ts'
import type { TableSort } from '../../../kit/ui/index.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { sameJsonContent } from '../../../lib/sameJsonContent.ts'
import { createSaveHandler, type SaverOptions } from '../createSaveHandler.ts'

/**
 * A record that is edited as a row of a list, such as a product. Its id is 0 until it has been
 * saved.
 */
export interface Stored {
  id: number
}

/** Identifies a row on the client. It stays the same when the row is saved, moved or reloaded. */
export type RowKey = number

export interface RowState<Row> {
  /** The saved values, or the initial ones of a new row. */
  saved: Row
  input: Partial<Row>
  saving: boolean
  removing: boolean
  /** Why the row couldn't be saved or deleted. */
  error: string | null
}

export interface RowsState<Row> {
  /** Keys of all rows, in display order. */
  keys: readonly RowKey[]
  rows: ReadonlyMap<RowKey, RowState<Row>>
  sort: TableSort | null
  /**
   * Number of changes to the rows, except for typing. Expensive selectors can cache their results
   * until it changes.
   */
  version: number
}

export interface RowsOptions<Row> {
  blank: () => Row
  /** Returns an error message if a required value of the row is missing, and otherwise null. */
  check: (row: Row) => string | null
  /**
   * Saves a row, and returns the values that the service has stored. For a new row they must
   * include the id. Otherwise, the row still counts as new.
   */
  save: (row: Row, key: RowKey, input: Partial<Row>) => Promise<Partial<Row>>
  /** Question that the user has to confirm before a saved row is deleted. */
  question: string
  remove: (row: Row) => Promise<unknown>
  /** Called after each time that a row was saved or deleted. */
  onWrite?: () => void
  /** Names of the fields by which rows are sorted as numbers, not as text. */
  numbers?: readonly (keyof Row & string)[]
}

export type Rows<Row extends Stored> = ReturnType<typeof createRowsStore<Row>>

/**
 * Holds records that are edited as rows of a list and saved one by one. Unsaved input is stored
 * separately from the saved values, so that saving, sorting and reloading never lose it.
 */
export function createRowsStore<Row extends Stored>(
  options: RowsOptions<Row>,
  initialRows: readonly Row[],
) {
  const { check, question, onWrite, numbers = [] } = options
  const saveHandlers = new Map<RowKey, () => Promise<boolean>>()
  const saves = new Map<RowKey, Promise<boolean>>()
  const removals = new Map<RowKey, Promise<boolean>>()
  let lastKey = 0
  let serviceVersion = 0
  /**
   * Unknown rows that were loaded while a new row was being saved. One of them may be the new row,
   * whose id is only known after the save.
   */
  let unmatchedRows: readonly Row[] = []
  /** IDs of the rows that the user has deleted. */
  const deleted = new Set<number>()
  let wrapSave: Unsaved['save'] = async (work) => work()

  const createRowEntry = (saved: Row, input: Partial<Row> = NO_INPUT): [RowKey, RowState<Row>] => [
    ++lastKey,
    { saved, input, saving: false, removing: false, error: null },
  ]
  const store: StoreApi<RowsState<Row>> = createStore(() => {
    const rows = new Map(initialRows.map((row) => createRowEntry(row)))
    return { keys: [...rows.keys()], rows, sort: null, version: 0 }
  })
  const findRow = (key: RowKey) => store.getState().rows.get(key)
  /**
   * Returns whether the user is still adding this row and a required value is missing. `isNew`
   * isn't enough to know this, because the service can also return rows without an id. Those are
   * always complete.
   */
  const isIncompleteNewRow = (row: RowState<Row>) => isNew(row) && check(row.saved) !== null
  const updateRowsState = (changes: Partial<RowsState<Row>>) =>
    store.setState(({ version }) => ({ ...changes, version: version + 1 }))

  /** Changes the state of a row. Does nothing if the row was removed in the meantime. */
  function updateRow(key: RowKey, change: (row: RowState<Row>) => Partial<RowState<Row>>) {
    const row = findRow(key)
    if (!row) return
    const changed = dropUnchangedInput({ ...row, ...change(row) })
    const rows = new Map(store.getState().rows).set(key, changed)
    if (changed.saved === row.saved) store.setState({ rows })
    else updateRowsState({ rows })
  }

  function removeRowFromStore(key: RowKey) {
    const { keys, rows } = store.getState()
    const others = new Map(rows)
    others.delete(key)
    updateRowsState({ keys: keys.filter((other) => other !== key), rows: others })
  }

  /**
   * Removes the second copy of a new row, and returns the copy's unsaved input. There are two
   * copies if the response for the new row was lost, and the list was then reloaded. They can be
   * recognized as soon as the new row's id is known.
   */
  function removeDuplicateRowAndGetInput(key: RowKey, id: number | undefined): Partial<Row> {
    for (const [other, { saved, input }] of store.getState().rows)
      if (id && saved.id === id && other !== key) {
        removeRowFromStore(other)
        return input
      }
    return {}
  }

  /** Adds rows that aren't in the list yet. */
  function appendMissingRows(list: readonly Row[]) {
    serviceVersion++
    const { keys, rows } = store.getState()
    const existingIds = new Set([...rows.values()].map(({ saved }) => getIdOrContent(saved)))
    const added = list
      .filter((row) => !existingIds.has(getIdOrContent(row)))
      .map((row) => createRowEntry(row))
    updateRowsState({
      keys: [...keys, ...added.map(([key]) => key)],
      rows: new Map([...rows, ...added]),
    })
  }

  async function saveRow(key: RowKey): Promise<boolean> {
    const row = findRow(key)
    if (!row) return false
    const sent = getCurrentRow(row)
    const validationError = check(sent)
    updateRow(key, () => ({ error: validationError, saving: validationError === null }))
    if (validationError !== null) return false
    try {
      let stored = await wrapSave(() => options.save(sent, key, row.input), row.input)
      // If an earlier attempt to save this new row has reached the service, a retry returns the row
      // that was created then. If the user has deleted that row in the meantime, send another
      // request, which creates a new one.
      if (!sent.id && stored.id && deleted.has(stored.id))
        stored = await wrapSave(() => options.save(sent, key, row.input), row.input)
      serviceVersion++
      const duplicateInput = removeDuplicateRowAndGetInput(key, stored.id)
      updateRow(key, ({ input }) => ({
        saved: { ...sent, ...stored },
        input: { ...duplicateInput, ...getInputSince(input, sent) },
        saving: false,
      }))
      onWrite?.()
      return true
    } catch (failure) {
      showRowError(key, failure, { saving: false })
      return false
    }
  }

  const getRowSaverOptions = (key: RowKey): SaverOptions => ({
    getUnsavedInput() {
      const row = findRow(key)
      return row && !row.removing && hasUnsavedInput(row) && row.input
    },
    save: () =>
      runOrReusePendingResult(saves, key, async () => {
        const isSaved = await saveRow(key)
        if (unmatchedRows.length > 0 && !hasMatchingRow(store.getState(), isBeingCreated)) {
          appendMissingRows(unmatchedRows)
          unmatchedRows = []
        }
        return isSaved
      }),
    trackSave: (work) => wrapSave(work, findRow(key)?.input),
  })

  function showRowError(key: RowKey, failure: unknown, finalState: Partial<RowState<Row>>) {
    updateRow(key, () => ({ ...finalState, error: getErrorMessage(failure) }))
    void reloadAfterNotFoundOrConflict(failure)
  }

  async function removeRow(key: RowKey): Promise<boolean> {
    updateRow(key, () => ({ removing: true }))
    // If the row is still being created, wait for its id. Without an id, it can't be deleted.
    await saves.get(key)
    const row = findRow(key)
    if (row && !isNew(row)) {
      deleted.add(row.saved.id)
      try {
        await options.remove(row.saved)
      } catch (failure) {
        deleted.delete(row.saved.id)
        showRowError(key, failure, { removing: false })
        return false
      }
      serviceVersion++
    }
    removeRowFromStore(key)
    if (row && !isNew(row)) onWrite?.()
    return true
  }

  return {
    getState: store.getState,
    subscribe: store.subscribe,
    find: findRow,

    /** Adds a new row. `values` count as unsaved input, unlike the initial values in `defaults`. */
    add(
      values: Partial<Row> = {},
      position: 'first' | 'last' = 'last',
      defaults: Partial<Row> = {},
    ): RowKey {
      const { keys, rows } = store.getState()
      const [key, row] = createRowEntry({ ...options.blank(), ...defaults }, values)
      updateRowsState({
        keys: position === 'first' ? [key, ...keys] : [...keys, key],
        rows: new Map(rows).set(key, row),
      })
      return key
    },

    change: (key: RowKey, values: Partial<Row>) =>
      updateRow(key, ({ input }) => ({ input: { ...input, ...values } })),

    /**
     * Sets the function through which each save of a row runs. It makes sure that the user isn't
     * warned about unsaved input that is already being saved.
     */
    setSaveWrapper(save: Unsaved['save']) {
      wrapSave = save
    },

    /** Discards the unsaved input of a row. If the row is new, it is removed. */
    discardInput(key: RowKey) {
      const row = findRow(key)
      if (row && isNew(row) && !row.saving) removeRowFromStore(key)
      else updateRow(key, () => ({ input: {}, error: null }))
    },

    /** Saves a row. Returns whether it worked. */
    save(key: RowKey): Promise<boolean> {
      const handleSave = saveHandlers.get(key) ?? createSaveHandler(() => getRowSaverOptions(key))
      saveHandlers.set(key, handleSave)
      return handleSave()
    },

    /** Deletes a row. Asks for confirmation, unless the row was never saved. */
    async remove(key: RowKey): Promise<boolean> {
      const row = findRow(key)
      if (!row) return false
      if ((!isNew(row) || row.saving) && !confirmAction(question)) return false
      return runOrReusePendingResult(removals, key, () => removeRow(key))
    },

    clearError: (key: RowKey) => updateRow(key, () => ({ error: null })),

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
      updateRowsState({
        sort,
        keys: [...saved, ...entries.filter((entry) => entry.isNew)].map(({ key }) => key),
      })
    },

    /**
     * Replaces the saved values of all rows with a list from the service. Rows keep their position
     * and their unsaved input. Rows that a colleague has deleted are removed, unless they have
     * unsaved input. Rows that are new in the list are added at the end.
     */
    load(list: readonly Row[]) {
      serviceVersion++
      const { keys, rows } = store.getState()
      /**
       * The rows of the new list, by their id. Rows without an id are stored by their content, so
       * several of them can share one entry.
       */
      const latest = new Map<number | string, Row[]>()
      for (const row of list) {
        const same = latest.get(getIdOrContent(row))
        if (same) same.push(row)
        else latest.set(getIdOrContent(row), [row])
      }
      const next = new Map<RowKey, RowState<Row>>()
      for (const key of keys) {
        const row = rows.get(key)
        if (!row) continue
        const saved = latest.get(getIdOrContent(row.saved))?.shift()
        if (saved)
          next.set(
            key,
            sameJsonContent(saved, row.saved) ? row : dropUnchangedInput({ ...row, saved }),
          )
        else if (isIncompleteNewRow(row) || row.saving || hasUnsavedInput(row)) next.set(key, row)
      }
      const others = [...latest.values()].flat()
      if (hasMatchingRow(store.getState(), isBeingCreated)) unmatchedRows = others
      else for (const row of others) next.set(...createRowEntry(row))
      updateRowsState({ keys: [...next.keys()], rows: next })
    },

    /** Adds rows that the service has imported. Existing rows aren't changed. */
    append: appendMissingRows,

    /**
     * Returns a counter of all saves, deletions and reloads. If it has changed since a list was
     * requested, that list is outdated.
     */
    getServiceVersion: () => serviceVersion,
  }
}

/**
 * Empty object for all rows without unsaved input. Because they share it, comparing the object is
 * enough to recognize these rows.
 */
const NO_INPUT = {}

/**
 * Removes input from a row if it equals the saved value, because it would hide later changes by
 * colleagues. All input is kept while the row is being saved.
 */
function dropUnchangedInput<Row extends Stored>(row: RowState<Row>): RowState<Row> {
  if (row.saving || row.input === NO_INPUT) return row
  const input = getChangedFields(row.input, row.saved)
  const count = Object.keys(input).length
  if (count === Object.keys(row.input).length) return row
  return { ...row, input: count > 0 ? input : NO_INPUT }
}

/**
 * Returns the values of a row as they are displayed: the saved ones, overwritten with unsaved
 * input.
 */
export const getCurrentRow = <Row extends Stored>({ saved, input }: RowState<Row>): Row => ({
  ...saved,
  ...input,
})

export const isNew = <Row extends Stored>({ saved }: RowState<Row>): boolean => !saved.id

/** Returns what identifies a row: its id, or its content if the service lists it without an id. */
const getIdOrContent = <Row extends Stored>(row: Row): number | string =>
  row.id || JSON.stringify(row)

/** Returns whether a new row is being saved, so that its id isn't known yet. */
const isBeingCreated = <Row extends Stored>(row: RowState<Row>): boolean => isNew(row) && row.saving

/** Returns one field of a row, including unsaved input. */
export const getCurrentValue = <Row extends Stored, Name extends keyof Row>(
  { saved, input }: RowState<Row>,
  name: Name,
): Row[Name] => (name in input ? (input as Row)[name] : saved[name])

/**
 * Returns whether a row has unsaved input. This runs for thousands of rows after every keystroke,
 * so rows without any input skip the comparison.
 */
export const hasUnsavedInput = <Row extends Stored>({ saved, input }: RowState<Row>): boolean =>
  input !== NO_INPUT && Object.keys(getChangedFields(input, saved)).length > 0

/** Returns whether the row is new or has unsaved input. */
export const isUnsaved = <Row extends Stored>(row: RowState<Row>): boolean =>
  isNew(row) || hasUnsavedInput(row)

export function hasMatchingRow<Row>(
  { rows }: RowsState<Row>,
  test: (row: RowState<Row>) => boolean,
): boolean {
  for (const row of rows.values()) if (test(row)) return true
  return false
}

function runOrReusePendingResult<Result>(
  pendingRuns: Map<RowKey, Promise<Result>>,
  key: RowKey,
  work: () => Promise<Result>,
): Promise<Result> {
  const pendingResult = pendingRuns.get(key)
  if (pendingResult) return pendingResult
  const result = work().finally(() => pendingRuns.delete(key))
  pendingRuns.set(key, result)
  return result
}

/** Returns the input that the user has typed into a row while `sent` was being saved. */
const getInputSince = <Row extends object>(input: Partial<Row>, sent: Row): Partial<Row> =>
  Object.fromEntries(
    Object.entries(input).filter(([name, value]) => value !== sent[name as keyof Row]),
  ) as Partial<Row>

const collator = new Intl.Collator()
