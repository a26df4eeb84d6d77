/*
 * Lets the user refine a prototype, with the lower half depending on which of its three forms it
 * has. The planning notes are shown for each form. Below them, a concept gets only a hint, a 3D
 * model gets its units and a way to remove it, and a simple shape gets its form. Changing the
 * units or removing the model goes through `change`, and the new draft then decides which part is
 * shown.
 */
import {
  Button,
  confirmAction,
  HelpTrigger,
  HintText,
  SelectField,
  Toolbar,
} from '../../../kit/ui/index.ts'
import { useStudio } from '../../panel/useStudio.ts'
import { convertPrototypeUnits, isConceptWithoutModel, removePrototypeModel } from '../prototype.ts'
import { usePrototypeDraft, usePrototypeActions } from '../usePrototype.ts'
import { PrototypeBriefTextField } from './PrototypeBriefTextField.tsx'
import { PrototypeShapeForm, UNITS } from './PrototypeShapeForm.tsx'

/**
 * Notes on details of the object, which help to plan its next picture. Below them are the settings
 * of its 3D model or, if the prototype is a simple shape, its dimensions.
 */
export function FineDetailFields() {
  // An attached model takes precedence: `isConceptWithoutModel` returns false as soon as there is
  // a `mesh_file_id`, even if `model_mode` is still "concept". So the two flags are never both
  // true.
  const { hasModel, isConceptOnly } = usePrototypeDraft((prototype) => ({
    hasModel: Boolean(prototype.mesh_file_id),
    isConceptOnly: isConceptWithoutModel(prototype),
  }))
  // What remains is a simple shape. This includes prototypes whose brief has no `model_mode`, for
  // example because an invalid value was left out when reading it.
  const hasSimpleShape = !hasModel && !isConceptOnly
  return (
    <div className="qv-print-stage">
      <PlanningNotesFields />
      {isConceptOnly && (
        <HintText>
          No mesh exists yet, so there are no model coordinates to edit. Use the fields above to
          guide creation, or choose a simple editable shape in Design.
        </HintText>
      )}
      {hasModel && <CustomModelSettings />}
      {hasSimpleShape && <PrototypeShapeForm />}
    </div>
  )
}

/**
 * `fit` and `connections` are also keys in `CAD_BRIEF_FIELDS`, with other labels but the same
 * limit of 2000. They name the same texts of the brief, so keep the limits equal.
 */
const PlanningNotesFields = () => (
  <>
    <Toolbar>
      <span>
        Planning notes help refine your concept image. They do not directly change the mesh.
      </span>
      <HelpTrigger title="How fine-detail notes are used">
        <p>
          Go over the notes with Quorvin, then create and choose a new concept image before you
          request another model. Exact holes, clearances, and moving parts need separate CAD work.
        </p>
      </HelpTrigger>
    </Toolbar>
    <PrototypeBriefTextField
      name="model_scale"
      label="Scale, if known"
      limit={190}
      placeholder="For example: 1:24, or 180 mm tall"
    />
    <PrototypeBriefTextField
      name="detail_notes"
      label="Small details to include"
      limit={2000}
      rows={3}
      placeholder="For example: rivets along the edge, a raised logo"
    />
    <PrototypeBriefTextField
      name="fit"
      label="Measured dimensions & fit"
      limit={2000}
      rows={3}
      placeholder="For example: the opening measures 42 mm"
    />
    <PrototypeBriefTextField
      name="connections"
      label="Connections, separate pieces or moving parts"
      limit={2000}
      rows={2}
      placeholder="For example: the lid comes off"
    />
    <PrototypeBriefTextField
      name="revision_notes"
      label="Answer a question or describe the next change"
      limit={2000}
      rows={3}
      placeholder="For example: make the base wider"
    />
  </>
)

/** The units of the 3D model, and a button that removes it. */
function CustomModelSettings() {
  const { busy } = useStudio()
  const { change } = usePrototypeActions()
  // With a model attached, `convertPrototypeUnits` changes only this value and leaves the
  // coordinates and parameters alone. A coordinate of 10 means 10 mm at first, and 254 mm after
  // switching to inches.
  const units = usePrototypeDraft((prototype) => prototype.units)
  return (
    <section className="qv-print-stage" aria-label="Custom STL">
      <h4>Custom STL</h4>
      <HintText>
        These dimensions come from the attached mesh. The simple-shape controls don’t change it.
      </HintText>
      <SelectField
        label="STL coordinate units"
        value={units}
        options={UNITS}
        onChange={(next) => change((prototype) => convertPrototypeUnits(prototype, next))}
        help="STL files have no unit metadata. Select the units used by the source; changing this selection changes the interpreted physical size."
      />
      <div>
        <Button
          size="small"
          disabled={busy}
          onClick={() => {
            // Removing the model also sets `model_mode` to "simple". Otherwise a prototype that
            // began as a concept would turn back into one, and the shape form wouldn't appear.
            // `shape` and `parameters` were kept all along, so the form shows their stored values.
            if (confirmAction(REMOVE_MODEL_QUESTION)) change(removePrototypeModel)
          }}
        >
          Use a simple starting shape instead
        </Button>
      </div>
    </section>
  )
}

const REMOVE_MODEL_QUESTION =
  'Return this draft to its simple starting shape? The original STL stays in Files.'
