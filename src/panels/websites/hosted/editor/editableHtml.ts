import { createHtmlSanitizer } from '../../../../lib/markup.ts'
import { isSafeLinkHref, resolveAssetUrl } from '../../../../lib/urls.ts'
import { parseHtmlIntoTemplate } from './html.ts'

const splitWords = (text: string) => text.split(/\s+/)

/**
 * Elements that the editor displays and lets the user edit. All others are removed or replaced by
 * placeholders.
 */
const EDITABLE_ELEMENTS = splitWords(
  `a abbr address article aside b bdi bdo big blockquote br caption center cite code col colgroup dd
   del details dfn div dl dt em figcaption figure font footer h1 h2 h3 h4 h5 h6 header hgroup hr i img
   ins kbd li main mark nav ol p picture pre q rp rt ruby s samp section small span strike strong sub
   summary sup table tbody td tfoot th thead time tr tt u ul var wbr`,
)
/** Elements that run code or change how the page resolves URLs. */
const HARMFUL_ELEMENTS = ['script', 'base', 'meta']
/** Elements that a page doesn't display. In the editor, their placeholders are hidden. */
const INVISIBLE_ELEMENTS = ['style', 'link', 'template', 'noscript', 'source', 'title', 'head']
const PLACEHOLDER_LABELS: Readonly<Record<string, string>> = {
  iframe: 'Embedded page',
  form: 'Form',
  video: 'Video',
  audio: 'Sound',
  svg: 'Drawing',
}

/**
 * Attribute of a placeholder in the editor. Its value is the HTML of the original element, which is
 * restored on save.
 */
const ORIGINAL_HTML_ATTRIBUTE = 'data-site-kept'
/**
 * Attribute with the original opening tag of an element, because the editor removes classes, styles
 * and other attributes. They are restored from it.
 */
const ORIGINAL_TAG_ATTRIBUTE = 'data-site-self'

const DISPLAY_ATTRIBUTES = splitWords('alt colspan rowspan start src width height')

const sanitize = createHtmlSanitizer({
  tags: EDITABLE_ELEMENTS,
  attributes: [...DISPLAY_ATTRIBUTES, 'hidden', 'contenteditable', 'referrerpolicy'],
  styles: [],
  tagsRemovedWithContent: HARMFUL_ELEMENTS,
  allowsDataAttributes: true,
  // Relative links are allowed, because they refer to the site.
  isAllowedLink: isSafeLinkHref,
})

/**
 * Converts a site's HTML for display and editing. Nothing in it can run or affect the styles of the
 * app.
 *
 * - Harmful elements are removed for good, except those inside of a replaced element.
 * - Text elements only keep the attributes that are needed to display them. Their original tag is
 *   stored in an attribute.
 * - All others are replaced by placeholders, with their original HTML in an attribute.
 *
 * `convertHtmlForSaving` restores what is stored.
 */
export function convertHtmlForEditing(html: string, siteUrl: string): string {
  const { template, content } = parseHtmlIntoTemplate(html)
  // `querySelectorAll` returns a fixed list, so the loop can remove and replace elements. It still
  // visits the children of removed elements, which has no effect on the result.
  for (const element of content.querySelectorAll('*')) {
    const name = element.localName
    if (HARMFUL_ELEMENTS.includes(name)) element.remove()
    else if (EDITABLE_ELEMENTS.includes(name)) storeTagAndSimplifyElement(element, siteUrl)
    else element.replaceWith(createPlaceholderForElement(element))
  }
  return sanitize(template.innerHTML)
}

function storeTagAndSimplifyElement(element: Element, siteUrl: string) {
  // Unsafe attributes are removed first, so that the stored tag doesn't contain them.
  removeUnsafeAttributesForGood(element)
  if (element.attributes.length === 0) return
  const originalTag = (element.cloneNode(false) as Element).outerHTML
  adaptAttributesForDisplay(element, siteUrl)
  element.setAttribute(ORIGINAL_TAG_ATTRIBUTE, encodeHtmlForAttribute(originalTag))
}

function removeUnsafeAttributesForGood(element: Element) {
  for (const { name, value } of [...element.attributes]) {
    const isUnsafe =
      /^on|^srcdoc$/i.test(name) ||
      (name === 'href' && !isSafeLinkHref(value)) ||
      (name === 'src' && !resolveAssetUrl(value))
    if (isUnsafe) element.removeAttribute(name)
  }
}

