import { useMemo } from 'react'
import { useSession } from '../../../kit/data/index.ts'
import { personaName } from '../../../lib/session.ts'
import { useChat } from '../../useChat.tsx'
import { newsOf } from './newsOf.ts'

/** What a listener hears once an answer is there. */
export default function AnswerNews() {
  const persona = useSession(personaName)
  const last = useChat(({ isSending, messages }) => (isSending ? undefined : messages.at(-1)))
  return useMemo(() => newsOf(last, persona), [last, persona])
}
