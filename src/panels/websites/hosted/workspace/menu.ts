/** A link in a site's menu. */
export interface MenuLink {
  id: number
  label: string
  title: string
  /** The parent link. Null at the top level. */
  parent_id: number | null
  sort_order: number
}

/**
 * Sorts the links as visitors see them, each followed by its sublinks. Links without a valid parent
 * come last.
 */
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

/** The link's ancestors, nearest first. Stops at a missing parent or at a cycle. */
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

/** How deep the link is nested. A missing parent counts as a level. */
export function menuDepth(links: readonly MenuLink[], link: MenuLink): number {
  const way = above(links, link)
  const last = way.at(-1) ?? link
  return way.length + (last.parent_id && !parentOf(links, last) ? 1 : 0)
}

/**
 * Whether `link` can be moved below `other`, which must not be the link itself or one of its
 * sublinks.
 */
export const canBeParent = (links: readonly MenuLink[], link: MenuLink, other: MenuLink): boolean =>
  other.id !== link.id && !above(links, other).some(({ id }) => id === link.id)

/** "Services / Roof repair" */
export const menuPath = (links: readonly MenuLink[], link: MenuLink): string =>
  [...above(links, link).toReversed(), link].map(({ label, title }) => label || title).join(' / ')
