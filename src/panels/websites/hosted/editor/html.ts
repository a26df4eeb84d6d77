import { createSanitizer } from '../../../../lib/markup.ts'
import { isSafeLinkHref, resolveAssetUrl } from '../../../../lib/urls.ts'

// All markup is read as a fragment: nothing in a template loads or runs, and a style at its beginning
// stays where it is.

const words = (list: string) => list.split(/\s+/)

/** What is text to whoever writes it. */
const TEXT = words(
  `a abbr address article aside b bdi bdo big blockquote br caption center cite code col colgroup dd
   del details dfn div dl dt em figcaption figure font footer h1 h2 h3 h4 h5 h6 header hgroup hr i img
   ins kbd li main mark nav ol p picture pre q rp rt ruby s samp section small span strike strong sub
   summary sup table tbody td tfoot th thead time tr tt u ul var wbr`,
)
/** They run, or turn all other addresses of a page. */
const HARMFUL = ['script', 'base', 'meta']
/** There is nothing to see of them. */
const UNSEEN = ['style', 'link', 'template', 'noscript', 'source', 'title', 'head']
const STAND_INS: Readonly<Record<string, string>> = {
  iframe: 'Embedded page',
  form: 'Form',
  video: 'Video',
  audio: 'Sound',
  svg: 'Drawing',
}

/** Where a stand-in holds the markup that it stands for. */
const KEPT = 'data-site-kept'
/** Where an element holds itself as the site has it, with its classes and styles. */
const ITSELF = 'data-site-self'

const SHOWN = words('alt colspan rowspan start src width height')

const clean = createSanitizer({
  tags: TEXT,
  attributes: [...SHOWN, 'hidden', 'contenteditable', 'referrerpolicy'],
  styles: [],
  dropped: HARMFUL,
  data: true,
  // Their paths are those of the site.
  isLink: isSafeLinkHref,
})

/**
 * A text of a site as it can be shown and typed in. Nothing of it runs or has a say in how the app
 * looks: what isn't text has a stand-in, and `savedHtml` gives back what the site had.
 */
export function shownHtml(html: string, siteUrl: string): string {
  const { template, content } = read(html)
  for (const element of content.querySelectorAll('*')) {
    const name = element.localName
    if (HARMFUL.includes(name)) element.remove()
    else if (TEXT.includes(name)) prepareForEditing(element, siteUrl)
    else element.replaceWith(placeholderFor(element))
  }
  return clean(template.innerHTML)
}

/** The way back from what `shownHtml` made, after somebody has typed in it. */
export function savedHtml(shown: string): string {
  const { template, content } = read(shown)
  const ids = new Set<string>()
  for (const element of content.querySelectorAll('*')) {
    const kept = element.getAttribute(KEPT)
    if (kept !== null) element.replaceWith(read(decode(kept)).content)
    else restoreOriginal(element, ids)
  }
  const hasText = content.textContent.trim() !== ''
  return hasText || content.querySelector(':not(p, br, div)') ? template.innerHTML : ''
}

function prepareForEditing(element: Element, siteUrl: string) {
  const picture = element.getAttribute('src')
  for (const { name, value } of [...element.attributes]) {
    const isUnsafe =
      /^on|^srcdoc$/i.test(name) ||
      (name === 'href' && !isSafeLinkHref(value)) ||
      (name === 'src' && !resolveAssetUrl(value))
    if (isUnsafe) element.removeAttribute(name)
  }
  const itself = element.attributes.length > 0 && element.cloneNode(false)
  for (const { name } of [...element.attributes])
    if (!SHOWN.includes(name) && name !== 'href') element.removeAttribute(name)
  if (picture !== null && element.hasAttribute('src')) {
    element.setAttribute('src', absoluteAddress(picture, siteUrl))
    element.setAttribute('referrerpolicy', 'no-referrer')
  }
  if (itself) element.setAttribute(ITSELF, encode((itself as Element).outerHTML))
}

