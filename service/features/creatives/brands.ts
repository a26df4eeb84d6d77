import { newBrandKit } from '../../../src/creatives/document/brand.ts'
import { extractFileText } from '../../company/extractFileText.ts'
import { refuse, type World } from '../../world/world.ts'
import files from '../files/files.ts'

/**
 * Endpoint that creates a brand kit from a document with brand guidelines. The colors come from the
 * document's text, and the name of the kit from the file name.
 */
export default function brands(world: World): void {
  const storedFiles = world.use(files)
  world.on('POST /api/creatives/brand-import', async ({ json }) => {
    const { content } = storedFiles.get(json<{ file_id: number }>().file_id)
    if (!/\.(pdf|docx?|txt)$/i.test(content.name))
      throw refuse(422, 'Choose a PDF, Word, or text document.')
    const text = await extractFileText(content)
    const colors = [...new Set(text.match(/#[\da-f]{6}\b/gi) ?? [])].slice(0, 12)
    const kit = newBrandKit()
    const name = content.name.replace(/\.\w+$/, '').replace(/[-_]+/g, ' ')
    return {
      success: true,
      brand: { ...kit, name, ...(colors.length > 0 && { colors }) },
      message: 'Here’s a draft based on your guidelines. Review it before you save.',
      coverage: { limitations: ['Logos in the document weren’t imported.'] },
    }
  })
}
