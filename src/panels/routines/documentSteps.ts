import { list, number, object, text, type Fields, type Read } from '../../lib/read.ts'
import { readObjectOrJson } from './storedJson.ts'

export const isDocumentComparisonRoutine = (config: Fields) =>
  config['routine_type'] === 'document_conformance'

const readDocumentCoverage = object({
  name: text,
  reading_passes: number,
  sections_discovered: number,
})

/**
 * A document that a routine compares with others. It is read in `reading_passes` steps, or in
 * `sections_discovered` steps if `reading_passes` is 0.
 */
export type DocumentCoverage = Read<typeof readDocumentCoverage>

export function readDocumentCoverageList(config: Fields): readonly DocumentCoverage[] {
  const coverage = config['conformance_extraction_coverage']
  return list(readDocumentCoverage)(
    Array.isArray(coverage) ? coverage : readObjectOrJson(coverage)['documents'],
  )
}

export interface StepGroup<Step> {
  name: string
  steps: readonly Step[]
}

/**
 * Groups the steps of a comparison by the document that they read. `documents` determines how many
 * steps belong to each document. Any steps after these are grouped by the document in their names.
 */
export function groupStepsByDocument<Step extends { name: string }>(
  documents: readonly DocumentCoverage[],
  steps: readonly Step[],
): StepGroup<Step>[] {
  const groups: { name: string; steps: Step[] }[] = []
  let groupedCount = 0
  for (const { name, reading_passes, sections_discovered } of documents) {
    const stepCount = Math.max(1, reading_passes || sections_discovered)
    const documentSteps = steps.slice(groupedCount, groupedCount + stepCount)
    if (documentSteps.length > 0) groups.push({ name: name || 'Document', steps: documentSteps })
    groupedCount += documentSteps.length
  }
  for (const step of steps.slice(groupedCount)) {
    const documentName = getDocumentNameFromStep(step.name)
    const group = groups.find(({ name }) => name === documentName)
    if (group) group.steps.push(step)
    else groups.push({ name: documentName, steps: [step] })
  }
  return groups
}

/** Returns "Specification.pdf" for "Extract: Specification.pdf — part 2". */
function getDocumentNameFromStep(stepName: string): string {
  const [documentName = ''] = stepName.replace(/^Extract: /, '').split(' — ')
  return documentName
}

/**
 * Describes how the service reads a document, for example "read in 1 pass" or "read in 3 sections".
 */
export const describeReadingSteps = ({ steps }: StepGroup<unknown>) =>
  steps.length === 1 ? 'read in 1 pass' : `read in ${steps.length} sections`
