import { useEffect, useEffectEvent } from 'react'
import { useLoad, type Loaded } from '../../kit/data/index.ts'
import { fieldsOf, flag, listOf, textOf, type Fields } from '../../lib/read.ts'
import { serviceAddress } from '../../lib/urls.ts'
import { creativesApi, loadAllPages } from '../api.ts'
import type { FontCatalogEntry } from '../document/fonts.ts'
import { readItem, type CreativeWorkspaceItem } from './records.ts'
import { subscribeToItems } from './shownItems.ts'

/** What the service can make of designs, and of which fonts. */
interface Settings {
  pdfAvailable: boolean
  rasterAvailable: boolean
  rasterFormats: readonly string[]
  motionAvailable: boolean
  /** Undefined until the service has some. */
  fonts: readonly FontCatalogEntry[] | undefined
}

/** What the studio has for the user, all saved items among it. */
export interface Workspace extends Settings {
  items: readonly CreativeWorkspaceItem[]
}

/** Where it couldn't be read what the service can make: it refuses the rest itself. */
export const UNKNOWN: Settings = {
  pdfAvailable: true,
  rasterAvailable: true,
  rasterFormats: ['jpg', 'webp'],
  motionAvailable: true,
  fonts: undefined,
}

/** Read once for the whole panel, however many ask. */
export function useWorkspace(): Loaded<Workspace> {
  const workspace = useLoad(['creative workspace'], loadWorkspace, {
    fromCache: true,
    reloadOn: ['creatives'],
  })
  const change = useEffectEvent(workspace.change)
  useEffect(
    () =>
      subscribeToItems((update) => change((known) => ({ ...known, items: update(known.items) }))),
    [],
  )
  return workspace
}

export type ItemList = Pick<
  Loaded<readonly CreativeWorkspaceItem[]>,
  'data' | 'loading' | 'refreshing' | 'error' | 'clearError' | 'reload'
>

/** All saved items: brand kits, templates, components, 3D prototypes and videos. */
export function useItems(): ItemList {
  const { data, loading, refreshing, error, clearError, reload } = useWorkspace()
  return { data: data?.items, loading, refreshing, error, clearError, reload }
}

let asked: Promise<Workspace> | null = null

/** News reaches all who show it at the same moment: one of them asks. */
function loadWorkspace(_signal: AbortSignal, shown?: Workspace): Promise<Workspace> {
  if (!asked) setTimeout(() => (asked = null))
  return (asked ??= readWorkspace(shown))
}

async function readWorkspace(shown: Settings = UNKNOWN): Promise<Workspace> {
  const [settings, { items }] = await Promise.all([
    // Only the answer without pages has them. The saved items are there without them, too.
    creativesApi('workspace').then(readSettings, () => shown),
    loadAllPages(creativesApi, 'workspace', 'items'),
  ])
  return { ...settings, items: listOf(items).flatMap((item) => readItem(item) ?? []) }
}

function readSettings(answer: Fields): Settings {
  const formats = answer['raster_export_formats']
  const fonts = answer['font_catalog']
  return {
    pdfAvailable: flag(answer['pdf_available']),
    rasterAvailable: flag(answer['raster_export_available']),
    rasterFormats: Array.isArray(formats) ? formats.map(textOf) : ['png', 'psd'],
    motionAvailable: flag(answer['motion_export_available']),
    fonts: Array.isArray(fonts) ? fonts.flatMap((font) => readFont(font) ?? []) : undefined,
  }
}

function readFont(value: unknown): FontCatalogEntry | null {
  const font = fieldsOf(value)
  const family = textOf(font['family'])
  if (!family) return null
  return {
    family,
    category: textOf(font['category']),
    source: textOf(font['source']),
    faces: listOf(font['faces']).flatMap((entry) => {
      const { url, style, weight } = fieldsOf(entry)
      const address = serviceAddress(url)
      return address ? [{ url: address, style: textOf(style), weight: textOf(weight) }] : []
    }),
  }
}
