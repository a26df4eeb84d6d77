import { memo, useState } from 'react'
import { Badge, Card, Cards, useToast } from '../../../kit/ui/index.ts'
import type { SettingsLists } from '../../account/accountSettings.ts'
import { SettingsCard } from '../../account/SettingsCard.tsx'
import type { Edits } from '../../account/useEdits.ts'
import { ThemeTemplates } from '../templates/ThemeTemplates.tsx'
import type { ThemeTemplate } from '../templates/templates.ts'
import type { TemplateName } from '../templates/useTemplateName.ts'
import { ColourEditor } from './ColourEditor.tsx'
import { choosePreset } from './colourEdits.ts'
import { presetIdInForce, THEME_PRESETS, type ThemePreset } from './presets.ts'
import type { ThemeInForce } from './themeVariables.ts'

interface ThemeCardProps {
  lists: SettingsLists
  theme: ThemeInForce
  edits: Edits
  templateName: TemplateName
  onTemplates: (templates: readonly ThemeTemplate[]) => void
}

/** The colors of the whole app: a ready-made theme, a saved template or custom colors. */
export function ThemeCard(props: ThemeCardProps) {
  const { lists, theme, edits, templateName, onTemplates } = props
  const toast = useToast()
  const [select] = useState(() => (preset: ThemePreset) => {
    const { theme_preset: id, theme_overrides: overrides } = edits.now()
    if (id !== 'custom' && presetIdInForce(id) === preset.id) return
    // This also replaces a template that was loaded before.
    edits.change(choosePreset(preset.id, overrides))
  })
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
            mark={
              preset.id === theme.preset.id ? (theme.isUserTheme ? '✓ User Theme' : '✓ Active') : ''
            }
            onSelect={select}
          />
        ))}
      </Cards>
      <ThemeTemplates
        templates={lists.theme_templates}
        fonts={lists.interface_fonts}
        edits={edits}
        newName={templateName}
        onChange={onTemplates}
        toast={toast}
      />
      <ColourEditor theme={theme} usual={lists.custom_palette_defaults} edits={edits} />
    </SettingsCard>
  )
}

interface ThemePresetCardProps {
  preset: ThemePreset
  mark: string
  onSelect: (preset: ThemePreset) => void
}

const ThemePresetCard = memo(function ThemePresetCard(props: ThemePresetCardProps) {
  const { preset, mark, onSelect } = props
  return (
    <Card
      className="qv-theme-card"
      data-theme={preset.id}
      picture={[preset.bg, preset.surface, preset.accent].map((colour) => (
        <span key={colour} style={{ background: colour }} />
      ))}
      title={preset.name}
      note={preset.desc}
      selected={mark !== ''}
      onOpen={() => onSelect(preset)}
    >
      {mark && <Badge tone="accent">{mark}</Badge>}
    </Card>
  )
})
