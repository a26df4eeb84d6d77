/*
 * Serves the fonts that designs can use and builds the catalog that describes them. Uploaded fonts
 * stay in an array in memory, and the catalog is put together from it on each call, so a new
 * upload shows up in the next one. The position of a font in that array is part of its URL, which
 * links the catalog to the route that returns the bytes. An upload is stored only after its family
 * name has been read from the file.
 */
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import {
  SYSTEM_FONT_CATALOG,
  type FontCatalogEntry,
} from '../../../src/creatives/document/fonts.ts'
import { refuse, type World } from '../../world/world.ts'

const FILES = join(process.cwd(), 'node_modules/@fontsource/lato/files')

/** Weight and style of each file of the hosted font. */
const FACES = ['400-normal', '400-italic', '700-normal']

const LATO: FontCatalogEntry = {
  family: 'Lato',
  category: 'sans-serif',
  source: 'hosted',
  faces: FACES.map((name) => {
    const [weight = '', style = ''] = name.split('-')
    return { url: `/api/creatives/fonts/lato-${name}`, weight, style }
  }),
}

/**
 * Endpoints for the font families in designs: system fonts, a hosted font, and those that users
 * upload.
 */
export default function fonts(world: World) {
  // Fonts may only be appended here. Removing or reordering them would make the index in an
  // existing URL lead to another font.
  const uploaded: { family: string; bytes: Buffer<ArrayBuffer> }[] = []
  const getFontCatalog = (): readonly FontCatalogEntry[] => [
    ...SYSTEM_FONT_CATALOG,
    LATO,
    ...uploaded.map(({ family }, index) => ({
      family,
      category: 'uploaded',
      source: 'uploaded',
      faces: [{ url: `/api/creatives/fonts/uploaded-${index}`, weight: '400', style: 'normal' }],
    })),
  ]
  world.on('GET /api/creatives/fonts/:name', async ({ params }) => {
    // `uploaded-2` gives the third upload. Names that don't match become index -1, which finds
    // nothing, so the hosted faces are tried next.
    const own = uploaded[Number(/^uploaded-(\d+)$/.exec(params.name)?.[1] ?? -1)]
    if (own) return new Response(own.bytes, { headers: { 'Content-Type': 'font/ttf' } })
    const face = FACES.find((name) => params.name === `lato-${name}`)
    if (!face) throw refuse(404, 'This font no longer exists.')
    const file = await readFile(join(FILES, `lato-latin-${face}.woff2`))
    return new Response(new Uint8Array(file), { headers: { 'Content-Type': 'font/woff2' } })
  })
  world.on('POST /api/creatives/uploaded-fonts', ({ json }) => {
    const input = json<{ bytes: string; license_confirmed: boolean }>()
    if (input.license_confirmed !== true)
      throw refuse(422, 'Confirm the license of the font first.')
    const bytes = Buffer.from(input.bytes ?? '', 'base64')
    const family = readFontFamily(bytes)
    if (!family) throw refuse(422, 'This font can’t be read. Choose a static TrueType font.')
    if (!uploaded.some((font) => font.family === family)) uploaded.push({ family, bytes })
    return { success: true, font_catalog: getFontCatalog() }
  })
  return { getCatalog: getFontCatalog }
}

const TRUETYPE = 0x0001_0000
const FAMILY = 1

/** Returns the family name that a TrueType font contains. */
function readFontFamily(font: Buffer): string | null {
  try {
    if (font.readUInt32BE(0) !== TRUETYPE) return null
    // The table directory starts after a 12-byte header and has 16 bytes per table, so three
    // tables have their entries at 12, 28 and 44.
    const tables = Array.from({ length: font.readUInt16BE(4) }, (_, index) => 12 + 16 * index)
    const entry = tables.find((at) => font.toString('latin1', at, at + 4) === 'name')
    if (!entry) return null
    const start = font.readUInt32BE(entry + 8)
    const texts = start + font.readUInt16BE(start + 4)
    for (let index = 0; index < font.readUInt16BE(start + 2); index++) {
      const at = start + 6 + 12 * index
      if (font.readUInt16BE(at + 6) !== FAMILY) continue
      const from = texts + font.readUInt16BE(at + 10)
      const name = font.subarray(from, from + font.readUInt16BE(at + 8))
      // Platform 1 uses one byte per letter here, others use big-endian UTF-16. Node only decodes
      // little-endian, so the bytes are swapped, in a copy because `swap16` would otherwise change
      // the uploaded font itself.
      const isWide = font.readUInt16BE(at) !== 1
      return isWide ? Buffer.from(name).swap16().toString('utf16le') : name.toString('latin1')
    }
  } catch {
    // Reading fails if the file is incomplete.
  }
  return null
}
