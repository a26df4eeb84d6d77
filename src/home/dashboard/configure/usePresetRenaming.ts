import { useState } from 'react'
import { useDeferClickWhileBusy } from '../../../kit/data/index.ts'
import type { Preferences } from '../records.ts'

type Preset = Preferences['custom_presets'][number]

interface PresetRenamingOptions {
  /** The selected preset. */
  preset: Preset | undefined
  /** False while the dialog is saving or has other unsaved changes. */
  canSaveNow: boolean
  /** Runs the save, and shows an error if it fails. Resolves to whether it succeeded. */
  runAction: (save: () => Promise<void>) => Promise<boolean>
  saveName: (id: Preset['id'], name: string) => Promise<void>
}

/** State of the field for renaming the selected preset. */
export function usePresetRenaming(options: PresetRenamingOptions) {
  const { preset, canSaveNow, runAction, saveName } = options
  /** The preset with the name that the user has typed. Null while the field is hidden. */
  const [renamedPreset, setRenamedPreset] = useState<Preset | null>(null)
  // Ignore the typed name if the user has switched to another preset.
  const typedName = renamedPreset && renamedPreset.id === preset?.id ? renamedPreset.name : null
  const newName = typedName?.trim() ?? ''
  const hasNewName = newName !== '' && newName !== preset?.name

  const saveNameAndHideField = () =>
    runAction(async () => {
      if (preset && hasNewName) await saveName(preset.id, newName)
      // Keep the field if the user has typed another name during the save. Each keystroke creates a
      // new object.
      setRenamedPreset((current) => (current === renamedPreset ? null : current))
    })
  // There is only one kind of click to postpone, so its value isn't used.
  const saveLater = useDeferClickWhileBusy<'save name'>(
    !canSaveNow,
    () => void saveNameAndHideField(),
  )

  return {
    /** The preset's new name while the user is editing it, otherwise null. */
    typedName,
    hasNewName,
    changeName: (name: string | null) =>
      setRenamedPreset(preset && name !== null ? { id: preset.id, name } : null),
    saveNameAndHideField,
    /** Like `saveNameAndHideField`, but first waits until the user's other changes are saved. */
    saveWhenIdle() {
      if (canSaveNow) void saveNameAndHideField()
      else saveLater('save name')
    },
  }
}
