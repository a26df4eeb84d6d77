/*
 * Shows the point controls if the selected object is a path, and nothing otherwise; they are
 * disabled while `resting` is set or the path is locked.
 */
import { useDesign } from '../../panel/useStudio.ts'
import { PathPointControls } from '../canvas/PathPointControls.tsx'
import { selectedObject } from '../session/objects.ts'

/** What the selected object looks like. */
export function ObjectPane() {
  const object = useDesign(selectedObject)
  const resting = useDesign((open) => open.resting)
  if (object?.type !== 'path') return null
  return <PathPointControls object={object} disabled={resting || object.locked === true} />
}
