import { createClient, saying } from '../../lib/http.ts'
import type { FontCatalogEntry } from '../document/fonts.ts'

/** What is on its way or there, by the address of its file. Whatever fails may be tried again. */
const faces = new Map<string, Promise<void>>()

const request = createClient(saying('Font could not be loaded. Please try again.'))

/** Makes a hosted family ready to be drawn with; the fonts of the device are ready. */
export async function loadCreativeFont(
  family: string,
  catalog: readonly FontCatalogEntry[],
): Promise<void> {
  const entry = catalog.find((known) => known.family === family)
  const loading = entry?.faces.map((face) => {
    const begun = faces.get(face.url) ?? register(family, face)
    faces.set(face.url, begun)
    begun.catch(() => faces.delete(face.url))
    return begun
  })
  await Promise.all(loading ?? [])
}

async function register(
  family: string,
  { url, style, weight }: FontCatalogEntry['faces'][number],
): Promise<void> {
  const file = await request<Blob>(url, { headers: { Accept: 'font/ttf' }, read: 'blob' })
  const face = new FontFace(family, await file.arrayBuffer(), { style, weight: String(weight) })
  document.fonts.add(await face.load())
}
