import { device } from './device/native.ts'

const VARIABLE = '--qv-native-header-bottom'

/**
 * Keeps the CSS variable for the bottom edge of the app's header up to date. Panels and menus open
 * below it.
 */
export function startHeaderSync(): void {
  const header = document.getElementById('qv-app-header')
  if (header) return trackHeaderPosition(header)
  const observer = new MutationObserver(() => {
    const renderedHeader = document.getElementById('qv-app-header')
    if (!renderedHeader) return
    observer.disconnect()
    trackHeaderPosition(renderedHeader)
  })
  observer.observe(document.getElementById('root')!, { childList: true, subtree: true })
}

function trackHeaderPosition(header: HTMLElement): void {
  const { documentElement: page } = document
  const updateHeaderBottom = () => {
    const bottom = `${header.getBoundingClientRect().bottom}px`
    // Don't write the same value again, because this would trigger the observer below in an endless
    // loop.
    if (page.style.getPropertyValue(VARIABLE) !== bottom) page.style.setProperty(VARIABLE, bottom)
  }
  updateHeaderBottom()
  // Observe the border box, because the header's padding makes room for the connection notice.
  new ResizeObserver(updateHeaderBottom).observe(header, { box: 'border-box' })
  window.addEventListener('resize', updateHeaderBottom)
  window.visualViewport?.addEventListener('resize', updateHeaderBottom)
  // On Android, also observe the `style` attribute, because the native host writes its safe areas
  // into it.
  if (device.platform === 'android')
    new MutationObserver(updateHeaderBottom).observe(page, { attributeFilter: ['style'] })
}
