import type { TabKey } from '../panel/tabs.ts'
import { useStudio } from '../panel/useStudio.ts'
import type { ItemEditor } from './createCreativeItemEditor.ts'
import { useSaveItemAndReloadList } from './useSaveItemAndReloadList.ts'

/**
 * Returns the click handler of the `SaveButton` for the item that is open in a tab. If another
 * action is running in the tab, the save waits until it has ended.
 */
export function useItemSaveHandler<Data>(
  tab: TabKey,
  editor: Pick<ItemEditor<Data>, 'store' | 'save' | 'createSameItemCheck'>,
  runExclusive: (work: () => unknown) => Promise<boolean>,
  successMessage: string,
): () => void {
  const { toast, core } = useStudio()
  const saveItemAndReloadList = useSaveItemAndReloadList(editor)

  const saveItemAndShowMessage = async () => {
    await saveItemAndReloadList()
    toast(successMessage)
  }
  return () => {
    const isSameItemOpen = editor.createSameItemCheck()
    void core.getSaveQueue(tab).enqueue(async () => {
      // While the save was waiting, the user may have opened another item or undone the changes.
      const isSaveNeeded = isSameItemOpen() && editor.store.getState().dirty
      return isSaveNeeded ? runExclusive(saveItemAndShowMessage) : true
    })
  }
}
