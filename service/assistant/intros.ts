import type { HintContent, WelcomeContent } from '../../src/kit/ui/index.ts'

const files = import.meta.glob<Record<string, HintContent | WelcomeContent>>(
  ['../../src/**/intro.ts', '!../../src/kit/**'],
  { eager: true },
)
const contents = Object.values(files).flatMap((file) => Object.values(file))

/** Short explanations of the tools, which answer the question "How does this work?". */
export const HINTS = contents.filter((content) => 'ask' in content)

/** Introductions that the tools display while they have no records. */
export const WELCOMES = contents.filter((content) => 'title' in content)
