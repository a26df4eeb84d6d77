import { useEffect } from 'react'
import { useReloadOnResourceChange } from '../../kit/context/index.ts'

/**
 * Refreshes the item that is open in a tab when other users change it, and when the tab is
 * displayed again.
 */
export function useRefreshItemWhenShownOrChanged(
  editor: { refresh: () => Promise<unknown> },
  isShown: boolean,
): void {
  useReloadOnResourceChange(isShown ? ['creatives'] : undefined, async () => {
    await editor.refresh()
    return true
  })
  useEffect(() => {
    // If the refresh fails, keep what is displayed.
    if (isShown) editor.refresh().catch(() => {})
  }, [editor, isShown])
}
