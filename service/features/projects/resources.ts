/*
 * Keeps track of what is shared with each project and answers the requests that list, add and
 * remove it. Files and brand kits are recorded in the `shared` list, while designs exist as copies
 * in the reviews feature; `getItemsSharedWithProject` joins the two, and the endpoints turn the
 * result into records for the app. Request handlers first pass the project id through
 * `getAccessibleProject`, so membership is decided in one place. At startup, a few sample items
 * are shared with the first project through the same function that the endpoints use.
 */
import { brandAssets, type BrandKit } from '../../../src/creatives/document/brand.ts'
import { matchesSearch } from '../../world/search.ts'
import { refuse, type Table, type World } from '../../world/world.ts'
import session from '../app/session.ts'
import designs, { type StoredDesign } from '../creatives/designs.ts'
import items, { type StoredItem } from '../creatives/items.ts'
import reviews from '../creatives/reviews.ts'
import files, { type StoredFile } from '../files/files.ts'
import projects from './projects.ts'

type Kind = 'file' | 'brand' | 'design'

interface SharedItem {
  project: number
  kind: Kind
  /**
   * Id of the file, brand kit or design copy. When a design is being shared, the id of the
   * original design is passed instead, and it only gets a copy with its own id afterwards.
   */
  item: number
  /**
   * Id of the user who shared the item. It decides who can remove it, besides administrators.
   */
  by: number
}

