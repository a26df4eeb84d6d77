/*
 * Provides the controls that only text objects have, from content and font to alignment and
 * spacing. TextControls loads the font catalog and shares it between the font picker and the
 * weight select, and embeds the text field with its letter colors. Each field reports its own
 * property through `onChange`. The overflow warning changes nothing; it measures the object again
 * upon edits and font loads. The spacing fields are a separate export, which SelectedObjectPane
 * places after the fill controls.
 */
import { useSyncExternalStore } from 'react'
import {
  Button,
  CheckboxField,
  HintText,
  NumberField,
  SelectField,
  Toolbar,
} from '../../../kit/ui/index.ts'
import { RANGES } from '../../document/limits.ts'
import type { TextElement } from '../../document/records.ts'
import { CreativeFontPicker } from '../../kit/CreativeFontPicker.tsx'
import { useFontCatalog } from '../../kit/useFontCatalog.ts'
import { subscribeToFontLoads } from '../../render/fonts.ts'
import { fitTextToBox, textOverflows } from '../../render/textFit.ts'
import { roundToTwoDecimals, type ControlProps } from './control.ts'
import { FontWeightSelect } from './FontWeightSelect.tsx'
import { TextColorControls } from './TextColorControls.tsx'

const ALIGNMENTS = [
  { value: 'left', label: 'Left' },
  { value: 'center', label: 'Center' },
  { value: 'right', label: 'Right' },
] as const

const [MIN_SIZE, MAX_SIZE] = RANGES.fontSize

/** Controls for the content, font and alignment of a text object. */
export function TextControls(props: ControlProps<TextElement>) {
  const { object, disabled, onChange } = props
  const catalog = useFontCatalog()
  // A missing size, or 0, counts as 24. The font size field also falls back to this number when it
  // is emptied, so clearing it doesn't produce a size of 0.
  const size = object.font_size || 24
  // `fitTextToBox` returns the properties to change, which go to `onChange` as one change. Sizes
  // are rounded for display only: a stored 23.4567 appears as 23.46 and stays as it is until the
  // field is edited.
  return (
    <>
      <TextColorControls {...props} />
      <Toolbar>
        <CheckboxField
          label="Wrap within text box"
          value={object.wrap === true}
          disabled={disabled}
          onChange={(wrap) => onChange({ wrap })}
        />
        <Button size="small" disabled={disabled} onClick={() => onChange(fitTextToBox(object))}>
          Fit text to box
        </Button>
      </Toolbar>
      <TextOverflowWarning object={object} />
      <CreativeFontPicker
        label="Font"
        assistantFieldName="object_font"
        value={object.font || 'Arial'}
        catalog={catalog}
        disabled={disabled}
        onChange={(font) => onChange({ font })}
      />
      <div className="qv-control-pair">
        <NumberField
          label="Font size"
          assistantFieldName="object_font_size"
          min={MIN_SIZE}
          max={MAX_SIZE}
          step="any"
          valueIfEmpty={size}
          checksRangeOnBlur
          value={roundToTwoDecimals(size)}
          disabled={disabled}
          onChange={(font_size) => onChange({ font_size }, { undoStep: 'font size' })}
        />
        <SelectField
          label="Alignment"
          assistantFieldName="object_align"
          value={object.align ?? 'left'}
          disabled={disabled}
          onChange={(align) => onChange({ align })}
          options={ALIGNMENTS}
        />
      </div>
      <FontWeightSelect {...props} catalog={catalog} />
      <div className="qv-control-pair">
        <CheckboxField
          label="Italic"
          value={object.italic === true}
          disabled={disabled}
          onChange={(italic) => onChange({ italic })}
        />
        <CheckboxField
          label="Underline"
          value={object.underline === true}
          disabled={disabled}
          onChange={(underline) => onChange({ underline })}
        />
      </div>
    </>
  )
}

/**
 * Warns if the text doesn't fit into its box. Checks again when a font has loaded, because that
 * changes the size of the text.
 */
function TextOverflowWarning({ object }: { object: TextElement }) {
  // Created anew in each render, so it checks the object as it is now and not as it was when the
  // subscription began.
  const isTextOverflowing = () => textOverflows(object)
  // React calls the check while rendering and again after each font load, and renders again only
  // if the result differs. The third argument is the result for rendering on a server, where the
  // same check is used.
  const overflows = useSyncExternalStore(subscribeToFontLoads, isTextOverflowing, isTextOverflowing)
  return overflows ? (
    <HintText role="status" className="qv-control-warning">
      Text exceeds this box. Enlarge it or reduce the font size.
    </HintText>
  ) : null
}

/**
 * Fields for the space between lines and between letters of a text object.
 */
export function TextSpacingControls({ object, disabled, onChange }: ControlProps<TextElement>) {
  const [minLineHeight, maxLineHeight] = RANGES.lineHeight
  const [minLetterSpacing, maxLetterSpacing] = RANGES.letterSpacing
  // The fallbacks differ on purpose of the values: `||` replaces a line height of 0 with 1.2,
  // while `??` keeps a letter spacing of 0 and fills in only a missing one. An emptied field falls
  // back to the same numbers, 1.2 and 0.
  return (
    <div className="qv-control-pair">
      <NumberField
        label="Line spacing"
        min={minLineHeight}
        max={maxLineHeight}
        step={0.1}
        valueIfEmpty={1.2}
        checksRangeOnBlur
        value={roundToTwoDecimals(object.line_height || 1.2)}
        disabled={disabled}
        onChange={(line_height) => onChange({ line_height }, { undoStep: 'line spacing' })}
      />
      <NumberField
        label="Letter spacing"
        min={minLetterSpacing}
        max={maxLetterSpacing}
        step={0.5}
        valueIfEmpty={0}
        checksRangeOnBlur
        value={roundToTwoDecimals(object.letter_spacing ?? 0)}
        disabled={disabled}
        onChange={(letter_spacing) => onChange({ letter_spacing }, { undoStep: 'letter spacing' })}
      />
    </div>
  )
}
