/*
 * Shows a picker for each color of the theme, grouped into sections, together with buttons that
 * reset all colors or only those of the panels. The parent component owns the data: colors come in
 * through the theme, and changes leave through the edits object as patches that name only the
 * affected fields. Each row works out a plain color and an opacity from its value, and sends both
 * back as one color whichever of them the user changes.
 */
import { memo, useCallback } from 'react'
import { Button, Notice, RangeField, Section } from '../../../kit/ui/index.ts'
import { hexAlphaPercent, toHexRgb, withHexAlphaPercent } from '../../../lib/colours.ts'
import type { Edits } from '../../account/useSettingsFormActions.ts'
import { getColourResetPatch, panelColourReset } from './colourEdits.ts'
import {
  ALPHA_COLOR_FIELDS,
  THEME_COLOR_GROUPS,
  type ColourField,
  type Palette,
} from './colourFields.ts'
import { hasLowTextContrast, type ActiveTheme } from './themeVariables.ts'

interface ColourEditorProps {
  theme: ActiveTheme
  /** Colors of the default theme, used if the selected theme has no color for a field. */
  defaultPalette: Palette
  edits: Edits
}

/**
 * Compared with the group labels by exact text, so a label has to be changed in both places.
 * Groups that aren't listed here start open.
 */
const COLLAPSED_GROUPS = ['Panel controls', 'Status colors', 'Category colors']

/** Editor for the individual colors of the theme. */
export function ColourEditor({ theme, defaultPalette, edits }: ColourEditorProps) {
  // Memoized because it is passed to every ColourRow. It changes only when edits does, so the rows
  // whose colors stayed the same can skip rendering.
  const changeColour = useCallback(
    (field: ColourField, colour: string) => edits.changeTheme({ [field]: colour }),
    [edits],
  )
  const { name } = theme.preset
  const resetThemeColors = () => {
    // Decided before any change is made, so the choice depends on the preset that was stored when
    // the user clicked. For a stored "custom" the change is to "classic"; for any other preset it
    // is an empty object.
    const presetChange =
      edits.getValues().theme_preset === 'custom' ? { theme_preset: 'classic' } : {}
    edits.changeTheme(getColourResetPatch(theme.isBubbleHidden))
    // Called in both cases. An empty object names no setting, so only a stored "custom" leads to a
    // new preset here.
    edits.change(presetChange)
  }
  return (
    <div className="qv-colour-editor">
      <h4>{theme.isUserTheme ? `User Theme · based on ${name}` : `Customize ${name}`}</h4>
      <p>
        These controls begin with the selected theme’s exact colors. Any change becomes your User
        Theme automatically when you save—no name required.
      </p>
      <div>
        <Button size="small" disabled={!theme.isUserTheme} onClick={resetThemeColors}>
          Reset colors to {name}
        </Button>
      </div>
      {hasLowTextContrast(theme) && (
        <Notice tone="warning">
          Readability warning: one or more text/background pairs are below WCAG AA contrast (4.5:1).
          You can still save this combination.
        </Notice>
      )}
      {THEME_COLOR_GROUPS.map(({ label, fields }) => (
        <Section
          key={label}
          title={`${label} · ${Object.keys(fields).length}`}
          initiallyOpen={!COLLAPSED_GROUPS.includes(label)}
        >
          {label === 'Panel controls' && (
            <>
              <p>
                Phone panels: Contacts, Leads, Market Intelligence and Companies. Primary buttons
                keep your Accent.
              </p>
              <div>
                <Button size="small" onClick={() => edits.changeTheme(panelColourReset)}>
                  Reset panel colors
                </Button>
              </div>
            </>
          )}
          <div className="qv-colour-rows">
            {(Object.entries(fields) as [ColourField, string][]).map(([field, fieldLabel]) => {
              // Falls back from the theme's color to the default theme's and finally to black, so
              // the row always has a color to work with. For example, if only the default palette
              // has card_bg, its color is shown until the account sets its own.
              const themeColour = theme.palette[field] ?? defaultPalette[field] ?? '#000000'
              return (
                <ColourRow
                  key={field}
                  field={field}
                  label={fieldLabel}
                  themeColour={themeColour}
                  value={theme.getColour(field) ?? themeColour}
                  onPick={changeColour}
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
  /** The color that the theme has by default, before the account's changes. */
  themeColour: string
  value: string
  /**
   * Receives the complete color with its opacity already included, so the receiver can store it as
   * it is.
   */
  onPick: (field: ColourField, colour: string) => void
}

/**
 * Row for editing one color of the theme. Memoized, so that dragging a color only re-renders its
 * own row.
 */
const ColourRow = memo(function ColourRow({
  field,
  label,
  themeColour,
  value,
  onPick,
}: ColourRowProps) {
  const colour = toHexRgb(value, themeColour)
  // Used by the picker even for fields without an opacity slider, so that choosing a new color
  // doesn't drop an opacity that the value already has. At 40, picking #00ff00 passes '#00ff00'
  // and 40 on, while moving the slider to 75 passes the current color and 75.
  const opacity = hexAlphaPercent(value, themeColour)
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
