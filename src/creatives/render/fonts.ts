import { waitForAllPromises } from '../../lib/waitForAllPromises.ts'
import { createHttpClient, getDefaultErrorMessageOptions } from '../../lib/http.ts'
import type { FontCatalogEntry } from '../document/fonts.ts'

/**
 * The font files that are loading or have loaded, by their URL. A file is removed after an error,
 * so that it can be loaded again.
 */
const fontLoadsByUrl = new Map<string, Promise<void>>()

let loadedFontCount = 0
const listeners = new Set<() => void>()

/** Loads all files of a web font. System fonts don't have any. */
export async function loadCreativeFont(
  family: string,
  catalog: readonly FontCatalogEntry[],
): Promise<void> {
  const entry = catalog.find((each) => each.family === family)
  await waitForAllPromises(entry?.faces.map((face) => loadFontFace(family, face)) ?? [])
}

type Face = FontCatalogEntry['faces'][number]

function loadFontFace(family: string, face: Face): Promise<void> {
  const existingLoad = fontLoadsByUrl.get(face.url)
  if (existingLoad) return existingLoad
  const loading = fetchAndRegisterFontFace(family, face).catch((failure: unknown) => {
    fontLoadsByUrl.delete(face.url)
    throw failure
  })
  fontLoadsByUrl.set(face.url, loading)
  return loading
}

const request = createHttpClient(
  getDefaultErrorMessageOptions('Font could not be loaded. Please try again.'),
)

async function fetchAndRegisterFontFace(
  family: string,
  { url, style, weight }: Face,
): Promise<void> {
  const file = await request(url, { headers: { Accept: 'font/ttf' }, read: 'blob' })
  const face = new FontFace(family, await file.arrayBuffer(), { style, weight })
  document.fonts.add(await face.load())
  loadedFontCount++
  for (const listener of listeners) listener()
}

/**
 * Calls the listener whenever a font has loaded, because text that was measured with a fallback
 * font may then have other line breaks. Returns a function that unsubscribes.
 */
export function subscribeToFontLoads(listener: () => void): () => void {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

export const getLoadedFontCount = (): number => loadedFontCount
