import { isObjectWithFields } from '../../lib/read.ts'
import type { KeyValueStorage } from '../../lib/storage.ts'
import { claimDraftOwnership } from '../claimDraftOwnership.ts'
import { readWorkspaceItem, type SavedItem } from './records.ts'

/** Unsaved changes to an item that are kept when the page reloads. */
export interface ItemDraft<Data> {
  draft: Data
  /** The saved item that was changed. Null for a new item. */
  saved: SavedItem<Data> | null
  pendingCreation: PendingCreation<Data> | null
}

/** A request that creates an item and whose outcome is still unknown. */
export interface PendingCreation<Data> {
  /** The request ID. */
  id: string
  data: Data
}

/** The draft in the browser's storage. Users may have one there, so don't rename the fields. */
interface StoredDraft<Data> {
  doc: object
  saved: unknown
  beginning: PendingCreation<Data> | null
}

interface DraftStorageOptions<Data> {
  key: string
  /** Reads the stored data of an item and adds missing fields. */
  read: (data: object) => Data
  storage: KeyValueStorage
}

/**
 * Stores the unsaved changes to the open item in the browser. `write` and `remove` do nothing after
 * the user has discarded the draft by closing the panel with "×", or has reopened the panel. A late
 * response to a save would otherwise store a discarded draft again.
 */
export function createItemDraftStorage<Data extends object>({
  key,
  read,
  storage,
}: DraftStorageOptions<Data>) {
  /** Returns false once a reopened panel has taken over the draft. */
  const isOwner = claimDraftOwnership(key)
  /** Whether there should be a stored draft of the open item, unless the user has discarded it. */
  let hasStoredDraft = false

  function canChangeStoredDraft(): boolean {
    const wasDiscarded = hasStoredDraft && storage.read(key) === null
    return !wasDiscarded && isOwner()
  }

  return {
    /** Call this when another item was opened, which can be stored even if the last was discarded. */
    startNextItem() {
      hasStoredDraft = false
    },
    read(): ItemDraft<Data> | null {
      const storedDraft = storage.readJson(key, isStoredDraft<Data>)
      if (!storedDraft) return null
      const item = readWorkspaceItem(storedDraft.saved)
      return {
        draft: read(storedDraft.doc),
        saved: item?.data ? { ...item, data: read(item.data) } : null,
        pendingCreation: storedDraft.beginning,
      }
    },
    /** Returns false if the browser couldn't store the draft. */
    write({ draft, saved, pendingCreation }: ItemDraft<Data>): boolean {
      if (!canChangeStoredDraft()) return true
      hasStoredDraft = true
      const storedDraft: StoredDraft<Data> = { doc: draft, saved, beginning: pendingCreation }
      return storage.writeJson(key, storedDraft)
    },
    remove() {
      if (!canChangeStoredDraft()) return
      hasStoredDraft = false
      storage.remove(key)
    },
  }
}

const isStoredDraft = <Data>(value: unknown): value is StoredDraft<Data> =>
  isObjectWithFields(value) && isObjectWithFields(value['doc'])
