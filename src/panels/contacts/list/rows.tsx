import { Badge, InlineConfirmation, RecordActions, Row, useIsPhone } from '../../../kit/ui/index.ts'
import { titleCaseKey } from '../../../lib/text.ts'
import {
  getAccessLabel,
  contactName,
  getContactDisplayName,
  getEmailPhoneAndCompany,
  deleteContact,
  type ListedContact,
  type StaffMember,
} from '../contacts.ts'
import { DetailLine } from '../DetailLine.tsx'

interface ContactRowProps {
  contact: ListedContact
  personalOnly: boolean
  onView: (contactId: number) => void
  onEdit: (contactId: number) => void
  onDeleted: (contactId: number) => void
}

export function ContactRow(props: ContactRowProps) {
  const { contact, personalOnly, onView, onEdit, onDeleted } = props
  const { id, type, visibility, owner_name, can_edit } = contact
  /** For the labels of buttons, such as "Edit Ada Smith" or, without a name, "Edit contact". */
  const name = contactName(contact) || 'contact'
  const hasOtherOwner =
    visibility === 'personal' && owner_name && contact.access_relationship !== 'owner'
  const isPhone = useIsPhone()
  const details = getEmailPhoneAndCompany(contact)
  const access = !personalOnly && getAccessLabel(contact)
  const kind = titleCaseKey(type)
  const contactBadges = (
    <span className="qv-contact-badges">
      {hasOtherOwner && <Badge>Owned by {owner_name}</Badge>}
      {kind && kind !== access && <Badge>{kind}</Badge>}
      {access && <Badge>{access}</Badge>}
    </span>
  )
  return (
    <Row
      className="qv-contact-person"
      title={getContactDisplayName(contact)}
      // On phones, the badges are below the details, because the end of the row is needed for
      // buttons.
      note={
        isPhone ? (
          <>
            {details.length > 0 && <DetailLine details={details} />}
            {contactBadges}
          </>
        ) : (
          details.join(' · ')
        )
      }
      endContent={!isPhone && contactBadges}
      onOpen={() => onView(id)}
      actions={
        <InlineConfirmation
          question="Delete this contact?"
          confirmLabel="Confirm delete"
          recordName={name}
          hidesRow
          onConfirm={async () => {
            await deleteContact(id)
            onDeleted(id)
          }}
          trigger={({ onClick: askForConfirmation, ref }) => (
            <RecordActions
              name={name}
              actions={[
                !isPhone && { icon: 'view', label: `View ${name}`, onSelect: () => onView(id) },
                can_edit && {
                  icon: 'edit',
                  label: `Edit ${name}`,
                  title: 'Edit contact',
                  onSelect: () => onEdit(id),
                },
                can_edit && {
                  icon: 'delete',
                  label: `Delete ${name}`,
                  title: 'Delete contact',
                  tone: 'danger',
                  onSelect: askForConfirmation,
                  ref,
                },
              ]}
            />
          )}
        />
      }
    />
  )
}

/** A team member in the list of contacts. Their record can't be edited here. */
export const StaffRow = ({ member }: { member: StaffMember }) => (
  <Row
    title={member.display_name}
    note={
      <>
        {[member.title, member.company].filter(Boolean).join(' · ')}
        <br />
        {[member.email, member.work_phone].filter(Boolean).join(' · ') ||
          'No work contact details on file.'}
      </>
    }
    endContent={member.role && <Badge>{titleCaseKey(member.role)}</Badge>}
  />
)
