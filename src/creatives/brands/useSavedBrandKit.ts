import { useEffect, useEffectEvent } from 'react'
import { useLoad, type Loaded } from '../../kit/data/index.ts'
import type { BrandKit } from '../document/brand.ts'
import { readBrandKit } from '../document/readBrandKit.ts'
import { loadWorkspaceItem } from '../items/loadWorkspaceItem.ts'
import { type CreativeWorkspaceItem, type SavedItem } from '../items/records.ts'
import { useWorkspaceItems, type ItemList } from '../items/useCreativeWorkspace.ts'

/** Loads the list of saved brand kits, without their contents. */
export function useBrandKits(): ItemList {
  const items = useWorkspaceItems()
  return { ...items, data: items.data?.filter(({ kind }) => kind === 'brand') }
}

/** ID that stands for "no brand kit" in select fields. */
export const NO_KIT = 0

interface ChosenKit {
  /**
   * The kit's entry in the list of saved brand kits. Undefined if no kit is chosen, or if it was
   * deleted.
   */
  listEntry: CreativeWorkspaceItem | undefined
  kitLoad: Loaded<SavedItem<BrandKit>>
}

/**
 * Loads a saved brand kit, and reloads it when it has changed. If `companyId` is set, kits of other
 * companies are rejected.
 */
export function useSavedBrandKit(id: number, companyId: number | null = null): ChosenKit {
  const listEntry = useBrandKits().data?.find((item) => item.id === id)
  const kitLoad = useLoad(
    ['brand kit', id, companyId],
    (signal) => loadBrandKit(id, companyId, signal),
    {
      enabled: listEntry !== undefined,
    },
  )
  const isOutdated = listEntry && kitLoad.data ? listEntry.revision > kitLoad.data.revision : false
  const reloadKit = useEffectEvent(kitLoad.reload)
  useEffect(() => {
    if (isOutdated) void reloadKit()
  }, [isOutdated, listEntry?.revision])
  return { listEntry, kitLoad }
}

async function loadBrandKit(
  id: number,
  companyId: number | null,
  signal: AbortSignal,
): Promise<SavedItem<BrandKit>> {
  const item = await loadWorkspaceItem(id, signal)
  if (!item?.data) throw new Error('This brand kit could not be opened. Please try again.')
  const data = readBrandKit(item.data)
  if (companyId && data.company_id && data.company_id !== companyId)
    throw new Error(
      'This kit belongs to another company. Choose an unassigned kit or this company’s kit.',
    )
  return { ...item, data }
}
