import { useEffect, type RefObject } from 'react'
import { letterOf } from '../../../lib/keys.ts'
import type { StudioCore } from '../../panel/createStudio.ts'
import { removeLastPoint } from '../canvas/drawing.ts'
import { reviewAndPrint } from '../download/exports.ts'
import { saveDesign } from '../session/saving.ts'

type Act = (studio: StudioCore) => unknown

const KEYS: Record<string, Act> = {
  s: saveDesign,
  f: ({ design }) => design.openSearch(),
  p: reviewAndPrint,
}

/** Text fields have their own undo and redo. */
const OUTSIDE_FIELDS: Record<string, Act> = {
  z: ({ design }) => (design.getState().drawn ? removeLastPoint({ design }) : design.undo()),
  'shift+z': ({ design }) => design.redo(),
  y: ({ design }) => design.redo(),
}

function actOf(event: KeyboardEvent): Act | undefined {
  const { shiftKey, target } = event
  const letter = letterOf(event)
  const isField = target instanceof Element && target.matches(TYPED_INTO)
  return (
    KEYS[letter] ?? (isField ? undefined : OUTSIDE_FIELDS[shiftKey ? `shift+${letter}` : letter])
  )
}

const TYPED_INTO =
  'textarea, input:not([type="checkbox"], [type="radio"], [type="range"], [type="color"])'

/**
 * Keyboard shortcuts for saving, searching, printing and undoing. They work wherever the focus is
 * in the panel.
 */
export function useEditorKeys(studio: StudioCore, inPanel: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    const onKeyDown = (event: KeyboardEvent) => {
      const panel = inPanel.current?.closest('.qv-panel')
      const run = (event.ctrlKey || event.metaKey) && actOf(event)
      if (!run || event.altKey || event.defaultPrevented) return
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

/** Whether another dialog is open, which receives the keyboard shortcuts. */
export const isBehindDialog = (element: Element): boolean =>
  [...document.querySelectorAll('dialog[open], [aria-modal="true"]')].some(
    (dialog) => !dialog.contains(element) && dialog.getClientRects().length > 0,
  )

/** Number fields apply their value on blur, but a keyboard shortcut doesn't move the focus. */
function countField(): void {
  const field = document.activeElement
  if (!(field instanceof HTMLInputElement) || field.inputMode !== 'decimal') return
  field.blur()
  field.focus()
}
