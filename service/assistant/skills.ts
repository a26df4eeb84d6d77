import type { Answer, Turn } from './answer.ts'

/** A sentence that the assistant understands. */
export interface Skill {
  /** One to try: what the assistant says when it is asked for help. */
  example?: string
  /** Gets the sentence without its politeness: "Could you add a task, please?" is "add a task". */
  pattern: RegExp
  /** Gets what the groups of `pattern` caught. Null leaves the sentence to the next skill. */
  answer: (turn: Turn, ...caught: string[]) => Answer | null
}

/** Each feature has its own, in `skills.ts` or `<tool>.skills.ts`. */
export const SKILLS = Object.values(
  import.meta.glob<{ default: Skill[] }>('../features/*/*skills.ts', { eager: true }),
).flatMap((module) => module.default)
