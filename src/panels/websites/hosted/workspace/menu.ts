/** A link of a site's menu. */
export interface MenuLink {
  id: number
  label: string
  title: string
  /** The link that it stands below; null at the top. */
  parent_id: number | null
  sort_order: number
}

/** The links as visitors meet them, each followed by what stands below it. Strays come last. */
export function menuOrder<Link extends MenuLink>(links: readonly Link[]): Link[] {
  const found = new Set<Link>()
  const take = (parent: number | null) => {
    const level = links
      .filter(({ parent_id }) => (parent_id || null) === parent)
      .toSorted((a, b) => a.sort_order - b.sort_order || a.id - b.id)
    for (const link of level)
      if (!found.has(link)) {
        found.add(link)
        take(link.id)
      }
  }
  take(null)
  return [...found, ...links.filter((link) => !found.has(link))]
}

/** The links above one, nearest first, until they end, are missing or come again. */
function above(links: readonly MenuLink[], link: MenuLink): MenuLink[] {
  const way: MenuLink[] = []
  let next = parentOf(links, link)
  while (next && next !== link && !way.includes(next)) {
    way.push(next)
    next = parentOf(links, next)
  }
  return way
}

const parentOf = (links: readonly MenuLink[], { parent_id }: MenuLink) =>
  parent_id ? links.find(({ id }) => id === parent_id) : undefined

/** How deep it stands; a parent that is missing counts too. */
export function menuDepth(links: readonly MenuLink[], link: MenuLink): number {
  const way = above(links, link)
  const last = way.at(-1) ?? link
  return way.length + (last.parent_id && !parentOf(links, last) ? 1 : 0)
}

/** A link can't stand below itself, nor below anything that stands below it. */
export const canBeParent = (links: readonly MenuLink[], link: MenuLink, other: MenuLink): boolean =>
  other.id !== link.id && !above(links, other).some(({ id }) => id === link.id)

/** "Services / Roof repair" */
export const menuPath = (links: readonly MenuLink[], link: MenuLink): string =>
  [...above(links, link).toReversed(), link].map(({ label, title }) => label || title).join(' / ')
