import { ChevronDown } from 'lucide-react'
import { useDeferredValue, useId, useState } from 'react'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import { AnimatedCollapse } from '../../../kit/motion/index.ts'
import type { DialogProps } from '../../../kit/panels/index.ts'
import {
  ModalDialog,
  SearchField,
  useIsPhone,
  useAnnounceResultCount,
  PanelWorkspace,
} from '../../../kit/ui/index.ts'
import { getSession } from '../../../lib/session.ts'
import { useChatState } from '../../useChatState.tsx'
import type { PromptCatalogEntry } from './entry.ts'
import { findAvailablePrompts, type PromptGroup } from './findAvailablePrompts.ts'
import { PhonePromptCard, PromptButton } from './PromptButton.tsx'
import { useConnectedTools } from './useConnectedTools.ts'
import './prompt-library.css'

type Props = DialogProps<'prompt_library'>

const MODES_HINT =
  '“Run now” prompts send immediately. “Edit first” templates move to the composer for your details.'

/**
 * Groups of prompts that the user has expanded. They are expanded again the next time the library
 * opens.
 */
const rememberedExpandedGroups = new Set(['General', 'Daily Work'])

export default function PromptLibrary(props: Props) {
  return (
    <PanelWorkspace panel="prompt_library" className="qv-workspace-flow" isOpen>
      <PromptLibraryDialog {...props} />
    </PanelWorkspace>
  )
}

function PromptLibraryDialog({ dialog, onClose }: Props) {
  const isPhone = useIsPhone()
  const [query, setQuery] = useState('')
  const { status, connected } = useConnectedTools()
  const isBusy = useChatState((state) => state.isSending || state.historyLoading)
  usePanelAdapter({ view: 'prompt_library', filters: { query } })
  // A single letter may match every prompt, so don't let the list delay the text field.
  const deferredQuery = useDeferredValue(query)
  const groups = findAvailablePrompts(deferredQuery, connected, getSession())
  const isSearching = deferredQuery.trim() !== ''
  useAnnounceResultCount(groups.flatMap(({ entries }) => entries).length, deferredQuery)

  return (
    <ModalDialog
      size="large"
      toolGroup="help"
      className="qv-prompt-library"
      title={<span id="prompt-library-title">Prompt Library</span>}
      aria-labelledby="prompt-library-title"
      note={!isPhone && <p>{MODES_HINT}</p>}
      closeLabel="Close Prompt Library"
      onClose={onClose}
      {...(isPhone && { 'data-qv-help-phone': 'prompts' })}
    >
      <div className="qv-prompt-search">
        <SearchField
          label="Search prompts and tools"
          placeholder="Search prompts and tools..."
          assistantFieldName="query"
          value={query}
          onChange={setQuery}
          debounceMs={0}
        />
        {isBusy && <output>You can use these as soon as the answer is complete.</output>}
        {status === 'loading' && (
          <output className="qv-prompt-check">Checking which connected tools are available…</output>
        )}
        {status === 'failed' && (
          <output data-tone="warning">
            Connected-tool prompts could not be verified, so only native Quorvin prompts are shown.
          </output>
        )}
      </div>
      {groups.map((group) => (
        <PromptGroupSection
          key={group.name}
          group={group}
          isSearching={isSearching}
          disabled={isBusy}
          onSelect={(entry) => {
            onClose()
            dialog.onSelect(entry)
          }}
        />
      ))}
      {groups.length === 0 && (
        <p className="qv-prompt-none">No verified prompts match that search.</p>
      )}
    </ModalDialog>
  )
}

interface GroupProps {
  group: PromptGroup
  /** Whether the user is searching. All groups that contain matches are then expanded. */
  isSearching: boolean
  disabled: boolean
  onSelect: (entry: PromptCatalogEntry) => void
}

function PromptGroupSection({ group, isSearching, disabled, onSelect }: GroupProps) {
  const { name, entries } = group
  const isPhone = useIsPhone()
  const listId = useId()
  const [isExpandedByUser, setExpandedByUser] = useState(rememberedExpandedGroups.has(name))
  const isExpanded = isSearching || isExpandedByUser
  const Entry = isPhone ? PhonePromptCard : PromptButton

  const togglePromptGroup = () => {
    setExpandedByUser(!isExpanded)
    if (isExpanded) rememberedExpandedGroups.delete(name)
    else rememberedExpandedGroups.add(name)
  }
  return (
    <section className="qv-prompt-group">
      <h3>
        <button
          type="button"
          aria-expanded={isExpanded}
          aria-controls={listId}
          onClick={togglePromptGroup}
        >
          <span>{name}</span>
          <small>{entries.length}</small>
          <ChevronDown size={16} aria-hidden="true" />
        </button>
      </h3>
      {/* The new key skips the animation when a search expands or collapses all groups at once. */}
      <AnimatedCollapse key={String(isSearching)} id={listId} open={isExpanded}>
        {entries.map((entry) => (
          <Entry
            key={entry.id}
            entry={entry}
            disabled={disabled}
            onSelect={() => onSelect(entry)}
          />
        ))}
      </AnimatedCollapse>
    </section>
  )
}
