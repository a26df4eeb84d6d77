/*
 * Manages prototypes for 3D printing: it turns their data into triangle meshes for previews and
 * exports, imports STL files, and runs jobs that attach a model file to a prototype. A prototype's
 * geometry comes either from a stored mesh file or from a shape with parameters, and
 * `loadOrBuildPrototypeMesh` hides that difference from preview and export. A generation job
 * reports twice, at its start and at its end, both in the chat and in its own `events`, which the
 * updates endpoint reads. The sample data at the end uses the same helpers as the endpoints.
 */
import { randomUUID } from 'node:crypto'
import { unzipSync } from 'fflate'
import { newCadDocument, type Prototype } from '../../../src/creatives/print3d/prototype.ts'
import type { CadModelFile } from '../../../src/creatives/print3d/requests.ts'
import { dateTimeFromNow } from '../../company/dates.ts'
import { paginate } from '../../world/paging.ts'
import { refuse, type World } from '../../world/world.ts'
import conversations from '../chat/conversations.ts'
import files from '../files/files.ts'
import items, { type StoredItem } from './items.ts'
import media from './media.ts'
import {
  getSolidDimensions,
  readStl,
  scaleSolid,
  createSolid,
  createVentModel,
  encodeSolidAsObj,
  encodeSolidAsStl,
  type Solid,
} from './solids.ts'
import { postResultInChat } from './postResultInChat.ts'

/**
 * `revision` is the prototype's revision when the job started, while `result.revision` is the one
 * that the finished model created. `result` stays null while the job is running and after a
 * failure.
 */
interface Job {
  id: number
  workspace_id: number
  status: string
  message: string
  revision: number
  events: ReturnType<typeof postResultInChat>[]
  result: { files: CadModelFile[]; output_format: string; revision: number } | null
}

/**
 * One type covers the bodies of several endpoints, and each endpoint reads only the fields that it
 * needs.
 */
interface Order {
  workspace_id: number
  expected_revision: number
  thread_id: number
  format: string
  file_id: number
  entry: string
  data: Prototype
  full_mesh: boolean
}

const MODEL_MS = 10_000
const MM_PER_INCH = 25.4
const SIDES = { draft: 48, high: 192 }

/**
 * Endpoints for prototypes that users can print in 3D. To see how the app handles problems, write
 * "demo fail" into the description, or "demo wait" into the notes.
 */
