import { createUuid } from '../../lib/ids.ts'
import { parseNumericId, isObjectWithFields } from '../../lib/read.ts'
import { localStore } from '../../lib/storage.ts'
import { claimDraftOwnership } from '../claimDraftOwnership.ts'
import type { DraftStorage } from '../panel/defineTab.ts'
import { getImageRequestPhase, type ImageRequestRecord } from './imageRequests.ts'
import { newImageBrief, readImageBrief, type ImageBrief } from './images.ts'

/** The picture that the user is working on. */
export interface ImageWork {
  brief: ImageBrief
  /** ID that all revisions of the same picture share. */
  sessionId: string
  /** The latest request to generate this picture. */
  request: ImageRequestRecord | null
  /** File ID of the displayed picture. */
  previewFileId: number | null
  dirty: boolean
}

export const buildNewImageWork = (): ImageWork => ({
  brief: newImageBrief(),
  sessionId: createUuid(),
  request: null,
  previewFileId: null,
  dirty: false,
})

const getImageWorkStorageKey = (scope: string) => `qv-image-studio:${scope}`

/**
 * Reads the picture that the user was working on from the browser's storage. A pending request is
 * included, unless it was never sent.
 */
export function readStoredImageWork(scope: string): ImageWork | null {
  const stored = localStore.readJson(getImageWorkStorageKey(scope), isObjectWithFields)
  const { brief, session, job, preview, dirty } = stored ?? {}
  if (!brief || typeof session !== 'string' || !session) return null
  // Older versions of this app also stored requests before they were sent, as "preparing".
  const wasRequestSent = isObjectWithFields(job) && job['id'] && job['status'] !== 'preparing'
  return {
    brief: readImageBrief(brief),
    sessionId: session,
    request: wasRequestSent ? (job as ImageRequestRecord) : null,
    previewFileId: parseNumericId(preview),
    dirty: dirty === true,
  }
}

/**
 * Makes this instance of the panel the owner of the stored work. Returns a function that checks
 * whether it still is, or whether another instance has claimed it.
 */
export const claimImageWorkOwnership = (scope: string) =>
  claimDraftOwnership(getImageWorkStorageKey(scope))

export const storeImageWorkInBrowser = (scope: string, work: ImageWork): boolean =>
  localStore.writeJson(getImageWorkStorageKey(scope), {
    // Users may have unsaved briefs under these names, so don't rename them.
    brief: work.brief,
    session: work.sessionId,
    job: work.request,
    preview: work.previewFileId,
    dirty: work.dirty,
  })

/**
 * The user's unsaved settings for a new picture. Discarding them keeps a pending request, because
 * it may still produce a picture.
 */
export const imageBriefDraft: DraftStorage = {
  isLasting: true,
  exists: (scope) => readStoredImageWork(scope)?.dirty === true,
  discard(scope) {
    const work = readStoredImageWork(scope)
    if (!work?.dirty) return
    // Prevent closed panels from storing the discarded brief again.
    claimImageWorkOwnership(scope)
    if (getImageRequestPhase(work.request) !== 'ended')
      storeImageWorkInBrowser(scope, { ...work, brief: newImageBrief(), dirty: false })
    else localStore.remove(getImageWorkStorageKey(scope))
  },
}
