import { refuse } from './refusal.ts'

/**
 * For each field of a record, a function that returns an error message if the value is invalid:
 * `{ title: (title) => !title?.trim() && 'Give the task a title.' }`.
 */
export type Checks<Input> = {
  [Field in keyof Input]?: (value: Input[Field] | undefined, input: Input) => string | false
}

/**
 * Rejects invalid input like the real service: with the status 422, and an error message for each
 * invalid field.
 */
export function validateFields<Input extends object>(
  input: Input,
  checks: Checks<Input> = {},
): void {
  const errors: Record<string, string[]> = {}
  for (const field in checks) {
    const fieldError = checks[field]?.(input[field], input)
    if (fieldError) errors[field] = [fieldError]
  }
  const [first] = Object.values(errors).flat()
  if (first) throw refuse(422, { error: first, message: first, errors })
}
