import { definePanel } from '../../kit/panels/index.ts'
import type { EmailInboxPanelProps } from './EmailInboxPanel.tsx'

export const emailInbox = definePanel<
  'email_inbox',
  EmailInboxPanelProps,
  Pick<EmailInboxPanelProps, 'threadId'>
>({
  id: 'email_inbox',
  load: () => import('./EmailInboxPanel.tsx'),
  defaultTarget: { runUuid: null },
  selectAppFacts: ({ threadId }) => ({ threadId }),
  props: (host, { runUuid }, { threadId }) => ({ host, runUuid, threadId }),
  leaveQuestion: 'Discard unsaved Email Inbox changes?',
})
