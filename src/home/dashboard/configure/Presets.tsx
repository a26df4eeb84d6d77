import { useState, type FormEvent } from 'react'
import { Button, ChoiceMenu, confirmAction, TextField } from '../../../kit/ui/index.ts'
import type { Configuration } from './ConfigureDialog.tsx'

/** Layouts that the user has saved under a name. */
export function Presets({ configuration }: { configuration: Configuration }) {
  const { preferences, preset, isMinimal, isSaving, isDirty, apply, createPreset } = configuration
  const { custom_presets: presets, max_custom_presets: most } = preferences
  const [typed, setTyped] = useState<{ id: number | string; name: string } | null>(null)
  // Another preset isn't given the name that was meant for this one.
  const name = typed && typed.id === preset?.id ? typed.name : null
  const setName = (next: string | null) =>
    setTyped(preset && next !== null ? { id: preset.id, name: next } : null)
  const rests = isSaving || isDirty

  const rename = async (event: FormEvent) => {
    event.preventDefault()
    const preset_name = name?.trim()
    if (!preset || !preset_name) return
    const body = { rename_preset_id: preset.id, preset_name }
    if (await apply(body, 'Preset renamed.')) setName(null)
  }
  const remove = () => {
    if (!preset) return
    const { id, name: called } = preset
    if (confirmAction(`Delete “${called}”? Your current layout will stay as it is.`))
      void apply({ delete_preset_id: id }, 'Preset deleted. Your current layout is unchanged.')
  }
  return (
    <section aria-label="Saved Dashboard presets">
      <h3>Saved Dashboard presets</h3>
      <div className="qv-configure-presets">
        <ChoiceMenu
          label="Saved Dashboard preset"
          hideLabel
          field="preset"
          value={preset?.id ?? ''}
          onChange={(id) => void apply({ activate_preset_id: id })}
          options={[
            { value: '', label: 'Choose a saved preset', disabled: true },
            ...presets.map(({ id, name: label }) => ({ value: id, label })),
          ]}
          disabled={rests}
        />
        <Button
          size="small"
          tone="quiet"
          disabled={rests || isMinimal || presets.length >= most}
          onClick={() => void createPreset()}
        >
          New preset
        </Button>
        <Button
          size="small"
          tone="quiet"
          disabled={rests || !preset}
          aria-expanded={name !== null}
          onClick={() => setName(name === null ? (preset?.name ?? '') : null)}
        >
          Rename
        </Button>
        <Button size="small" tone="quiet" disabled={rests || !preset} onClick={remove}>
          Delete
        </Button>
      </div>
      {preset && name !== null && (
        <form className="qv-configure-name" onSubmit={(event) => void rename(event)}>
          <TextField
            label="Preset name"
            field="presetName"
            value={name}
            onChange={setName}
            maxLength={80}
            ref={focusNow}
          />
          <Button type="submit" size="small" disabled={!name.trim()} busy={isSaving}>
            Save name
          </Button>
          <Button size="small" tone="quiet" onClick={() => setName(null)}>
            Cancel
          </Button>
        </form>
      )}
    </section>
  )
}

const focusNow = (field: HTMLInputElement | null) => field?.focus()
