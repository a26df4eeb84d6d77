import {
  Button,
  HelpPopover,
  HintText,
  List,
  ListOrStatus,
  Row,
  Section,
} from '../../../kit/ui/index.ts'
import { countRulesAndWatches, EntryListToolbar, type EntryListProps } from './EntryListToolbar.tsx'
import type { EmailPreferencesRecord } from './preferences.ts'
import { PriorityWatchDetails } from './PriorityWatchDetails.tsx'
import { PriorityWatchForm } from './PriorityWatchForm.tsx'
import { toWatchDraft, NEW_WATCH } from './watches.ts'
import { ArchiveOrRestoreButton, useEntryActions } from './useEntryActions.tsx'
import { useEntryForm } from './useEntryForm.ts'

interface PriorityWatchesProps extends EntryListProps {
  /** Whether the panel was opened to show this section. The section is then expanded. */
  shouldOpen: boolean
  phone: EmailPreferencesRecord['phone_watch']
}

/** Lists the people and topics that the assistant watches for in emails and calls. */
export function PriorityEmailWatches({
  filteredRulesAndWatches,
  filter,
  onSaved,
  onEditing,
  shouldOpen,
  phone,
}: PriorityWatchesProps) {
  const { status, search } = filter
  const watches = filteredRulesAndWatches.data?.priority_watches ?? []
  const {
    editedEntry: editedWatch,
    openForm,
    closeForm,
  } = useEntryForm({ kind: 'watch', savedEntries: watches.map(toWatchDraft), onEditing })
  const entryActions = useEntryActions({
    kind: 'watch',
    entryLabel: 'Priority watch',
    status,
    onSaved,
  })

  return (
    <Section
      toolGroup="pf"
      icon="view"
      title="Priority Watches"
      hint="Watch a topic across senders, or narrow it to a person, address, domain or phone number."
      count={watches.length}
      // The section expands and scrolls into view for each new number. Once is enough here.
      openSignal={shouldOpen ? 1 : undefined}
      mountOnOpen
    >
      <EntryListToolbar filter={filter}>
        <Button
          size="small"
          icon="add"
          disabled={editedWatch !== null}
          onClick={() => openForm(NEW_WATCH)}
        >
          Add Priority Watch
        </Button>
        {/* On phones, the help is a button here. Otherwise, it's a text below the list. */}
        <HelpPopover title="Priority Watches" mobileOnly>
          {ABOUT}
        </HelpPopover>
      </EntryListToolbar>
      {editedWatch && (
        <PriorityWatchForm
          key={editedWatch.id ?? 'new'}
          initialWatch={editedWatch}
          phone={phone}
          saveAndReload={entryActions.saveAndReload}
          onClose={closeForm}
        />
      )}
      <ListOrStatus
        loadState={filteredRulesAndWatches}
        actionRunner={entryActions.archiveAction}
        count={watches.length}
        totalCount={countRulesAndWatches(filteredRulesAndWatches)}
        empty={{ title: `No ${status} priority watches.` }}
        onClear={search ? () => filter.changeSearch('') : null}
      >
        <List aria-busy={filteredRulesAndWatches.isPreviousData}>
          {watches.map((watch) => (
            <Row
              key={watch.id}
              title={watch.display_name}
              note={<PriorityWatchDetails watch={watch} />}
              actions={
                <>
                  {status === 'active' && (
                    <Button
                      tone="quiet"
                      size="small"
                      disabled={entryActions.archiveAction.busy || editedWatch !== null}
                      onClick={() => openForm(toWatchDraft(watch))}
                    >
                      Edit
                    </Button>
                  )}
                  <ArchiveOrRestoreButton
                    entry={watch}
                    entryName={watch.display_name}
                    entryActions={entryActions}
                  />
                </>
              }
            />
          ))}
        </List>
      </ListOrStatus>
      <HelpPopover desktopOnly>
        <HintText>{ABOUT}</HintText>
      </HelpPopover>
    </Section>
  )
}

const ABOUT =
  'Ask Quorvin to watch for a topic, optionally restricted to a sender and a time limit—for example, “Watch for Apple’s email about our app review today.” Email is checked periodically without turning on automatic replies. Calls must arrive through your Quorvin Phone Agent. Add their phone number or select their Contact, then enable “Watch calls & phone messages”. You can receive an arrival alert and a message summary after the call.'
