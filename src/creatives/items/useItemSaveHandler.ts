import type { TabKey } from '../panel/tabs.ts'
import { useStudio, useStudioCore } from '../panel/useStudio.ts'
import type { ItemEditor } from './createCreativeItemEditor.ts'
import { useSaveItemAndReloadList } from './useSaveItemAndReloadList.ts'

/** Returns the click handler of the `SaveButton` for the item that is open in a tab. */
export function useItemSaveHandler<Data>(
  tab: TabKey,
  editor: Pick<ItemEditor<Data>, 'store' | 'save' | 'createSameItemCheck'>,
  runExclusive: (work: () => unknown) => Promise<boolean>,
  successMessage: string,
): () => void {
  const { toast } = useStudio()
  const core = useStudioCore()
  const save = useSaveItemAndReloadList(editor)
  return () => {
    const isSame = editor.createSameItemCheck()
    void core.save(tab, async () => {
      // This waits for other actions, and the user may have opened another item in the meantime.
      if (!isSame() || !editor.store.getState().dirty) return true
      return runExclusive(async () => {
        await save()
        toast(successMessage)
      })
    })
  }
}
