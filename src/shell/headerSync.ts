import { device } from './device/native.ts'

const VARIABLE = '--qv-native-header-bottom'

/** Keeps the styles informed where the app's header ends: panels and menus open below it. */
export function startHeaderSync(): void {
  const header = document.getElementById('qv-app-header')
  if (header) return follow(header)
  const observer = new MutationObserver(() => {
    const drawn = document.getElementById('qv-app-header')
    if (!drawn) return
    observer.disconnect()
    follow(drawn)
  })
  observer.observe(document.getElementById('root')!, { childList: true, subtree: true })
}

function follow(header: HTMLElement): void {
  const { documentElement: page } = document
  const update = () => {
    const bottom = `${header.getBoundingClientRect().bottom}px`
    // Writing the same value again would wake the observer below without end.
    if (page.style.getPropertyValue(VARIABLE) !== bottom) page.style.setProperty(VARIABLE, bottom)
  }
  update()
  // With its padding: that is what makes room for the connection notice.
  new ResizeObserver(update).observe(header, { box: 'border-box' })
  window.addEventListener('resize', update)
  window.visualViewport?.addEventListener('resize', update)
  // The host of Android writes its safe areas into this attribute.
  if (device.platform === 'android')
    new MutationObserver(update).observe(page, { attributeFilter: ['style'] })
}
