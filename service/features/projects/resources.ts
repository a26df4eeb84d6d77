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
  item: number
  by: number
}

/** Files, brand kits and designs that members have shared with a project. */
export default function projectResources(world: World) {
  const facts = world.use(session)
  const known = world.use(projects)
  const library = world.use(files)
  const photo = library.all().find(({ content }) => content.type === 'image/png')
  const kits = world.use(items)
  const drawn = world.use(designs)
  /** A design is shared as a copy that people can comment on. */
  const { copies, inProject, share: shareDesign } = world.use(reviews)
  /** The brand kits and designs that can be shared. */
  const creatives = (kind: string) =>
    kind === 'brand'
      ? kits
          .all()
          .filter((item) => item.kind === 'brand')
          .map((kit) => brandOf(kit, library))
      : drawn.all().map(designOf)
  const shared: SharedItem[] = []
  /** Clients only see what is shared in their own projects. */
  const projectOf = (id: string) => {
    const project = known.get(id)
    if (facts.role === 'client' && !project.members.includes(facts.user.id))
      throw refuse(404, 'This project no longer exists.')
    return project
  }
  const sharedIn = (project: number): SharedItem[] => [
    ...shared.filter((it) => it.project === project),
    ...inProject(project).map(({ id }) => ({
      project,
      kind: 'design' as const,
      item: id,
      by: facts.user.id,
    })),
  ]

  const recordsOf = ({ kind, item, by }: SharedItem): object[] => {
    const can_remove = by === facts.user.id || facts.role === 'admin'
    if (kind === 'design') {
      const { id, design_id, revision } = copies.get(item)
      const design = drawn.find(design_id)
      return design ? [{ ...designOf(design), id, revision, can_remove }] : []
    }
    if (kind === 'brand') {
      const creative = creatives(kind).find(({ id }) => id === item)
      return creative ? [{ ...creative, can_remove }] : []
    }
    const file = library.find(item)
    if (!file) return []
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
  const share = (project: number, kind: Kind, item: number) => {
    const isShared =
      kind === 'design'
        ? inProject(project).some(({ design_id }) => design_id === item)
        : sharedIn(project).some((it) => it.kind === kind && it.item === item)
    if (isShared) throw refuse(409, `This ${kind} is already in the project.`)
    if (kind === 'design') {
      shareDesign(item, project)
      return
    }
    shared.push({ project, kind, item, by: facts.user.id })
  }

  world.on('GET /api/projects/:id/resources', ({ params }) => ({
    resources: sharedIn(projectOf(params.id).id).flatMap(recordsOf),
  }))
  world.on('POST /api/projects/:id/resources', ({ params, json }) => {
    const { kind = 'file', resource_id = 0 } = json<{ kind: Kind; resource_id: number }>()
    const project = projectOf(params.id)
    if (kind === 'file') library.get(resource_id)
    else if (!creatives(kind).some(({ id }) => id === resource_id))
      throw refuse(404, 'This item no longer exists.')
    share(project.id, kind, resource_id)
    return { success: true, message: `Shared with ${project.project_name}.`, issues: [] }
  })
  world.on('GET /api/projects/:id/resource-choices', ({ params, query }) => {
    projectOf(params.id)
    const kind = query.get('kind') ?? 'file'
    const offset = Number(query.get('offset')) || 0
    const items =
      kind === 'file'
        ? library.all().map(({ id, title, content }) => ({ id, name: title || content.name }))
        : creatives(kind).map(({ id, name, revision }) => ({ id, name, revision }))
    const found = items.filter(({ name }) => matchesSearch(query, name))
    return { items: found.slice(offset, offset + 30), more: found.length > offset + 30 }
  })
  const find = ({ id, kind, item }: Record<'id' | 'kind' | 'item', string>) => {
    const found = sharedIn(projectOf(id).id).find(
      (it) => it.kind === kind && it.item === Number(item),
    )
    if (!found) throw refuse(404, 'This item is no longer shared here.')
    return found
  }
  world.on('GET /api/projects/:id/resources/:kind/:item', ({ params }) => {
    const found = find(params)
    const [item] = recordsOf(found)
    const { project_name } = projectOf(params.id)
    return { ...item, project_name, can_review: found.kind === 'design' }
  })
  world.on('DELETE /api/projects/:id/resources/:kind/:item', ({ params }) => {
    const found = find(params)
    if (found.kind === 'design') copies.change(found.item, { revoked_at: new Date().toISOString() })
    else shared.splice(shared.indexOf(found), 1)
  })

  world.on('GET /api/projects/:id/files', ({ params }) => ({
    files: sharedIn(projectOf(params.id).id).flatMap(({ kind, item }) => {
      const file = kind === 'file' && library.find(item)
      if (!file) return []
      const { name, type, size } = file.content
      return [{ id: item, name, mime: type, size }]
    }),
  }))
  world.on('POST /api/projects/:id/files', ({ params, json }) => {
    share(projectOf(params.id).id, 'file', library.get(json()['file_id']).id)
  })

  const [first] = known.all()
  if (first && photo) share(first.id, 'file', photo.id)
  for (const { id, kind, name } of [...creatives('brand'), ...creatives('design')])
    if (first && ['Brightwater brand', 'Yard sign'].includes(name)) share(first.id, kind, id)
  return {
    share,
    filesIn: (project: number) =>
      sharedIn(project).flatMap(({ kind, item }) => (kind === 'file' ? item : [])),
  }
}

/** A brand kit as everybody in the project can read it. */
function brandOf({ id, name, revision, data }: StoredItem, library: Table<StoredFile>) {
  const kit = data as unknown as BrandKit
  const files = brandAssets(kit).flatMap(({ file_id, notes }) => {
    const file = library.find(file_id)
    return file ? [{ id: file.id, name: file.content.name, mime: file.content.type, notes }] : []
  })
  const { colors, heading_font, body_font, library: guide } = kit
  const snapshot = { colors, heading_font, body_font, ...guide, files }
  return { id, kind: 'brand' as const, name, revision, preview_url: null, snapshot }
}

const designOf = ({ id, revision, document }: StoredDesign) => ({
  id,
  kind: 'design' as const,
  name: document.title,
  revision,
  page: 1,
  preview_url: `/api/creatives/designs/${id}/thumbnail?revision=${revision}`,
})
