import type { World } from '../world.ts'

export default function emailTriage(world: World) {
  world.on('GET /api/email-triage/chat-updates', ({ query }) => ({
    thread_id: Number(query.get('thread_id')),
    messages: [],
    after_id: Number(query.get('after_id')),
    active_count: 0,
    has_more: false,
  }))
}
