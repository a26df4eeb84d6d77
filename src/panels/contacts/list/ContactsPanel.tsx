import { useState } from 'react'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import { bindFields, useLoad, usePagedList } from '../../../kit/data/index.ts'
import type { PanelProps } from '../../../kit/panels/index.ts'
import {
  HelpTrigger,
  IconButton,
  LoadMoreAtListEnd,
  ListStatusMessages,
  VirtualList,
  PanelFrame,
  PanelTabs,
  SecondarySections,
  SearchField,
  Section,
  Select,
  Toolbar,
  ToolHint,
  ToolWelcome,
  useIsPhone,
  useToast,
  useNewRecordToast,
} from '../../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import {
  CONTACT_SCOPES,
  CONTACT_TYPE_FILTERS,
  loadContacts,
  loadStaff,
  type ContactFilters,
} from '../contacts.ts'
import ExportShare from '../exchange/ExportShare.tsx'
import { ContactImportDialog } from '../exchange/ContactImportDialog.tsx'
import { HINT, WELCOME } from '../intro.ts'
import { ContactRow, StaffRow } from './rows.tsx'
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
  const isStaff = scope === 'staff'
  const contacts = usePagedList(
    ['contacts', filters],
    (page, signal) => loadContacts(filters, page, signal),
    { enabled: !isStaff, keepPreviousData: true, reloadOn: ['contacts'] },
  )
  const staff = useLoad(['staff', search], (signal) => loadStaff(search, signal), {
    enabled: isStaff,
    keepPreviousData: true,
    reloadOn: ['contacts'],
  })
  const list = isStaff ? staff : contacts
  // While another tab is loading, hide the contacts of the previous one: they would still be
  // clickable, and move when the response arrives. During a search, they stay visible.
  const [loadedScope, setLoadedScope] = useState(scope)
  const isLoadingTab = loadedScope !== scope
  if (isLoadingTab && list.data && !list.isPreviousData) setLoadedScope(scope)
  usePanelAdapter({
    view: scope,
    filters: { search, type },
    loading: list.loading,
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
  const { total, stats } = contacts.data?.lastResponse ?? {}
  const totalCount = isStaff ? staff.data?.length : total
  const loadedCount = isStaff ? staff.data?.length : contacts.items.length
  const isFiltered = search !== '' || (type !== '' && !isStaff)
  const renderExportButton = (label: string, iconOnly: boolean) =>
    !isStaff && (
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
  const field = bindFields(filters, changeFilters)
  const typeFilter = !isStaff && (
    <Select aria-label="Contact type" options={CONTACT_TYPE_FILTERS} {...field('type')} />
  )
  return (
    <PanelFrame
      {...frame}
      className="qv-people"
      scrollKey={JSON.stringify(filters)}
      icon="person"
      title={personalOnly ? 'Contacts' : 'Customers & Contacts'}
      note={
        list.isPreviousData
          ? '…'
          : totalCount !== undefined &&
            formatCountWithNoun(totalCount, isStaff ? 'team member' : 'contact')
      }
      noteLabel="Contact totals"
      closeLabel="Close"
      actions={
        !isPhone && (
          <>
            {importButton}
            {renderExportButton('Export contacts / copy emails', true)}
          </>
        )
      }
      addButton={{ label: 'New contact', onClick: () => onEdit('new') }}
      subheader={
        <div className="qv-people-search">
          {!personalOnly && (
            <PanelTabs
              label="Contact view"
              {...field('scope')}
              options={CONTACT_SCOPES.map(({ count: name, ...option }) => ({
                ...option,
                count: name ? (stats?.[name] ?? null) : undefined,
              }))}
            />
          )}
          {isPhone && typeFilter}
          <Toolbar>
            <SearchField
              label="Search contacts"
              placeholder={
                isStaff
                  ? 'Search staff name, work email, company...'
                  : 'Search name, email, company, phone...'
              }
              assistantFieldName="searchInput"
              debounceMs={350}
              value={search}
              onChange={(text) => changeFilters({ search: text.trim() })}
            />
            {!isPhone && typeFilter}
            {!isPhone && (
              <HelpTrigger title="How does this work?">
                <ToolHint content={HINT} embedded />
              </HelpTrigger>
            )}
          </Toolbar>
        </div>
      }
    >
      {isPhone && (
        <SecondarySections>
          <Section title="Import, export & help" isCollapsedOnPhone toolGroup="people">
            <Toolbar>
              {importButton}
              {renderExportButton('Export / copy emails', false)}
            </Toolbar>
            <ToolHint content={HINT} />
          </Section>
        </SecondarySections>
      )}
      <ListStatusMessages
        loadState={list}
        count={isLoadingTab ? undefined : loadedCount}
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
        <VirtualList aria-busy={list.isPreviousData}>
          {isStaff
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
        {!isStaff && <LoadMoreAtListEnd list={contacts} />}
      </ListStatusMessages>
      {isImporting && (
        <ContactImportDialog
          personalOnly={personalOnly}
          onClose={() => setImporting(false)}
          onSaved={contacts.reload}
        />
      )}
    </PanelFrame>
  )
}
