import { createHtmlSanitizer } from '../../../lib/markup.ts'
import { isWebAddress } from '../../../lib/urls.ts'

const splitAtSpaces = (text: string) => text.split(/\s+/)

const sanitizePostHtml = createHtmlSanitizer({
  tags: splitAtSpaces(
    `a abbr article aside b blockquote br caption cite code col colgroup dd del details div dl dt em
     figcaption figure footer h1 h2 h3 h4 h5 h6 header hr i img ins kbd li main mark ol p pre q s
     section small span strong sub summary sup table tbody td tfoot th thead time tr u ul`,
  ),
  attributes: splitAtSpaces(`alt colspan datetime height rowspan scope src start title width`),
  styles: [],
  tagsRemovedWithContent: splitAtSpaces(
    `audio base button canvas embed foreignobject form iframe input link math meta noscript object
     script select style svg template textarea video`,
  ),
})

/**
 * Sanitizes the HTML of a blog post for its preview. Removes scripts, frames and styles. Links open
 * in a new tab. Relative links would only work on the user's website, so only their text is kept.
 */
export function sanitizePreviewHtml(html: string): string {
  const template = document.createElement('template')
  template.innerHTML = sanitizePostHtml(html)
  const { content } = template
  for (const link of content.querySelectorAll('a')) {
    const address = link.getAttribute('href') ?? ''
    if (isWebAddress(address) || /^(mailto|tel):/i.test(address)) {
      link.target = '_blank'
      link.rel = 'noopener noreferrer'
    } else link.replaceWith(...link.childNodes)
  }
  for (const image of content.querySelectorAll('img')) {
    const address = image.getAttribute('src') ?? ''
    if (/^(https?:\/\/|data:image\/)/i.test(address)) {
      image.loading = 'lazy'
      image.referrerPolicy = 'no-referrer'
    } else image.replaceWith(image.alt)
  }
  return template.innerHTML
}
