/*
 * Keeps the menu of a hosted site as a flat table of links, in which `parent_id` forms the levels.
 * Reading it returns all links with one hash for the whole menu, and a move has to send that hash
 * back.
 */
import { createHash } from 'node:crypto'
import { refuse, type World } from '../../world/world.ts'
import hostedWorkspace, { throwIfContentChanged } from './hostedWorkspace.ts'

interface MenuLink {
  id: number
  label: string
  /**
   * Null for a link at the top level.
   */
  parent_id: number | null
  sort_order: number
}

/** Endpoints for the navigation menu of a hosted site. It has two levels. */
export default function hostedMenu(world: World) {
  const { registerSection, registerChange } = world.use(hostedWorkspace)
  const links = world.table<MenuLink>({ item: 'link' })
  // The first name of each entry is the top link, the others go below it. Each group counts its
  // `sort_order` from 0.
  for (const [index, [label, ...below]] of MENU.entries()) {
    const { id } = links.add({ label, parent_id: null, sort_order: index })
    for (const [at, name] of below.entries())
      links.add({ label: name, parent_id: id, sort_order: at })
  }
  // Covers all links, so moving one makes the hash outdated for every other move as well.
  const getMenuHash = () => createHash('md5').update(JSON.stringify(links.all())).digest('hex')

  registerSection('navigation', () => ({
    items: links.all(),
    total: links.all().length,
    has_more: false,
    content_hash: getMenuHash(),
  }))
  registerChange<MenuLink & { expected_hash: string }>('navigation.move', (values) => {
    const { id, parent_id = null, sort_order = 0, expected_hash } = values
    const link = links.get(id)
    throwIfContentChanged(expected_hash, getMenuHash())
    // Walks from the new parent up to the top. If link 2 is under link 1, moving 1 under 2 visits
    // 2, then 1, and is refused. Such a circle would keep this loop from ever ending.
    for (let above = links.find(parent_id); above; above = links.find(above.parent_id))
      if (above.id === link.id) throw refuse(422, 'A link can’t go under itself.')
    links.change(link.id, { parent_id, sort_order })
    return {}
  })
  return links
}

const MENU: readonly [string, ...string[]][] = [
  ['Home'],
  ['After a storm', 'First steps', 'Your insurance', 'Emergency cover'],
  ['Finished roofs'],
  ['Contact', 'Find us'],
]
