/**
 * Loads the fonts before any text renders. Call this once the script has loaded, because fonts
 * would delay it.
 */
export function preloadThemeFont(): void {
  const families = getComputedStyle(document.documentElement).getPropertyValue('--qv-font-family')
  for (const weight of [400, 700])
    void document.fonts?.load(`${weight} 1em ${families.split(',')[0]}`).catch(() => {})
}
