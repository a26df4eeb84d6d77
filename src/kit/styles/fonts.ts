/**
 * Starts loading the theme's font, so that the first text can use it. Call this after the script
 * has loaded, because loading the font earlier would delay the script.
 */
export function preloadThemeFont(): void {
  const families = getComputedStyle(document.documentElement).getPropertyValue('--qv-font-family')
  for (const weight of [400, 700])
    void document.fonts?.load(`${weight} 1em ${families.split(',')[0]}`).catch(() => {})
}
