/*
 * Shows a help button with the canvas shortcuts as fixed text. Nothing here handles keys: the
 * canvas passes them to `pressKey`, so a shortcut that changes there has to be changed in `KEYS`
 * as well.
 */
import { DetailList, HelpTrigger } from '../../../kit/ui/index.ts'

/**
 * Pairs of an action and its keys. `as const` keeps them as tuples instead of arrays of strings.
 */
const KEYS = [
  [
    'Copy / cut / paste',
    'Cmd/Ctrl + C / X / V · editable objects within Quorvin in this app session',
  ],
  ['Duplicate / select all', 'Cmd/Ctrl + D / A'],
  ['Undo / redo', 'Cmd/Ctrl + Z / Shift + Z (or Ctrl + Y)'],
  ['Delete selection', 'Esc, Delete or Backspace · Undo restores it'],
  ['Save / find / print', 'Cmd/Ctrl + S / F / P · current design'],
  ['Bold / italic / underline', 'Cmd/Ctrl + B / I / U · selected text objects'],
  ['Move selection', 'Arrow keys: 1 unit · Shift + arrows: 10 units'],
] as const

/** The keyboard shortcuts of the canvas. */
export const CanvasShortcutsHelp = () => (
  <HelpTrigger title="Canvas keyboard shortcuts">
    <p>Click the canvas or add an object first. Use Command on Mac or Ctrl on Windows.</p>
    <DetailList details={KEYS} />
    <p>
      Esc cancels an active drag. Protected selections are not cut, moved or deleted. Inputs and
      dialogs keep their normal shortcuts.
    </p>
  </HelpTrigger>
)
