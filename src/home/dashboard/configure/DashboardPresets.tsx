import type { FormEvent } from 'react'
import { useUnsavedWorkTracker } from '../../../kit/data/index.ts'
import { Button, SelectMenu, confirmAction, TextField } from '../../../kit/ui/index.ts'
import type { Configuration } from './useDashboardConfiguration.ts'

/** Section for managing presets, which are layouts that the user has saved under a name. */
export function DashboardPresets({ configuration }: { configuration: Configuration }) {
  const { preferences, preset, hasNoModules, isBusy, canStartAction, applyChange, createPreset } =
    configuration
  const { typedName: name, changeName, saveWhenIdle, hasNewName } = configuration.presetRenaming
  const { custom_presets: presets, max_custom_presets: maxPresets } = preferences
  useUnsavedWorkTracker(hasNewName, { question: 'Discard the new name?' })

  const handleRenameSubmit = (event: FormEvent) => {
    event.preventDefault()
    saveWhenIdle()
  }
  const confirmAndDeletePreset = () => {
    if (!preset) return
    const { id, name: presetName } = preset
    if (confirmAction(`Delete “${presetName}”? Your current layout will stay as it is.`))
      void applyChange(
        { delete_preset_id: id },
        'Preset deleted. Your current layout is unchanged.',
      )
  }
  return (
    <section aria-label="Saved Dashboard presets">
      <h3>Saved Dashboard presets</h3>
      <div className="qv-configure-presets">
        <SelectMenu
          label="Saved Dashboard preset"
          hideLabel
          field="preset"
          value={preset?.id ?? ''}
          onChange={(id) => void applyChange({ activate_preset_id: id })}
          options={[
            { value: '', label: 'Choose a saved preset', disabled: true },
            ...presets.map(({ id, name: label }) => ({ value: id, label })),
          ]}
          disabled={!canStartAction}
        />
        <Button
          size="small"
          tone="quiet"
          disabled={!canStartAction || hasNoModules || presets.length >= maxPresets}
          onClick={() => void createPreset()}
        >
          New preset
        </Button>
        <Button
          size="small"
          tone="quiet"
          disabled={!canStartAction || !preset}
          aria-expanded={name !== null}
          onClick={() => changeName(name === null ? (preset?.name ?? '') : null)}
        >
          Rename
        </Button>
        <Button
          size="small"
          tone="quiet"
          disabled={!canStartAction || !preset}
          onClick={confirmAndDeletePreset}
        >
          Delete
        </Button>
      </div>
      {preset && name !== null && (
        <form className="qv-configure-name" onSubmit={handleRenameSubmit}>
          <TextField
            label="Preset name"
            field="presetName"
            value={name}
            onChange={changeName}
            maxLength={80}
            ref={focusField}
          />
          <Button type="submit" size="small" disabled={!name.trim()} busy={isBusy}>
            Save name
          </Button>
          <Button size="small" tone="quiet" onClick={() => changeName(null)}>
            Cancel
          </Button>
        </form>
      )}
    </section>
  )
}

const focusField = (field: HTMLInputElement | null) => field?.focus()
