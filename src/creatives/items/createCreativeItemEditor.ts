import { createStore, type StoreApi } from 'zustand/vanilla'
import { isNotFoundError } from '../../lib/http.ts'
import { createUuid } from '../../lib/ids.ts'
import { createLatestRequestTracker } from '../../lib/requestSequence.ts'
import { isRequestOutcomeUnknown } from '../../lib/retryIds.ts'
import { sameJsonContent } from '../../lib/sameJsonContent.ts'
import { sessionStore, type KeyValueStorage } from '../../lib/storage.ts'
import { creativesApi, canSucceedAsNewRequest, type CreativesRequest } from '../api.ts'
import { createItemClient, type ItemClientOptions } from './createItemClient.ts'
import { createItemDraftStorage, type PendingCreation } from './createItemDraftStorage.ts'
import { mergeConcurrentChanges, type FieldGroups } from './mergeConcurrentChanges.ts'
import type { CreativeWorkspaceItem, ItemKind, SavedItem } from './records.ts'
import { removeWorkspaceItem } from './removeWorkspaceItem.ts'
import { removeFromItemLists, showItemInLists } from './itemListUpdates.ts'

export interface ItemState<Data> {
  /** Data of the open item, including unsaved changes. Null if nothing is open. */
  draft: Data | null
  /** The item as it was last loaded or saved. Null for a new item. */
  saved: SavedItem<Data> | null
  /** Whether the draft has unsaved changes. This is always true for a new item. */
  dirty: boolean
  /** False if the browser can't store the unsaved draft. The user should then be warned. */
  isDraftStored: boolean
}

export interface ItemEditor<Data> {
  /**
   * The state of the editor. Select single values, so that each field re-renders only when its own
   * value changes: `useStore(editor.store, ({ draft }) => draft?.name)`.
   */
  store: StoreApi<ItemState<Data>>
  /**
   * Opens a saved item. This discards the current item's unsaved changes, so ask the user first.
   * Returns false if another item was opened in the meantime.
   */
  open(id: number): Promise<boolean>
  /** Starts a new item, which isn't saved yet. */
  start(data: Data): void
  change(part: Partial<Data> | ((draft: Data) => Data)): void
  /**
   * Saves the user's changes to the open item, merged with the changes of other users. Text that is
   * typed during the save stays unsaved.
   */
  save(): Promise<SavedItem<Data>>
  /** Loads what other users have changed in the open item. Unsaved changes are kept. */
  refresh(): Promise<void>
  /** Deletes a saved item. If it is the open one, also closes it. */
  remove(item: Pick<CreativeWorkspaceItem, 'id' | 'revision'>): Promise<void>
  /** Closes the open item and discards its unsaved changes. */
  close(): void
  /** Restores unsaved changes that were stored before a reload. Returns whether there were any. */
  recover(): boolean
  /**
   * Returns a function that checks whether the same item is still open. Use it to ignore late
   * responses.
   */
  createSameItemCheck(): () => boolean
}

interface ItemEditorOptions<Data> extends Omit<ItemClientOptions<Data>, 'request'> {
  /**
   * Identifies the account and user whose unsaved changes are stored: the `scope` of `useStudio`.
   */
  scope: string
  /**
   * Groups of fields that are always saved together, even if only one of them has changed. Example:
   * `[['colors', 'library.palette']]`.
   */
  fieldsSavedTogether?: FieldGroups
  /**
   * Called when the saved item has changed, through a save or by another user. `rebase` applies the
   * same change to an older copy of the data, such as undo steps: `steps.map(rebase)`.
   */
  onSavedChange?: (rebase: (earlier: Data) => Data) => void
  request?: CreativesRequest
  store?: KeyValueStorage
}

type DraftAndSaved<Data> = Pick<ItemState<Data>, 'draft' | 'saved'>

/** Each opened item gets a new object, which also identifies it. */
interface OpenItem<Data> {
  pendingCreation: PendingCreation<Data> | null
}

/**
 * Returns the prefix of the storage key for unsaved changes to an item of this kind. It is followed
 * by the scope, which identifies the account and user.
 */
export const getItemDraftKeyPrefix = (kind: ItemKind): string => `qv_creative_${kind}_draft_`

/**
 * Creates an editor for saved items of one kind, such as brand kits, 3D prototypes or videos. It
 * has one item open at a time.
 */
