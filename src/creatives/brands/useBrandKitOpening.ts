import { useState } from 'react'
import { confirmAction } from '../../kit/ui/index.ts'
import type { BrandKit } from '../document/brand.ts'
import type { ItemEditor } from '../items/createCreativeItemEditor.ts'
import { useNewestEditorInstance } from '../items/useNewestEditorInstance.ts'
import { useExclusiveTabAction } from '../panel/useExclusiveTabAction.ts'
import { useStudio } from '../panel/useStudio.ts'

/**
 * Returns the functions that replace the open brand kit with another one.
 *
 * An import of brand guidelines continues when the panel is closed. If the panel was reopened since,
 * the imported kit has to open there. These functions therefore use the newest editor, which may be
 * a different one than `ownEditor` of this panel.
 */
export function useBrandKitOpening(ownEditor: ItemEditor<BrandKit>) {
  const { scope } = useStudio()
  const runExclusive = useExclusiveTabAction('Brand kits')
  const getNewestEditor = useNewestEditorInstance(`brand ${scope}`, ownEditor)
  const [openCount, setOpenCount] = useState(0)
  const [isOpening, setOpening] = useState(false)

  const confirmDiscard = () =>
    !getNewestEditor().store.getState().dirty || confirmAction('Discard unsaved brand changes?')

  return {
    /** Number of kits that the user has opened so far. Doesn't include a recovered draft. */
    openCount,
    /** Whether a saved kit is loading. */
    isOpening,
    runExclusive,
    getDraft: () => getNewestEditor().store.getState().draft,
    confirmDiscard,
    startNewKit(kit: BrandKit) {
      getNewestEditor().start(kit)
      setOpenCount((count) => count + 1)
    },
    async openKit(id: number) {
      if (!confirmDiscard()) return
      await runExclusive(async () => {
        setOpening(true)
        try {
          if (await getNewestEditor().open(id)) setOpenCount((count) => count + 1)
        } finally {
          setOpening(false)
        }
      })
    },
  }
}