/** Endpoints for files, brand kits and designs that members have shared with a project. */
export default function projectResources(world: World) {
  const currentSession = world.use(session)
  const projectTable = world.use(projects)
  const storedFiles = world.use(files)
  // First PNG among the stored files, or undefined if there is none. It is only used for the
  // sample at the end of this function.
  const photo = storedFiles.all().find(({ content }) => content.type === 'image/png')
  const kits = world.use(items)
  const designTable = world.use(designs)
  /** Designs are shared with a project as copies that its members can comment on. */
  const { copies, getProjectCopies, shareWithProject: shareDesign } = world.use(reviews)
  /** Returns the brand kits or designs that can be shared with a project. */
  const getShareableBrandsOrDesigns = (kind: string) =>
    kind === 'brand'
      ? kits
          .all()
          .filter((item) => item.kind === 'brand')
          .map((kit) => toSharedBrand(kit, storedFiles))
      : designTable.all().map(toSharedDesign)
  // Contains files and brand kits only. `shareItemWithProject` returns before it gets here with a
  // design, because the copy is already the record of that.
  const shared: SharedItem[] = []
  /** Returns a project. Clients only have access to projects that they are a member of. */
  const getAccessibleProject = (id: string) => {
    const project = projectTable.get(id)
    // A client who isn't a member gets a 404 rather than a 403, so the answer reads as if the
    // project were gone.
    if (currentSession.role === 'client' && !project.members.includes(currentSession.user.id))
      throw refuse(404, 'This project no longer exists.')
    return project
  }
  // Files and brand kits are returned as the same objects that are in `shared`, which the DELETE
  // endpoint relies on to find their position. Designs get a new object on each call, with the
  // current user as `by`, so `can_remove` is true for them.
  const getItemsSharedWithProject = (project: number): SharedItem[] => [
    ...shared.filter((it) => it.project === project),
    ...getProjectCopies(project).map(({ id }) => ({
      project,
      kind: 'design' as const,
      item: id,
      by: currentSession.user.id,
    })),
  ]

  // Returns a list with one record, or an empty one if the shared thing can't be found anymore.
  // Callers use `flatMap`, so such items drop out of the response without an error.
  const toSharedItemRecords = ({ kind, item, by }: SharedItem): object[] => {
    const can_remove = by === currentSession.user.id || currentSession.role === 'admin'
    if (kind === 'design') {
      const { id, design_id, revision } = copies.get(item)
      const design = designTable.find(design_id)
      // `id` and `revision` come after the spread so that those of the copy replace those of the
      // original design. The app needs the id of the copy to open or remove the item later.
      return design ? [{ ...toSharedDesign(design), id, revision, can_remove }] : []
    }
    if (kind === 'brand') {
      const creative = getShareableBrandsOrDesigns(kind).find(({ id }) => id === item)
      return creative ? [{ ...creative, can_remove }] : []
    }
    const file = storedFiles.find(item)
    if (!file) return []
    // The title that was given to a file takes precedence over its file name. Only images get a
    // preview address; other types get null.
    const { type, size, name } = file.content
    return [
      {
        kind,
        id: item,
        name: file.title || name,
        mime: type,
        size,
        url: `/api/files/${item}/download`,
        preview_url: type.startsWith('image/') ? `/api/files/${item}/preview` : null,
        can_remove,
      },
    ]
  }
  // Shares something once per project, and refuses with a 409 if it is already there. It doesn't
  // check that the item exists or that the user may see the project, so callers have to do that
  // first.
  const shareItemWithProject = (project: number, kind: Kind, item: number) => {
    // Designs are compared by `design_id`, because their `item` is the id of the copy. If design 7
    // was shared as copy 31, the list contains 31, and looking for 7 in it would let the design be
    // shared twice.
    const isShared =
      kind === 'design'
        ? getProjectCopies(project).some(({ design_id }) => design_id === item)
        : getItemsSharedWithProject(project).some((it) => it.kind === kind && it.item === item)
    if (isShared) throw refuse(409, `This ${kind} is already in the project.`)
    if (kind === 'design') {
      shareDesign(item, project)
      return
    }
    shared.push({ project, kind, item, by: currentSession.user.id })
  }

  world.on('GET /api/projects/:id/resources', ({ params }) => ({
    resources: getItemsSharedWithProject(getAccessibleProject(params.id).id).flatMap(
      toSharedItemRecords,
    ),
  }))
  world.on('POST /api/projects/:id/resources', ({ params, json }) => {
    const { kind = 'file', resource_id = 0 } = json<{ kind: Kind; resource_id: number }>()
    const project = getAccessibleProject(params.id)
    if (kind === 'file') storedFiles.get(resource_id)
    else if (!getShareableBrandsOrDesigns(kind).some(({ id }) => id === resource_id))
      throw refuse(404, 'This item no longer exists.')
    shareItemWithProject(project.id, kind, resource_id)
    return { success: true, message: `Shared with ${project.project_name}.`, issues: [] }
  })
  world.on('GET /api/projects/:id/resource-choices', ({ params, query }) => {
    // Called for its access check only; the result isn't needed.
    getAccessibleProject(params.id)
    const kind = query.get('kind') ?? 'file'
    // A missing offset or one that isn't a number becomes 0, the first page.
    const offset = Number(query.get('offset')) || 0
    const items =
      kind === 'file'
        ? storedFiles.all().map(({ id, title, content }) => ({ id, name: title || content.name }))
        : getShareableBrandsOrDesigns(kind).map(({ id, name, revision }) => ({
            id,
            name,
            revision,
          }))
    // The search comes before the paging, so the offset counts matches and not all items.
    const matches = items.filter(({ name }) => matchesSearch(query, name))
    // Pages have 30 items. With 65 matches, offset 30 returns the next 30 and `more` is true,
    // since 65 > 60. Offset 60 returns the last 5, and `more` is false.
    return { items: matches.slice(offset, offset + 30), more: matches.length > offset + 30 }
  })
  // All three values come from the path as text, so `item` is converted before it is compared with
  // the numeric ids. For a design, it is the id of the copy.
  const getItemSharedWithProject = ({ id, kind, item }: Record<'id' | 'kind' | 'item', string>) => {
    const sharedItem = getItemsSharedWithProject(getAccessibleProject(id).id).find(
      (it) => it.kind === kind && it.item === Number(item),
    )
    if (!sharedItem) throw refuse(404, 'This item is no longer shared here.')
    return sharedItem
  }
  world.on('GET /api/projects/:id/resources/:kind/:item', ({ params }) => {
    const sharedItem = getItemSharedWithProject(params)
    const [item] = toSharedItemRecords(sharedItem)
    const { project_name } = getAccessibleProject(params.id)
    return { ...item, project_name, can_review: sharedItem.kind === 'design' }
  })
  world.on('DELETE /api/projects/:id/resources/:kind/:item', ({ params }) => {
    const sharedItem = getItemSharedWithProject(params)
    // The copy of a design is kept and marked with the time at which it was revoked. Other items
    // are taken out of `shared`, where `indexOf` finds the entry because it is the same object.
    if (sharedItem.kind === 'design')
      copies.change(sharedItem.item, { revoked_at: new Date().toISOString() })
    else shared.splice(shared.indexOf(sharedItem), 1)
  })

  world.on('GET /api/projects/:id/files', ({ params }) => ({
    files: getItemsSharedWithProject(getAccessibleProject(params.id).id).flatMap(
      ({ kind, item }) => {
        // `file` is false for other kinds and undefined for a file that no longer exists; both are
        // left out. The name here is the file name, not the title that the resources endpoint
        // prefers.
        const file = kind === 'file' && storedFiles.find(item)
        if (!file) return []
        const { name, type, size } = file.content
        return [{ id: item, name, mime: type, size }]
      },
    ),
  }))
  world.on('POST /api/projects/:id/files', ({ params, json }) => {
    shareItemWithProject(
      getAccessibleProject(params.id).id,
      'file',
      storedFiles.get(json()['file_id']).id,
    )
  })

  // The sample is shared once, when the world is set up. Without a project or a PNG file, the
  // matching part is skipped.
  const [first] = projectTable.all()
  if (first && photo) shareItemWithProject(first.id, 'file', photo.id)
  for (const { id, kind, name } of [
    ...getShareableBrandsOrDesigns('brand'),
    ...getShareableBrandsOrDesigns('design'),
  ])
    if (first && ['Brightwater brand', 'Yard sign'].includes(name))
      shareItemWithProject(first.id, kind, id)
  return {
    shareItem: shareItemWithProject,
    // Takes the id of a project without checking membership, so the caller has to know that the
    // user may see it. Brand kits and designs become empty lists, which `flatMap` removes.
    getFileIds: (projectId: number) =>
      getItemsSharedWithProject(projectId).flatMap(({ kind, item }) =>
        kind === 'file' ? item : [],
      ),
  }
}

/** Returns the parts of a brand kit that all members of a project can see. */
function toSharedBrand({ id, name, revision, data }: StoredItem, storedFiles: Table<StoredFile>) {
  const kit = data as unknown as BrandKit
  // Assets whose file was deleted are left out, so the snapshot can list fewer files than the
  // brand kit mentions.
  const files = brandAssets(kit).flatMap(({ file_id, notes }) => {
    const file = storedFiles.find(file_id)
    return file ? [{ id: file.id, name: file.content.name, mime: file.content.type, notes }] : []
  })
  const { colors, heading_font, body_font, library: guide } = kit
  // `files` comes last so that it replaces a field of the same name in the guide.
  const snapshot = { colors, heading_font, body_font, ...guide, files }
  return { id, kind: 'brand' as const, name, revision, preview_url: null, snapshot }
}

/**
 * The revision is part of the preview address, so a changed design gets a new address and a
 * browser doesn't show its cached older picture.
 */
const toSharedDesign = ({ id, revision, document }: StoredDesign) => ({
  id,
  kind: 'design' as const,
  name: document.title,
  revision,
  page: 1,
  preview_url: `/api/creatives/designs/${id}/thumbnail?revision=${revision}`,
})
