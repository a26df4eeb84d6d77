import createDOMPurify, { type DOMPurify } from 'dompurify'
import { isTextLink } from './urls.ts'

/** What untrusted HTML may contain. Other tags are removed, but their content stays. */
export interface MarkupRules {
  tags: readonly string[]
  /** Allowed on all tags. `style` is cleaned, and values that could load something are removed. */
  attributes: readonly string[]
  /** CSS properties that are allowed in `style`. */
  styles: readonly string[]
  /** Tags that are removed with their content. */
  dropped: readonly string[]
  /** Allows `data-…` attributes on all tags, except for those that the app itself reads. */
  data?: boolean
  /** Which links to keep. By default, they have to be safe to open from a page of the app. */
  isLink?: (href: string) => boolean
  /** Changes the value of each `style`, `fill` and `stroke` that is kept. */
  recolour?: (value: string) => string
}

export type SanitizeHtml = (html: string) => string

/** Untrusted HTML may only be inserted into the page after this has cleaned it. */
export function createSanitizer(rules: MarkupRules): SanitizeHtml {
  let purifier: DOMPurify | undefined
  return (html) => {
    if (typeof window === 'undefined') return ''
    purifier ??= addRules(createDOMPurify(window), rules)
    return purifier.sanitize(html, {
      ALLOWED_TAGS: [...rules.tags],
      ALLOWED_ATTR: [...rules.attributes, 'href', 'target', 'rel'],
      ADD_FORBID_CONTENTS: [...rules.dropped],
      ALLOW_ARIA_ATTR: false,
      ALLOW_DATA_ATTR: rules.data ?? false,
    })
  }
}

function addRules(purifier: DOMPurify, rules: MarkupRules) {
  const { styles, isLink = isTextLink, recolour = (value) => value } = rules
  const linkRules: Record<string, (value: string) => boolean> = { ...LINK_RULES, href: isLink }
  purifier.addHook('uponSanitizeAttribute', (element, attribute) => {
    const { attrName: name, attrValue: value } = attribute
    if (linkRules[name]) attribute.keepAttr = element.nodeName === 'A' && linkRules[name](value)
    if (OWN_DATA.test(name)) attribute.keepAttr = false
    if (!PAINTED.has(name)) return
    const clean = name === 'style' ? cleanStyle(value, styles) : canFetch(value) ? '' : value
    attribute.attrValue = recolour(clean)
    attribute.keepAttr = clean !== ''
  })
  purifier.addHook('afterSanitizeAttributes', (element) => {
    if (element.getAttribute('target')?.toLowerCase() === '_blank')
      element.setAttribute('rel', 'noopener noreferrer')
  })
  return purifier
}

const OWN_DATA = /^data-(qv|panel)-/
const PAINTED = new Set(['style', 'fill', 'stroke'])

const LINK_RULES = {
  target: (value: string) => /^_(blank|self)$/i.test(value),
  rel: () => true,
}

/** Keeps the allowed properties of an inline style, or none if any part could do harm. */
function cleanStyle(style: string, allowed: readonly string[]): string {
  if (canFetch(style)) return ''
  return style
    .split(';')
    .flatMap((declaration) => {
      const [name = '', ...rest] = declaration.split(':')
      const property = name.trim().toLowerCase()
      const value = rest.join(':').trim()
      return value && allowed.includes(property) ? `${property}: ${value}` : []
    })
    .join('; ')
}

/** Whether a style could load something or run a script. Escapes could hide both. */
const canFetch = (value: string) =>
  /@import|(?:behavior|javascript)\s*:|(?:expression|url|image-set|paint|cross-fade)\s*\(|-moz-binding|\\/i.test(
    value,
  )
