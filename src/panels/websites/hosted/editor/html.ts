import { createSanitizer } from '../../../../lib/markup.ts'
import { isSafeLinkHref, resolveAssetUrl } from '../../../../lib/urls.ts'

// All HTML is parsed in a `template` element: nothing in it loads or runs, and a leading `style`
// element stays in place.

const words = (list: string) => list.split(/\s+/)

/** Elements that the user can edit as text. */
const TEXT = words(
  `a abbr address article aside b bdi bdo big blockquote br caption center cite code col colgroup dd
   del details dfn div dl dt em figcaption figure font footer h1 h2 h3 h4 h5 h6 header hgroup hr i img
   ins kbd li main mark nav ol p picture pre q rp rt ruby s samp section small span strike strong sub
   summary sup table tbody td tfoot th thead time tr tt u ul var wbr`,
)
/** Elements that run code or change how the page resolves URLs. */
const HARMFUL = ['script', 'base', 'meta']
/** Invisible elements. Their placeholders are hidden. */
const UNSEEN = ['style', 'link', 'template', 'noscript', 'source', 'title', 'head']
const STAND_INS: Readonly<Record<string, string>> = {
  iframe: 'Embedded page',
  form: 'Form',
  video: 'Video',
  audio: 'Sound',
  svg: 'Drawing',
}

/** Attribute of a placeholder that holds the HTML it stands for. */
const KEPT = 'data-site-kept'
/** Attribute that holds the original element, with its classes and styles. */
const ITSELF = 'data-site-self'

const SHOWN = words('alt colspan rowspan start src width height')

const clean = createSanitizer({
  tags: TEXT,
  attributes: [...SHOWN, 'hidden', 'contenteditable', 'referrerpolicy'],
  styles: [],
  dropped: HARMFUL,
  data: true,
  // Relative links are allowed, because they refer to the site.
  isLink: isSafeLinkHref,
})

/**
 * Converts a site's HTML for display and editing. Nothing in it can run or affect the styles of the
 * app. Elements that aren't text are replaced by placeholders. `savedHtml` restores the original.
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

/** Converts HTML from `shownHtml` back to the site's HTML, after the user has edited it. */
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
  // Browsers add inline styles to elements that they move during editing.
  element.removeAttribute('style')
  if (before?.localName !== element.localName) return
  const address = element.getAttribute('href')
  if (address !== null) before.setAttribute('href', address)
  // Splitting a paragraph duplicates its ID. Only the first one keeps it.
  if (ids.has(before.id)) before.removeAttribute('id')
  ids.add(before.id)
  before.append(...element.childNodes)
  element.replaceWith(before)
}

/**
 * Caches parsed elements. A long text has thousands of them and is converted on every keystroke.
 */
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

/** Absolute URL of an image on the site. */
const absoluteAddress = (address: string, siteUrl: string): string =>
  URL.canParse(address, `${siteUrl}/`) ? new URL(address, `${siteUrl}/`).href : ''

const NO_TEXTS = 'script, style, svg, nav'

/** An editable text in a custom HTML section. */
export interface MarkupText {
  /** Index of its element in `elementsWithText`. */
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

/** The current texts, by `MarkupText.index`. */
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

/** Adds a cover image at the top of the text. It replaces the previous one. */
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

/** Returns the readable text of the HTML. */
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
