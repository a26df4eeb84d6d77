import { useState } from 'react'
import { Button, SelectField } from '../../kit/ui/index.ts'
import { matchFlavorPreset, type PersonaSectionProps } from './customPersona.ts'
import { PERSONA_FLAVOR_PRESETS } from './flavorPresets.ts'

/** Lets the user start with a preset personality, which fills the fields of the other sections. */
export function PersonalityPresets({ persona, change }: PersonaSectionProps) {
  const matchingPresetId = matchFlavorPreset(persona)
  // `persona` contains unsaved changes, so this is the preset of the draft.
  const { flavor_preset_id: draftPresetId } = persona
  /** The preset that is selected in the menu. It only changes the draft when it is applied. */
  const [selection, setSelection] = useState({
    presetId: matchingPresetId,
    isApplied: false,
    draftPresetId,
  })
  // If the draft's preset has changed, for example because the persona was reset, select that one.
  if (selection.draftPresetId !== draftPresetId)
    setSelection({ presetId: matchingPresetId, isApplied: false, draftPresetId })
  const preset = PERSONA_FLAVOR_PRESETS.find(({ id }) => id === selection.presetId)
  return (
    <>
      <p>
        Choose an optional starting personality. A preset fills the editable controls below as one
        coordinated starting point without changing the persona’s name, avatar, pronouns, voice,
        support role, Knowledge Focus, or Quorvin’s fixed boundaries. You can change any populated
        value afterward.
      </p>
      <div className="qv-settings-add">
        <SelectField
          label="Starting flavor"
          field="flavorPresetId"
          options={[
            { value: null, label: 'Choose a preset…' },
            ...PERSONA_FLAVOR_PRESETS.map(({ id, name }) => ({ value: id, label: name })),
          ]}
          value={selection.presetId}
          onChange={(presetId) => setSelection({ presetId, isApplied: false, draftPresetId })}
        />
        <Button
          disabled={!preset}
          onClick={() => {
            if (!preset) return
            change({ ...preset.patch, flavor_preset_id: preset.id })
            setSelection({ presetId: preset.id, isApplied: true, draftPresetId: preset.id })
          }}
        >
          Apply preset
        </Button>
      </div>
      {preset && (
        <div className="qv-settings-guide qv-shape-container">
          <h4>{preset.name}</h4>
          <p>{preset.description}</p>
        </div>
      )}
      {preset && selection.isApplied && (
        <p className="qv-settings-saved" role="status">
          {preset.name} applied to this draft. Save Changes when you are ready.
        </p>
      )}
    </>
  )
}
