import type { ItemEditor } from './createItemEditor.ts'
import { useItems } from './useItems.ts'

/**
 * Saves the open item. The list is then reloaded, because only the list contains the new thumbnail.
 */
export function useSaveItem<Data>(editor: ItemEditor<Data>): ItemEditor<Data>['save'] {
  const { reload } = useItems()
  return async () => {
    const saved = await editor.save()
    void reload()
    return saved
  }
}
