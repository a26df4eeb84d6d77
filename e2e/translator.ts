/**
 * Simulates a browser that translates the page. Shortly after a text node was added or changed, it
 * is replaced by a new one that starts with the marker. Runs in the page.
 */
export function simulateBrowserTranslation(translationPrefix: string): void {
  if (window !== window.top) return
  const LEFT_OUT = 'head, script, style, textarea, svg, code, [translate=no]'
  const DELAY_MS = 30
  // Keep a reference to the real `setTimeout`, because a test may replace it with a fake clock
  // later. A browser's translator would keep running then.
  const wait = window.setTimeout.bind(window)
  /** Text nodes that this translator has created, and that the page hasn't changed since. */
  const translatedNodes = new WeakSet<Node>()
  let pendingTexts = new Set<Text>()
  let turn = 0

  const createTranslatedText = ({ data }: Text) => {
    const text = new Text(data.startsWith(translationPrefix) ? data : translationPrefix + data)
    translatedNodes.add(text)
    return text
  }
  const wrapInFontElement = (child: Node) => {
    const font = document.createElement('font')
    font.append(child)
    return font
  }

  const translateLikeChrome = (texts: Text[]) => {
    for (const text of texts) {
      text.before(wrapInFontElement(wrapInFontElement(createTranslatedText(text))))
      text.remove()
    }
  }
  const replaceTextNodesWithTranslations = (texts: Text[]) => {
    for (const text of texts) text.replaceWith(createTranslatedText(text))
  }
  /**
   * Removes all text nodes of an element before it adds the first translated one, as Safari does.
   */
  const translateLikeSafari = (_: Text[], element: Element) => {
    const texts = [...element.childNodes].filter((node) => node instanceof Text)
    const nextElements = texts.map((text) => text.nextElementSibling)
    for (const text of texts) text.remove()
    for (const [index, text] of texts.entries()) {
      const nextElement = nextElements[index]
      if (nextElement) nextElement.before(createTranslatedText(text))
      else element.append(createTranslatedText(text))
    }
  }
  const strategies = [translateLikeChrome, replaceTextNodesWithTranslations, translateLikeSafari]

  function translatePendingTexts() {
    const elements = new Map<Element, Text[]>()
    for (const text of pendingTexts) {
      const element = text.parentElement
      if (!element?.isConnected || element.closest(LEFT_OUT)) continue
      elements.set(element, [...(elements.get(element) ?? []), text])
    }
    pendingTexts = new Set()
    for (const [element, texts] of elements) {
      // Don't wrap the text of an `option` in elements, because Playwright couldn't read it then.
      const strategy = element.matches('option')
        ? replaceTextNodesWithTranslations
        : strategies[turn++ % strategies.length]!
      strategy(texts, element)
    }
  }

  function queueForTranslation(text: Node) {
    if (!(text instanceof Text) || translatedNodes.has(text) || !text.data.trim()) return
    if (pendingTexts.size === 0) wait(translatePendingTexts, DELAY_MS)
    pendingTexts.add(text)
  }

  new MutationObserver((changes) => {
    for (const { target, addedNodes } of changes) {
      // The page has changed this text, so it must be translated again.
      translatedNodes.delete(target)
      queueForTranslation(target)
      for (const node of addedNodes) {
        queueForTranslation(node)
        const texts = document.createTreeWalker(node, NodeFilter.SHOW_TEXT)
        while (texts.nextNode()) queueForTranslation(texts.currentNode)
      }
    }
  }).observe(document, { childList: true, characterData: true, subtree: true })
}
