/*
 * Lets the user set up rulers and guides of the current page, and add, move or delete guides by
 * typing numbers. Values are read from the page's editor settings, and changes go back through
 * `changeGuideSettings`, which receives a function that returns the settings to change. Positions
 * are stored in page pixels but shown and typed in the chosen unit, so they are multiplied by
 * `UNIT_SCALE` on the way in and divided by it on the way out. Locked guides disable the form and
 * the list, while the checkboxes depend on read-only mode alone.
 */
import { useState } from 'react'
import {
  Button,
  CheckboxField,
  HintText,
  IconButton,
  NumberField,
  PlainList,
  SelectField,
} from '../../../kit/ui/index.ts'
import { createUuid } from '../../../lib/ids.ts'
import { LIMITS, RANGES } from '../../document/limits.ts'
import type { PageGuide } from '../../document/records.ts'
import {
  editorSettings,
  formatRulerValue,
  UNIT_SCALE,
  type RulerUnit,
} from '../../geometry/guides.ts'
import { useOpenDesignState, useStudio } from '../../panel/useStudio.ts'
import { getCurrentPage } from '../session/objects.ts'
import { changeGuideSettings } from './guides.ts'
import './guide-settings.css'

/**
 * The choices are the keys of the conversion table, so a unit that is added there is offered here,
 * too.
 */
const UNITS = Object.keys(UNIT_SCALE) as RulerUnit[]

/** Settings for the rulers and guides of the page. */
export function GuideSettings() {
  const { design } = useStudio()
  // Without a current page, the settings are read from an empty object instead of null.
  const settings = useOpenDesignState((state) => editorSettings(getCurrentPage(state) ?? {}))
  const readOnly = useOpenDesignState((state) => state.readOnly)
  const { unit, guides, guides_locked: isLocked } = settings
  const renderSettingCheckbox = (label: string, name: 'rulers' | 'show_guides' | 'snap') => (
    <CheckboxField
      label={label}
      value={settings[name]}
      disabled={readOnly}
      onChange={(isOn) => changeGuideSettings(design, () => ({ [name]: isOn }))}
    />
  )
  // The form for new guides has the unit as its key. Choosing another unit therefore mounts it
  // afresh, so that a typed 5 isn't taken as 5 of the new unit. This also sets its direction back
  // to vertical.
  return (
    <>
      <SelectField
        label="Units"
        aria-label="Ruler units"
        value={unit}
        disabled={readOnly}
        onChange={(next) => changeGuideSettings(design, () => ({ unit: next }))}
        options={UNITS}
      />
      {renderSettingCheckbox('Show rulers', 'rulers')}
      {renderSettingCheckbox('Show guides', 'show_guides')}
      {renderSettingCheckbox('Snap to guides', 'snap')}
      <Button
        size="small"
        aria-pressed={isLocked}
        disabled={readOnly}
        onClick={() => changeGuideSettings(design, () => ({ guides_locked: !isLocked }))}
      >
        {isLocked ? 'Unlock guides' : 'Lock guides'}
      </Button>
      <NewGuideForm key={unit} unit={unit} disabled={readOnly || isLocked} />
      <HintText>Drag from a ruler to add a guide. Drag outside the artboard to remove it.</HintText>
      {guides.length > 0 && (
        <PlainList className="qv-guide-list">
          {guides.map((guide, index) => (
            <CanvasGuideRow
              key={guide.id}
              guide={guide}
              index={index + 1}
              unit={unit}
              disabled={readOnly || isLocked}
            />
          ))}
        </PlainList>
      )}
    </>
  )
}

const DIRECTIONS = [
  { value: 'x', label: 'Vertical' },
  { value: 'y', label: 'Horizontal' },
] as const

interface UnitProps {
  unit: RulerUnit
  disabled: boolean
}

/**
 * Holds the input until the button is clicked; nothing is written to the page while the user
 * types.
 */
function NewGuideForm({ unit, disabled }: UnitProps) {
  const { design } = useStudio()
  const [axis, setAxis] = useState<PageGuide['axis']>('x')
  // Null stands for an empty field. It must differ from 0, which is a valid position at the edge
  // of the page.
  const [input, setInput] = useState<number | null>(null)
  // The largest position depends on the direction: a vertical guide is limited by the page's
  // width, a horizontal one by its height.
  const { maxPosition, isFull } = useOpenDesignState((state) => {
    const page = getCurrentPage(state)
    return {
      maxPosition: (axis === 'x' ? page?.width : page?.height) ?? 0,
      isFull: page !== null && editorSettings(page).guides.length >= LIMITS.guides,
    }
  })
  // If a unit had 10 pixels, an input of 2.5 would become 25. An empty field counts as 0 here, so
  // the check below has to test for null separately.
  const newGuidePosition = (input ?? 0) * UNIT_SCALE[unit]
  const canAddGuide =
    !isFull && input !== null && newGuidePosition >= 0 && newGuidePosition <= maxPosition
  const addGuide = () => {
    // The new guide is appended to the list passed to the callback, not to one remembered from
    // rendering.
    changeGuideSettings(design, ({ guides }) => ({
      guides: [...guides, { id: createUuid(), axis, position: newGuidePosition }],
    }))
    // Emptying the field disables the button again, so a second click doesn't add the same guide
    // twice. The direction is kept.
    setInput(null)
  }
  return (
    <div className="qv-new-guide">
      <SelectField
        label="Guide direction"
        value={axis}
        disabled={disabled}
        onChange={setAxis}
        options={DIRECTIONS}
      />
      <NumberField
        label="New guide position"
        placeholder={unit}
        min={0}
        max={maxPosition / UNIT_SCALE[unit]}
        step="any"
        value={input}
        disabled={disabled}
        onChange={setInput}
      />
      <Button size="small" disabled={disabled || !canAddGuide} onClick={addGuide}>
        Add guide
      </Button>
    </div>
  )
}

interface GuideProps extends UnitProps {
  guide: PageGuide
  index: number
}

/**
 * Shows a stored guide in the current unit. The upper limit comes from `RANGES.guide`, not from
 * the page's size as in the form for new guides.
 */
function CanvasGuideRow({ guide: { id, axis, position }, index, unit, disabled }: GuideProps) {
  const { design } = useStudio()
  const pixelsPerUnit = UNIT_SCALE[unit]
  // Replaces the position of the guide with this id and keeps the order of the list. The undo step
  // is named after the id, so changes to different guides carry different names.
  const changeGuidePosition = (value: number) =>
    changeGuideSettings(
      design,
      ({ guides }) => ({
        guides: guides.map((guide) =>
          guide.id === id ? { ...guide, position: value * pixelsPerUnit } : guide,
        ),
      }),
      { undoStep: `guide ${id}` },
    )
  return (
    <li>
      <NumberField
        label={`${axis === 'x' ? 'Vertical' : 'Horizontal'} · ${unit}`}
        aria-label={`Guide ${index} position`}
        min={0}
        max={RANGES.guide[1] / pixelsPerUnit}
        step="any"
        checksRangeOnBlur
        valueIfEmpty={Number(formatRulerValue(position / pixelsPerUnit))}
        value={Number(formatRulerValue(position / pixelsPerUnit))}
        disabled={disabled}
        onChange={changeGuidePosition}
      />
      <IconButton
        icon="delete"
        label={`Delete guide ${index}`}
        title="Delete"
        disabled={disabled}
        onClick={() =>
          changeGuideSettings(design, ({ guides }) => ({
            guides: guides.filter((guide) => guide.id !== id),
          }))
        }
      />
    </li>
  )
}
