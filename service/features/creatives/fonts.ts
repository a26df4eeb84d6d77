import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import {
  SYSTEM_FONT_CATALOG,
  type FontCatalogEntry,
} from '../../../src/creatives/document/fonts.ts'
import { refuse, type World } from '../../world/world.ts'

const FILES = join(process.cwd(), 'node_modules/@fontsource/lato/files')

/** The weight and style of each file. */
const FACES = ['400-normal', '400-italic', '700-normal']

export const FONT_CATALOG: readonly FontCatalogEntry[] = [
  ...SYSTEM_FONT_CATALOG,
  {
    family: 'Lato',
    category: 'sans-serif',
    source: 'hosted',
    faces: FACES.map((name) => {
      const [weight = '', style = ''] = name.split('-')
      return { url: `/api/creatives/fonts/lato-${name}`, weight, style }
    }),
  },
]

/** The files of the one hosted font. */
export default function fonts(world: World): void {
  world.on('GET /api/creatives/fonts/:name', async ({ params }) => {
    const face = FACES.find((name) => params.name === `lato-${name}`)
    if (!face) throw refuse(404, 'There is no such font.')
    const file = await readFile(join(FILES, `lato-latin-${face}.woff2`))
    return new Response(new Uint8Array(file), { headers: { 'Content-Type': 'font/woff2' } })
  })
}
