/** What would load, lead or connect elsewhere. */
const OUTWARD = 'base, meta[http-equiv], iframe, frame, object, embed, fencedframe, link'

/**
 * What is left of markup may be read differently the next time, so it is read until nothing leads out
 * any more. No honest page takes this many readings.
 */
const MOST_READINGS = 20

/** The page without all that leads out of it, however it is nested. */
export function withoutOutward(html: string): string {
  // Where scripts run, the content of `noscript` is text, but the parser here takes it for elements.
  // Both take that of `noframes` for text.
  let markup = html.replaceAll(/<(\/?)noscript(?=[\s/>])/gi, '<$1noframes')
  for (let reading = 0; reading < MOST_READINGS; reading++) {
    const page = new DOMParser().parseFromString(markup, 'text/html')
    // The reporter can't look into shadow roots that come from markup, so none may.
    if (!removeOutward(page)) return markup.replaceAll(/shadowrootmode/gi, 'data-shadow-root')
    markup = page.documentElement.outerHTML
  }
  return ''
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
