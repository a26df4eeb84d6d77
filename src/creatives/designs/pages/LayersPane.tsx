/*
 * Lists the objects of the current page as buttons that select them on the canvas. The elements
 * are stored from back to front, so the list is reversed into a copy, which leaves the stored
 * order alone. A click goes to the session's selection, and the changed selection comes back
 * through the state to mark the rows.
 */
import { Lock, Square } from 'lucide-react'
import { memo } from 'react'
import { Button, HintText, PlainList } from '../../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import type { DesignElement } from '../../document/records.ts'
import { useOpenDesignState, useStudio } from '../../panel/useStudio.ts'
import { focusCanvas, focusObjectNameField } from '../canvas/focusCanvas.ts'
import { selectObjectWithGroup } from '../session/selection.ts'
import { OBJECT_KINDS, getCurrentPage } from '../session/objects.ts'
import './layers.css'

/** The list of all objects on the current page, from front to back. */
export function LayersPane() {
  const { design } = useStudio()
  const { elements, selected } = useOpenDesignState((state) => ({
    elements: getCurrentPage(state)?.elements,
    selected: state.selected,
  }))
  // Without a current page there is nothing to list. A page without objects still gets the heading
  // and a hint.
  if (!elements) return null
  const focusSelectedObjectFields = () => {
    // Switch to the pane before focusing the name field.
    design.showPane('Object')
    focusObjectNameField()
  }
  return (
    <div className="qv-layers">
      <h4>
        Layers <small>{formatCountWithNoun(elements.length, 'object')}</small>
      </h4>
      {elements.length === 0 && (
        <HintText>Add text, shapes or artwork to start. Everything stays editable.</HintText>
      )}
      <PlainList>
        {elements.toReversed().map((object) => (
          <Layer key={object.id} object={object} isSelected={selected.includes(object.id)} />
        ))}
      </PlainList>
      {selected.length > 0 && (
        <Button tone="quiet" size="small" onClick={focusSelectedObjectFields}>
          Edit selected object →
        </Button>
      )}
    </div>
  )
}

interface LayerProps {
  object: DesignElement
  isSelected: boolean
}

/**
 * Memoized, and given a boolean instead of the whole selection, so that selecting another object
 * re-renders only the rows whose flag changes.
 */
const Layer = memo(({ object, isSelected }: LayerProps) => {
  const { design } = useStudio()
  return (
    <li>
      <button
        type="button"
        aria-pressed={isSelected}
        onClick={({ shiftKey }) => {
          selectObjectWithGroup(design, object.id, { toggles: shiftKey })
          // Focus the canvas, so that the arrow keys move the object. Keep the focus in the list
          // while the user selects several objects.
          if (!shiftKey && !design.getState().selectsMany) focusCanvas()
        }}
      >
        {object.locked ? <Lock aria-label="Protected" /> : <Square aria-hidden="true" />}
        <span>
          {object.name}
          <small>{object.type === 'text' ? object.text : OBJECT_KINDS[object.type]}</small>
        </span>
      </button>
    </li>
  )
})
// React can't infer a name from an arrow function passed to `memo`, so set the one shown in
// developer tools.
Layer.displayName = 'Layer'
