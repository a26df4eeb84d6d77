import type { PrototypeBrief } from './prototype.ts'
import { isPrintableSize, SIZE } from './prototype.ts'
import type { CadJob, CadModelFile } from './requests.ts'

/**
 * With `attention`, it isn't known whether the model was created. An administrator has to check this
 * before another model can be requested.
 */
const CAD_JOB_STATUS_LABELS: Readonly<Record<string, string>> = {
  queued: 'Model queued',
  running: 'Creating your model',
  completed: 'Model ready for review',
  needs_clarification: 'Needs your attention',
  partial: 'Files saved · attachment incomplete',
  conflict: 'Prototype changed',
  failed: 'Model did not complete',
  attention: 'Check this request',
}

export const getCadJobStatusLabel = ({ status }: CadJob): string =>
  CAD_JOB_STATUS_LABELS[status] ?? status

export const isCadJobActive = ({ status }: CadJob): boolean =>
  status === 'queued' || status === 'running'

/**
 * Returns whether the latest request to create a 3D model has ended without a model, so that the
 * user can try again.
 */
export const canRequestModelAgain = (latestJob: CadJob | undefined): boolean =>
  latestJob !== undefined &&
  !isCadJobActive(latestJob) &&
  !['completed', 'attention'].includes(latestJob.status)

/**
 * Returns the files of a requested 3D model that the user can download. Empty until the model has
 * been created. If its format is GLB, only the GLB file is included.
 */
export const getDownloadableFiles = ({ result }: CadJob): readonly CadModelFile[] =>
  result?.files.filter(({ kind }) => result.output_format !== 'glb' || kind === 'glb') ?? []

interface ModelRequestState {
  busy: boolean
  jobs: readonly CadJob[]
  /** Whether the prototype is saved. Only then can it have earlier requests for models. */
  isSaved: boolean
  areJobsKnown: boolean
  hasLoadingJobsFailed: boolean
  /** Whether the service can create 3D models. Null until it has responded. */
  isAvailable: boolean | null
  brief: PrototypeBrief
  threadId: number | null
}

/** Returns why no 3D model can be requested now, or null if it can. */
export function get3dModelRequestBlockReason(state: ModelRequestState): string | null {
  const blocking = state.jobs.find((job) => isCadJobActive(job) || job.status === 'attention')
  const { reference_file_id, reference_mode = 'match', target_height_mm } = state.brief
  if (state.busy) return 'Please wait for the current save, upload or request to finish.'
  if (blocking?.status === 'attention')
    return 'An earlier request has an unconfirmed result. Check My Files and have an administrator reconcile that request before starting another model.'
  if (blocking)
    return `Your model is ${blocking.status === 'queued' ? 'queued' : 'being created'}. Progress appears in this panel; another model cannot start until this request finishes.`
  if (state.isSaved && state.hasLoadingJobsFailed)
    return 'Model status could not be checked. Quorvin is trying again automatically; generation stays paused to avoid starting a duplicate request.'
  if (state.isSaved && !state.areJobsKnown) return 'Checking previous model requests…'
  if (state.isAvailable === false)
    return 'Image-to-3D generation needs administrator setup. You can still import models and download earlier versions.'
  if (!reference_file_id) return 'Choose the image to build in References & mockups first.'
  if (reference_mode !== 'match')
    return 'Create a concept image showing your changes first, then select Match this object closely.'
  if (!state.threadId)
    return 'Open a conversation for progress updates, then return here to create your STL.'
  if (!isPrintableSize(target_height_mm))
    return `Enter the whole object’s height above, between ${SIZE.min} and ${SIZE.max} mm.`
  return null
}
