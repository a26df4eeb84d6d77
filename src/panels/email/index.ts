import { lazyComponent } from '../../kit/ui/index.ts'

export { AddEmailAccount } from './accounts/AddEmailAccount.tsx'
export { ImapAccountForm } from './accounts/ImapAccountForm.tsx'
export { ReviewFoldersPicker } from './accounts/ReviewFoldersPicker.tsx'
export { CompanyEmailAttachments } from './CompanyEmailAttachments.tsx'
export { MailboxSection } from './mailbox/MailboxSection.tsx'
export { EmailPreferences } from './preferences/EmailPreferences.tsx'

/**
 * Settings of one connected mailbox, and what the assistant has done there:
 * `<MailboxManager key={uuid} connectionUuid={uuid} />`.
 */
export const MailboxManager = lazyComponent(
  () => import('./mailbox/MailboxManager.tsx'),
  () => null,
)
