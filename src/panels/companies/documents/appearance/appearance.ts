/*
 * Saves a template's appearance and loads what the user can choose from while editing it. A save
 * gathers the design, the default setting, an image change and a brand kit in one form, so that a
 * file can travel with the other fields, and returns the updated template. The loaded options are
 * checked in two steps: the outer shape while reading the response, the company style afterwards.
 */
import type { BrandKit, SavedItem } from '../../../../creatives/index.ts'
import { flag, list, object, partialObject, textId } from '../../../../lib/read.ts'
import { path } from '../../../../lib/urls.ts'
import { requestDocuments } from '../documents.ts'
import type { ArtworkSlot } from '../page/design.ts'
import { readValidDesignFields, type Design } from '../page/readDesign.ts'
import type { OpenTemplate } from '../records.ts'
import { readTemplateResponse } from '../templates/templates.ts'
import { getDesignFormFields, toFormValue } from './designFormFields.ts'

/** A change to one of the template's images: a new file, a stored file, or its removal. */
export interface ArtworkChange {
  slot: ArtworkSlot
  /**
   * The key becomes the name of the form field, so `{ file_id: 7 }` is sent as `file_id` with '7',
   * and a removal as `remove` with '1'.
   */
  fields: { file: File } | { file_id: number } | { remove: 1 }
}

/**
 * 3 MB counted in binary units, which is 3,145,728 bytes.
 */
export const MAX_ARTWORK_BYTES = 3 * 1024 * 1024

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
  // Undefined leaves the field out of the request, whereas `false` is sent as a value of its own.
  if (isDefault !== undefined) form.append('company_brand_default', toFormValue(isDefault))
  if (artwork) {
    form.append('slot', artwork.slot)
    // A file has to be appended as it is, because `String` would turn it into the text '[object
    // File]'. Numbers are converted to text.
    for (const [name, value] of Object.entries(artwork.fields))
      form.append(name, value instanceof File ? value : String(value))
  }
  const { template } = await requestDocuments(
    path`/api/companies/${companyId}/document-templates/${templateId}/appearance`,
    {
      method: 'POST',
      form,
      errorMessageSources: ['error', 'allFieldErrors', 'message'],
      fallbackMessage: 'Could not save appearance.',
      read: readTemplateResponse,
    },
  )
  return template
}

/** What the user can choose from when editing a design. */
export interface DesignOptions {
  fonts: string[]
  /** The company's default style for new document templates. */
  companyStyle: Design | null
  hasCreatives: boolean
}

export async function loadDesignOptions(
  companyId: number,
  signal?: AbortSignal,
): Promise<DesignOptions> {
  const response = await requestDocuments(
    path`/api/companies/${companyId}/document-design-resources`,
    {
      errorMessageSources: ['message'],
      fallbackMessage: 'Could not load fonts. Please try again.',
      read: object({
        fonts: list(object({ family: textId })),
        // Accepts any fields. `readValidDesignFields` checks them below.
        company_style: partialObject({}),
        creatives_enabled: flag,
      }),
      signal,
    },
  )
  const { fonts, company_style, creatives_enabled: hasCreatives } = response
  // An empty list counts as a failed load, so the caller gets an error instead of a font menu with
  // nothing to choose.
  if (fonts.length === 0) throw new Error('The font catalog is unavailable. Please try again.')
  const companyStyle = readValidDesignFields(company_style)
  // An empty object is truthy, so a style without fields becomes null. `TemplateAppearanceEditor`
  // can then decide with a simple check whether to offer the company style.
  const hasCompanyStyle = Object.keys(companyStyle).length > 0
  return {
    fonts: fonts.map(({ family }) => family),
    companyStyle: hasCompanyStyle ? companyStyle : null,
    hasCreatives,
  }
}
