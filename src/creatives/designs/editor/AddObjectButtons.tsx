import { Circle, Image, Square, Triangle, Type } from 'lucide-react'
import { IconButton } from '../../../kit/ui/index.ts'
import { LIMITS } from '../../document/limits.ts'
import type { DesignElement, DesignPage } from '../../document/records.ts'
import type { BrandKit } from '../../document/brand.ts'
import { useOpenDesignState, useStudio } from '../../panel/useStudio.ts'
import { focusFieldForSelectedText } from '../canvas/actions.ts'
import { focusCanvas } from '../canvas/focusCanvas.ts'
import { openArtworkPicker } from '../session/artwork.ts'
import { insertAndSelectObjects, getCurrentPage } from '../session/objects.ts'
import { buildShapeObject, buildTextObject, buildTriangleObject } from '../session/newObjects.ts'

type CreateObject = (page: DesignPage, brand: BrandKit | null | undefined) => DesignElement

const OBJECT_BUTTONS: readonly { label: string; icon: React.ReactElement; make: CreateObject }[] = [
  { label: 'Add text', icon: <Type />, make: buildTextObject },
  { label: 'Add square', icon: <Square />, make: buildShapeObject('rect', 'Square') },
  { label: 'Add circle', icon: <Circle />, make: buildShapeObject('ellipse', 'Circle') },
  { label: 'Add triangle', icon: <Triangle />, make: buildTriangleObject },
]

/**
 * Buttons that add new objects to the current page of the design, in front of the existing ones.
 */
export function AddObjectButtons() {
  const { design } = useStudio()
  const isFull = useOpenDesignState(
    (open) => open.readOnly || (getCurrentPage(open)?.elements.length ?? 0) >= LIMITS.elements,
  )
  const addNewObject = (createObject: CreateObject) => {
    design.endGesture()
    const state = design.getState()
    const page = getCurrentPage(state)
    if (!page) return
    const object = createObject(page, state.document?.brand)
    insertAndSelectObjects(design, [object])
    design.pickTool('select')
    if (object.type === 'text') focusFieldForSelectedText(design)
    else focusCanvas()
  }
  return (
    <div role="group" aria-label="Add objects">
      {OBJECT_BUTTONS.map(({ label, icon, make }) => (
        <IconButton
          key={label}
          icon={icon}
          label={label}
          disabled={isFull}
          onClick={() => addNewObject(make)}
        />
      ))}
      <IconButton
        icon={<Image />}
        label="Add image"
        disabled={isFull}
        onClick={() => openArtworkPicker(design)}
      />
    </div>
  )
}
