import { formatCount, formatCountWithNoun } from '../../../../lib/text.ts'
import { memo, useState, type ComponentProps } from 'react'
import { useLoad, useStableCallback, type Action } from '../../../../kit/data/index.ts'
import {
  Badge,
  Button,
  HintText,
  Notice,
  Pagination,
  RecordStates,
  SelectField,
  TextField,
  Toolbar,
} from '../../../../kit/ui/index.ts'
import { MailFolderSelect } from '../MailFolderSelect.tsx'
import type { MailFolder, Permissions } from '../mailbox.ts'
import {
  canSelectCleanupGroup,
  isCleanupActionPermitted,
  NEW_FOLDER,
  NO_CHOICES,
  getCleanupBatch,
  type BatchChoices,
  type BatchDefaults,
  type CleanupBatch,
  type GroupOverride,
} from './batch.ts'
import {
  CLEANUP_ACTIONS,
  getCleanupActionLabel,
  loadCleanupGroupMessages,
  type CleanupDetail,
  type CleanupGroup,
  type CleanupRun,
} from './cleanup.ts'

interface GroupReviewProps {
  detail: CleanupDetail
  page: number
  onPage: (page: number) => void
  loadingPage: boolean
  folders: readonly MailFolder[]
  permissions: Permissions
  configuredFolders: Readonly<Record<string, string>>
  defaults: BatchDefaults
  onDefaultsChange: (defaults: BatchDefaults) => void
  action: Action
  onPrepare: (batch: CleanupBatch) => void
}

/**
 * Lists the emails that a scan of a folder has found, in groups. The user selects the groups to
 * clean up, emails to keep, and a destination.
 */
export function CleanupGroupsReview(props: GroupReviewProps) {
  const { detail, page, onPage, loadingPage, folders, permissions, configuredFolders } = props
  const { defaults, onDefaultsChange, action, onPrepare } = props
  const [batchChoices, setBatchChoices] = useState(NO_CHOICES)
  const [openGroupKey, setOpenGroupKey] = useState<string | null>(null)
  const toggleMessages = useStableCallback((key: string) =>
    setOpenGroupKey(openGroupKey === key ? null : key),
  )
  const batch = getCleanupBatch(batchChoices, defaults, permissions, configuredFolders)
  const count = formatCountWithNoun(batch.count, 'email')
  const configuredFolder = configuredFolders[defaults.action]
  const destinationLabel =
    folders.find(({ value }) => value === configuredFolder)?.label ?? configuredFolder

  return (
    <>
      <Toolbar className="qv-mailbox-toolbar">
        <span role="status">{count} selected</span>
        <Button
          tone="quiet"
          size="small"
          onClick={() => setBatchChoices((current) => ({ ...current, selectedGroups: {} }))}
        >
          Clear selection
        </Button>
      </Toolbar>
      {detail.groups.map((group) => (
        <Group
          key={group.key}
          group={group}
          run={detail.run}
          isSelected={group.key in batchChoices.selectedGroups}
          override={batchChoices.overrides[group.key]}
          isExpanded={group.key === openGroupKey}
          keptEmails={group.key === openGroupKey ? batchChoices.keptEmails : null}
          onChoices={setBatchChoices}
          defaultAction={defaults.action}
          permissions={permissions}
          folders={folders}
          disabled={action.busy}
          onToggle={toggleMessages}
        />
      ))}
      <CleanupPagination
        label="Groups"
        page={page}
        hasMore={detail.more}
        buttonTexts={['Previous groups', 'More groups']}
        disabled={action.busy || loadingPage}
        onChange={onPage}
      />
      <div className="qv-mailbox-step">
        <SelectField
          label="For the selected emails"
          field="batchAction"
          value={defaults.action}
          disabled={action.busy}
          onChange={(next) => onDefaultsChange({ ...defaults, action: next })}
          options={CLEANUP_ACTIONS}
        />
        {defaults.action === 'move' ? (
          <MailFolderSelect
            label="Destination folder"
            aria-label="Cleanup destination"
            field="batchDestination"
            emptyLabel="Choose where these emails should go"
            folders={folders}
            disabled={action.busy}
            value={defaults.destination}
            onChange={(destination) => onDefaultsChange({ ...defaults, destination })}
          />
        ) : (
          <p>
            Destination:{' '}
            <b>
              {destinationLabel || 'Choose and save this destination under What Quorvin can do.'}
            </b>
          </p>
        )}
        {!isCleanupActionPermitted(permissions, defaults.action) && (
          <Notice>
            First enable and acknowledge <b>{getCleanupActionLabel(defaults.action)}</b> under{' '}
            <b>What Quorvin can do</b> for this inbox.
          </Notice>
        )}
        <HintText>
          This affects only your selected scanned emails. It does not create a rule for new mail.
          The confirmation shows the count for each destination.
        </HintText>
        <Toolbar>
          <Button
            tone="primary"
            busy={action.isBusy('prepare')}
            disabled={action.busy || batch.count === 0 || !batch.isValid}
            onClick={() => onPrepare(batch.requestBody)}
          >
            {action.isBusy('prepare') ? 'Preparing…' : `Review ${count}`}
          </Button>
        </Toolbar>
      </div>
    </>
  )
}

