/** What stands in the place of a text that is gone. */
const standIns = new WeakMap<Node, Node>()

/**
 * Many have their browser translate the page: it takes out the texts that React has drawn, and puts
 * nodes of its own there. Where React then removes or moves such a text, or puts something before it,
 * the node in its place is meant. A text that React writes into comes back, to be translated anew.
 */
export function withstandTranslation(): void {
  const { appendChild, insertBefore, removeChild } = Node.prototype
  const observer = new MutationObserver(follow)
  observer.observe(document.body, { childList: true, characterData: true, subtree: true })

  Node.prototype.appendChild = function <Child extends Node>(this: Node, node: Child) {
    appendChild.call(this, shownFor(node))
    return node
  }
  Node.prototype.insertBefore = function <Child extends Node>(
    this: Node,
    node: Child,
    next: Node | null,
  ) {
    let place = next && next.parentNode !== this ? latestFor(next) : next
    // A translation may have put it into a node of its own.
    while (place && place.parentNode !== this) place = place.parentNode
    insertBefore.call(this, shownFor(node), place)
    return node
  }
  Node.prototype.removeChild = function <Child extends Node>(this: Node, node: Child) {
    const shown = node.parentNode === this ? node : latestFor(node)
    if (shown.parentNode) removeChild.call(shown.parentNode, shown)
    return node
  }

  /** The translation may have come this very moment. */
  function latestFor(node: Node): Node {
    follow(observer.takeRecords())
    return shownFor(node)
  }

  function follow(changes: MutationRecord[]): void {
    let come: Set<Node> | undefined
    for (const { type, target, removedNodes } of changes) {
      if (type === 'characterData') bringBack(target)
      for (const text of removedNodes) {
        if (text.parentNode || !isText(text)) continue
        come ??= new Set(changes.flatMap(({ addedNodes }) => [...addedNodes].filter(isText)))
        const standIn = firstIn(target, come)
        if (!standIn) continue
        come.delete(standIn)
        standIns.set(text, standIn)
        // Two that are exchanged to and fro would lead to each other for ever.
        standIns.delete(standIn)
        // Out of the page it is observed by itself.
        observer.observe(text, { characterData: true })
      }
    }
  }

  function bringBack(text: Node): void {
    const shown = shownFor(text)
    if (shown === text) return
    shown.parentNode?.replaceChild(text, shown)
    standIns.delete(text)
    // This was no translation.
    observer.takeRecords()
  }
}

function shownFor(node: Node): Node {
  let shown = node
  while (!shown.parentNode) {
    const standIn = standIns.get(shown)
    if (!standIn) break
    shown = standIn
  }
  return shown
}

/** Chrome puts its words into a `<font>`. */
const isText = ({ nodeType, nodeName }: Node) => nodeType === Node.TEXT_NODE || nodeName === 'FONT'

/**
 * Chrome adds a node before its text goes, Safari all of them once all texts of the paragraph have
 * gone: the first new one stands for the first that went. What is typed is the browser's own.
 */
function firstIn(parent: Node, come: Set<Node>): Node | undefined {
  for (const node of come)
    if (node.parentNode === parent)
      return node.parentElement?.closest('[contenteditable]') ? undefined : node
  return undefined
}
