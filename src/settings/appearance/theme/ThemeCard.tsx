/*
 * Shows the theme settings: cards for the predefined themes, then the saved templates, then the
 * editor for single colors. All three parts work on the same form through formActions, so a
 * preset, a template and a custom color replace or refine one another's values. The active theme
 * comes from the parent and decides which card is marked. This card itself holds neither the
 * settings nor the name being typed for a template.
 */
import { memo, useCallback } from 'react'
import { Badge, Card, Cards, useToast } from '../../../kit/ui/index.ts'
import type { SettingsLists } from '../../account/settingsLists.ts'
import { SettingsCard } from '../../account/SettingsCard.tsx'
import type { SettingsFormActions } from '../../account/useSettingsFormActions.ts'
import { ThemeTemplates } from '../templates/ThemeTemplates.tsx'
import type { ThemeTemplate } from '../templates/templates.ts'
import type { TemplateNameInput } from '../templates/useTemplateNameInput.ts'
import { ColorEditor } from './ColorEditor.tsx'
import { getSettingsForThemePreset } from './colorEdits.ts'
import { getPresetIdOrDefault, THEME_PRESETS, type ThemePreset } from './presets.ts'
import type { ActiveTheme } from './themeVariables.ts'

interface ThemeCardProps {
  lists: SettingsLists
  theme: ActiveTheme
  formActions: SettingsFormActions
  /**
   * Owned by the parent and only passed on to ThemeTemplates, so the typed name doesn't depend on
   * this card staying mounted.
   */
  templateName: TemplateNameInput
  onTemplates: (templates: readonly ThemeTemplate[]) => void
}

/** Settings for the colors of the app: a predefined theme, a saved template or custom colors. */
export function ThemeCard(props: ThemeCardProps) {
  const { lists, theme, formActions, templateName, onTemplates } = props
  const toast = useToast()
  const selectPreset = useCallback(
    (preset: ThemePreset) => {
      // Reads the values at the time of the click, so the callback doesn't depend on them and
      // stays the same between edits. With "classic" stored, clicking Classic does nothing and
      // custom colors stay. With "custom" stored, the click always goes through, even on the card
      // that is marked as the base.
      const { theme_preset: id, theme_overrides: overrides } = formActions.getValues()
      if (id !== 'custom' && getPresetIdOrDefault(id) === preset.id) return
      // This also removes custom colors, including those of a loaded template.
      formActions.change(getSettingsForThemePreset(preset.id, overrides))
    },
    [formActions],
  )
  return (
    <SettingsCard title="Theme">
      <p>
        Choose a color theme for your Quorvin interface. All users under your account will see this
        theme.
      </p>
      <Cards size="small">
        {THEME_PRESETS.map((preset) => (
          <ThemePresetCard
            key={preset.id}
            preset={preset}
            badge={
              preset.id === theme.preset.id ? (theme.isUserTheme ? '✓ User Theme' : '✓ Active') : ''
            }
            onSelect={selectPreset}
          />
        ))}
      </Cards>
      <ThemeTemplates
        templates={lists.theme_templates}
        fonts={lists.interface_fonts}
        formActions={formActions}
        nameInput={templateName}
        onChange={onTemplates}
        toast={toast}
      />
      <ColorEditor
        theme={theme}
        defaultPalette={lists.custom_palette_defaults}
        formActions={formActions}
      />
    </SettingsCard>
  )
}

interface ThemePresetCardProps {
  preset: ThemePreset
  badge: string
  onSelect: (preset: ThemePreset) => void
}

/**
 * Memoization works because the presets come from a constant list, the badge is a plain string and
 * onSelect is stable. Choosing another theme therefore re-renders just the card that loses the
 * badge and the one that gains it.
 */
const ThemePresetCard = memo(function ThemePresetCard(props: ThemePresetCardProps) {
  const { preset, badge, onSelect } = props
  // Only the selected theme has a badge.
  const isSelected = badge !== ''
  return (
    <Card
      className="qv-theme-card"
      data-theme={preset.id}
      picture={[preset.bg, preset.surface, preset.accent].map((color) => (
        <span key={color} style={{ background: color }} />
      ))}
      title={preset.name}
      note={preset.desc}
      selected={isSelected}
      onOpen={() => onSelect(preset)}
    >
      {isSelected && <Badge tone="accent">{badge}</Badge>}
    </Card>
  )
})
