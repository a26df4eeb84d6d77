export const DOCUMENT_ROLE_OPTIONS = [
  { value: 'target_submittal', label: 'Target (submittal being checked)' },
  { value: 'reference_spec', label: 'Reference spec' },
  { value: 'reference_drawing', label: 'Reference drawing' },
  { value: 'reference_other', label: 'Other reference' },
] as const

/** What a bound document may be. */
export const DOCUMENT_BINDING_EXTENSIONS = [
  'pdf',
  'doc',
  'docx',
  'png',
  'jpg',
  'jpeg',
  'webp',
  'txt',
  'csv',
  'xlsx',
]

/** The document that a routine, or one of its steps, has to review. */
export interface DocumentBinding {
  document_file_id: number | null
  document_role: string | null
  document_name: string | null
}

export const NO_DOCUMENT: DocumentBinding = {
  document_file_id: null,
  document_role: null,
  document_name: null,
}

const START = '<!--DOC_BINDING_INSTRUCTIONS_START-->'
const END = '<!--DOC_BINDING_INSTRUCTIONS_END-->'
const DOC_BINDING_PATTERN =
  /^\s*\[\[DOC_BINDING\s+file_id=(\d+)\s+role=([a-z_]+)\s+name="((?:\\"|[^"])*)"\s*\]\][^\n]*(?:\n|$)/

/** The service keeps a binding at the head of the prompt. */
export function withDocumentBinding(prompt: string, binding: DocumentBinding): string {
  const { document_file_id: id, document_name: name } = binding
  if (!id) return prompt
  const role = binding.document_role || 'reference_other'
  // Within its line a name must not look like the end of it.
  const written = (name ?? '').replaceAll(/\s+/g, ' ')
  return [
    `[[DOC_BINDING file_id=${id} role=${role} name="${written.replaceAll('"', String.raw`\"`)}"]]`,
    START,
    'DOCUMENT FOR THIS STEP',
    `file_id: ${id}`,
    `role: ${role}`,
    `filename: ${written || 'unnamed'}`,
    '',
    `When you call the review_document tool, pass file_id=${id} and role=${role}. Do not invent a different file_id.`,
    END,
    '',
    prompt,
  ].join('\n')
}

export function parseDocumentBinding(prompt: string): DocumentBinding | null {
  const [found, id, role, name = ''] = DOC_BINDING_PATTERN.exec(prompt) ?? []
  if (found === undefined) return null
  return {
    document_file_id: Number(id) || null,
    document_role: role || 'reference_other',
    document_name: name.replaceAll(String.raw`\"`, '"') || null,
  }
}

/** The prompt as people write it. */
export function stripDocumentBinding(prompt: string): string {
  const text = prompt.replace(DOC_BINDING_PATTERN, '')
  if (!text.trimStart().startsWith(START)) return text
  const end = text.indexOf(END)
  return end < 0 ? text : text.slice(end + END.length).trimStart()
}
