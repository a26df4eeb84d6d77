import { BRAND } from './brand.ts'
import { isFound } from '../../world/search.ts'
import { refuse, type World } from '../../world/world.ts'
import files from '../files/files.ts'
import projects from './projects.ts'
import session from '../app/session.ts'

type Kind = 'file' | 'brand' | 'design'

interface SharedItem {
  project: number
  kind: Kind
  item: number
  by: number
}

/** Files, brand kits and designs that members have shared into a project. */
export default function projectResources(world: World) {
  const facts = world.use(session)
  const known = world.use(projects)
  const library = world.use(files)
  const photo = library.all().find(({ content }) => content.type === 'image/png')
  const creatives = [
    {
      id: world.nextId(),
      kind: 'brand' as const,
      name: 'Brightwater brand',
      revision: 3,
      preview_url: null,
      snapshot: { ...BRAND, files: photo ? [artworkOf(photo)] : [] },
    },
    {
      id: world.nextId(),
      kind: 'design' as const,
      name: 'Yard sign',
      revision: 2,
      page: 1,
      preview_url: photo ? `/api/files/${photo.id}/preview` : null,
    },
  ]
  const shared: SharedItem[] = []
  /** Clients see what is shared in their own projects. */
  const projectOf = (id: string) => {
    const project = known.get(id)
    if (facts.role === 'client' && !project.members.includes(facts.user.id))
      throw refuse(404, 'There is no such project.')
    return project
  }
  const sharedIn = (project: number) => shared.filter((it) => it.project === project)

  const describe = ({ kind, item, by }: SharedItem): object[] => {
    const can_remove = by === facts.user.id || facts.role === 'admin'
    if (kind !== 'file') {
      const creative = creatives.find(({ id }) => id === item)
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
    if (sharedIn(project).some((it) => it.kind === kind && it.item === item))
      throw refuse(409, `This ${kind} is in the project already.`)
    shared.push({ project, kind, item, by: facts.user.id })
  }

  world.on('GET /api/projects/:id/resources', ({ params }) => ({
    resources: sharedIn(projectOf(params.id).id).flatMap(describe),
  }))
  world.on('POST /api/projects/:id/resources', ({ params, json }) => {
    const { kind = 'file', resource_id = 0 } = json<{ kind: Kind; resource_id: number }>()
    const project = projectOf(params.id)
    if (kind === 'file') library.get(resource_id)
    else if (!creatives.some((it) => it.id === resource_id && it.kind === kind))
      throw refuse(404, 'This item is no longer there.')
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
        : creatives
            .filter((it) => it.kind === kind)
            .map(({ id, name, revision }) => ({ id, name, revision }))
    const found = items.filter(({ name }) => isFound(query, name))
    return { items: found.slice(offset, offset + 30), more: found.length > offset + 30 }
  })
  const find = ({ id, kind, item }: Record<'id' | 'kind' | 'item', string>) => {
    const place = shared.findIndex(
      (it) => it.project === projectOf(id).id && it.kind === kind && it.item === Number(item),
    )
    const found = shared[place]
    if (!found) throw refuse(404, 'This item is no longer shared here.')
    return { place, found }
  }
  world.on('GET /api/projects/:id/resources/:kind/:item', ({ params }) => {
    const [item] = describe(find(params).found)
    return { ...item, project_name: projectOf(params.id).project_name, can_review: false }
  })
  world.on('DELETE /api/projects/:id/resources/:kind/:item', ({ params }) => {
    shared.splice(find(params).place, 1)
    return { success: true }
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
    return { success: true }
  })

  const [first] = known.all()
  if (first && photo) share(first.id, 'file', photo.id)
  for (const { id, kind } of creatives) if (first && kind === 'brand') share(first.id, kind, id)
}

const artworkOf = ({ id, content }: { id: number; content: File }) => ({
  id,
  name: content.name,
  mime: content.type,
  notes: 'For letters and the website.',
})
