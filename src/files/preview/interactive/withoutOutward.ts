import { cleanPage } from '../../../lib/cleanPage.ts'

/** Distinguishes the page's own scripts from those in `javascript:` URLs. */
export const PAGE_NONCE = 'page'
const WITHOUT_NONCE = `script:not([nonce="${PAGE_NONCE}"])`

/** Elements that could load something, navigate or connect to the outside. */
const OUTWARD = 'base, meta[http-equiv], iframe, frame, object, embed, fencedframe, link'

/**
 * Removes everything that leads out of the page, however it is nested, and adds a nonce to its
 * scripts.
 */
export function withoutOutward(html: string): string {
  // Where scripts run, the content of `noscript` is text, but the parser here treats it as
  // elements. Both treat the content of `noframes` as text.
  const markup = html.replaceAll(/<(\/?)noscript(?=[\s/>])/gi, '<$1noframes')
  // The reporter can't see into shadow roots that are created by HTML, so they are disabled.
  return cleanPage(markup, clean).replaceAll(/shadowrootmode/gi, 'data-shadow-root')
}

/** Returns whether anything was changed. */
function clean(root: ParentNode): boolean {
  const scripts = root.querySelectorAll(WITHOUT_NONCE)
  for (const script of scripts) script.setAttribute('nonce', PAGE_NONCE)
  const outward = root.querySelectorAll(OUTWARD)
  for (const element of outward)
    element.replaceWith(
      ...(element.matches('link[rel~="stylesheet" i]') ? [importOf(element)] : []),
    )
  const inTemplates = Array.from(root.querySelectorAll('template'), ({ content }) => clean(content))
  return scripts.length + outward.length > 0 || inTemplates.includes(true)
}

/** The content policy blocks this import as well, and the reporter tells the assistant. */
function importOf(sheet: Element): HTMLStyleElement {
  const style = document.createElement('style')
  style.textContent = `@import ${JSON.stringify(sheet.getAttribute('href') ?? '')};`
  return style
}
