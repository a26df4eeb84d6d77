/*
 * Runs the upload and the removal of the background photo through one shared action runner. A run
 * sends the request, passes the resulting patch to `onStored`, shows a toast and then reloads the
 * theme style sheet. If the request fails, the run ends before the reload and the caller's
 * overrides stay as they were.
 */
import { useActionRunner, useFailureAlertAfterLeaving } from '../../../kit/data/index.ts'
import { useToast } from '../../../kit/ui/index.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { THEME_RELOAD_FAILED, reloadThemeStyleSheet } from '../theme/reloadThemeStyleSheet.ts'
import type { OverridesPatch, ThemeOverrides } from './background.ts'
import { removeChatBackground, uploadChatBackground } from './photo.ts'

/**
 * `busy` covers both actions, while the other two flags tell which one is running.
 */
export interface BackgroundPhoto {
  busy: boolean
  isStoring: boolean
  isRemoving: boolean
  upload: (photo: File) => void
  removeBackground: () => void
}

/**
 * Uploads and removes the photo for the chat background. This takes effect immediately, without
 * saving the other settings.
 */
export function useBackgroundPhoto(
  isShown: boolean,
  overrides: ThemeOverrides | null,
  onStored: (patch: OverridesPatch) => void,
): BackgroundPhoto {
  const action = useActionRunner()
  const alertIfLeft = useFailureAlertAfterLeaving(isShown)
  const toast = useToast()
  const runPhotoChangeWithToast = (
    name: 'store' | 'remove',
    work: () => Promise<OverridesPatch>,
    successMessage: string,
  ) => {
    // A second request is dropped, not queued, so an upload and a removal can't race for the same
    // background.
    if (action.busy) return
    void action.run(name, async () => {
      try {
        onStored(await work())
        toast(successMessage)
      } catch (failure) {
        const reason = getErrorMessage(failure)
        // The toast is only the fallback for when no alert was shown, so the user gets the reason
        // once.
        const wasAlerted = alertIfLeft(`The chat background wasn’t changed. ${reason}`)
        if (!wasAlerted) toast(reason, 'error')
        // Nothing new was stored, so there is no style sheet to reload.
        return
      }
      // Load the new style sheet. Otherwise the old background would reappear when the theme
      // preview ends.
      await reloadThemeStyleSheet().catch(() => toast(THEME_RELOAD_FAILED, 'error'))
    })
  }
  return {
    busy: action.busy,
    isStoring: action.isBusy('store'),
    isRemoving: action.isBusy('remove'),
    upload: (photo) =>
      runPhotoChangeWithToast(
        'store',
        () => uploadChatBackground(photo, overrides),
        'Background uploaded and applied.',
      ),
    removeBackground: () =>
      runPhotoChangeWithToast('remove', removeChatBackground, 'Background removed.'),
  }
}
