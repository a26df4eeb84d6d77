import { useApp } from '../state/useApp.ts'
import { useStore } from '../state/useStore.ts'
import { LogoutDialog } from './LogoutDialog.tsx'

export function OpenDialog() {
  const { dialogs } = useApp()
  const dialog = useStore(dialogs, ({ open }) => open)
  switch (dialog?.name) {
    case 'logout':
      return <LogoutDialog onClose={dialogs.close} />
    default:
      return null
  }
}
