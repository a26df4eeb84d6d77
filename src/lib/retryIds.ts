import { uuid } from './ids.ts'
import type { Store } from './storage.ts'

/**
 * Gives a write that may be retried one identity while its payload is unchanged, so that the
 * service can tell a repetition from a second request.
 */
export interface RetryIds {
  /** The id for this payload: the one it had, else a new one. */
  idFor(slot: string, payload: unknown): string
  /** Forgets the slot: after a success, and wherever the next attempt is a new request. */
  release(slot: string): void
}

interface Lease {
  id: string
  payload: string
}

/** With a store, an identity survives a reload under `key`. */
export function createRetryIds(saved?: { store: Store; key: string }): RetryIds {
  const leases = new Map<string, Lease>(saved?.store.readJson(saved.key, isLeaseList) ?? [])
  const keep = () => saved?.store.writeJson(saved.key, [...leases])
  return {
    idFor(slot, payload) {
      const text = JSON.stringify(payload) ?? ''
      const known = leases.get(slot)
      if (known?.payload === text) return known.id
      const id = uuid()
      leases.set(slot, { id, payload: text })
      keep()
      return id
    },
    release(slot) {
      if (leases.delete(slot)) keep()
    },
  }
}

function isLeaseList(value: unknown): value is [string, Lease][] {
  return (
    Array.isArray(value) &&
    value.every((entry) => {
      const lease = Array.isArray(entry) ? (entry[1] as Partial<Lease> | null) : null
      return typeof lease?.id === 'string' && typeof lease.payload === 'string'
    })
  )
}
