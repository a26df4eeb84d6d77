/*
 * Serves a table of folders, while the link between the two sides is stored on the conversation as
 * its `folder_id`. Counts and listings are therefore worked out from the readable conversations on
 * each request. During setup, the sample folders are added and filled by title, which needs the
 * conversations to be there already.
 */
import type { ChatFolder } from '../../../src/chat/engine/records.ts'
import { refuse, type World } from '../../world/world.ts'
import conversations from './conversations.ts'

/** Endpoints for the folders that users sort their conversations into. */
export default function folders(world: World) {
  const { threads, getReadableThreads } = world.use(conversations)
  const table = world.table<ChatFolder>({ item: 'folder' })
  const getFolderThreads = (folder: ChatFolder) =>
    getReadableThreads().filter((thread) => thread.folder_id === folder.id)

  world.on('GET /api/folders', () => ({
    folders: table
      .all()
      .map((folder) => ({ ...folder, thread_count: getFolderThreads(folder).length })),
  }))
  world.on('POST /api/folders', ({ json }) => {
    const folder_name = json<{ name: string }>().name?.trim()
    if (!folder_name) throw refuse(422, 'Give the folder a name.')
    return { success: true, folder: table.add({ folder_name }) }
  })
  world.on('GET /api/folders/:id/threads', ({ params }) => {
    const folder = table.get(params.id)
    return { folder, threads: getFolderThreads(folder) }
  })
  world.on('DELETE /api/folders/:id', ({ params }) => {
    // Takes the conversations out before the folder goes, so that they don't keep the id of a
    // removed folder.
    for (const { id } of getFolderThreads(table.get(params.id)))
      threads.change(id, { folder_id: null })
    table.remove(params.id)
  })

  for (const [folder_name, titles] of Object.entries(SAMPLE)) {
    const folder_id = table.add({ folder_name }).id
    // Titles must match in full, including case. An empty list, as for 'Old jobs', leaves the
    // folder empty.
    const threadsInFolder = threads.all().filter((thread) => titles.includes(thread.title))
    for (const { id } of threadsInFolder) threads.change(id, { folder_id })
  }
  return table
}

/** The sample folders, with the titles of the conversations in them. */
const SAMPLE: Record<string, string[]> = {
  'Quotes and prices': ['Open quotes this week', 'Shingle prices compared'],
  Marketing: ['Reply to a two-star review', 'Winter maintenance newsletter'],
  'Old jobs': [],
}
