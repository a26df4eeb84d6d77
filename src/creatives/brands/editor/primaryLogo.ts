import { isBrandImageFile, type BrandKit } from '../../document/brand.ts'
import type { ItemEditor } from '../../items/createCreativeItemEditor.ts'
import { fileDetailsStore } from '../../references/fileDetails.ts'
import { setPrimaryLogo } from './brandKitChanges.ts'

const MAX_BYTES = 8 * 1024 * 1024

/**
 * Sets a file as the primary logo of the kit. Returns an error message if the file can't be used.
 */
export async function setPrimaryLogoIfValid(
  editor: ItemEditor<BrandKit>,
  fileId: number,
): Promise<string | null> {
  const isSameKitOpen = editor.createSameItemCheck()
  await fileDetailsStore.reload([fileId])
  const file = fileDetailsStore.getState()[fileId]
  if (!file?.available || !isBrandImageFile(file))
    return 'Use a PNG, JPEG, WebP or simplified SVG as the primary logo. Keep EPS as a source variant.'
  if (file.size > MAX_BYTES) return 'Use a primary logo up to 8 MB.'
  if (isSameKitOpen()) editor.change((kit) => setPrimaryLogo(kit, fileId))
  return null
}
