/** The node that a translation has inserted in place of a removed text node. */
const standIns = new WeakMap<Node, Node>()

/** The children of an element before Firefox has merged their texts. */
interface Joined {
  parent: Node
  parts: Node[]
  /** The original texts of the nodes that Firefox has changed. */
  words: Map<Node, string | null>
}

/** By the element, and by each of its text nodes. */
const joined = new WeakMap<Node, Joined>()

/**
 * Keeps React working when the browser translates the page. Translations replace the text nodes
 * that React has rendered. If React then removes or moves such a node, or inserts something before
 * it, the replacement is used instead. If React changes its text, the original node is restored and
 * translated again.
 *
 * Firefox keeps the text nodes, but writes a whole sentence into the first one and removes the
 * others. They are all restored before React changes the element.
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
    // The translation may have wrapped the node in an element.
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

  /** The text may have just been translated, so handle pending changes first. */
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
        // If two nodes replaced each other repeatedly, the lookup would never end.
        standIns.delete(standIn)
        // Outside of the page, the node has to be observed separately.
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
    // This change isn't a translation, so ignore it.
    observer.takeRecords()
  }

  /** Only Firefox changes a text node that is removed from the page, and then inserts it again. */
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
    // Handle pending changes first, to keep what React has already written.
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

/** Chrome wraps translated text in a `<font>` element. */
const isText = ({ nodeType, nodeName }: Node) => nodeType === Node.TEXT_NODE || nodeName === 'FONT'

/** In editable elements, the browser manages the text nodes. */
const isEdited = (element: Node) => (element as Element).closest('[contenteditable]') !== null

/**
 * Chrome inserts a new node before it removes the old one. Safari inserts all new nodes of a
 * paragraph after it has removed all old ones. In both cases, the first new node replaces the first
 * old one.
 */
function firstIn(parent: Node, come: Set<Node>): Node | undefined {
  for (const node of come)
    if (node.parentNode === parent) return isEdited(parent) ? undefined : node
  return undefined
}
