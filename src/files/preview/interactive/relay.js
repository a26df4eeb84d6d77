'use strict'
// Runs around the page that is tried, in a sandbox of its own. `buildPreviewDocument` gives it
// `token`, the `page` and the `features` that it may not use.
const STATE = 'qv:interactive-preview-state'
const SNAPSHOT = 'qv:preview-snapshot'
const BLOCKED =
  'Preview navigation was blocked. Ask Quorvin to keep the interaction inside the prototype.'

const frame = document.createElement('iframe')
frame.setAttribute('sandbox', 'allow-scripts')
frame.referrerPolicy = 'no-referrer'
frame.title = 'Interactive prototype'
frame.allow = features
frame.srcdoc = page

let blocked = ''
const tell = ({ text = '', controls = '', lastAction = '', error = '' }) =>
  parent.postMessage(
    {
      type: STATE,
      token,
      text: String(text).slice(0, 4000),
      controls: String(controls).slice(0, 1200),
      lastAction: String(lastAction).slice(0, 160),
      error: blocked || String(error).slice(0, 300),
    },
    '*',
  )

let isSilent = false
addEventListener('message', ({ source, data }) => {
  if (source === parent && data === SNAPSHOT) ask()
  if (source !== frame.contentWindow || data?.type !== STATE || data.token !== token) return
  isSilent = false
  tell(data)
})
const ask = () => frame.contentWindow.postMessage(SNAPSHOT, '*')

// Firefox and Safari keep a page that tries to lead elsewhere, and load nothing.
addEventListener('securitypolicyviolation', () => {
  blocked = BLOCKED
  ask()
})
// In others it is gone: whatever doesn't answer isn't the page any more.
frame.addEventListener('load', () => {
  isSilent = true
  ask()
  setTimeout(() => {
    if (isSilent) tell({ error: BLOCKED })
  }, 1000)
})
document.body.append(frame)
