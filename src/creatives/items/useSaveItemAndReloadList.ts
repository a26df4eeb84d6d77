import type { ItemEditor } from './createCreativeItemEditor.ts'
import { useWorkspaceItems } from './useCreativeWorkspace.ts'

/**
 * Returns a function that saves the open item and then reloads the list of items, because only the
 * list contains the new thumbnail.
 */
export function useSaveItemAndReloadList<Data>(
  editor: Pick<ItemEditor<Data>, 'save'>,
): ItemEditor<Data>['save'] {
  const { reload } = useWorkspaceItems()
  return async () => {
    const saved = await editor.save()
    void reload()
    return saved
  }
}
