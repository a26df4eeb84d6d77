import type { Answer, Turn } from './answer.ts'

/** A kind of request that the assistant understands, and the function that answers it. */
export interface Skill {
  /** An example that the assistant shows when the user asks for help. */
  example?: string
  /**
   * Tested against the user's sentence after polite words have been removed: "Could you add a task,
   * please?" becomes "add a task".
   */
  pattern: RegExp
  /**
   * Returns the answer. `caught` contains the capture groups of `pattern`. If the result is null,
   * the next skill is tried.
   */
  answer: (turn: Turn, ...caught: string[]) => Answer | null
}

/** Each feature defines its own skills, in `skills.ts` or `<tool>.skills.ts`. */
export const SKILLS = Object.values(
  import.meta.glob<{ default: Skill[] }>('../features/*/*skills.ts', { eager: true }),
).flatMap((module) => module.default)
