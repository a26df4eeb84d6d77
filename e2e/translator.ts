/**
 * Runs in the page and simulates a browser's translator: soon after a text node was added or
 * changed, another one replaces it. The text stays the same, except for the sign in front of it.
 */
export function translate(marker: string): void {
  if (window !== window.top) return
  const LEFT_OUT = 'head, script, style, textarea, svg, code, [translate=no]'
  const DELAY_MS = 30
  // Keep the real timer, because pausing the clock of a test doesn't stop a browser's translator.
  const wait = window.setTimeout.bind(window)
  /** Translated text nodes that haven't been changed since. */
  const translatedNodes = new WeakSet<Node>()
  let pendingTexts = new Set<Text>()
  let turn = 0

  const createTranslatedText = ({ data }: Text) => {
    const text = new Text(data.startsWith(marker) ? data : marker + data)
    translatedNodes.add(text)
    return text
  }
  const wrapInFont = (child: Node) => {
    const font = document.createElement('font')
    font.append(child)
    return font
  }

  const translateLikeChrome = (texts: Text[]) => {
    for (const text of texts) {
      text.before(wrapInFont(wrapInFont(createTranslatedText(text))))
      text.remove()
    }
  }
  const translateLikeOthers = (texts: Text[]) => {
    for (const text of texts) text.replaceWith(createTranslatedText(text))
  }
  /** Removes all text nodes of an element before adding the first new one. */
  const translateLikeSafari = (_: Text[], element: Element) => {
    const texts = [...element.childNodes].filter((node) => node instanceof Text)
    const places = texts.map((text) => text.nextElementSibling)
    for (const text of texts) text.remove()
    for (const [index, text] of texts.entries()) {
      const place = places[index]
      if (place) place.before(createTranslatedText(text))
      else element.append(createTranslatedText(text))
    }
  }
  const strategies = [translateLikeChrome, translateLikeOthers, translateLikeSafari]

  function translateAll() {
    const elements = new Map<Element, Text[]>()
    for (const text of pendingTexts) {
      const element = text.parentElement
      if (!element?.isConnected || element.closest(LEFT_OUT)) continue
      elements.set(element, [...(elements.get(element) ?? []), text])
    }
    pendingTexts = new Set()
    for (const [element, texts] of elements) {
      // Playwright doesn't read elements inside an option.
      const strategy = element.matches('option')
        ? translateLikeOthers
        : strategies[turn++ % strategies.length]!
      strategy(texts, element)
    }
  }

  function queueText(text: Node) {
    if (!(text instanceof Text) || translatedNodes.has(text) || !text.data.trim()) return
    if (pendingTexts.size === 0) wait(translateAll, DELAY_MS)
    pendingTexts.add(text)
  }

  new MutationObserver((changes) => {
    for (const { target, addedNodes } of changes) {
      // The page has changed this text.
      translatedNodes.delete(target)
      queueText(target)
      for (const node of addedNodes) {
        queueText(node)
        const texts = document.createTreeWalker(node, NodeFilter.SHOW_TEXT)
        while (texts.nextNode()) queueText(texts.currentNode)
      }
    }
  }).observe(document, { childList: true, characterData: true, subtree: true })
}
