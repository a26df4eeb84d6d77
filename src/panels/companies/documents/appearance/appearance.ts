import { brandPalette, type BrandKit, type SavedItem } from '../../../../creatives/index.ts'
import { createHttpClient } from '../../../../lib/http.ts'
import {
  flag,
  id,
  list,
  number,
  record,
  partialRecord,
  text,
  textId,
  type Read,
} from '../../../../lib/read.ts'
import { normalizeForSearch } from '../../../../lib/text.ts'
import { path } from '../../../../lib/urls.ts'
import { requestDocuments } from '../documents.ts'
import {
  ARTWORK_SLOTS,
  DESIGN_DEFAULTS,
  readValidDesignFields,
  readDocumentDesign,
  type ArtworkSlot,
  type Design,
  type TextKind,
  type TextStyle,
} from '../page/design.ts'
import type { DocumentBlock, OpenTemplate } from '../records.ts'
import { readTemplateResponse } from '../templates/templates.ts'

/** A change to one of the template's images: a new file, a stored file, or its removal. */
export interface ArtworkChange {
  slot: ArtworkSlot
  fields: { file: File } | { file_id: number } | { remove: 1 }
}

export const MAX_ARTWORK_BYTES = 3 * 1024 * 1024

export const getDocumentDesignWithDefaults = (blocks: readonly DocumentBlock[]): Design => ({
  ...DESIGN_DEFAULTS,
  ...readDocumentDesign(blocks),
})

const toFormValue = (value: unknown): string =>
  typeof value === 'boolean' ? (value ? '1' : '0') : String(value)

const toFormFields = (groupName: string, record: object): [string, string][] =>
  Object.entries(record)
    .filter(([, value]) => value !== undefined && value !== null)
    .map(([key, value]) => [`${groupName}[${key}]`, toFormValue(value)])

/**
 * Adds an `_empty` field to a group of settings without any fields, which tells the service to
 * clear the group. If the group was missing in the request, the service would keep its stored
 * values.
 */
const getFieldsOrEmptyMarker = (name: string, fields: [string, string][]): [string, string][] =>
  fields.length > 0 ? fields : [[`${name}[_empty]`, '1']]

/**
 * Converts the design of a document to form fields. Images are left out, because they are uploaded
 * separately.
 */
export function getDesignFormFields(design: Design): [string, string][] {
  return Object.entries(design).flatMap(([name, value]): [string, string][] => {
    switch (name) {
      case 'header':
      case 'table_style':
        return getFieldsOrEmptyMarker(name, toFormFields(name, value as object))
      case 'containers':
        return (['sections', 'header', 'footer'] as const).flatMap((scope) => {
          const field = `containers[${scope}]`
          return getFieldsOrEmptyMarker(
            field,
            toFormFields(field, design.containers?.[scope] ?? {}),
          )
        })
      case 'typography':
        return Object.entries(value as object).flatMap(([kind, style]) =>
          toFormFields(`typography[${kind}]`, (style ?? {}) as object),
        )
      default:
        return ['string', 'number', 'boolean'].includes(typeof value)
          ? [[name, toFormValue(value)]]
          : []
    }
  })
}

interface AppearanceChanges {
  isDefault?: boolean | undefined
  artwork?: ArtworkChange | undefined
  brand?: { kit: SavedItem<BrandKit>; withLogo: boolean } | undefined
}

export async function saveTemplateAppearance(
  companyId: number,
  templateId: number,
  design: Design,
  { isDefault, artwork, brand }: AppearanceChanges,
): Promise<OpenTemplate> {
  const form = new FormData()
  if (brand) {
    form.append('brand_id', String(brand.kit.id))
    form.append('brand_revision', String(brand.kit.revision))
    form.append('brand_logo', toFormValue(brand.withLogo))
  }
  for (const [name, value] of getDesignFormFields(design)) form.append(name, value)
  if (isDefault !== undefined) form.append('company_brand_default', toFormValue(isDefault))
  if (artwork) {
    form.append('slot', artwork.slot)
    for (const [name, value] of Object.entries(artwork.fields))
      form.append(name, value instanceof File ? value : String(value))
  }
  const { template } = await requestDocuments(
    path`/api/companies/${companyId}/document-templates/${templateId}/appearance`,
    {
      method: 'POST',
      form,
      errorSources: ['error', 'allFields', 'message'],
      fallback: 'Could not save appearance.',
      read: readTemplateResponse,
    },
  )
  return template
}

