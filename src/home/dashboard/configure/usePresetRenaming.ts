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
  const [edit, setEdit] = useState<Preset | null>(null)
  // Ignore the typed name if the user has switched to another preset.
  const typedName = edit && edit.id === preset?.id ? edit.name : null
  const newName = typedName?.trim() ?? ''
  const hasNewName = newName !== '' && newName !== preset?.name

  const saveNow = () =>
    runAction(async () => {
      if (preset && hasNewName) await saveName(preset.id, newName)
      // Don't clear the field if the user has typed another name for the preset in the meantime.
      setEdit((current) => (current === edit ? null : current))
    })
  const queueClick = useDeferClickWhileBusy<'save name'>(!canSaveNow, () => void saveNow())

  return {
    /** The preset's new name while the user is editing it, otherwise null. */
    typedName,
    hasNewName,
    changeName: (name: string | null) =>
      setEdit(preset && name !== null ? { id: preset.id, name } : null),
    /** Saves the name and hides the field. */
    saveNow,
    /** Like `saveNow`, but first waits until the dialog has saved the user's other changes. */
    saveWhenIdle() {
      if (canSaveNow) void saveNow()
      else queueClick('save name')
    },
  }
}
