import { useEffect } from 'react'
import { useReloadOn } from '../../kit/context/index.ts'

/** Follows what others make of the open item, also what they did while its tab was out of sight. */
export function useItemNews(editor: { refresh: () => Promise<unknown> }, isShown: boolean): void {
  useReloadOn(isShown ? ['creatives'] : undefined, async () => {
    await editor.refresh()
    return true
  })
  useEffect(() => {
    // What is shown stays through a failure.
    if (isShown) editor.refresh().catch(() => {})
  }, [editor, isShown])
}
