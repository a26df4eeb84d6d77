/*
 * Edits how a background image is displayed by changing the theme's overrides for opacity,
 * position, size and repetition. The slider and the number field share one value and one handler,
 * so they stay in step. The list of fits combines two CSS properties into one choice.
 */
import { FieldGrid, NumberField, RangeField, SelectField } from '../../../kit/ui/index.ts'
import { clampChatBackgroundOpacity } from './background.ts'
import type { ChatBackgroundPickerProps } from './chatBackgroundProps.ts'

const POSITIONS = [
  { value: 'center', label: 'Center' },
  { value: 'center top', label: 'Top' },
  { value: 'center bottom', label: 'Bottom' },
  { value: 'left center', label: 'Left' },
  { value: 'right center', label: 'Right' },
]

/**
 * 'tile' isn't a CSS size. It stands for the size 'auto' together with 'repeat', and is converted
 * in both directions below.
 */
const FITS = [
  { value: 'cover', label: 'Fill background (crop edges)' },
  { value: 'contain', label: 'Show whole image' },
  { value: 'tile', label: 'Repeat as a texture' },
]

/** Opacity, position and size of a background image. */
export function BackgroundImageSettings({ overrides, formActions }: ChatBackgroundPickerProps) {
  const opacity = clampChatBackgroundOpacity(overrides['_chat_bg_opacity'])
  // Overrides are strings, so the number is rounded, limited and converted before it is stored:
  // 59.6 becomes '60', and 130 becomes '100'.
  const changeBackgroundOpacity = (percent: number) =>
    formActions.changeTheme({
      _chat_bg_opacity: String(Math.min(100, Math.max(0, Math.round(percent)))),
    })
  // Repetition is checked first, because a tiled image has the size 'auto', which isn't an option
  // in `FITS`. A missing or empty size counts as 'cover'.
  const fit =
    overrides['chat_bg_repeat'] === 'repeat' ? 'tile' : overrides['chat_bg_size'] || 'cover'
  return (
    <>
      <div className="qv-settings-opacity">
        <RangeField
          label="Background image opacity"
          min={0}
          max={100}
          format={(percent) => `${percent}%`}
          help="0% hides the image. 100% shows it fully. Text and buttons stay fully visible."
          value={opacity}
          onChange={changeBackgroundOpacity}
        />
        <NumberField
          label="Background image opacity percent"
          hideLabel
          required
          min={0}
          max={100}
          value={opacity}
          valueIfEmpty={opacity}
          onChange={changeBackgroundOpacity}
        />
      </div>
      <FieldGrid columns={2}>
        <SelectField
          label="Image position"
          options={POSITIONS}
          value={overrides['chat_bg_position'] || 'center'}
          onChange={(chat_bg_position) => formActions.changeTheme({ chat_bg_position })}
        />
        <SelectField
          label="Image fit"
          options={FITS}
          value={fit}
          onChange={(size) =>
            formActions.changeTheme(
              size === 'tile'
                ? { chat_bg_size: 'auto', chat_bg_repeat: 'repeat' }
                : { chat_bg_size: size, chat_bg_repeat: 'no-repeat' },
            )
          }
        />
      </FieldGrid>
    </>
  )
}
