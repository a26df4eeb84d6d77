import { useEffect } from 'react'
import { useReloadOn } from '../../kit/context/index.ts'

/** Refreshes the open item when others change it, and when its tab is opened again. */
export function useItemRefresh(
  editor: { refresh: () => Promise<unknown> },
  isShown: boolean,
): void {
  useReloadOn(isShown ? ['creatives'] : undefined, async () => {
    await editor.refresh()
    return true
  })
  useEffect(() => {
    // If the refresh fails, keep what is displayed.
    if (isShown) editor.refresh().catch(() => {})
  }, [editor, isShown])
}
