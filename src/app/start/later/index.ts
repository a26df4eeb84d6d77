import type { Step } from '../steps.ts'

const files = import.meta.glob<Record<string, Step>>(['./*.ts', '!./{index,*.test}.ts'], {
  eager: true,
})

/** Every step that a file beside this one exports. */
export const LATER: readonly Step[] = Object.values(files).flatMap((file) => Object.values(file))
