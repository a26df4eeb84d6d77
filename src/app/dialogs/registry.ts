import type { RegisteredDialog } from '../../kit/panels/index.ts'

const registrations = import.meta.glob<Record<string, RegisteredDialog | RegisteredDialog[]>>(
  '../../**/dialog.ts',
  { eager: true },
)

/** All dialogs that `dialog.ts` files export, one by one or as an array. */
export const DIALOGS: readonly RegisteredDialog[] = Object.values(registrations).flatMap(
  (exported) => Object.values(exported).flat(),
)
