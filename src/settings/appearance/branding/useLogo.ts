/*
 * Offers uploading, copying and removing a logo, all guarded by one shared action so that only one
 * runs at a time. Each operation supplies its own success message, while the common wrapper shows
 * the result and reports failures.
 */
import { useAction, useAlertIfLeft } from '../../../kit/data/index.ts'
import { useToast } from '../../../kit/ui/index.ts'
import { messageOf } from '../../../lib/messageOf.ts'
import { copyStoredImage, removeLogo, uploadLogo, type StoredImage } from './logo.ts'

const SHOWN_MS = 3000

export type Logo = ReturnType<typeof useLogo>

/**
 * Uploads and removes the logo. This takes effect immediately, without saving the other settings.
 */
export function useLogo(isShown: boolean, onChange: (logoUrl: string | null) => void) {
  const action = useAction()
  const tellIfLeft = useAlertIfLeft(isShown)
  const toast = useToast(SHOWN_MS)

  // Resolves to false without calling `work` if another action is still running.
  const run = async (name: 'store' | 'remove', work: () => Promise<string>) =>
    !action.busy &&
    action.run(name, async () => {
      try {
        toast(await work())
      } catch (failure) {
        const reason = messageOf(failure)
        if (!tellIfLeft(`The logo was not changed. ${reason}`)) toast(reason, 'error', SHOWN_MS)
        // Thrown again after the user has been told, so that the action also counts as failed for
        // whoever awaits it.
        throw failure
      }
    })
  const store = async (logo: File) => {
    const address = await uploadLogo(logo)
    // Skipped without an address, because passing null to `onChange` means that the logo was
    // removed.
    if (address) onChange(address)
  }

  return {
    busy: action.busy,
    isStoring: action.isBusy('store'),
    isRemoving: action.isBusy('remove'),
    upload: (logo: File) =>
      run('store', async () => {
        await store(logo)
        return 'Logo uploaded!'
      }),
    /** Resolves to whether it has worked. */
    copy: (image: StoredImage) =>
      run('store', async () => {
        await store(await copyStoredImage(image))
        return 'Logo saved. The original image in Files is unchanged.'
      }),
    remove: () =>
      run('remove', async () => {
        await removeLogo()
        onChange(null)
        return 'Logo removed.'
      }),
  }
}
