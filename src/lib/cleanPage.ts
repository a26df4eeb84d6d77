/**
 * Maximum number of times that a page is cleaned. Cleaned HTML can be parsed differently the next
 * time, so cleaning is repeated until nothing has to be removed.
 */
const MAX_PASSES = 20

/** The doctype decides how the rest is parsed. The frame that shows the page uses the same one. */
const DOCTYPE = '<!doctype html>'

/**
 * Removes unsafe parts from an untrusted page: calls `clean` with the parsed page until `clean`
 * returns false, because it found nothing more to remove. Returns an empty text if that never
 * happens.
 */
export function cleanPage(html: string, clean: (page: Document) => boolean): string {
  let markup = DOCTYPE + html
  for (let pass = 0; pass < MAX_PASSES; pass++) {
    const page = new DOMParser().parseFromString(markup, 'text/html')
    if (!clean(page)) return markup
    markup = DOCTYPE + page.documentElement.outerHTML
  }
  return ''
}
