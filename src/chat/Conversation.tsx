import { Composer } from './composer/Composer.tsx'
import { MessageList } from './messages/MessageList.tsx'
import './conversation.css'

/** The messages, and the place to write below them. Fills a column. */
export function Conversation() {
  return (
    <>
      <MessageList />
      <Composer />
    </>
  )
}
