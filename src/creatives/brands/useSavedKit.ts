import { useEffect, useEffectEvent } from 'react'
import { useLoad, type Loaded } from '../../kit/data/index.ts'
import type { BrandKit } from '../document/brand.ts'
import { readBrandKit } from '../document/readBrandKit.ts'
import { loadItem } from '../items/loadItem.ts'
import { type CreativeWorkspaceItem, type SavedItem } from '../items/records.ts'
import { useItems, type ItemList } from '../items/useItems.ts'

/** All saved kits, without what is in them. */
export function useKits(): ItemList {
  const items = useItems()
  return { ...items, data: items.data?.filter(({ kind }) => kind === 'brand') }
}

/** Stands for no choice. */
export const NO_KIT = 0

interface ChosenKit {
  /** As it stands in the list; undefined for no choice, and for a kit that is gone. */
  listed: CreativeWorkspaceItem | undefined
  kit: Loaded<SavedItem<BrandKit>>
}

/** The kit that somebody has chosen, as it is by now. Those of other companies are refused. */
export function useSavedKit(id: number, companyId: number | null = null): ChosenKit {
  const listed = useKits().data?.find((item) => item.id === id)
  const kit = useLoad(['brand kit', id, companyId], (signal) => loadKit(id, companyId, signal), {
    when: listed !== undefined,
  })
  const isOld = listed && kit.data ? listed.revision > kit.data.revision : false
  const follow = useEffectEvent(kit.reload)
  useEffect(() => {
    if (isOld) void follow()
  }, [isOld, listed?.revision])
  return { listed, kit }
}

async function loadKit(
  id: number,
  companyId: number | null,
  signal: AbortSignal,
): Promise<SavedItem<BrandKit>> {
  const item = await loadItem(id, signal)
  if (!item?.data) throw new Error('This brand kit could not be opened. Please try again.')
  const data = readBrandKit(item.data)
  if (companyId && data.company_id && data.company_id !== companyId)
    throw new Error(
      'This kit belongs to another company. Choose an unassigned kit or this company’s kit.',
    )
  return { ...item, data }
}
