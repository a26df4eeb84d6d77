import createDOMPurify, { type DOMPurify } from 'dompurify'
import { isLinkAllowedInText } from './urls.ts'

/**
 * The tags, attributes and styles that untrusted HTML may contain. Other tags are removed, but
 * their content stays.
 */
export interface MarkupRules {
  tags: readonly string[]
  /**
   * Attributes that are allowed on all tags. `style` is cleaned, and values that could load
   * something are removed.
   */
  attributes: readonly string[]
  /** CSS properties that are allowed in `style`. */
  styles: readonly string[]
  /** Tags that are removed together with their content. */
  tagsRemovedWithContent: readonly string[]
  /** Allows `data-…` attributes on all tags, except for those that the app itself reads. */
  allowsDataAttributes?: boolean
  /**
   * Returns whether to keep a link. By default, links are kept if they are safe to open from a page
   * of the app.
   */
  isAllowedLink?: (href: string) => boolean
  /**
   * Replaces colors. Called with the value of each `style`, `fill` and `stroke` attribute that
   * isn't removed, and returns the new value.
   */
  recolor?: (value: string) => string
}

export type SanitizeHtml = (html: string) => string

/**
 * Creates a function that removes everything unsafe from untrusted HTML. Never insert such HTML
 * into the page without it.
 */
export function createHtmlSanitizer(rules: MarkupRules): SanitizeHtml {
  let purifier: DOMPurify | undefined
  return (html) => {
    if (typeof window === 'undefined') return ''
    purifier ??= addSanitizerRules(createDOMPurify(window), rules)
    return purifier.sanitize(html, {
      ALLOWED_TAGS: [...rules.tags],
      ALLOWED_ATTR: [...rules.attributes, 'href', 'target', 'rel'],
      ADD_FORBID_CONTENTS: [...rules.tagsRemovedWithContent],
      ALLOW_ARIA_ATTR: false,
      ALLOW_DATA_ATTR: rules.allowsDataAttributes ?? false,
    })
  }
}

function addSanitizerRules(purifier: DOMPurify, rules: MarkupRules) {
  const { styles, isAllowedLink = isLinkAllowedInText, recolor = (value) => value } = rules
  const linkRules: Record<string, (value: string) => boolean> = {
    ...LINK_RULES,
    href: isAllowedLink,
  }
  purifier.addHook('uponSanitizeAttribute', (element, attribute) => {
    const { attrName: name, attrValue: value } = attribute
    if (linkRules[name]) attribute.keepAttr = element.nodeName === 'A' && linkRules[name](value)
    if (RESERVED_DATA_ATTRIBUTES.test(name)) attribute.keepAttr = false
    if (!COLOR_ATTRIBUTES.has(name)) return
    const clean =
      name === 'style' ? removeDisallowedStyles(value, styles) : isUnsafeStyle(value) ? '' : value
    attribute.attrValue = recolor(clean)
    attribute.keepAttr = clean !== ''
  })
  purifier.addHook('afterSanitizeAttributes', (element) => {
    if (element.getAttribute('target')?.toLowerCase() === '_blank')
      element.setAttribute('rel', 'noopener noreferrer')
  })
  return purifier
}

const RESERVED_DATA_ATTRIBUTES = /^data-(qv|panel)-/
const COLOR_ATTRIBUTES = new Set(['style', 'fill', 'stroke'])

const LINK_RULES = {
  target: (value: string) => /^_(blank|self)$/i.test(value),
  rel: () => true,
}

/**
 * Returns only the allowed properties of an inline style. Returns an empty text if any part of the
 * style could do harm.
 */
function removeDisallowedStyles(style: string, allowedProperties: readonly string[]): string {
  if (isUnsafeStyle(style)) return ''
  return style
    .split(';')
    .flatMap((declaration) => {
      const [name = '', ...rest] = declaration.split(':')
      const property = name.trim().toLowerCase()
      const value = rest.join(':').trim()
      return value && allowedProperties.includes(property) ? `${property}: ${value}` : []
    })
    .join('; ')
}

/**
 * Whether a style could load something or run a script. Styles with a backslash count as unsafe,
 * because escaped characters could hide both.
 */
const isUnsafeStyle = (value: string) =>
  /@import|(?:behavior|javascript)\s*:|(?:expression|url|image-set|paint|cross-fade)\s*\(|-moz-binding|\\/i.test(
    value,
  )
