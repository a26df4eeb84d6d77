import { createClient } from '../../../../lib/http.ts'
import { path } from '../../../../lib/urls.ts'
import { askDocuments } from '../documents.ts'
import {
  ARTWORK_SLOTS,
  DESIGN_DEFAULTS,
  readDesign,
  readDocumentDesign,
  type ArtworkSlot,
  type Design,
  type TextKind,
  type TextStyle,
} from '../page/design.ts'
import type { DocumentBlock, OpenTemplate } from '../records.ts'
import { hasTemplate } from '../templates/templates.ts'

/** A new picture for the page, or none any more. */
export interface ArtworkChange {
  slot: ArtworkSlot
  with: { file: File } | { file_id: number } | { remove: 1 }
}

export const ARTWORK_BYTES = 3 * 1024 * 1024

export const workingDesign = (blocks: readonly DocumentBlock[]): Design => ({
  ...DESIGN_DEFAULTS,
  ...readDocumentDesign(blocks),
})

const write = (value: unknown): string =>
  typeof value === 'boolean' ? (value ? '1' : '0') : String(value)

const fieldsOf = (name: string, record: object): [string, string][] =>
  Object.entries(record)
    .filter(([, value]) => value !== undefined && value !== null)
    .map(([key, value]) => [`${name}[${key}]`, write(value)])

/** A record that was emptied says so: a missing one stays as it is. */
const orEmpty = (name: string, fields: [string, string][]): [string, string][] =>
  fields.length > 0 ? fields : [[`${name}[_empty]`, '1']]

/** A design as the fields of a form. Pictures go their own way. */
export function designFields(design: Design): [string, string][] {
  return Object.entries(design).flatMap(([name, value]): [string, string][] => {
    switch (name) {
      case 'header':
      case 'table_style':
        return orEmpty(name, fieldsOf(name, value as object))
      case 'containers':
        return (['sections', 'header', 'footer'] as const).flatMap((scope) => {
          const field = `containers[${scope}]`
          return orEmpty(field, fieldsOf(field, design.containers?.[scope] ?? {}))
        })
      case 'typography':
        return Object.entries(value as object).flatMap(([kind, style]) =>
          fieldsOf(`typography[${kind}]`, (style ?? {}) as object),
        )
      default:
        return ['string', 'number', 'boolean'].includes(typeof value) ? [[name, write(value)]] : []
    }
  })
}

export async function saveAppearance(
  companyId: number,
  templateId: number,
  design: Design,
  { isDefault, artwork }: { isDefault?: boolean | undefined; artwork?: ArtworkChange | undefined },
): Promise<OpenTemplate> {
  const form = new FormData()
  for (const [name, value] of designFields(design)) form.append(name, value)
  if (isDefault !== undefined) form.append('company_brand_default', write(isDefault))
  if (artwork) {
    form.append('slot', artwork.slot)
    for (const [name, value] of Object.entries(artwork.with))
      form.append(name, value instanceof File ? value : String(value))
  }
  const { template } = await askDocuments<{ template: OpenTemplate }>(
    path`/api/companies/${companyId}/document-templates/${templateId}/appearance`,
    {
      method: 'POST',
      form,
      errors: ['error', 'allFields', 'message'],
      fallback: 'Could not save appearance.',
      accept: hasTemplate,
    },
  )
  return template
}

export interface DesignResources {
  fonts: string[]
  /** The look that new templates begin with. */
  companyStyle: Design | null
  creatives: boolean
}

export async function loadDesignResources(
  companyId: number,
  signal?: AbortSignal,
): Promise<DesignResources> {
  const answer = await askDocuments<{
    fonts?: { family?: string }[]
    company_style?: Record<string, unknown> | null
    creatives_enabled?: boolean
  }>(path`/api/companies/${companyId}/document-design-resources`, {
    errors: ['message'],
    fallback: 'Could not load fonts. Please try again.',
    signal,
  })
  const { fonts, company_style, creatives_enabled } = answer
  const families = Array.isArray(fonts) ? fonts.flatMap(({ family }) => family || []) : []
  if (families.length === 0) throw new Error('The font catalog is unavailable. Please try again.')
  const style = readDesign(company_style ?? {})
  return {
    fonts: families,
    companyStyle: Object.keys(style).length > 0 ? style : null,
    creatives: creatives_enabled === true,
  }
}

