import { use } from 'react'
import { UnsavedInputContext } from '../../kit/context/index.ts'
import { useStore } from '../../kit/data/index.ts'
import { lazyPiece } from '../../kit/ui/index.ts'

const Told = lazyPiece(
  async () => {
    const { Toasts } = await import('../../kit/ui/lists/Toasts.tsx')
    return { default: Toasts }
  },
  () => null,
)

/** Says why a way out has to wait, where no panel does. */
export function WaitingHere() {
  const { pendingLeave } = use(UnsavedInputContext)
  return useStore(pendingLeave.store, ({ waiting }) => waiting !== null) && <Told />
}
