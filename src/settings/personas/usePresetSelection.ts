import { useState } from 'react'
import { matchFlavorPreset, type CustomPersona, type PersonaSectionProps } from './customPersona.ts'
import { PERSONA_FLAVOR_PRESETS } from './flavorPresets.ts'

interface PresetSelection {
  presetId: string | null
  /** Whether the selected preset has just been applied. */
  isApplied: boolean
  /** The preset that the persona had at the time of the selection. */
  appliedPresetIdAtSelection: string | null
}

/**
 * The preset that is selected in the menu. It only changes the persona when the user applies it.
 * `persona` contains the user's unsaved changes.
 */
export function usePresetSelection({ persona, change }: PersonaSectionProps) {
  const [selection, setSelection] = useState(() => selectMatchingPreset(persona))
  // If the persona's preset has changed since, for example because it was reset, select the new one.
  if (selection.appliedPresetIdAtSelection !== persona.flavor_preset_id)
    setSelection(selectMatchingPreset(persona))

  const { presetId, isApplied } = selection
  const preset = PERSONA_FLAVOR_PRESETS.find(({ id }) => id === presetId)
  return {
    presetId,
    preset,
    isApplied,
    select: (id: string | null) =>
      setSelection({
        presetId: id,
        isApplied: false,
        appliedPresetIdAtSelection: persona.flavor_preset_id,
      }),
    applyPreset() {
      if (!preset) return
      change({ ...preset.flavor, flavor_preset_id: preset.id })
      setSelection({ presetId: preset.id, isApplied: true, appliedPresetIdAtSelection: preset.id })
    },
  }
}

const selectMatchingPreset = (persona: CustomPersona): PresetSelection => ({
  presetId: matchFlavorPreset(persona),
  isApplied: false,
  appliedPresetIdAtSelection: persona.flavor_preset_id,
})
