import type { DialogProps } from '../../kit/panels/index.ts'
import { Button, DialogFooter, ModalDialog } from '../../kit/ui/index.ts'
import { logOut } from './logOut.ts'

export default function LogoutDialog({ onClose }: DialogProps<'logout'>) {
  return (
    <ModalDialog title="Confirm Logout" size="small" onClose={onClose}>
      <p>Are you sure you want to log out?</p>
      <DialogFooter>
        <Button onClick={onClose}>Cancel</Button>
        <Button tone="danger" onClick={logOut}>
          Log Out
        </Button>
      </DialogFooter>
    </ModalDialog>
  )
}
