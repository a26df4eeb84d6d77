/*
 * The texts that introduce the bug reports panel: what it lists, how to use it, and an example of
 * what to ask the assistant.
 */
import type { HintContent } from '../../kit/ui/index.ts'

export const HINT: HintContent = {
  tool: 'report-a-bug',
  what: 'Bugs reported by people in your account, either in chat or with “Report a Bug” in the tools menu.',
  how: 'Open a report to read it, set its status, and add notes that only administrators can see. To report a bug yourself, describe what you did, what you expected, and what happened instead.',
  ask: '“Something went wrong with my last upload. Help me report it.”',
}
