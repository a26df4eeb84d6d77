import { useLayoutEffect } from 'react'

/** The theme's background colors for messages of the user and the assistant. */
const COLOURS = {
  'data-qv-user-bubble': 'var(--qv-user-bg, var(--qv-bg-hover))',
  'data-qv-assistant-bubble': 'var(--qv-assistant-bg, var(--qv-bg-input))',
}

const INVISIBLE = /^transparent$|[,/]\s*0(?:\.0*)?\s*\)$/

/**
 * Tells the style sheets whether message bubbles are visible. Without a background color, they need
 * no space at their sides.
 */
export const useChatBubbleColors = (): void => useLayoutEffect(watch, [])

function watch(): () => void {
  const { documentElement: root, head, body } = document
  const probes = Object.entries(COLOURS).map(([name, colour]) => {
    const probe = document.createElement('div')
    probe.setAttribute('aria-hidden', 'true')
    probe.style.cssText = `position:fixed;inline-size:0;block-size:0;visibility:hidden;background-color:${colour}`
    body.append(probe)
    return { name, probe }
  })
  const read = () => {
    for (const { name, probe } of probes) {
      const isInvisible = INVISIBLE.test(getComputedStyle(probe).backgroundColor)
      root.setAttribute(name, isInvisible ? 'hidden' : 'visible')
    }
  }
  read()
  // A new theme is applied by a style sheet, or by variables on the root element.
  const watcher = new MutationObserver(read)
  watcher.observe(head, {
    childList: true,
    subtree: true,
    characterData: true,
    attributeFilter: ['href', 'media', 'disabled'],
  })
  watcher.observe(root, { attributeFilter: ['style', 'class'] })
  head.addEventListener('load', read, true)
  return () => {
    watcher.disconnect()
    head.removeEventListener('load', read, true)
    for (const { name, probe } of probes) {
      probe.remove()
      root.removeAttribute(name)
    }
  }
}
