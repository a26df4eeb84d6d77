import type { HintContent } from '../../kit/ui/index.ts'

export const HINT: HintContent = {
  tool: 'email-inbox',
  what: 'Reviews of your mailboxes. Check Mail reads a bounded number of the newest unread messages, or looks for what you name, and keeps the findings as a report until you delete it. The messages themselves are kept for a while only, and may be fetched from the mailbox again. Questions in the chat are answered from the latest saved report.',
  how: 'Choose an account and press Check Mail. Advanced options hold for that one check: names, addresses, subjects, dates and folders use the mailbox’s own search, a topic or description needs the messages to be read, and filled fields combine. Read and unread mail is searched unless you choose otherwise, and what could not be verified is never shown as a match. Without them the folders count that you have chosen in My Profile → Communications. Check Mail never sends, moves, deletes or marks mail read. Any review can be stopped, after the request in flight. Archive and Delete concern the saved report alone.',
  ask: '“What needs my attention in the office inbox?”',
}
