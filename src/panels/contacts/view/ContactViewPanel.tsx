import { useState } from 'react'
import { emitResourceChanged, usePanelAdapter } from '../../../kit/context/index.ts'
import { useLoadRecord } from '../../../kit/data/index.ts'
import type { PanelProps } from '../../../kit/panels/index.ts'
import {
  Badge,
  Button,
  InlineConfirmation,
  IconButton,
  PanelFrame,
  RecordOrStatus,
  Section,
  Toolbar,
  useIsPhone,
  useOpenDialogState,
} from '../../../kit/ui/index.ts'
import { displayNameOrNotAvailable } from '../../../lib/names.ts'
import PersonAlertPreference from '../alerts/PersonAlertPreference.tsx'
import {
  getAccessLabel,
  deleteContact,
  loadContact,
  type Contact,
  type ContactDetail,
} from '../contacts.ts'
import { ContactDetails } from './ContactDetails.tsx'
import { MergeContactsDialog } from './MergeContactsDialog.tsx'
import { ContactSharingDialog } from './ContactSharingDialog.tsx'
import './contact-view.css'

interface ContactViewPanelProps extends PanelProps {
  contactId: number | null
  personalOnly: boolean
  onEdit: (contactId: number) => void
  /** Called when the contact was deleted or merged. */
  onRemoved: () => void
  onLead?: (leadId: number) => void
  onList?: (listId: number) => void
}

/** Read-only view of a contact. */
export default function ContactViewPanel(props: ContactViewPanelProps) {
  const { contactId, personalOnly, onEdit, onRemoved, onLead, onList, ...frame } = props
  const [dialog, setDialog, closeDialog] = useOpenDialogState<'share' | 'merge'>()
  const [isConfirmingDeletion, setConfirmingDeletion] = useState(false)
  const isPhone = useIsPhone()
  const load = useLoadRecord(
    ['contact', contactId],
    (signal) => loadContact(contactId ?? 0, signal),
    {
      enabled: contactId !== null,
      keepPreviousData: true,
      reloadOn: ['contacts'],
    },
  )
  usePanelAdapter({
    view: 'detail',
    selected: { contact_id: contactId },
    loading: load.loading,
    dirty: dialog !== null || isConfirmingDeletion,
  })

  const handleContactRemoved = () => {
    emitResourceChanged(['contacts'])
    onRemoved()
  }
  const detail = load.data
  const contact = detail?.contact
  const name = contact
    ? displayNameOrNotAvailable(contact.first_name, contact.last_name)
    : 'Contact'
  const editButton = detail?.can_edit && contact && (
    <IconButton icon="edit" label="Edit" onClick={() => onEdit(contact.id)} />
  )
  const actions = detail && contact && (
    <>
      {!personalOnly && detail.can_manage_access && contact.visibility === 'personal' && (
        <Button size="small" onClick={() => setDialog('share')}>
          Share
        </Button>
      )}
      {detail.can_edit && (
        <>
          <Button size="small" onClick={() => setDialog('merge')}>
            Merge
          </Button>
          {!isPhone && editButton}
          <InlineConfirmation
            question="Delete this contact?"
            confirmLabel="Confirm Delete"
            recordName={name}
            onOpenChange={setConfirmingDeletion}
            onConfirm={async () => {
              await deleteContact(contact.id)
              handleContactRemoved()
            }}
            trigger={(button) => <IconButton icon="delete" label="Delete" {...button} />}
          />
        </>
      )}
    </>
  )
  return (
    <PanelFrame
      {...frame}
      className="qv-people"
      label="Contact"
      icon="person"
      title={name}
      note={contact && formatJobTitleAndCompany(contact)}
      noteLabel="Panel details"
      closeLabel="Close"
      actions={isPhone ? editButton : actions}
    >
      {contactId !== null && (
        <RecordOrStatus loadState={load}>
          {(loadedDetail) => (
            <>
              {isPhone && (loadedDetail.can_edit || loadedDetail.can_manage_access) && (
                <Section title="Contact actions" isCollapsedOnPhone toolGroup="people">
                  <Toolbar>{actions}</Toolbar>
                </Section>
              )}
              <ContactBadges {...loadedDetail} />
              <PersonAlertPreference key={contactId} type="contact" id={contactId} name={name} />
              <ContactDetails
                detail={loadedDetail}
                personalOnly={personalOnly}
                onLead={onLead}
                onList={onList}
              />
            </>
          )}
        </RecordOrStatus>
      )}
      {contact && dialog === 'share' && (
        <ContactSharingDialog contactId={contact.id} name={name} onClose={closeDialog} />
      )}
      {contact && dialog === 'merge' && (
        <MergeContactsDialog
          survivor={contact}
          survivorName={name}
          onClose={closeDialog}
          onMerged={handleContactRemoved}
        />
      )}
    </PanelFrame>
  )
}

const formatJobTitleAndCompany = ({ job_title, company }: Contact) =>
  job_title && [job_title, company].filter(Boolean).join(' at ')

function ContactBadges({ contact }: ContactDetail) {
  const { type, status, source, visibility } = contact
  const access = getAccessLabel(contact)
  const isActive = status === 'active'
  return (
    <Toolbar>
      {type && <Badge>{type.charAt(0).toUpperCase() + type.slice(1)}</Badge>}
      {status && (
        <Badge tone={isActive ? 'success' : 'neutral'}>
          {isActive ? 'Active' : status === 'inactive' ? 'Inactive' : 'Deleted'}
        </Badge>
      )}
      <Badge tone={visibility === 'company' ? 'accent' : 'warning'}>
        {access === 'Shared with me' ? access : `${access} access`}
      </Badge>
      {source && source !== 'manual' && <Badge>Source: {source}</Badge>}
    </Toolbar>
  )
}
