import { toArrayOrEmpty, toTextOrEmpty } from '../../../../lib/read.ts'
import { readObjectOrJson, readStringsFromListOrJson } from '../../storedJson.ts'
import { NO_DOCUMENT, parseDocumentBinding, stripDocumentBinding } from '../documents/binding.ts'
import type { RoutineStep } from '../form.ts'
import { makeStepKey } from './steps.ts'

/**
 * Reads the steps of a stored routine or of a generated draft. `readTools` can replace outdated keys
 * of tools.
 */
export function readRoutineSteps(
  storedSteps: unknown,
  readTools: (keys: readonly string[]) => readonly string[] = (keys) => keys,
): RoutineStep[] {
  const steps: RoutineStep[] = []
  for (const entry of toArrayOrEmpty(storedSteps)) {
    const step = readObjectOrJson(entry)
    const getStepFieldText = (name: string) => toTextOrEmpty(step[name])
    const prompt = getStepFieldText('system_prompt')
    const binding = parseDocumentBinding(prompt)
    steps.push({
      task_key: getStepFieldText('task_key') || makeStepKey(getStepFieldText('name'), steps),
      reuse_existing_id: Number(step['reuse_existing_id']) || null,
      name: getStepFieldText('name'),
      description: getStepFieldText('description'),
      system_prompt: binding ? stripDocumentBinding(prompt) : prompt,
      allowed_tools: readTools(readStringsFromListOrJson(step['allowed_tools'])),
      depends_on: readStringsFromListOrJson(step['depends_on']),
      step_role: step['step_role'] === 'reviewer' ? 'reviewer' : 'worker',
      reviews: readStringsFromListOrJson(step['reviews']),
      run_status: getStepFieldText('run_status'),
      ...(binding ?? NO_DOCUMENT),
    })
  }
  return steps
}
