import { memo, useState, type CSSProperties, type ReactNode } from 'react'
import { useStableCallback } from '../../kit/data/index.ts'
import { UiIcon } from '../../kit/icons/index.ts'
import {
  HintText,
  IconButton,
  SearchField,
  Toolbar,
  useAnnounceResultCount,
} from '../../kit/ui/index.ts'
import { createSearchMatcher } from '../../lib/text.ts'
import type { MailFolder } from './mailbox/mailbox.ts'

interface ListedFolder extends MailFolder {
  /** Number of folders that contain this one, for its indentation. */
  depth?: number
}

interface FolderChooserProps {
  /** Accessible name of the folder list, for example "Available IMAP folders". */
  label: string
  folders: readonly ListedFolder[] | undefined
  selectedFolders: readonly string[]
  onChange: (chosen: string[]) => void
  /** Maximum number of folders that can be selected. */
  limit?: number
  /** Sentence after the number of selected folders. */
  caption?: string
  disabled?: boolean
  refreshing: boolean
  onRefresh: () => void
  /** Loading state or error message, shown above the list. */
  children?: ReactNode
}

/** Lets the user select folders of a mailbox. Has a search field, because there can be hundreds. */
export function FolderChooser(props: FolderChooserProps) {
  const {
    label,
    folders,
    selectedFolders,
    onChange,
    limit = Infinity,
    caption,
    disabled,
    refreshing,
    onRefresh,
    children,
  } = props
  const [search, setSearch] = useState('')
  const selectedValues = new Set(selectedFolders)
  const matchesSearch = createSearchMatcher(search)
  const matchingFolders = folders?.filter((folder) => matchesSearch(folder.label))
  useAnnounceResultCount(matchingFolders?.length, search)
  const toggleFolder = useStableCallback((value: string) =>
    onChange(
      selectedFolders.includes(value)
        ? selectedFolders.filter((other) => other !== value)
        : [...selectedFolders, value],
    ),
  )
  return (
    <div className="qv-mail-folders">
      <Toolbar>
        <SearchField
          label="Find a folder"
          assistantFieldName="folderSearch"
          debounceMs={0}
          value={search}
          onChange={setSearch}
        />
        <IconButton
          icon="refresh"
          label="Refresh folders"
          busy={refreshing}
          disabled={disabled}
          onClick={onRefresh}
        />
        <HintText as="span" role="status">
          {selectedFolders.length} selected{caption && `. ${caption}`}
        </HintText>
      </Toolbar>
      {children}
      {matchingFolders && (
        <div role="group" aria-label={label} className="qv-mail-folder-list">
          {matchingFolders.map((folder) => {
            const isSelected = selectedValues.has(folder.value)
            return (
              <FolderBox
                key={folder.value}
                folder={folder}
                isSelected={isSelected}
                disabled={Boolean(disabled) || (selectedFolders.length >= limit && !isSelected)}
                onToggle={toggleFolder}
              />
            )
          })}
          {matchingFolders.length === 0 && <HintText>No matching folders.</HintText>}
        </div>
      )}
    </div>
  )
}

interface FolderBoxProps {
  folder: ListedFolder
  isSelected: boolean
  disabled: boolean
  onToggle: (value: string) => void
}

/** The checkbox of a mail folder. Memoized, because a mailbox can have hundreds of folders. */
const FolderBox = memo(function FolderBox({
  folder,
  isSelected,
  disabled,
  onToggle,
}: FolderBoxProps) {
  const { value, label, depth = 0 } = folder
  return (
    <label style={{ '--qv-depth': depth } as CSSProperties}>
      <input
        type="checkbox"
        checked={isSelected}
        disabled={disabled}
        onChange={() => onToggle(value)}
      />
      <UiIcon name="folder" />
      <span>{label}</span>
    </label>
  )
})
