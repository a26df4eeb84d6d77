import { useLoad } from '../../kit/data/index.ts'
import { EmptyState, List, ListOrStatus, NewTabLink, Row } from '../../kit/ui/index.ts'
import { id, list, object, text } from '../../lib/read.ts'
import { titleCaseKey } from '../../lib/text.ts'
import { shellAssetUrl, path } from '../../lib/urls.ts'
import './email.css'
import { requestMailbox } from './mailbox/mailbox.ts'
import { MailboxSection } from './mailbox/MailboxSection.tsx'

const readFiles = list(
  object({
    id,
    original_name: text,
    /** How far the service has processed the file. */
    status: text,
  }),
)

/** Lists the email attachments that the user has saved to a company. Other users can't see them. */
export const CompanyEmailAttachments = ({ companyId }: { companyId: number }) => (
  <MailboxSection
    key={companyId}
    icon="file"
    title="My email attachments"
    hint="Files you saved privately under this company."
  >
    <EmailAttachmentList companyId={companyId} />
  </MailboxSection>
)

function EmailAttachmentList({ companyId }: { companyId: number }) {
  const load = useLoad(['email attachments', companyId], async (signal) => {
    const { files } = await requestMailbox(path`/company/${companyId}/files`, {
      signal,
      read: object({ files: readFiles }),
    })
    return files
  })
  return (
    <ListOrStatus
      loadState={load}
      count={load.data?.length}
      empty={
        <EmptyState
          icon="file"
          title="Keep email files with this company"
          text="In Inbox Triage, save an attachment and choose this company. Files listed here stay private to you."
        />
      }
    >
      <List>
        {load.data?.map(({ id: file, original_name: name, status }) => (
          <Row
            key={file}
            startContent="file"
            title={
              <NewTabLink href={shellAssetUrl(path`/api/files/${file}/preview`)}>{name}</NewTabLink>
            }
            note={titleCaseKey(status)}
          />
        ))}
      </List>
    </ListOrStatus>
  )
}
