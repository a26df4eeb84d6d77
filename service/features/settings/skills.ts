/*
 * Lets users save notes and drop them through chat. Saving adds a memory at once and reports the
 * change as an event. Forgetting only finds a matching visible memory and hands it to a shared
 * helper, which supplies the reply.
 */
import { createResourceChangedEvent } from '../../assistant/events.ts'
import type { Skill } from '../../assistant/skills.ts'
import { createWordMatcher, getKeywords } from '../../assistant/words.ts'
import memories from './memories.ts'
import { askToForgetMemory, getVisibleMemories } from './topics.ts'

const skills: Skill[] = [
  {
    example: 'Remember that the yard closes at five',
    pattern: /^remember(?: that)?:? (.+)$/i,
    answer({ world, threadId }, value = '') {
      // "the yard closes at five" becomes "the_yard_closes". Punctuation is removed after joining,
      // and the underscores survive because \W doesn't match them.
      const subject = value.split(' ').slice(0, 3).join('_').replaceAll(/\W/g, '')
      const memory = world.use(memories).add({
        memory_key: `knowledge::${subject}`,
        memory_value: value.charAt(0).toUpperCase() + value.slice(1),
        tags: 'knowledge',
        thread_id: threadId,
      })
      return {
        steps: ['Saving it to memory…'],
        text: 'I’ll remember that for everyone in your company.',
        events: [createResourceChangedEvent('memory', memory.id)],
      }
    },
  },
  {
    example: 'Forget that the yard closes at five',
    pattern: /^(?:forget(?: that)?|that is no longer true):? (.+)$/i,
    answer(turn, value = '') {
      const words = getKeywords(value)
      const existing = getVisibleMemories(turn.world).find(({ memory_value }) =>
        words.every(createWordMatcher(memory_value)),
      )
      // `every` is true for an empty list, so without the length check a text with no keywords
      // would match the first memory.
      return existing && words.length > 0
        ? askToForgetMemory(turn, existing)
        : { text: `I don’t have any notes about “${value}”.` }
    },
  },
]
export default skills
