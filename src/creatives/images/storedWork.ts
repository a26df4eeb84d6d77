import { uuid } from '../../lib/ids.ts'
import { idOf, isFields } from '../../lib/read.ts'
import { localStore } from '../../lib/storage.ts'
import { claimDraft } from '../claimDraft.ts'
import type { KeptDraft } from '../panel/defineTab.ts'
import { newImageBrief, readBrief, type ImageBrief, type ImageRequestRecord } from './brief.ts'

export interface ImageWork {
  brief: ImageBrief
  /** The revisions of one picture belong together. */
  session: string
  job: ImageRequestRecord | null
  /** The file on view. */
  preview: number | null
  dirty: boolean
}

export const newWork = (): ImageWork => ({
  brief: newImageBrief(),
  session: uuid(),
  job: null,
  preview: null,
  dirty: false,
})

const keyOf = (scope: string) => `qv-image-studio:${scope}`

/** What was left here: a picture on its way is looked for again, one that was never ordered isn’t. */
export function readWork(scope: string): ImageWork | null {
  const stored = localStore.readJson(keyOf(scope), isFields)
  const { brief, session, job, preview, dirty } = stored ?? {}
  if (!brief || typeof session !== 'string' || !session) return null
  const kept = isFields(job) && job['status'] !== 'preparing' && job['id'] ? job : null
  return {
    brief: readBrief(brief),
    session,
    job: kept as ImageRequestRecord | null,
    preview: idOf(preview),
    dirty: dirty === true,
  }
}

/** Whoever opens the studio keeps it from then on, until it is given up: the result tells. */
export const claimWork = (scope: string) => claimDraft(keyOf(scope))

export const storeWork = (scope: string, work: ImageWork): boolean =>
  localStore.writeJson(keyOf(scope), work)

/** Nothing more will come of it. */
export const hasEnded = ({ status, needs_attention }: ImageRequestRecord): boolean =>
  status !== 'running' && status !== 'unknown' && !needs_attention

/** What is typed can be given up, an order that something may still come of can’t. */
export const typedBrief: KeptDraft = {
  isLasting: true,
  exists: (scope) => readWork(scope)?.dirty === true,
  discard(scope) {
    const work = readWork(scope)
    if (!work?.dirty) return
    claimWork(scope)
    if (work.job && !hasEnded(work.job))
      storeWork(scope, { ...work, brief: newImageBrief(), dirty: false })
    else localStore.remove(keyOf(scope))
  },
}
