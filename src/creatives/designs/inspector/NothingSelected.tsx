/*
 * Asks the user to select an object and offers a button that shows the Layers pane, where this can
 * be done too.
 */
import { Button, Hint } from '../../../kit/ui/index.ts'
import { useStudio } from '../../panel/useStudio.ts'

/** In the place of an object's controls. */
export function NothingSelected() {
  const { design } = useStudio()
  return (
    <div className="qv-control-group">
      <Hint>Select an object on the canvas or in Layers to edit it.</Hint>
      <Button tone="quiet" size="small" onClick={() => design.showPane('Layers')}>
        Browse layers →
      </Button>
    </div>
  )
}
