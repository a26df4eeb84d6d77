import { Circle, Image, Square, Triangle, Type } from 'lucide-react'
import { IconButton } from '../../../kit/ui/index.ts'
import { LIMITS } from '../../document/limits.ts'
import type { DesignElement, DesignPage } from '../../document/records.ts'
import type { BrandKit } from '../../document/brand.ts'
import { useDesign, useStudio } from '../../panel/useStudio.ts'
import { editWords } from '../canvas/actions.ts'
import { focusCanvas } from '../canvas/focusCanvas.ts'
import { pickArtwork } from '../session/artwork.ts'
import { addObjects, shownPage } from '../session/objects.ts'
import { newShape, newText, newTriangle } from '../session/newObjects.ts'

type Make = (page: DesignPage, brand: BrandKit | null | undefined) => DesignElement

const KINDS: readonly { label: string; icon: React.ReactElement; make: Make }[] = [
  { label: 'Add text', icon: <Type />, make: newText },
  { label: 'Add square', icon: <Square />, make: newShape('rect', 'Square') },
  { label: 'Add circle', icon: <Circle />, make: newShape('ellipse', 'Circle') },
  { label: 'Add triangle', icon: <Triangle />, make: newTriangle },
]

/** Buttons that add new objects in front of the others. */
export function AddObjects() {
  const { design } = useStudio()
  const isFull = useDesign(
    (open) => open.readOnly || (shownPage(open)?.elements.length ?? 0) >= LIMITS.elements,
  )
  const add = (make: Make) => {
    design.endGesture()
    const open = design.getState()
    const page = shownPage(open)
    if (!page) return
    const object = make(page, open.document?.brand)
    addObjects(design, [object])
    design.pickTool('select')
    if (object.type === 'text') editWords(design)
    else focusCanvas()
  }
  return (
    <div role="group" aria-label="Add objects">
      {KINDS.map(({ label, icon, make }) => (
        <IconButton
          key={label}
          icon={icon}
          label={label}
          disabled={isFull}
          onClick={() => add(make)}
        />
      ))}
      <IconButton
        icon={<Image />}
        label="Add image"
        disabled={isFull}
        onClick={() => pickArtwork(design)}
      />
    </div>
  )
}
