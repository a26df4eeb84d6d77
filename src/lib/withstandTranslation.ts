/** What stands in the place of a text that is gone. */
const standIns = new WeakMap<Node, Node>()

/** What an element had before Firefox has joined its texts. */
interface Joined {
  parent: Node
  parts: Node[]
  /** Of the texts that it has written into. */
  words: Map<Node, string | null>
}

/** Found by the element and by each of its texts. */
const joined = new WeakMap<Node, Joined>()

/**
 * Many have their browser translate the page: it takes out the texts that React has drawn, and puts
 * nodes of its own there. Where React then removes or moves such a text, or puts something before it,
 * the node in its place is meant. A text that React writes into comes back, to be translated anew.
 *
 * Firefox keeps the texts, but writes a sentence into the first of them and leaves out the others:
 * where React changes any of it, all come back first.
 */
export function withstandTranslation(): void {
  const { appendChild, insertBefore, removeChild } = Node.prototype
  const observer = new MutationObserver(follow)
  observer.observe(document.body, {
    childList: true,
    characterDataOldValue: true,
    subtree: true,
  })

  Node.prototype.appendChild = function <Child extends Node>(this: Node, node: Child) {
    separate(this)
    appendChild.call(this, shownFor(node))
    return node
  }
  Node.prototype.insertBefore = function <Child extends Node>(
    this: Node,
    node: Child,
    next: Node | null,
  ) {
    separate(this)
    let place = next && next.parentNode !== this ? latestFor(next) : next
    // A translation may have put it into a node of its own.
    while (place && place.parentNode !== this) place = place.parentNode
    insertBefore.call(this, shownFor(node), place)
    return node
  }
  Node.prototype.removeChild = function <Child extends Node>(this: Node, node: Child) {
    separate(this)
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
    noteJoined(changes)
    let come: Set<Node> | undefined
    for (const { type, target, removedNodes } of changes) {
      if (type === 'characterData') bringBack(target)
      if (joined.has(target)) continue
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
    const was = joined.get(text)
    if (was && !was.words.has(text)) separate(text)
    const shown = shownFor(text)
    if (shown === text) return
    shown.parentNode?.replaceChild(text, shown)
    standIns.delete(text)
    // This was no translation.
    observer.takeRecords()
  }

  /** Only Firefox writes into a text that is out of the page, and puts it back. */
  function noteJoined(changes: MutationRecord[]): void {
    if (!changes.some(({ type }) => type === 'characterData')) return
    const out = new Map<Node, Node>()
    for (const { type, target, oldValue, addedNodes, removedNodes } of changes) {
      for (const node of removedNodes) out.set(node, target)
      for (const node of addedNodes) out.delete(node)
      if (type !== 'characterData') continue
      const parent = target.parentNode && out.get(target)
      if (!parent) joined.get(target)?.words.delete(target)
      else {
        const words = (joined.get(parent) ?? noteParts(parent, changes))?.words
        if (!words?.has(target)) words?.set(target, oldValue)
      }
    }
  }

  function noteParts(parent: Node, changes: MutationRecord[]): Joined | undefined {
    const removed = changes.flatMap((change) =>
      change.target === parent ? [...change.removedNodes] : [],
    )
    const parts = [...new Set(removed)]
    if (parts.length === 1 || isEdited(parent)) return undefined
    const was = { parent, parts, words: new Map<Node, string | null>() }
    joined.set(parent, was)
    for (const text of parts.filter(isText)) {
      joined.set(text, was)
      observer.observe(text, { characterData: true })
    }
    return was
  }

  function separate(node: Node): void {
    if (!joined.has(node)) return
    // What React has written already stays.
    follow(observer.takeRecords())
    const was = joined.get(node)
    if (!was) return
    const { parent, parts, words } = was
    for (const each of [parent, ...parts]) if (joined.get(each) === was) joined.delete(each)
    for (const [text, own] of words) text.nodeValue = own
    for (const child of [...parent.childNodes]) if (!parts.includes(child)) child.remove()
    let next: Node | null = null
    for (const part of parts.toReversed()) {
      if (part.parentNode !== parent || part.nextSibling !== next)
        insertBefore.call(parent, part, next)
      next = part
    }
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

/** What is typed is the browser's own. */
const isEdited = (element: Node) => (element as Element).closest('[contenteditable]') !== null

/**
 * Chrome adds a node before its text goes, Safari all of them once all texts of the paragraph have
 * gone: the first new one stands for the first that went.
 */
function firstIn(parent: Node, come: Set<Node>): Node | undefined {
  for (const node of come)
    if (node.parentNode === parent) return isEdited(parent) ? undefined : node
  return undefined
}
