/*
 * Displays one group of scanned emails, with a checkbox to include it in the batch, a few samples
 * and, once selected, its own action and folder. The card holds no state: selection, overrides and
 * kept emails come from the parent, and edits go back as functions that turn the current choices
 * into new ones. Expanding the card mounts the list of its messages, which edits the same choices.
 * Memoization works only while the parent passes unchanged props as the same objects and
 * functions.
 */
import { memo } from 'react'
import {
  Badge,
  Button,
  HintText,
  SelectField,
  TextField,
  Toolbar,
} from '../../../../kit/ui/index.ts'
import { formatCount } from '../../../../lib/text.ts'
import { MailFolderSelect } from '../MailFolderSelect.tsx'
import type { MailFolder, Permissions } from '../mailbox.ts'
import {
  canSelectCleanupGroup,
  changeGroupOverride,
  isCleanupActionPermitted,
  NEW_FOLDER,
  setGroupSelected,
  type BatchChoices,
  type BatchDefaults,
  type GroupOverride,
} from './batch.ts'
import { CleanupGroupMessages } from './CleanupGroupMessages.tsx'
import { CLEANUP_ACTIONS, type CleanupGroup, type CleanupRun } from './cleanup.ts'

interface GroupCardProps {
  group: CleanupGroup
  /**
   * Needed only by the message list, but a new object here still re-renders the card, even while
   * it is collapsed.
   */
  cleanup: CleanupRun
  isSelected: boolean
  /** What the user has chosen for this group instead of the defaults. */
  override: GroupOverride | undefined
  /** Whether the emails of the group are displayed. */
  isExpanded: boolean
  /**
   * The emails that the user wants to keep in the folder, from all groups. Empty while this group is
   * collapsed, so that it doesn't re-render when they change.
   */
  keptEmails: BatchChoices['keptEmails']
  /**
   * Takes a function instead of a new value, so the card doesn't need the choices of all groups as
   * a prop. Passing them would re-render every card whenever one changed. The function should stay
   * the same between renders.
   */
  changeChoices: (change: (choices: BatchChoices) => BatchChoices) => void
  defaultAction: BatchDefaults['action']
  permissions: Permissions
  /**
   * Should be the same array between renders, because a new one with equal contents would still
   * re-render each card.
   */
  folders: readonly MailFolder[]
  /**
   * Applies to the checkbox of the group. Reviewing its messages stays possible.
   */
  disabled: boolean
  /**
   * Takes the key of the group, so that one function can serve all cards. A separate closure for
   * each card would be new on every render and defeat the memoization.
   */
  onToggle: (groupKey: string) => void
}

/**
 * A group of emails that can be cleaned up together. Memoized, because there can be hundreds of
 * groups, each with a menu of all folders.
 */
export const CleanupGroupCard = memo(function CleanupGroupCard({
  group,
  cleanup,
  isSelected,
  override = {},
  isExpanded,
  keptEmails,
  changeChoices,
  defaultAction,
  permissions,
  folders,
  disabled,
  onToggle,
}: GroupCardProps) {
  // An empty action stands for "Use batch action", so this has to be || and not ??. With the
  // default "move", an override of "" gives true and "archive" gives false. With the default
  // "archive", only an override of "move" gives true.
  const shouldMoveToFolder = (override.action || defaultAction) === 'move'
  // Sends just the field that was edited, along with the key of the group, and applies it to the
  // current choices and not to those from the last render.
  const changeOverride = (changes: GroupOverride) =>
    changeChoices((current) => changeGroupOverride(current, group.key, changes))
  // A group that can't be selected keeps its checkbox disabled even when the cleanup is idle. The
  // group's action menu offers only permitted actions, besides the batch action. Samples have no
  // ID, so their index is the key. A sample without a subject or reason, dated "3 May", reads "(No
  // subject) · 3 May".
  return (
    <article className="qv-mailbox-action-card">
      <label className="qv-cleanup-group">
        <input
          type="checkbox"
          checked={isSelected}
          disabled={disabled || !canSelectCleanupGroup(group)}
          onChange={({ target: { checked } }) =>
            changeChoices((current) => setGroupSelected(current, group, checked))
          }
        />
        <strong>{group.label || group.sender || 'Sender unavailable'}</strong>
        <Badge>{formatCount(group.count)}</Badge>
      </label>
      {group.samples.map(({ subject, reason, date }, index) => (
        <HintText key={index}>
          {[subject || '(No subject)', reason || date].filter(Boolean).join(' · ')}
        </HintText>
      ))}
      {isSelected && (
        <div className="qv-cleanup-own">
          <SelectField
            label="Action for this group"
            value={override.action ?? ''}
            onChange={(action) => changeOverride({ action })}
            options={[
              { value: '', label: 'Use batch action' },
              ...CLEANUP_ACTIONS.filter(({ value }) =>
                isCleanupActionPermitted(permissions, value),
              ),
            ]}
          />
          {shouldMoveToFolder && (
            <MailFolderSelect
              label="Folder for this group"
              emptyLabel="Use batch destination"
              folders={folders}
              extraOptions={[{ value: NEW_FOLDER, label: 'Create a new folder…' }]}
              value={override.folder}
              onChange={(folder) => changeOverride({ folder })}
            />
          )}
          {shouldMoveToFolder && override.folder === NEW_FOLDER && (
            <TextField
              label="New folder name"
              help="Created only after you approve this batch."
              maxLength={100}
              value={override.newFolderName ?? ''}
              onChange={(name) => changeOverride({ newFolderName: name })}
            />
          )}
        </div>
      )}
      <Toolbar>
        <Button
          tone="quiet"
          size="small"
          aria-expanded={isExpanded}
          onClick={() => onToggle(group.key)}
        >
          Review messages / keep exceptions
        </Button>
      </Toolbar>
      {isExpanded && (
        <CleanupGroupMessages
          cleanup={cleanup}
          groupKey={group.key}
          keptEmails={keptEmails}
          changeChoices={changeChoices}
        />
      )}
    </article>
  )
})
