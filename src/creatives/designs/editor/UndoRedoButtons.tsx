/*
 * Shows the undo and redo buttons, along with the shortcuts help, and enables each button
 * according to the history of the open design.
 */
import { Redo2, Undo2 } from 'lucide-react'
import { IconButton } from '../../../kit/ui/index.ts'
import { useOpenDesignState, useStudio } from '../../panel/useStudio.ts'
import { CanvasShortcutsHelp } from '../canvas/CanvasShortcutsHelp.tsx'

export function UndoRedoButtons() {
  const { design } = useStudio()
  // A missing history counts as empty, and a read-only design allows neither step, even if its
  // history has entries.
  const { canUndo, canRedo } = useOpenDesignState(({ undoHistory, readOnly }) => ({
    canUndo: !readOnly && Boolean(undoHistory?.past.length),
    canRedo: !readOnly && Boolean(undoHistory?.future.length),
  }))
  return (
    <div role="group" aria-label="Edit history">
      <IconButton icon={<Undo2 />} label="Undo" disabled={!canUndo} onClick={design.undo} />
      <IconButton icon={<Redo2 />} label="Redo" disabled={!canRedo} onClick={design.redo} />
      <CanvasShortcutsHelp />
    </div>
  )
}
