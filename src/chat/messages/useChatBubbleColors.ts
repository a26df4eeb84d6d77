import { useLayoutEffect } from 'react'

/** The theme's background colors for messages of the user and the assistant. */
const BUBBLE_COLORS = {
  'data-qv-user-bubble': 'var(--qv-user-bg, var(--qv-bg-hover))',
  'data-qv-assistant-bubble': 'var(--qv-assistant-bg, var(--qv-bg-input))',
}

const INVISIBLE = /^transparent$|[,/]\s*0(?:\.0*)?\s*\)$/

/**
 * Tells the style sheets whether message bubbles are visible. Without a background color, they need
 * no space at their sides.
 */
export const useChatBubbleColors = (): void => useLayoutEffect(trackBubbleVisibility, [])

function trackBubbleVisibility(): () => void {
  const { documentElement: root, head, body } = document
  const probes = Object.entries(BUBBLE_COLORS).map(([name, color]) => {
    const probe = document.createElement('div')
    probe.setAttribute('aria-hidden', 'true')
    probe.style.cssText = `position:fixed;inline-size:0;block-size:0;visibility:hidden;background-color:${color}`
    body.append(probe)
    return { name, probe }
  })
  const updateBubbleVisibilityAttributes = () => {
    for (const { name, probe } of probes) {
      const isInvisible = INVISIBLE.test(getComputedStyle(probe).backgroundColor)
      root.setAttribute(name, isInvisible ? 'hidden' : 'visible')
    }
  }
  updateBubbleVisibilityAttributes()
  // Check the colors again when the theme changes. It is applied by a style sheet, or by variables
  // on the root element.
  const watcher = new MutationObserver(updateBubbleVisibilityAttributes)
  watcher.observe(head, {
    childList: true,
    subtree: true,
    characterData: true,
    attributeFilter: ['href', 'media', 'disabled'],
  })
  watcher.observe(root, { attributeFilter: ['style', 'class'] })
  head.addEventListener('load', updateBubbleVisibilityAttributes, true)
  return () => {
    watcher.disconnect()
    head.removeEventListener('load', updateBubbleVisibilityAttributes, true)
    for (const { name, probe } of probes) {
      probe.remove()
      root.removeAttribute(name)
    }
  }
}
