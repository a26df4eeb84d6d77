import createDOMPurify, { type DOMPurify } from 'dompurify'
import { isTextLink } from './urls.ts'

/** What may stay of markup from outside. Whatever isn't named goes; its content stays. */
export interface MarkupRules {
  tags: readonly string[]
  /** On all of the tags. `style` is cleaned, and values that could fetch something go. */
  attributes: readonly string[]
  /** Inside `style`. */
  styles: readonly string[]
  /** Tags that go with all that they hold. */
  dropped: readonly string[]
  /** Lets `data-…` through on all of the tags, save for what the app itself reads. */
  data?: boolean
  /** Which links stay, where by themselves they don't lead from a page of the app. */
  isLink?: (href: string) => boolean
  /** Changes the value of a `style`, `fill` or `stroke` that stays. */
  recolour?: (value: string) => string
}

export type SanitizeHtml = (html: string) => string

/** The one way for markup from outside into the page. */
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

/** Keeps the named properties of an inline style, and none of it when any part could do harm. */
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

/** Whether a style may ask for something from outside or run something; an escape could hide both. */
const canFetch = (value: string) =>
  /@import|(?:behavior|javascript)\s*:|(?:expression|url|image-set|paint|cross-fade)\s*\(|-moz-binding|\\/i.test(
    value,
  )
