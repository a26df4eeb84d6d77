'use strict'
// Runs in the page that the user is trying, before any of the page's own scripts.
// `buildPreviewDocument` provides `token`, and the `nonce` without which no script runs.
// The page may be hostile. Everything that keeps it inside therefore saves the browser's own
// functions now, before the page can replace them, and only calls them by `apply`.
document.currentScript.remove()

const { parent, Event, MouseEvent, MutationObserver, setTimeout } = window
const { apply } = Reflect
const { attachShadow, getAttribute, matches, remove, setAttribute } = Element.prototype
const { composedPath, initEvent, preventDefault } = Event.prototype
const { addEventListener: listen, dispatchEvent } = EventTarget.prototype
const { click } = HTMLElement.prototype
const { disconnect, observe } = MutationObserver.prototype
const getGetter = (owner, name) => Object.getOwnPropertyDescriptor(owner, name).get
const typeOf = getGetter(Event.prototype, 'type')
const bubblesOf = getGetter(Event.prototype, 'bubbles')
const isConnected = getGetter(Node.prototype, 'isConnected')
const controlOf = getGetter(HTMLLabelElement.prototype, 'control')
const KEYS = ['ctrlKey', 'metaKey', 'shiftKey', 'altKey'].map((name) =>
  getGetter(MouseEvent.prototype, name),
)
const { exec } = RegExp.prototype
const { slice } = String.prototype

const lockProperty = (owner, name, value) =>
  Object.defineProperty(owner, name, { value, writable: false, configurable: false })

// The content policy doesn't cover peer connections or what a phone's web view adds to each frame.
// `XSLTProcessor` and `createDocument` could create elements that this script doesn't see.
for (const name of [
  'RTCPeerConnection',
  'webkitRTCPeerConnection',
  'webkit',
  'androidBridge',
  'XSLTProcessor',
])
  lockProperty(window, name, undefined)
lockProperty(DOMImplementation.prototype, 'createDocument', undefined)

// After any click, a page could write its own text to the clipboard. Copying by keyboard or menu
// doesn't need this function.
const { execCommand } = Document.prototype
lockProperty(Document.prototype, 'execCommand', function (command, dialog = false, value = '') {
  const name = `${command}`
  if (apply(exec, /^(copy|cut)$/i, [name])) {
    reportBlocked()
    return false
  }
  const isMarkup = apply(exec, /^insertHTML$/i, [name])
  return apply(execCommand, this, [
    name,
    dialog,
    isMarkup ? removeOutwardElements(`${value}`) : value,
  ])
})

// Links look up host names and connect in spite of the content policy, as soon as they are in the
// page. A frame would have all of the above again. So neither can be created, by script or in HTML.
const OUTWARD = 'link, iframe, frame, object, embed, fencedframe'
const OUTWARD_MARKUP =
  /<(?:!ENTITY|(?:[^\s<>/:]+:)?(?:link|iframe|frame|object|embed|fencedframe)(?=[\s/>]))/i
const { createElement } = Document.prototype

for (const name of ['createElement', 'createElementNS']) {
  const create = Document.prototype[name]
  lockProperty(Document.prototype, name, function (...given) {
    const element = apply(create, this, given)
    if (apply(matches, element, ['script'])) apply(setAttribute, element, ['nonce', nonce])
    if (!apply(matches, element, [OUTWARD])) return element
    reportBlocked()
    return apply(createElement, document, ['meta'])
  })
}

const { define } = CustomElementRegistry.prototype
lockProperty(CustomElementRegistry.prototype, 'define', function (name, element) {
  apply(define, this, [name, element])
})

function removeOutwardElements(markup) {
  let checkedMarkup = ''
  for (let found; (found = apply(exec, OUTWARD_MARKUP, [markup]));) {
    checkedMarkup += `${apply(slice, markup, [0, found.index])}<meta data-refused `
    markup = apply(slice, markup, [found.index + found[0].length])
    reportBlocked()
  }
  return checkedMarkup + markup
}

