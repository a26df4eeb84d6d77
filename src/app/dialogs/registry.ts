import type { RegisteredDialog } from '../../kit/panels/index.ts'

const registrations = import.meta.glob<Record<string, RegisteredDialog | RegisteredDialog[]>>(
  '../../**/dialog.ts',
  { eager: true },
)

/** All app-wide dialogs that the `dialog.ts` files export, alone or in a list. */
export const DIALOGS: readonly RegisteredDialog[] = Object.values(registrations).flatMap(
  (exported) => Object.values(exported).flat(),
)
