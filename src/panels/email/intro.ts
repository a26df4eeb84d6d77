import type { HintContent } from '../../kit/ui/index.ts'

export const HINT: HintContent = {
  tool: 'email-inbox',
  what: 'Summaries of your inboxes. Check Mail reviews a limited number of your most recent unread messages, or searches for what you specify, and saves the results in a report until you delete it. The messages themselves are stored only temporarily and may be downloaded from your mailbox again. When you ask about your email in chat, Quorvin answers from the latest saved report.',
  how: 'Choose an account, then select Check Mail. Advanced options apply only to that check. For names, addresses, subjects, dates, and folders, Quorvin uses your mailbox’s own search. For a topic or description, it reads the messages. If you fill in several fields, a message has to match all of them. Searches include read and unread mail unless you choose otherwise, and anything Quorvin couldn’t verify is never shown as a match. Without advanced options, Quorvin checks the folders you chose in My Profile → Communications. Check Mail never sends, moves, or deletes mail, or marks it as read. You can stop a review at any time, but a request already in progress will still finish. Archive and Delete affect only the saved report.',
  ask: '“What needs my attention in the office inbox?”',
}
