/** What would load, lead or connect elsewhere. */
const OUTWARD = 'base, meta[http-equiv], iframe, frame, object, embed, fencedframe, link'

/** Markup that was changed may be read otherwise than it was written; nobody needs to more often. */
const MOST_READINGS = 20

/** The page without all that leads out of it, however it is nested. */
export function withoutOutward(html: string): string {
  // Where scripts run, what is meant for other browsers is one text, as frameless browsers' is always.
  let markup = html.replaceAll(/<(\/?)noscript(?=[\s/>])/gi, '<$1noframes')
  for (let reading = 0; reading < MOST_READINGS; reading++) {
    const page = new DOMParser().parseFromString(markup, 'text/html')
    // The reporter can't look into shadow roots that come from markup, so none may.
    if (!removeFrom(page)) return markup.replaceAll(/shadowrootmode/gi, 'data-shadow-root')
    markup = page.documentElement.outerHTML
  }
  return ''
}

function removeFrom(root: ParentNode): boolean {
  const outward = root.querySelectorAll(OUTWARD)
  for (const element of outward)
    element.replaceWith(
      ...(element.matches('link[rel~="stylesheet" i]') ? [importOf(element)] : []),
    )
  const inTemplates = Array.from(root.querySelectorAll('template'), ({ content }) =>
    removeFrom(content),
  )
  return outward.length > 0 || inTemplates.includes(true)
}

/** The content policy refuses it as well, and says so to the assistant. */
function importOf(sheet: Element): HTMLStyleElement {
  const style = document.createElement('style')
  style.textContent = `@import ${JSON.stringify(sheet.getAttribute('href') ?? '')};`
  return style
}
