import { createUuid } from '../../lib/ids.ts'
import { parseNumericId, isObjectWithFields } from '../../lib/read.ts'
import { localStore } from '../../lib/storage.ts'
import { claimDraftOwnership } from '../claimDraftOwnership.ts'
import type { DraftStorage } from '../panel/defineTab.ts'
import { newImageBrief, readImageBrief, type ImageBrief, type ImageRequestRecord } from './brief.ts'

export interface ImageWork {
  brief: ImageBrief
  /** ID that all revisions of the same picture share. */
  session: string
  job: ImageRequestRecord | null
  /** File ID of the displayed picture. */
  preview: number | null
  dirty: boolean
}

export const buildNewImageWork = (): ImageWork => ({
  brief: newImageBrief(),
  session: createUuid(),
  job: null,
  preview: null,
  dirty: false,
})

const getImageWorkStorageKey = (scope: string) => `qv-image-studio:${scope}`

/**
 * Reads the picture settings that the user was working on from the browser's storage. A pending
 * request is included, unless it was never sent.
 */
export function readStoredImageWork(scope: string): ImageWork | null {
  const stored = localStore.readJson(getImageWorkStorageKey(scope), isObjectWithFields)
  const { brief, session, job, preview, dirty } = stored ?? {}
  if (!brief || typeof session !== 'string' || !session) return null
  const keptJob = isObjectWithFields(job) && job['status'] !== 'preparing' && job['id'] ? job : null
  return {
    brief: readImageBrief(brief),
    session,
    job: keptJob as ImageRequestRecord | null,
    preview: parseNumericId(preview),
    dirty: dirty === true,
  }
}

/**
 * Makes this instance of the panel the owner of the stored picture settings. Returns a function
 * that checks whether it still is, or whether another instance has claimed them.
 */
export const claimImageDraftOwnership = (scope: string) =>
  claimDraftOwnership(getImageWorkStorageKey(scope))

export const storeImageWorkInBrowser = (scope: string, work: ImageWork): boolean =>
  localStore.writeJson(getImageWorkStorageKey(scope), work)

/**
 * Returns whether a request for a picture has ended, so that it can't produce a picture anymore.
 */
export const hasImageRequestEnded = ({ status, needs_attention }: ImageRequestRecord): boolean =>
  status !== 'running' && status !== 'unknown' && !needs_attention

export const isImageRequestRunning = (
  request: ImageRequestRecord | null,
): request is ImageRequestRecord => request?.status === 'running' && !request.needs_attention

/**
 * Returns whether the outcome of a request for a picture is unknown, so that it may still produce
 * one.
 */
export const isImageRequestOutcomeUnknown = (request: ImageRequestRecord | null): boolean =>
  request !== null && !hasImageRequestEnded(request) && !isImageRequestRunning(request)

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
    claimImageDraftOwnership(scope)
    if (work.job && !hasImageRequestEnded(work.job))
      storeImageWorkInBrowser(scope, { ...work, brief: newImageBrief(), dirty: false })
    else localStore.remove(getImageWorkStorageKey(scope))
  },
}
