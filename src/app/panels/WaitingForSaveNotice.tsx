import { use } from 'react'
import { UnsavedInputContext } from '../../kit/context/index.ts'
import { useStore } from '../../kit/data/index.ts'
import { lazyComponent } from '../../kit/ui/index.ts'

const PendingLeaveToasts = lazyComponent(
  async () => {
    const { Toasts } = await import('../../kit/ui/lists/Toasts.tsx')
    return { default: Toasts }
  },
  () => null,
)

/**
 * Explains why the user can't leave the conversation yet, while their input in it is being saved.
 * Panels have their own notice for this.
 */
export function WaitingForSaveNotice() {
  const { pendingLeave } = use(UnsavedInputContext)
  return useStore(pendingLeave.store, ({ waiting }) => waiting !== null) && <PendingLeaveToasts />
}
