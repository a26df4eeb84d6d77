import { cleanHtmlUntilStable } from '../../../lib/cleanHtmlUntilStable.ts'

/**
 * Elements that are removed from an untrusted page: embedded pages, elements that could load
 * another page, and those that could restore a link.
 */
const REMOVED =
  'meta[http-equiv], iframe, frame, object, embed, fencedframe, template, [attributeName$="href" i]'
const LINKS = ':is(a, area, math, math *)[*|href]'

/** Returns an HTML page with its text and pictures, but without links and embedded pages. */
export const removeLinksFromHtml = (html: string): string =>
  cleanHtmlUntilStable(html, removeLinksAndEmbeds)

function removeLinksAndEmbeds(page: Document): boolean {
  const removed = page.querySelectorAll(REMOVED)
  for (const element of removed) element.remove()
  const links = page.querySelectorAll(LINKS)
  for (const link of links)
    for (const { name } of [...link.attributes])
      if (/(^|:)href$/i.test(name)) link.removeAttribute(name)
  return removed.length + links.length > 0
}
