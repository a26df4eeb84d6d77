import { cleanPage } from '../../../lib/cleanPage.ts'

/** What would load, lead or connect elsewhere. */
const OUTWARD = 'base, meta[http-equiv], iframe, frame, object, embed, fencedframe, link'

/** The page without all that leads out of it, however it is nested. */
export function withoutOutward(html: string): string {
  // Where scripts run, the content of `noscript` is text, but the parser here takes it for elements.
  // Both take that of `noframes` for text.
  const markup = html.replaceAll(/<(\/?)noscript(?=[\s/>])/gi, '<$1noframes')
  // The reporter can't look into shadow roots that come from markup, so none may.
  return cleanPage(markup, removeOutward).replaceAll(/shadowrootmode/gi, 'data-shadow-root')
}

/** Answers whether there was any. */
function removeOutward(root: ParentNode): boolean {
  const outward = root.querySelectorAll(OUTWARD)
  for (const element of outward)
    element.replaceWith(
      ...(element.matches('link[rel~="stylesheet" i]') ? [importOf(element)] : []),
    )
  const inTemplates = Array.from(root.querySelectorAll('template'), ({ content }) =>
    removeOutward(content),
  )
  return outward.length > 0 || inTemplates.includes(true)
}

/** The content policy refuses it as well, and says so to the assistant. */
function importOf(sheet: Element): HTMLStyleElement {
  const style = document.createElement('style')
  style.textContent = `@import ${JSON.stringify(sheet.getAttribute('href') ?? '')};`
  return style
}
