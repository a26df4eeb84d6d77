import { emitResourceChanged } from '../../../kit/context/index.ts'
import { isNoRefusal } from '../../../lib/http.ts'
import { fieldsOf, idOf, textOf } from '../../../lib/read.ts'
import { path } from '../../../lib/urls.ts'
import type { VideoStudioCore } from './createVideoStudio.ts'

/** "Save brief export to My Files". */
export async function exportBrief(studio: VideoStudioCore): Promise<void> {
  const { saved, dirty } = studio.brief.store.getState()
  if (!saved || dirty) return
  await studio.act(async (isSame) => {
    studio.set({ exported: null })
    const { file, message } = await studio.once({
      path: path`workspace/${saved.id}/export`,
      body: { expected_revision: saved.revision },
      accept: isNoRefusal,
      read: readExport,
    })
    if (isSame()) studio.set({ exported: file })
    studio.tell(message, 'success')
    emitResourceChanged(['files'])
  })
}

function readExport(answer: object) {
  const { success, file_id, message } = fieldsOf(answer)
  const file = idOf(file_id)
  if (success !== true || !file)
    throw new Error(textOf(message) || 'No saved brief export was verified.')
  return { file, message: textOf(message) || 'The brief is in My Files.' }
}
