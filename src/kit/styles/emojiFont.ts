import ranges from '@fontsource/noto-color-emoji/unicode.json'

/** The smaller .woff2 parts come out blank in Chromium. */
const FILES = import.meta.glob<string>(
  '/node_modules/@fontsource/noto-color-emoji/files/noto-color-emoji-[0-9]*.woff',
  { eager: true, query: '?url', import: 'default' },
)

/** Each part of the font is fetched when one of its emoji shows. */
export function addEmojiFont(): void {
  const family = getComputedStyle(document.documentElement).getPropertyValue('--qv-font-emoji')
  for (const [part, unicodeRange] of Object.entries(ranges)) {
    const file = Object.keys(FILES).find((path) => path.includes(`emoji-${part.slice(1, -1)}-`))
    if (file) document.fonts.add(new FontFace(family, `url(${FILES[file]})`, { unicodeRange }))
  }
}
