import { useState } from 'react'
import { useDeferClickWhileBusy } from '../../../kit/data/index.ts'
import type { Preferences } from '../records.ts'

export type Preset = Preferences['custom_presets'][number]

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
  /** The text in the field, and the preset that it is for. Null while the field is hidden. */
  const [input, setInput] = useState<{ presetId: Preset['id']; text: string } | null>(null)
  // Hide the field if the user has switched to another preset.
  const typedName = input && input.presetId === preset?.id ? input.text : null
  const trimmedName = typedName?.trim() ?? ''
  const hasNewName = trimmedName !== '' && trimmedName !== preset?.name

  const saveNameAndHideField = () =>
    runAction(async () => {
      if (preset && hasNewName) await saveName(preset.id, trimmedName)
      // Each keystroke creates a new object. If there is a newer one, the user has typed during the
      // save, so keep the field.
      setInput((latestInput) => (latestInput === input ? null : latestInput))
    })
  /** Handles a click on "Save name" as soon as `canSaveNow` is true. */
  const queueClick = useDeferClickWhileBusy<'save'>(!canSaveNow, () => void saveNameAndHideField())

  return {
    /** The text in the field, or null while it is hidden. */
    typedName,
    /** Whether the user has typed a name that isn't saved yet. */
    hasNewName,
    showField: () => setInput(preset ? { presetId: preset.id, text: preset.name } : null),
    hideField: () => setInput(null),
    changeName: (text: string) => setInput(preset ? { presetId: preset.id, text } : null),
    saveNameAndHideField,
    /** Like `saveNameAndHideField`, but first waits until the user's other changes are saved. */
    saveNameWhenIdle() {
      if (canSaveNow) void saveNameAndHideField()
      else queueClick('save')
    },
  }
}
