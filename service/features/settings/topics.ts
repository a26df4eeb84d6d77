import type { Turn } from '../../assistant/answer.ts'
import { changed } from '../../assistant/events.ts'
import { offer } from '../../assistant/next.ts'
import type { Topic } from '../../assistant/topics.ts'
import { capitalized } from '../../assistant/words.ts'
import type { World } from '../../world/world.ts'
import session from '../app/session.ts'
import memories, { type Memory } from './memories.ts'

/** "policy::Warranty::duration" becomes "Warranty duration". */
const titleOf = ({ memory_key }: Memory) =>
  capitalized(memory_key.split('::').slice(-2).join(' ').replaceAll('_', ' '))

/** The memories that the signed-in user can see. */
export function memoriesOf(world: World): Memory[] {
  const { user, role, canAccessMemory } = world.use(session)
  const mayKnow = ({ audience, owner_id }: Memory) =>
    owner_id === user.id ||
    audience === 'all' ||
    (audience === 'staff' && role !== 'client') ||
    (audience === 'admin' && canAccessMemory)
  return world.use(memories).all().filter(mayKnow)
}

export const forget = (_turn: Turn, { id, memory_value }: Memory) =>
  offer({ text: `Here’s what I have:\n\n> ${memory_value}` }, 'Should I forget it?', (later) => {
    later.world.use(memories).remove(id)
    return { text: 'It’s forgotten.', events: [changed('memory', id)] }
  })

export const topics: readonly Topic[] = [
  {
    called: 'memories',
    pattern: /\b(?:memor(?:y|ies)|remembered)\b/i,
    panel: 'memory_manager',
    example: 'What do you know about Joan Milton?',
    entries: (world) =>
      memoriesOf(world).map((memory) => ({
        id: memory.id,
        title: titleOf(memory),
        is: memory.tags.split(',').map((tag) => tag.trim()),
        changed: memory.updated_at,
        text: memory.memory_value,
      })),
    acts: [
      {
        pattern: /\b(?:forget|delete|remove)\b/i,
        answer: (turn, { id }) => forget(turn, turn.world.use(memories).get(id)),
      },
    ],
  },
]
