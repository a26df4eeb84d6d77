import { useEffect, useState } from 'react'
import { syncSystemChromeFromTheme } from '../../../kit/styles/systemChrome.ts'
import { getThemeCssVariables, type ThemeDefaults, type ThemeSettings } from './themeVariables.ts'

/** Shows the edited theme in the whole app while `isShown` is true. */
export function useThemePreview(
  settings: ThemeSettings,
  defaults: ThemeDefaults,
  isShown: boolean,
): void {
  const [preview] = useState(createThemePreviewController)
  useEffect(() => {
    if (isShown) preview.show(() => getThemeCssVariables(settings, defaults))
  }, [preview, settings, defaults, isShown])
  useEffect(() => (isShown ? preview.remove : undefined), [preview, isShown])
}

/**
 * Creates the style sheet for the preview. It is inserted after that of the saved theme, so that it
 * takes precedence.
 */
function createThemePreviewController() {
  let frame = 0
  let sheet: HTMLStyleElement | null = null
  let lastCss = ''

  return {
    /**
     * Applies the theme's variables to the page. Updates at most once per frame, even while a color
     * is being dragged.
     */
    show(getVariables: () => Record<string, string>) {
      cancelAnimationFrame(frame)
      frame = requestAnimationFrame(() => {
        const declarations = Object.entries(getVariables()).map(
          ([name, value]) => `${name}: ${value};`,
        )
        const css = `:root { ${declarations.join(' ')} }`
        if (sheet && css === lastCss) return
        if (!sheet) {
          sheet = document.createElement('style')
          sheet.id = 'qv-theme-preview'
          document.head.append(sheet)
        }
        sheet.textContent = lastCss = css
        syncSystemChromeFromTheme()
      })
    },
    remove() {
      cancelAnimationFrame(frame)
      sheet?.remove()
      sheet = null
      syncSystemChromeFromTheme()
    },
  }
}
