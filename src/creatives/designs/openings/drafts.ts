import { createUuid } from '../../../lib/ids.ts'
import {
  toObjectOrEmpty,
  parseNumericId,
  isObjectWithFields,
  toTextOrEmpty,
} from '../../../lib/read.ts'
import type { KeyValueStorage } from '../../../lib/storage.ts'
import { mapPages } from '../../document/pages.ts'
import { readCreativeDocument } from '../../document/readDesign.ts'
import type { CreativeDocument, DesignElement } from '../../document/records.ts'
import { claimDraftOwnership } from '../../claimDraftOwnership.ts'
import type { DesignSession } from '../session/createDesignSession.ts'
import type { SavedDesign, SaveRequest } from '../session/designState.ts'

/**
 * Prefix of the storage key for the unsaved changes of a design. It is followed by the scope, which
 * identifies the account and the user.
 */
export const DESIGN_DRAFT_KEY_PREFIX = 'qv_creatives_draft_v1_'

/** Unsaved changes to a design, as they are read from the browser's storage. */
export interface DesignDraft {
  document: CreativeDocument
  /** The saved design that was changed. Null for a new design. */
  saved: Pick<SavedDesign, 'id' | 'revision'> | null
  /**
   * The last request to create this design, if it got no response. It may or may not have reached the
   * service. Always null if the design already exists.
   */
  unansweredSave: SaveRequest | null
}

interface DraftOptions {
  store: KeyValueStorage
  /** Identifies the account and the user. */
  scope: string
  /**
   * Called after each change of the stored draft. `isStored` is false if the browser couldn't store
   * the draft.
   */
  onStored: (isStored: boolean) => void
}

/**
 * Delay before a change to the design is stored in the browser. Each write stores the whole design,
 * so all changes within this time are combined.
 */
const WRITE_DELAY_MS = 300

/** Changes to these values of the open design also change its stored draft. */
const DRAFT_FIELDS = ['document', 'saved', 'unansweredSave', 'dirty'] as const

/**
 * Stores the unsaved changes of the open design in the browser, and removes them when the design is
 * saved or discarded. Returns functions to access the stored draft.
 */
export function createAutosavedDesignDraft(
  design: DesignSession,
  { store, scope, onStored }: DraftOptions,
) {
  const key = DESIGN_DRAFT_KEY_PREFIX + scope
  const isOwner = claimDraftOwnership(key)
  let timer: ReturnType<typeof setTimeout> | undefined
  const cancelPendingDraftWrite = () => {
    clearTimeout(timer)
    timer = undefined
  }
  const writePendingChanges = () => {
    if (timer === undefined) return
    cancelPendingDraftWrite()
    const { document, saved, unansweredSave } = design.getState()
    if (document) onStored(store.write(key, serializeDesignDraft(document, saved, unansweredSave)))
  }
  const removeStoredDraft = () => {
    cancelPendingDraftWrite()
    store.remove(key)
    onStored(true)
  }
  design.subscribe((now, before) => {
    const hasDraftChanged = DRAFT_FIELDS.some((field) => now[field] !== before[field])
    if (!hasDraftChanged || !isOwner()) return
    // Until a design is opened, keep the draft from the last visit, so that it can be recovered.
    if (!now.document && !before.document) return
    if (now.document && now.dirty) timer ??= setTimeout(writePendingChanges, WRITE_DELAY_MS)
    else removeStoredDraft()
  })
  return {
    read: () => readDesignDraft(store, key),
    exists: () => store.read(key) !== null,
    /** Stores the latest changes immediately. */
    writePendingChanges,
  }
}

/**
 * Serializes a draft without the image data of pictures in My Files. That data can be loaded again,
 * and would take up too much of the browser's storage.
 */
export function serializeDesignDraft(
  document: CreativeDocument,
  saved: SavedDesign | null,
  unansweredSave: SaveRequest | null = null,
) {
  // Only a new design could be created twice after a reload.
  const unansweredCreation = saved ? null : unansweredSave
  return JSON.stringify({
    document: removeEmbeddedImageData(document),
    saved: saved && { id: saved.id, revision: saved.revision },
    unanswered: unansweredCreation && {
      document: removeEmbeddedImageData(unansweredCreation.document),
      request: unansweredCreation.requestId,
    },
  })
}

const removeEmbeddedImageData = (document: CreativeDocument): CreativeDocument =>
  mapPages(document, (page) => ({
    ...page,
    elements: page.elements.map(removeImageDataFromElement),
  }))

function removeImageDataFromElement(element: DesignElement): DesignElement {
  if (element.type !== 'image' || !parseNumericId(element.file_id)) return element
  const { image: _, ...rest } = element
  return rest
}

function readDesignDraft(store: KeyValueStorage, key: string): DesignDraft | null {
  const storedDraft = toObjectOrEmpty(store.readJson(key, isObjectWithFields))
  const document = readCreativeDocument(storedDraft['document'])
  if (!document) return null
  const saved = toObjectOrEmpty(storedDraft['saved'])
  const id = parseNumericId(saved['id'])
  const { document: sentDocument, request } = toObjectOrEmpty(storedDraft['unanswered'])
  const unansweredDocument = readCreativeDocument(sentDocument)
  return {
    document,
    saved: id ? { id, revision: Number(saved['revision']) || 0 } : null,
    unansweredSave: unansweredDocument && {
      document: unansweredDocument,
      requestId: toTextOrEmpty(request) || createUuid(),
    },
  }
}
