/** For each text node that a translation has removed, the node that was inserted in its place. */
const replacements = new WeakMap<Node, Node>()

/** The children of an element before Firefox has merged their texts. */
interface MergedText {
  parent: Node
  parts: Node[]
  /** The original texts of the nodes that Firefox has changed. */
  originalTexts: Map<Node, string | null>
}

/** The merged texts of each element. They can also be found by each of its text nodes. */
const mergedTexts = new WeakMap<Node, MergedText>()

/**
 * Keeps React working when the browser translates the page. Translations replace the text nodes
 * that React has rendered. If React then removes or moves such a node, or inserts something before
 * it, the replacement is used instead. If React changes its text, the original node is restored and
 * translated again.
 *
 * Firefox keeps the text nodes, but writes a whole sentence into the first one and removes the
 * others. They are all restored before React changes the element.
 */
export function supportPageTranslation(): void {
  const { appendChild, insertBefore, removeChild } = Node.prototype
  const observer = new MutationObserver(handleMutations)
  observer.observe(document.body, {
    childList: true,
    characterDataOldValue: true,
    subtree: true,
  })

  Node.prototype.appendChild = function <Child extends Node>(this: Node, node: Child) {
    restoreMergedTexts(this)
    appendChild.call(this, getDisplayedNode(node))
    return node
  }
  Node.prototype.insertBefore = function <Child extends Node>(
    this: Node,
    node: Child,
    next: Node | null,
  ) {
    restoreMergedTexts(this)
    let referenceNode = next && next.parentNode !== this ? getLatestDisplayedNode(next) : next
    // The translation may have wrapped the node in an element.
    while (referenceNode && referenceNode.parentNode !== this)
      referenceNode = referenceNode.parentNode
    insertBefore.call(this, getDisplayedNode(node), referenceNode)
    return node
  }
  Node.prototype.removeChild = function <Child extends Node>(this: Node, node: Child) {
    restoreMergedTexts(this)
    const displayedNode = node.parentNode === this ? node : getLatestDisplayedNode(node)
    if (displayedNode.parentNode) removeChild.call(displayedNode.parentNode, displayedNode)
    return node
  }

  /** The text may have just been translated, so handle pending changes first. */
  function getLatestDisplayedNode(node: Node): Node {
    handleMutations(observer.takeRecords())
    return getDisplayedNode(node)
  }

  function handleMutations(changes: MutationRecord[]): void {
    recordMergedTexts(changes)
    let addedTexts: Set<Node> | undefined
    for (const { type, target, removedNodes } of changes) {
      if (type === 'characterData') restoreOriginalText(target)
      if (mergedTexts.has(target)) continue
      for (const text of removedNodes) {
        if (text.parentNode || !isText(text)) continue
        addedTexts ??= new Set(changes.flatMap(({ addedNodes }) => [...addedNodes].filter(isText)))
        const replacement = findAddedText(target, addedTexts)
        if (!replacement) continue
        addedTexts.delete(replacement)
        replacements.set(text, replacement)
        // Remove the opposite entry. If two nodes replaced each other repeatedly, the lookup would
        // never end.
        replacements.delete(replacement)
        // Outside of the page, the node has to be observed separately.
        observer.observe(text, { characterData: true })
      }
    }
  }

  function restoreOriginalText(text: Node): void {
    const mergedText = mergedTexts.get(text)
    if (mergedText && !mergedText.originalTexts.has(text)) restoreMergedTexts(text)
    const displayedNode = getDisplayedNode(text)
    if (displayedNode === text) return
    displayedNode.parentNode?.replaceChild(text, displayedNode)
    replacements.delete(text)
    // This change isn't a translation, so ignore it.
    observer.takeRecords()
  }

  /**
   * Finds texts that Firefox has merged. No other browser changes a text node while it is removed
   * from the page, and then inserts it again.
   */
  function recordMergedTexts(changes: MutationRecord[]): void {
    if (!changes.some(({ type }) => type === 'characterData')) return
    const removedFrom = new Map<Node, Node>()
    for (const { type, target, oldValue, addedNodes, removedNodes } of changes) {
      for (const node of removedNodes) removedFrom.set(node, target)
      for (const node of addedNodes) removedFrom.delete(node)
      if (type !== 'characterData') continue
      const parent = target.parentNode && removedFrom.get(target)
      if (!parent) mergedTexts.get(target)?.originalTexts.delete(target)
      else {
        const originalTexts = (mergedTexts.get(parent) ?? recordMergedText(parent, changes))
          ?.originalTexts
        if (!originalTexts?.has(target)) originalTexts?.set(target, oldValue)
      }
    }
  }

  function recordMergedText(parent: Node, changes: MutationRecord[]): MergedText | undefined {
    const removed = changes.flatMap((change) =>
      change.target === parent ? [...change.removedNodes] : [],
    )
    const parts = [...new Set(removed)]
    if (parts.length === 1 || isEditable(parent)) return undefined
    const mergedText = { parent, parts, originalTexts: new Map<Node, string | null>() }
    mergedTexts.set(parent, mergedText)
    for (const text of parts.filter(isText)) {
      mergedTexts.set(text, mergedText)
      observer.observe(text, { characterData: true })
    }
    return mergedText
  }

  function restoreMergedTexts(node: Node): void {
    if (!mergedTexts.has(node)) return
    // Handle pending changes first, to keep what React has already written.
    handleMutations(observer.takeRecords())
    const mergedText = mergedTexts.get(node)
    if (!mergedText) return
    const { parent, parts, originalTexts } = mergedText
    for (const each of [parent, ...parts])
      if (mergedTexts.get(each) === mergedText) mergedTexts.delete(each)
    for (const [text, originalText] of originalTexts) text.nodeValue = originalText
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

function getDisplayedNode(node: Node): Node {
  let displayedNode = node
  while (!displayedNode.parentNode) {
    const replacement = replacements.get(displayedNode)
    if (!replacement) break
    displayedNode = replacement
  }
  return displayedNode
}

/** Returns whether a node is text. Chrome's page translation wraps text in a `<font>` element. */
const isText = ({ nodeType, nodeName }: Node) => nodeType === Node.TEXT_NODE || nodeName === 'FONT'

/** Whether the element is editable. The browser then manages its text nodes. */
const isEditable = (element: Node) => (element as Element).closest('[contenteditable]') !== null

/**
 * Finds the node that replaces a removed text. Chrome inserts a new node before it removes the old
 * one. Safari inserts all new nodes of a paragraph after it has removed all old ones. In both
 * cases, the first new node replaces the first old one.
 */
function findAddedText(parent: Node, addedTexts: Set<Node>): Node | undefined {
  for (const node of addedTexts)
    if (node.parentNode === parent) return isEditable(parent) ? undefined : node
  return undefined
}
