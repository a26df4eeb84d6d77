import type { Unsaved } from '../../kit/data/index.ts'
import { RequestError } from '../../lib/http.ts'

export interface SaverOptions {
  /**
   * Returns the unsaved input: a new value after every change, and a falsy one when all of it is
   * saved.
   */
  read: () => unknown
  /** Returns whether it worked. */
  save: () => Promise<boolean>
  /** Marks the input as being saved while the given function runs. */
  keep: Unsaved['save']
}

/**
 * Creates the click handler of a "Save" button outside a form. If the user changes something and
 * clicks again during a save, the new input is saved right after it. A double click without changes
 * saves once.
 */
export function createSaver(options: () => SaverOptions): () => Promise<boolean> {
  let sent: unknown
  let running: Promise<boolean> | null = null
  let next: Promise<boolean> | null = null

  function start(): Promise<boolean> {
    const { read, save } = options()
    sent = read()
    running = save().finally(() => (running = null))
    return running
  }
  async function startBehind(first: Promise<boolean>) {
    const isSaved = await first
    next = null
    // The error message is already displayed.
    if (!isSaved || (options().read() && !(await start()))) throw new RequestError('', 'aborted')
    return true
  }
  return () => {
    const first = running
    if (!first) return start()
    const { read, keep } = options()
    if (read() === sent) return first
    next ??= keep(() => startBehind(first)).catch(() => false)
    return next
  }
}
