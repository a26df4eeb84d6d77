import { createStore, type StoreApi } from 'zustand/vanilla'
import { isGone } from '../../lib/http.ts'
import { uuid } from '../../lib/ids.ts'
import { createLatest } from '../../lib/latest.ts'
import { fieldsOf, isFields } from '../../lib/read.ts'
import { isUnanswered } from '../../lib/retryIds.ts'
import { sameJsonContent } from '../../lib/sameJsonContent.ts'
import { sessionStore, type KeyValueStorage } from '../../lib/storage.ts'
import { creativesApi, isRetryable, type CreativesRequest } from '../api.ts'
import { claimDraft } from '../claimDraft.ts'
import { mergeChanges, type FieldGroups } from './mergeChanges.ts'
import { readItem, type CreativeWorkspaceItem, type ItemKind, type SavedItem } from './records.ts'
import { removeItem } from './removeItem.ts'
import { hideItem, showItem } from './shownItems.ts'

export interface ItemState<Data> {
  /** What is open, as it is typed; null while nothing is. */
  draft: Data | null
  /** The same as it was last read or saved; null for what the service doesn't have yet. */
  saved: SavedItem<Data> | null
  /** The draft says something else than what is saved. So does a new one from its start. */
  dirty: boolean
  /** False while the browser can't keep the unsaved draft: say so. */
  isDraftStored: boolean
}

export interface ItemEditor<Data> {
  /** For `useStore(editor.store, ({ draft }) => draft?.name)`: a field follows its own value. */
  store: StoreApi<ItemState<Data>>
  /** Takes the place of what is open, drafts included: ask first. False when something else was opened meanwhile. */
  open(id: number): Promise<boolean>
  /** Begins a new item, which isn't saved yet. */
  start(data: Data): void
  change(part: Partial<Data> | ((draft: Data) => Data)): void
  /**
   * Saves what was changed, over whatever the item has become meanwhile. What is typed during the
   * save stays, as unsaved.
   */
  save(): Promise<SavedItem<Data>>
  /** Takes over what has become of the open item; unsaved changes stay above it. */
  refresh(): Promise<void>
  /** Removes any item of this kind. The open one closes with it. */
  remove(item: Pick<CreativeWorkspaceItem, 'id' | 'revision'>): Promise<void>
  /** Closes what is open and gives its draft up. */
  close(): void
  /** Takes up the unsaved draft that the page was left with; tells whether there was one. */
  recover(): boolean
  /** For whatever comes late: whether the item that is open now still is by then. */
  createSameItemCheck(): () => boolean
}

interface ItemEditorOptions<Data> {
  kind: ItemKind
  /** Whose draft it is: that of `useStudio`. */
  scope: string
  /** Makes a stored record whole, whatever it lacks. */
  read: (data: object) => Data
  /** Fields that are saved together when one of them was changed: `[['colors', 'library.palette']]`. */
  groups?: FieldGroups
  /**
   * The item has changed beneath the draft, by a save or by somebody else. Earlier states that can
   * be brought back have to follow: `steps.map(rebase)`.
   */
  onNewer?: (rebase: (earlier: Data) => Data) => void
  /** What is said when the service answers with something that is none. */
  unreadableMessage?: string
  unsavedMessage?: string
  request?: CreativesRequest
  store?: KeyValueStorage
}

/** The request that makes the item, while nobody knows whether it has worked. */
interface Beginning<Data> {
  id: string
  data: Data
}

/** Where unsaved work of this kind is kept, followed by its scope. */
export const itemDraftKey = (kind: ItemKind): string => `qv_creative_${kind}_draft_`

