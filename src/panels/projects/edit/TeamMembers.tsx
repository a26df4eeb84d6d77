import { memo } from 'react'
import { useStableCallback } from '../../../kit/data/index.ts'
import { Badge, Button, CheckboxField, FieldGroup, HintText } from '../../../kit/ui/index.ts'
import { titleCaseKey } from '../../../lib/text.ts'
import { getSelectableClients, isStaffUser, type ProjectUser } from './draft.ts'
import './team-members.css'

interface TeamMembersProps {
  users: readonly ProjectUser[]
  companyId: number | null
  leadId: number | null
  isNew: boolean
  members: readonly number[]
  /** Called with the ids of the selected members. Pass the same function on every render. */
  onChange: (members: number[]) => void
}

/**
 * Lets the user select who works on a project. It's memoized, so that typing in another field
 * doesn't re-render it.
 */
export const TeamMembers = memo(function TeamMembers(props: TeamMembersProps) {
  const { users, companyId, leadId, isNew, members, onChange } = props
  const staff = users.filter(isStaffUser)
  const clients = getSelectableClients(users, companyId)
  const selectedIds = new Set(members)
  const toggleMember = useStableCallback((id: number) =>
    onChange(selectedIds.has(id) ? members.filter((other) => other !== id) : [...members, id]),
  )
  const renderMemberCheckboxes = (group: readonly ProjectUser[]) =>
    group.map((user) => (
      <Member
        key={user.id}
        user={user}
        isLead={user.id === leadId}
        isSelected={selectedIds.has(user.id)}
        onToggle={toggleMember}
      />
    ))
  return (
    <>
      <HintText>
        Users assigned here will see this project in their left navigation.
        {isNew && ' You (creator) will be auto-assigned as project lead.'}
      </HintText>
      <div className="qv-project-people">
        <FieldGroup label="Staff & Admins">
          {staff.length > 0 ? (
            renderMemberCheckboxes(staff)
          ) : (
            <p>No staff or admins in this account.</p>
          )}
        </FieldGroup>
        <FieldGroup
          label={companyId === null ? 'Clients' : 'Clients (filtered to selected company)'}
        >
          {clients.length > 0 ? (
            <>
              <HintText>Members can see the project’s conversations and files.</HintText>
              {renderMemberCheckboxes(clients)}
            </>
          ) : (
            <p>- No clients in this {companyId === null ? 'account' : 'company'} -</p>
          )}
        </FieldGroup>
      </div>
      <div className="qv-project-choose">
        <Button size="small" onClick={() => onChange([])}>
          Clear All
        </Button>
        <Button size="small" onClick={() => onChange([...staff, ...clients].map(({ id }) => id))}>
          Select All Visible
        </Button>
      </div>
    </>
  )
})

interface MemberProps {
  user: ProjectUser
  isLead: boolean
  isSelected: boolean
  onToggle: (id: number) => void
}

const Member = memo(function Member({ user, isLead, isSelected, onToggle }: MemberProps) {
  return (
    <CheckboxField
      className="qv-project-member"
      assistantFieldName={`member.${user.id}`}
      label={
        <>
          {user.name} <small>{titleCaseKey(user.role)}</small>
          {isLead && <Badge tone="accent">LEAD</Badge>}
        </>
      }
      value={isSelected}
      onChange={() => onToggle(user.id)}
    />
  )
})
