/*
 * Assembles the inspector for the selected object and picks the controls that suit its type. The
 * pane reads the object from the design state and hands it down; the controls report changed
 * properties through one shared callback, which writes them back to the state, and the new state
 * renders the pane again. Two edits take another path: the lock checkbox changes the page
 * directly, and applying an effect to the page changes many objects at once. The helpers at the
 * end supply the shape select, the animation controls and the choice of objects that receive an
 * effect.
 */
import {
  Button,
  CheckboxField,
  NumberField,
  RangeField,
  Section,
  SelectField,
  TextField,
  Toolbar,
} from '../../../kit/ui/index.ts'
import { brandPalette } from '../../document/brand.ts'
import { LIMITS, RANGES } from '../../document/limits.ts'
import type { DesignElement, ElementEffect, ShapeElement } from '../../document/records.ts'
import { convertShape, SHAPE_KINDS, shapeKind, type ShapeKind } from '../../geometry/shapes.ts'
import { useOpenDesignState, useStudio } from '../../panel/useStudio.ts'
import { ItemAnimationControls } from '../animation/ItemAnimationControls.tsx'
import { PathPointControls } from '../canvas/PathPointControls.tsx'
import { openArtworkPicker, removeArtworkFromPage } from '../session/artwork.ts'
import {
  changeLastSelectedObject,
  changeObjects,
  changePage,
  getLastSelectedObject,
  getCurrentPage,
} from '../session/objects.ts'
import { openArtworkEditForm } from '../tasks/artwork/artworkGeneration.ts'
import { BorderControls } from './BorderControls.tsx'
import { roundToTwoDecimals, type ControlProps } from './control.ts'
import { EffectsControls, canHaveEffect } from './EffectsControls.tsx'
import { FillControls } from './FillControls.tsx'
import { NoObjectSelectedHint } from './NoObjectSelectedHint.tsx'
import { PictureCropControls } from './PictureCropControls.tsx'
import { TextControls, TextSpacingControls } from './TextControls.tsx'
import type { DesignSession } from '../session/createDesignSession.ts'
import type { ChangeOptions } from '../session/designState.ts'
import './inspector.css'

/** Controls for the appearance of the selected object. */
export function SelectedObjectPane() {
  const object = useOpenDesignState(getLastSelectedObject)
  if (!object) return <NoObjectSelectedHint />
  // The key mounts a new section whenever another object is selected. Without it, local state of
  // the controls, such as the highlighted letters of a text, would carry over from one object to
  // the next.
  return (
    <Section
      key={object.id}
      title={object.type === 'image' ? 'Picture & crop' : 'Text, shape & style'}
      initiallyOpen
    >
      <ObjectControls object={object} />
    </Section>
  )
}

