import { useState } from 'react'
import { useDeferClickWhileBusy, type Action } from '../../../kit/data/index.ts'
import type { Preferences } from '../records.ts'

type Preset = Preferences['custom_presets'][number]

/** State of the field for renaming the selected preset. */
export function usePresetRenaming(
  preset: Preset | undefined,
  /** Whether the dialog has no unsaved choices and isn't saving. */
  isIdle: boolean,
  runAction: Action['run'],
  saveName: (id: Preset['id'], name: string) => Promise<void>,
) {
  const [edit, setEdit] = useState<Preset | null>(null)
  // Ignore the typed name if the user has switched to another preset.
  const typedName = edit && edit.id === preset?.id ? edit.name : null
  const newName = typedName?.trim() ?? ''
  const hasNewName = newName !== '' && newName !== preset?.name

  const save = () =>
    runAction('apply', async () => {
      if (preset && hasNewName) await saveName(preset.id, newName)
      // Don't clear the field if the user has typed another name for the preset in the meantime.
      setEdit((current) => (current === edit ? null : current))
    })
  const queueClick = useDeferClickWhileBusy<'save name'>(!isIdle, () => void save())

  return {
    /** The preset's new name while the user is editing it, otherwise null. */
    typedName,
    hasNewName,
    changeName: (name: string | null) =>
      setEdit(preset && name !== null ? { id: preset.id, name } : null),
    /** Saves the name immediately, and hides the field. */
    save,
    /** Saves the name once the dialog has saved the user's other choices. */
    saveWhenIdle() {
      if (isIdle) void save()
      else queueClick('save name')
    },
  }
}
