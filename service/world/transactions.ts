/** A record that was written: null before it was made, and after it has gone. */
interface Write {
  before: unknown
  after: unknown
}

interface Step {
  write?: Write
  undo: () => void
}

export type Transactions = ReturnType<typeof createTransactions>

/** Does something as a transaction: whoever did it sees what was written, and can undo all of it. */
export function createTransactions() {
  let steps: Step[] | null = null

  /** Does it without recording it: samples that are made late were there all the time. */
  function outsideTransaction<Made>(make: () => Made): Made {
    const transaction = steps
    steps = null
    try {
      return make()
    } finally {
      steps = transaction
    }
  }

  /** Said of each write, with what undoes it. */
  const record = (step: () => Step) => void steps?.push(step())

  return {
    outsideTransaction,
    record,

    /** What breaks leaves nothing behind. What a transaction within it has written is that one's to judge. */
    attempt<Result>(act: () => Result) {
      const outer = steps
      const own: Step[] = []
      const undo = () => outsideTransaction(() => own.toReversed().forEach((step) => step.undo()))
      steps = own
      try {
        const result = act()
        return { result, written: own.flatMap(({ write }) => write ?? []), undo }
      } catch (error) {
        undo()
        throw error
      } finally {
        steps = outer
        outer?.push({ undo })
      }
    },

    /** A map that records each write. What stands in it is replaced, never changed. */
    map<Key, Value>(): Map<Key, Value> {
      return new RecordingMap<Key, Value>(record)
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
      const all = [...this]
      return {
        write: { before: this.get(key) ?? null, after },
        undo: () => {
          super.clear()
          for (const [known, value] of all) super.set(known, value)
        },
      }
    })
  }
}
