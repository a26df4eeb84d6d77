import { refuse, type World } from '../../world/world.ts'

/** Filler words that don't change the meaning of a request. */
const FILLER_WORDS = /\b(?:um+|uh+|basically|actually|just|kind of|sort of|like,)\s+/gi

/** Endpoint that rewrites the user's text as a clearer request to the assistant. */
export default function promptBuilder(world: World) {
  world.on('POST /api/chat/prompt-builder', ({ json }) => {
    const { text } = json<{ text: string }>()
    if (typeof text !== 'string' || !text.trim()) throw refuse(422, 'Write something first.')
    const plain = text.replace(FILLER_WORDS, '').replace(/\s+/g, ' ').trim()
    const sentence = plain.charAt(0).toUpperCase() + plain.slice(1)
    const clear = /[.!?]$/.test(sentence) ? sentence : `${sentence}.`
    return { text: clear, changed: clear !== text }
  })
}
