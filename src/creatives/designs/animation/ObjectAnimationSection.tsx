/*
 * Connects the selection on the current page with the animation controls for one object. The
 * select changes the design's shared selection, which `getLastSelectedObject` reads back, so
 * choosing an object elsewhere in the editor also changes what is shown here. Edits are written to
 * the last selected object, and requests to pick a position are passed to the parent.
 */
import { HintText, SelectField } from '../../../kit/ui/index.ts'
import type { ItemAnimation } from '../../document/records.ts'
import { CreativeTaskStep } from '../../kit/CreativeTaskStep.tsx'
import { useOpenDesignState, useStudio } from '../../panel/useStudio.ts'
import { changeLastSelectedObject, getLastSelectedObject } from '../session/objects.ts'
import { ItemAnimationControls, type Endpoint } from './ItemAnimationControls.tsx'
import { useAnimationScenes } from './useAnimationScenes.ts'

interface FineTuningProps {
  /**
   * Called when the user wants to choose the start or end position of the object's movement on the
   * page. Null cancels the choice.
   */
  onPick: (endpoint: Endpoint | null) => void
}

/** Animation settings of a single object. */
export function ObjectAnimationSection({ onPick }: FineTuningProps) {
  const { design } = useStudio()
  const { page, motion, readOnly } = useAnimationScenes()
  const object = useOpenDesignState(getLastSelectedObject)
  // The entry "Choose an item" has an empty id and clears the selection. A pick in progress is
  // cancelled because it doesn't record its object: the next click on the page would otherwise
  // move the newly selected one.
  const selectObject = (id: string) => {
    design.select(id ? [id] : [])
    onPick(null)
  }
  // The key on the controls creates them anew for each object, so input that hasn't been reported
  // yet can't end up in another object. Locked objects can be selected and viewed, but their
  // controls are disabled.
  return (
    <CreativeTaskStep
      number={3}
      title="Fine-tune an item"
      hint="Optional controls for individual text, shapes, or pictures"
    >
      {page.elements.length === 0 ? (
        <HintText>
          Add text, shapes or pictures in Design before animating individual items.
        </HintText>
      ) : (
        <SelectField
          label="Selected item"
          value={object?.id ?? ''}
          disabled={readOnly}
          onChange={selectObject}
          options={[
            { value: '', label: 'Choose an item' },
            ...page.elements.map(({ id, name, locked }) => ({
              value: id,
              label: locked ? `${name} · protected` : name,
            })),
          ]}
        />
      )}
      {object && (
        <ItemAnimationControls
          key={object.id}
          object={object}
          page={page}
          motion={motion}
          disabled={readOnly || object.locked === true}
          onChange={(animation: ItemAnimation | null, options) =>
            changeLastSelectedObject(design, { animation }, options)
          }
          onPick={onPick}
        />
      )}
    </CreativeTaskStep>
  )
}
