/*
 * Puts together the workbench panel of one conversation. `useWorkbench` supplies the state and the
 * methods that change it; the saved record and the live entries from the chat are then sorted into
 * sections, which the components below render. Rows and buttons send their changes back through
 * `workbench`, and the new state flows down again. A record that has loaded stays on screen next
 * to an error, and the skeleton only shows while there is neither.
 */
import { Brain } from 'lucide-react'
import { useMemo } from 'react'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import type { IconChoice } from '../../../kit/icons/index.ts'
import { rowFocusProps, Notice, PlainList, Section, Skeleton } from '../../../kit/ui/index.ts'
import { useSession } from '../../../kit/data/index.ts'
import { personaName } from '../../../lib/session.ts'
import { ConnectedResources } from './ConnectedResources.tsx'
import type { WorkbenchState } from './createWorkbenchStore.ts'
import { getWorkbenchSections } from './getWorkbenchSections.ts'
import { workbenchEntryKey } from './mergeEntries.ts'
import { workbenchMakerLabel } from './personaLabels.ts'
import type { EntryActions } from './WorkbenchEntryDetails.tsx'
import { WorkbenchEntryRow } from './WorkbenchEntryRow.tsx'
import { WorkbenchGroupForm } from './WorkbenchGroupForm.tsx'
import type { WorkbenchEntry } from './record.ts'
import { useWorkbenchEntriesFromChat } from './useWorkbenchEntriesFromChat.ts'
import { useWorkbench } from './useWorkbench.ts'
import { ConversationWorkStatus } from './ConversationWorkStatus.tsx'
import { AsyncActionButton } from './AsyncActionButton.tsx'
import { WorkbenchToolbar } from './WorkbenchToolbar.tsx'
import './workbench.css'

interface WorkbenchProps {
  threadId: number
  /** Whether the workbench is visible. It only loads and polls while it is. */
  isActive: boolean
}

/**
 * The status of the work in a conversation, with all files, websites and memories that the
 * assistant has created or used.
 */
const Workbench = (props: WorkbenchProps) => <ThreadWorkbench key={props.threadId} {...props} />
/**
 * The wrapper's `key` makes React mount a new `ThreadWorkbench` for another thread, so nothing
 * held in component state, such as a button's progress, carries over.
 */
export default Workbench