/** The company's colours and fonts, without its pictures. */
export function withoutArtwork(style: Design): Design {
  const slots: readonly string[] = ARTWORK_SLOTS.map(({ slot }) => slot)
  return Object.fromEntries(Object.entries(style).filter(([name]) => !slots.includes(name)))
}

export const TEXT_KINDS: readonly { value: TextKind; label: string }[] = [
  { value: 'headings', label: 'Headings' },
  { value: 'paragraphs', label: 'Paragraphs' },
  { value: 'bullets', label: 'Bullets' },
  { value: 'tables', label: 'Tables' },
  { value: 'footer', label: 'Footer' },
]

const FAMILIES = { sans: 'Arial', serif: 'Georgia', mono: 'Courier New' } as const

/** How one kind of text looks, with all that the design leaves open. */
export function textStyleOf(design: Design, kind: TextKind): Required<TextStyle> {
  const isHeading = kind === 'headings'
  const color = isHeading ? design.accent : design.text_color
  return {
    family: FAMILIES[design.font ?? 'sans'],
    size: isHeading ? 18 : kind === 'footer' ? 9 : 11,
    color: color ?? DESIGN_DEFAULTS[isHeading ? 'accent' : 'text_color'],
    bold: isHeading,
    italic: false,
    line_height: 1.5,
    ...design.typography?.[kind],
  }
}

/** The fonts that a search finds; a whole name leads. */
export function findFonts(fonts: readonly string[], search: string): string[] {
  const wanted = search.trim().toLowerCase()
  const found = fonts.filter((family) => family.toLowerCase().includes(wanted))
  const exact = found.find((family) => family.toLowerCase() === wanted)
  return exact ? [exact, ...found.filter((family) => family !== exact)] : found
}

export interface CreativeDesign {
  id: number
  title: string
  revision: number
}

interface WholeDesign {
  id: number
  revision: number
  document?: { title?: string; pages?: { title?: string }[] }
}

const askCreatives = createClient({
  errors: ['message', 'error'],
  fallback: 'Could not load Creatives.',
})

export async function loadCreatives(signal?: AbortSignal): Promise<CreativeDesign[]> {
  const { designs } = await askCreatives<{ designs?: CreativeDesign[] }>('/api/creatives/designs', {
    signal,
  })
  return designs ?? []
}

export const thumbnailOf = ({ id, revision }: CreativeDesign): string =>
  path`/api/creatives/designs/${id}/thumbnail?revision=${revision}`

/** Its pages by name: the first is the design itself. */
export async function loadCreative(
  id: number,
  signal?: AbortSignal,
): Promise<{ id: number; revision: number; pages: string[] }> {
  const { revision, document } = await askCreatives<WholeDesign>(
    path`/api/creatives/designs/${id}`,
    {
      fallback: 'Could not open this design.',
      accept: (body) => typeof body['revision'] === 'number',
      signal,
    },
  )
  const pages = [document, ...(document?.pages ?? [])]
  return { id, revision, pages: pages.map((page) => page?.title || 'Artboard') }
}

export async function applyCreative(
  companyId: number,
  templateId: number,
  json: { design_id: number; revision: number; page: number; slot: ArtworkSlot },
): Promise<OpenTemplate> {
  const { template } = await askDocuments<{ template: OpenTemplate }>(
    path`/api/companies/${companyId}/document-templates/${templateId}/creative-artwork`,
    {
      method: 'POST',
      json,
      errors: ['message', 'error'],
      fallback: 'Could not apply this artwork.',
      accept: hasTemplate,
    },
  )
  return template
}
