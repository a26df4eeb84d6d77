import { cleanHtmlUntilStable } from '../../../lib/cleanHtmlUntilStable.ts'

/**
 * Nonce that marks the page's own scripts, to distinguish them from those in `javascript:` URLs.
 */
export const PAGE_NONCE = 'page'
const WITHOUT_NONCE = `script:not([nonce="${PAGE_NONCE}"])`

/** Elements that could load something, navigate or connect to the outside. */
const EXTERNAL_ELEMENTS = 'base, meta[http-equiv], iframe, frame, object, embed, fencedframe, link'

/**
 * Removes all elements that could load or open something outside of the page, however they are
 * nested. Also adds a nonce to the page's scripts.
 */
export function removeExternalElements(html: string): string {
  // Replace `noscript` with `noframes`, whose content is always text. The content of `noscript` is
  // text where scripts run, but the parser here would treat it as elements.
  const markup = html.replaceAll(/<(\/?)noscript(?=[\s/>])/gi, '<$1noframes')
  // The reporter can't see into shadow roots that are created by HTML, so they are disabled.
  return cleanHtmlUntilStable(markup, allowScriptsAndRemoveExternalElements).replaceAll(
    /shadowrootmode/gi,
    'data-shadow-root',
  )
}

/**
 * Removes external elements and adds the nonce to scripts. Returns whether anything was changed.
 */
function allowScriptsAndRemoveExternalElements(root: ParentNode): boolean {
  const scripts = root.querySelectorAll(WITHOUT_NONCE)
  for (const script of scripts) script.setAttribute('nonce', PAGE_NONCE)
  const externalElements = root.querySelectorAll(EXTERNAL_ELEMENTS)
  for (const element of externalElements)
    element.replaceWith(
      ...(element.matches('link[rel~="stylesheet" i]') ? [createStyleImport(element)] : []),
    )
  const inTemplates = Array.from(root.querySelectorAll('template'), ({ content }) =>
    allowScriptsAndRemoveExternalElements(content),
  )
  return scripts.length + externalElements.length > 0 || inTemplates.includes(true)
}

/**
 * Replaces the link to an external style sheet with an equivalent `@import`. The content policy
 * blocks it, too, but the reporter script can then tell the assistant about it.
 */
function createStyleImport(sheet: Element): HTMLStyleElement {
  const style = document.createElement('style')
  style.textContent = `@import ${JSON.stringify(sheet.getAttribute('href') ?? '')};`
  return style
}
