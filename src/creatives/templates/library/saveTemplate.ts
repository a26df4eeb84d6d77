import { parseJsonObjectOrNull } from '../../../lib/read.ts'
import { isBrandImageFile } from '../../document/brand.ts'
import type { DesignFormat } from '../../document/formats.ts'
import { newCreativeDocument } from '../../document/pages.ts'
import { DOCUMENT_SCHEMA, type CreativeDocument } from '../../document/records.ts'
import { createTemplateOnce } from '../../items/createTemplateOnce.ts'

const MAX_FILE_BYTES = 20_000_000
const MAX_ARTWORK_BYTES = 8 * 1024 * 1024

/** Saves an exported design file as a template, without changing it. */
export async function importTemplateFromFile(scope: string, file: File): Promise<void> {
  if (file.size > MAX_FILE_BYTES) throw new Error('Editable QV templates must be under 20 MB.')
  const text = await file.text()
  const document = parseJsonObjectOrNull(text)
  if (document?.['schema'] !== DOCUMENT_SCHEMA)
    throw new Error('Choose an editable Quorvin design JSON.')
  await createTemplateOnce(scope, `json:${await getSha256Hex(text)}`, null, document)
}

async function getSha256Hex(text: string): Promise<string> {
  const bytes = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(text))
  return [...new Uint8Array(bytes)].map((byte) => byte.toString(16).padStart(2, '0')).join('')
}

interface ArtworkFile {
  id: number
  name: string
  /**
   * MIME type of the file. Only set for files from the file library, because new uploads have
   * already been checked.
   */
  mime?: string
  size?: number
}

export async function saveArtworkTemplate(
  scope: string,
  file: ArtworkFile,
  format: DesignFormat,
): Promise<void> {
  const isPicture = file.mime === undefined || isBrandImageFile(file)
  if (!isPicture || (file.size ?? 0) > MAX_ARTWORK_BYTES)
    throw new Error('Choose PNG, JPG, WebP or simplified SVG artwork up to 8 MB.')
  await createTemplateOnce(
    scope,
    `art:${file.id}:${format.key}`,
    null,
    createDocumentFromArtworkFile(file, format),
  )
}

/** Returns the document of a design with a single page that is filled by the picture. */
function createDocumentFromArtworkFile(
  { id, name }: Pick<ArtworkFile, 'id' | 'name'>,
  { width, height }: DesignFormat,
): CreativeDocument {
  return {
    ...newCreativeDocument(),
    title: (name || 'Uploaded template').slice(0, 190),
    width,
    height,
    brief:
      'Use this uploaded artwork as a reference. Its internal text and shapes are not separate editable layers.',
    elements: [
      {
        id: 'uploaded-artwork',
        name: 'Uploaded template artwork',
        type: 'image',
        file_id: id,
        x: 0,
        y: 0,
        width,
        height,
        fill: '#ffffff',
        locked: false,
        image_fit: 'contain',
      },
    ],
  }
}
