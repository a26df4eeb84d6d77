import { ChevronDown } from 'lucide-react'
import { useDeferredValue, useId, useState } from 'react'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import { AnimatedCollapse } from '../../../kit/motion/index.ts'
import type { DialogProps } from '../../../kit/panels/index.ts'
import {
  ModalDialog,
  SearchField,
  useIsPhone,
  useTellFound,
  PanelWorkspace,
} from '../../../kit/ui/index.ts'
import { session } from '../../../lib/session.ts'
import { useChat } from '../../useChat.tsx'
import type { PromptCatalogEntry } from './entry.ts'
import { findPrompts, type PromptGroup } from './findPrompts.ts'
import { PhonePrompt, Prompt } from './Prompt.tsx'
import { useConnectedTools } from './useConnectedTools.ts'
import './prompt-library.css'

type Props = DialogProps<'prompt_library'>

const MODES =
  '“Run now” prompts send immediately. “Edit first” templates move to the composer for your details.'

/** Groups that the user has expanded. They are expanded again the next time. */
const opened = new Set(['General', 'Daily Work'])

export default function PromptLibrary(props: Props) {
  return (
    <PanelWorkspace panel="prompt_library" className="qv-workspace-flow" isOpen>
      <Library {...props} />
    </PanelWorkspace>
  )
}

function Library({ dialog, onClose }: Props) {
  const phone = useIsPhone()
  const [query, setQuery] = useState('')
  const { status, connected } = useConnectedTools()
  const isBusy = useChat((state) => state.isSending || state.historyLoading)
  usePanelAdapter({ view: 'prompt_library', filters: { query } })
  // A single letter may match every prompt, so don't let the list delay the text field.
  const sought = useDeferredValue(query)
  const groups = findPrompts(sought, connected, session())
  const isSearching = sought.trim() !== ''
  useTellFound(groups.flatMap(({ entries }) => entries).length, sought)

  return (
    <ModalDialog
      size="large"
      family="help"
      className="qv-prompt-library"
      title={<span id="prompt-library-title">Prompt Library</span>}
      aria-labelledby="prompt-library-title"
      note={!phone && <p>{MODES}</p>}
      closeLabel="Close Prompt Library"
      onClose={onClose}
      {...(phone && { 'data-qv-help-phone': 'prompts' })}
    >
      <div className="qv-prompt-search">
        <SearchField
          label="Search prompts and tools"
          placeholder="Search prompts and tools..."
          field="query"
          value={query}
          onChange={setQuery}
          restMs={0}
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
        <Group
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
  /** A search expands all groups that contain matches. */
  isSearching: boolean
  disabled: boolean
  onSelect: (entry: PromptCatalogEntry) => void
}

function Group({ group, isSearching, disabled, onSelect }: GroupProps) {
  const { name, entries } = group
  const phone = useIsPhone()
  const list = useId()
  const [isOpened, setOpened] = useState(opened.has(name))
  const isExpanded = isSearching || isOpened
  const Entry = phone ? PhonePrompt : Prompt

  const toggle = () => {
    setOpened(!isExpanded)
    if (isExpanded) opened.delete(name)
    else opened.add(name)
  }
  return (
    <section className="qv-prompt-group">
      <h3>
        <button type="button" aria-expanded={isExpanded} aria-controls={list} onClick={toggle}>
          <span>{name}</span>
          <small>{entries.length}</small>
          <ChevronDown size={16} aria-hidden="true" />
        </button>
      </h3>
      {/* The new key skips the animation when a search expands or collapses all groups at once. */}
      <AnimatedCollapse key={String(isSearching)} id={list} open={isExpanded}>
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