function ObjectControls({ object }: { object: DesignElement }) {
  const { busy, design, core } = useStudio()
  const readOnly = useOpenDesignState((state) => state.readOnly)
  // The accent color of the brand, or white without a brand. It becomes the second color of a new
  // gradient.
  const accent = useOpenDesignState(({ document }) =>
    document?.brand ? brandPalette(document.brand).accent : '#ffffff',
  )
  // A locked object has its fields disabled like a read-only design. The checkbox that locks it
  // depends on `readOnly` alone, because otherwise nobody could unlock the object here.
  const disabled = readOnly || object.locked === true
  // `part` is loosely typed so that this one function suits the controls of each object type;
  // their own props do the stricter checking. `object` isn't passed on: `changeLastSelectedObject`
  // finds its target through the design.
  const changeSelectedObject = (part: object, options?: ChangeOptions) =>
    changeLastSelectedObject(design, part, options)
  // `object` is missing here on purpose of typing: each control below gets it separately, after a
  // check has narrowed it to the type that the control accepts.
  const props = { disabled, onChange: changeSelectedObject }
  // An open path encloses no area, so neither the fill checkbox nor the fill controls are
  // displayed for it.
  const isOpenPath = object.type === 'path' && !object.path.closed
  // Missing properties are displayed as the value they stand for: the fill counts as enabled
  // unless it is false, the opacity as 1 and the radius as 0. Opacity is stored as a fraction, so
  // 0.35 appears as 35 and choosing 40 stores 0.4. The name, radius and opacity fields pass a
  // named undo step, because typing or dragging reports many changes in a row; the checkboxes
  // don't.
  return (
    <>
      <TextField
        label="Layer name"
        assistantFieldName="object_name"
        maxLength={LIMITS.layerName}
        help={
          object.type === 'image' &&
          'This name identifies the layer; it does not change the picture.'
        }
        value={object.name}
        disabled={disabled}
        onChange={(name) => changeSelectedObject({ name }, { undoStep: 'name' })}
      />
      {isShape(object) && <ShapeSelect {...props} object={object} />}
      {object.type === 'image' && (
        <Toolbar>
          <Button
            size="small"
            disabled={disabled || busy || !object.file_id}
            onClick={() => openArtworkEditForm(core, object)}
          >
            Edit with Quorvin
          </Button>
          <Button
            size="small"
            disabled={disabled}
            onClick={() => removeArtworkFromPage(core, object)}
          >
            Remove from page
          </Button>
        </Toolbar>
      )}
      <CheckboxField
        label="Protect object from edits"
        assistantFieldName="object_locked"
        value={object.locked === true}
        disabled={readOnly}
        onChange={(locked) =>
          // `changeSelectedObject` ignores locked objects, so it couldn't unlock them.
          changePage(design, (page) => ({
            ...page,
            elements: page.elements.map((each) =>
              each.id === object.id ? { ...each, locked } : each,
            ),
          }))
        }
      />
      {object.type !== 'text' && object.type !== 'image' && !isOpenPath && (
        <CheckboxField
          label="Fill"
          value={object.fill_enabled !== false}
          disabled={disabled}
          onChange={(fill_enabled) => changeSelectedObject({ fill_enabled })}
        />
      )}
      {object.type !== 'text' && <BorderControls {...props} object={object} />}
      {object.type === 'path' && <PathPointControls object={object} disabled={disabled} />}
      {object.type === 'text' && <TextControls {...props} object={object} />}
      {object.type === 'image' && <PictureCropControls {...props} object={object} />}
      {object.type !== 'image' && !isOpenPath && (
        <FillControls {...props} object={object} accent={accent} />
      )}
      {isShape(object) && (
        <Button size="small" disabled={disabled} onClick={() => openArtworkPicker(design, object)}>
          Fill with picture
        </Button>
      )}
      {object.type === 'text' && <TextSpacingControls {...props} object={object} />}
      {(object.type === 'rect' || object.type === 'image') && (
        <NumberField
          label="Corner radius"
          min={RANGES.radius[0]}
          max={RANGES.radius[1]}
          step="any"
          valueIfEmpty={0}
          checksRangeOnBlur
          value={roundToTwoDecimals(object.radius ?? 0)}
          disabled={disabled}
          onChange={(radius) => changeSelectedObject({ radius }, { undoStep: 'radius' })}
        />
      )}
      <EffectsControls
        object={object}
        disabled={disabled}
        onChange={(effects, options) => changeSelectedObject({ effects }, options)}
        onApplyToPage={(effects) => applyEffectsToPage(design, effects)}
      />
      <ObjectAnimationControls {...props} object={object} />
      <Button tone="quiet" size="small" onClick={() => design.showSection('Animation')}>
        Open animation workspace
      </Button>
      <RangeField
        label="Opacity"
        min={0}
        max={100}
        format={(percent) => `${percent}%`}
        value={Math.round((object.opacity ?? 1) * 100)}
        disabled={disabled}
        onChange={(percent) =>
          changeSelectedObject({ opacity: percent / 100 }, { undoStep: 'opacity' })
        }
      />
    </>
  )
}

/** Animation controls for the object, if the design is animated. */
function ObjectAnimationControls({ object, disabled, onChange }: ControlProps) {
  const page = useOpenDesignState(getCurrentPage)
  const motion = useOpenDesignState(({ document }) => document?.motion)
  // This return has to stay below the hooks, since React needs the same hooks to run in each
  // render.
  if (!page || !motion) return null
  return (
    <ItemAnimationControls
      object={object}
      page={page}
      motion={motion}
      disabled={disabled}
      onChange={(animation, options) => onChange({ animation }, options)}
    />
  )
}

/** Applies the effects of an object to all objects on the page that support them. */
function applyEffectsToPage(design: DesignSession, effects: ElementEffect | null): void {
  const objects = getCurrentPage(design.getState())?.elements ?? []
  // The effect determines who receives it: an outline goes to texts only, while a shadow, or null
  // to remove effects, goes to objects of each type. Without a current page, the list of ids is
  // empty.
  const ids = objects.filter((object) => canHaveEffect(object, effects)).map(({ id }) => id)
  // An object that has no effect and gets none is returned as it is, so removing effects doesn't
  // copy objects needlessly. The other objects all share the same `effects` value, which must
  // therefore be replaced and never changed in place.
  const setEffects = (object: DesignElement) =>
    effects || object.effects ? { ...object, effects } : object
  changeObjects(design, setEffects, { ids })
}

/**
 * A type guard, so that the controls for shapes accept the object without a cast.
 */
const isShape = (object: DesignElement): object is ShapeElement =>
  object.type === 'rect' || object.type === 'ellipse'

/**
 * `Object.entries` types its keys as plain strings, hence the cast. The options appear in the
 * order of SHAPE_KINDS.
 */
const SHAPES = Object.entries(SHAPE_KINDS).map(([value, label]) => ({
  value: value as ShapeKind,
  label,
}))

/**
 * The displayed kind is derived from the object by `shapeKind`. Choosing another passes the result
 * of `convertShape` to `onChange` as one change, so all properties that differ are replaced
 * together.
 */
const ShapeSelect = ({ object, disabled, onChange }: ControlProps<ShapeElement>) => (
  <SelectField
    label="Shape"
    assistantFieldName="object_shape"
    value={shapeKind(object)}
    disabled={disabled}
    onChange={(kind) => onChange(convertShape(object, kind))}
    options={SHAPES}
  />
)
