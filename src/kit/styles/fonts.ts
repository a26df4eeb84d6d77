/** Loads the fonts after the script, which they would delay, but before any text renders. */
export function loadFonts(): void {
  const families = getComputedStyle(document.documentElement).getPropertyValue('--qv-font-family')
  for (const weight of [400, 700])
    void document.fonts?.load(`${weight} 1em ${families.split(',')[0]}`).catch(() => {})
}
