import { useState } from 'react'
import { useForm } from '../../../../kit/data/index.ts'
import { useToast } from '../../../../kit/ui/index.ts'
import type { InboxFolders, InboxSettings } from '../mailbox.ts'
import {
  hasUnsavedFolderSuggestions,
  saveMailboxPermissions,
  toPermissionChoices,
} from './permissions.ts'

interface PermissionsFormOptions {
  settings: InboxSettings
  /** Suggestions for folders that the user has never chosen. Undefined until they have loaded. */
  suggestedFolders: InboxFolders['defaults'] | undefined
  /** Called with the settings that the service has stored. */
  onSaved: (settings: InboxSettings) => unknown
}

/**
 * Holds the user's choices until they are saved. Each save gives the settings a new version. If a
 * newer version appears while the user is editing, the settings were changed elsewhere.
 */
export function useMailboxPermissionsForm(options: PermissionsFormOptions) {
  const { settings, suggestedFolders, onSaved } = options
  const toast = useToast()
  /** Version of the settings on which the unsaved changes are based. */
  const [baseVersion, setBaseVersion] = useState(settings.version)

  const form = useForm(toPermissionChoices(settings, suggestedFolders), async (choices) => {
    const savedSettings = await saveMailboxPermissions(settings, choices)
    await handleSaved(savedSettings, 'Saved. Mailbox permissions are up to date.')
    return toPermissionChoices(savedSettings, suggestedFolders)
  })
  // Without unsaved changes, the form shows the latest version.
  if (!form.dirty && baseVersion !== settings.version) setBaseVersion(settings.version)

  /** Call this when the user has saved the settings, in this form or in another part of the page. */
  async function handleSaved(savedSettings: InboxSettings, successMessage: string) {
    setBaseVersion(savedSettings.version)
    toast(successMessage)
    await onSaved(savedSettings)
  }

  return {
    form,
    /** Also true if the form only contains suggestions that the user hasn't saved yet. */
    isUnsaved: form.dirty || hasUnsavedFolderSuggestions(settings, suggestedFolders),
    wasChangedElsewhere: form.dirty && settings.version > baseVersion,
    discardEdits() {
      form.discard()
      toast('Loaded saved settings.')
    },
    handleSaved,
  }
}