export function createCreativeItemEditor<Data extends object>(
  options: ItemEditorOptions<Data>,
): ItemEditor<Data> {
  const { kind, scope, read, fieldsSavedTogether, request = creativesApi } = options
  const client = createItemClient({ ...options, request })
  const draftStorage = createItemDraftStorage({
    key: getItemDraftKeyPrefix(kind) + scope,
    read,
    storage: options.store ?? sessionStore,
  })
  const store = createStore<ItemState<Data>>(() => ({
    draft: null,
    saved: null,
    dirty: false,
    isDraftStored: true,
  }))
  const latestOpening = createLatestRequestTracker()
  let lastSave: Promise<unknown> = Promise.resolve()
  let openItem: OpenItem<Data> = { pendingCreation: null }

  function createSameItemCheck() {
    const itemAtStart = openItem
    return () => openItem === itemAtStart
  }

  function updateAndStoreDraft({ draft, saved }: DraftAndSaved<Data>) {
    const dirty = draft !== null && !(saved && sameJsonContent(draft, saved.data))
    let isDraftStored = true
    if (dirty) {
      const { pendingCreation } = openItem
      isDraftStored = draftStorage.write({ draft, saved, pendingCreation })
    } else {
      draftStorage.remove()
    }
    store.setState({ draft, saved, dirty, isDraftStored })
  }

  function replaceOpenItem(
    draftAndSaved: DraftAndSaved<Data>,
    pendingCreation: PendingCreation<Data> | null = null,
  ) {
    openItem = { pendingCreation }
    draftStorage.startNextItem()
    updateAndStoreDraft(draftAndSaved)
  }

  /**
   * Updates the user's draft after the saved item has changed. Values in the draft that differ from
   * `baseData` count as the user's changes and are kept.
   */
  function rebaseDraft(latest: SavedItem<Data>, baseData: Data) {
    const rebaseOnLatestVersion = (data: Data) =>
      mergeConcurrentChanges(data, baseData, latest.data, fieldsSavedTogether)
    const { draft } = store.getState()
    updateAndStoreDraft({ saved: latest, draft: draft && rebaseOnLatestVersion(draft) })
    options.onSavedChange?.(rebaseOnLatestVersion)
  }

  async function saveOpenItem(): Promise<SavedItem<Data>> {
    const { draft, saved, dirty } = store.getState()
    if (!draft) throw new Error('There’s nothing open to save.')
    if (!saved) return createItem(draft)
    return dirty ? updateItem(draft, saved) : saved
  }

  async function createItem(draft: Data): Promise<SavedItem<Data>> {
    const isSameItem = createSameItemCheck()
    // If the response to an earlier attempt was lost, repeat the same request. Otherwise, the item
    // could be created twice.
    const creation = openItem.pendingCreation ?? { id: createUuid(), data: draft }
    openItem.pendingCreation = creation
    // Store `pendingCreation` next to the draft, so that the request can be repeated after a reload.
    updateAndStoreDraft(store.getState())
    const savedItem = await client.save(creation.data, creation.id).catch((failure: unknown) => {
      const canRepeatRequest = isRequestOutcomeUnknown(failure) && !canSucceedAsNewRequest(failure)
      if (isSameItem() && !canRepeatRequest) openItem.pendingCreation = null
      throw failure
    })
    showItemInLists(savedItem)
    if (!isSameItem()) return savedItem
    openItem.pendingCreation = null
    rebaseDraft(savedItem, creation.data)
    // After a repeated request, the item contains the draft of the first attempt. Save the changes
    // that the user has made since then, too.
    return creation.data === draft ? savedItem : saveOpenItem()
  }

  async function updateItem(draft: Data, saved: SavedItem<Data>): Promise<SavedItem<Data>> {
    const isSameItem = createSameItemCheck()
    try {
      const savedItem = await mergeAndSaveItem(draft, saved)
      showItemInLists(savedItem)
      if (isSameItem()) rebaseDraft(savedItem, draft)
      return savedItem
    } catch (failure) {
      if (!isSameItem() || !isNotFoundError(failure)) throw failure
      removeFromItemLists(saved.id)
      updateAndStoreDraft({ draft: store.getState().draft, saved: null })
      throw new Error('This item was deleted. Save again to keep it as a new one.', {
        cause: failure,
      })
    }
  }

  async function mergeAndSaveItem(data: Data, previous: SavedItem<Data>): Promise<SavedItem<Data>> {
    const latest = await client.load(previous.id)
    const merged = mergeConcurrentChanges(data, previous.data, latest.data, fieldsSavedTogether)
    // If merging leaves nothing to save, an earlier save has worked although its response was lost.
    return sameJsonContent(merged, latest.data) ? latest : client.save(merged, createUuid(), latest)
  }

  return {
    store,
    async open(id) {
      const isCurrent = latestOpening.start()
      const item = await client.load(id)
      if (!isCurrent()) return false
      replaceOpenItem({ draft: item.data, saved: item })
      return true
    },
    start(data) {
      latestOpening.invalidate()
      replaceOpenItem({ draft: data, saved: null })
    },
    change(part) {
      const { draft, saved } = store.getState()
      if (!draft) return
      updateAndStoreDraft({
        draft: typeof part === 'function' ? part(draft) : { ...draft, ...part },
        saved,
      })
    },
    save() {
      // Run one save after the other, so that each one builds on the previous result.
      const saving = lastSave.then(saveOpenItem)
      lastSave = saving.catch(() => {})
      return saving
    },
    async refresh() {
      const isSameItem = createSameItemCheck()
      const id = store.getState().saved?.id
      if (!id) return
      const latest = await client.load(id)
      // Wait for a pending save. Until it has ended, changes by other users would be mistaken for
      // unsaved changes of this user.
      await lastSave
      const { saved } = store.getState()
      if (isSameItem() && saved && latest.revision > saved.revision) rebaseDraft(latest, saved.data)
    },
    async remove(item) {
      await removeWorkspaceItem({ ...item, kind }, scope, request)
      if (store.getState().saved?.id === item.id) replaceOpenItem({ draft: null, saved: null })
    },
    close() {
      latestOpening.invalidate()
      replaceOpenItem({ draft: null, saved: null })
    },
    recover() {
      const storedDraft = draftStorage.read()
      if (!storedDraft) return false
      const { pendingCreation, ...draftAndSaved } = storedDraft
      replaceOpenItem(draftAndSaved, pendingCreation)
      return true
    },
    createSameItemCheck,
  }
}
