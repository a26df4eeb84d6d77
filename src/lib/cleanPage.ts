/**
 * What is left of markup may be read differently the next time, so it is read until nothing has to go
 * any more. No honest page takes this many readings.
 */
const MAX_READINGS = 20

/** The words at the start decide how the rest is read: here as in the frame that shows the page. */
const DOCTYPE = '<!doctype html>'

/** A page from outside without what `clean` takes out of it; that answers whether there was any. */
export function cleanPage(html: string, clean: (page: Document) => boolean): string {
  let markup = DOCTYPE + html
  for (let reading = 0; reading < MAX_READINGS; reading++) {
    const page = new DOMParser().parseFromString(markup, 'text/html')
    if (!clean(page)) return markup
    markup = DOCTYPE + page.documentElement.outerHTML
  }
  return ''
}