const returnUnchanged = (text) => text
window.trustedTypes?.createPolicy('default', {
  createHTML: removeOutwardElements,
  createScript: returnUnchanged,
  createScriptURL: returnUnchanged,
})
if (!window.trustedTypes) checkHtmlBeforeParsing()
lockProperty(window, 'trustedTypes', undefined)

/** In browsers without Trusted Types, every function that parses HTML has to check it first. */
function checkHtmlBeforeParsing() {
  for (const [owner, name] of [
    [Element.prototype, 'innerHTML'],
    [Element.prototype, 'outerHTML'],
    [ShadowRoot.prototype, 'innerHTML'],
  ]) {
    const { get, set } = Object.getOwnPropertyDescriptor(owner, name)
    Object.defineProperty(owner, name, {
      get,
      set(markup) {
        apply(set, this, [markup === null ? '' : removeOutwardElements(`${markup}`)])
      },
      configurable: false,
    })
  }
  for (const [owner, name] of [
    [Element.prototype, 'insertAdjacentHTML'],
    [Range.prototype, 'createContextualFragment'],
    [DOMParser.prototype, 'parseFromString'],
  ]) {
    const read = owner[name]
    lockProperty(owner, name, function (first, second) {
      return apply(read, this, [
        removeOutwardElements(`${first}`),
        removeOutwardElements(`${second}`),
      ])
    })
  }
}

// If a frame gets in anyway, it is removed before it can run a script. Objects that are passed to
// the browser have no prototype, because the page could change it.
const ALL = { __proto__: null, childList: true, subtree: true }

function removeFramesWhenAdded(root, querySelector) {
  const removeFrames = () => {
    for (let frame; (frame = apply(querySelector, root, [OUTWARD]));) apply(remove, frame, [])
  }
  apply(observe, new MutationObserver(removeFrames), [root, ALL])
}

removeFramesWhenAdded(document, Document.prototype.querySelector)
const { querySelector } = DocumentFragment.prototype
lockProperty(Element.prototype, 'attachShadow', function (options) {
  const open = { __proto__: null, ...options, mode: 'open', clonable: false }
  const root = apply(attachShadow, this, [open])
  removeFramesWhenAdded(root, querySelector)
  return root
})

// The other ways to create a shadow root use the parser. Reopening the document would also remove
// all listeners of this script.
const KNOWN = /^(inner|outer|get|insertAdjacent)HTML$/
for (const owner of [Element.prototype, ShadowRoot.prototype, Document])
  for (const name of Object.getOwnPropertyNames(owner))
    if (/html/i.test(name) && !KNOWN.test(name)) delete owner[name]

function write(...texts) {
  const script = document.currentScript
  if (script?.isConnected) script.insertAdjacentHTML('beforebegin', texts.join(''))
  else document.body?.insertAdjacentHTML('beforeend', texts.join(''))
}
lockProperty(Document.prototype, 'write', write)
lockProperty(Document.prototype, 'writeln', write)
lockProperty(Document.prototype, 'close', () => {})
lockProperty(Document.prototype, 'open', () => {
  document.body?.replaceChildren()
  return document
})

const isOneOf = (node, selector) => {
  try {
    return apply(matches, node, [selector])
  } catch {
    return false // The document and the window aren't elements.
  }
}

function findInEventPath(event, selector) {
  const path = apply(composedPath, event, [])
  for (let at = 0; at < path.length; at++) if (isOneOf(path[at], selector)) return path[at]
  return null
}

/** The page can add a URL to these after this check. `use` hides the links that it copies. */
const POSSIBLE_LINKS = 'a, area, use, math, math *'

const preventDefaultOf = (event) => apply(preventDefault, event, [])

function hasKey(event) {
  try {
    for (let at = 0; at < KEYS.length; at++) if (apply(KEYS[at], event, [])) return true
  } catch {
    // A click that a script creates needn't be a mouse event.
  }
  return false
}

/** Number of events that the page itself is dispatching at the moment. */
let sending = 0

function send(way, target, given) {
  sending++
  try {
    return apply(way, target, given)
  } finally {
    sending--
  }
}

