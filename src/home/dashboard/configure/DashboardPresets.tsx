import type { FormEvent } from 'react'
import { useUnsavedWorkTracker } from '../../../kit/data/index.ts'
import { Button, SelectMenu, confirmAction, TextField } from '../../../kit/ui/index.ts'
import type { Configuration } from './useDashboardConfiguration.ts'

/** Section for managing presets, which are layouts that the user has saved under a name. */
export function DashboardPresets({ configuration }: { configuration: Configuration }) {
  const { preferences, preset, isMinimalTemplate, isBusy, actions, presetRenaming } = configuration
  const { typedName, hasNewName } = presetRenaming
  const isRenaming = typedName !== null
  const { custom_presets: presets, max_custom_presets: maxPresets } = preferences
  useUnsavedWorkTracker(hasNewName, { question: 'Discard the new name?' })

  const handleRenameSubmit = (event: FormEvent) => {
    event.preventDefault()
    presetRenaming.saveNameWhenIdle()
  }
  const confirmAndDeletePreset = () => {
    if (!preset) return
    if (confirmAction(`Delete “${preset.name}”? Your current layout will stay as it is.`))
      void actions.deletePreset(preset.id)
  }
  return (
    <section aria-label="Saved Dashboard presets">
      <h3>Saved Dashboard presets</h3>
      <div className="qv-configure-presets">
        <SelectMenu
          label="Saved Dashboard preset"
          hideLabel
          assistantFieldName="preset"
          value={preset?.id ?? ''}
          onChange={(id) => void actions.applyPreset(id)}
          options={[
            { value: '', label: 'Choose a saved preset', disabled: true },
            ...presets.map(({ id, name: label }) => ({ value: id, label })),
          ]}
          disabled={!actions.canStart}
        />
        <Button
          size="small"
          tone="quiet"
          disabled={!actions.canStart || isMinimalTemplate || presets.length >= maxPresets}
          onClick={() => void actions.createPreset()}
        >
          New preset
        </Button>
        <Button
          size="small"
          tone="quiet"
          disabled={!actions.canStart || !preset}
          aria-expanded={isRenaming}
          onClick={isRenaming ? presetRenaming.hideField : presetRenaming.showField}
        >
          Rename
        </Button>
        <Button
          size="small"
          tone="quiet"
          disabled={!actions.canStart || !preset}
          onClick={confirmAndDeletePreset}
        >
          Delete
        </Button>
      </div>
      {isRenaming && (
        <form className="qv-configure-name" onSubmit={handleRenameSubmit}>
          <TextField
            label="Preset name"
            assistantFieldName="presetName"
            value={typedName}
            onChange={presetRenaming.changeName}
            maxLength={80}
            ref={focusField}
          />
          <Button type="submit" size="small" disabled={!typedName.trim()} busy={isBusy}>
            Save name
          </Button>
          <Button size="small" tone="quiet" onClick={presetRenaming.hideField}>
            Cancel
          </Button>
        </form>
      )}
    </section>
  )
}

const focusField = (field: HTMLInputElement | null) => field?.focus()
