export const DOCUMENT_ROLE_OPTIONS = [
  { value: 'target_submittal', label: 'Target (submittal being checked)' },
  { value: 'reference_spec', label: 'Reference spec' },
  { value: 'reference_drawing', label: 'Reference drawing' },
  { value: 'reference_other', label: 'Other reference' },
] as const

/** File types of documents that a routine can review. */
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

/** The document that a routine or one of its steps reviews. */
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

/**
 * Adds a reference to the document at the start of the prompt, because that is where the service
 * stores it.
 */
export function withDocumentBinding(prompt: string, binding: DocumentBinding): string {
  const { document_file_id: id, document_name: name } = binding
  if (!id) return prompt
  const role = binding.document_role || 'reference_other'
  // The reference to the document must be a single line, so replace line breaks in its name.
  const singleLineDocumentName = (name ?? '').replaceAll(/\s+/g, ' ')
  return [
    `[[DOC_BINDING file_id=${id} role=${role} name="${singleLineDocumentName.replaceAll('"', String.raw`\"`)}"]]`,
    START,
    'DOCUMENT FOR THIS STEP',
    `file_id: ${id}`,
    `role: ${role}`,
    `filename: ${singleLineDocumentName || 'unnamed'}`,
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

/**
 * Removes the reference to the document from a stored prompt, and returns the text that the user
 * has written.
 */
export function stripDocumentBinding(prompt: string): string {
  const text = prompt.replace(DOC_BINDING_PATTERN, '')
  if (!text.trimStart().startsWith(START)) return text
  const end = text.indexOf(END)
  return end < 0 ? text : text.slice(end + END.length).trimStart()
}
