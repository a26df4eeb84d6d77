import { daysFromNow } from '../../company/dates.ts'
import { refuse, type World } from '../../world/world.ts'
import conversations from '../chat/conversations.ts'

const TITLES = [
  'Names for the new van',
  'Letter to the insurance adjuster',
  'How steep is a 6/12 roof?',
  'Winter checklist for gutters',
  'Toolbox talk about ladders',
  'Reply to a two-star review',
  'Holiday closing notice',
  'Slate or asphalt for Dunmore Hill',
  'Interview questions for a roofer',
  'Summary of the storm season',
  'Birthday speech for Tom',
  '',
]

interface Thread {
  index: number
  title: string
  message_count: number
  created_at?: string
  already_imported: boolean
}

/**
 * Exports of other assistants. Any of them holds these conversations; one whose name says "large"
 * has 2,000, and one that says "damaged" can't be read.
 */
export default function chatImport(world: World) {
  const { threads: stored, say } = world.use(conversations)
  const imported = new Set([3, 7])
  let last: { source: string; threads: Thread[] } | null = null

  world.on('POST /api/chat/import/preview', ({ files }) => {
    const [file] = files('file')
    if (!file) throw refuse(422, 'Choose an export first.')
    if (/damaged/i.test(file.name)) throw refuse(422, 'This export holds no conversations.')
    const count = /large/i.test(file.name) ? 2000 : TITLES.length
    const source = /claude|gemini|deepseek/i.exec(file.name)?.[0].toLowerCase() ?? 'chatgpt'
    const threads = Array.from({ length: count }, (_, index) => ({
      index,
      title: TITLES[index] ?? `Conversation ${index + 1}`,
      message_count: 1 + ((index * 7) % 23),
      ...(index !== 5 && { created_at: daysFromNow(-3 * index - 20) }),
      already_imported: imported.has(index),
    }))
    last = { source, threads }
    return last
  })

  world.on('POST /api/chat/import', ({ json }) => {
    const { selected = [] } = json<{ selected: number[] }>()
    if (!last) throw refuse(409, 'The export is gone. Please upload it again.')
    const { source, threads } = last
    const chosen = threads.filter(({ index }) => selected.includes(index) && !imported.has(index))
    for (const { index, title, created_at } of chosen) {
      imported.add(index)
      const { id } = stored.add({ title: title || 'Untitled', source })
      say(id, {
        role: 'user',
        message: `${title || 'Hello'}: what would you suggest?`,
        ...(created_at && { created_at }),
      })
    }
    return { success: true, message: `${chosen.length} conversations are in your menu now.` }
  })
}
