import { Lock, Square } from 'lucide-react'
import { memo } from 'react'
import { Button, Hint, PlainList } from '../../../kit/ui/index.ts'
import type { DesignElement } from '../../document/records.ts'
import { useDesign, useStudio } from '../../panel/useStudio.ts'
import { selectObject } from '../session/selection.ts'
import { shownPage } from '../session/objects.ts'
import './layers.css'

/** The objects of the page, from front to back. */
export function LayersPane() {
  const { design } = useStudio()
  const { elements, selected } = useDesign((open) => ({
    elements: shownPage(open)?.elements,
    selected: open.selected,
  }))
  if (!elements) return null
  return (
    <div className="qv-layers">
      <h5>
        Layers <small>{elements.length} objects</small>
      </h5>
      {elements.length === 0 && (
        <Hint>Add text, shapes or artwork to start. Everything stays editable.</Hint>
      )}
      <PlainList>
        {elements.toReversed().map((object) => (
          <Layer
            key={object.id}
            object={object}
            isSelected={selected.includes(object.id)}
            onSelect={(id, adds) => selectObject(design, id, { adds })}
          />
        ))}
      </PlainList>
      {selected.length > 0 && (
        <Button tone="quiet" size="small" onClick={() => design.showPane('Object')}>
          Edit selected object →
        </Button>
      )}
    </div>
  )
}

interface LayerProps {
  object: DesignElement
  isSelected: boolean
  onSelect: (id: string, adds: boolean) => void
}

const Layer = memo(({ object, isSelected, onSelect }: LayerProps) => (
  <li>
    <button
      type="button"
      aria-pressed={isSelected}
      onClick={(event) => onSelect(object.id, event.shiftKey)}
    >
      {object.locked ? <Lock aria-label="Protected" /> : <Square aria-hidden="true" />}
      <span>
        {object.name}
        <small>{object.type === 'text' ? object.text : object.type}</small>
      </span>
    </button>
  </li>
))
Layer.displayName = 'Layer'
