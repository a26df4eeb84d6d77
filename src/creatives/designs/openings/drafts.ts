import { uuid } from '../../../lib/ids.ts'
import { fieldsOf, idOf, isFields, textOf } from '../../../lib/read.ts'
import type { KeyValueStorage } from '../../../lib/storage.ts'
import { mapPages } from '../../document/pages.ts'
import { readCreativeDocument } from '../../document/readDesign.ts'
import type { CreativeDocument, DesignElement } from '../../document/records.ts'
import { claimDraft } from '../../claimDraft.ts'
import type { DesignSession, SavedDesign, SentDesign } from '../session/createDesignSession.ts'

/** Followed by the scope. */
export const DESIGN_DRAFT = 'qv_creatives_draft_v1_'

/** Unsaved work, as the browser keeps it. */
export interface DesignDraft {
  document: CreativeDocument
  /** The saved design that it is about. */
  saved: Pick<SavedDesign, 'id' | 'revision'> | null
  /** The save that makes it, where nobody knows whether it has. */
  unanswered: SentDesign | null
}

interface DraftPorts {
  store: KeyValueStorage
  key: string
  /** Whether the browser has taken the newest state. */
  onKept: (isKept: boolean) => void
}

/** A key in a text isn't worth a whole design written. */
const EVERY_MS = 300

/**
 * Keeps what is unsaved of the open design, and drops it with what lets go of that. The result writes
 * at once what still waits.
 */
export function keepDraft(design: DesignSession, { store, key, onKept }: DraftPorts): () => void {
  const isKeeper = claimDraft(key)
  let timer: ReturnType<typeof setTimeout> | undefined
  const stop = () => {
    clearTimeout(timer)
    timer = undefined
  }
  const write = () => {
    const isDue = timer !== undefined
    stop()
    const { document, saved, unanswered } = design.getState()
    if (isDue && document)
      onKept(store.write(key, serializeDesignDraft(document, saved, unanswered)))
  }
  design.subscribe((now, before) => {
    const isSame =
      now.document === before.document &&
      now.saved === before.saved &&
      now.unanswered === before.unanswered
    if ((isSame && now.dirty === before.dirty) || !isKeeper()) return
    if (now.document && now.dirty) {
      timer ??= setTimeout(write, EVERY_MS)
      return
    }
    if (!now.document && !before.document) return
    stop()
    store.remove(key)
    onKept(true)
  })
  return write
}

/** What pictures of My Files look like can be read again, and would fill the storage. */
export function serializeDesignDraft(
  document: CreativeDocument,
  saved: SavedDesign | null,
  unanswered: SentDesign | null = null,
) {
  const draft: DesignDraft = {
    document: withoutImages(document),
    saved: saved && { id: saved.id, revision: saved.revision },
    unanswered:
      saved || !unanswered ? null : { ...unanswered, document: withoutImages(unanswered.document) },
  }
  return JSON.stringify(draft)
}

const withoutImages = (document: CreativeDocument): CreativeDocument =>
  mapPages(document, (page) => ({ ...page, elements: page.elements.map(withoutImage) }))

function withoutImage(element: DesignElement): DesignElement {
  if (element.type !== 'image' || !idOf(element.file_id)) return element
  const { image: _, ...rest } = element
  return rest
}

export function readDesignDraft(store: KeyValueStorage, key: string): DesignDraft | null {
  const found = fieldsOf(store.readJson(key, isFields))
  const document = readCreativeDocument(found['document'])
  if (!document) return null
  const saved = fieldsOf(found['saved'])
  const id = idOf(saved['id'])
  const { document: sent, request } = fieldsOf(found['unanswered'])
  const unanswered = readCreativeDocument(sent)
  return {
    document,
    saved: id ? { id, revision: Number(saved['revision']) || 0 } : null,
    unanswered: unanswered && { document: unanswered, request: textOf(request) || uuid() },
  }
}
