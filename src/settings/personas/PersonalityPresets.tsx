import { useState } from 'react'
import { Button, SelectField } from '../../kit/ui/index.ts'
import { matchFlavorPreset, type PersonaSectionProps } from './customPersona.ts'
import { PERSONA_FLAVOR_PRESETS } from './flavorPresets.ts'

/** Lets the user start with a preset personality, which fills the fields of the other sections. */
export function PersonalityPresets({ persona, change }: PersonaSectionProps) {
  const matchingPresetId = matchFlavorPreset(persona)
  const { flavor_preset_id: savedPresetId } = persona
  const [choice, setChoice] = useState({ savedPresetId, id: matchingPresetId, isApplied: false })
  // If the persona was saved or reset, select the preset that it has now.
  if (choice.savedPresetId !== savedPresetId)
    setChoice({ savedPresetId, id: matchingPresetId, isApplied: false })
  const preset = PERSONA_FLAVOR_PRESETS.find(({ id }) => id === choice.id)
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
          value={choice.id}
          onChange={(id) => setChoice({ savedPresetId, id, isApplied: false })}
        />
        <Button
          disabled={!preset}
          onClick={() => {
            if (!preset) return
            change({ ...preset.patch, flavor_preset_id: preset.id })
            setChoice({ savedPresetId: preset.id, id: preset.id, isApplied: true })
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
      {preset && choice.isApplied && (
        <p className="qv-settings-saved" role="status">
          {preset.name} applied to this draft. Save Changes when you are ready.
        </p>
      )}
    </>
  )
}
