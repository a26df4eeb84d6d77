/*
 * Offers a button that switches to the tool for editing points and a checkbox that opens or closes
 * the selected path.
 */
import { Button, CheckboxField } from '../../../kit/ui/index.ts'
import type { PathElement } from '../../document/records.ts'
import { getMinPathPointCount } from '../../geometry/paths.ts'
import { useStudio } from '../../panel/useStudio.ts'
import { changeLastSelectedObject } from '../session/objects.ts'
import { focusCanvas } from './focusCanvas.ts'

interface PathPointControlsProps {
  /** The selected path. */
  object: PathElement
  disabled?: boolean
}

/** Controls for editing the points of a path and for closing it. */
export function PathPointControls({ object: { path }, disabled = false }: PathPointControlsProps) {
  const { design } = useStudio()
  // The tool is picked before the focus moves from the button to the canvas.
  const editPoints = () => {
    design.pickTool('points')
    focusCanvas()
  }
  // The checkbox is disabled while the path has fewer points than a closed one needs. Its change
  // copies the path, so that the points are kept.
  return (
    <>
      <Button size="small" disabled={disabled} onClick={editPoints}>
        Edit points
      </Button>
      <CheckboxField
        label="Closed shape"
        value={path.closed}
        disabled={disabled || path.points.length < getMinPathPointCount(true)}
        onChange={(closed) => changeLastSelectedObject(design, { path: { ...path, closed } })}
      />
    </>
  )
}
