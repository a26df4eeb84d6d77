import type { HintContent } from '../../kit/ui/index.ts'

export const HINT: HintContent = {
  tool: 'email-inbox',
  what: 'Summaries of your inboxes. Check Mail reads a limited number of your newest unread messages, or searches for what you specify, and keeps the results in a report until you delete it. The messages themselves are kept only for a while and may be fetched from the mailbox again. When you ask about your email in chat, Quorvin answers from the latest saved report.',
  how: 'Choose an account and press Check Mail. Advanced options apply to that check only. Names, addresses, subjects, dates and folders use the mailbox’s own search; for a topic or description, Quorvin reads the messages. If you fill in several fields, a message has to match all of them. Both read and unread mail is searched unless you choose otherwise, and anything that couldn’t be verified is never shown as a match. Without advanced options, Quorvin checks the folders you chose in My Profile → Communications. Check Mail never sends, moves or deletes mail, or marks it as read. You can stop a review at any time; a request that’s already under way still finishes. Archive and Delete affect only the saved report.',
  ask: '“What needs my attention in the office inbox?”',
}
