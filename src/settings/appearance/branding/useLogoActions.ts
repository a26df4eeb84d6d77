/*
 * Provides the logo actions that the branding card calls. An upload and a copy from Files share
 * the same last step: send the file, then report its new URL through `onChange`. All actions use
 * one runner, so a call during another is refused with false instead of being queued.
 */
import { useActionRunner, useFailureAlertAfterLeaving } from '../../../kit/data/index.ts'
import { useToast } from '../../../kit/ui/index.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { downloadImageAsFile, removeLogo, uploadLogo, type StoredImage } from './logo.ts'

const TOAST_MS = 3000

export type Logo = ReturnType<typeof useLogoActions>

/**
 * Uploads and removes the account's logo. This takes effect immediately, without saving the other
 * settings.
 */
export function useLogoActions(isShown: boolean, onChange: (logoUrl: string | null) => void) {
  const action = useActionRunner()
  const alertIfLeft = useFailureAlertAfterLeaving(isShown)
  const toast = useToast(TOAST_MS)

  const runWithToast = async (name: 'store' | 'remove', work: () => Promise<string>) =>
    !action.busy &&
    action.run(name, async () => {
      try {
        toast(await work())
      } catch (failure) {
        const reason = getErrorMessage(failure)
        if (!alertIfLeft(`The logo wasn’t changed. ${reason}`)) toast(reason, 'error', TOAST_MS)
        // Without this, a failed copy would look successful to the caller, and the file picker
        // would close.
        throw failure
      }
    })
  const uploadAndApplyLogo = async (logo: File) => {
    const logoUrl = await uploadLogo(logo)
    if (logoUrl) onChange(logoUrl)
  }

  return {
    busy: action.busy,
    isStoring: action.isBusy('store'),
    isRemoving: action.isBusy('remove'),
    upload: (logo: File) =>
      runWithToast('store', async () => {
        await uploadAndApplyLogo(logo)
        return 'Logo uploaded!'
      }),
    /** Saves a copy of a stored image as the logo. Resolves to false if that fails. */
    copy: (image: StoredImage) =>
      runWithToast('store', async () => {
        // The download comes first and throws for an unsuitable type or size, so such an image is
        // never sent as a logo.
        await uploadAndApplyLogo(await downloadImageAsFile(image))
        return 'Logo saved. The original image in Files is unchanged.'
      }),
    remove: () =>
      runWithToast('remove', async () => {
        await removeLogo()
        // Runs only after the server has confirmed the removal; after a failure, the caller keeps
        // the current URL.
        onChange(null)
        return 'Logo removed.'
      }),
  }
}
