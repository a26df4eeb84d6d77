import type { RegisteredDialog } from '../../kit/panels/index.ts'

const registrations = import.meta.glob<Record<string, RegisteredDialog | RegisteredDialog[]>>(
  '../../**/dialog.ts',
  { eager: true },
)

/** Every dialog over the whole app that a `dialog.ts` exports, alone or in a list. */
export const DIALOGS: readonly RegisteredDialog[] = Object.values(registrations).flatMap(
  (exported) => Object.values(exported).flat(),
)
