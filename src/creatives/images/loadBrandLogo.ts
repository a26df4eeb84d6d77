import { parseNumericId, toObjectOrEmpty } from '../../lib/read.ts'
import { loadWorkspaceItem } from '../items/loadWorkspaceItem.ts'
import { REFERENCE_TYPES, type ImageReference } from './brief.ts'

/**
 * Returns the logo of a brand kit as a reference for a picture. Returns null if the kit has no logo,
 * and "unsupported" if its file type can't be used as a reference.
 */
export async function loadBrandLogo(
  brandId: number,
): Promise<ImageReference | 'unsupported' | null> {
  const kit = await loadWorkspaceItem(brandId)
  const logoFileId = parseNumericId(toObjectOrEmpty(kit?.data)['logo_file_id'])
  if (!kit || !logoFileId) return null
  const file = kit.library_assets?.find(({ file_id }) => file_id === logoFileId)
  if (file?.mime && !REFERENCE_TYPES.includes(file.mime)) return 'unsupported'
  return { id: logoFileId, name: file?.title || `${kit.name} logo`, role: 'Logo' }
}
