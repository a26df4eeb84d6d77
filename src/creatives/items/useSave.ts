import type { ItemEditor } from './createItemEditor.ts'
import { useItems } from './useItems.ts'

/** Saves what is open. The list is then read anew: it alone tells the picture that stands there. */
export function useSave<Data>(editor: ItemEditor<Data>): ItemEditor<Data>['save'] {
  const { reload } = useItems()
  return async () => {
    const saved = await editor.save()
    void reload()
    return saved
  }
}
