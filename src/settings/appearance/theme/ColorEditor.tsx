/*
 * Lets the user edit the colors of a theme one by one, in collapsible groups, and warns about low
 * text contrast. A row splits its color into a hex value for the picker and an opacity percentage,
 * and joins the two again on each change. The result goes through onPick to changeColor, which
 * hands the form actions a patch with that single field. No color is kept in local state: the rows
 * show what the theme holds, with fallbacks for fields that have no color.
 */
import { memo, useCallback } from 'react'
import { Button, Notice, RangeField, Section } from '../../../kit/ui/index.ts'
import { hexAlphaPercent, toHexRgb, withHexAlphaPercent } from '../../../lib/colors.ts'
import type { SettingsFormActions } from '../../account/useSettingsFormActions.ts'
import { getColorResetPatch, panelColorResetPatch } from './colorEdits.ts'
import {
  ALPHA_COLOR_FIELDS,
  THEME_COLOR_GROUPS,
  type ColorField,
  type Palette,
} from './colorFields.ts'
import { hasLowTextContrast, type ActiveTheme } from './themeVariables.ts'

interface ColorEditorProps {
  theme: ActiveTheme
  /** Colors of the default theme, used if the selected theme has no color for a field. */
  defaultPalette: Palette
  formActions: SettingsFormActions
}

/**
 * These texts have to match the labels in THEME_COLOR_GROUPS exactly. A group whose label is
 * changed only there would start open.
 */
const COLLAPSED_GROUPS = ['Panel controls', 'Status colors', 'Category colors']

/** Editor for the individual colors of the theme. */
export function ColorEditor({ theme, defaultPalette, formActions }: ColorEditorProps) {
  // Keeps its identity as long as formActions does. A new function on each render would defeat the
  // memoization of ColorRow, and dragging one color would re-render every row.
  const changeColor = useCallback(
    (field: ColorField, color: string) => formActions.changeTheme({ [field]: color }),
    [formActions],
  )
  const { name } = theme.preset
  // The patch sets the color fields to null and restates whether the bubble is hidden, so that the
  // reset leaves the bubble as it was. The stored preset is read only after that patch has been
  // handed over.
  const resetThemeColors = () => {
    formActions.changeTheme(getColorResetPatch(theme.isBubbleHidden))
    // Themes without a preset are stored as "custom" and are based on Classic.
    if (formActions.getValues().theme_preset === 'custom')
      formActions.change({ theme_preset: 'classic' })
  }
  return (
    <div className="qv-color-editor">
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
                <Button size="small" onClick={() => formActions.changeTheme(panelColorResetPatch)}>
                  Reset panel colors
                </Button>
              </div>
            </>
          )}
          <div className="qv-color-rows">
            {(Object.entries(fields) as [ColorField, string][]).map(([field, fieldLabel]) => {
              // The first color found wins: the theme's own, then the default theme's, then black.
              // It is what the row shows if getColor finds nothing, and also the fallback for
              // converting the value.
              const themeColor = theme.palette[field] ?? defaultPalette[field] ?? '#000000'
              return (
                <ColorRow
                  key={field}
                  field={field}
                  label={fieldLabel}
                  themeColor={themeColor}
                  value={theme.getColor(field) ?? themeColor}
                  onPick={changeColor}
                />
              )
            })}
          </div>
        </Section>
      ))}
    </div>
  )
}

interface ColorRowProps {
  field: ColorField
  label: string
  /** The color that the theme has by default, before the account's changes. */
  themeColor: string
  /**
   * The current color as text, which can include opacity. The row prints it unchanged next to the
   * picker.
   */
  value: string
  onPick: (field: ColorField, color: string) => void
}

/**
 * Row for editing one color of the theme. Memoized, so that dragging a color only re-renders its
 * own row.
 */
const ColorRow = memo(function ColorRow({
  field,
  label,
  themeColor,
  value,
  onPick,
}: ColorRowProps) {
  // The native color input works with a plain six-digit hex color, so opacity is handled
  // separately. If opacity is 50, picking #ff0000 calls withHexAlphaPercent('#ff0000', 50), which
  // carries the opacity over. Moving the slider to 20 keeps the color and passes 20 instead.
  const color = toHexRgb(value, themeColor)
  const opacity = hexAlphaPercent(value, themeColor)
  return (
    <div className="qv-color-row">
      <label>
        <input
          type="color"
          data-panel-field="colorValue"
          value={color}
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
          assistantFieldName="opacity"
          aria-label={`Opacity of ${label}`}
          value={opacity}
          onChange={(percent) => onPick(field, withHexAlphaPercent(color, percent))}
        />
      )}
    </div>
  )
})
