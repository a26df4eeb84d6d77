import { device } from './device/native.ts'

const VARIABLE = '--qv-native-header-bottom'

/**
 * Keeps the CSS variable for the bottom edge of the app's header up to date. Panels and menus open
 * below it.
 */
export function startHeaderSync(): void {
  const header = document.getElementById('qv-app-header')
  if (header) return syncHeaderPositionToCss(header)
  const observer = new MutationObserver(() => {
    const renderedHeader = document.getElementById('qv-app-header')
    if (!renderedHeader) return
    observer.disconnect()
    syncHeaderPositionToCss(renderedHeader)
  })
  observer.observe(document.getElementById('root')!, { childList: true, subtree: true })
}

function syncHeaderPositionToCss(header: HTMLElement): void {
  const { documentElement: page } = document
  const updateHeaderBottomVariable = () => {
    const bottom = `${header.getBoundingClientRect().bottom}px`
    // Don't write the same value again, because this would trigger the observer below in an endless
    // loop.
    if (page.style.getPropertyValue(VARIABLE) !== bottom) page.style.setProperty(VARIABLE, bottom)
  }
  updateHeaderBottomVariable()
  // Observe the border box, because the header's padding makes room for the connection notice.
  new ResizeObserver(updateHeaderBottomVariable).observe(header, { box: 'border-box' })
  window.addEventListener('resize', updateHeaderBottomVariable)
  window.visualViewport?.addEventListener('resize', updateHeaderBottomVariable)
  // On Android, also observe the `style` attribute, because the native host writes its safe areas
  // into it.
  if (device.platform === 'android')
    new MutationObserver(updateHeaderBottomVariable).observe(page, { attributeFilter: ['style'] })
}
