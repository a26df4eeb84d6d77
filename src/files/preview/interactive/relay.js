'use strict'
// Runs around the page that the user is trying, in a sandbox of its own. `buildPreviewDocument`
// provides `token`, the `page` and the `features` that it can't use.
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

// If the page tries to navigate away, Firefox and Safari keep it and load nothing.
addEventListener('securitypolicyviolation', () => {
  blocked = BLOCKED
  ask()
})
// In other browsers, the page is gone after that. What doesn't respond isn't the page anymore.
frame.addEventListener('load', () => {
  isSilent = true
  ask()
  setTimeout(() => {
    if (isSilent) tell({ error: BLOCKED })
  }, 1000)
})
document.body.append(frame)
