import { createStore, type StoreApi } from 'zustand/vanilla'
import { changedFields } from '../../../kit/data/changedFields.ts'
import type { Unsaved } from '../../../kit/data/index.ts'
import { reloadIfStale } from '../../../kit/data/shownLists.ts'
import { confirmAction } from '../../../kit/page/ask.ts'
import type { TableSort } from '../../../kit/ui/index.ts'
import { messageOf } from '../../../lib/messageOf.ts'
import { sameJsonContent } from '../../../lib/sameJsonContent.ts'
import { createSaver, type SaverOptions } from '../createSaver.ts'

/** 0 for a row that the service doesn't have yet. */
export interface Stored {
  id: number
}

/** Names a row from its first moment, wherever it stands and whether or not it is saved. */
export type RowKey = number

export interface RowState<Row> {
  /** As the service has it, or as a new one began. */
  saved: Row
  typed: Partial<Row>
  saving: boolean
  removing: boolean
  /** Why it couldn't be saved or deleted. */
  error: string | null
}

export interface RowsState<Row> {
  /** In the order in which they are shown. */
  keys: readonly RowKey[]
  rows: ReadonlyMap<RowKey, RowState<Row>>
  sort: TableSort | null
  /** Grows with each change but those that somebody types: what is looked for stays until then. */
  version: number
}

export interface RowsOptions<Row> {
  blank: () => Row
  /** What has to be filled in before it can be saved. */
  check: (row: Row) => string | null
  /** Gives what the service has stored; for a new row its id, or it stays a new one. */
  save: (row: Row, key: RowKey, typed: Partial<Row>) => Promise<Partial<Row>>
  /** Asked before a saved row is deleted. */
  question: string
  remove: (row: Row) => Promise<unknown>
  /** After each write that the service has carried out. */
  onWrite?: () => void
  /** These sort by their size. */
  numbers?: readonly (keyof Row & string)[]
}

export type Rows<Row extends Stored> = ReturnType<typeof createRows<Row>>

/**
 * Rows that are edited in a list and saved one by one: what the service has, and beside it what is
 * typed. Nothing that is saved, sorted or loaded takes typed text away.
 */
export function createRows<Row extends Stored>(options: RowsOptions<Row>, first: readonly Row[]) {
  const { check, question, onWrite, numbers = [] } = options
  const savers = new Map<RowKey, () => Promise<boolean>>()
  const saves = new Map<RowKey, Promise<boolean>>()
  const removals = new Map<RowKey, Promise<boolean>>()
  let lastKey = 0
  let serviceVersion = 0
  /** Loaded while a new row waited for its id: one of them may be that row. */
  let unplaced: readonly Row[] = []
  /** The ids of those that are deleted here. */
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
  /** What the service lists has all that it needs, even without an id. */
  const isBegun = (row: RowState<Row>) => isNew(row) && check(row.saved) !== null
  const set = (part: Partial<RowsState<Row>>) =>
    store.setState(({ version }) => ({ ...part, version: version + 1 }))

  /** What comes late for a row that has gone meanwhile changes nothing. */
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
   * After a lost answer the list has the row a second time: once it is known by its id, that one goes,
   * and what is typed into it is the row's own.
   */
  function absorbDuplicate(key: RowKey, id: number | undefined): Partial<Row> {
    for (const [other, { saved, typed }] of store.getState().rows)
      if (id && saved.id === id && other !== key) {
        drop(other)
        return typed
      }
    return {}
  }

  /** Adds those that aren't here yet. */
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
      // A repeated request names what it has made before, and that was deleted here: the next makes it anew.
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
    // It may be getting its id.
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

    /** `values` count as typed, what it merely `begins` with doesn't. */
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

    /** Saves in the way of whoever knows that something is typed here. */
    saveWith(save: Unsaved['save']) {
      send = save
    },

    /** Gives up what is typed into a row; a new one goes. */
    restore(key: RowKey) {
      const row = find(key)
      if (row && isNew(row) && !row.saving) drop(key)
      else update(key, () => ({ typed: {}, error: null }))
    },

    /** Tells whether it worked. */
    save(key: RowKey): Promise<boolean> {
      const press = savers.get(key) ?? createSaver(() => saverOf(key))
      savers.set(key, press)
      return press()
    },

    /** Asks first, unless the service doesn't know the row. */
    async remove(key: RowKey): Promise<boolean> {
      const row = find(key)
      if (!row) return false
      if ((!isNew(row) || row.saving) && !confirmAction(question)) return false
      return once(removals, key, () => remove(key))
    },

    clearError: (key: RowKey) => update(key, () => ({ error: null })),

    /** Saved rows by their saved values; new ones follow. Later rows stay where they come to stand. */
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
     * Takes the rows as the service has them now. Each stays where it is with what is typed into it,
     * also one that somebody has deleted meanwhile; rows that are new here follow.
     */
    load(list: readonly Row[]) {
      serviceVersion++
      const { keys, rows } = store.getState()
      /** Several under one name where they say the same. */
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

    /** Rows that the service has made of a list; those that are here already stay as they are. */
    append,

    /** How often something new has come from the service: a list that was asked for before is old. */
    serviceVersion: () => serviceVersion,
  }
}

/** Nothing is typed into most rows: one look tells. */
const UNTOUCHED = {}

/**
 * What was put back isn't kept: it would stand against what others save. While the row is on its way,
 * it counts.
 */
function withoutUnchanged<Row extends Stored>(row: RowState<Row>): RowState<Row> {
  if (row.saving || row.typed === UNTOUCHED) return row
  const typed = changedFields(row.typed, row.saved)
  const count = Object.keys(typed).length
  if (count === Object.keys(row.typed).length) return row
  return { ...row, typed: count > 0 ? typed : UNTOUCHED }
}

/** The row as it would be saved now. */
export const currentRow = <Row extends Stored>({ saved, typed }: RowState<Row>): Row => ({
  ...saved,
  ...typed,
})

export const isNew = <Row extends Stored>({ saved }: RowState<Row>): boolean => !saved.id

/** The service may list some without an id: they are known by what they say. */
const nameOf = <Row extends Stored>(row: Row): number | string => row.id || JSON.stringify(row)

/** It is being made, and has no id yet. */
const isBeingCreated = <Row extends Stored>(row: RowState<Row>): boolean => isNew(row) && row.saving

/** One field of it. */
export const currentValue = <Row extends Stored, Name extends keyof Row>(
  { saved, typed }: RowState<Row>,
  name: Name,
): Row[Name] => (name in typed ? (typed as Row)[name] : saved[name])

/** Leaving would lose something. Asked of thousands of rows at each key, of which few are typed into. */
export const hasTyped = <Row extends Stored>({ saved, typed }: RowState<Row>): boolean =>
  typed !== UNTOUCHED && Object.keys(changedFields(typed, saved)).length > 0

/** There is something to save. */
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

/** What differs from what was sent was typed while that was on its way. */
const typedSince = <Row extends object>(typed: Partial<Row>, sent: Row): Partial<Row> =>
  Object.fromEntries(
    Object.entries(typed).filter(([name, value]) => value !== sent[name as keyof Row]),
  ) as Partial<Row>

const collator = new Intl.Collator()
