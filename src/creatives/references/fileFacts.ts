import { createStore } from 'zustand/vanilla'
import { createClient, RequestError } from '../../lib/http.ts'
import { number, record, text } from '../../lib/read.ts'
import { path } from '../../lib/urls.ts'

/** What a stored file is, for those who use it by its id. */
export interface FileFacts {
  id: number
  name: string
  mime: string
  /** In bytes. */
  size: number
  /** False while it is being checked, and once it is refused or gone. */
  available: boolean
  /** Nothing could be learned of it; `fileFacts.reload` tries once more. */
  loadFailed?: boolean
}

const UNUSABLE = 'pending queued quarantined rejected infected failed error blocked'.split(' ')

/** Whether a stored file of this status can be used. */
export const referenceAvailable = (status: string | null | undefined): boolean =>
  !UNUSABLE.includes(status ?? '')

/** Each file is read once, however many places show it. */
export function createFileFacts(read: (id: number) => Promise<FileFacts> = readFacts) {
  const store = createStore<Readonly<Record<number, FileFacts>>>(() => ({}))
  const reading = new Map<number, Promise<void>>()
  /** For what is known from elsewhere, such as a list that it was chosen from. */
  const add = (facts: FileFacts) => store.setState({ [facts.id]: facts })

  /** Whoever asks while it is being read waits for the same answer. */
  function load(id: number): Promise<void> {
    const answer = reading.get(id) ?? learn(id).finally(() => reading.delete(id))
    reading.set(id, answer)
    return answer
  }

  async function learn(id: number) {
    try {
      add(await read(id))
    } catch (failure) {
      const isGone = failure instanceof RequestError && GONE.includes(failure.status)
      const known = store.getState()[id]
      if (isGone || !known) add({ ...UNKNOWN, id, loadFailed: !isGone })
    }
  }

  return {
    getState: store.getState,
    subscribe: store.subscribe,
    add,
    /** Reads those that nobody has read yet. */
    load: (ids: readonly number[]) =>
      Promise.all(ids.filter((id) => !(id in store.getState())).map(load)),
    /** Reads those that can't be used: they may have been checked, or the connection is back. */
    reload: (ids: readonly number[]) =>
      Promise.all(ids.filter((id) => !store.getState()[id]?.available).map(load)),
  }
}

export const fileFacts = createFileFacts()

/** The file doesn't exist, or isn't the user's to see. */
const GONE = [403, 404, 410]
const UNKNOWN = { name: 'Unavailable reference', mime: '', size: 0, available: false }

const request = createClient({ fallback: 'The file could not be read.' })
const readMetadata = record({ name: text, type: text, size: number, status: text })

async function readFacts(id: number): Promise<FileFacts> {
  const { name, type, size, status } = await request(path`/api/files/${id}/metadata`, {
    read: readMetadata,
    timeoutMs: 30_000,
  })
  return { id, name, mime: type, size, available: referenceAvailable(status) }
}
