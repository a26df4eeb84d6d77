import { cleanHtmlUntilStable } from '../../../lib/cleanHtmlUntilStable.ts'

/**
 * Nonce that is added to the page's own scripts, so that the browser runs them but still blocks
 * `javascript:` URLs.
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
  // Replace `noscript` with `noframes`. The parser used here doesn't run scripts, so it would read
  // the content of `noscript` as elements, while the preview reads it as text. The content of
  // `noframes` is text in both.
  const markup = html.replaceAll(/<(\/?)noscript(?=[\s/>])/gi, '<$1noframes')
  // Disable shadow roots that are declared in HTML, because `reporter.js`, which monitors the page,
  // can't access their content.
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
 * still blocks the style sheet, but the reporter script can now tell the assistant that it was
 * blocked.
 */
function createStyleImport(sheet: Element): HTMLStyleElement {
  const style = document.createElement('style')
  style.textContent = `@import ${JSON.stringify(sheet.getAttribute('href') ?? '')};`
  return style
}
