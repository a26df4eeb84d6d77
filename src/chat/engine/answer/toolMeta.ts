import { validatePresentationEnvelope } from './presentationEnvelope.ts'
import type { Fields } from '../../../lib/read.ts'
import type { ToolMeta } from '../records.ts'
import { readMessageSources } from '../history/sources.ts'

/** Reads the metadata of an answer, and removes an invalid presentation envelope from it. */
export function readAnswerToolMetadata(fields: Fields, invalidEnvelopeWarning: string): ToolMeta {
  const meta = {
    ...fields,
    ...('sources' in fields && { sources: readMessageSources(fields['sources']) }),
  }
  if (!Object.hasOwn(meta, 'presentation_envelope')) return meta
  const { presentation_envelope, ...rest } = meta as Fields
  const { valid, errors, envelope } = validatePresentationEnvelope(presentation_envelope)
  if (valid) return { ...rest, presentation_envelope: envelope }
  console.warn(`[PRESENTATION_ENVELOPE] ${invalidEnvelopeWarning}`, errors)
  return rest
}
