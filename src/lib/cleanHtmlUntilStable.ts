/**
 * Maximum number of times that an untrusted page is cleaned. Cleaned HTML can be parsed differently
 * the next time, so cleaning is repeated until nothing has to be removed.
 */
const MAX_PASSES = 20

/**
 * Added to each page before cleaning. Browsers parse HTML differently depending on its doctype, so
 * the page is cleaned and displayed with the same one.
 */
const DOCTYPE = '<!doctype html>'

/**
 * Removes unsafe content from an untrusted page. Parses the page and calls `removeUnwantedContent`
 * again and again, until that returns false because there is nothing left to remove. Returns an
 * empty string if this takes more than `MAX_PASSES` attempts.
 */
export function cleanHtmlUntilStable(
  html: string,
  removeUnwantedContent: (page: Document) => boolean,
): string {
  let markup = DOCTYPE + html
  for (let pass = 0; pass < MAX_PASSES; pass++) {
    const page = new DOMParser().parseFromString(markup, 'text/html')
    if (!removeUnwantedContent(page)) return markup
    markup = DOCTYPE + page.documentElement.outerHTML
  }
  return ''
}
