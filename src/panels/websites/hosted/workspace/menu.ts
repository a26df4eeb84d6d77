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
  const sortedLinks = new Set<Link>()
  const addLinksAndTheirSublinks = (parentId: number | null) => {
    const level = links
      .filter(({ parent_id }) => (parent_id || null) === parentId)
      .toSorted((a, b) => a.sort_order - b.sort_order || a.id - b.id)
    for (const link of level)
      if (!sortedLinks.has(link)) {
        sortedLinks.add(link)
        addLinksAndTheirSublinks(link.id)
      }
  }
  addLinksAndTheirSublinks(null)
  return [...sortedLinks, ...links.filter((link) => !sortedLinks.has(link))]
}

/** Returns the link's ancestors, nearest first. Stops at a missing parent or at a cycle. */
function getAncestorLinks(links: readonly MenuLink[], link: MenuLink): MenuLink[] {
  const ancestors: MenuLink[] = []
  let next = findParentLink(links, link)
  while (next && next !== link && !ancestors.includes(next)) {
    ancestors.push(next)
    next = findParentLink(links, next)
  }
  return ancestors
}

const findParentLink = (links: readonly MenuLink[], { parent_id }: MenuLink) =>
  parent_id ? links.find(({ id }) => id === parent_id) : undefined

/** Returns how deep the link is nested in the menu. A missing parent counts as a level. */
export function menuDepth(links: readonly MenuLink[], link: MenuLink): number {
  const ancestors = getAncestorLinks(links, link)
  const topAncestor = ancestors.at(-1) ?? link
  return ancestors.length + (topAncestor.parent_id && !findParentLink(links, topAncestor) ? 1 : 0)
}

/**
 * Whether `link` can be moved below `other`, which must not be the link itself or one of its
 * sublinks.
 */
export const canBeParent = (links: readonly MenuLink[], link: MenuLink, other: MenuLink): boolean =>
  other.id !== link.id && !getAncestorLinks(links, other).some(({ id }) => id === link.id)

/** Returns the labels of a link and its parents, such as "Services / Roof repair". */
export const menuPath = (links: readonly MenuLink[], link: MenuLink): string =>
  [...getAncestorLinks(links, link).toReversed(), link]
    .map(({ label, title }) => label || title)
    .join(' / ')
