import { useState } from 'react'
import { matchFlavorPreset, type CustomPersona } from './customPersona.ts'
import { PERSONA_FLAVOR_PRESETS } from './flavorPresets.ts'

/**
 * The preset that is selected in the menu. It only changes the persona when the user applies it.
 * `persona` contains the user's unsaved changes.
 */
export function usePresetSelection(persona: CustomPersona) {
  const { flavor_preset_id: personaPresetId } = persona
  const initialSelection = {
    presetId: matchFlavorPreset(persona),
    /** Whether the selected preset has just been applied. */
    isApplied: false,
    /** The persona's preset at the time of the selection. */
    personaPresetId,
  }
  const [selection, setSelection] = useState(initialSelection)
  // If the persona has got another preset since, for example because it was reset, select that one.
  if (selection.personaPresetId !== personaPresetId) setSelection(initialSelection)
  return {
    presetId: selection.presetId,
    preset: PERSONA_FLAVOR_PRESETS.find(({ id }) => id === selection.presetId),
    isApplied: selection.isApplied,
    select: (presetId: string | null) =>
      setSelection({ presetId, isApplied: false, personaPresetId }),
    /** Call this after changing the persona to the selected preset, so that it stays selected. */
    markApplied: (presetId: string) =>
      setSelection({ presetId, isApplied: true, personaPresetId: presetId }),
  }
}