function ThreadWorkbench({ threadId, isActive }: WorkbenchProps) {
  const { state, workbench } = useWorkbench(threadId, isActive)
  // `selectedGroupId` is the user's choice and `loadedGroupId` the group that the record was
  // loaded for. While they differ, `data-qv-outdated` marks the content as belonging to the
  // previous choice.
  const { record, selectedGroupId, loadedGroupId, error, isBusy, isLoading, form } = state
  const persona = useSession(personaName)
  // The hook gets false while the panel is hidden or a group is selected, since live entries
  // aren't displayed then.
  const sections = useWorkbenchSections(
    state,
    useWorkbenchEntriesFromChat(isActive && !selectedGroupId),
  )
  // Describes the panel to the assistant. The viewed and the active work are given separately,
  // because viewing a group doesn't make it the current one. An open form counts as unsaved, and
  // `loading` is only true before there is a record, not during later loads.
  usePanelAdapter({
    view: 'workbench',
    selected: {
      thread_id: threadId,
      viewed_work_id: selectedGroupId || null,
      active_work_id: record?.active_id ?? null,
    },
    dirty: form !== null,
    loading: !record && isLoading,
    guidance:
      'Workbench filtering does not change current work. Use workspace_work_read for saved state. Historical uploads are not proof of reading.',
  })

  // Disable all actions during a request. Only one request runs at a time, so clicks would be
  // ignored.
  const isAnyRequestRunning = isBusy || isLoading
  // Rows and the status section share this object, so they are all disabled by the same flag.
  // `groups` is empty until the record has loaded.
  const actions: EntryActions = {
    threadId,
    groups: record?.groups ?? [],
    isAnyRequestRunning,
    runAction: workbench.runAction,
  }
  // Joined only for the label in the heading and the notice for an empty section; the three lists
  // are still rendered separately.
  const usedEntries = [...sections.web, ...sections.files, ...sections.memory]
  // Loading more while a record is displayed doesn't set `aria-busy`, although it disables the
  // buttons. The form's key is the group's ID or "new", so that switching between groups starts
  // with a fresh form. The error only offers a retry if there is no record yet.
  return (
    <div
      className="qv-workbench"
      aria-busy={isBusy || (!record && isLoading)}
      data-qv-outdated={selectedGroupId !== loadedGroupId || undefined}
      {...rowFocusProps}
    >
      <WorkbenchToolbar state={state} workbench={workbench} />
      {form && (
        <WorkbenchGroupForm
          key={form.renamedGroup?.id ?? 'new'}
          // Use the latest version of the group, because someone else may have renamed it since the
          // form was opened.
          renamedGroup={
            record?.groups.find(({ id }) => id === form.renamedGroup?.id) ?? form.renamedGroup
          }
          isAnyRequestRunning={isAnyRequestRunning}
          onSubmit={(action, trackSave) => void workbench.runAction(action, trackSave)}
          onCancel={workbench.closeForm}
        />
      )}
      {error && (
        <Notice
          tone="error"
          retrying={isLoading}
          onRetry={record ? undefined : () => void workbench.loadWorkbenchRecord()}
        >
          {error}
        </Notice>
      )}
      {record?.history?.warnings.map((warning) => (
        <Notice key={warning} tone="warning">
          {warning}
        </Notice>
      ))}
      {!record && !error && <Skeleton label="Loading saved work…" />}
      {record && (
        <>
          <ConversationWorkStatus record={record} steps={sections.steps} actions={actions} />
          <Section
            title={`What ${workbenchMakerLabel(sections.outputs, persona)} Made`}
            collapsible="never"
          >
            {sections.outputs.length > 0 ? (
              <Entries entries={sections.outputs} actions={actions} />
            ) : (
              <p className="qv-workbench-none">No saved outputs for this view.</p>
            )}
          </Section>
          <Section
            title={`What ${workbenchMakerLabel(usedEntries, persona)} Used`}
            collapsible="never"
          >
            <WorkbenchSourceGroup
              title="Web"
              icon="globe"
              entries={sections.web}
              actions={actions}
            />
            <WorkbenchSourceGroup
              title="Files"
              icon="file"
              entries={sections.files}
              actions={actions}
            />
            <WorkbenchSourceGroup
              title="Memory"
              icon={<Brain />}
              entries={sections.memory}
              actions={actions}
            />
            {usedEntries.length === 0 && (
              <p className="qv-workbench-none">No saved sources for this view.</p>
            )}
            <ConnectedResources links={record.links} />
          </Section>
          {(record.has_more || record.history?.next_cursor) && (
            <div className="qv-workbench-more">
              {record.has_more && (
                <AsyncActionButton
                  disabled={isAnyRequestRunning}
                  onPress={() => workbench.loadWorkbenchRecord('olderEntries')}
                >
                  Load more recorded work
                </AsyncActionButton>
              )}
              {record.history?.next_cursor && (
                <AsyncActionButton
                  disabled={isAnyRequestRunning}
                  onPress={() => workbench.loadWorkbenchRecord('olderHistory')}
                >
                  Load more saved history
                </AsyncActionButton>
              )}
            </div>
          )}
        </>
      )}
    </div>
  )
}

/**
 * Returns the entries to display, by section. Live entries (from the displayed answers) are left
 * out while a group is selected, because they belong to the whole conversation.
 */
function useWorkbenchSections(
  { record, selectedGroupId }: WorkbenchState,
  liveEntries: readonly WorkbenchEntry[],
) {
  // Sorting runs again only if one of these three values changes, so polling that leaves them as
  // they are costs nothing here.
  return useMemo(() => {
    // Both lists fall back to empty, because the record is missing until the first load and
    // `history` can be missing from a record.
    const conversationEntries = record?.history?.entries ?? []
    const recordedEntries = record?.entries ?? []
    // The lists are told apart only by their position: saved history, recorded work, live entries.
    return getWorkbenchSections(
      conversationEntries,
      recordedEntries,
      selectedGroupId ? [] : liveEntries,
    )
  }, [record, selectedGroupId, liveEntries])
}

interface EntriesProps {
  entries: readonly WorkbenchEntry[]
  actions: EntryActions
}

/**
 * Keys come from the entry and not from its position, so a row keeps its state if loading older
 * work shifts the list.
 */
const Entries = ({ entries, actions }: EntriesProps) => (
  <PlainList>
    {entries.map((entry) => (
      <WorkbenchEntryRow key={workbenchEntryKey(entry)} entry={entry} actions={actions} />
    ))}
  </PlainList>
)

/**
 * Extends `EntriesProps`, so that everything except the title and icon can be passed straight on
 * to `Entries`.
 */
interface SourceGroupProps extends EntriesProps {
  title: string
  icon: IconChoice
}

/**
 * An empty list gives false, for which React renders nothing, so the heading disappears too. The
 * comparison matters: a bare length of 0 would be displayed as "0". If all three groups are empty,
 * `ThreadWorkbench` shows one notice instead.
 */
const WorkbenchSourceGroup = ({ title, icon, ...rest }: SourceGroupProps) =>
  rest.entries.length > 0 && (
    <Section title={title} icon={icon} count={rest.entries.length} hidesTitleFromAssistant>
      <Entries {...rest} />
    </Section>
  )