/** The one item of its kind that is open in a studio: a brand kit, a 3D prototype, a video brief. */
export function createItemEditor<Data extends object>(
  options: ItemEditorOptions<Data>,
): ItemEditor<Data> {
  const { kind, scope, groups, request = creativesApi, store: storage = sessionStore } = options
  const { unreadableMessage = 'This item could not be opened. Please try again.' } = options
  const { unsavedMessage = 'The save could not be verified. Please try again.' } = options
  const draftKey = itemDraftKey(kind) + scope
  const isOwner = claimDraft(draftKey)
  const nothing: ItemState<Data> = { draft: null, saved: null, dirty: false, isDraftStored: true }
  const store = createStore(() => nothing)
  const openings = createLatest()
  let lastSave: Promise<unknown> = Promise.resolve()
  let beginning: Beginning<Data> | null = null
  /** Changes with each item that is opened: answers for another one come too late. */
  let subject = {}
  /** The browser has got unsaved work of it, which is there until "×" gives it up. */
  let isStored = false

  function set({ draft, saved }: Pick<ItemState<Data>, 'draft' | 'saved'>) {
    const dirty = draft !== null && !(saved && sameJsonContent(draft, saved.data))
    store.setState({
      draft,
      saved,
      dirty,
      isDraftStored: keep(dirty ? { doc: draft, saved } : null),
    })
  }

  function keep(unsavedWork: object | null): boolean {
    const isGivenUp = isStored && storage.read(draftKey) === null
    if (isGivenUp || !isOwner()) return true
    isStored = unsavedWork !== null
    if (unsavedWork) return storage.writeJson(draftKey, { ...unsavedWork, beginning })
    storage.remove(draftKey)
    return true
  }

  function show(
    draft: Data | null,
    saved: SavedItem<Data> | null,
    begun: Beginning<Data> | null = null,
  ) {
    subject = {}
    isStored = false
    beginning = begun
    set({ draft, saved })
  }

  function readSaved(answer: unknown, complaint: string): SavedItem<Data> {
    const item = readItem(answer)
    if (!item?.data || !item.revision || item.kind !== kind) throw new Error(complaint)
    return { ...item, data: options.read(item.data) }
  }

  const load = async (id: number) => readSaved(await request(`workspace/${id}`), unreadableMessage)

  async function write(data: Data, client_request_id: string, known?: SavedItem<Data>) {
    const { data: stored, ...answer } = fieldsOf(
      await request('workspace', {
        kind,
        data,
        client_request_id,
        ...(known && { id: known.id, expected_revision: known.revision }),
      }),
    )
    const written = { kind, data: isFields(stored) ? stored : data }
    // Its name may be a new one, which only the answer or what was written tells.
    return readSaved({ ...known, name: null, ...written, ...answer }, unsavedMessage)
  }

  /** After a lost answer only the same request can tell whether the item is there already. */
  async function create(first: Beginning<Data>): Promise<SavedItem<Data>> {
    beginning = first
    set(store.getState())
    try {
      return await write(first.data, first.id)
    } catch (failure) {
      if (beginning === first && (!isUnanswered(failure) || isRetryable(failure))) beginning = null
      throw failure
    }
  }

  async function update(data: Data, known: SavedItem<Data>): Promise<SavedItem<Data>> {
    const newest = await load(known.id)
    const merged = mergeChanges(data, known.data, newest.data, groups)
    // An earlier save has worked, although its answer was lost.
    return sameJsonContent(merged, newest.data) ? newest : write(merged, uuid(), newest)
  }

  /** `known` is what the draft was made from: what differs from it was typed, and stays. */
  function rebaseDraft(newest: SavedItem<Data>, known: Data) {
    const rebase = (data: Data) => mergeChanges(data, known, newest.data, groups)
    const { draft } = store.getState()
    set({ saved: newest, draft: draft && rebase(draft) })
    options.onNewer?.(rebase)
  }

  async function save(): Promise<SavedItem<Data>> {
    const mine = subject
    const { draft, saved, dirty } = store.getState()
    if (!draft) throw new Error('There’s nothing open to save.')
    if (saved && !dirty) return saved
    const first = beginning ?? { id: uuid(), data: draft }
    try {
      const stored = saved ? await update(draft, saved) : await create(first)
      showItem(stored)
      if (subject !== mine) return stored
      beginning = null
      rebaseDraft(stored, saved ? draft : first.data)
      // A repeated request has stored what was typed at its first time.
      return saved || first.data === draft ? stored : await save()
    } catch (failure) {
      if (!saved || subject !== mine || !isGone(failure)) throw failure
      hideItem(saved.id)
      set({ draft: store.getState().draft, saved: null })
      throw new Error('This has been deleted. Save again to keep it as a new one.', {
        cause: failure,
      })
    }
  }

  return {
    store,
    async open(id) {
      const isCurrent = openings.start()
      const item = await load(id)
      if (!isCurrent()) return false
      show(item.data, item)
      return true
    },
    start(data) {
      openings.invalidate()
      show(data, null)
    },
    change(part) {
      const { draft, saved } = store.getState()
      if (!draft) return
      set({ draft: typeof part === 'function' ? part(draft) : { ...draft, ...part }, saved })
    },
    save() {
      // One after the other: the second finds what the first has left.
      const saving = lastSave.then(save)
      lastSave = saving.catch(() => {})
      return saving
    },
    async refresh() {
      const mine = subject
      const id = store.getState().saved?.id
      if (!id) return
      const newest = await load(id)
      // Taken over during a save, it would count as typed.
      await lastSave
      const { saved } = store.getState()
      if (subject === mine && saved && newest.revision > saved.revision)
        rebaseDraft(newest, saved.data)
    },
    async remove(item) {
      await removeItem({ ...item, kind }, scope, request)
      if (store.getState().saved?.id === item.id) show(null, null)
    },
    close() {
      openings.invalidate()
      show(null, null)
    },
    recover() {
      const found = storage.readJson(draftKey, isStoredDraft<Data>)
      if (!found) return false
      const item = readItem(found.saved)
      const saved = item?.data ? { ...item, data: options.read(item.data) } : null
      show(options.read(found.doc), saved, found.beginning)
      return true
    },
    createSameItemCheck() {
      const mine = subject
      return () => subject === mine
    },
  }
}

interface StoredDraft<Data> {
  doc: object
  saved: unknown
  beginning: Beginning<Data> | null
}

const isStoredDraft = <Data>(value: unknown): value is StoredDraft<Data> =>
  isFields(value) && isFields(value['doc'])
