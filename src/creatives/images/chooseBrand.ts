import { parseNumericId, toObjectOrEmpty } from '../../lib/read.ts'
import { loadWorkspaceItem } from '../items/loadWorkspaceItem.ts'
import { REFERENCE_TYPES, type ImageReference } from './images.ts'
import type { ImageEditor } from './useImageEditor.ts'

/** Selects the brand kit for a picture, and adds its logo to the references. */
export async function chooseBrand(
  { getLatestWork, editBrief, showMessages }: ImageEditor,
  brand_id: number | null,
): Promise<void> {
  editBrief({ brand_id })
  const logo = brand_id && (await loadBrandLogo(brand_id))
  if (!logo) return
  if (logo === 'unsupported') {
    showMessages({
      status:
        'Brand guidance is attached. Add a PNG, JPEG or WebP copy of the logo as a reference.',
    })
    return
  }
  const otherReferences = getLatestWork().brief.references.filter(({ id }) => id !== logo.id)
  editBrief({ references: [...otherReferences, logo] })
}

/**
 * Returns the logo of a brand kit as a reference for a picture. Returns null if the kit has no
 * logo, and "unsupported" if its file type can't be used as a reference.
 */
async function loadBrandLogo(brandId: number): Promise<ImageReference | 'unsupported' | null> {
  const kit = await loadWorkspaceItem(brandId)
  const logoFileId = parseNumericId(toObjectOrEmpty(kit?.data)['logo_file_id'])
  if (!kit || !logoFileId) return null
  const file = kit.library_assets?.find(({ file_id }) => file_id === logoFileId)
  if (file?.mime && !REFERENCE_TYPES.includes(file.mime)) return 'unsupported'
  return { id: logoFileId, name: file?.title || `${kit.name} logo`, role: 'Logo' }
}
