import { useState } from 'react'

/**
 * For several dialogs of which only one is open at a time:
 *
 *     const [openDialog, showDialog, closeDialog] = useOpenDialogState<'share' | 'delete'>()
 *
 * The user can leave a dialog while its action is still running. When that ends, `closeDialog` only
 * closes that dialog, and not the next one.
 */
export function useOpenDialogState<Dialog>() {
  const [open, show] = useState<Dialog | null>(null)
  const closeCurrentDialog = () => show((now) => (now === open ? null : now))
  return [open, show, closeCurrentDialog] as const
}
