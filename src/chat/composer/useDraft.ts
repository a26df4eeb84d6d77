import { useCallback, useState } from 'react'
import type { ChatStore } from '../engine/contract.ts'

/** The text that is being written. A message that is refused comes back, above what was typed since. */
export function useDraft(chat: ChatStore) {
  const [text, setText] = useState('')
  const takeBack = useCallback((sent: string) => {
    setText((typed) => (typed ? `${sent}\n${typed}` : sent))
  }, [])
  const submit = useCallback(async () => {
    const sent = text.trim()
    if (!sent) return
    setText('')
    const accepted = await chat.send({ text: sent }).accepted
    if (accepted !== true) takeBack(sent)
  }, [chat, text, takeBack])
  return { text, setText, takeBack, submit }
}
