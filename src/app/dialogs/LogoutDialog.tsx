import { confirmLeavePage } from '../../kit/context/index.ts'
import type { DialogProps } from '../../kit/panels/index.ts'
import { Button, DialogFooter, ModalDialog } from '../../kit/ui/index.ts'
import { nativeBridge } from '../../lib/session.ts'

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

/** Nothing of this user may stay for the next one; whoever stays after all loses nothing. */
function logOut() {
  if (!confirmLeavePage()) return
  localStorage.clear()
  sessionStorage.clear()
  // What is typed is written there again as the page goes.
  for (const moment of ['pagehide', 'visibilitychange'])
    addEventListener(moment, () => sessionStorage.clear())
  const bridge = nativeBridge()
  if (bridge) void bridge.logout()
  else window.location.assign('/logout')
}
