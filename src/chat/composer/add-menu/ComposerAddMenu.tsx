import { Plus } from 'lucide-react'
import { useEffect, useEffectEvent, useState } from 'react'
import { IconButton } from '../../../kit/ui/controls/IconButton.tsx'
import { lazyPiece } from '../../../kit/ui/lazyPiece.tsx'
import { Popover } from '../../../kit/ui/layers/Popover.tsx'
import { listen } from '../../../lib/events.ts'
import { useChat } from '../../useChat.tsx'
import { PLACES } from '../places.ts'
import { useComposerStore } from '../useComposer.ts'
import type { RecentFile } from './recentFiles.ts'
import './add-menu.css'

const AddMenuPages = lazyPiece(
  () => import('./AddMenuPages.tsx'),
  () => null,
)

type Dialog = 'files' | 'prompts'

/** Everything that can go with a message, behind one button. */
export function ComposerAddMenu({ onPickFile }: { onPickFile: () => void }) {
  const composer = useComposerStore()
  const isBusy = useChat((state) => state.isSending || state.historyLoading)
  const [button, setButton] = useState<HTMLButtonElement | null>(null)
  const [isOpen, setOpen] = useState(false)
  const [dialog, setDialog] = useState<Dialog | null>(null)
  const [known, keep] = useState<readonly RecentFile[]>([])
  const { PromptLibrary, FilesAttachDialog } = PLACES

  const close = () => setOpen(false)
  const show = (next: Dialog) => {
    close()
    setDialog(next)
  }
  const showPrompts = useEffectEvent(() => show('prompts'))
  useEffect(() => void AddMenuPages.load(), [])
  useEffect(() => listen('quorvin:open-prompt-library', () => showPrompts()), [])

  return (
    <>
      <IconButton
        ref={setButton}
        icon={<Plus />}
        label="Add or do something"
        className="qv-composer-plus qv-shape-composer-control"
        aria-haspopup="menu"
        aria-expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
      />
      {isOpen && (
        <Popover anchor={button} className="qv-menu qv-add-menu" onClose={close}>
          <AddMenuPages
            onClose={close}
            onPickFile={onPickFile}
            recent={{ known, keep }}
            onShowFiles={() => show('files')}
            onShowPrompts={() => show('prompts')}
          />
        </Popover>
      )}
      {dialog === 'files' && FilesAttachDialog && (
        <FilesAttachDialog
          onClose={() => setDialog(null)}
          onAttach={(id, title) => {
            setDialog(null)
            composer.attachStoredFile(id, title)
          }}
        />
      )}
      {dialog === 'prompts' && PromptLibrary && (
        <PromptLibrary
          disabled={isBusy}
          onClose={() => setDialog(null)}
          onSelect={(entry) => {
            setDialog(null)
            composer.selectPrompt(entry)
          }}
        />
      )}
    </>
  )
}