export default function prints(world: World) {
  const prototypes = world.use(items)
  const storedFiles = world.use(files)
  const chats = world.use(conversations)
  const { pictures } = world.use(media)
  // New jobs have higher ids, so this order puts the latest job first.
  const jobs = world.table<Job>({ item: 'request', sort: (one, other) => other.id - one.id })

  const storePrototypeFile = (
    name: string,
    content: BlobPart,
    type = 'model/stl',
    createdDaysFromNow = 0,
  ) =>
    storedFiles.add({
      content: new File([content], name, { type }),
      origin: 'outputs',
      created_at: dateTimeFromNow(createdDaysFromNow),
    }).id
  // The store also holds items of other kinds, so an id that exists can still be refused here.
  // Leaving out `revision` reads the item without comparing revisions.
  const getPrototype = (id: unknown, revision?: unknown): StoredItem & { data: Prototype } => {
    const item =
      revision === undefined ? prototypes.get(id) : prototypes.getAtRevision(id, revision)
    if (item.kind !== 'cad') throw refuse(404, 'This prototype no longer exists.')
    return item as unknown as StoredItem & { data: Prototype }
  }

  /** Returns the triangles of a 3D prototype's surface. Their coordinates are in millimeters. */
  const loadOrBuildPrototypeMesh = async ({
    mesh_file_id,
    units,
    shape,
    parameters,
    design_brief,
  }: Prototype) => {
    const unit = units === 'in' ? MM_PER_INCH : 1
    // A mesh file takes precedence: `shape` and `parameters` are then ignored.
    if (mesh_file_id) {
      const { content } = storedFiles.get(mesh_file_id)
      const stored = readStl(Buffer.from(await content.arrayBuffer()))
      if (!stored) throw refuse(422, 'This file isn’t a binary STL.')
      const solid = scaleSolid(stored, unit)
      const { scale_height_mm: height } = design_brief
      // A requested height scales the whole model evenly: a solid that is 50 mm high and should be
      // 120 mm is enlarged by 2.4 in every direction. `|| 1` prevents a division by zero if the
      // mesh is flat.
      return height ? scaleSolid(solid, height / (getSolidDimensions(solid)[2] || 1)) : solid
    }
    // A shape without a wall counts as having a wall of 0, which passes the thickness check below.
    const { wall = 0, ...sizes } = parameters
    // The negated comparison also catches NaN and undefined, which `size <= 0` would let through.
    if (Object.values(parameters).some((size) => !(size > 0)))
      throw refuse(422, 'Every size must be larger than 0.')
    // Two walls have to fit into each horizontal size with space between them. With a depth of 25,
    // a wall of 4 takes up 8 and passes, while 12.5 fills the depth and is refused. Sizes that the
    // shape doesn't have are skipped. Both values are in the prototype's own unit, so this works
    // before the conversion.
    if (
      [sizes['diameter'], sizes['width'], sizes['depth']].some((size) => size && 2 * wall >= size)
    )
      throw refuse(422, 'The wall is too thick for this size.')
    return scaleSolid(createSolid(shape, parameters), unit)
  }
  const getSolidMeasurements = (solid: Solid) => ({
    triangles: solid.length,
    bounds_mm: getSolidDimensions(solid),
  })

  // Contains the serialized data of previews that have already been told to wait. The same
  // document waits only once, but any edit gives it a new key and makes it wait again.
  const waited = new Set<string>()
  world.on('POST /api/creatives/cad/preview', async ({ json }) => {
    const { data, full_mesh } = json<Order>()
    if (data?.schema !== 'qv_creative_cad_v1') throw refuse(422, 'This document can’t be read.')
    // Without `full_mesh`, the document goes back as it came, and its sizes aren't checked.
    if (!full_mesh) return { document: data }
    const key = JSON.stringify(data)
    if (/demo wait/i.test(data.notes ?? '') && !waited.has(key)) {
      waited.add(key)
      return { preview_pending: true, message: 'Waiting for other models…', retry_after: 5 }
    }
    const solid = await loadOrBuildPrototypeMesh(data)
    return {
      mesh: {
        stl_base64: encodeSolidAsStl(solid).toString('base64'),
        proof: getSolidMeasurements(solid),
      },
    }
  })
  world.on('POST /api/creatives/cad/import', async ({ json }) => {
    const { file_id, entry } = json<Order>()
    const { content } = storedFiles.get(file_id)
    let bytes = Buffer.from(await content.arrayBuffer())
    let { name } = content
    if (/\.json$/i.test(name)) return { document: JSON.parse(bytes.toString()) as object }
    if (/\.zip$/i.test(name)) {
      const models = Object.entries(unzipSync(bytes)).filter(([path]) => /\.stl$/i.test(path))
      if (models.length === 0) throw refuse(422, 'There’s no STL in this archive.')
      // Unless `entry` names one of the models exactly, the answer is a list to choose from, even
      // if the archive holds a single model. The client can then repeat the request with an
      // `entry`.
      const selectedModel = models.find(([path]) => path === entry)
      if (!selectedModel)
        return {
          file_id,
          models: models.map(([path, model]) => ({ entry: path, size: model.length })),
        }
      // From here on, the chosen model is handled like an STL that was uploaded directly.
      name = selectedModel[0]
      bytes = Buffer.from(selectedModel[1])
    }
    if (!readStl(bytes)) throw refuse(422, 'This file isn’t a binary STL.')
    // Removes the folders and the extension, so "parts/Cap.STL" becomes "Cap". The `g` flag is
    // needed for both replacements to happen.
    const title = name.replace(/^.*\/|\.stl$/gi, '')
    // This has to test `content.name`, because `name` may already be that of the model inside the
    // archive. A model from an archive needs a file of its own, while a plain STL keeps the
    // uploaded one.
    const mesh_file_id = /\.zip$/i.test(content.name)
      ? storePrototypeFile(`${title}.stl`, bytes)
      : file_id
    return { document: { ...newCadDocument(), title, mesh_file_id } }
  })
  world.on('POST /api/creatives/cad/export', async ({ json }) => {
    const { workspace_id, expected_revision, format = 'stl' } = json<Order>()
    const { data, name } = getPrototype(workspace_id, expected_revision)
    // JSON is returned before the mesh is built, so a prototype whose sizes would be refused can
    // still be exported in that format.
    const createPrototypeExportContent = async () => {
      if (format === 'json') return JSON.stringify(data, null, 2)
      const solid = await loadOrBuildPrototypeMesh(data)
      return format === 'obj' ? encodeSolidAsObj(solid) : encodeSolidAsStl(solid)
    }
    // An STL isn't in this table. Its type is undefined, which makes `storePrototypeFile` use its
    // default.
    const type = { json: 'application/json', obj: 'model/obj' }[format]
    return {
      success: true,
      file_id: storePrototypeFile(`${name}.${format}`, await createPrototypeExportContent(), type),
      response: `Your ${format.toUpperCase()} is ready. It’s in My Files, too.`,
    }
  })

  // The picture isn't evaluated: the result is a vent model whatever the picture shows. Only the
  // height, 100 if none is given, and the mesh quality affect it.
  const createCadModelFiles = (item: { data: Prototype }, days = 0): CadModelFile[] => {
    const { mesh_quality = 'draft', target_height_mm } = item.data.design_brief
    const stl = encodeSolidAsStl(createVentModel(target_height_mm ?? 100, SIDES[mesh_quality]))
    const file_id = storePrototypeFile(`${item.data.title}.stl`, stl, 'model/stl', days)
    return [{ kind: 'mesh', file_id, format: 'stl', preferred: true }]
  }
  // The unit must change along with the file. If the data still said inches,
  // `loadOrBuildPrototypeMesh` would enlarge the new mesh by 25.4. An empty list of files clears
  // the mesh.
  const getPrototypeDataWithModelFile = (data: Prototype, [model]: readonly CadModelFile[]) => ({
    data: { ...data, units: 'mm', mesh_file_id: model?.file_id ?? null },
  })

  world.on('POST /api/creatives/cad/generate', ({ json }) => {
    const { workspace_id, expected_revision, thread_id } = json<Order>()
    const item = getPrototype(workspace_id, expected_revision)
    const { reference_file_id, description = '' } = item.data.design_brief
    if (!reference_file_id) throw refuse(422, 'Choose the picture first.')
    const thread = chats.threads.find(thread_id)?.id
    if (!thread) throw refuse(422, 'Open a conversation first.')
    // Allows one running job per prototype, since each job writes its own mesh file into the data.
    if (jobs.all().some((job) => job.workspace_id === item.id && job.status === 'running'))
      throw refuse(409, 'A model of this prototype is still being created.')
    // Both messages of the job share this id. Without it, `postResultInChat` would create a new
    // one for each message.
    const operation_uuid = randomUUID()
    const postStatusInChat = (response: string, status: string) =>
      postResultInChat(chats, thread, { response, status, operation_uuid })
    const job = jobs.add({
      workspace_id: item.id,
      status: 'running',
      message: 'Quorvin is building the model’s surface from your picture.',
      revision: item.revision,
      events: [postStatusInChat(`I’m creating a model of “${item.name}”.`, 'running')],
      result: null,
    })
    world.job(MODEL_MS, () => {
      // The prototype is read again because it may have been edited or deleted since the job
      // began. The new model is merged into the present data, so edits survive, and a deleted
      // prototype makes the job fail. The description, however, is the one from the start.
      const now = prototypes.find(item.id) as (StoredItem & { data: Prototype }) | undefined
      const hasFailed = !now || /demo fail/i.test(description)
      const made = hasFailed ? [] : createCadModelFiles(now)
      // The prototype is changed before the job is, because the job's result reports the revision
      // that this change returns.
      const revision = hasFailed
        ? item.revision
        : prototypes.change(item.id, getPrototypeDataWithModelFile(now.data, made)).revision
      jobs.change(job.id, {
        status: hasFailed ? 'failed' : 'completed',
        message: hasFailed
          ? 'The picture shows only part of the object. Choose one that shows all of it.'
          : 'Check it from all sides before you print it.',
        events: [
          ...job.events,
          hasFailed
            ? postStatusInChat(`The model of “${item.name}” couldn’t be completed.`, 'failed')
            : postStatusInChat(`The model of “${item.name}” is ready for review.`, 'completed'),
        ],
        result: hasFailed
          ? null
          : { files: made, output_format: item.data.design_brief.output_format ?? 'stl', revision },
      })
    })
    return { job }
  })
  world.on('GET /api/creatives/cad/:id/jobs', ({ params }) => {
    const { id } = getPrototype(params.id)
    return {
      jobs: jobs.all().filter((job) => job.workspace_id === id),
      generation_available: true,
    }
  })
  world.on('GET /api/creatives/cad/updates', ({ query }) => {
    // A missing parameter becomes 0, since `Number(null)` is 0. Without `after_id`, the thread's
    // events are therefore returned from the beginning.
    const [thread, after] = ['thread_id', 'after_id'].map((name) => Number(query.get(name)))
    const events = jobs.all().flatMap(({ events }) => events)
    // The jobs are sorted from new to old, so their events have to be put back into the order in
    // which the messages were written.
    return {
      events: events
        .filter((event) => event.thread_id === thread && event.message_id > (after ?? 0))
        .toSorted((one, other) => one.message_id - other.message_id),
      has_more: false,
      active: jobs
        .all()
        .some((job) => job.status === 'running' && job.events[0]?.thread_id === thread),
    }
  })

  // The present state comes first, followed by the earlier ones in reverse. `toReversed` returns a
  // copy, so the stored history keeps its order. `files` is missing if a version has no mesh, and
  // empty if its mesh file can't be found.
  const getPrototypeVersions = ({ revision, data, updated_at, earlier = [] }: StoredItem) =>
    [{ revision, data, updated_at }, ...earlier.toReversed()].map((version) => {
      const prototype = version.data as unknown as Prototype
      const mesh = storedFiles.find(prototype.mesh_file_id)
      return {
        revision: version.revision,
        current: version.revision === revision,
        title: prototype.title,
        mesh_file_id: prototype.mesh_file_id ?? null,
        created_at: version.updated_at,
        data: prototype,
        ...(prototype.mesh_file_id && {
          files: mesh ? [{ kind: 'mesh', file_id: mesh.id, format: 'stl' }] : [],
        }),
      }
    })
  world.on('GET /api/creatives/cad/:id/versions', ({ params, query }) => {
    const { rows, pagination } = paginate(getPrototypeVersions(getPrototype(params.id)), query, 10)
    // The list leaves out the data of each version; the endpoint for a single version includes it.
    return {
      versions: rows.map(({ data: _, ...version }) => version),
      has_more: pagination.current_page < pagination.last_page,
    }
  })
  world.on('GET /api/creatives/cad/:id/versions/:revision', ({ params }) => {
    // The parameter is text, so it is converted before the comparison. Anything that isn't a
    // number becomes NaN, matches no revision and ends in the 404.
    const found = getPrototypeVersions(getPrototype(params.id)).find(
      ({ revision }) => revision === Number(params.revision),
    )
    if (!found) throw refuse(404, 'This version no longer exists.')
    return found
  })

  const addPrototype = (data: Prototype, dayOffset: number) => {
    const written = {
      kind: 'cad' as const,
      name: data.title,
      updated_at: dateTimeFromNow(dayOffset),
    }
    return prototypes.add({ ...written, data: { ...data } })
  }
  const bracket = newCadDocument('bracket')
  addPrototype(
    {
      ...bracket,
      title: 'Gutter bracket',
      parameters: { width: 62, depth: 25, height: 80, wall: 4 },
      notes: 'Measured at 12 Harbor Street. Two screws of 5 mm.',
      design_brief: {
        model_mode: 'simple',
        purpose: 'Holds the gutter until the new one arrives.',
      },
    },
    -20,
  )
  const createSamplePrototype = (title: string, description: string): Prototype => ({
    ...newCadDocument(),
    title,
    references: [{ file_id: pictures.house, notes: 'The vent on the ridge.' }],
    design_brief: {
      ...newCadDocument().design_brief,
      description,
      reference_file_id: pictures.house,
      target_height_mm: 120,
    },
  })
  const vent = addPrototype(
    createSamplePrototype('Ridge vent', 'A vent cap for the ridge of a slate roof.'),
    -9,
  )
  // Adding the item and then changing it twice gives this sample a history of versions.
  const data = vent.data as unknown as Prototype
  prototypes.change(
    vent.id,
    getPrototypeDataWithModelFile(data, createCadModelFiles({ data }, -303)),
  )
  // The data is read again on purpose: the constant `data` dates from before the model was
  // attached, and spreading it here would remove the mesh file.
  prototypes.change(vent.id, {
    data: { ...prototypes.get(vent.id).data, notes: 'Prints in one piece.' },
  })
  const finial = addPrototype(
    createSamplePrototype('Gable finial', 'A finial like the old one. Demo fail.'),
    -5,
  )
  // This failed job has no events, so it appears in the prototype's list of jobs but adds nothing
  // to a conversation's updates. The description contains "Demo fail", so another attempt fails
  // too.
  jobs.add({
    workspace_id: finial.id,
    status: 'failed',
    message: 'The picture shows only part of the object. Choose one that shows all of it.',
    revision: 1,
    events: [],
    result: null,
  })
}
