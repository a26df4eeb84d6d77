import { emitResourceChanged } from '../../../kit/context/index.ts'
import { idOf, parseFields } from '../../../lib/read.ts'
import { creativesApi } from '../../api.ts'
import { isBrandImageFile } from '../../document/brand.ts'
import type { DesignFormat } from '../../document/formats.ts'
import { newCreativeDocument } from '../../document/pages.ts'
import { DOCUMENT_SCHEMA, type CreativeDocument } from '../../document/records.ts'
import { showItem } from '../../items/shownItems.ts'
import { readItem } from '../../items/records.ts'
import { createRequestIds } from '../../requestIds.ts'

const MOST_FILE_BYTES = 20_000_000
const MOST_ARTWORK_BYTES = 8 * 1024 * 1024

/** `key` names what it is made from: the same again is the same template, until that is removed. */
async function saveTemplate(scope: string, key: string, data: object): Promise<void> {
  await createRequestIds(scope).send(
    key,
    null,
    async (client_request_id) => {
      const answer = await creativesApi('workspace', { kind: 'template', data, client_request_id })
      const id = idOf(answer['id'])
      if (!id) throw new Error('No saved template was verified.')
      const item = readItem({ kind: 'template', data, ...answer })
      if (item) showItem(item)
      return id
    },
    (item) => ({ item }),
  )
  emitResourceChanged(['creatives'])
}

/** Keeps an exported design as a template, exactly as it is in its file. */
export async function importDesignFile(scope: string, file: File): Promise<void> {
  if (file.size > MOST_FILE_BYTES) throw new Error('Editable QV templates must be under 20 MB.')
  const text = await file.text()
  const document = parseFields(text)
  if (document?.['schema'] !== DOCUMENT_SCHEMA)
    throw new Error('Choose an editable Quorvin design JSON.')
  await saveTemplate(scope, `json:${await digestOf(text)}`, document)
}

async function digestOf(text: string): Promise<string> {
  const bytes = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(text))
  return [...new Uint8Array(bytes)].map((byte) => byte.toString(16).padStart(2, '0')).join('')
}

interface ArtworkFile {
  id: number
  name: string
  /** Known of files that were there already; what is uploaded has been checked. */
  mime?: string
  size?: number
}

export async function saveArtworkTemplate(
  scope: string,
  file: ArtworkFile,
  format: DesignFormat,
): Promise<void> {
  const isPicture = file.mime === undefined || isBrandImageFile(file)
  if (!isPicture || (file.size ?? 0) > MOST_ARTWORK_BYTES)
    throw new Error('Choose PNG, JPG, WebP or simplified SVG artwork up to 8 MB.')
  await saveTemplate(scope, `art:${file.id}:${format.key}`, artworkTemplate(file, format))
}

/** A page that one picture fills. */
export function artworkTemplate(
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
