import { useState } from 'react'
import { matchFlavorPreset, type CustomPersona } from './customPersona.ts'
import { PERSONA_FLAVOR_PRESETS } from './flavorPresets.ts'

/**
 * The preset that is selected in the menu. It only changes the persona when the user applies it.
 * `persona` contains the user's unsaved changes.
 */
export function usePresetSelection(persona: CustomPersona) {
  const matchingPresetId = matchFlavorPreset(persona)
  const { flavor_preset_id: draftPresetId } = persona
  const [selection, setSelection] = useState({
    presetId: matchingPresetId,
    isApplied: false,
    lastDraftPresetId: draftPresetId,
  })
  // If the persona has got another preset, for example because it was reset, select that one.
  if (selection.lastDraftPresetId !== draftPresetId)
    setSelection({
      presetId: matchingPresetId,
      isApplied: false,
      lastDraftPresetId: draftPresetId,
    })
  return {
    presetId: selection.presetId,
    preset: PERSONA_FLAVOR_PRESETS.find(({ id }) => id === selection.presetId),
    /** Whether the selected preset has just been applied. */
    isApplied: selection.isApplied,
    select: (presetId: string | null) =>
      setSelection({ presetId, isApplied: false, lastDraftPresetId: draftPresetId }),
    /** Call this when applying a preset. The change to the persona then keeps the selection. */
    markApplied: (presetId: string) =>
      setSelection({ presetId, isApplied: true, lastDraftPresetId: presetId }),
  }
}
