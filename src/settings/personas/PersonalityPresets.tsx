/*
 * Offers the personality presets in a select and shows the description of the chosen one. Choosing
 * and applying are separate steps: the select only reports an id, and the draft is left to the
 * button, which calls applyPreset. The state of both steps comes from usePresetSelection, which
 * gets the section's persona and change function.
 */
import { Button, SelectField } from '../../kit/ui/index.ts'
import type { PersonaSectionProps } from './customPersona.ts'
import { PERSONA_FLAVOR_PRESETS } from './flavorPresets.ts'
import { usePresetSelection } from './usePresetSelection.ts'

/**
 * Lets the user start with a preset personality, which fills the fields of the other sections.
 * Personalities are also called "flavors."
 */
export function PersonalityPresets(props: PersonaSectionProps) {
  // As long as preset is falsy, the button is disabled and the description stays hidden. The
  // status message needs both preset and isApplied, since it prints the preset's name.
  const { presetId, preset, isApplied, select, applyPreset } = usePresetSelection(props)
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
          assistantFieldName="flavorPresetId"
          options={[
            { value: null, label: 'Choose a preset…' },
            ...PERSONA_FLAVOR_PRESETS.map(({ id, name }) => ({ value: id, label: name })),
          ]}
          value={presetId}
          onChange={select}
        />
        <Button disabled={!preset} onClick={applyPreset}>
          Apply preset
        </Button>
      </div>
      {preset && (
        <div className="qv-settings-guide qv-shape-container">
          <h4>{preset.name}</h4>
          <p>{preset.description}</p>
        </div>
      )}
      {preset && isApplied && (
        <p className="qv-settings-saved" role="status">
          {preset.name} applied to this draft. Save Changes when you are ready.
        </p>
      )}
    </>
  )
}