interface GroupProps {
  group: CleanupGroup
  run: CleanupRun
  isSelected: boolean
  override: GroupOverride | undefined
  /** Whether the emails of the group are displayed. */
  isExpanded: boolean
  /**
   * The emails that the user wants to keep in the folder, from all groups. Null while this group is
   * collapsed, so that it doesn't re-render when they change.
   */
  keptEmails: BatchChoices['keptEmails'] | null
  onChoices: (change: (choices: BatchChoices) => BatchChoices) => void
  defaultAction: BatchDefaults['action']
  permissions: Permissions
  folders: readonly MailFolder[]
  disabled: boolean
  onToggle: (key: string) => void
}

/**
 * A group of emails that can be cleaned up together. Memoized, because there can be hundreds of
 * groups, each with a menu of all folders.
 */
const Group = memo(function Group(props: GroupProps) {
  const {
    group,
    run,
    isSelected,
    override = {},
    isExpanded,
    keptEmails,
    onChoices,
    defaultAction,
    disabled,
  } = props
  const { permissions, folders, onToggle } = props
  const { key, count, samples } = group
  const isMovedToFolder = (override.action || defaultAction) === 'move'
  const changeGroupOverride = (changes: GroupOverride) =>
    onChoices((current) => ({
      ...current,
      overrides: { ...current.overrides, [key]: { ...current.overrides[key], ...changes } },
    }))
  const setSelected = (shouldSelect: boolean) =>
    onChoices((current) => ({
      ...current,
      selectedGroups: shouldSelect
        ? { ...current.selectedGroups, [key]: count }
        : omitKey(current.selectedGroups, key),
    }))
  return (
    <article className="qv-mailbox-action-card">
      <label className="qv-cleanup-group">
        <input
          type="checkbox"
          checked={isSelected}
          disabled={disabled || !canSelectCleanupGroup(group)}
          onChange={(event) => setSelected(event.target.checked)}
        />
        <strong>{group.label || group.sender || 'Sender unavailable'}</strong>
        <Badge>{formatCount(count)}</Badge>
      </label>
      {samples.map(({ subject, reason, date }, index) => (
        <HintText key={index}>
          {[subject || '(No subject)', reason || date].filter(Boolean).join(' · ')}
        </HintText>
      ))}
      {isSelected && (
        <div className="qv-cleanup-own">
          <SelectField
            label="Action for this group"
            value={override.action ?? ''}
            onChange={(action) => changeGroupOverride({ action })}
            options={[
              { value: '', label: 'Use batch action' },
              ...CLEANUP_ACTIONS.filter(({ value }) =>
                isCleanupActionPermitted(permissions, value),
              ),
            ]}
          />
          {isMovedToFolder && (
            <MailFolderSelect
              label="Folder for this group"
              emptyLabel="Use batch destination"
              folders={folders}
              extraOptions={[{ value: NEW_FOLDER, label: 'Create a new folder…' }]}
              value={override.folder}
              onChange={(folder) => changeGroupOverride({ folder })}
            />
          )}
          {isMovedToFolder && override.folder === NEW_FOLDER && (
            <TextField
              label="New folder name"
              help="Created only after you approve this batch."
              maxLength={100}
              value={override.name ?? ''}
              onChange={(name) => changeGroupOverride({ name })}
            />
          )}
        </div>
      )}
      <Toolbar>
        <Button tone="quiet" size="small" aria-expanded={isExpanded} onClick={() => onToggle(key)}>
          Review messages / keep exceptions
        </Button>
      </Toolbar>
      {keptEmails && (
        <CleanupGroupMessages run={run} group={key} keptEmails={keptEmails} onChoices={onChoices} />
      )}
    </article>
  )
})

