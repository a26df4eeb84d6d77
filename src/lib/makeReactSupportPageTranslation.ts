/**
 * For each text node that the browser's page translation has removed, the node that was inserted in
 * its place.
 */
const replacements = new WeakMap<Node, Node>()

/** The child nodes of an element before Firefox's page translation has merged their texts. */
interface MergedText {
  parent: Node
  parts: Node[]
  /** The original texts of the nodes that Firefox has changed. */
  originalTexts: Map<Node, string | null>
}

/**
 * Original texts of the elements in which Firefox's page translation has merged text nodes. Each
 * entry is stored under the element and under each of its text nodes.
 */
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
export function makeReactSupportPageTranslation(): void {
  const { appendChild, insertBefore, removeChild } = Node.prototype
  const observer = new MutationObserver(trackTranslatedTextNodes)
  observer.observe(document.body, {
    childList: true,
    characterDataOldValue: true,
    subtree: true,
  })

  Node.prototype.appendChild = function <Child extends Node>(this: Node, node: Child) {
    restoreMergedTexts(this)
    appendChild.call(this, getTranslatedNode(node))
    return node
  }
  Node.prototype.insertBefore = function <Child extends Node>(
    this: Node,
    node: Child,
    next: Node | null,
  ) {
    restoreMergedTexts(this)
    let referenceNode = next && next.parentNode !== this ? getNodeShownAfterTranslation(next) : next
    // The translation may have wrapped the reference node in other elements. Find the outermost
    // one, which is a direct child of the parent (`this`).
    while (referenceNode && referenceNode.parentNode !== this)
      referenceNode = referenceNode.parentNode
    insertBefore.call(this, getTranslatedNode(node), referenceNode)
    return node
  }
  Node.prototype.removeChild = function <Child extends Node>(this: Node, node: Child) {
    restoreMergedTexts(this)
    const displayedNode = node.parentNode === this ? node : getNodeShownAfterTranslation(node)
    if (displayedNode.parentNode) removeChild.call(displayedNode.parentNode, displayedNode)
    return node
  }

  /**
   * Returns the node that currently displays the text of `node`. The browser may have just
   * translated the text, so process pending mutation records first.
   */
  function getNodeShownAfterTranslation(node: Node): Node {
    trackTranslatedTextNodes(observer.takeRecords())
    return getTranslatedNode(node)
  }

  function trackTranslatedTextNodes(changes: MutationRecord[]): void {
    recordTextsMergedByTranslation(changes)
    let addedTexts: Set<Node> | undefined
    for (const { type, target, removedNodes } of changes) {
      if (type === 'characterData') restoreOriginalText(target)
      if (mergedTexts.has(target)) continue
      for (const text of removedNodes) {
        if (text.parentNode || !isTextOrFontNode(text)) continue
        addedTexts ??= new Set(
          changes.flatMap(({ addedNodes }) => [...addedNodes].filter(isTextOrFontNode)),
        )
        const replacement = findTranslationOfRemovedText(target, addedTexts)
        if (!replacement) continue
        addedTexts.delete(replacement)
        replacements.set(text, replacement)
        // Remove the opposite entry. If two nodes were each stored as the replacement of the other,
        // `getTranslatedNode` would never end.
        replacements.delete(replacement)
        // Observe a removed text node separately, because the observer of the page no longer
        // includes it.
        observer.observe(text, { characterData: true })
      }
    }
  }

  function restoreOriginalText(text: Node): void {
    const mergedText = mergedTexts.get(text)
    if (mergedText && !mergedText.originalTexts.has(text)) restoreMergedTexts(text)
    const displayedNode = getTranslatedNode(text)
    if (displayedNode === text) return
    displayedNode.parentNode?.replaceChild(text, displayedNode)
    replacements.delete(text)
    // Ignore this change, because it wasn't made by a translation.
    observer.takeRecords()
  }

  /**
   * Finds texts that Firefox's page translation has merged. Firefox is the only browser that
   * removes a text node from the page, changes it, and then inserts it again.
   */
  function recordTextsMergedByTranslation(changes: MutationRecord[]): void {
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
    for (const text of parts.filter(isTextOrFontNode)) {
      mergedTexts.set(text, mergedText)
      observer.observe(text, { characterData: true })
    }
    return mergedText
  }

  function restoreMergedTexts(node: Node): void {
    if (!mergedTexts.has(node)) return
    // Process pending mutation records first. They show which texts React has changed since the
    // translation, so that these aren't reset to their old text.
    trackTranslatedTextNodes(observer.takeRecords())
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

function getTranslatedNode(node: Node): Node {
  let displayedNode = node
  while (!displayedNode.parentNode) {
    const replacement = replacements.get(displayedNode)
    if (!replacement) break
    displayedNode = replacement
  }
  return displayedNode
}

/** Returns whether a node is text. Chrome's page translation wraps text in a `<font>` element. */
const isTextOrFontNode = ({ nodeType, nodeName }: Node) =>
  nodeType === Node.TEXT_NODE || nodeName === 'FONT'

/**
 * Whether an element is editable. Its texts are ignored, because the browser manages its text nodes
 * itself.
 */
const isEditable = (element: Node) => (element as Element).closest('[contenteditable]') !== null

/**
 * Finds the translation that replaces a removed text node. Chrome inserts a new node before it
 * removes the old one. Safari inserts all new nodes of a paragraph after it has removed all old
 * ones. In both cases, the first new node replaces the first old one.
 */
function findTranslationOfRemovedText(parent: Node, addedTexts: Set<Node>): Node | undefined {
  for (const node of addedTexts)
    if (node.parentNode === parent) return isEditable(parent) ? undefined : node
  return undefined
}
