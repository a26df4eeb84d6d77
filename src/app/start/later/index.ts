import type { Step } from '../steps.ts'

const files = import.meta.glob<Record<string, Step>>(['./*.ts', '!./{index,*.test}.ts'], {
  eager: true,
})

/** All startup tasks that the files in this folder export. They start after the page has loaded. */
export const LATER: readonly Step[] = Object.values(files).flatMap((file) => Object.values(file))
