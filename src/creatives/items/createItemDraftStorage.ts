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

/** Gives access to the unsaved changes of an item in the browser's storage. */
export function createItemDraftStorage<Data extends object>({
  key,
  read,
  storage,
}: DraftStorageOptions<Data>) {
  return {
    /** Returns false once a reopened panel has taken over the draft. */
    isOwner: claimDraftOwnership(key),
    exists: (): boolean => storage.read(key) !== null,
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
      const storedDraft: StoredDraft<Data> = { doc: draft, saved, beginning: pendingCreation }
      return storage.writeJson(key, storedDraft)
    },
    remove: (): void => storage.remove(key),
  }
}

const isStoredDraft = <Data>(value: unknown): value is StoredDraft<Data> =>
  isObjectWithFields(value) && isObjectWithFields(value['doc'])