const omitKey = <Value,>(record: Readonly<Record<string, Value>>, name: string) =>
  Object.fromEntries(Object.entries(record).filter(([other]) => other !== name))

interface MessagesProps extends Pick<GroupProps, 'run' | 'onChoices'> {
  group: string
  keptEmails: BatchChoices['keptEmails']
}

/**
 * Lists the emails of a group, with a checkbox for each email that should stay in the folder
 * instead of being moved.
 */
function CleanupGroupMessages({ run, group, keptEmails, onChoices }: MessagesProps) {
  const [page, setPage] = useState(0)
  const messages = useLoad(
    ['cleanup messages', run.id, run.review_token, group, page],
    (signal) => loadCleanupGroupMessages(run, group, page, signal),
    { keepOld: true },
  )
  const setMessageKept = (id: number, isKept: boolean) =>
    onChoices((current) => ({
      ...current,
      keptEmails: isKept
        ? { ...current.keptEmails, [id]: group }
        : omitKey(current.keptEmails, String(id)),
    }))
  return (
    <RecordStates load={messages}>
      {({ items, more, review_token: token }) =>
        // If the tokens differ, these messages belong to an earlier state of the cleanup. Hide them
        // until the current ones have loaded.
        token !== run.review_token ? null : (
          <div aria-busy={messages.outdated}>
            {items.map(({ id, subject, from, reason }) => (
              <label key={id} className="qv-cleanup-message">
                <input
                  type="checkbox"
                  aria-label={`Keep ${subject || '(No subject)'}`}
                  checked={id in keptEmails}
                  onChange={(event) => setMessageKept(id, event.target.checked)}
                />
                <span>
                  Keep · {subject || '(No subject)'}{' '}
                  <small>{[from, reason].filter(Boolean).join(' · ')}</small>
                </span>
              </label>
            ))}
            <CleanupPagination
              label="Messages"
              page={page}
              hasMore={more}
              buttonTexts={['Previous messages', 'More messages']}
              disabled={messages.outdated}
              onChange={setPage}
            />
          </div>
        )
      }
    </RecordStates>
  )
}

interface CleanupPaginationProps extends Pick<
  ComponentProps<typeof Pagination>,
  'label' | 'buttonTexts' | 'disabled' | 'onChange'
> {
  /** Index of the displayed page. The first one is 0. */
  page: number
  hasMore: boolean
}

/** Pagination without the total number of pages, because the service doesn't return it. */
const CleanupPagination = ({ page, hasMore, onChange, ...props }: CleanupPaginationProps) => (
  <Pagination
    {...props}
    page={page + 1}
    pages={hasMore ? page + 2 : page + 1}
    summary={`Page ${page + 1}`}
    onChange={(pageNumber) => onChange(pageNumber - 1)}
  />
)
