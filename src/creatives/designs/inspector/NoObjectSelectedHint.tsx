import { Button, HintText } from '../../../kit/ui/index.ts'
import { useStudio } from '../../panel/useStudio.ts'

/** Displayed instead of the controls if no object is selected. */
export function NoObjectSelectedHint() {
  const { design } = useStudio()
  return (
    <div className="qv-control-group">
      <HintText>Select an object on the canvas or in Layers to edit it.</HintText>
      <Button tone="quiet" size="small" onClick={() => design.showPane('Layers')}>
        Browse layers →
      </Button>
    </div>
  )
}