const PRESS = /click$|^key|^DOMActivate$/
const CONTROL = 'button, input, select, textarea'

/**
 * Returns the link that a click on the target could open, or the label that could pass the click on
 * to one. Finds it with an event whose name the page doesn't know. Labels don't pass on clicks on a
 * control.
 */
function findOpener(target, withKey) {
  let found = target
  const look = (event) => {
    const path = apply(composedPath, event, [])
    const isInPage = path[path.length - 1] === window
    const isPassedOn = !isInPage || withKey || !isOneOf(target, CONTROL)
    found = findInEventPath(event, isPassedOn ? `${POSSIBLE_LINKS}, label` : POSSIBLE_LINKS)
  }
  apply(listen, target, [token, look, { __proto__: null, once: true }])
  apply(dispatchEvent, target, [new Event(token, { __proto__: null, composed: true })])
  return found
}

// The page can stop its own events before they get here, or dispatch them outside of the document.
// So their default action is prevented in advance. The page's own listeners still receive them.
function dispatch(event) {
  const type = apply(typeOf, event, [])
  const opener = apply(exec, PRESS, [type]) && findOpener(this, hasKey(event))
  if (opener) {
    apply(initEvent, event, [type, apply(bubblesOf, event, []), true])
    preventDefaultOf(event)
  }
  const isDone = send(dispatchEvent, this, [event])
  const control = type === 'click' && isOneOf(opener, 'label') && apply(controlOf, opener, [])
  if (control && control !== this) apply(press, control, [])
  return isDone
}
function press() {
  if (!findOpener(this, false)) return send(click, this, [])
  const made = { __proto__: null, bubbles: true, cancelable: true, composed: true }
  apply(dispatch, this, [new MouseEvent('click', made)])
}
EventTarget.prototype.dispatchEvent = dispatch
HTMLElement.prototype.click = press

const leadsOut = (node) =>
  isOneOf(node, ':any-link') && apply(getAttribute, node, ['href'])?.[0] !== '#'
const isLost = (node) => isOneOf(node, 'label') && !apply(isConnected, node, [])
const CHANGES = { __proto__: null, attributes: true, childList: true }

/**
 * Prevents clicks that lead out of the page, even if a listener of the page only adds the URL
 * during the click.
 */
function keepInside(event) {
  const path = apply(composedPath, event, [])
  const look = () => {
    for (let at = 0; at < path.length; at++)
      if (leadsOut(path[at]) || isLost(path[at])) preventDefaultOf(event)
  }
  look()
  // With a modifier key, links open in new windows, which no sandbox prevents.
  if ((sending || hasKey(event)) && findInEventPath(event, POSSIBLE_LINKS)) preventDefaultOf(event)
  if (sending) return
  const changes = new MutationObserver(look)
  // The last one is the window.
  for (let at = 0; at < path.length - 1; at++) apply(observe, changes, [path[at], CHANGES])
  setTimeout(() => apply(disconnect, changes, []))
}

// Other mouse buttons also open links in new windows.
addEventListener('auxclick', preventDefaultOf, true)
// Firefox connects to a link's host as soon as the mouse button is pressed. Preventing that means
// that links don't get the focus on click, as in Safari.
if ('mozInnerScreenX' in window)
  addEventListener(
    'mousedown',
    (event) => {
      if (findInEventPath(event, POSSIBLE_LINKS)) preventDefaultOf(event)
    },
    true,
  )
addEventListener(
  'click',
  (event) => {
    keepInside(event)
    if (!event.defaultPrevented) {
      const link = findInEventPath(event, ':any-link')
      if (link) stayInPage(event, link, link.getAttribute('href'))
      else submitAfter(event)
    }
    // Labels pass on clicks as if the user had made them, even clicks by the page's scripts.
    if (event.isTrusted && !sending) noteAction(event)
    schedule()
  },
  true,
)

/**
 * In this frame, "#faq" refers to the app's URL, not to this page. The sandbox prevents the link
 * from opening a new window. The page only scrolls after its own listeners have run, because they
 * can cancel the click.
 */