function restoreOriginal(element: Element, ids: Set<string>) {
  const before = itself(element.getAttribute(ITSELF) ?? '')
  element.removeAttribute(ITSELF)
  // The browser writes how things look here into what it moves.
  element.removeAttribute('style')
  if (before?.localName !== element.localName) return
  const address = element.getAttribute('href')
  if (address !== null) before.setAttribute('href', address)
  // A paragraph that was parted is two with the same name.
  if (ids.has(before.id)) before.removeAttribute('id')
  ids.add(before.id)
  before.append(...element.childNodes)
  element.replaceWith(before)
}

/** A long text has thousands of them, and is read back with each key. */
const known = new Map<string, Node | null>()

function itself(text: string): Element | undefined {
  if (text === '') return undefined
  if (known.size > 20_000) known.clear()
  if (!known.has(text)) known.set(text, read(decode(text)).content.firstElementChild)
  return known.get(text)?.cloneNode(false) as Element | undefined
}

function placeholderFor(element: Element): Element {
  const box = element.ownerDocument.createElement('span')
  box.setAttribute(KEPT, encode(element.outerHTML))
  box.setAttribute('contenteditable', 'false')
  if (UNSEEN.includes(element.localName)) box.hidden = true
  else box.textContent = STAND_INS[element.localName] ?? 'Embedded content'
  return box
}

/** Where a picture of the site lies, seen from elsewhere. */
const absoluteAddress = (address: string, siteUrl: string): string =>
  URL.canParse(address, `${siteUrl}/`) ? new URL(address, `${siteUrl}/`).href : ''

const NO_TEXTS = 'script, style, svg, nav'

/** A text of a section that is markup of the site's own. */
export interface MarkupText {
  /** Which of its elements it stands in. */
  index: number
  name: string
  isLong: boolean
}

export function textsOf(html: string): MarkupText[] {
  return elementsWithText(read(html).content).flatMap((element, index) => {
    const text = element.textContent.trim()
    if (element.childElementCount > 0 || text === '' || element.closest(NO_TEXTS)) return []
    const name = element.localName
    return {
      index,
      name: /^h\d$/.test(name)
        ? 'Heading'
        : name === 'a' || name === 'button'
          ? 'Link or button text'
          : 'Text',
      isLong: name === 'p' || name === 'li' || text.length > 120,
    }
  })
}

/** What stands in each place now. */
export const textByPlace = (html: string): string[] =>
  elementsWithText(read(html).content).map((element) => element.textContent)

export function withTextAt(html: string, index: number, text: string): string {
  const { template, content } = read(html)
  const element = elementsWithText(content)[index]
  if (element) element.textContent = text
  return template.innerHTML
}

const elementsWithText = (content: DocumentFragment) => [
  ...content.querySelectorAll('h1, h2, h3, h4, h5, h6, p, li, a, button, span'),
]

/** The text with this picture at its head, in the place of the one that was there. */
export function withCover(html: string, address: string, description: string): string {
  const { template, content } = read(html)
  content.querySelector('figure.article-cover')?.remove()
  const figure = content.ownerDocument.createElement('figure')
  figure.className = 'article-cover'
  const image = content.ownerDocument.createElement('img')
  image.setAttribute('src', address)
  image.alt = description
  figure.append(image)
  content.prepend(figure)
  return template.innerHTML
}

/** What can be read of it. */
export const htmlToText = (html: string): string => {
  const { content } = read(html.replace(/<(?:br|\/p|\/h\d|\/li|\/div)\b[^>]*>/gi, '$&\n'))
  for (const element of content.querySelectorAll('script, style, template')) element.remove()
  return content.textContent.trim()
}

function read(html: string) {
  const template = document.createElement('template')
  template.innerHTML = html
  return { template, content: template.content }
}

const encode = (html: string) => encodeURIComponent(html.toWellFormed())

function decode(text: string): string {
  try {
    return decodeURIComponent(text)
  } catch {
    return ''
  }
}
