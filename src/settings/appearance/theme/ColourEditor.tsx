import { memo, useState } from 'react'
import { Button, Notice, RangeField, Section } from '../../../kit/ui/index.ts'
import { hexAlphaPercent, toHexRgb, withHexAlphaPercent } from '../../../lib/colours.ts'
import type { Edits } from '../../account/useEdits.ts'
import { withoutColours, withoutPanelColours } from './colourEdits.ts'
import {
  ALPHA_COLOR_FIELDS,
  THEME_COLOR_GROUPS,
  type ColourField,
  type Palette,
} from './colourFields.ts'
import { isHardToRead, type ThemeInForce } from './themeVariables.ts'

interface ColourEditorProps {
  theme: ThemeInForce
  /** The default colors that all themes build on. */
  usual: Palette
  edits: Edits
}

const FOLDED = ['Panel controls', 'Status colors', 'Category colors']

/** Editor for every single color of the theme. */
export function ColourEditor({ theme, usual, edits }: ColourEditorProps) {
  const [pick] = useState(
    () => (field: ColourField, colour: string) => edits.changeTheme({ [field]: colour }),
  )
  const { name } = theme.preset
  const reset = () => {
    const colours = edits.now().theme_preset === 'custom' ? { theme_preset: 'classic' } : {}
    edits.changeTheme(withoutColours(theme.isBubbleHidden))
    edits.change(colours)
  }
  return (
    <div className="qv-colour-editor">
      <h4>{theme.isUserTheme ? `User Theme · based on ${name}` : `Customize ${name}`}</h4>
      <p>
        These controls begin with the selected theme’s exact colors. Any change becomes your User
        Theme automatically when you save—no name required.
      </p>
      <div>
        <Button size="small" disabled={!theme.isUserTheme} onClick={reset}>
          Reset colors to {name}
        </Button>
      </div>
      {isHardToRead(theme) && (
        <Notice tone="warning">
          Readability warning: one or more text/background pairs are below WCAG AA contrast (4.5:1).
          You can still save this combination.
        </Notice>
      )}
      {THEME_COLOR_GROUPS.map(({ label, fields }) => (
        <Section
          key={label}
          title={`${label} · ${Object.keys(fields).length}`}
          initiallyOpen={!FOLDED.includes(label)}
        >
          {label === 'Panel controls' && (
            <>
              <p>
                Phone panels: Contacts, Leads, Market Intelligence and Companies. Primary buttons
                keep your Accent.
              </p>
              <div>
                <Button size="small" onClick={() => edits.changeTheme(withoutPanelColours)}>
                  Reset panel colors
                </Button>
              </div>
            </>
          )}
          <div className="qv-colour-rows">
            {(Object.entries(fields) as [ColourField, string][]).map(([field, words]) => {
              const own = theme.palette[field] ?? usual[field] ?? '#000000'
              return (
                <ColourRow
                  key={field}
                  field={field}
                  label={words}
                  own={own}
                  value={theme.colour(field) ?? own}
                  onPick={pick}
                />
              )
            })}
          </div>
        </Section>
      ))}
    </div>
  )
}

interface ColourRowProps {
  field: ColourField
  label: string
  /** The theme's own color. */
  own: string
  value: string
  onPick: (field: ColourField, colour: string) => void
}

/** Memoized, so that dragging a color only re-renders its own row. */
const ColourRow = memo(function ColourRow({ field, label, own, value, onPick }: ColourRowProps) {
  const colour = toHexRgb(value, own)
  const opacity = hexAlphaPercent(value, own)
  return (
    <div className="qv-colour-row">
      <label>
        <input
          type="color"
          data-panel-field="colorValue"
          value={colour}
          onChange={({ target }) => onPick(field, withHexAlphaPercent(target.value, opacity))}
        />
        <span>{label}</span>
      </label>
      <code>{value}</code>
      {ALPHA_COLOR_FIELDS.has(field) && (
        <RangeField
          label="Opacity"
          min={0}
          max={100}
          format={(percent) => `${percent}%`}
          field="opacity"
          aria-label={`Opacity of ${label}`}
          value={opacity}
          onChange={(percent) => onPick(field, withHexAlphaPercent(colour, percent))}
        />
      )}
    </div>
  )
})
