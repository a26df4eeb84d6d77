/** A record that was written: null before it was made, and after it has gone. */
export interface Write {
  before: unknown
  after: unknown
}

interface Step {
  write?: Write
  undo: () => void
}

export type Trials = ReturnType<typeof createTrials>

/** Lets something be done on trial: whoever did it sees what was written, and can undo all of it. */
export function createTrials() {
  let steps: Step[] | null = null

  /** Does it without telling: samples that are made late were there all the time. */
  function sample<Made>(make: () => Made): Made {
    const trial = steps
    steps = null
    try {
      return make()
    } finally {
      steps = trial
    }
  }

  /** Said of each write, with what undoes it. */
  const tell = (step: () => Step) => void steps?.push(step())

  return {
    sample,
    tell,

    /** What breaks leaves nothing behind. What a trial within it has written is that one's to judge. */
    attempt<Result>(act: () => Result) {
      const outer = steps
      const own: Step[] = []
      const undo = () => sample(() => own.toReversed().forEach((step) => step.undo()))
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

    /** A map that tells of each write. What stands in it is replaced, never changed. */
    map<Key, Value>(): Map<Key, Value> {
      return new TellingMap<Key, Value>(tell)
    },
  }
}

class TellingMap<Key, Value> extends Map<Key, Value> {
  readonly #tell: (step: () => Step) => void

  constructor(tell: (step: () => Step) => void) {
    super()
    this.#tell = tell
  }

  override set(key: Key, value: Value) {
    this.#told(key, value)
    return super.set(key, value)
  }

  override delete(key: Key) {
    if (this.has(key)) this.#told(key, null)
    return super.delete(key)
  }

  #told(key: Key, after: Value | null) {
    this.#tell(() => {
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
