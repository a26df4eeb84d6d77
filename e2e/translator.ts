/**
 * Runs in the page and simulates a browser's translator: soon after a text node was added or
 * changed, another one replaces it. The text stays the same, except for the sign in front of it.
 */
export function translate(sign: string): void {
  if (window !== window.top) return
  const LEFT_OUT = 'head, script, style, textarea, svg, code, [translate=no]'
  const SOON_MS = 30
  // Keep the real timer, because pausing the clock of a test doesn't stop a browser's translator.
  const wait = window.setTimeout.bind(window)
  /** Translated text nodes that haven't been changed since. */
  const done = new WeakSet<Node>()
  let coming = new Set<Text>()
  let turn = 0

  const translated = ({ data }: Text) => {
    const text = new Text(data.startsWith(sign) ? data : sign + data)
    done.add(text)
    return text
  }
  const inFont = (child: Node) => {
    const font = document.createElement('font')
    font.append(child)
    return font
  }

  const likeChrome = (texts: Text[]) => {
    for (const text of texts) {
      text.before(inFont(inFont(translated(text))))
      text.remove()
    }
  }
  const likeOthers = (texts: Text[]) => {
    for (const text of texts) text.replaceWith(translated(text))
  }
  /** Removes all text nodes of an element before adding the first new one. */
  const likeSafari = (_: Text[], element: Element) => {
    const texts = [...element.childNodes].filter((node) => node instanceof Text)
    const places = texts.map((text) => text.nextElementSibling)
    for (const text of texts) text.remove()
    for (const [index, text] of texts.entries()) {
      const place = places[index]
      if (place) place.before(translated(text))
      else element.append(translated(text))
    }
  }
  const ways = [likeChrome, likeOthers, likeSafari]

  function translateAll() {
    const elements = new Map<Element, Text[]>()
    for (const text of coming) {
      const element = text.parentElement
      if (!element?.isConnected || element.closest(LEFT_OUT)) continue
      elements.set(element, [...(elements.get(element) ?? []), text])
    }
    coming = new Set()
    for (const [element, texts] of elements) {
      // Playwright doesn't read elements inside an option.
      const way = element.matches('option') ? likeOthers : ways[turn++ % ways.length]!
      way(texts, element)
    }
  }

  function note(text: Node) {
    if (!(text instanceof Text) || done.has(text) || !text.data.trim()) return
    if (coming.size === 0) wait(translateAll, SOON_MS)
    coming.add(text)
  }

  new MutationObserver((changes) => {
    for (const { target, addedNodes } of changes) {
      // The page has changed this text.
      done.delete(target)
      note(target)
      for (const node of addedNodes) {
        note(node)
        const texts = document.createTreeWalker(node, NodeFilter.SHOW_TEXT)
        while (texts.nextNode()) note(texts.currentNode)
      }
    }
  }).observe(document, { childList: true, characterData: true, subtree: true })
}
