import { useEffect, type RefObject } from 'react'
import type { StudioCore } from '../../panel/createStudio.ts'
import { reviewAndPrint } from '../download/exports.ts'
import { saveDesign } from '../session/saving.ts'

const KEYS: Record<string, (studio: StudioCore) => unknown> = {
  s: saveDesign,
  f: ({ design }) => design.find(),
  p: reviewAndPrint,
}

/** Saves, finds and prints by keyboard, wherever in the panel the focus is. */
export function useEditorKeys(studio: StudioCore, inPanel: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    const onKeyDown = (event: KeyboardEvent) => {
      const panel = inPanel.current?.closest('.qv-panel')
      const run = (event.ctrlKey || event.metaKey) && KEYS[event.key.toLowerCase()]
      if (!run || event.altKey || event.isComposing || event.defaultPrevented) return
      if (!panel?.contains(event.target as Node) || isBehindDialog(panel)) return
      event.preventDefault()
      event.stopPropagation()
      if (event.repeat) return
      countField()
      run(studio)
    }
    document.addEventListener('keydown', onKeyDown)
    return () => document.removeEventListener('keydown', onKeyDown)
  }, [studio, inPanel])
}

/** Another dialog lies over it and has the keys. */
export const isBehindDialog = (element: Element): boolean =>
  [...document.querySelectorAll('dialog[open], [aria-modal="true"]')].some(
    (dialog) => !dialog.contains(element) && dialog.getClientRects().length > 0,
  )

/** A number counts when its field is left; here the focus stays. */
function countField(): void {
  const field = document.activeElement
  if (!(field instanceof HTMLInputElement) || field.type !== 'number') return
  field.blur()
  field.focus()
}
