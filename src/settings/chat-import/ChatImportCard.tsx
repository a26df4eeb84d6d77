import { useEffect, useRef, useState, type DragEvent, type ReactNode } from 'react'
import { uploadAcceptAttribute, uploadPolicySummary } from '../../files/index.ts'
import { EmojiText } from '../../kit/icons/index.ts'
import {
  Button,
  CheckboxField,
  SelectFilesButton,
  isFocusLostOrOnFallback,
  ActionError,
  Section,
  Spinner,
} from '../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../lib/text.ts'
import { SettingsCard } from '../account/SettingsCard.tsx'
import { CHAT_EXPORT_SOURCES, EXPORT_STEPS } from './chatImport.ts'
import { ImportableThreadList } from './ImportableThreadList.tsx'
import { EXPORT_EXTENSIONS, type ChatImport } from './useChatImport.ts'
import './chat-import.css'

interface ChatImportCardProps {
  chatImport: ChatImport
  onGoToChat: () => void
}

export function ChatImportCard({ chatImport, onGoToChat }: ChatImportCardProps) {
  const { stage, selection, error, message, reset } = chatImport
  return (
    <>
      <SettingsCard title="Import Chat History" initiallyOpen>
        <p>
          Bring your conversations from other AI assistants into Quorvin. Imported threads will be
          clearly marked with their source, and Quorvin can extract useful memories from them.
        </p>
        <Section title="How to export from each platform:" collapsible="never">
          <dl className="qv-import-steps">
            {EXPORT_STEPS.map(({ platform, steps, format }) => (
              <div key={platform}>
                <dt>{platform}</dt>
                <dd>{steps}</dd>
                <dd>{format}</dd>
              </div>
            ))}
          </dl>
        </Section>
        {stage === 'idle' && <ChatExportDropZone chatImport={chatImport} />}
        {stage === 'parsing' && (
          <p className="qv-import-wait" role="status">
            <Spinner /> Parsing your conversations…
          </p>
        )}
        {stage === 'importing' && (
          <p className="qv-import-wait" role="status">
            <Spinner /> Importing {formatCountWithNoun(selection.size, 'conversation')}…
            <small>This may take a moment.</small>
          </p>
        )}
        {error && (stage === 'idle' || stage === 'preview') && (
          <ActionError onDismiss={chatImport.dismissError}>{error}</ActionError>
        )}
      </SettingsCard>
      {stage === 'preview' && <ChatImportSelection chatImport={chatImport} />}
      {stage === 'done' && (
        <div className="qv-settings-card qv-import-done qv-shape-container" role="status">
          <span aria-hidden="true">✓</span>
          <HeadingWithFocusRecovery>Import Complete!</HeadingWithFocusRecovery>
          <p>{message}</p>
          <div>
            <Button onClick={reset}>Import More</Button>
            <Button tone="primary" onClick={onGoToChat}>
              Go to Chat
            </Button>
          </div>
        </div>
      )}
    </>
  )
}

/**
 * Heading for a step of the chat import. It gets the focus if the button that opened the step has
 * been removed.
 */
function HeadingWithFocusRecovery({ children }: { children: ReactNode }) {
  const heading = useRef<HTMLHeadingElement>(null)
  useEffect(() => {
    if (isFocusLostOrOnFallback()) heading.current?.focus({ preventScroll: true })
  }, [])
  return (
    <h3 ref={heading} tabIndex={-1}>
      {children}
    </h3>
  )
}

function ChatExportDropZone({ chatImport: { policy, uploadExport } }: { chatImport: ChatImport }) {
  const [isDraggedOver, setDraggedOver] = useState(false)
  const handleDragOver = (event: DragEvent) => {
    event.preventDefault()
    setDraggedOver(true)
  }
  const handleDrop = (event: DragEvent) => {
    event.preventDefault()
    setDraggedOver(false)
    const [file] = event.dataTransfer.files
    if (file) uploadExport(file)
  }
  return (
    <div
      className="qv-import-drop qv-shape-container"
      data-over={isDraggedOver || undefined}
      onDragEnter={handleDragOver}
      onDragOver={handleDragOver}
      onDragLeave={() => setDraggedOver(false)}
      onDrop={handleDrop}
    >
      <SelectFilesButton
        tone="quiet"
        accept={uploadAcceptAttribute(policy, EXPORT_EXTENSIONS)}
        onFiles={([file]) => file && uploadExport(file)}
      >
        <span>
          <strong>Drop your export file here</strong>
          <small>or click to browse — .json or .zip</small>
          <small>{uploadPolicySummary(policy)}</small>
        </span>
      </SelectFilesButton>
    </div>
  )
}

function ChatImportSelection({ chatImport }: { chatImport: ChatImport }) {
  const { chatExport, selection, extractMemories } = chatImport
  const { label, emoji } = CHAT_EXPORT_SOURCES[chatExport.source]
  const importedCount = chatExport.threads.filter((thread) => thread.already_imported).length
  const newCount = chatExport.threads.length - importedCount
  return (
    <div className="qv-settings-card qv-import-choice qv-shape-container">
      <header>
        <EmojiText text={emoji} />
        <div>
          <HeadingWithFocusRecovery>{label}</HeadingWithFocusRecovery>
          <p>
            {formatCountWithNoun(chatExport.threads.length, 'conversation')} found
            {importedCount > 0 && (
              <small>{importedCount} already imported and will not be duplicated</small>
            )}
          </p>
        </div>
      </header>
      <div className="qv-import-tools">
        <Button size="small" onClick={chatImport.selectAll}>
          Select All
        </Button>
        <Button size="small" onClick={chatImport.selectNone}>
          Select None
        </Button>
        <span role="status">
          {selection.size} of {formatCountWithNoun(newCount, 'new conversation')} selected
        </span>
      </div>
      <ImportableThreadList
        threads={chatExport.threads}
        selection={selection}
        onToggle={chatImport.toggleThread}
      />
      <CheckboxField
        label="Extract memories from imported chats"
        help="Optional: Quorvin will scan imported conversations for durable facts about your projects, clients, and preferences. Keep this off unless you want user-grounded durable memories added during this import."
        assistantFieldName="extractMemories"
        value={extractMemories}
        onChange={chatImport.setExtractMemories}
      />
      <div className="qv-import-tools">
        <Button tone="quiet" data-qv-way-back="" onClick={chatImport.reset}>
          ← Start Over
        </Button>
        <Button tone="primary" disabled={selection.size === 0} onClick={chatImport.startImport}>
          Import {formatCountWithNoun(selection.size, 'Conversation')}
        </Button>
      </div>
    </div>
  )
}