export interface DesignResources {
  fonts: string[]
  /** The company's default style for new document templates. */
  companyStyle: Design | null
  hasCreatives: boolean
}

export async function loadFontsAndCompanyStyle(
  companyId: number,
  signal?: AbortSignal,
): Promise<DesignResources> {
  const answer = await requestDocuments(
    path`/api/companies/${companyId}/document-design-resources`,
    {
      errorSources: ['message'],
      fallback: 'Could not load fonts. Please try again.',
      read: record({
        fonts: list(record({ family: textId })),
        company_style: partialRecord({}),
        creatives_enabled: flag,
      }),
      signal,
    },
  )
  const { fonts, company_style, creatives_enabled: hasCreatives } = answer
  if (fonts.length === 0) throw new Error('The font catalog is unavailable. Please try again.')
  const style = readValidDesignFields(company_style)
  return {
    fonts: fonts.map(({ family }) => family),
    companyStyle: Object.keys(style).length > 0 ? style : null,
    hasCreatives,
  }
}

/**
 * Returns a document's style without its images, so that only the colors, fonts and layout are
 * applied.
 */
export function removeArtwork(style: Design): Design {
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

/**
 * Returns the style of one kind of text in a document, such as headings. Uses defaults for
 * everything that the design doesn't set.
 */
export function getTextStyle(design: Design, kind: TextKind): Required<TextStyle> {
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

/** Returns the design of a document with the colors and fonts of a brand kit. */
export function applyBrandKitToDesign(design: Design, kit: BrandKit): Design {
  const { accent, text: text_color } = brandPalette(kit)
  const typography = Object.fromEntries(
    TEXT_KINDS.map(({ value: kind }) => {
      const family = kind === 'headings' ? kit.heading_font : kit.body_font
      return [kind, { ...design.typography?.[kind], family }]
    }),
  )
  return { ...design, accent, text_color, typography }
}

/** Returns the fonts whose name contains the search text. An exact match comes first. */
export function findFonts(fonts: readonly string[], search: string): string[] {
  const query = normalizeForSearch(search.trim())
  const matches = fonts.filter((family) => normalizeForSearch(family).includes(query))
  const exact = matches.find((family) => normalizeForSearch(family) === query)
  return exact ? [exact, ...matches.filter((family) => family !== exact)] : matches
}

const readCreative = record({ id, title: text, revision: number })

export type CreativeDesign = Read<typeof readCreative>

const requestCreatives = createHttpClient({
  errorSources: ['message', 'error'],
  fallback: 'Could not load Creatives.',
})

export async function loadCreativeDesigns(signal?: AbortSignal): Promise<CreativeDesign[]> {
  const { designs } = await requestCreatives('/api/creatives/designs', {
    read: record({ designs: list(readCreative) }),
    signal,
  })
  return designs
}

export const getDesignThumbnailUrl = ({ id, revision }: CreativeDesign): string =>
  path`/api/creatives/designs/${id}/thumbnail?revision=${revision}`

const pageFields = { title: text }

/**
 * Loads a design from the Creatives studio, with the titles of its pages. The design itself is the
 * first page, and its `pages` are the others.
 */
export async function loadDesignWithPageTitles(designId: number, signal?: AbortSignal) {
  const { revision, document } = await requestCreatives(path`/api/creatives/designs/${designId}`, {
    fallback: 'Could not open this design.',
    isSuccess: (body) => typeof body['revision'] === 'number',
    read: record({
      revision: number,
      document: record({ ...pageFields, pages: list(record(pageFields)) }),
    }),
    signal,
  })
  const pages = [document, ...document.pages].map(({ title }) => title || 'Artboard')
  return { id: designId, revision, pages }
}

export async function applyArtworkToTemplate(
  companyId: number,
  templateId: number,
  json: { design_id: number; revision: number; page: number; slot: ArtworkSlot },
): Promise<OpenTemplate> {
  const { template } = await requestDocuments(
    path`/api/companies/${companyId}/document-templates/${templateId}/creative-artwork`,
    {
      method: 'POST',
      json,
      errorSources: ['message', 'error'],
      fallback: 'Could not apply this artwork.',
      read: readTemplateResponse,
    },
  )
  return template
}
