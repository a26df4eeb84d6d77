import { cleanPage } from '../../../lib/cleanPage.ts'

/** Tells the scripts of a page from what a `javascript:` address would run. */
export const PAGE_NONCE = 'page'
const WITHOUT_NONCE = `script:not([nonce="${PAGE_NONCE}"])`

/** What would load, lead or connect elsewhere. */
const OUTWARD = 'base, meta[http-equiv], iframe, frame, object, embed, fencedframe, link'

/** The page without all that leads out of it, however it is nested, and with a nonce on its scripts. */
export function withoutOutward(html: string): string {
  // Where scripts run, the content of `noscript` is text, but the parser here takes it for elements.
  // Both take that of `noframes` for text.
  const markup = html.replaceAll(/<(\/?)noscript(?=[\s/>])/gi, '<$1noframes')
  // The reporter can't look into shadow roots that come from markup, so none may.
  return cleanPage(markup, clean).replaceAll(/shadowrootmode/gi, 'data-shadow-root')
}

/** Answers whether there was anything to do. */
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

/** The content policy refuses it as well, and says so to the assistant. */
function importOf(sheet: Element): HTMLStyleElement {
  const style = document.createElement('style')
  style.textContent = `@import ${JSON.stringify(sheet.getAttribute('href') ?? '')};`
  return style
}