/**
 * Removes the attributes that the editor doesn't need, and makes the addresses of images absolute.
 * The original attributes are restored when the text is saved.
 */
function adaptAttributesForDisplay(element: Element, siteUrl: string) {
  for (const { name } of [...element.attributes])
    if (!DISPLAY_ATTRIBUTES.includes(name) && name !== 'href') element.removeAttribute(name)
  const imageSource = element.getAttribute('src')
  if (imageSource !== null) {
    element.setAttribute('src', toAbsoluteUrl(imageSource, siteUrl))
    element.setAttribute('referrerpolicy', 'no-referrer')
  }
}

function createPlaceholderForElement(element: Element): Element {
  const placeholder = element.ownerDocument.createElement('span')
  placeholder.setAttribute(ORIGINAL_HTML_ATTRIBUTE, encodeHtmlForAttribute(element.outerHTML))
  placeholder.setAttribute('contenteditable', 'false')
  if (INVISIBLE_ELEMENTS.includes(element.localName)) placeholder.hidden = true
  else placeholder.textContent = PLACEHOLDER_LABELS[element.localName] ?? 'Embedded content'
  return placeholder
}

/** Returns the absolute URL of an image on the site. */
const toAbsoluteUrl = (address: string, siteUrl: string): string =>
  URL.canParse(address, `${siteUrl}/`) ? new URL(address, `${siteUrl}/`).href : ''

/**
 * Converts HTML from `convertHtmlForEditing` back to the site's HTML, after the user has edited
 * it.
 */
export function convertHtmlForSaving(editedHtml: string): string {
  const { template, content } = parseHtmlIntoTemplate(editedHtml)
  const ids = new Set<string>()
  for (const element of content.querySelectorAll('*')) {
    const originalHtml = element.getAttribute(ORIGINAL_HTML_ATTRIBUTE)
    if (originalHtml !== null)
      element.replaceWith(parseHtmlIntoTemplate(decodeUriComponentOrEmpty(originalHtml)).content)
    else restoreOriginalAttributes(element, ids)
  }
  // Empty paragraphs can remain after the user has deleted everything. Save them as an empty text.
  const hasText = content.textContent.trim() !== ''
  const hasOtherContent = content.querySelector(':not(p, br, div)') !== null
  return hasText || hasOtherContent ? template.innerHTML : ''
}

function restoreOriginalAttributes(element: Element, usedIds: Set<string>) {
  const original = createElementFromTag(element.getAttribute(ORIGINAL_TAG_ATTRIBUTE) ?? '')
  element.removeAttribute(ORIGINAL_TAG_ATTRIBUTE)
  // Remove the inline styles that browsers add to elements when they move them during editing.
  element.removeAttribute('style')
  if (original?.localName !== element.localName) return
  // The user may have changed the address of a link.
  const href = element.getAttribute('href')
  if (href !== null) original.setAttribute('href', href)
  // Splitting a paragraph duplicates its ID, so only keep the ID of the first one. This does nothing
  // for elements without an ID.
  if (usedIds.has(original.id)) original.removeAttribute('id')
  usedIds.add(original.id)
  original.append(...element.childNodes)
  element.replaceWith(original)
}

/** A long text has thousands of elements and is converted on every keystroke, so cache them. */
const parsedElements = new Map<string, Element | null>()

/** Returns a new element for a stored tag, or undefined if the text is empty or not a tag. */
function createElementFromTag(encodedTag: string): Element | undefined {
  let element = parsedElements.get(encodedTag)
  if (element === undefined) {
    element = parseHtmlIntoTemplate(decodeUriComponentOrEmpty(encodedTag)).content.firstElementChild
    if (parsedElements.size > 20_000) parsedElements.clear()
    parsedElements.set(encodedTag, element)
  }
  return element?.cloneNode(false) as Element | undefined
}

const encodeHtmlForAttribute = (html: string) => encodeURIComponent(html.toWellFormed())

function decodeUriComponentOrEmpty(text: string): string {
  try {
    return decodeURIComponent(text)
  } catch {
    return ''
  }
}
