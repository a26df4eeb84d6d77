import type { Unsaved } from '../../kit/data/index.ts'
import { RequestError } from '../../lib/http.ts'

export interface SaverOptions {
  /** What is typed: another value each time that somebody has typed on, and nothing once all of it is saved. */
  read: () => unknown
  /** Tells whether it worked. */
  save: () => Promise<boolean>
  /** Counts what is typed as being saved while the work runs. */
  keep: Unsaved['save']
}

/**
 * What "Save" does where that is no form: whoever has typed on and presses again while it saves has the rest
 * saved behind that. The same once more is a double click.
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
    // Why not has been told.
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
