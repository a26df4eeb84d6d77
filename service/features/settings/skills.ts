import { changed } from '../../assistant/events.ts'
import type { Skill } from '../../assistant/skills.ts'
import memories from './memories.ts'

const skills: Skill[] = [
  {
    example: 'Remember that the yard closes at five',
    hears: /^remember(?: that)?:? (.+)$/i,
    answer({ world, threadId }, value = '') {
      const subject = value.split(' ').slice(0, 3).join('_').replaceAll(/\W/g, '')
      const memory = world.use(memories).add({
        memory_key: `knowledge::${subject}`,
        memory_value: value.charAt(0).toUpperCase() + value.slice(1),
        tags: 'knowledge',
        thread_id: threadId,
      })
      return {
        steps: ['Writing it down…'],
        text: 'I will remember that, for everybody.',
        events: [changed('memory', memory.id)],
      }
    },
  },
]
export default skills
