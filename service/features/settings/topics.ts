/*
 * Lets the assistant list its memories and forget one of them. The entries of the topic come from
 * `getVisibleMemories`, so a user is only offered what they may see. The act for forgetting looks
 * up the full memory by the entry's id and asks first; the removal waits in the callback of that
 * question.
 */
import type { Turn } from '../../assistant/answer.ts'
import { createResourceChangedEvent } from '../../assistant/events.ts'
import { addYesNoQuestion } from '../../assistant/next.ts'
import type { Topic } from '../../assistant/topics.ts'
import { capitalize } from '../../assistant/words.ts'
import type { World } from '../../world/world.ts'
import session from '../app/session.ts'
import memories, { type Memory } from './memories.ts'

/**
 * Returns a readable title for a memory of the assistant: "policy::Warranty::duration" becomes
 * "Warranty duration".
 */
const getMemoryTitle = ({ memory_key }: Memory) =>
  capitalize(memory_key.split('::').slice(-2).join(' ').replaceAll('_', ' '))

/** Returns the assistant's memories that the signed-in user can see. */
export function getVisibleMemories(world: World): Memory[] {
  const { user, role, canAccessMemory } = world.use(session)
  // Owners see their own memories whatever the audience is. For others, "admin" depends on
  // `canAccessMemory` and not on the role, and an unknown audience stays hidden.
  const canUserSeeMemory = ({ audience, owner_id }: Memory) =>
    owner_id === user.id ||
    audience === 'all' ||
    (audience === 'staff' && role !== 'client') ||
    (audience === 'admin' && canAccessMemory)
  return world.use(memories).all().filter(canUserSeeMemory)
}

export const askToForgetMemory = (_turn: Turn, { id, memory_value }: Memory) =>
  addYesNoQuestion(
    { text: `Here’s what I have:\n\n> ${memory_value}` },
    'Should I forget it?',
    (nextTurn) => {
      // Uses the turn that answers the question, not the one that asked it. The id was captured
      // when the question was asked.
      nextTurn.world.use(memories).remove(id)
      return { text: 'I’ve forgotten it.', events: [createResourceChangedEvent('memory', id)] }
    },
  )

export const topics: readonly Topic[] = [
  {
    called: 'memories',
    pattern: /\b(?:memor(?:y|ies)|remembered)\b/i,
    panel: 'memory_manager',
    example: 'What do you know about Joan Milton?',
    entries: (world) =>
      getVisibleMemories(world).map((memory) => ({
        id: memory.id,
        title: getMemoryTitle(memory),
        is: memory.tags.split(',').map((tag) => tag.trim()),
        changed: memory.updated_at,
        text: memory.memory_value,
      })),
    acts: [
      {
        pattern: /\b(?:forget|delete|remove)\b/i,
        answer: (turn, { id }) => askToForgetMemory(turn, turn.world.use(memories).get(id)),
      },
    ],
  },
]
