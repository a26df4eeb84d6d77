import { refuse } from './refusal.ts'

/**
 * What is wrong with each field, if anything:
 * `{ title: (title) => !title?.trim() && 'Give the task a title.' }`.
 */
export type Checks<Input> = {
  [Field in keyof Input]?: (value: Input[Field] | undefined, input: Input) => string | false
}

/** Refuses bad input as the real service does: with a 422 that has a message for each field. */
export function checkFields<Input extends object>(input: Input, checks: Checks<Input> = {}): void {
  const errors: Record<string, string[]> = {}
  for (const field in checks) {
    const complaint = checks[field]?.(input[field], input)
    if (complaint) errors[field] = [complaint]
  }
  const [first] = Object.values(errors).flat()
  if (first) throw refuse(422, { error: first, message: first, errors })
}
