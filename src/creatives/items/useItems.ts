import { useEffect, useEffectEvent } from 'react'
import { useLoad, type Loaded } from '../../kit/data/index.ts'
import { fieldsOf, flag, listOf, textOf } from '../../lib/read.ts'
import { serviceAddress } from '../../lib/urls.ts'
import { creativesApi, loadAllPages } from '../api.ts'
import type { FontCatalogEntry } from '../document/fonts.ts'
import { readItem, type CreativeWorkspaceItem } from './records.ts'
import { subscribeToItems } from './shownItems.ts'

/** What the studio has for the user: all saved items, and what the service can make of designs. */
export interface Workspace {
  items: readonly CreativeWorkspaceItem[]
  pdfAvailable: boolean
  rasterAvailable: boolean
  rasterFormats: readonly string[]
  motionAvailable: boolean
  /** Undefined until the service has some. */
  fonts: readonly FontCatalogEntry[] | undefined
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
function loadWorkspace(): Promise<Workspace> {
  if (!asked) setTimeout(() => (asked = null))
  return (asked ??= readWorkspace())
}

async function readWorkspace(): Promise<Workspace> {
  const [settings, { items }] = await Promise.all([
    // Only the answer without pages has them.
    creativesApi('workspace'),
    loadAllPages(creativesApi, 'workspace', 'items'),
  ])
  const formats = settings['raster_export_formats']
  const fonts = settings['font_catalog']
  return {
    items: listOf(items).flatMap((item) => readItem(item) ?? []),
    pdfAvailable: flag(settings['pdf_available']),
    rasterAvailable: flag(settings['raster_export_available']),
    rasterFormats: Array.isArray(formats) ? formats.map(textOf) : ['png', 'psd'],
    motionAvailable: flag(settings['motion_export_available']),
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