function stayInPage(event, link, address) {
  const target = link.getAttribute('target')
  apply(setAttribute, link, ['target', '_blank'])
  setTimeout(() => {
    if (target === null) link.removeAttribute('target')
    else link.setAttribute('target', target)
    if (event.defaultPrevented) return
    // Setting the same hash again doesn't scroll.
    if (location.hash === address) location.hash = ''
    location.hash = address
  })
}

let submits = 0
addEventListener('submit', () => {
  submits++
  schedule()
})

/** In a sandbox without forms, some browsers don't even fire a `submit` event. */
function submitAfter(event) {
  const button = event.target.closest?.('button, input')
  const form = /^(submit|image)$/.test(button?.type) && button.form
  if (!form) return
  const before = submits
  setTimeout(() => {
    if (event.defaultPrevented || submits !== before || !form.isConnected) return
    if (!form.noValidate && !button.formNoValidate && !form.reportValidity()) return
    const submit = { bubbles: true, cancelable: true, submitter: button }
    const isDone = form.dispatchEvent(new SubmitEvent('submit', submit))
    if (isDone && form.getAttribute('method') === 'dialog')
      form.closest('dialog')?.close(button.value)
  })
}

let lastAction = ''
let error = ''
let timer = 0
let waitingSince = 0

const clean = (text) => (text ?? '').replace(/\s+/g, ' ').trim()
const nameOf = (element) => clean(element.getAttribute('aria-label')) || clean(element.textContent)

function noteAction({ target }) {
  const control = target.closest?.('button, a, summary, [role="tab"]')
  if (control) lastAction = nameOf(control).slice(0, 160)
}

function recordError(message) {
  error = clean(message).slice(0, 300)
  schedule()
}
function reportBlocked() {
  recordError('This preview requested an unsupported external resource or action.')
}
addEventListener('error', ({ message }) => recordError(message))
addEventListener('unhandledrejection', () => recordError('A preview action could not finish.'))
addEventListener('securitypolicyviolation', reportBlocked)

/** Reports when the page is idle, or once a second while it keeps changing. */
function schedule() {
  clearTimeout(timer)
  waitingSince ||= Date.now()
  timer = setTimeout(report, Date.now() - waitingSince < 1000 ? 120 : 0)
}

function report() {
  clearTimeout(timer)
  waitingSince = 0
  const state = { text: readText(), controls: readControls(), lastAction, error }
  parent.postMessage({ ...state, type: 'qv:interactive-preview-state', token }, '*')
}

const isVisible = (element) =>
  element.getClientRects().length > 0 &&
  getComputedStyle(element).visibility !== 'hidden' &&
  !element.closest('[hidden], [aria-hidden="true"], [data-panel-private]')

const UNREAD = 'script, style, textarea, input, select, pre, code'

function readText() {
  const texts = []
  const walker = document.createTreeWalker(document.body ?? document, NodeFilter.SHOW_TEXT)
  for (let length = 0; length < 4000 && walker.nextNode();) {
    const { parentElement: box, data } = walker.currentNode
    const text = clean(data)
    if (!text || !box || box.closest(UNREAD) || box.isContentEditable || !isVisible(box)) continue
    texts.push(text)
    length += text.length
  }
  return texts.join(' ').slice(0, 4000)
}

const CONTROLS = 'button, a, summary, [role="tab"], input[type="button"], input[type="submit"]'

const readControls = () =>
  Array.from(document.querySelectorAll(CONTROLS))
    .filter(isVisible)
    .slice(0, 40)
    .map((control) => (nameOf(control) || clean(control.getAttribute('value'))).slice(0, 100))
    .join(' | ')
    .slice(0, 1200)

addEventListener('input', schedule)
addEventListener('change', schedule)
addEventListener('message', ({ source, data }) => {
  if (source === parent && data === 'qv:preview-snapshot') report()
})
addEventListener('DOMContentLoaded', () => {
  const all = { subtree: true, childList: true, characterData: true, attributes: true }
  if (document.body) new MutationObserver(schedule).observe(document.body, all)
  report()
})
