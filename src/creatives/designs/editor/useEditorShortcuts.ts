import { useEffect, type RefObject } from 'react'
import { getKeyLetter } from '../../../lib/keys.ts'
import type { StudioCore } from '../../panel/createStudioCore.ts'
import { removeLastDrawnPoint } from '../canvas/drawing.ts'
import { reviewAndPrint } from '../download/exports.ts'
import { saveDesign } from '../session/saving.ts'

type KeyAction = (studio: StudioCore) => unknown

const SHORTCUTS: Record<string, KeyAction> = {
  s: saveDesign,
  f: ({ design }) => design.openSearch(),
  p: reviewAndPrint,
}

/**
 * Keyboard shortcuts for undo and redo in a design. They are ignored in text fields, because these
 * have their own undo and redo.
 */
const SHORTCUTS_OUTSIDE_FIELDS: Record<string, KeyAction> = {
  z: ({ design }) => (design.getState().drawn ? removeLastDrawnPoint({ design }) : design.undo()),
  'shift+z': ({ design }) => design.redo(),
  y: ({ design }) => design.redo(),
}

function findEditorShortcut(event: KeyboardEvent): KeyAction | undefined {
  const { shiftKey, target } = event
  const letter = getKeyLetter(event)
  const isField = target instanceof Element && target.matches(TEXT_FIELD_SELECTOR)
  return (
    SHORTCUTS[letter] ??
    (isField ? undefined : SHORTCUTS_OUTSIDE_FIELDS[shiftKey ? `shift+${letter}` : letter])
  )
}

const TEXT_FIELD_SELECTOR =
  'textarea, input:not([type="checkbox"], [type="radio"], [type="range"], [type="color"])'

/**
 * Handles the keyboard shortcuts for saving, searching, printing and undoing, wherever the focus is
 * in the panel.
 */
export function useEditorShortcuts(
  studio: StudioCore,
  container: RefObject<HTMLElement | null>,
): void {
  useEffect(() => {
    const handleKeyDown = (event: KeyboardEvent) => {
      const panel = container.current?.closest('.qv-panel')
      const shortcutAction = (event.ctrlKey || event.metaKey) && findEditorShortcut(event)
      if (!shortcutAction || event.altKey || event.defaultPrevented) return
      if (!panel?.contains(event.target as Node) || isBehindDialog(panel)) return
      event.preventDefault()
      event.stopPropagation()
      if (event.repeat) return
      commitFocusedNumberField()
      shortcutAction(studio)
    }
    document.addEventListener('keydown', handleKeyDown)
    return () => document.removeEventListener('keydown', handleKeyDown)
  }, [studio, container])
}

/**
 * Returns whether a dialog is open that doesn't contain this element. Keyboard shortcuts then
 * belong to the dialog.
 */
export const isBehindDialog = (element: Element): boolean =>
  [...document.querySelectorAll('dialog[open], [aria-modal="true"]')].some(
    (dialog) => !dialog.contains(element) && dialog.getClientRects().length > 0,
  )

/**
 * Applies the value of the focused number field. This usually happens on blur, but a keyboard
 * shortcut doesn't move the focus.
 */
function commitFocusedNumberField(): void {
  const field = document.activeElement
  if (!(field instanceof HTMLInputElement) || field.inputMode !== 'decimal') return
  field.blur()
  field.focus()
}
