/** A change to a stored record. `before` is null for a new record, `after` for a deleted one. */
interface Write {
  before: unknown
  after: unknown
}

interface Step {
  write?: Write
  undo: () => void
}

export type Transactions = ReturnType<typeof createTransactionManager>

/**
 * Records changes to stored data while a function runs, so that the caller can see and undo
 * everything that the function has changed.
 */
export function createTransactionManager() {
  let steps: Step[] | null = null

  /**
   * Runs a function without recording its writes. Use it for sample data that is created late,
   * because it must stay if the current transaction is undone.
   */
  function runOutsideTransaction<Made>(createRecords: () => Made): Made {
    const transaction = steps
    steps = null
    try {
      return createRecords()
    } finally {
      steps = transaction
    }
  }

  /** Adds a change, together with a function that undoes it, to the current transaction. */
  const recordTransactionStep = (createStep: () => Step) => void steps?.push(createStep())

  return {
    outsideTransaction: runOutsideTransaction,
    record: recordTransactionStep,

    /**
     * Runs a function as a transaction. If it throws, all its writes are undone. Otherwise, returns
     * its result, a function that undoes the writes, and a list of them (`written`), without those
     * of nested transactions.
     */
    runTransaction<Result>(act: () => Result) {
      const outer = steps
      const own: Step[] = []
      const undoTransactionSteps = () =>
        runOutsideTransaction(() => own.toReversed().forEach((step) => step.undo()))
      steps = own
      try {
        const result = act()
        return {
          result,
          written: own.flatMap(({ write }) => write ?? []),
          undo: undoTransactionSteps,
        }
      } catch (error) {
        undoTransactionSteps()
        throw error
      } finally {
        steps = outer
        outer?.push({ undo: undoTransactionSteps })
      }
    },

    /**
     * Creates a map whose writes can be undone. To change a value, replace it with a new one,
     * because changes within a value aren't recorded.
     */
    map<Key, Value>(): Map<Key, Value> {
      return new RecordingMap<Key, Value>(recordTransactionStep)
    },
  }
}

class RecordingMap<Key, Value> extends Map<Key, Value> {
  readonly #record: (step: () => Step) => void

  constructor(record: (step: () => Step) => void) {
    super()
    this.#record = record
  }

  override set(key: Key, value: Value) {
    this.#recordWrite(key, value)
    return super.set(key, value)
  }

  override delete(key: Key) {
    if (this.has(key)) this.#recordWrite(key, null)
    return super.delete(key)
  }

  #recordWrite(key: Key, after: Value | null) {
    this.#record(() => {
      const entriesBefore = [...this]
      return {
        write: { before: this.get(key) ?? null, after },
        undo: () => {
          super.clear()
          for (const [entryKey, value] of entriesBefore) super.set(entryKey, value)
        },
      }
    })
  }
}
