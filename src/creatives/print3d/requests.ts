import { pause } from '../../lib/pause.ts'
import {
  readAnyValue,
  toObjectOrEmpty,
  flag,
  id,
  list,
  optional,
  number,
  withDefault,
  object,
  text,
  type Read,
} from '../../lib/read.ts'
import { path } from '../../lib/urls.ts'
import { creativesApi, createSuccessCheck } from '../api.ts'
import { requestGeneratedFile } from '../generatedFiles.ts'
import { readReferencePolicy } from '../references/records.ts'
import { normalizeCadDocument, type Prototype } from './prototype.ts'
import type { CadPreviewMesh } from './viewer/triangles.ts'

const readMesh = object({
  stl_base64: optional(text),
  stl_file_id: optional(id),
  vertices: optional(list(list(number))),
  faces: optional(list(list(number))),
  proof: object({ triangles: number, bounds_mm: list(number) }),
})

const readPreview = object({
  mesh: optional(readMesh),
  preview_pending: flag,
  message: text,
  /** How long to wait before requesting the preview again, in seconds. */
  retry_after: optional(number),
})

const RETRY_SECONDS = { least: 5, usual: 15, most: 300 }

/**
 * Returns how many seconds to wait before requesting a preview again, if the service is too busy to
 * create one.
 */
export const getRetrySeconds = (requestedSeconds: number | null): number =>
  Math.min(
    RETRY_SECONDS.most,
    Math.max(RETRY_SECONDS.least, requestedSeconds || RETRY_SECONDS.usual),
  )

/**
 * Loads the 3D mesh that shows a prototype. If the service is too busy, `onWaiting` is called with
 * a message for the user.
 */
export async function loadPreviewMesh(
  prototypeData: object,
  onWaiting: (message: string) => void,
  signal: AbortSignal,
): Promise<CadPreviewMesh> {
  const body = {
    data: prototypeData,
    full_mesh: true,
    packed_mesh: true,
    wait_for_capacity: true,
  }
  for (;;) {
    const answer = await creativesApi('cad/preview', body, {
      takesLong: true,
      signal,
      isSuccess: createSuccessCheck('preview_pending'),
      read: readPreview,
    })
    if (!answer.preview_pending) {
      if (answer.mesh) return answer.mesh
      throw new Error(answer.message || 'No model preview is available.')
    }
    onWaiting(answer.message || 'Waiting for a preview slot…')
    await pause(1000 * getRetrySeconds(answer.retry_after), signal)
    signal.throwIfAborted()
  }
}

const readModelFile = object({
  /** What the file contains: "mesh", "source" or "glb". */
  kind: text,
  file_id: optional(id),
  format: text,
  /** Whether the file is offered as a download. */
  preferred: withDefault(flag, true),
})

export type CadModelFile = Read<typeof readModelFile>

const readJob = object({
  id,
  workspace_id: optional(id),
  status: text,
  message: text,
  revision: optional(number),
  events: list(readAnyValue),
  result: optional(
    object({ files: list(readModelFile), output_format: text, revision: optional(number) }),
  ),
})

/** A request to create a 3D model, with its status and result. */
export type CadJob = Read<typeof readJob>

const readJobs = object({
  jobs: list(readJob),
  generation_available: optional(flag),
})

export const loadModelJobs = (prototypeId: number, signal: AbortSignal) =>
  creativesApi(path`cad/${prototypeId}/jobs`, null, { signal, read: readJobs })

const readNewJob = object({ job: optional(readJob) })

export async function requestModelGeneration(body: object): Promise<CadJob> {
  const { job } = await creativesApi('cad/generate', body, {
    takesLong: true,
    isSuccess: createSuccessCheck('job'),
    read: readNewJob,
  })
  if (!job) throw new Error('No model request was confirmed. Retry to check the same request.')
  return job
}

const readVersion = object({
  revision: number,
  current: flag,
  title: text,
  mesh_file_id: optional(id),
  created_at: text,
  files: optional(list(readModelFile)),
})

export type CadVersion = Read<typeof readVersion> & { id: number }

const readVersions = object({ versions: list(readVersion), has_more: flag })

export async function loadPrototypeVersions(
  prototypeId: number,
  page: number,
  signal: AbortSignal,
) {
  const { versions, has_more } = await creativesApi(
    `${path`cad/${prototypeId}/versions`}?page=${page}`,
    null,
    { signal, read: readVersions },
  )
  return {
    // Lists need an ID for each item, and the revision number identifies a version.
    items: versions.map((version) => ({ ...version, id: version.revision })),
    hasMore: has_more,
  }
}

const readWholeVersion = object({ data: readAnyValue, files: optional(list(readModelFile)) })

export async function loadPrototypeVersion(
  prototypeId: number,
  revision: number,
  signal: AbortSignal,
) {
  const address = path`cad/${prototypeId}/versions/${revision}`
  const { data, files } = await creativesApi(address, null, { signal, read: readWholeVersion })
  return { data: normalizeCadDocument(toObjectOrEmpty(data)), files }
}

const readImportResult = object({
  models: optional(list(object({ entry: text, size: number }))),
  document: readAnyValue,
})

/**
 * Imports a 3D model from My Files. Returns a new prototype, or a list of models if the file is an
 * archive.
 */
export const importStored3dModel = (file_id: number, archiveEntry?: string) =>
  creativesApi(
    'cad/import',
    { file_id, ...(archiveEntry && { entry: archiveEntry }) },
    { takesLong: true, read: readImportResult },
  )

export const NO_BACKUP = 'Choose an editable Quorvin prototype JSON file.'

/**
 * Asks the service to check the backup of a prototype before it is restored. The prototype's links
 * to a company, a project and files are removed.
 */
export async function loadPrototypeFromBackup(document: unknown): Promise<Prototype> {
  const data = toObjectOrEmpty(document)
  if (data['schema'] !== 'qv_creative_cad_v1') throw new Error(NO_BACKUP)
  const unlinkedData = { ...data, company_id: null, project_id: null, references: [] }
  const answer = toObjectOrEmpty(
    await creativesApi('cad/preview', { data: unlinkedData }, { takesLong: true }),
  )
  return normalizeCadDocument(toObjectOrEmpty(answer['document'] ?? unlinkedData))
}

export type ExportFormat = 'stl' | 'obj' | 'json'

export interface ExportedModel {
  file: number
  format: ExportFormat
  /** What the service says about the exported file. It is shown to the user. */
  message: string
}

export async function export3dModel(body: {
  format: ExportFormat
  [name: string]: unknown
}): Promise<ExportedModel> {
  const exportedFile = await requestGeneratedFile(
    'cad/export',
    body,
    'No verified export was created.',
  )
  return { ...exportedFile, format: body.format }
}

export const generateConceptImage = async (body: object): Promise<number> =>
  (await requestGeneratedFile('media', body, NO_CONCEPT)).file

const NO_CONCEPT = 'No concept image was verified. Check My Files before retrying.'

const readOptions = object({ references: optional(readReferencePolicy) })

/** Loads the rules for files that can be attached to a prototype. */
export const loadReferenceFilePolicy = async (signal: AbortSignal) =>
  (await creativesApi('videos/options', null, { signal, read: readOptions })).references
