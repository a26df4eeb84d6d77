import { useEffect, useEffectEvent } from 'react'
import { useLoad, type Loaded } from '../../kit/data/index.ts'
import {
  toObjectOrEmpty,
  flag,
  toArrayOrEmpty,
  toTextOrEmpty,
  type Fields,
} from '../../lib/read.ts'
import { getUrlIfOnService } from '../../lib/urls.ts'
import { creativesApi, loadAllPages } from '../api.ts'
import type { FontCatalogEntry } from '../document/fonts.ts'
import { readWorkspaceItem, type CreativeWorkspaceItem } from './records.ts'
import { subscribeToItems } from './itemListUpdates.ts'

/** The export formats and fonts that the service supports for designs. */
interface Settings {
  pdfAvailable: boolean
  /** Whether designs can be exported as pictures, in the formats of `rasterFormats`. */
  rasterAvailable: boolean
  rasterFormats: readonly string[]
  motionAvailable: boolean
  /** The fonts that designs can use. Undefined if the service hasn't returned any. */
  fonts: readonly FontCatalogEntry[] | undefined
}

/** What the service supports for designs, and all saved items of the user. */
export interface Workspace extends Settings {
  items: readonly CreativeWorkspaceItem[]
}

/**
 * Settings to use if they can't be loaded. They allow all export formats, and the service then
 * rejects those that it doesn't support.
 */
export const DEFAULT_SETTINGS: Settings = {
  pdfAvailable: true,
  rasterAvailable: true,
  rasterFormats: ['png', 'psd', 'jpg', 'webp'],
  motionAvailable: true,
  fonts: undefined,
}

/**
 * Loads the supported export formats, the fonts and all saved items. All components of the
 * Creatives panel share the loaded data.
 */
export function useCreativeWorkspace(): Loaded<Workspace> {
  const workspace = useLoad(['creative workspace'], loadWorkspaceWithSharedRequest, {
    fromCache: true,
    reloadOn: ['creatives'],
  })
  const setWorkspace = useEffectEvent(workspace.setData)
  useEffect(
    () =>
      subscribeToItems((update) =>
        setWorkspace((current) => ({ ...current, items: update(current.items) })),
      ),
    [],
  )
  return workspace
}

export type ItemList = Pick<
  Loaded<readonly CreativeWorkspaceItem[]>,
  'data' | 'loading' | 'refreshing' | 'error' | 'clearError' | 'reload'
>

/** Loads all saved items: brand kits, templates, components, 3D prototypes and videos. */
export function useWorkspaceItems(): ItemList {
  const { data, loading, refreshing, error, clearError, reload } = useCreativeWorkspace()
  return { data: data?.items, loading, refreshing, error, clearError, reload }
}

let pendingWorkspace: Promise<Workspace> | null = null

/**
 * Loads the workspace. After a realtime event, all components that use it reload it at the same
 * moment, so they share one request.
 */
function loadWorkspaceWithSharedRequest(
  _signal: AbortSignal,
  previousWorkspace?: Workspace,
): Promise<Workspace> {
  if (pendingWorkspace) return pendingWorkspace
  pendingWorkspace = loadWorkspaceItemsAndSettings(previousWorkspace)
  // Only share the request with components that load the workspace in the same task. Later ones
  // need the latest data.
  setTimeout(() => (pendingWorkspace = null))
  return pendingWorkspace
}

async function loadWorkspaceItemsAndSettings(
  previousSettings: Settings = DEFAULT_SETTINGS,
): Promise<Workspace> {
  const [settings, { items }] = await Promise.all([
    // The supported formats and fonts are only returned if no page of items is requested, so they
    // need their own request. If it fails, the saved items are displayed anyway.
    creativesApi('workspace').then(readWorkspaceSettings, () => previousSettings),
    loadAllPages(creativesApi, 'workspace', 'items'),
  ])
  return {
    ...settings,
    items: toArrayOrEmpty(items).flatMap((item) => readWorkspaceItem(item) ?? []),
  }
}

function readWorkspaceSettings(response: Fields): Settings {
  const formats = response['raster_export_formats']
  const fonts = response['font_catalog']
  return {
    pdfAvailable: flag(response['pdf_available']),
    rasterAvailable: flag(response['raster_export_available']),
    // A service that doesn't list its formats supports only PNG and PSD.
    rasterFormats: Array.isArray(formats) ? formats.map(toTextOrEmpty) : ['png', 'psd'],
    motionAvailable: flag(response['motion_export_available']),
    fonts: Array.isArray(fonts)
      ? fonts.flatMap((font) => readFontCatalogEntry(font) ?? [])
      : undefined,
  }
}

function readFontCatalogEntry(value: unknown): FontCatalogEntry | null {
  const font = toObjectOrEmpty(value)
  const family = toTextOrEmpty(font['family'])
  if (!family) return null
  return {
    family,
    category: toTextOrEmpty(font['category']),
    source: toTextOrEmpty(font['source']),
    faces: toArrayOrEmpty(font['faces']).flatMap((entry) => {
      const { url, style, weight } = toObjectOrEmpty(entry)
      const address = getUrlIfOnService(url)
      return address
        ? [{ url: address, style: toTextOrEmpty(style), weight: toTextOrEmpty(weight) }]
        : []
    }),
  }
}
