import type { ComponentType } from 'react'
import type { Dialog } from '../state/dialogs.ts'
import { useApp } from '../state/useApp.ts'
import { useStore } from '../state/useStore.ts'
import { DIALOGS, type DialogProps } from './registry.ts'

export function OpenDialog() {
  const { dialogs } = useApp()
  const dialog = useStore(dialogs, ({ open }) => open)
  if (!dialog) return null
  // Each component takes its own kind, which is the one found by its name.
  const Found = DIALOGS[dialog.name] as ComponentType<DialogProps<Dialog['name']>> | undefined
  return Found ? <Found dialog={dialog} onClose={dialogs.close} /> : null
}
