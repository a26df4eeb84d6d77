/*
 * Edits the content of a text object and the colors of single letters. Highlighting letters in the
 * text area stores their range, and the buttons then color or reset that range in `text_colors`.
 * The range is remembered together with the text it belongs to, so an outdated one counts as empty
 * and disables the buttons. The chosen color is local state and reaches the object only through
 * the apply button.
 */
import { useState } from 'react'
import { Button, ColorField, HintText, TextAreaField, Toolbar } from '../../../kit/ui/index.ts'
import { LIMITS } from '../../document/limits.ts'
import type { TextElement } from '../../document/records.ts'
import { codePointRange, remapColors, setColorRange } from '../../document/textColorRuns.ts'
import type { ControlProps } from './control.ts'

const NO_SELECTION = { start: 0, end: 0, text: '' }

/** The field for editing a text object, with controls to color the selected letters. */
export function TextColorControls({ object, disabled, onChange }: ControlProps<TextElement>) {
  const { text, text_colors } = object
  const [color, setColor] = useState('#ff7d24')
  // Kept in state so that the range is still known when the user moves on to the color field and
  // the buttons.
  const [selection, setSelection] = useState(NO_SELECTION)
  // Ignore the selected letters if the text has changed since.
  const { start, end } = selection.text === text ? selection : NO_SELECTION
  // Null removes the color from the range. Both buttons are disabled if `start` equals `end`, so
  // this isn't called for an empty range.
  const colorSelectedText = (newColor: string | null) =>
    onChange({ text_colors: setColorRange(text, text_colors, start, end, newColor) })
  // Typing changes the text and its color ranges in a single call, so the two can't get out of
  // step. Without stored colors, only the text is passed.
  return (
    <>
      <TextAreaField
        label="Text"
        aria-label="Object text"
        assistantFieldName="object_text"
        rows={2}
        maxLength={LIMITS.text}
        value={text}
        disabled={disabled}
        onChange={(next) =>
          onChange(
            {
              text: next,
              ...(text_colors && { text_colors: remapColors(text, next, text_colors) }),
            },
            { undoStep: 'text' },
          )
        }
        onSelect={({ currentTarget: area }) => {
          // The browser counts UTF-16 units, in which an emoji takes two, while colors are stored
          // by code point. With the text `😀ab`, highlighting `a` is reported as 2 to 3 and becomes
          // 1 to 2.
          const [from, to] = codePointRange(area.value, area.selectionStart, area.selectionEnd)
          setSelection({ start: from, end: to, text: area.value })
        }}
      />
      <div role="group" aria-label="Letter colors" className="qv-control-group">
        <HintText>Highlight letters above to color them.</HintText>
        <ColorField
          label="Selected text color"
          value={color}
          disabled={disabled}
          onChange={setColor}
        />
        <Toolbar>
          <Button
            size="small"
            disabled={disabled || start === end}
            onClick={() => colorSelectedText(color)}
          >
            Apply to selection
          </Button>
          <Button
            size="small"
            disabled={disabled || start === end}
            onClick={() => colorSelectedText(null)}
          >
            Reset selection
          </Button>
          {Boolean(text_colors?.length) && (
            <Button size="small" disabled={disabled} onClick={() => onChange({ text_colors: [] })}>
              Reset all letter colors
            </Button>
          )}
        </Toolbar>
      </div>
    </>
  )
}
