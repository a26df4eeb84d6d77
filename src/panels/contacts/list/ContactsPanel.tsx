import { useState } from 'react'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import type { PanelProps } from '../../../kit/panels/index.ts'
import {
  IconButton,
  LoadMoreAtListEnd,
  ListOrStatus,
  VirtualList,
  PanelFrame,
  SecondarySections,
  Section,
  Toolbar,
  ToolHint,
  ToolWelcome,
  useIsPhone,
  useToast,
  useNewRecordToast,
} from '../../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import type { ContactFilters } from '../contacts.ts'
import ExportShare from '../exchange/ExportShare.tsx'
import { ContactImportDialog } from '../exchange/ContactImportDialog.tsx'
import { HINT, WELCOME } from '../intro.ts'
import { ContactFilterBar } from './ContactFilterBar.tsx'
import { ContactRow, StaffRow } from './rows.tsx'
import { useContactList } from './useContactList.ts'
import './contacts.css'

interface ContactsPanelProps extends PanelProps {
  /** Whether the user only has a personal address book. */
  personalOnly: boolean
  onView: (contactId: number) => void
  onEdit: (contactId: number | 'new') => void
  onAsk: (text: string) => void
}

export default function ContactsPanel(props: ContactsPanelProps) {
  const { personalOnly, onView, onEdit, onAsk, ...frame } = props
  const [filters, setFilters] = useState<ContactFilters>({
    scope: personalOnly ? 'mine' : 'all',
    search: '',
    type: '',
  })
  const [isImporting, setImporting] = useState(false)
  const isPhone = useIsPhone()
  const toast = useToast()
  useNewRecordToast('contacts', onView)
  const { scope, search, type } = filters
  const isStaffListOpen = scope === 'staff'
  const { contacts, staff, displayedList, displayedCount, totalCount } = useContactList(filters)
  usePanelAdapter({
    view: scope,
    filters: { search, type },
    loading: displayedList.loading,
    dirty: isImporting,
  })

  const changeFilters = (changes: Partial<ContactFilters>) =>
    setFilters((current) => ({ ...current, ...changes }))
  /**
   * Removes a deleted contact from the list immediately, because reloading all pages takes a while.
   */
  const handleContactDeleted = (id: number) => {
    contacts.setData((current) => ({
      ...current,
      items: current.items.filter((it) => it.id !== id),
    }))
    void contacts.reload()
    toast('Contact deleted.')
  }
  const isFiltered = search !== '' || (type !== '' && !isStaffListOpen)
  const renderExportButton = (label: string, { iconOnly }: { iconOnly: boolean }) =>
    !isStaffListOpen && (
      <ExportShare
        label={label}
        iconOnly={iconOnly}
        filters={{ source: 'contacts', ...filters }}
        onAsk={onAsk}
      />
    )
  const importButton = (
    <IconButton icon="import" label="Import contacts" onClick={() => setImporting(true)} />
  )
  return (
    <PanelFrame
      {...frame}
      className="qv-people"
      scrollKey={JSON.stringify(filters)}
      icon="person"
      title={personalOnly ? 'Contacts' : 'Customers & Contacts'}
      note={
        displayedList.isPreviousData
          ? '…'
          : totalCount !== undefined &&
            formatCountWithNoun(totalCount, isStaffListOpen ? 'team member' : 'contact')
      }
      noteLabel="Contact totals"
      closeLabel="Close"
      actions={
        !isPhone && (
          <>
            {importButton}
            {renderExportButton('Export contacts / copy emails', { iconOnly: true })}
          </>
        )
      }
      addButton={{ label: 'New contact', onClick: () => onEdit('new') }}
      subheader={
        <ContactFilterBar
          filters={filters}
          personalOnly={personalOnly}
          stats={contacts.data?.lastResponse.stats}
          onChange={changeFilters}
        />
      }
    >
      {isPhone && (
        <SecondarySections>
          <Section title="Import, export & help" isCollapsedOnPhone toolGroup="people">
            <Toolbar>
              {importButton}
              {renderExportButton('Export / copy emails', { iconOnly: false })}
            </Toolbar>
            <ToolHint content={HINT} />
          </Section>
        </SecondarySections>
      )}
      <ListOrStatus
        loadState={displayedList}
        count={displayedCount}
        totalCount={totalCount}
        empty={
          scope === 'all' || personalOnly ? (
            <ToolWelcome
              content={WELCOME}
              actions={[
                { label: 'Add a contact', onClick: () => onEdit('new') },
                { label: 'Import contacts', onClick: () => setImporting(true) },
              ]}
            />
          ) : (
            { icon: 'person', title: 'No records match this view.' }
          )
        }
        onClear={isFiltered && (() => changeFilters({ search: '', type: '' }))}
      >
        <VirtualList aria-busy={displayedList.isPreviousData}>
          {isStaffListOpen
            ? staff.data?.map((member) => <StaffRow key={member.id} member={member} />)
            : contacts.items.map((contact) => (
                <ContactRow
                  key={contact.id}
                  contact={contact}
                  personalOnly={personalOnly}
                  onView={onView}
                  onEdit={onEdit}
                  onDeleted={handleContactDeleted}
                />
              ))}
        </VirtualList>
        {!isStaffListOpen && <LoadMoreAtListEnd list={contacts} />}
      </ListOrStatus>
      {isImporting && (
        <ContactImportDialog
          personalOnly={personalOnly}
          onClose={() => setImporting(false)}
          reloadContacts={contacts.reload}
        />
      )}
    </PanelFrame>
  )
}
