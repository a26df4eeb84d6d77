import ranges from '@fontsource/noto-color-emoji/unicode.json'

/**
 * The files of the emoji font. In Chromium, the smaller `.woff2` files render as blanks, so these
 * are `.woff` files.
 */
const FILES = import.meta.glob<string>(
  '/node_modules/@fontsource/noto-color-emoji/files/noto-color-emoji-[0-9]*.woff',
  { eager: true, query: '?url', import: 'default' },
)

/**
 * Adds the emoji font, which is split into several files. Browsers only load a file when one of its
 * emoji is displayed.
 */
export function addEmojiFont(): void {
  const family = getComputedStyle(document.documentElement).getPropertyValue('--qv-font-emoji')
  for (const [part, unicodeRange] of Object.entries(ranges)) {
    const file = Object.keys(FILES).find((path) => path.includes(`emoji-${part.slice(1, -1)}-`))
    if (file) document.fonts.add(new FontFace(family, `url(${FILES[file]})`, { unicodeRange }))
  }
}
