'use strict'
// Runs around the page that is tried, in a sandbox of its own. `buildPreviewDocument` gives it
// `token`, the `page` and the `features` that it may not use.
const STATE = 'qv:interactive-preview-state'
const SNAPSHOT = 'qv:preview-snapshot'

const frame = document.createElement('iframe')
frame.setAttribute('sandbox', 'allow-scripts')
frame.referrerPolicy = 'no-referrer'
frame.title = 'Interactive prototype'
frame.allow = features
frame.srcdoc = page

const tell = ({ text = '', controls = '', lastAction = '', error = '' }) =>
  parent.postMessage(
    {
      type: STATE,
      token,
      text: String(text).slice(0, 4000),
      controls: String(controls).slice(0, 1200),
      lastAction: String(lastAction).slice(0, 160),
      error: String(error).slice(0, 300),
    },
    '*',
  )

addEventListener('message', ({ source, data }) => {
  if (source === parent && data === SNAPSHOT) frame.contentWindow.postMessage(SNAPSHOT, '*')
  if (source === frame.contentWindow && data?.type === STATE && data.token === token) tell(data)
})

let loads = 0
frame.addEventListener('load', () => {
  loads++
  if (loads > 1)
    tell({
      error:
        'Preview navigation was blocked. Ask Quorvin to keep the interaction inside the prototype.',
    })
})
document.body.append(frame)
