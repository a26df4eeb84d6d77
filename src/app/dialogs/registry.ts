import type { ComponentType } from 'react'
import type { Dialog } from '../state/dialogs.ts'
import { CreativesNotice } from './CreativesNotice.tsx'
import { LogoutDialog } from './LogoutDialog.tsx'

export type DialogProps<Name extends Dialog['name']> = {
  /** What it is about. */
  dialog: Extract<Dialog, { name: Name }>
  onClose: () => void
}

/** The dialogs over the whole app. No menu leads to one that isn't here. */
export const DIALOGS: { readonly [Name in Dialog['name']]?: ComponentType<DialogProps<Name>> } = {
  logout: LogoutDialog,
  creatives_notice: CreativesNotice,
}
