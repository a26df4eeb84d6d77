import { dateTimeFromNow } from '../../company/dates.ts'
import { refuse, type World } from '../../world/world.ts'
import session from '../app/session.ts'
import conversations from '../chat/conversations.ts'
import memories from './memories.ts'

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

interface ImportRequest {
  selected: number[]
  extract_memories: boolean
}

interface Thread {
  index: number
  title: string
  message_count: number
  created_at?: string
  already_imported: boolean
}

/**
 * Endpoints for importing conversations from other assistants. Every file results in the same
 * sample conversations. To see special cases, use a file with "large" (2,000 conversations) or
 * "damaged" (an error) in its name.
 */
export default function chatImport(world: World) {
  const { threads: stored, addMessage } = world.use(conversations)
  const imported = new Set([3, 7])
  let lastPreview: { source: string; threads: Thread[] } | null = null

  world.on('POST /api/chat/import/preview', ({ files }) => {
    const [file] = files('file')
    if (!file) throw refuse(422, 'Choose an export first.')
    if (/damaged/i.test(file.name))
      throw refuse(422, 'This export doesn’t contain any conversations.')
    const count = /large/i.test(file.name) ? 2000 : TITLES.length
    const source = /claude|gemini|deepseek/i.exec(file.name)?.[0].toLowerCase() ?? 'chatgpt'
    const threads = Array.from({ length: count }, (_, index) => ({
      index,
      title: TITLES[index] ?? `Conversation ${index + 1}`,
      message_count: 1 + ((index * 7) % 23),
      ...(index !== 5 && { created_at: dateTimeFromNow(-3 * index - 20) }),
      already_imported: imported.has(index),
    }))
    lastPreview = { source, threads }
    return lastPreview
  })

  world.on('POST /api/chat/import', ({ json }) => {
    const { selected = [], extract_memories: extracts } = json<ImportRequest>()
    if (!lastPreview) throw refuse(409, 'The export no longer exists. Please upload it again.')
    const { source, threads } = lastPreview
    const chosen = threads.filter(({ index }) => selected.includes(index) && !imported.has(index))
    for (const { index, title, created_at } of chosen) {
      imported.add(index)
      const name = title || 'Untitled'
      const { id } = stored.add({ title: name, source })
      const at = created_at && { created_at }
      addMessage(id, {
        role: 'user',
        message: `${title || 'Hello'}: what would you suggest?`,
        ...at,
      })
      addMessage(id, {
        role: 'assistant',
        message: 'Start with what matters most to you, and keep it short. Should I write a draft?',
        ...at,
      })
      if (extracts)
        world.use(memories).add({
          memory_key: `conversation::${name.replaceAll(/\W+/g, '_')}`,
          memory_value: `You asked for suggestions about “${name}”.`,
          audience: 'private',
          tags: 'import',
          owner_id: world.use(session).user.id,
          thread_id: id,
        })
    }
    const { length: count } = chosen
    const countText = count === 1 ? '1 conversation is' : `${count} conversations are`
    return { success: true, message: `${countText} now in your menu.` }
  })
}
