/*
 * Makes conversations and folders available to the assistant as topics with searchable entries.
 * Both start from the conversations the current user can read, so titles and text from other
 * conversations stay out of the answers.
 */
import type { Topic } from '../../assistant/topics.ts'
import { NOTICE } from './notice.ts'
import conversations from './conversations.ts'
import folders from './folders.ts'

/**
 * Only the last 40 messages of a conversation are searched, because some conversations have a
 * thousand.
 */
const NEWEST = -40

export const CONVERSATIONS: Topic = {
  called: 'conversations',
  pattern: /\b(?:conversations?|chats|talk(?:ed|ing)? about|last time|discuss(?:ed|ing))\b/i,
  entries(world) {
    const { getReadableThreads, getMessages } = world.use(conversations)
    return getReadableThreads().flatMap(({ id, title, updated_at }) => {
      const newestMessages = getMessages(id).slice(NEWEST)
      // Filters after the cut, so user messages and notices use up some of the 40 places.
      const answers = newestMessages.filter(
        ({ role, message }) => role === 'assistant' && message !== NOTICE,
      )
      // flatMap drops an empty array, so a conversation without answers gets no entry.
      if (answers.length === 0) return []
      // The text starts with the newest answer.
      return {
        id,
        title,
        changed: updated_at,
        text: answers
          .toReversed()
          .map(({ message }) => message)
          .join('\n\n'),
        link: `/v2/chat?thread=${id}`,
      }
    })
  },
}

const FOLDERS: Topic = {
  called: 'folders',
  pattern: /\b(?:conversation )?folders?\b/i,
  entries(world) {
    const threads = world.use(conversations).getReadableThreads()
    return world
      .use(folders)
      .all()
      .map(({ id, folder_name }) => {
        // A folder whose conversations the user can't read is shown as "empty".
        const titles = threads.filter((it) => it.folder_id === id).map(({ title }) => title)
        return {
          id,
          title: folder_name,
          facts: { Conversations: titles.join(', ') || 'empty' },
        }
      })
  },
}

export const topics: readonly Topic[] = [FOLDERS, CONVERSATIONS]
