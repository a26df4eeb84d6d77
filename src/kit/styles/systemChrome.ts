import { hexToRgb, opaqueHexColor } from '../../lib/colors.ts'

/** Applies the current theme to the browser's toolbars and the phone's status bar. */
export function syncSystemChromeFromTheme(): void {
  const style = getComputedStyle(document.documentElement)
  const color = opaqueHexColor(style.getPropertyValue('--qv-status-bar-bg'))
  const rgb = hexToRgb(color ?? '')
  if (!color || !rgb) return
  const [red, green, blue] = rgb
  const brightness = (299 * red + 587 * green + 114 * blue) / 1000
  setMetaContent('theme-color', color)
  setMetaContent(
    'apple-mobile-web-app-status-bar-style',
    brightness > 160 ? 'default' : 'black-translucent',
  )
}

const setMetaContent = (name: string, content: string) =>
  document.querySelector(`meta[name="${name}"]`)?.setAttribute('content', content)
